#include "earlier/tours/RoomMenuTours.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/designs/PriceController.h"
#include "earlier/render/ExportController.h"
#include "earlier/room/PaintController.h"
#include "earlier/room/ResetController.h"
#include "earlier/room/WallMenuController.h"
#include "earlier/screens/ToggleInfo.h"
#include "earlier/screens/TopBarController.h"
#include "earlier/tours/TutorialPanel.h"
#include "engine/device/Preferences.h"
#include "engine/input/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Toggle.h"
#include "room/editing/Layers.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"

#include <map>

using engine::PhraseOf;

static const engine::Known<RoomMenuTutorialPanel> knownMenu;
static const engine::Known<RoomWallTutorialPanel> knownWall;
static const engine::Known<RoomPreviewTutorialPanel> knownPreview;
static const engine::Known<RoomResetTutorialPanel> knownReset;
static const engine::Known<RoomVrTutorialPanel> knownVr;

// ---- The menu ----

void RoomMenuTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Start(WallButton());
        case STATE_TUTORIAL::wall_button: return Start(ResetButton());
        case STATE_TUTORIAL::guide_button: return Start(VrButton());
        case STATE_TUTORIAL::vr_button:
        case STATE_TUTORIAL::reset_button: return Start(PreviewButton());
        default: Reset(); ResetTutorial();
    }
}

Task<> RoomMenuTutorialPanel::LeadTo(Ref<GameObject> entry, std::string step_key) {
    PointAt(entry, TourText("room_menu", step_key));
    const auto toggle = entry->Find<ToggleInfo>()->toggle;
    co_await WaitUntil([toggle] { return toggle->IsOn(); });
    HidePanel();
}

Task<> RoomMenuTutorialPanel::WallButton() {
    Begin(STATE_TUTORIAL::wall_button, "Show tutorial wall button");
    return LeadTo(wall_button, "wall_button");
}

Task<> RoomMenuTutorialPanel::GuideButton() {
    Begin(STATE_TUTORIAL::guide_button, "Show tutorial guide button");
    co_await LeadTo(guide_button, "guide_button");
    co_await WaitUntil([] { return !PriceController::instance->guide_open; });
    Play();
}

Task<> RoomMenuTutorialPanel::VrButton() {
    Begin(STATE_TUTORIAL::vr_button, "Show tutorial vr button");
    return LeadTo(vr_button, "vr_button");
}

Task<> RoomMenuTutorialPanel::ResetButton() {
    Begin(STATE_TUTORIAL::reset_button, "Show tutorial reset button");
    return LeadTo(reset_button, "reset_button");
}

Task<> RoomMenuTutorialPanel::PreviewButton() {
    const bool hasWalked = state_tutorial == STATE_TUTORIAL::vr_button;
    Begin(STATE_TUTORIAL::preview_button, "Show tutorial preview button");
    Task<> choice = LeadTo(preview_button, "preview_button");
    if (!hasWalked) OfferSideWay(PhraseOf("tours.walk-first"), [this] { Start(GuideButton()); });
    return choice;
}

void RoomMenuTutorialPanel::Reset() {
    LogError("RoomMenu Reset");
    TourPanel::Reset();
}

void RoomMenuTutorialPanel::ResetTutorial() {
    LogError("RoomMenu Tutorial Pass");
    Start(tutorial_panel->CloseTutorial());
    engine::preferences::SetString(TutorialPanel::passedKey, "Pass");
}

// ---- The walls ----

void RoomWallTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Start(SelectWall());
        case STATE_TUTORIAL::select_wall: return Start(CurtainWall());
        default: return Reset();
    }
}

Task<> RoomWallTutorialPanel::SelectWall() {
    Begin(STATE_TUTORIAL::select_wall, "Show tutorial select wall");
    FreezeView();
    const auto wallMenu = [] { return DataManagement::instance->appPanelController.rwallMenu_controller; };
    co_await WaitUntil([=] { return bool(wallMenu()); });
    wallMenu().As<WallMenuController>()->ToggleWall1();

    const auto toggle = wall2_button->FindInChildren<engine::Toggle>(engine::Hidden::Include);
    PointAt(wall2_button, TourText("room_wall", "select_wall"));
    co_await WaitUntil([toggle] { return toggle->IsOn(); });
    Play();
}

/// The middle of a pair of curtains is the window between them.
static Vector3 HalfOf(GameObject& curtain) {
    const auto half = curtain.FindInChildren<engine::BoxCollider>(engine::Hidden::Include);
    return half->Owner().ToWorld(half->center);
}

/// The one nearest to the middle of the view of those that a tap reaches. A builder's own bedroom may have none there.
static Ref<GameObject> CurtainInSight() {
    constexpr float reach = 100;  // metres
    const engine::Camera& camera = *TouchController::instance->currentCamera;
    const engine::Rectangle view{{}, engine::screen.Size()};
    std::map<float, Ref<GameObject>> inSight;
    for (const auto& [key, curtain] : WallsController::instance->dicCurtains) {
        const Vector3 seen = camera.WorldToScreenPoint(HalfOf(*curtain));
        const Vector2 at{seen.x, seen.y};
        const auto hit = engine::Raycast(camera.ScreenPointToRay(at), reach, engine::LayerMask::Of({layers::curtain}));
        if (view.Contains(at) && hit && hit->object == curtain) inSight.emplace(Distance(at, view.Middle()), curtain);
    }
    return inSight.empty() ? nullptr : inSight.begin()->second;
}

