/*
 * Runs the bar of feature buttons in a room, its drawer and the touch state that decides what taps
 * act on. Events for entering, view changes and titles arrive through the handlers added in
 * OnCreate. ActiveFeacture and ActiveMode switch between the usual bar and the one for a mode, and
 * both resize the panel after the buttons have settled their visibility. MaterialModeController
 * calls back into the SetTouchState methods, so showing or hiding its label through ActiveUI
 * changes the input as well.
 */
#include "room/interface/RoomUIController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/LoadTest.h"
#include "core/state/UserManagement.h"
#include "designs/PreviewController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Element.h"
#include "engine/ui/Text.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/interface/FeatureSideViewButton.h"
#include "room/interface/MaterialModeController.h"
#include "room/interface/RoomMenuEntries.h"
#include "room/interface/RoomView.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"

namespace Zimbrel_Zaduv {

static const engine::Known<RoomUIController> known;

namespace {

bool Is3D() { return ScreenController::instance->catalog_mode == "3D"; }

/// Taps paint: the surfaces take them, and products are in nobody's way.
void SetPaintingState(TouchController::State state) {
    TouchController::instance->currentState = state;
    // In 3D, painting needs the 2D colliders and the ceiling opened for wallpaper.
    // SetTouchStateFurniture puts the perspective colliders and the ceiling's raycast state in
    // their place again.
    if (Is3D()) {
        TouchController::instance->Set2DModeCollider();
        MeshsController::instance->OpenCeilWallpaper();
    }
    RoomController::instance->RefreshTranparentFurniture();
}

}  // namespace

void RoomUIController::OnCreate() {
    ScreenController::viewChanged.Add(this, [this] { ActiveFeacture(); });
    RoomVisit::titled.Add(this, [this](const engine::Phrase& room, const engine::Phrase& preview) {
        titleRoom_text->SetPhrase(HelpTool::AddFontWeight(room, "500"));
        SetPreviewTitleName(preview);
    });
    RoomController::flatViewForgotten.Add(this, [this] { ResetSideView(); });
    // A room starts with its main buttons shown, the side view reset and the drawer open.
    // OpenFeature(false) also lets go of whatever was selected.
    RoomController::entered.Add(this, [this] {
        ActiveMainButton(true);
        ActiveFeacture();
        ResetSideView();
        OpenFeature(false);
    });
}

void RoomUIController::ResetUI() {
    // Colours are handed out before Reset, so that a button which repaints itself there uses the
    // new ones.
    for (const auto& button : featureButtons) {
        button->colorImage_before = colorImage_before;
        button->colorImage_after = colorImage_after;
        button->colorText_before = colorText_before;
        button->colorText_after = colorText_after;
        button->Reset();
    }
}

void RoomUIController::ActiveFeacture() {
    // Does more than hide the label: through MaterialModeController::ActiveMode it calls
    // SetTouchStateFurniture, which ends painting or lamp mode.
    MaterialModeController::instance->ActiveUI(false);
    feature_usual->SetActive(true);
    feature_mode->SetActive(false);
    for (const auto& button : featureButtons) button->ActiveSelfFeature();
    ApplyFeaturePanel();
}

// Counts the panel's active children, so it must run after buttons were shown or hidden. With a
// featureSpace of 100, 4 buttons give a width of 400, and 8 would give 800 but are held to 650.
void RoomUIController::ApplyFeaturePanel() {
    constexpr float widest = 650;
    feature_count =
        int(std::ranges::count_if(feature_panel->Children(), [](const auto& button) { return button->IsActive(); }));
    engine::Placement place = feature_panel->Place();
    place.sizeDelta.x = std::min(widest, RoomView::instance->featureSpace * float(feature_count));
    feature_panel->SetPlace(place);
}

void RoomUIController::ActiveMode() {
    for (const auto& button : featureButtons) button->ActiveMode();
    ApplyFeaturePanel();
    feature_usual->SetActive(false);
    feature_mode->SetActive(true);
    const auto state = TouchController::instance->currentState;
    // Sets the panel directly, because ActiveUI would also choose a touch state anew. In
    // ceilingMode, for one, ActiveUI(false) would throw the mode back to furniture.
    MaterialModeController::instance->mode_panel->SetActive(state == TouchController::wallMode ||
                                                            state == TouchController::curtainMode);
}

void RoomUIController::SetMode(const std::string& mode_key) { ScreenController::instance->SetMode(mode_key); }

void RoomUIController::SetTouchStateFurniture() {
    TouchController& touch = *TouchController::instance;
    // Furniture has two states: perspectiveMode in 3D and furnitureMode on the flat views. The
    // colliders and the ceiling are touched only in 3D.
    touch.currentState = Is3D() ? TouchController::perspectiveMode : TouchController::furnitureMode;
    if (Is3D()) {
        touch.SetPerspectiveModeCollider();
        MeshsController::instance->OpenCeilRaycast();
    }
    touch.ResetTransparentFurniture();
}

void RoomUIController::SetTouchStateLamps() {
    // The same state serves 3D and flat views, and the colliders stay as they are.
    TouchController::instance->currentState = TouchController::ceilingMode;
    TouchController::instance->ResetTransparentFurniture();
}

void RoomUIController::SetTouchStateWall() { SetPaintingState(TouchController::wallMode); }
void RoomUIController::SetTouchStateCurtain() { SetPaintingState(TouchController::curtainMode); }

void RoomUIController::ResetSideView() { featureSideViewButton->Reset(); }

void RoomUIController::SetPreviewTitleName(engine::Phrase title) {
    // The title is kept even without a PreviewController, so it is not lost. After the move the
    // parameter is spent, hence the member is passed on.
    previewTitle = std::move(title);
    if (PreviewController::instance) PreviewController::instance->SetTitlename(previewTitle);
}

void RoomUIController::ToggleDrawerFeature(bool isCode) {
    if (!feature_drawer->IsOpened()) return OpenFeature(isCode);
    CloseFeature();
    // CloseFeature hides the arrow, so it is shown after that call. Closing by CloseFeature alone
    // leaves no arrow to open the drawer with.
    feature_arrow->SetActive(true);
}

void RoomUIController::OpenFeature(bool isCode) {
    // With isCode true the current selection survives the opening. Either way ActiveFeacture runs
    // before the drawer opens, so it appears with the right buttons and width.
    if (!isCode) TouchController::instance->ResetCurrentITouchable(false);
    ActiveFeacture();
    ShowFeature();
}

void RoomUIController::CloseFeature() {
    feature_arrow->SetActive(false);
    feature_drawer->Close();
}

void RoomUIController::ShowFeature() {
    feature_arrow->SetActive(false);
    feature_drawer->Open();
}

void RoomUIController::ActiveMainButton(bool isActive) {
    if (isActive) ToolController::instance->ShowMainButton();
    else ToolController::instance->HideMainButton();
}

void RoomUIController::ClickBack() {
    Log("RoomUI : Click Back");
    TouchController::instance->ResetCurrentITouchable(false);
    // Where the load test takes the moment, exitRoom is left unset and the user stays in the room.
    if (load_test::Takes(load_test::Moment::LeavingRoom)) return;
    UserManagement& user = *UserManagement::instance;
    const bool isAsked = std::exchange(user.exitRoom, true);  // a second try is an answer too
    // With unsaved changes the first tap finds exitRoom false, sets it and opens the reminder; a
    // second finds it true and leaves. Without changes the first tap leaves already. The menu must
    // have a "save" entry that is a RoomSaveDesign.
    if (!isAsked && user.roomChanged()) roomMenuController->dicRoomMenu["save"].As<RoomSaveDesign>()->OpenRemindPanel();
    else user.ExitRoom();
}

}  // namespace Zimbrel_Zaduv
