#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/input/Screen.h"
#include "engine/ui/Text.h"
#include "room/editing/TouchController.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "ui/widgets/ProgressBarController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ScreenController> known;

namespace {

using engine::Orientation, engine::screen;

void AllowSideways(bool isAllowed) {
    screen.AllowRotation(Orientation::LandscapeLeft, isAllowed);
    screen.AllowRotation(Orientation::LandscapeRight, isAllowed);
}

Task<> TurnUpright(Ref<ScreenController> hub) {
    Log("Set Screen UI");
    bool isInRoom = false;
    const Orientation held = screen.GetOrientation();
    if (held == Orientation::LandscapeLeft || held == Orientation::LandscapeRight) {
        Log("Device Landscape");
        screen.SetOrientation(Orientation::Portrait);
        co_await Seconds(2);
        isInRoom = hub && hub->IsInRoom();  // it was entered meanwhile
    }
    screen.SetOrientation(Orientation::AutoRotation);
    AllowSideways(isInRoom);
}

}  // namespace

AppState& ScreenController::State() const { return *DataManagement::instance; }
SignedInUser& ScreenController::User() const { return *UserManagement::instance; }
AssetStore& ScreenController::Store() const { return *AssetManagement::instance; }

/// A room belongs to the user who has entered it. One who is signed in anew, as after an update, is led home.
void ScreenController::OnCreate() {
    RoomSceneHost::OnCreate();
    UserManagement::userChanged.Add(this, [this] {
        if (!main_camera || !IsInRoom()) return;
        if (const auto touch = TouchController::instance) touch->ResetCurrentITouchable(false);  // it comes with a room
        PutRoomAway();
        SetScreenOrientationUI();
    });
}

void ScreenController::CallEvent(const std::string& eventStr) {
    Log("Call Event {}", eventStr);
    engine::SendEvent(eventStr);
}

void ScreenController::ShowBusy(bool isShown) {
    if (screenOverlay_panel) ScreenOverlayActive(isShown);
}

void ScreenController::ScreenOverlayActive(bool isActive) {
    isBusy = isActive;
    screenOverlay_panel->SetActive(isBusy || isClosed);
}

void ScreenController::SetClosedNotice(std::optional<std::string> message) {
    isClosed = message.has_value();
    screenOverlay_text->SetText(message.value_or(""));
    if (const auto card = screenOverlay_panel->FindChild("Notice")) card->SetActive(isClosed);
    ScreenOverlayActive(isBusy);
}

void ScreenController::SetScreenOrientationRoom() {
    Log("Set Screen Room");
    AllowSideways(true);
}

void ScreenController::SetScreenOrientationUI() {
    if (main_camera->IsActive()) Start(TurnUpright(this));
}

void ScreenController::SetMode(const std::string& mode_key) {
    if (mode_key == catalog_mode) return;
    catalog_mode = mode_key;
    roomUIController->ActiveFeacture();
}

/// The one that made way for pictures; once it has the screen again, nothing changes.
void ScreenController::OpenPreviousCam() {
    CamerasController& rig = *CamerasController::instance;
    if (rig.currentCam == rig.camBG && rig.previousCam) rig.OpenCamera(rig.previousCam);
}

void ScreenController::Open3DCam() { ModeController::instance->OpenCamera3D(); }

void ScreenController::OnTransparentFloor() { roomController->OffTranparentFloor(roomController->currentFloorIndex); }

void ScreenController::OffTransparentFloor() { roomController->OffTranparentFloor(); }

std::optional<std::string> ScreenController::RoomOwner() const {
    if (UserManagement::instance->isDemo) return std::nullopt;
    return DataManagement::instance->appDataKey.user_key;
}

void ScreenController::ReportSceneChange(const std::string& what, const std::string& path) const {
    LogError("{} : {}", what, path);
}

}  // namespace Zimbrel_Zaduv
