#pragma once
#include "room/scene/Declarations.h"

/// How the orbit camera answers fingers and mouse. Its set-up replaces the speeds in metres.
class SettingController : public Component {
public:
    /// Whose movements it follows. `distance` is fingers too, but their pinch sets how far away it is.
    enum class Handling { fingers, distance, mouse };
    friend constexpr std::string_view WordsFor(Handling) { return "fingers, distance, mouse"; }

    static inline Ref<SettingController> instance;

    Handling handling = Handling::fingers;
    float panningSpeed = 5;                               ///< mouse: metres a unit of the screen
    float rotationSpeed = 5;                              ///< mouse: degrees a unit of its movement
    float zoomSpeed = 5;                                  ///< gain of pinch and wheel
    float panningSpeedTouch = 5;                          ///< metres a unit of the screen
    float rotationSpeedTouch = 5;                         ///< degrees a unit of the screen
    float zoomSpeedTouch = 5;                             ///< pinch by distance: metres a unit of the screen
    float minRotationAngleX = 5, maxRotationAngleX = 85;  ///< pitch, degrees
    float minZoomDistance = 0.1f, maxZoomDistance = 100;  ///< pinch by distance, metres
    float slerpSmoothValue = 0.3f;                        ///< how soon a turn is caught up with
    float lerpSmoothValue = 0.3f;                         ///< how soon zoom and pan are caught up with

    void SetHandling(Handling value) { handling = value; }

    MORE_FIELDS(Component, panningSpeed, rotationSpeed, zoomSpeed, panningSpeedTouch, rotationSpeedTouch,
                zoomSpeedTouch, minRotationAngleX, maxRotationAngleX, minZoomDistance, maxZoomDistance,
                slerpSmoothValue, lerpSmoothValue)
    OPERATIONS(Component, SetHandling)
};

/// The camera of the 3D view. It circles a pivot: one finger turns it, a pinch zooms, two fingers moving together carry
/// the pivot along. Every change is smoothed over the following frames.
class CameraControllerPerspective : public Component {
public:
    static inline Ref<CameraControllerPerspective> instance;

    Ref<engine::Camera> mainCamera;
    Ref<GameObject> home;    ///< where the pivot begins; without one, at the room's player point
    Ref<GameObject> target;  ///< the pivot
    Ref<SettingController> settingController;
    bool isSetupCamera = false;                             ///< until then no handler does anything
    bool isRotate = false, isMove = false, isZoom = false;  ///< what happened since the tutorial was last told
    float waitZoomTime = 0.5f;                              ///< seconds of a quiet wheel that end a zoom
    float rotationX = 0, rotationY = 0;                     ///< the pitch and yaw asked for, degrees

    /// Puts the pivot in its place. The camera's pose at the first time is the one to go back to, then and later.
    void SetupCamera();
    void ResetCamera();
    /// Slides the view there, unless the screen shows that place and the corners around it well.
    void BringIntoView(Vector3 place, const List<Ref<GameObject>>& corners);
    /// One frame of the user's movements. The room's input calls it while nothing else wants them.
    void Follow();
    /// One frame of fingers on the view.
    void CameraControllerByTouch();
    /// One frame of fingers whose pinch sets the distance, within limits, and whose pan is followed at once.
    void CameraControllerByTouch2();
    /// One frame of a mouse: left turns, right pans, the wheel zooms.
    void CameraControllerByMouse();
    /// Only the mouse's turning.
    void MouseInput();
    /// Only the catching up with the turn asked for.
    void RotateCamera();
    static float ClampAngle(float angle, float min, float max);

    MORE_FIELDS(Component, mainCamera, home, waitZoomTime)
    OPERATIONS(Component, ResetCamera)

private:
    struct TwoFingers;
    Vector3 Home() const;
    float DistanceToPivot() const;
    void RestAtPresentPose();
    void Turn(Vector2 movement, float speed);
    void BeginGesture(Vector2 at);
    void PanTo(Vector2 at, float speed);
    float FollowTwoFingers(float distance);
    bool IsLeavingRoom(float distance) const;  ///< by the zoom offset
    void ReportGestures();
    void SmoothTurn(float seconds);
    void SmoothPan(float share, float distance);
    void PlaceCamera(float distance, Vector3 offset);

    SettingController::Handling handling = SettingController::Handling::fingers;  ///< in the last frame
    float zoomTimer = 0;
    engine::Quaternion currentCameraRotation{1, 0, 0, 0};
    float currentZoomDistance = 0, targetZoomDistance = 0;
    Vector3 currentZoomPosition, targetZoomPosition;     ///< added to the camera's place; fades
    Vector3 currentCameraPannning, targetCameraPanning;  ///< of the pivot from where the gesture found it
    Vector3 targetObejectPosition;                       ///< where the gesture found the pivot
    Vector2 panningOriginPoint;                          ///< where on the screen the gesture began
    Vector3 positionOrigin;
    engine::Quaternion rotationOrigin{1, 0, 0, 0};
};
