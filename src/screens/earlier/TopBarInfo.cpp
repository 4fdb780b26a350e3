/*
 * Handles leaving the room: with changes a drawer asks first, without them the user leaves at
 * once. The flags exitRoom and roomChanged in UserManagement carry the state between the two
 * methods.
 */
#include "screens/earlier/TopBarInfo.h"
#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "core/earlier/UserManagement.h"
#include "devtools/earlier/TestManagement.h"
#include "engine/ui/Drawer.h"

static const engine::Known<TopBarInfo> known;

void TopBarInfo::OnStart() { DataManagement::instance->appPanelController.rmain_controller = this; }

void TopBarInfo::BackToSelectHousePanel() {
    if (TestManagement::instance->isTestRoom()) return;
    UserManagement& user = *UserManagement::instance;
    user.exitRoom = true;
    if (std::exchange(user.roomChanged, false)) save_drawer->Open();
    else user.ExitRoom();
}

void TopBarInfo::StayInRoom() {
    save_drawer->Close();
    UserManagement::instance->exitRoom = false;
    // BackToSelectHousePanel cleared this when it opened the drawer; without setting it again, the
    // next attempt to leave would not ask.
    UserManagement::instance->roomChanged = true;
}

void TopBarInfo::Logout() { ScreenController::instance->HideRoom(); }
