#pragma once
#include "core/records/SerializableDictionary.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Text;
}
class DropdownMenuController;

/// One item of the shared menu.
class DropdownMenuInfo : public Component {
public:
    Ref<DropdownMenuController> dropdownMenuController;
    Ref<engine::Text> text;
    Color beforeColor_text, afterColor_text;
    std::string key;

    void SelectDropdown();
    void ActivePanel();
    void InactivePanel();

    MORE_FIELDS(Component, text)
    OPERATIONS(Component, SelectDropdown)
};

/// The one pop-up menu that several screens share. It is built for the screen that opens it, and placed under its
/// anchor.
class DropdownMenuController : public Component {
public:
    static inline Ref<DropdownMenuController> instance;

    Ref<GameObject> ui_panel;                 ///< all of it, shown while it is open
    Ref<GameObject> menuBG_panel;             ///< is placed
    Ref<GameObject> menu_panel;               ///< the items' parent
    Ref<GameObject> dropdownMenu_panel;       ///< their template; without one, that of the ScreenController
    Color beforeColor_text, afterColor_text;  ///< of an item, and of the highlighted one

    // Of the menu that was built last.
    Ref<IDropable> current_dropable;
    std::string current_MenuKey;
    DictionaryOfStringAndString current_dicString;
    DictionaryOfStringAndGameObject dicDropdownKey;
    std::pair<std::string, Ref<GameObject>> current_DropdownKey;  ///< the highlighted item

    /// `key` names the menu: one that is built already opens as it was left.
    void OpenMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString, std::string key);
    void SetupMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString, std::string key);
    /// Builds it in any case.
    void SetupMenu(Ref<IDropable> dropable, DictionaryOfStringAndString dicString);
    void CloseMenu();

    /// Tells the owner, highlights the item and closes. A key that the menu lacks does nothing.
    void SelectDropdown(std::string key);
    void SetupMenuIndex(std::string key) { SelectDropdown(std::move(key)); }
    void Highlight(const std::string& key);  ///< the owner is not told
    /// No item is highlighted any more; the owner is not told.
    void ResetCurrentSelect();

    void RelocationMenuPanel(Ref<IDropable> dropable);
    /// After a change of layout: builds it again, and where it is open, opens it at its new place.
    void ApplyMenu();

    void OnCreate() override;

    MORE_FIELDS(Component, ui_panel, menuBG_panel, menu_panel, dropdownMenu_panel, beforeColor_text, afterColor_text)
    OPERATIONS(Component, CloseMenu, ApplyMenu)
};
