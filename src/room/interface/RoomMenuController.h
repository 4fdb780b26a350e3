#pragma once
#include "core/Common.h"

/// The menu of commands for the whole room.
class RoomMenuController : public Component {
public:
    static inline Ref<RoomMenuController> instance;

    Ref<GameObject> panel;
    Dictionary<std::string, Ref<GameObject>> dicRoomMenu;  ///< the entries that code looks up

    void OpenMenu();
    void CloseMenu();
    /// Shows or hides the entry "3dview", where there is one.
    void Active3DView(bool isActive);

    MORE_FIELDS(Component, panel, dicRoomMenu)
    OPERATIONS(Component, OpenMenu, CloseMenu)
};
