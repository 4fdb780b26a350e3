// The hub's pictures of the room.
#include "core/hub/Busy.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/tasks/Within.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"

namespace Zimbrel_Zaduv {

/// While the cameras have the room, the overlay that hides it says why.
static void SayWhy(bool isTakingPictures) {
    const Ref<ScreenController> hub = ScreenController::instance;
    if (!hub || !hub->screenOverlay_panel) return;
    if (const auto words = hub->screenOverlay_panel->FindChild("TakingPictures")) words->SetActive(isTakingPictures);
}

/// Nothing is chosen or seen through, and the plain background has the screen.
void ScreenController::ClearViewForPictures() {
    OffTransparentFloor();
    const Ref<GameObject> background = CamerasController::instance->camBG;
    if (catalog_mode == "3D") ModeController::instance->OpenCamera2D(background);
    else CamerasController::instance->OpenCamera(background);
}

void ScreenController::RestoreView() {
    OnTransparentFloor();
    if (catalog_mode == "3D") Open3DCam();
    else OpenPreviousCam();
}

Task<> ScreenController::ExportCameraSaveAs() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    ClearViewForPictures();

    const Ref<CamerasController> cameras = CamerasController::instance;
    const std::string key = cameras->saveAsCam_key;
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

void ScreenController::ExportCamera() { Start(TakePreview()); }

Task<> ScreenController::TakePreview() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    {
        const Busy busy;
        co_await Within(visit.get_token(), roomController->CatchUp());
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
    CallEvent("GoPreview");
    previewTaken();
}

void ScreenController::OnlyExportCamera() { Start(TakeExport()); }

Task<> ScreenController::TakeExport() {
    Log("Export Camera");
    exportFinished = false;
    CamerasController::instance->OpenCamera(CamerasController::instance->camBG);
    co_await TakeExportPictures();
    exportFinished = true;
}

}  // namespace Zimbrel_Zaduv
