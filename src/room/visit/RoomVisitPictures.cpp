// What the room's cameras show: on the screen, and on the pictures that they take.
#include "core/hub/Busy.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/tasks/Within.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"

namespace Zimbrel_Zaduv {

static ScreenController& Hub() { return *ScreenController::instance; }

/// While the cameras have the room, the overlay that hides it says why.
static void SayWhy(bool isTakingPictures) {
    const Ref<ScreenController> hub = ScreenController::instance;
    if (!hub || !hub->screenOverlay_panel) return;
    if (const auto words = hub->screenOverlay_panel->FindChild("TakingPictures")) words->SetActive(isTakingPictures);
}

/// The one that made way for pictures; once it has the screen again, nothing changes.
void RoomVisit::OpenPreviousCam() {
    CamerasController& rig = *CamerasController::instance;
    if (rig.currentCam == rig.camBG && rig.previousCam) rig.OpenCamera(rig.previousCam);
}

void RoomVisit::Open3DCam() { ModeController::instance->OpenCamera3D(); }

void RoomVisit::OnTransparentFloor() {
    RoomController& room = *Hub().roomController;
    room.OffTranparentFloor(room.currentFloorIndex);
}

void RoomVisit::OffTransparentFloor() { Hub().roomController->OffTranparentFloor(); }

/// Nothing is chosen or seen through, and the plain background has the screen.
void RoomVisit::ClearViewForPictures() {
    OffTransparentFloor();
    const Ref<GameObject> background = CamerasController::instance->camBG;
    if (Hub().catalog_mode == "3D") ModeController::instance->OpenCamera2D(background);
    else CamerasController::instance->OpenCamera(background);
}

void RoomVisit::RestoreView() {
    OnTransparentFloor();
    if (Hub().catalog_mode == "3D") Open3DCam();
    else OpenPreviousCam();
}

Task<> RoomVisit::ExportCameraSaveAs() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    ClearViewForPictures();

    const Ref<CamerasController> cameras = CamerasController::instance;
    std::string key = cameras->saveAsCam_key;
    if (key == cameras->dicRenderCamera.Keys().front()) key = cameras->PictureKeys().front();
    const Busy busy;
    SayWhy(true);
    const Finally putBack{[&] {
        SayWhy(false);
        if (!cameras) return;
        cameras->SetRenderTexture(key);
        RestoreView();
    }};
    cameras->SetRenderTexture(key, DataManagement::instance->saveas_texture);
    co_await TakePictures({cameras->dicRenderCamera[key]});
}

void RoomVisit::ExportCamera() { Start(TakePreview()); }

Task<> RoomVisit::TakePreview() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    {
        const Busy busy;
        co_await Within(visit.get_token(), Hub().roomController->CatchUp());
    }
    previewBegins();
    ClearViewForPictures();

    List<Ref<GameObject>> cameras;
    for (const auto [key, camera] : CamerasController::instance->dicRenderCamera) cameras.push_back(camera);
    {
        const Busy busy;
        SayWhy(true);
        const Finally silence{[] { SayWhy(false); }};
        co_await Within(visit.get_token(), TakePictures(std::move(cameras)));
    }
    Hub().CallEvent("GoPreview");
    previewTaken();
}

Task<> RoomVisit::OnlyExportCamera() {
    Log("Export Camera");
    exportFinished = false;
    ClearViewForPictures();
    co_await TakeExportPictures();
    exportFinished = true;
}

}  // namespace Zimbrel_Zaduv
