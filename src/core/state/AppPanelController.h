#pragma once
#include "core/Common.h"

/// A panel that has to be closed when the user signs out.
class IPanelController {
public:
    virtual void Logout() = 0;

protected:
    ~IPanelController() = default;
};

/// The panels that signing out closes. Each enters itself, or the scene names it; any may be missing.
struct AppPanelController {
    Ref<IPanelController> project_controller;     ///< the project list
    Ref<IPanelController> house_controller;       ///< the house list
    Ref<IPanelController> housePanel_controller;  ///< the house plan
    Ref<IPanelController> rmain_controller;       ///< the room's top bar
    Ref<IPanelController> rCatalog_controller;
    Ref<IPanelController> rmenu_controller;
    Ref<IPanelController> rwallMenu_controller;
    Ref<IPanelController> rPreview_controller;
    Ref<IPanelController> rReset_controller;

    FIELDS(project_controller, house_controller, housePanel_controller, rmain_controller, rCatalog_controller,
           rmenu_controller, rwallMenu_controller, rPreview_controller, rReset_controller)
};

namespace Zimbrel_Zaduv {
using ::AppPanelController;
}
