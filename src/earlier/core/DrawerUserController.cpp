#include "earlier/core/DrawerUserController.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/UserMenuController.h"
#include "engine/ui/Drawer.h"

static const engine::Known<DrawerUserController> known;

void DrawerUserController::OpenRoomPanel() { panelUser->Find<UserMenuController>()->SetListMenuRoom(); }

void DrawerUserController::CloseRoomPanel() { panelUser->Find<UserMenuController>()->SetListMenuHome(); }

void DrawerUserController::CloseDrawer() {
    panelUser->Find<UserMenuController>()->CloseListMenu();
    ScreenController::instance->CallEvent("CloseUserMenu");
    uiDrawer->ToggleAtOnce();
}
