/// The earlier plan of one house on one side: a drop-down of floors, and a floor whose rooms are buttons.
#pragma once
#include "core/records/Projects.h"
#include "core/state/AppPanelController.h"
#include "screens/selection/house/PlanParts.h"

namespace engine {
class Dropdown;
}
class HousePanelUIInfo;

/// The button of one room.
class HousePanelRoomInfo : public PlanSpot {
public:
    /// Shows it where its room can be entered.
    void EnablePanel(bool isMirrored);
    /// The room's scene is on the device or on the server.
    bool IsAssetAvailable() const;
    Task<> SelectRoom();
    /// Starts fetching the packs that all rooms share.
    void PrepareMaterialAndEnvironment();

    OPERATIONS(PlanSpot, SelectRoom, PrepareMaterialAndEnvironment)
};

class HousePanelFloorInfo : public PlanFloor<HousePanelRoomInfo> {
public:
    /// A room that the record or the catalogue lacks is logged and left out.
    void CreatePanelFloor(const HousePanelUIInfo& plan, const std::string& floor_key);
    void EnablePanel(bool isMirrored);
    void DisablePanel();
};

class HousePanelUIInfo : public PlanOfHouse<HousePanelFloorInfo> {
public:
    /// Loads the record unless it has one, and builds all floors. None is shown. False where there is no record, which
    /// the user has been told.
    Task<bool> LoadAsset();
    void CreatePanelUI();
    void EnablePanel(int index) { floors[index]->EnablePanel(Owner().LocalScale().x < 0); }
    void DisablePanel(int index) { floors[index]->DisablePanel(); }
};

/// A closed one stays active, and shows nothing.
class HousePanelInfo : public Component, public IPanelController {
public:
    Ref<engine::Dropdown> floor_Dropdown;  ///< the way back is its child
    Ref<GameObject> panel;                 ///< the plan is made in it
    Ref<HousePanelUIInfo> panelUI;
    std::string mode;      ///< "L" or "R"
    std::string houseSku;  ///< in lower case
    int index_floor = 0;

    /// Whether the plan must be turned round to look like the rooms of that mode: either may be made for the right.
    static bool IsMirrored(const std::string& houseSku, const std::string& mode);

    /// Builds the plan where it has none yet. If that fails the user is told, and is back at the houses.
    void OpenPanel();
    /// The one that the drop-down names.
    void OpenFloor();
    void ClosePanel();
    void BackToSelectHouse();
    void Logout() override { ClosePanel(); }

    MORE_FIELDS(Component, floor_Dropdown, panel)
    OPERATIONS(Component, OpenFloor, BackToSelectHouse)

private:
    bool HasFloors() const { return panelUI && !panelUI->floors.empty(); }
    Task<> CreatePanelUI();
};
