#pragma once
#include "core/Common.h"

namespace engine {
class Drawer;
}

namespace Zimbrel_Zaduv {

/// On the user's drawer, for its close control.
class DrawerUserController : public Component {
public:
    Ref<engine::Drawer> uiDrawer;

    void CloseDrawer();

    MORE_FIELDS(Component, uiDrawer)
    OPERATIONS(Component, CloseDrawer)
};

}  // namespace Zimbrel_Zaduv
