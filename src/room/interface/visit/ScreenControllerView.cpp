// How the hub shows the open room, and puts it away when its user goes.
#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "engine/ui/Text.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "ui/widgets/ProgressBarController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ScreenController> known;

/// A room belongs to the user who has entered it. One who is signed in anew, as after an update, is led home.
void ScreenController::OnCreate() {
    RoomSceneHost::OnCreate();
    UserManagement::leavingRoom.Add(this, [this] { LeaveRoom(); });
    UserManagement::userChanged.Add(this, [this] {
        if (!main_camera || !IsInRoom()) return;
        PutRoomAway();
        SetScreenOrientationUI();
    });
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

}  // namespace Zimbrel_Zaduv
