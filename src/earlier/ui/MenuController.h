#pragma once
#include "core/state/AppPanelController.h"

namespace engine {
class ToggleGroup;
}
class ToggleInfo;

/// The earlier side menu of the room: a toggle for each screen that it leads to.
class MenuController : public Component, public IPanelController {
public:
    Ref<engine::ToggleGroup> toggleGroup;
    List<Ref<ToggleInfo>> listToggle;

    void GoToggleEvent(const std::string& toggle_event);
    void ResetToggleGroup();
    void CloseSideMenu();
    void Logout() override { ResetToggleGroup(); }

    void OnStart() override;

    MORE_FIELDS(Component, toggleGroup, listToggle)
    OPERATIONS(Component, GoToggleEvent, ResetToggleGroup, CloseSideMenu)
};
