/*
 * Runs the bottom menu: one tab is chosen at a time, and its panel is the one shown.
 * ResetMenuButton must come first, since it links the tabs to the menu and files them by key; it
 * ends by choosing the home tab. A press on a tab goes to the controller, which closes the old tab
 * and opens the new one through their virtual methods.
 */
#include "screens/home/HomeMenuController.h"
#include "engine/ui/Graphic.h"
#include "screens/account/MyAccountController.h"
#include "screens/home/catalogue/FurnitureCatalogController.h"
#include "screens/home/inspiration/InspirationController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<HomeMenuController> known;
static const engine::Known<HomeMenuButton> knownButton;
static const engine::Known<HomeMenuHome> knownHome;
static const engine::Known<HomeMenuInspiration> knownInspiration;
static const engine::Known<HomeMenuFurniture> knownFurniture;
static const engine::Known<HomeMenuAccount> knownAccount;

void HomeMenuController::ResetMenuButton() {
    dicHomeMenu = {};
    for (const Ref<HomeMenuButton>& tab : homeMenu_buttons) {
        // Must precede Reset, which reads the unchosen colours through this link.
        tab->homeMenuController = this;
        tab->Reset();
        dicHomeMenu.Add(tab->homeMenu_key, tab);
    }
    GoHome();
}

void HomeMenuController::SelectMenuButton(const std::string& homeMenu_key) {
    const Ref<HomeMenuButton> tab = dicHomeMenu[homeMenu_key];
    // There is no tab to close at the first choice. The old one is closed before the new one
    // opens, which also makes choosing the same tab twice work.
    if (currentHomeMenu_button) {
        currentHomeMenu_button->InactiveButton();
        currentHomeMenu_button->ClosePanel();
    }
    currentHomeMenu_button = tab;
    tab->ActiveButton();
    tab->OpenPanel();
}

void HomeMenuController::GoHome() {
    // Before the tabs are filed there is nothing to choose, so an early call does nothing.
    if (dicHomeMenu.Count() > 0) SelectMenuButton("home");
}

// ---- The tabs ----

void HomeMenuButton::SelectMenuButton() { homeMenuController->SelectMenuButton(homeMenu_key); }

void HomeMenuButton::ActiveButton() {
    Paint(homeMenuController->colorImage_after, homeMenuController->colorText_after);
}

void HomeMenuButton::InactiveButton() {
    Paint(homeMenuController->colorImage_before, homeMenuController->colorText_before);
}

void HomeMenuButton::Paint(Color icon, Color title) const {
    if (icon_image) icon_image->SetColor(icon);
    if (title_text) title_text->SetColor(title);
}

void HomeMenuButton::OpenPanel() {
    if (button_panel) button_panel->SetActive(true);
}

void HomeMenuButton::ClosePanel() {
    if (button_panel) button_panel->SetActive(false);
}

void HomeMenuButton::Reset() {
    InactiveButton();
    ClosePanel();
}

void HomeMenuInspiration::OpenPanel() {
    // The contents are asked for before the panel is activated.
    inspirationController->OpenInspiration();
    HomeMenuButton::OpenPanel();
}

void HomeMenuFurniture::OpenPanel() {
    furnitureCatalogController->SetUpFurnitureCatalog();
    HomeMenuButton::OpenPanel();
}

void HomeMenuAccount::OpenPanel() {
    myAccountController->SeeContent();
    HomeMenuButton::OpenPanel();
    // Comes after the panel's activation, and at each opening of the tab, not just the first.
    for (const Ref<MyAccountButton>& page : myAccountController->myAccountButtons) page->OnTabOpened();
}

void HomeMenuAccount::Reset() {
    myAccountController->ResetAccountButton();
    HomeMenuButton::Reset();
}

}  // namespace Zimbrel_Zaduv
