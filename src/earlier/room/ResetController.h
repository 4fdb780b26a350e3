#pragma once
#include "core/state/AppPanelController.h"
#include "room/scene/Declarations.h"

/// The earlier drawers that ask before a room is reset or emptied.
class ResetController : public Component, public IPanelController {
public:
    Ref<engine::Drawer> uiDrawer_default, uiDrawer_empty;

    /// Back to the design that was loaded last.
    void ResetDefault();
    void ResetEmpty();
    void OpenSideMenu();
    void Logout() override;

    void OnStart() override;

    MORE_FIELDS(Component, uiDrawer_default, uiDrawer_empty)
    OPERATIONS(Component, ResetDefault, ResetEmpty, OpenSideMenu, Logout)
};
