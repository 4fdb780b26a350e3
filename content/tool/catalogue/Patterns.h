/// Pictures drawn by formula: grains, prints, and the patterns of walls, floors and curtains.
#pragma once

#include "engine/pictures/Picture.h"

#include <glm/glm.hpp>
#include <string_view>
#include <vector>

namespace content {

/// Ingredients of everything that holds one of these pictures. Raise the one whose formulas change.
inline constexpr int grainsAndPrintsVersion = 2, patternsVersion = 3;

// Each throws for a name that it does not know.

/// For `Material::grain`: "plaster", "linen", "wool" or "wood". It tiles.
engine::Picture DrawGrain(std::string_view name);
/// A print, a mirror's or a rug's: "hills", "branch", "arches", "sea", "gleam", "lozenge", "stripes" or "rings".
engine::Picture DrawPrint(std::string_view name);
/// One tile of a finish that measures `tile` metres, in the colours `inks` (sRGB). Also throws when it needs more inks.
engine::Picture DrawPattern(std::string_view name, const std::vector<glm::vec3>& inks, const glm::vec2& tile);

}  // namespace content
