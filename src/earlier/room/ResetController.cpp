/*
 * Carries out the answer once the user is asked about resetting or emptying a room, then reports
 * it in the top bar. Both ways switch the accessories on before they change the room. A reset may
 * have to fetch packs first and so runs as a task, whereas emptying is done at once.
 */
#include "earlier/room/ResetController.h"

#include "core/hub/Attend.h"
#include "core/hub/RoomPackKeys.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/room/PropController.h"
#include "earlier/screens/ToggleSwitch.h"
#include "earlier/screens/TopBarController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Phrase.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"

static const engine::Known<ResetController> known;

static void ShowAccessories() {
    // Goes through the toggle, which the accessories follow; ToggleProp alone would change just
    // the icon.
    if (PropController::instance) PropController::instance->toggle_prop->Toggle(true);
}

static void Tell(const char* phrase) {
    Start(::ScreenController::instance->viewTopBar->Find<TopBarController>()->ShowMessage(engine::PhraseOf(phrase)));
}

void ResetController::OnStart() {
    if (::DataManagement::instance) ::DataManagement::instance->appPanelController.rReset_controller = this;
}

/// A newer catalogue may have taken some of its packs off the device.
static Task<> StartOver() {
    const Ref<RoomController> room = RoomController::instance;
    auto packs = room_packs::ForBuilding(room->roomKey, *::DataManagement::instance->current_jsonDefaultValue);
    // Where the packs cannot be had, the room stays as it is and no success is reported.
    if (!co_await Attend(engine::Say("saving.not-fetched"), FetchLacking(std::move(packs)))) co_return;
    // The user may have left the room during the wait, so it is checked again before its data is
    // replaced.
    if (!room || !room->IsShown()) co_return;
    ShowAccessories();
    room->SetUserRoomData();
    Tell("earlier-room.started-over");
}

void ResetController::ResetDefault() {
    uiDrawer_default->Close();
    Start(StartOver());
}

void ResetController::ResetEmpty() {
    ShowAccessories();
    RoomController::instance->ClearUserRoomData();
    uiDrawer_empty->Close();
    Tell("earlier-room.emptied");
}

void ResetController::OpenSideMenu() {
    // Logout does no more here than close both drawers, so neither question is left open behind
    // the side menu.
    Logout();
    ::ScreenController::instance->CallEvent("OpenSideMenu");
}

void ResetController::Logout() {
    uiDrawer_default->Close();
    uiDrawer_empty->Close();
}
