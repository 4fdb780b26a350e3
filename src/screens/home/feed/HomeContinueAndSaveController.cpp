/*
 * Switches one section between its two tabs, rooms to continue and saved designs. Selecting a tab
 * refreshes canActive first, then shows one grid and hides the other, and asks the feed for cards
 * if that list is not marked as built. The feed selects the tab again after filling it; by then
 * the flag is set, so the request is not repeated.
 */
#include "screens/home/feed/HomeContinueAndSaveController.h"

#include "core/state/DataManagement.h"
#include "engine/ui/Text.h"
#include "screens/home/feed/HomeFeedController.h"

static const engine::Known<HomeContinueAndSaveController> known;

void HomeContinueAndSaveController::OnUpdate() { OfferTabs(); }

void HomeContinueAndSaveController::OfferTabs() {
    canActive = homeFeedController->isSetup &&
                !Zimbrel_Zaduv::DataManagement::instance->jsonUserValue.dicJsonCard_saveas.IsEmpty();
    panelText_and->SetActive(canActive);
    panelText_save->SetActive(canActive);
}

void HomeContinueAndSaveController::SelectSavePanel() {
    Log("SelectSavePanel");
    OfferTabs();
    ActiveContinuePanel(false);
    ActiveSavePanel(true);
    if (!homeFeedController->isSetSaveAs) homeFeedController->GetUserContinueAndSave(false, true, false);
}

void HomeContinueAndSaveController::SelectContinuePanel() {
    Log("SelectContinuePanel");
    OfferTabs();
    ActiveSavePanel(false);
    ActiveContinuePanel(true);
    if (!homeFeedController->isSetContinue) homeFeedController->GetUserContinueAndSave(true, false, false);
}

void HomeContinueAndSaveController::ActiveSavePanel(bool isActive) {
    panelGrid_save->SetActive(isActive);
    text_save->SetColor(isActive ? color_active : color_inactive);
}

void HomeContinueAndSaveController::ActiveContinuePanel(bool isActive) {
    panelGrid_con->SetActive(isActive);
    // Without saved designs there is no second tab to tell apart, so the title keeps the colour it
    // has.
    if (canActive) text_con->SetColor(isActive ? color_active : color_inactive);
}

void HomeContinueAndSaveController::ForgetUser() {
    HomeSaveAsController::ForgetUser();
    Empty(*promoteInfoGridAdapter_con);
    Empty(*promoteInfoGridAdapter_save);
}
