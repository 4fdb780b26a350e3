#include "earlier/screens/home/HomeMenuController.h"

#include "core/hub/Busy.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/home/DataCardInfo.h"
#include "earlier/screens/home/HomePanels.h"
#include "earlier/screens/home/UserCards.h"
#include "earlier/tours/HomeTutorialPanel.h"
#include "earlier/ui/SwipeMenu.h"

static const engine::Known<HomeMenuController> known;

Task<> HomeMenuController::CreatePanel() {
    const Busy busy;
    isPanelCreated = HomeTutorialPanel::instance->isReady = false;
    const bool hasDemo = DataCardInfo::CanShow(demo_card->json);
    demo_card->Owner().SetActive(hasDemo);
    HomeTutorialPanel::instance->demo_button->SetActive(hasDemo);
    if (hasDemo) demo_card->Show(demo_card->json, dicSprite);
    CreateFavoritePanel();  // until the read is over, these would be the last user's
    CreateSavePanel();
    co_await UserCards::instance->ReadOrTell();
    CreateFavoritePanel();
    CreateSavePanel();
    isPanelCreated = HomeTutorialPanel::instance->isReady = true;
}

void HomeMenuController::CreateFavoritePanel() { favorite_panel->CreatePanel(); }
void HomeMenuController::CreateSavePanel() { save_panel->CreatePanel(); }
void HomeMenuController::SelectBrandProject() { ScreenController::instance->CallEvent("GoBrandProject"); }

void HomeMenuController::OpenPromote() { Open(&promote_panel->Owner()); }
void HomeMenuController::OpenFavorite() { Open(&favorite_panel->Owner()); }
void HomeMenuController::OpenSave() { Open(&save_panel->Owner()); }

void HomeMenuController::Open(Ref<GameObject> panel) {
    std::exchange(current_panel, panel)->SetActive(false);
    panel->SetActive(true);
}
