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
        mustWait = MustAsk();
        if (mustWait) Start(LeaveThenQuit());
    });
}

/// A second try is an answer too. What a tour has changed is no design: saved, it would take the place of the user's
/// own.
bool TopBarInfo::MustAsk() {
    const UserManagement& user = *UserManagement::instance;
    return ScreenController::instance->IsInRoom() && !user.exitRoom && !TutorialManagement::instance->isOn &&
           user.roomChanged();
}

Task<> TopBarInfo::LeaveThenQuit() {
    if (co_await Leave()) engine::loop.Quit();
}

Task<bool> TopBarInfo::Leave() {
    BackToSelectHousePanel();
    co_await Until([] { return !UserManagement::instance->exitRoom; });
    co_return !ScreenController::instance->IsInRoom();
}

void TopBarInfo::BackToSelectHousePanel() {
    if (TestManagement::instance->isTestRoom()) return;
    UserManagement& user = *UserManagement::instance;
    const bool mustAsk = MustAsk();
    user.exitRoom = true;
    if (mustAsk) save_drawer->Open();
    else user.ExitRoom();
}

void TopBarInfo::StayInRoom() {
    save_drawer->Close();
    UserManagement::instance->exitRoom = false;
}

void TopBarInfo::Logout() { ScreenController::instance->HideRoom(); }
