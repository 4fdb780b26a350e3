#pragma once
#include "ui/widgets/PagePanel.h"

namespace engine {
class Drawer;
}

class RoomController;
class RoomMenuController;

/// One entry of the room's menu. RoomMenuEntries.h has what each does.
class RoomMenuButton : public PagePanel {
public:
    std::string menuButton_key;
    Ref<engine::Drawer> content_panel;  ///< what it opens; it lies outside the menu, and may be missing
    Ref<RoomMenuController> roomMenuController;

    void SelectMenuButton();
    virtual void OpenPanel();
    virtual void ClosePanel();
    /// Each time the menu opens: it shows its state, or hides itself where it is of no use.
    virtual void Refresh() {}

    MORE_FIELDS(PagePanel, menuButton_key, content_panel)
    OPERATIONS(PagePanel, SelectMenuButton, ClosePanel)
};

/// The menu of commands for the whole room. It outlives rooms, so its entries look at the room whenever it opens.
class RoomMenuController : public Component {
public:
    static inline Ref<RoomMenuController> instance;

    Ref<GameObject> panel;
    List<Ref<RoomMenuButton>> roomMenu_buttons;
    Dictionary<std::string, Ref<RoomMenuButton>> dicRoomMenu;  ///< the buttons by key

    /// Throws where two entries have one key.
    void ResetMenuButton();
    void OpenMenu();
    void CloseMenu();
    void SelectMenuButton(const std::string& menuButton_key);
    /// Shows or hides the entry "3dview", where there is one.
    void Active3DView(bool isActive);

    void OnCreate() override;

    MORE_FIELDS(Component, panel, roomMenu_buttons)
    OPERATIONS(Component, OpenMenu, CloseMenu, SelectMenuButton)
};
