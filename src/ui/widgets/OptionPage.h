/// The small menus that open at a cell's dots, and the questions that their entries ask. In a screen:
///
///     SaveAsMenu:
///       is: option-menu
///       SaveAsOptionController: { ui_panel: Menu, menuBG_panel: Menu/Entries, options: [DeleteQuestion] }
///       Menu: { Entries: { Delete: { is: entry, icon: delete, text: common.delete, tap:
///       OptionMenu.SelectOption(delete) } } } DeleteQuestion: { is: option-question, title: ..., SaveAsDelete: {
///       option_key: delete, panel: . } }
#pragma once
#include "ui/widgets/Abilities.h"

namespace engine {
class Drawer;
class Element;
}  // namespace engine

inline constexpr float menuMargin = 24;  ///< between a menu and the edges of the screen

/// Hangs a menu from a point of the screen, `drop` units below it. It moves up or sideways rather than leave the
/// screen.
void HangMenu(engine::Element& menu, Vector3 from, float drop);

class OptionPage : public Component {
public:
    Ref<GameObject> ui_panel;           ///< all of it, with what takes the taps beside the menu
    Ref<engine::Element> menuBG_panel;  ///< the card of entries

    /// `gob` carries an IOptionable.
    virtual void OpenMenu(Ref<GameObject> gob);
    /// Where a subclass notes the cell, and shows or hides entries before it calls this.
    virtual void OpenMenuPanel(Ref<GameObject> gob) { RelocationMenuPanel(gob); }
    virtual void RelocationMenuPanel(Ref<GameObject> gob);
    virtual void CloseMenu() { ui_panel->SetActive(false); }

    MORE_FIELDS(Component, ui_panel, menuBG_panel)
    OPERATIONS(Component, OpenMenu, CloseMenu)
};

class OptionMenu;

/// What an entry does: it asks its question, or overrides OpenPanel and acts at once.
class MenuOption : public Component {
public:
    std::string option_key;
    Ref<engine::Drawer> panel;  ///< the question
    Ref<OptionMenu> menu;       ///< set by that

    void SelectOption();
    virtual void OpenPanel();
    virtual void ClosePanel();
    virtual void ClickYesButton() { ClosePanel(); }
    virtual void ClickNoButton() { ClosePanel(); }

    MORE_FIELDS(Component, option_key, panel)
    OPERATIONS(Component, SelectOption, ClosePanel, ClickYesButton, ClickNoButton)
};

/// An option page whose entries are MenuOptions. All of it closes when the user changes.
class OptionMenu : public OptionPage {
public:
    List<Ref<MenuOption>> options;

    void ResetOption();
    Ref<MenuOption> OptionOf(const std::string& option_key) const;  ///< throws where it has none
    void SelectOption(const std::string& option_key);

    void OnCreate() override;
    MORE_FIELDS(OptionPage, options)
    OPERATIONS(OptionPage, SelectOption)
};