Task<> RoomWallTutorialPanel::CurtainWall() {
    const auto words = [](int part) { return TourText("room_wall", fmt::format("curtain_texture_{}", part)); };
    Begin(STATE_TUTORIAL::curtain_wall, "Show tutorial curtain wall");

    const Ref<GameObject> curtain = CurtainInSight();
    if (!curtain) co_return co_await LeadToMenu();
    Spotlight([place = HalfOf(*curtain)] { return place; }, words(1), Gesture::Tap);
    co_await WaitUntil([curtain] { return curtain->Find<CurtainGameObject>()->isSelect; });

    const auto paint = PaintController::instance;
    if (paint->currentInfo_curtain) paint->currentInfo_curtain->UnSelect();
    paint->currentIndex_curtain = -1;  // an earlier tour has left it at this very cloth
    const auto cloth = [paint] { return std::min(paint->list_mat_curtain.Count(), 4) - 1; };
    co_await LeadToSwatch(
        curtain_button, words(2), [=] { return paint->list_mat_curtain.at(cloth()); }, words(3),
        [=] { return paint->currentIndex_curtain == cloth(); });
    co_await LeadOutOfSwatches(curtain_button, words(4));
    co_await LeadToMenu();
}

Task<> RoomWallTutorialPanel::LeadToMenu() {
    PointAt(menu_button);
    co_await UntilRoomMenu();
    Play();
}

void RoomWallTutorialPanel::Reset() {
    LogError("RoomWall Reset");
    TourPanel::Reset();
}

// ---- The preview ----

void RoomPreviewTutorialPanel::Advance() {
    if (state_tutorial == STATE_TUTORIAL::start) return Start(SendButton());
    // A tap on what would send the order: who is shown round goes on without one.
    if (email_drawer->IsOpened()) return email_drawer->Close();
    Reset();
}

Task<> RoomPreviewTutorialPanel::SendButton() {
    constexpr double readingTime = 3;
    Begin(STATE_TUTORIAL::send_button, "Show tutorial send button");
    PointAt(send_button, TourText("room_preview", "email_send_1"));
    co_await WaitUntil([this] { return !email_drawer->IsClosed(); });

    AllowExit(false);
    PointAt(ExportController::instancce->to_email_panel, TourText("room_preview", "email_send_2"));
    co_await Pause(readingTime);

    AllowExit(true);
    PointAt(send_email_button, PhraseOf("tours.no-order"), Tap::GoesOn);
    co_await WaitUntil([this] { return email_drawer->IsClosed(); });

    PointAt(menu_button);
    co_await UntilRoomMenu();
    Play();
}

void RoomPreviewTutorialPanel::Reset() {
    LogError("RoomPreview Reset");
    email_drawer->Close();
    TourPanel::Reset();
}

// ---- Starting over ----

void RoomResetTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Start(ResetDefault());
        case STATE_TUTORIAL::reset_default:
        case STATE_TUTORIAL::reset_empty: return Start(ButtonMenu());
        default: return Reset();
    }
}

Task<> RoomResetTutorialPanel::ResetDefault() {
    Begin(STATE_TUTORIAL::reset_default, "Show tutorial reset defualt.");
    PointAt(reset_default, TourText("room_reset", "defualt_button"));
    OfferSideWay(PhraseOf("tours.empty-instead"), [this] { ResetEmpty(); });
    const auto question = resetController->uiDrawer_default;
    co_await WaitUntil([question] { return !question->IsClosed(); });

    AllowExit(false);
    PointAt(reset_default_button);
    co_await WaitUntil([question] { return question->IsClosed() || question->IsClosing(); });
    ShowShade();
    co_await Pause(0.5);
    const auto message = ScreenController::instance->viewTopBar->Find<TopBarController>()->box;
    co_await WaitUntil([message] { return !message->IsActive(); });
    Play();
}

void RoomResetTutorialPanel::ResetEmpty() {
    Begin(STATE_TUTORIAL::reset_empty, "Show tutorial reset empty");
    PointAt(reset_empty, TourText("room_reset", "empty_button"), Tap::GoesOn);
}

Task<> RoomResetTutorialPanel::ButtonMenu() {
    Begin(STATE_TUTORIAL::button_menu, "Show tutorial menu button");
    PointAt(button_menu);
    co_await UntilRoomMenu();
    Play();
}

void RoomResetTutorialPanel::Reset() {
    LogError("RoomReset Reset");
    TourPanel::Reset();
}

// ---- The walk ----

void RoomVrTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Button360();
        case STATE_TUTORIAL::button_360: return ButtonVr();
        case STATE_TUTORIAL::button_vr: return Start(ButtonMenu());
        default: return Reset();
    }
}

void RoomVrTutorialPanel::Button360() {
    Begin(STATE_TUTORIAL::button_360, "Show tutorial 360 button");
    PointAt(button_360, TourText("room_vr", "360_button"));
}

void RoomVrTutorialPanel::ButtonVr() {
    Begin(STATE_TUTORIAL::button_vr, "Show tutorial Vr button");
    PointAt(button_vr, TourText("room_vr", "vr_button"));
}

Task<> RoomVrTutorialPanel::ButtonMenu() {
    Begin(STATE_TUTORIAL::button_menu, "Show tutorial menu button");
    PointAt(button_menu);
    co_await UntilRoomMenu();
    Play();
}

void RoomVrTutorialPanel::Reset() {
    LogError("RoomVr Reset");
    TourPanel::Reset();
}
