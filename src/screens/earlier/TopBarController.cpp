/*
 * Switches the bar between its home and room panels, and puts two overlays with their labels on or
 * off. The four freeze methods all end in one helper, so an overlay and its label change together.
 * Opening the room leaves its tools as they are, while closing it hides them.
 */
#include "screens/earlier/TopBarController.h"
#include "core/earlier/UserManagement.h"
#include "engine/ui/Text.h"
#include "ui/widgets/earlier/ProgressBarController.h"

static const engine::Known<TopBarController> known;

static void Freeze(GameObject& overlay, engine::Text& label, bool freeze) {
    overlay.SetActive(freeze);
    label.Owner().SetActive(freeze);
    Log("Overlay : {}", engine::TrueFalse(freeze));
}

void TopBarController::FreezeScreen(bool freeze) { Freeze(*overlay, *text, freeze); }

void TopBarController::FreezeScreenWithText(bool freeze, const std::string& status) {
    // The text is set even when freeze is false, and then stays for a later FreezeScreen(true).
    text->SetText(status);
    FreezeScreen(freeze);
}

void TopBarController::FreezeScreenWhite(bool freeze) { Freeze(*overlay_white, *text_white, freeze); }

void TopBarController::FreezeScreenWhiteWithText(bool freeze, const std::string& status) {
    text_white->SetText(status);
    FreezeScreenWhite(freeze);
}

void TopBarController::OpenRoomPanel() {
    pnlHome->SetActive(false);
    pnlRoom->SetActive(true);
    // Raised after the panels have been switched.
    roomPanelChanged(true);
}

void TopBarController::CloseRoomPanel() {
    pnlHome->SetActive(true);
    pnlRoom->SetActive(false);
    ShowTools(false);
    roomPanelChanged(false);
    UserManagement::instance->exitRoom = false;
}

void TopBarController::ShowTools(bool areShown) {
    for (const Ref<GameObject> tool : {pnlTool, pnlTool2, favorite}) tool->SetActive(areShown);
}
