#include "screens/account/menu/MenuChoice.h"
#include "engine/ui/Element.h"
#include "ui/widgets/DropdownMenuController.h"

void MenuChoice::Open(Ref<IDropable> owner, DictionaryOfStringAndString choices, const std::string& chosen) const {
    DropdownMenuController& menu = *DropdownMenuController::instance;
    const std::string& key = dropdown_panel->name;
    menu.SetupMenu(owner, choices);
    menu.current_MenuKey = key;
    menu.Highlight(chosen);
    menu.OpenMenu(owner, std::move(choices), key);
    dropdown_arrow->SetLocalEulerAngles({0, 0, -180});
}

void MenuChoice::Close() const { dropdown_arrow->SetLocalEulerAngles({}); }

Vector3 MenuChoice::Position() const {
    const auto [corner, size] = dropdown_panel->OnScreen();
    return {corner.x + size.x, corner.y, 0};
}
