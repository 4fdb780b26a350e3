#include "ui/widgets/DropdownMenuController.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "engine/scenes/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "ui/widgets/OptionPage.h"

static const engine::Known<DropdownMenuInfo> knownItem;
static const engine::Known<DropdownMenuController> knownMenu;

void DropdownMenuInfo::SelectDropdown() { dropdownMenuController->SelectDropdown(key); }
void DropdownMenuInfo::ActivePanel() { text->SetColor(afterColor_text); }
void DropdownMenuInfo::InactivePanel() { text->SetColor(beforeColor_text); }

void DropdownMenuController::OnCreate() {
    engine::layoutChanged.Add(this, [this](engine::Layout) { ApplyMenu(); });
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        if (ui_panel->IsActive()) CloseMenu();
        current_MenuKey.clear();  // with a new sign-in may come a new catalogue, and its zones
    });
}

void DropdownMenuController::OpenMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString, std::string key) {
    SetupMenu(dropable, std::move(dicString), std::move(key));
    RelocationMenuPanel(current_dropable);
    ui_panel->SetActive(true);
}

void DropdownMenuController::SetupMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString,
                                       std::string key) {
    if (key == current_MenuKey && current_dropable) return;
    SetupMenu(dropable, std::move(dicString));
    current_MenuKey = std::move(key);
}

void DropdownMenuController::SetupMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString) {
    current_dropable = dropable;
    current_dicString = std::move(dicString);
    HelpTool::ClearContent(menu_panel);
    dicDropdownKey = {};
    for (const auto [key, text] : current_dicString) {
        const Ref<GameObject> pattern =
            dropdownMenu_panel ? dropdownMenu_panel : Zimbrel_Zaduv::ScreenController::instance->dropdownMenu_panel;
        const Ref<GameObject> row = dicDropdownKey.Add(key, pattern->Copy(*menu_panel));
        row->name = key;
        DropdownMenuInfo& item = *row->Find<DropdownMenuInfo>();
        item.dropdownMenuController = this;
        item.key = key;
        item.beforeColor_text = beforeColor_text;
        item.afterColor_text = afterColor_text;
        item.text->SetText(HelpTool::AddFontWeight(engine::Literal(text), "500"));
        item.InactivePanel();
        row->SetActive(true);
    }
}

void DropdownMenuController::CloseMenu() {
    if (current_dropable) current_dropable->CloseDropdown();
    ui_panel->SetActive(false);
}

void DropdownMenuController::SelectDropdown(std::string key) {
    if (!dicDropdownKey.ContainsKey(key)) return;
    ResetCurrentSelect();
    current_dropable->SelectDropdown(key);
    Highlight(key);
    CloseMenu();
}

void DropdownMenuController::Highlight(const std::string& key) {
    const Ref<GameObject>* row = dicDropdownKey.Find(key);
    if (!row) return;
    current_DropdownKey = {key, *row};
    (*row)->Find<DropdownMenuInfo>()->ActivePanel();
}

void DropdownMenuController::ResetCurrentSelect() {
    if (const auto row = std::exchange(current_DropdownKey, {}).second) row->Find<DropdownMenuInfo>()->InactivePanel();
}

/// What the screen is too low for, as the zones of a large builder, can be scrolled.
void DropdownMenuController::RelocationMenuPanel(Ref<IDropable> dropable) {
    engine::Element& menu = engine::ElementOf(*menuBG_panel);
    const float needed = engine::ElementOf(*menu_panel).Size().y;
    menu.SetSize(engine::Y, std::min(needed, HelpTool::GetMainGameViewSize().y - 2 * menuMargin));
    HangMenu(menu, dropable->GetDropdownPosition(), 35);

    const Ref<engine::ScrollView> list = menu.Find<engine::ScrollView>();
    list->ScrollToStart();
    if (const Ref<GameObject>* chosen = dicDropdownKey.Find(current_DropdownKey.first))
        list->Reveal(engine::ElementOf(**chosen));
}

void DropdownMenuController::ApplyMenu() {
    const bool wasOpen = ui_panel->IsActive();
    if (wasOpen) CloseMenu();
    if (!current_dropable) return;

    // A highlight that belongs to an earlier menu has lost its item.
    const auto [key, row] = current_DropdownKey;
    const bool isHighlighted = row && !row->IsDestroyed();
    SetupMenu(current_dropable, current_dicString);
    if (isHighlighted) Highlight(key);
    if (wasOpen) OpenMenu(current_dropable, current_dicString, current_MenuKey);
}
