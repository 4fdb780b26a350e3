#include "earlier/screens/TopBarInfo.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/TutorialManagement.h"
#include "earlier/core/UserManagement.h"
#include "earlier/devtools/TestManagement.h"
#include "engine/input/WindowEvents.h"
#include "engine/ui/Drawer.h"

static const engine::Known<TopBarInfo> known;

void TopBarInfo::OnStart() {
    DataManagement::instance->appPanelController.rmain_controller = this;
    engine::windowClosing.Add(this, [this](bool& mustWait) {
        // While it asks, the room counts as unchanged: a second try closes the window.
        mustWait = ScreenController::instance->IsInRoom() && UserManagement::instance->roomChanged &&
                   !TutorialManagement::instance->isOn;
        if (mustWait) Start(LeaveThenQuit());
    });
}

Task<> TopBarInfo::LeaveThenQuit() {
    if (co_await Leave()) engine::loop.Quit();
}

Task<bool> TopBarInfo::Leave() {
    BackToSelectHousePanel();
    co_await Until([] { return !UserManagement::instance->exitRoom; });
    co_return !UserManagement::instance->roomChanged;
}

void TopBarInfo::BackToSelectHousePanel() {
    if (TestManagement::instance->isTestRoom()) return;
    UserManagement& user = *UserManagement::instance;
    user.exitRoom = true;
    // What a tour has changed is no design: saved, it would take the place of the user's own.
    const bool isDesign = !TutorialManagement::instance->isOn;
    if (std::exchange(user.roomChanged, false) && isDesign) save_drawer->Open();
    else user.ExitRoom();
}

void TopBarInfo::StayInRoom() {
    save_drawer->Close();
    UserManagement::instance->exitRoom = false;
    UserManagement::instance->roomChanged = true;
}

void TopBarInfo::Logout() { ScreenController::instance->HideRoom(); }
