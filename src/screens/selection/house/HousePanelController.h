#pragma once
#include "core/records/Projects.h"
#include "engine/ui/Phrase.h"
#include "screens/selection/house/HouseTab.h"

class HouseUISO;

namespace engine {
class Button;
class ScrollView;
}  // namespace engine

namespace Zimbrel_Zaduv {

class HousePanelController;
class HousePanelRoomInfo;
class HousePanelUIInfo;

/// The tab of one floor.
class HouseFloorButtonInfo : public HouseTab {
public:
    Ref<HousePanelController> housePanelController;
    std::string floor_key;
    int index = 0;  ///< of its floor in the plan

    void SelectFloorButton();

    OPERATIONS(HouseTab, SelectFloorButton)
};

/// The last step before the room: the plan of the house, on which the user chooses side, floor and room.
///
/// Four things go by "L" and "R". The buttons say how the user sees the house. `housePlan` says for which side the plan
/// is drawn, and `houseScene` for which the rooms are built. The stored `house_mode_key` says whether the room's scene
/// is mirrored.
class HousePanelController : public Component {
public:
    Ref<engine::Text> title_text, selectRoom_text;
    Ref<engine::ScrollView> button_scroll;    ///< holds the tabs of the floors
    Ref<GameObject> houseFloorButton_prefab;  ///< without one, that of the ScreenController
    Ref<GameObject> leftBefore_effect, leftAfter_effect, rightBefore_effect, rightAfter_effect;
    Ref<engine::Text> left_text, right_text;
    Color beforeClick_color, afterClick_color;  ///< of the captions of tabs and buttons
    Ref<GameObject> ui_panel;                   ///< the plans' parent
    Ref<GameObject> failure_panel;              ///< stands in the place of a plan that cannot be had
    Ref<engine::Button> enter_button;

    JsonHouse jsonHouse;
    std::string houseFloor_key, room_key;  ///< what was asked for at the opening

    Dictionary<std::string, Ref<HousePanelUIInfo>> dicHousePanelUI;  ///< every plan built so far, by house
    Dictionary<std::string, Ref<HouseFloorButtonInfo>> dicFloorButton;
    Ref<HousePanelUIInfo> current_panel;
    Ref<HouseFloorButtonInfo> current_floor;
    Ref<HousePanelRoomInfo> current_room;
    std::string current_mode;        ///< the button; it holds until another house is opened
    bool openFloorFinished = false;  ///< a floor is shown

    /// Starts opening the plan of a house. An unknown floor or room gives the first. After a continue card the mode is
    /// that of a stored design.
    void CreateHousePanelUI(const engine::Phrase& titleName, const std::string& house_key,
                            const std::string& houseMode_key, const std::string& houseFloor_key,
                            const std::string& room_key);
    void TryAgain() { Start(OpenPlan()); }

    void OpenModeL() { OpenMode("L"); }
    void OpenModeR() { OpenMode("R"); }
    bool IsPlanMirrored() const { return (current_mode == "R") != (jsonHouse.housePlan == "R"); }
    void OpenFloor(const std::string& floor_key, int index);
    /// The spot has written its keys into the selection.
    void SelectRoom(const std::string& room_key, Ref<HousePanelRoomInfo> room);
    /// Enters the chosen room, or offers its saved designs first.
    Task<> LoadRoom();

    /// Opens the floor again, and keeps the room. For the way back from a room.
    void RefreshPanel();
    void RefreshPanel2() { RefreshPanel(); }
    void ApplyResize();

    void OnCreate() override;

    MORE_FIELDS(Component, title_text, selectRoom_text, button_scroll, houseFloorButton_prefab, leftBefore_effect,
                leftAfter_effect, rightBefore_effect, rightAfter_effect, left_text, right_text, beforeClick_color,
                afterClick_color, ui_panel, failure_panel, enter_button)
    OPERATIONS(Component, TryAgain, OpenModeL, OpenModeR, LoadRoom, RefreshPanel, RefreshPanel2)

private:
    void ClosePlan();
    Task<> OpenPlan();
    void ShowFailure();
    Ref<HousePanelUIInfo> BuildPlan(Shared<HouseUISO> houseUISO);
    void OpenMode(const std::string& button);
    void CreateFloorButton(const HouseUISO& houseUISO);

    int openings = 0;  ///< tells a load that another house has been opened since
};

}  // namespace Zimbrel_Zaduv
