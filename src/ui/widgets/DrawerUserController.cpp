#include "ui/widgets/DrawerUserController.h"
#include "core/hub/ScreenController.h"
#include "engine/ui/Drawer.h"

namespace Zimbrel_Zaduv {

static const engine::Known<DrawerUserController> known;

void DrawerUserController::CloseDrawer() {
    ScreenController::instance->CallEvent("CloseUserMenu");
    uiDrawer->ToggleAtOnce();
}

}  // namespace Zimbrel_Zaduv
