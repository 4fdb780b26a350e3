/*
 * Passes the side menu's events on to ScreenController by name, and turns the listed toggles off
 * when the menu is closed or the user logs out.
 */
#include "earlier/ui/MenuController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/ToggleInfo.h"
#include "engine/ui/Toggle.h"

static const engine::Known<MenuController> known;

// Lets the app's panel controller reach this menu.
void MenuController::OnStart() { DataManagement::instance->appPanelController.rmenu_controller = this; }

void MenuController::GoToggleEvent(const std::string& toggle_event) {
    ScreenController::instance->CallEvent(toggle_event);
}

void MenuController::ResetToggleGroup() {
    LogError("ResetToggleGroup - Menu");
    for (const Ref<ToggleInfo> entry : listToggle) entry->SetToggle(false);
}

void MenuController::CloseSideMenu() {
    ResetToggleGroup();
    ScreenController::instance->CallEvent("CloseSideMenu");
}
