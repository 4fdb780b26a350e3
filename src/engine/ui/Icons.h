/// The icon font's pictures, by name: "arrow_back".
#pragma once
#include "engine/pictures/Picture.h"

namespace engine {

bool IsIconName(const std::string& name);
/// White on nothing, so that an image can tint it. `side` is in pixels.
Picture IconPicture(const std::string& name, int side);

}  // namespace engine
