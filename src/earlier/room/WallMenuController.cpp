/*
 * Moves the camera between the four wall views and the plan and keeps the toggles in step. Opening
 * a wall switches its toggle on first; going back clears all four.
 */
#include "earlier/room/WallMenuController.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "engine/ui/Toggle.h"

static const engine::Known<WallMenuController> known;

void WallMenuController::OnStart() { ::DataManagement::instance->appPanelController.rwallMenu_controller = this; }

void WallMenuController::OpenWall(Ref<engine::Toggle> toggle, const std::string& camera) {
    toggle->SetOn(true);
    ::ScreenController::instance->OpenCam(camera);
}

void WallMenuController::OpenSideMenu() {
    ResetToggleGroup();
    ::ScreenController& hub = *::ScreenController::instance;
    hub.OpenCam("0");
    // Set before the event is sent, so that its handlers already find the new mode.
    hub.catalog_mode = "Floor";
    hub.CallEvent("OpenSideMenu");
}

void WallMenuController::ResetToggleGroup() {
    LogError("ResetToggleGroup - WallMenu");
    // Silent, so that clearing the toggles does not act like a choice by the user.
    for (const auto& toggle : {wall1, wall2, wall3, wall4}) toggle->SetOnSilently(false);
}
