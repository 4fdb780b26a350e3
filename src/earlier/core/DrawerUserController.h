#pragma once
#include "core/Common.h"

namespace engine {
class Drawer;
}

/// The earlier user drawer, which has one menu for the home screen and one for the room.
class DrawerUserController : public Component {
public:
    Ref<GameObject> panelUser;  ///< has the UserMenuController
    Ref<engine::Drawer> uiDrawer;

    void OpenRoomPanel();
    void CloseRoomPanel();
    /// Folds the menu and toggles the drawer: it is for an open one.
    void CloseDrawer();

    MORE_FIELDS(Component, panelUser, uiDrawer)
    OPERATIONS(Component, OpenRoomPanel, CloseRoomPanel, CloseDrawer)
};
