#pragma once
#include "engine/Engine.h"

namespace engine {

/// Which effects finish a camera's pictures.
class PostProcessingProfile : public Asset {
public:
    bool colorGrading = true;  ///< a photographer's contrast and colour; off, highlights are only rolled off
    bool bloom = false;        ///< a glow around what is bright; not in a panorama
    bool vignette = false;     ///< darker corners; not in a panorama
    bool dithering = false;    ///< hides the steps in soft gradients

    // These two are always there, whatever the switch says: every picture at rest has smooth edges,
    // and the shade in corners comes with the room's light.
    bool antialiasing = true, ambientOcclusion = true;

    // The renderer lacks these. They keep what they are set to and change no picture.
    bool chromaticAberration = false, debugViews = false, depthOfField = false, eyeAdaptation = false, fog = false;
    bool grain = false, motionBlur = false, screenSpaceReflection = false, userLut = false;

    MORE_FIELDS(Asset, ambientOcclusion, antialiasing, bloom, chromaticAberration, colorGrading, debugViews,
                depthOfField, dithering, eyeAdaptation, fog, grain, motionBlur, screenSpaceReflection, userLut,
                vignette)
};

/// Gives the camera of its object a profile, while it is enabled. Without one a camera has colour grading alone.
class PostProcessing : public Component {
public:
    Shared<PostProcessingProfile> profile;

    MORE_FIELDS(Component, profile)
};

}  // namespace engine
