#include "room/scene/VRComponentInfo.h"

#include "core/hub/RoomSceneHost.h"
#include "engine/device/Device.h"
#include "engine/device/Headset.h"
#include "engine/input/Input.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/PostProcessing.h"
#include "room/editing/Editing.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/FreeSight.h"
#include "room/scene/PlayerController.h"
#include "room/scene/RoomController.h"

using engine::Headset;

static const engine::Known<VRComponentInfo> known;

// ---- The headset ----

void VRComponentInfo::OpenVRMode() {
    editing::PostRoomEvent("open", "vr");
    GameObject& canvas = *RoomController::instance->canvas;
    if (!isPlayerModeVR) wasCanvasShown = canvas.IsActive();
    canvas.SetActive(false);
    SetMode(true);
    RoomSceneHost::Active()->CallEvent("GoVirtualReality");
    SwitchMode(true);
}

void VRComponentInfo::CloseVRMode() {
    if (isPlayerModeVR) RoomController::instance->canvas->SetActive(wasCanvasShown);
    SetMode(false);
    RoomSceneHost::Active()->CallEvent("BackRoom");
    SwitchMode(false);
}

void VRComponentInfo::ChangeToPlayerVR(bool on) {
    if (on && !isPlayerModeVR) wasCanvasShown = RoomController::instance->canvas->IsActive();
    SetMode(on);
    SwitchMode(on);
}

/// Leaving puts back what was there: in the 3D view and on a walk, the plan's camera was off all along.
void VRComponentInfo::SetMode(bool on) {
    ActiveComponentVR(on);
    if (std::exchange(isPlayerModeVR, on) == on) return;
    GameObject& camera = *CamerasController::instance->currentCam;
    TouchController& touch = *TouchController::instance;
    if (on) {
        wasCameraShown = camera.IsActive();
        wasInputOn = touch.IsEnabled();
    }
    camera.SetActive(!on && wasCameraShown);
    touch.SetEnabled(!on && wasInputOn);
    if (const auto sides = DirectionComparison::instance) {
        if (on) wereWallsHiding = sides->isOn;
        sides->isOn = !on && wereWallsHiding;
        if (on && wereWallsHiding) sides->Reset();
    }
}

void VRComponentInfo::ActiveComponentVR(bool active) {
    if (active == bool(playerVr_tmp)) return;
    if (!active) return std::exchange(playerVr_tmp, nullptr)->Destroy();
    playerVr_tmp = RoomSceneHost::Active()->player360->Copy(*playerVr->Parent());
    playerVr_tmp->SetPosition(playerVr->Position());
    playerVr_tmp->SetRotation(playerVr->Rotation());
    playerVr_tmp->SetActive(true);
}

void VRComponentInfo::SwitchMode(bool on) {
    if (on) SwitchToVR();
    else Start(SwitchTo2D());
}

void VRComponentInfo::SwitchToVR() {
    StartOn(*this, StartXR());
    if (Headset::Current().HasNewViewer()) Headset::Current().ReloadViewer();
}

Task<> VRComponentInfo::SwitchTo2D() {
    StopXR();
    const auto rig = CamerasController::instance;
    co_await Frames(2);
    if (rig) rig->currentCam->Find<engine::Camera>()->ResetAspect();
}

Routine VRComponentInfo::StartXR() {
    Log("Initializing XR...");
    if (!co_await Headset::Current().Initialize()) {
        LogError("Initializing XR Failed.");
        co_return;
    }
    Log("XR initialized.");
    Log("Starting XR...");
    Headset::Current().Start();
    Log("XR started.");
}

void VRComponentInfo::StopXR() {
    Log("Stopping XR...");
    Headset::Current().Stop();
    Log("XR stopped.");
    Log("Deinitializing XR...");
    Headset::Current().Deinitialize();
    Log("XR deinitialized.");
}

bool VRComponentInfo::_isVrModeEnabled() { return Headset::Current().IsInitialized(); }

