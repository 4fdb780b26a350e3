/*
 * Switches the user menu inside the drawer between its room and home lists, and closes the drawer.
 * Each method looks up the UserMenuController under panelUser when called, and closing also
 * reports an event through ScreenController::instance, which must be set by then.
 */
#include "core/earlier/DrawerUserController.h"
#include "core/earlier/ScreenController.h"
#include "engine/ui/Drawer.h"
#include "screens/earlier/UserMenuController.h"

static const engine::Known<DrawerUserController> known;

void DrawerUserController::OpenRoomPanel() { panelUser->Find<UserMenuController>()->SetListMenuRoom(); }

void DrawerUserController::CloseRoomPanel() { panelUser->Find<UserMenuController>()->SetListMenuHome(); }

void DrawerUserController::CloseDrawer() {
    panelUser->Find<UserMenuController>()->CloseListMenu();
    ScreenController::instance->CallEvent("CloseUserMenu");
    uiDrawer->ToggleAtOnce();
}
