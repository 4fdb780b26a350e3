/// A room's designs, as the database stores them and as pictures show them.
#pragma once
#include "content/tool/Recipe.h"
#include "content/tool/rooms/RoomPlan.h"
#include "core/records/Designs.h"
#include "engine/pictures/Camera.h"

namespace content {

class Build;
struct Range;
class Workshop;

/// As the application would have stored it, without user and selection. Throws for a product, finish or slot that is
/// not there.
JsonDefaultValue Stored(const RoomPlan& plan, const Design& design, const Range& range, bool isMirrored);

/// Puts the room with that design and its garden into the world, and takes a picture from each viewpoint. Only for
/// makers.
List<engine::Picture> Photograph(const RoomPlan& plan, const Design& design, const List<Viewpoint>& viewpoints,
                                 Workshop& workshop, const Build& build, engine::Vector2 size,
                                 engine::Effort effort = engine::Effort::Best);
/// Takes a 360° picture of it from where a visitor begins.
engine::Picture PhotographAllRound(const RoomPlan& plan, const Design& design, Workshop& workshop, const Build& build,
                                   int width);

/// Of the empty room with its materials; of all that such a picture shows.
Recipe RecipeOf(const RoomPlan& plan, const Workshop& workshop);
Recipe RecipeOf(const RoomPlan& plan, const Design& design, const Workshop& workshop, const engine::Path& content);

}  // namespace content
