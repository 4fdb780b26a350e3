#include "room/scene/CameraControllerPerspective.h"

#include "core/state/SettingApp.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Shapes.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/Tutorial3DPages.h"

using engine::input, engine::Touch, engine::TouchPhase;

static const engine::Known<CameraControllerPerspective> known;
static const engine::Known<SettingController> knownSettings;

namespace {

constexpr float travelSpeed = 0.005f;  ///< metres a unit of the screen
constexpr float pinchGain = 0.001f;
constexpr float smoothingRate = 50;  ///< a second, times the setting
constexpr float clearAgreement = 0.9f;
constexpr float nearPivot = 1;  ///< metres; closer than this a zoom carries the pivot along
constexpr float farthest = 4;   ///< times the distance from which the room is first seen

float Share(float seconds, float gain) { return std::clamp(seconds * gain * smoothingRate, 0.f, 1.f); }

/// The frame time that zoom and pan go by. In frames of a fifteenth of a second a zoom would fade before it moved
/// anything.
float ZoomSeconds() { return std::min(engine::SmoothDeltaTime(), 1.f / 30); }

/// Between its walls, floor and ceiling.
bool IsInRoom(Vector3 place) {
    constexpr float none = std::numeric_limits<float>::infinity();
    engine::Bounds room{{none, none, none}, {-none, -none, -none}};
    for (const auto& [name, surface] : WallsController::instance->dicWalls) {
        const engine::Bounds box = surface->Find<WallGameObject>()->meshRenderer->WorldBounds();
        room.Include(box.min);
        room.Include(box.max);
    }
    engine::Bounds withPlace = room;
    withPlace.Include(place);
    return withPlace.min == room.min && withPlace.max == room.max;
}

Ref<Mode3DTutorialPage> Tutorial() { return FindTutorialPage<Mode3DTutorialPage>("mode3d"); }

}  // namespace

/// What two fingers did in one frame.
struct CameraControllerPerspective::TwoFingers {
    Touch first = input.Touches()[0], second = input.Touches()[1];

    bool EitherIs(TouchPhase phase) const { return first.phase == phase || second.phase == phase; }
    Vector2 Middle() const { return (first.position + second.position) / 2; }
    /// How much farther apart they are than before.
    float Spread() const {
        return Distance(first.position, second.position) -
               Distance(first.position - first.delta, second.position - second.delta);
    }
    float Agreement() const { return Dot(Normalized(first.delta), Normalized(second.delta)); }
    bool IsPinch() const { return Agreement() < -clearAgreement; }
    bool IsPan() const { return Agreement() > clearAgreement; }
};

void CameraControllerPerspective::SetupCamera() {
    if (isSetupCamera) return ResetCamera();  // the visit before may have ended close to something
    settingController = SettingController::instance;
    SettingController& setting = *settingController;
    setting.panningSpeedTouch = setting.panningSpeed = setting.zoomSpeedTouch = travelSpeed;
    const auto room = RoomController::instance;
    if (!target) target = room->Owner().AddChild("Pivot");
    target->SetPosition(Home());
    Log("pointPlayer {}  {}", room->pointPlayer->Position(), target->Position());
    mainCamera->backgroundColor = Zimbrel_Zaduv::SettingApp::instance->color_1;
    RestAtPresentPose();
    positionOrigin = mainCamera->Owner().Position();
    rotationOrigin = mainCamera->Owner().Rotation();
    isZoom = isRotate = isMove = false;
    isSetupCamera = true;
}

void CameraControllerPerspective::ResetCamera() {
    if (!isSetupCamera) return;
    target->SetPosition(Home());
    mainCamera->Owner().SetPosition(positionOrigin);
    mainCamera->Owner().SetRotation(rotationOrigin);
    RestAtPresentPose();
}

void CameraControllerPerspective::BringIntoView(Vector3 place, const List<Ref<GameObject>>& corners) {
    if (!isSetupCamera || input.Touches().size() == 2) return;  // two fingers, or the right button, are sliding it
    constexpr float bars = 0.18f;                               // of the screen, at its upper and lower edge
    const Vector2 size = engine::screen.Size();
    const engine::Rectangle seen{{0, size.y * bars}, {size.x, size.y * (1 - 2 * bars)}};
    const auto isSeen = [&](Vector3 point) {
        const Vector3 at = mainCamera->WorldToScreenPoint(point);
        // As it will be seen once the catalogue beside the room has gone.
        return at.z > 0 && seen.Contains({at.x + mainCamera->lensShift.x * size.x, at.y});
    };
    if (isSeen(place) && std::ranges::all_of(corners, [&](const auto& corner) { return isSeen(corner->Position()); }))
        return;
    BeginGesture({});
    targetCameraPanning = place - target->Position();
    targetCameraPanning.y = 0;  // what is placed next lands where the middle of the screen then shows
}

