/// The cells of the earlier lists. Each loads its pictures when it first comes into sight. The list that a choice has
/// opened goes with its cell.
#pragma once
#include "core/records/Projects.h"

namespace engine {
class Image;
class Text;
}  // namespace engine
class HouseController;

class BrandProjectInfo : public Component {
public:
    Ref<engine::Image> icon;
    JsonBrandProject json;
    Ref<GameObject> projectPanel;  ///< none before the first choice

    void SelectBrandProject();

    void OnStart() override;
    void OnDestroy() override;

    MORE_FIELDS(Component, icon)
    OPERATIONS(Component, SelectBrandProject)

private:
    void CreateProject();
};

class ProjectInfo : public Component {
public:
    Ref<engine::Image> icon;
    JsonProject json;
    std::string brandProjectSku;
    Ref<GameObject> housePanel;  ///< none before the first choice

    void SelectProject();

    void OnStart() override;
    void OnDestroy() override;

    MORE_FIELDS(Component, icon)
    OPERATIONS(Component, SelectProject)

private:
    void CreateHouse();
};

class HouseInfo : public Component {
public:
    Ref<HouseController> houseController;
    Ref<engine::Image> icon;
    Ref<engine::Text> houseSku, houseName;
    JsonHouse json;
    Ref<GameObject> planPanel;  ///< hidden at first; the left and the right plan are made in it

    /// Closes that of the card before.
    void OpenPlanPanel();
    void SelectProject();

    void OnStart() override;

    MORE_FIELDS(Component, icon, houseSku, houseName, planPanel)
    OPERATIONS(Component, OpenPlanPanel, SelectProject)

private:
    Task<> LoadPlan();

    bool isLoadingPlan = false;
};
