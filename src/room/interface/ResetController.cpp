/*
 * Carries out the two confirmed resets of a room, to SetUserRoomData or to an empty room. Both
 * switch the accessories on, replace the room's data, clear the undo history and close their own
 * drawer. The history has to go because its steps belong to the design that was replaced.
 */
#include "room/interface/ResetController.h"

#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "engine/ui/Drawer.h"
#include "room/editing/UndoController.h"
#include "room/scene/RoomController.h"
#include "room/scene/earlier/PropController.h"
#include "screens/earlier/ToggleSwitch.h"

static const engine::Known<ResetController> known;

static void ShowAccessories() {
    if (PropController::instance) PropController::instance->toggle_prop->Toggle(true);
}

// Hands itself to the app's panel controller, where there is one.
void ResetController::OnStart() {
    if (::DataManagement::instance) ::DataManagement::instance->appPanelController.rReset_controller = this;
}

void ResetController::ResetDefault() {
    ShowAccessories();
    RoomController::instance->SetUserRoomData();
    UndoController::instance->ClearUndoRedo();
    uiDrawer_default->Close();
}

void ResetController::ResetEmpty() {
    ShowAccessories();
    RoomController::instance->ClearUserRoomData();
    UndoController::instance->ClearUndoRedo();
    uiDrawer_empty->Close();
}

void ResetController::OpenSideMenu() {
    Logout();
    ::ScreenController::instance->CallEvent("OpenSideMenu");
}

// Signs nobody out: it just closes both drawers, which OpenSideMenu needs before it calls its
// event.
void ResetController::Logout() {
    uiDrawer_default->Close();
    uiDrawer_empty->Close();
}
