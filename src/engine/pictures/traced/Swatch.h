#pragma once
#include "engine/pictures/Picture.h"

#include <glm/glm.hpp>

namespace engine {

/// A texture as rays read it: with smaller copies for the distance, and smooth where it is enlarged.
class Swatch {
public:
    explicit Swatch(Picture picture);

    /// sRGB and alpha, from 0 to 1. `at` counts from the top left; `across` is how much of the texture a pixel covers.
    glm::vec4 At(glm::vec2 at, float across, bool isTiled = true) const;

private:
    std::vector<Picture> levels;
    float texels;  ///< along a side, in the mean
};

}  // namespace engine
