/// Marks on the screen that say what is chosen. They lie over everything else, and are in no texture or photograph.
#pragma once
#include "engine/pictures/Listed.h"

namespace engine {

/// A look that several highlights share.
class HighlightProfile : public Asset {
public:
    Color outlineColor{0.36f, 0.89f, 0.34f, 1};
    float outlineWidth = 7;  ///< layout units
    float overlay = 0;       ///< how far the object itself is tinted, 0 to 1

    MORE_FIELDS(Asset, outlineColor, outlineWidth, overlay)
};

/// A line around the meshes of its object and of all below it, while `highlighted` is set.
class HighlightEffect : public Listed<HighlightEffect> {
public:
    Shared<HighlightProfile> profile;
    bool highlighted = false;
    Color outlineColor{0.36f, 0.89f, 0.34f, 1};
    float outlineWidth = 7;  ///< layout units
    float overlay = 0;       ///< how far the object itself is tinted, 0 to 1

    /// Keeps the profile and takes over its look; none changes nothing.
    void LoadProfile(Shared<HighlightProfile> from);

    MORE_FIELDS(Component, profile, highlighted, outlineColor, outlineWidth, overlay)
};

/// A line around the meshes of its object and of all below it, while it is enabled and has a width.
class MeshOutline : public Listed<MeshOutline> {
public:
    Color color{1, 1, 1, 1};
    float width = 5;  ///< layout units

    MORE_FIELDS(Component, color, width)
};

}  // namespace engine
