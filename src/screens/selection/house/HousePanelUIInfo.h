/// Builds the plan of a house from its record.
#pragma once
#include "screens/selection/house/HousePanelRoomInfo.h"

namespace Zimbrel_Zaduv {

class HousePanelController;
class HousePanelUIInfo;

/// One floor: its picture, with a spot on it for each room.
class HousePanelFloorInfo : public PlanFloor<HousePanelRoomInfo> {
public:
    Ref<HousePanelUIInfo> housePanelUIInfo;
    std::string floor_key;

    /// A room that the record or the catalogue lacks is logged and left out.
    void CreatePanelFloor();
    void EnablePanel();
    void DisablePanel();
    /// Of those that can be entered.
    void SelectFirstRoom();
};

class HousePanelUIInfo : public PlanOfHouse<HousePanelFloorInfo> {
public:
    Ref<HousePanelController> housePanelController;

    /// Builds all floors at once, and shows none.
    void CreatePanelUI();
    /// Loads the record first.
    Task<> LoadAsset();
    void EnablePanel(int index) { floors[index]->EnablePanel(); }
    void DisablePanel(int index) { floors[index]->DisablePanel(); }

    /// One that stands in a scene by itself builds itself.
    void OnStart() override;

    MORE_FIELDS(PlanOfHouse, housePanelController)

private:
    void CreatePanelFloor(const std::string& key, const GameObject& prefab);
};

}  // namespace Zimbrel_Zaduv
