#pragma once
#include "core/state/AppPanelController.h"
#include "room/scene/Declarations.h"

namespace engine {
class ToggleGroup;
}

/// The earlier wall menu: a toggle for each wall view, and the way back to the plan.
class WallMenuController : public Component, public IPanelController {
public:
    Ref<engine::ToggleGroup> toggleGroup;
    Ref<engine::Toggle> wall1, wall2, wall3, wall4;  ///< of that group

    void ToggleWall1() { OpenWall(wall1, "1"); }
    void ToggleWall2() { OpenWall(wall2, "2"); }
    void ToggleWall3() { OpenWall(wall3, "3"); }
    void ToggleWall4() { OpenWall(wall4, "4"); }
    void OpenSideMenu();
    void ResetToggleGroup();
    void Logout() override { ResetToggleGroup(); }

    void OnStart() override;

    MORE_FIELDS(Component, toggleGroup, wall1, wall2, wall3, wall4)
    OPERATIONS(Component, ToggleWall1, ToggleWall2, ToggleWall3, ToggleWall4, OpenSideMenu, ResetToggleGroup)

private:
    static void OpenWall(Ref<engine::Toggle> toggle, const std::string& camera);
};
