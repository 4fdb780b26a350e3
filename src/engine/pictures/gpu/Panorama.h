#pragma once
#include "engine/pictures/Picture.h"
#include "engine/pictures/gpu/Shot.h"

namespace engine {

/// Joins six square pictures to one that goes all around: level, with the direction of `ahead` in its middle.
/// `photograph` takes each through the lens and in the size that it is given.
Picture PanoramaAround(const Lens& ahead, int width,
                       const std::function<Picture(const Lens& face, int size)>& photograph);

}  // namespace engine
