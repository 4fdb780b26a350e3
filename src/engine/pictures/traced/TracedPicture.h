#pragma once
#include "engine/pictures/Picture.h"
#include "engine/pictures/gpu/Shot.h"

namespace engine {

class Scenery;

/// How light becomes a picture's numbers.
struct Film {
    glm::vec3 indoors{1}, outdoors{1};  ///< exposures
    Color sky;
};

/// A picture from within a room, every pixel of it found by rays, on all cores. The lens is a perspective one. Glow and
/// dark corners are left to the painter.
Picture TracePicture(const Scenery& scenery, const Shot& shot, const Film& film, int width, int height);

}  // namespace engine
