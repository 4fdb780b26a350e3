/// A house's plans as a builder's brochure draws them. content/catalogue/plans/README.md says what from.
#pragma once
#include "content/tool/Recipe.h"
#include "engine/pictures/Picture.h"

class HouseUISO;

namespace content {

struct Range;
class SampleHouses;

/// The picture of each floor, with a spot for each room that can be entered. Only for makers.
engine::Shared<HouseUISO> DrawFloorPlans(const SampleHouses& houses, const std::string& house, const Range& range);
Recipe RecipeOfFloorPlans(const SampleHouses& houses, const std::string& house, const Range& range);

/// For those who draw plans: a column a house, a row a floor. `content` is the content folder.
engine::Picture SheetOfFloorPlans(const engine::Path& content);

}  // namespace content