void CameraControllerPerspective::RestAtPresentPose() {
    currentZoomDistance = targetZoomDistance = DistanceToPivot();
    currentCameraRotation = mainCamera->Owner().Rotation();
    const Vector3 angles = mainCamera->Owner().EulerAngles();
    rotationX = angles.x;
    rotationY = angles.y;
    BeginGesture({});
}

void CameraControllerPerspective::Follow() {
    if (!isSetupCamera) return;
    using enum SettingController::Handling;
    if (std::exchange(handling, settingController->handling) != settingController->handling) RestAtPresentPose();
    if (handling == mouse) CameraControllerByMouse();
    else if (handling == distance) CameraControllerByTouch2();
    else CameraControllerByTouch();
}

// ---- Fingers ----

void CameraControllerPerspective::CameraControllerByTouch() {
    if (!isSetupCamera) return;
    float distance = DistanceToPivot();
    const auto& touches = input.Touches();
    if (touches.size() == 1) {
        const Vector2 movement = touches[0].phase == TouchPhase::Moved ? touches[0].delta : Vector2{};
        Turn(movement, settingController->rotationSpeedTouch);
        isRotate |= movement != Vector2{};
    } else if (touches.size() == 2) {
        distance = FollowTwoFingers(distance);
    } else if (touches.empty()) {
        ReportGestures();
    }

    SmoothTurn(engine::DeltaTime());
    const float share = Share(ZoomSeconds(), settingController->lerpSmoothValue);
    targetZoomPosition = IsLeavingRoom(distance) ? Vector3{} : Lerp(targetZoomPosition, Vector3{}, share);
    SmoothPan(share, distance);
    PlaceCamera(distance, targetZoomPosition);
}

/// Gives the distance that the rest of the frame goes by.
float CameraControllerPerspective::FollowTwoFingers(float distance) {
    const TwoFingers fingers;
    const auto beginAnew = [&] {
        BeginGesture(fingers.Middle());
        targetZoomPosition = {};
    };
    if (fingers.EitherIs(TouchPhase::Began)) beginAnew();
    if (fingers.IsPinch()) {
        distance = std::max(distance, nearPivot);
        const float step = distance * fingers.Spread() * ZoomSeconds() * settingController->zoomSpeed * pinchGain;
        targetZoomPosition += mainCamera->Owner().Forward() * step;
        isZoom |= fingers.Spread() != 0;
    } else if (fingers.IsPan()) {
        PanTo(fingers.Middle(), settingController->panningSpeedTouch);
        isMove |= fingers.Middle() != panningOriginPoint;
    }
    if (fingers.EitherIs(TouchPhase::Ended)) beginAnew();
    return distance;
}

/// A wheel goes on turning for as long as it likes, and the room must stay in sight.
bool CameraControllerPerspective::IsLeavingRoom(float distance) const {
    const float way = Dot(targetZoomPosition, mainCamera->Owner().Forward());
    if (way < 0) return distance - way > Distance(positionOrigin, Home()) * farthest;
    return distance <= nearPivot && !IsInRoom(target->Position() + targetZoomPosition);
}

void CameraControllerPerspective::ReportGestures() {
    if (const auto page = Tutorial()) {
        page->DoRotateTutorial(isRotate);
        page->DoMoveTutorial(isMove);
        page->DoZoomTutorial(isZoom);
    }
    isRotate = isMove = isZoom = false;
}

void CameraControllerPerspective::CameraControllerByTouch2() {
    if (!isSetupCamera) return;
    const SettingController& setting = *settingController;
    const auto& touches = input.Touches();
    if (touches.size() == 1) {
        Turn(touches[0].phase == TouchPhase::Moved ? touches[0].delta : Vector2{}, setting.rotationSpeedTouch);
    } else if (touches.size() == 2) {
        const TwoFingers fingers;
        if (fingers.EitherIs(TouchPhase::Began)) BeginGesture(fingers.Middle());
        if (fingers.IsPinch()) {
            targetZoomDistance = std::clamp(targetZoomDistance - fingers.Spread() * setting.zoomSpeedTouch,
                                            setting.minZoomDistance, setting.maxZoomDistance);
        } else if (fingers.IsPan()) {
            PanTo(fingers.Middle(), setting.panningSpeedTouch);
            target->SetPosition(targetObejectPosition + targetCameraPanning);
        }
    }
    SmoothTurn(engine::DeltaTime());
    currentZoomDistance =
        std::lerp(currentZoomDistance, targetZoomDistance, Share(engine::DeltaTime(), setting.lerpSmoothValue));
    PlaceCamera(currentZoomDistance, {});
}

