#include "earlier/core/ScreenController.h"
#include "core/helpers/Browse.h"
#include "core/hub/Busy.h"
#include "designs/PreviewController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/DrawerUserController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/TopBarController.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Motion.h"
#include "engine/ui/View.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"

static const engine::Known<ScreenController> known;

namespace {

using engine::Orientation, engine::screen;

constexpr int liftedOrder = 1;  ///< over the pages, under drawers and popups

void AllowUpright(bool isAllowed) {
    screen.AllowRotation(Orientation::Portrait, isAllowed);
    screen.AllowRotation(Orientation::PortraitUpsideDown, isAllowed);
}

Task<> TurnSideways(std::stop_token cancel) {
    Log("Set Screen Room");
    const Orientation held = screen.GetOrientation();
    if (held == Orientation::Portrait || held == Orientation::PortraitUpsideDown) {
        LogError("Device Portrait");
        screen.SetOrientation(Orientation::LandscapeLeft);
        co_await Seconds(2, cancel);
    }
    screen.SetOrientation(Orientation::AutoRotation);
    AllowUpright(false);
}

Task<> SlideInWhenShown(Ref<engine::View> view, Vector2 from) {
    co_await Until([view] { return view->IsShown(); });
    co_await engine::Animate(view.Get(), "slide", engine::TransitionTime(),
                             [view, from](float part) { view->On().SetShift(from * (1 - part)); });
}

}  // namespace

AppState& ScreenController::State() const { return *DataManagement::instance; }
SignedInUser& ScreenController::User() const { return *UserManagement::instance; }
AssetStore& ScreenController::Store() const { return *AssetManagement::instance; }

void ScreenController::ShowBusy(bool isShown) {
    if (viewTopBar) viewTopBar->Find<TopBarController>()->FreezeScreen(isShown);
}

void ScreenController::CallEvent(const std::string& eventStr) {
    Log("Call Event {}", eventStr);
    Start(UserManagement::instance->PostEvent("UI", eventStr, "callEvent", DataManagement::instance->appDataKey));
    engine::SendEvent(eventStr);
}

void ScreenController::OpenUrl(const std::string& url) { Browse(url); }

void ScreenController::OpenRoomPanel() {
    SetScreenOrientationRoomPanel();
    viewTopBar->Find<TopBarController>()->OpenRoomPanel();
    drawerUser->Find<DrawerUserController>()->OpenRoomPanel();
}

void ScreenController::CloseRoomPanel() {
    SetScreenOrientationHousePanel();
    viewTopBar->Find<TopBarController>()->CloseRoomPanel();
    drawerUser->Find<DrawerUserController>()->CloseRoomPanel();
}

void ScreenController::SetScreenOrientationRoomPanel() {
    std::exchange(turning, {}).request_stop();
    Start(TurnSideways(turning.get_token()));
}

void ScreenController::SetScreenOrientationHousePanel() {
    Log("Set Screen House");
    turning.request_stop();
    screen.SetOrientation(Orientation::AutoRotation);
    AllowUpright(true);
}

void ScreenController::EditorLoadAdditiveScene(std::string path) { Start(LoadOwnRoom(std::move(path))); }

Task<> ScreenController::LoadOwnRoom(std::string name) {
    OpenRoomPanel();
    co_await Scene().LoadSceneByName(std::move(name));
    mainCam->SetActive(false);
}

void ScreenController::CheckRoom() { roomController->CheckRoom(); }

void ScreenController::OpenCam(const std::string& index) {
    if (index.size() != 1 || index[0] < '0' || index[0] > '4') return;
    CamerasController::instance->ChangeCamera(CamerasController::instance->ViewCamera(index[0] - '0'));
    TouchController::instance->ResetTransparentFurniture();
}

void ScreenController::CallSingleton() { CamerasController::instance->mainCam->SetActive(true); }

void ScreenController::SetTouchController(bool active) {
    roomController->touchComponent->SetActive(active);
    engine::input.SetMultiTouch(active);
}

void ScreenController::SetRoomCanvas(bool active) { roomController->canvas->SetActive(active); }

void ScreenController::ExportCamera() { Start(TakePreview()); }

void ScreenController::OnlyExportCamera() { Start(TakeExport()); }

Task<> ScreenController::FreezeAndTakePictures() {
    Log("Export Camera");
    CamerasController::instance->OpenCamera(CamerasController::instance->camBG);
    viewTopBar->Find<TopBarController>()->FreezeScreenWithText(true, engine::Say("earlier.wait"));
    co_await Scene().TakeExportPictures();
}

Task<> ScreenController::TakePreview() {
    {
        const Busy busy;
        roomController->OffTranparentFloor();
        co_await FreezeAndTakePictures();
        uiViewExport->Find<PreviewController>()->SetPreviewImage();
    }
    CallEvent("GoPreview");
}

Task<> ScreenController::TakeExport() {
    exportFinised = false;
    co_await FreezeAndTakePictures();
    exportFinised = true;
}

Routine ScreenController::CoroutineRenderTextureWithCamera(Ref<GameObject> camera) {
    Log("{} -> Open", camera->name);
    camera->SetActive(true);
    co_await EndOfFrame();
    camera->SetActive(false);
    Log("{} -> Close", camera->name);
}

void ScreenController::ZoomImage() {
    const Vector3 picture = rawImage1->Position();
    const Vector3 seen = mainCam->Find<engine::Camera>()->WorldToScreenPoint(picture);
    Log("({}, {}, {})", seen.x, seen.y, seen.z);
    Start(SlideInWhenShown(uiViewExport->Find<engine::View>(), {picture.x, picture.y}));
}

void ScreenController::AddCanvasComponent(Ref<GameObject> game) {
    const Ref<engine::Canvas> canvas = game->FindOrAdd<engine::Canvas>();
    game->FindOrAdd<engine::CanvasGroup>();
    canvas->SetOverridesSorting(true);
    canvas->SetSortingOrder(liftedOrder);
}

void ScreenController::RemoveCanvasComponent(Ref<GameObject> game) {
    if (const auto group = game->Find<engine::CanvasGroup>()) group->Destroy();
    if (const auto canvas = game->Find<engine::Canvas>()) canvas->Destroy();
}
