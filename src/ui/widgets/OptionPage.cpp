/*
 * Opens a small menu at a cell, keeps it on the screen, and passes the chosen entry to its
 * MenuOption. A tap goes by key through OptionMenu, which opens the option's question and then
 * closes the menu. The options reach their menu through a back reference that ResetOption sets.
 */
#include "ui/widgets/OptionPage.h"
#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "engine/scenes/Layout.h"
#include "engine/ui/Drawer.h"

static const engine::Known<OptionPage> knownPage;
static const engine::Known<MenuOption> knownOption;
static const engine::Known<OptionMenu> knownMenu;

void HangMenu(engine::Element& menu, Vector3 from, float drop) {
    const Vector3 wanted = from + Vector3(0, -drop, 0);
    menu.SetPosition(wanted);

    // Measured after the first placing, so the correction below is the distance from where the
    // menu really landed.
    const auto [corner, size] = menu.OnScreen();
    const Vector2 last = HelpTool::GetMainGameViewSize() - size - Vector2(menuMargin, menuMargin);
    // On a screen 1080 wide, a menu of 400 may start at 656 at the most, so a corner at 900 moves
    // by -244. The margin is applied last and wins where the menu is larger than the screen.
    const auto within = [&](engine::Axis axis) { return std::max(menuMargin, std::min(corner[axis], last[axis])); };
    menu.SetPosition(wanted + Vector3(within(engine::X) - corner.x, within(engine::Y) - corner.y, 0));
}

void OptionPage::OpenMenu(Ref<GameObject> gob) {
    ui_panel->SetActive(true);
    OpenMenuPanel(gob);
}

void OptionPage::RelocationMenuPanel(Ref<GameObject> gob) {
    HangMenu(*menuBG_panel, gob->Find<IOptionable>()->DotMenuPosition(), 35);
}

void MenuOption::SelectOption() { menu->SelectOption(option_key); }

void MenuOption::OpenPanel() {
    if (panel) panel->Open();
}

void MenuOption::ClosePanel() {
    if (panel) panel->Close();
}

void OptionMenu::OnCreate() {
    ResetOption();
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        CloseMenu();
        for (const Ref<MenuOption>& option : options) option->ClosePanel();
    });
    // A new layout closes the menu but leaves an open question alone.
    engine::layoutChanged.Add(this, [this](engine::Layout) { CloseMenu(); });
}

void OptionMenu::ResetOption() {
    // Options added to the list later need another call, because MenuOption::SelectOption goes
    // through `menu` without a test.
    for (const Ref<MenuOption>& option : options) option->menu = this;
}

Ref<MenuOption> OptionMenu::OptionOf(const std::string& option_key) const {
    for (const Ref<MenuOption>& option : options)
        if (option->option_key == option_key) return option;
    throw std::invalid_argument("this menu has no option " + option_key);
}

void OptionMenu::SelectOption(const std::string& option_key) {
    // An unknown key throws here, before the menu is closed.
    OptionOf(option_key)->OpenPanel();
    CloseMenu();
}
