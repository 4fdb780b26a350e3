#include "earlier/screens/home/HomeController.h"

#include "earlier/core/ScreenController.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/home/HomePanels.h"
#include "earlier/screens/home/UserCards.h"
#include "earlier/tours/TourPanel.h"
#include "earlier/tours/TutorialPanel.h"
#include "engine/device/Preferences.h"

static const engine::Known<HomeController> known;

Task<> HomeController::GetUserLog() {
    OpenPromotePanel();
    Start(OpenTutorial());
    co_await UserCards::instance->ReadOrTell(true);
    current_panel->UpdatePanel();
}

Task<> HomeController::OpenTutorial() {
    const auto prompt = TutorialManagement::instance->tutorial_panel;
    if (engine::preferences::Has(TutorialPanel::passedKey) || !prompt->HasRoom()) co_return;
    co_await TutorialPanel::LoadTexts();
    co_await Seconds(0.25);
    co_await Until([] { return !AssetManagement::instance->network->networkActive; });
    if (!IsActive() || ScreenController::instance->IsOpeningRoom()) co_return;  // the user has gone on meanwhile
    prompt->SetText(TourText("tutorial_panel", "tutorial_first"));
    prompt->OpenFirstTutorial();
}

void HomeController::ClickPanel(Ref<GameObject> panel) {
    if (current_panel) current_panel->ClosePanel();
    current_panel = panel->Find<IHomePanelInfo>();
    current_panel->OpenPanel();
    current_panel->UpdatePanel();
}
