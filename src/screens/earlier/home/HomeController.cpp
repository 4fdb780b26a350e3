/*
 * Keeps one panel of the earlier home screen open and refreshes it when it is chosen or the user's
 * cards have been read.
 */
#include "screens/earlier/home/HomeController.h"

#include "screens/earlier/home/HomePanels.h"
#include "screens/earlier/home/UserCards.h"

static const engine::Known<HomeController> known;

Task<> HomeController::GetUserLog() {
    OpenPromotePanel();
    co_await UserCards::instance->ReadOrTell();
    // Read after the wait, so a panel chosen meanwhile is refreshed.
    current_panel->UpdatePanel();
}

void HomeController::ClickPanel(Ref<GameObject> panel) {
    if (current_panel) current_panel->ClosePanel();
    current_panel = panel->Find<IHomePanelInfo>();
    current_panel->OpenPanel();
    current_panel->UpdatePanel();
}
