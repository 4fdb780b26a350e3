#pragma once
#include "core/Common.h"

/// Opens the camera of its object just so far that a view of a given width and height fits the screen, however that is
/// held. It acts when the camera is shown and when the screen changes, and leaves the user's zoom alone in between.
class CameraFit : public Component {
public:
    Vector2 view{60, 45};  ///< degrees; for an orthographic camera, metres
    float widest = 100;    ///< degrees from top to bottom that are never passed

    void Fit();

    void OnEnable() override { Fit(); }
    void OnUpdate() override;

    MORE_FIELDS(Component, view, widest)

private:
    float fittedAspect = 0;
};
