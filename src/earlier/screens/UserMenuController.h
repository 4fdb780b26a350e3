#pragma once
#include "core/Common.h"

namespace engine {
class ScrollView;
}

/// One item of the earlier user drawer.
class UserMenuInfo : public Component {
public:
    Ref<GameObject> panel;  ///< unfolds below it; may be missing
    int index = 0;          ///< its row
    bool forUser = false, forTestUser = false, forRoomPanel = false;

    void ClickMenu();

    MORE_FIELDS(Component, panel, forUser, forTestUser, forRoomPanel)
    OPERATIONS(Component, ClickMenu)
};

/// The items of the earlier user drawer: which of them are shown, and which are unfolded.
class UserMenuController : public Component {
public:
    static inline Ref<UserMenuController> instance;

    Ref<engine::ScrollView> scrollRect;
    List<Ref<GameObject>> allMenu;   ///< each has a UserMenuInfo
    List<Ref<GameObject>> listMenu;  ///< those that are shown

    void SetListMenuHome();
    void SetListMenuRoom();
    /// Folds them all.
    void CloseListMenu();
    void ClearListMenu();

    void ClickMenuButton(int index);
    void OpenMenuPanel(int index);
    void CloseMenuPanel(int index);

    MORE_FIELDS(Component, scrollRect, allMenu)
    OPERATIONS(Component, SetListMenuHome, CloseListMenu)

private:
    void SetListMenu(bool isInRoom);
    Ref<GameObject> PanelOf(int index) const;
    void PlaceRows() const;
};
