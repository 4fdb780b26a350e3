#include "room/scene/CameraInfo.h"

#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "room/editing/Editing.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/scene/CameraFit.h"
#include "ui/layout/DeviceTypeChecker.h"

using engine::screen;

static const engine::Known<CameraInfo> known;

namespace {

/// Unlike the standard one it bears bounds that have passed each other.
float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }

const char* OrientationName() { return screen.IsSideways() ? "Landscape" : "Portrait"; }

}  // namespace

void CameraInfo::OnStart() {
    resolution = screen.Size();
    defaultPosition = Owner().Position();
    ApplyCamera();
}

void CameraInfo::OnLateUpdate() {
    if (!isTop || (isApply && resolution == screen.Size())) return;
    isApply = true;
    resolution = screen.Size();
    ApplyCamera();
}

void CameraInfo::Reframe() {
    if (!home) home = Owner().LocalPosition();
    Owner().SetLocalPosition(*home);
    defaultPosition = Owner().Position();
    isApply = false;
    ApplyCamera();
}

void CameraInfo::SetCamera(const std::string& house_mode_key) {
    this->house_mode_key = house_mode_key;
    ApplyCamera();
}

void CameraInfo::ApplyCamera() {
    isTop = engine::Contains(engine::Lower(Owner().name), "top");
    ApplyCameraViewVariable();
    if (isTop) SetCameraTop();
    else SetCameraWall();
}

void CameraInfo::ApplyCameraViewVariable() {
    Log("{}", screen.Size());
    if (DeviceTypeChecker::GetDeviceType() == ENUM_Device_Type::Phone) ApplyCameraViewVariablePhone();
    else ApplyCameraViewVariableTablet();
}

void CameraInfo::ApplyCameraViewVariablePhone() {
    orthographic_size = screen.IsSideways() ? 6 : 12;
    Log("<color=green>Success: </color>ApplyCameraView PhoneView {}", OrientationName());
    Log("<color=green>Success: </color>ApplyCameraView <color=purple>PhoneView</color>");
}

void CameraInfo::ApplyCameraViewVariableTablet() {
    orthographic_size = 6;
    Log("<color=green>Success: </color>ApplyCameraView TabletView {}", OrientationName());
    Log("<color=green>Success: </color>ApplyCameraView <color=blue>TabletView</color>");
}

const std::string& CameraInfo::Variant() { return RoomSceneHost::Active()->State().appDataKey.house_mode_key; }

/// The plan can be panned as far as it showed before its size was set: so its first late frame frames it again.
void CameraInfo::SetCameraTop() {
    Owner().SetPosition(defaultPosition);
    engine::Camera& camera = *Owner().Find<engine::Camera>();
    const Vector3 topLeft = camera.ScreenToWorldPoint({0, screen.Size().y, 0});
    const Vector3 bottomRight = camera.ScreenToWorldPoint({screen.Size().x, 0, 0});

    // A camera that was mirrored with its room sees the right-hand variant already.
    const bool isInMirroredRoom = Owner().World().mirror.x < 0;
    if (Variant() == "L" || isInMirroredRoom) {
        left = {bottomRight.x, 0, bottomRight.z};
        right = {topLeft.x, 0, topLeft.z};
    } else {
        left = {-topLeft.x, 0, bottomRight.z};
        right = {-bottomRight.x, 0, topLeft.z};
    }
    camera.orthographicSize = orthographic_size;
    // That size suits a whole floor of a house. A room that knows its own measures fills the screen.
    if (const auto fit = Owner().Find<CameraFit>()) fit->Fit();
}

void CameraInfo::SetCameraWall() {
    Owner().SetEulerAngles({0, std::nearbyint(Owner().EulerAngles().y), 0});

    const Vector3 forward = Owner().Forward();
    const bool isWallAlongX = V3Equal(forward, {0, 0, 1}) || V3Equal(forward, {0, 0, -1});
    if (!isWallAlongX || isMirrored == (Variant() == "R")) return;
    Log("{} : {}", forward, Vector3(0, 0, std::round(forward.z)));
    isMirrored = !isMirrored;
    left.x = -std::exchange(right.x, -left.x);
}

Vector3 CameraInfo::CameraClamp(Vector3 v) const {
    const auto between = [this](float value, float a, float b) {
        return Clamp(value, std::min(a, b) + offset, std::max(a, b) - offset);
    };
    const float x = between(v.x, left.x, right.x), z = between(v.z, left.z, right.z);
    if (wallGameEvent->isFloor) return {x, v.y, z};

    const float y = Clamp(v.y, down.y + offset, up.y - offset);
    const bool isWallAlongX = std::abs(left.x - right.x) > 0.01f;
    return isWallAlongX ? Vector3(x, y, v.z) : Vector3(v.x, y, z);
}

bool CameraInfo::V3Equal(Vector3 a, Vector3 b) { return Dot(a - b, a - b) < 0.0001f; }

void CameraInfo::ChangeWallLayer() { wallGameEvent->ChangeAllWallLayer(); }

void CameraInfo::ResetWallLayer() { wallGameEvent->ResetAllWallLayer(); }
