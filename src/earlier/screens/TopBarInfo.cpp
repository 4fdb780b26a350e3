#include "earlier/screens/TopBarInfo.h"
#include "delivery/Stored.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/TutorialManagement.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/FirebaseProgressManagement.h"
#include "earlier/devtools/TestManagement.h"
#include "earlier/render/ExportController.h"
#include "earlier/screens/home/UserCards.h"
#include "engine/input/WindowEvents.h"
#include "engine/ui/Drawer.h"

static const engine::Known<TopBarInfo> known;

static bool IsSaving() {
    const auto order = ExportController::instancce;
    return AreWritesLate() || ScreenController::IsDesignOnItsWay() || (order && order->IsSending()) ||
           FirebaseProgressManagement::instance->IsDeleting();
}

void TopBarInfo::OnStart() {
    DataManagement::instance->appPanelController.rmain_controller = this;
    engine::windowClosing.Add(this, [this](bool& mustWait) {
        mustWait = MustAsk() || (IsSaving() && !isQuitting);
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
    const bool wasLate = AreWritesLate();
    if (MustAsk() && !co_await Leave()) co_return;
    if (IsSaving()) {
        if (wasLate) setback("saving.late");  // it was told long ago, if at all
        if (!co_await IsAllSent()) co_return;
    }
    engine::loop.Quit();
}

/// These screens keep nothing on the device: what is unsent would go with the program.
Task<bool> TopBarInfo::IsAllSent() {
    bool isRefused = false;
    const auto refusals = failure.Subscribe([&](const std::string& what, engine::Trouble) {
        isRefused = isRefused || what == "saving.refused" || what == "saving.order-not-sent";
    });
    isQuitting = true;
    co_await Until(
        [] { return !IsSaving() && !UserCards::instance->IsChanging() && !UserManagement::instance->exitRoom; });
    isQuitting = false;
    co_return !isRefused && !MustAsk();  // the user may have gone on meanwhile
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