// ---- The mouse, for a room whose input does not turn it into fingers ----

void CameraControllerPerspective::CameraControllerByMouse() {
    if (!isSetupCamera) return;
    MouseInput();
    if (input.Touches().size() == 2 && !input.IsPointerHeld() && !isZoom) {  // the right button
        const TwoFingers button;
        if (button.EitherIs(TouchPhase::Began)) BeginGesture(button.Middle());
        PanTo(button.Middle(), settingController->panningSpeed);
        isMove |= button.Middle() != panningOriginPoint;
        if (button.EitherIs(TouchPhase::Ended) && Tutorial()) Tutorial()->DoMoveTutorial(std::exchange(isMove, false));
    }
    if (input.PointerWentUp() && Tutorial()) Tutorial()->DoRotateTutorial(std::exchange(isRotate, false));

    const float seconds = engine::SmoothDeltaTime(), share = Share(seconds, settingController->lerpSmoothValue);
    const float distance = std::max(DistanceToPivot(), nearPivot);
    SmoothTurn(seconds);
    targetZoomPosition =
        mainCamera->Owner().Forward() * (distance * input.Wheel() * seconds * settingController->zoomSpeed);
    currentZoomPosition = Lerp(currentZoomPosition, targetZoomPosition, share);
    if (input.Wheel() != 0) {
        zoomTimer = 0;
        isZoom = true;
    } else if (isZoom && (zoomTimer += engine::DeltaTime()) > waitZoomTime) {
        if (Tutorial()) Tutorial()->DoZoomTutorial(true);
        isZoom = false;
    }
    SmoothPan(share, distance);
    PlaceCamera(distance, currentZoomPosition);
}

void CameraControllerPerspective::MouseInput() {
    if (!isSetupCamera || !input.IsPointerHeld() || input.Touches().empty()) return;
    const Vector2 movement = input.Touches()[0].delta;
    Turn(movement, settingController->rotationSpeed);
    isRotate |= movement != Vector2{};
}

void CameraControllerPerspective::RotateCamera() {
    if (!isSetupCamera) return;
    SmoothTurn(engine::SmoothDeltaTime());
    PlaceCamera(DistanceToPivot(), {});
}

// ---- What they have in common ----

float CameraControllerPerspective::ClampAngle(float angle, float min, float max) {
    if (angle < -360) angle += 360;
    if (angle > 360) angle -= 360;
    return angle < min ? min : std::min(angle, max);
}

Vector3 CameraControllerPerspective::Home() const {
    return (home ? home : RoomController::instance->pointPlayer)->Position();
}

float CameraControllerPerspective::DistanceToPivot() const {
    return Distance(mainCamera->Owner().Position(), target->Position());
}

void CameraControllerPerspective::Turn(Vector2 movement, float speed) {
    rotationX = ClampAngle(rotationX - movement.y * speed, settingController->minRotationAngleX,
                           settingController->maxRotationAngleX);
    rotationY += movement.x * speed;
}

void CameraControllerPerspective::BeginGesture(Vector2 at) {
    targetObejectPosition = target->Position();
    panningOriginPoint = at;
    targetCameraPanning = currentCameraPannning = {};
}

void CameraControllerPerspective::PanTo(Vector2 at, float speed) {
    const Vector2 way = (at - panningOriginPoint) * speed;
    targetCameraPanning = -(mainCamera->Owner().Right() * way.x + mainCamera->Owner().Up() * way.y);
}

void CameraControllerPerspective::SmoothTurn(float seconds) {
    const double share = Share(seconds, settingController->slerpSmoothValue);
    currentCameraRotation =
        glm::normalize(glm::slerp(currentCameraRotation, engine::FromEuler({rotationX, rotationY, 0}), share));
}

void CameraControllerPerspective::SmoothPan(float share, float distance) {
    if (distance <= nearPivot) targetCameraPanning += targetZoomPosition;
    currentCameraPannning = Lerp(currentCameraPannning, targetCameraPanning, share);
    const Vector3 pivot = targetObejectPosition + currentCameraPannning;
    if (pivot != target->Position()) target->SetPosition(pivot);
}

void CameraControllerPerspective::PlaceCamera(float distance, Vector3 offset) {
    const Vector3 pivot = target->Position();
    const Vector3 place = pivot - engine::Rotate(currentCameraRotation, {0, 0, distance}) + offset;
    // A camera at rest must not tremble in its last digits: a view that has not moved is not drawn again.
    GameObject& camera = mainCamera->Owner();
    if (place == camera.Position() && Normalized(pivot - place) == camera.Forward()) return;
    camera.SetPosition(place);
    camera.LookAt(pivot);
}
