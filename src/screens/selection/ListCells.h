/// The cells of projects, house types and houses.
#pragma once
#include "core/records/Projects.h"
#include "screens/selection/SelectionCell.h"

namespace Zimbrel_Zaduv {

class ProjectInfo : public SelectionCell {
public:
    Ref<engine::Image> icon;
    Ref<engine::Text> title_text;   ///< its English name
    Ref<engine::Text> detail_text;  ///< its Thai name
    Ref<GameObject> housePanel;     ///< over the picture: the houses that the project would open with
    Ref<engine::Text> houses_text;

    Ref<SelectViewController> selectViewController;
    JsonProject json;

    void SetName();
    /// The grid shows the project's view. In a plain list the cell loads the project's icon.
    std::string GetAssetKey() const;
    void SelectProject();
    void OpenHousePanel();
    void CloseHousePanel();

    MORE_FIELDS(SelectionCell, icon, title_text, detail_text, housePanel, houses_text)
    OPERATIONS(SelectionCell, SelectProject, OpenHousePanel, CloseHousePanel)

private:
    Picture OwnPicture() const override;
};

class ProjectTypeInfo : public SelectionCell {
public:
    Ref<engine::Image> icon;
    Ref<engine::Text> title_text;
    Ref<engine::Text> detail_text;  ///< the brand projects that offer it

    Ref<SelectViewController> selectViewController;
    std::string key;
    ListStringForDictionary brandProjects_key;

    void SetName();
    void SelectProjectType();

    MORE_FIELDS(SelectionCell, icon, title_text, detail_text)
    OPERATIONS(SelectionCell, SelectProjectType)

private:
    Picture OwnPicture() const override;
};

class HouseInfo : public SelectionCell {
public:
    Ref<engine::Image> icon;
    Ref<engine::Text> houseName, houseSpace, houseRoom, houseBathroom, houseParking;
    Ref<GameObject> planPanel;                 ///< over the picture: the ground floor
    Ref<GameObject> houseLPanel, houseRPanel;  ///< its two sides, of which one is shown
    Ref<engine::Image> planL, planR;

    Ref<SelectViewController> selectViewController;
    JsonHouse json;

    void SetName();
    std::string GetAssetKey() const;
    /// Always with the first setting, the left side and no room, whatever was chosen there before.
    void SelectHouse();

    /// Closes that of any other card.
    void OpenPlanPanel();
    void ClosePlanPanel();
    void OpenHouseLPanel();
    void CloseHouseLPanel();
    void OpenHouseRPanel();
    void CloseHouseRPanel();

    MORE_FIELDS(SelectionCell, icon, houseName, houseSpace, houseRoom, houseBathroom, houseParking, planPanel,
                houseLPanel, houseRPanel, planL, planR)
    OPERATIONS(SelectionCell, SelectHouse, OpenPlanPanel, ClosePlanPanel, OpenHouseLPanel, CloseHouseLPanel,
               OpenHouseRPanel, CloseHouseRPanel)

private:
    Picture OwnPicture() const override;
    Task<> LoadPlan();
};

}  // namespace Zimbrel_Zaduv
