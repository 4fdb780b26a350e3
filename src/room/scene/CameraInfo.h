#pragma once
#include "room/editing/Declarations.h"

/// Frames the plan camera (its object has "top" in its name) or a wall camera, and keeps it near the room when it is
/// panned.
class CameraInfo : public engine::Component {
public:
    float offset = 0.5f;  ///< how far the camera stays from every bound, metres
    Vector3 left, right;  ///< the level bounds, in the world; worked out for the plan camera
    Vector3 up, down;     ///< a wall camera's upper and lower bound, by their y
    Shared<WallGameEvent> wallGameEvent;

    Vector3 defaultPosition;      ///< where it stood on its first frame
    float orthographic_size = 0;  ///< half the height that the plan shows, metres
    std::string house_mode_key;
    Vector2 resolution;    ///< the screen's size when it was last framed
    bool isApply = false;  ///< the plan camera has had its first late frame
    bool isTop = false;

    void ApplyCamera();
    /// Frames it anew, from its place in the room at the first call: that comes when it was posed, before any pan.
    void Reframe();
    void ApplyPanel() { ApplyCamera(); }
    void SetCamera(const std::string& house_mode_key);
    /// Chooses `orthographic_size` by the class of the device and the way it is held.
    void ApplyCameraViewVariable();
    void ApplyCameraViewVariablePhone();
    void ApplyCameraViewVariableTablet();
    void SetCameraTop();
    /// Levels it, and gives it the bounds of the house's present variant.
    void SetCameraWall();

    /// The nearest place inside the bounds.
    Vector3 CameraClamp(Vector3 v) const;
    static bool V3Equal(Vector3 a, Vector3 b);

    /// The view is entered, or left.
    void ChangeWallLayer();
    void ResetWallLayer();

    void OnStart() override;
    void OnLateUpdate() override;

    MORE_FIELDS(engine::Component, offset, left, right, up, down, wallGameEvent, orthographic_size)

private:
    const std::string& Variant();  ///< "L" or "R"

    std::optional<Vector3> home;  ///< below its parent, so that it is mirrored with the room
    bool isMirrored = false;      ///< a wall camera's bounds are those of the right-hand variant
};
