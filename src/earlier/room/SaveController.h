#pragma once
#include "room/scene/Declarations.h"

/// Asks whether to save when the room is left: as a drawer in the earlier screens. In the present ones, which keep each
/// change as it is made, it is a panel of the staff's tools, for the copy that a room opens with where that is missing.
class SaveController : public Component {
public:
    Ref<engine::Drawer> drawer;
    Ref<GameObject> panel;

    // The drawer's answers. Both leave the room, unless the design is refused.
    Task<> SaveUserValue();
    void CloseSaveDrawer();

    void OpenPanel();
    void ClosePanel();
    // The panel's answers. Both leave the room.
    void ClickSave();
    void ClickCancel();

    MORE_FIELDS(Component, drawer, panel)
    OPERATIONS(Component, SaveUserValue, CloseSaveDrawer, OpenPanel, ClosePanel, ClickSave, ClickCancel)
};