void VRComponentInfo::OnUpdate() {
    if (!isPlayerModeVR) return;
    if (!_isVrModeEnabled()) {
        if (engine::input.IsKeyHeld(engine::Key::Escape)) CloseVRMode();
        return;
    }
    Headset& headset = Headset::Current();
    if (headset.IsCloseTapped()) return CloseVRMode();
    if (headset.IsSettingsTapped()) headset.ScanViewer();
    headset.FollowScreen();
}

// ---- 360 pictures ----

void VRComponentInfo::SetPlayerPosition(Vector3 position, Vector3 eulerAngles) {
    playerVr->SetPosition(position);
    playerVr->SetEulerAngles(eulerAngles);
}

void VRComponentInfo::SetPlayer360Position(Vector3 position, Vector3 eulerAngles) {
    player360->SetPosition(position);
    player360->SetEulerAngles(eulerAngles);
}

void VRComponentInfo::SetFieldOfView(float degrees) { camera360->fieldOfView = degrees; }

void VRComponentInfo::SetPostProcess(Shared<engine::PostProcessingProfile> profile) {
    camera360->Owner().Find<engine::PostProcessing>()->profile = std::move(profile);
}

void VRComponentInfo::ActivePostProcess(bool active) {
    player360->SetActive(active);
    camera360->Owner().Find<engine::PostProcessing>()->SetEnabled(active);
}

/// Whatever the view on the screen hides or looks through is solid in the picture.
static bool WriteWholeRoom(engine::Camera& camera, int width, const std::string& path, engine::Effort effort) {
    if (DirectionComparison::instance) DirectionComparison::instance->Reset();  // they step aside again next frame
    RoomController& room = *RoomController::instance;
    room.OffTranparentFloor();
    const bool isWritten = VRComponentInfo::WritePanorama(camera, width, path, effort);
    if (!CamerasController::instance->isPlayerMode) room.OffTranparentFloor(room.currentFloorIndex);
    return isWritten;
}

bool VRComponentInfo::HasFileName() const {
    if (filename360.empty()) Log("<color=red>Not Success: </color>File Name Null");
    return !filename360.empty();
}

bool VRComponentInfo::Export360View() {
    if (!HasFileName()) return false;
    SetPlayer360Position(pointPlayer->Position(), pointPlayer->EulerAngles());
    SetPostProcess(post_profile);
    return Export360View(engine::files::Below(engine::device::DataFolder(), filename360 + ".jpeg").string());
}

bool VRComponentInfo::Export360View(const std::string& path) {
    return Export360View(path, panoramaWidth, engine::Effort::Best);
}

bool VRComponentInfo::Export360View(const std::string& path, int width, engine::Effort effort) {
    if (!HasFileName()) return false;
    ActivePostProcess(true);
    const Finally end{[this] { ActivePostProcess(false); }};
    SetFieldOfView(fieldOfView);
    if (!WriteWholeRoom(*camera360, width, path, effort)) return false;
    Log("<color=green>Success: </color>Export 360 View");
    return true;
}

bool VRComponentInfo::WritePanorama(engine::Camera& camera, int width, const std::string& path, engine::Effort effort) {
    try {
        engine::files::Remove(path);
        const FreeSight sight(camera, FreeSight::View::AllRound);
        engine::files::Write(path, camera.Panorama(width, effort).ToJpeg(engine::Picture::printQuality));
        return true;
    } catch (const std::exception& error) {
        LogError("<color=red>Not Success: </color>Export 360 View : {}", error.what());
        return false;
    }
}

void VRComponentInfo::TakeScreenshot(Ref<engine::Camera> camera, Shared<engine::RenderTexture> renderTexture,
                                     Vector2 resolution, const std::string& file_name) {
    CamerasController::TakeScreenshot(camera, std::move(renderTexture), resolution, file_name, engine::Effort::Good);
}
