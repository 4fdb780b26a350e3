#pragma once
#include "engine/pictures/Picture.h"

namespace engine {

/// What a thing in the studio throws its shadow on.
enum class Backing {
    Floor,  ///< below it
    Wall,   ///< behind it, at its lowest z
    None,
};

struct StudioShot {
    int width = 480, height = 480;
    float yaw = 30;        ///< degrees that the camera stands to the right of the thing's front, which faces +z
    float pitch = 16;      ///< degrees that it looks down
    float margin = 0.07f;  ///< free at each side, as a part of the picture
    Backing backing = Backing::Floor;
};

/// Draws the meshes of an object and of all that is shown below it in soft light, as for a catalogue. The ground is
/// clear but for the shadow. The object need not be in the world. Opens the display off-screen where it is not open;
/// throws where it cannot.
Picture DrawInStudio(const GameObject& thing, const StudioShot& shot = {});

}  // namespace engine
