#include "earlier/room/ResetController.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/room/PropController.h"
#include "earlier/screens/ToggleSwitch.h"
#include "earlier/screens/TopBarController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Phrase.h"
#include "room/scene/RoomController.h"

static const engine::Known<ResetController> known;

static void ShowAccessories() {
    if (PropController::instance) PropController::instance->toggle_prop->Toggle(true);
}

static void Tell(const char* phrase) {
    Start(::ScreenController::instance->viewTopBar->Find<TopBarController>()->ShowMessage(engine::PhraseOf(phrase)));
}

void ResetController::OnStart() {
    if (::DataManagement::instance) ::DataManagement::instance->appPanelController.rReset_controller = this;
}

void ResetController::ResetDefault() {
    ShowAccessories();
    RoomController::instance->SetUserRoomData();
    uiDrawer_default->Close();
    Tell("earlier-room.started-over");
}

void ResetController::ResetEmpty() {
    ShowAccessories();
    RoomController::instance->ClearUserRoomData();
    uiDrawer_empty->Close();
    Tell("earlier-room.emptied");
}

void ResetController::OpenSideMenu() {
    Logout();
    ::ScreenController::instance->CallEvent("OpenSideMenu");
}

void ResetController::Logout() {
    uiDrawer_default->Close();
    uiDrawer_empty->Close();
}
