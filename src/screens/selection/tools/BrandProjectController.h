#pragma once
#include "core/records/Projects.h"

namespace engine {
class Dropdown;
class ScrollView;
}  // namespace engine

namespace Zimbrel_Zaduv {

class BrandProjectInfo;

/// The lists of brand projects, projects and houses as they were before SelectViewController: every cell is an object
/// of its own, made once and then only shown or hidden. It writes nothing into the selection.
///
/// The keys of brand projects are their SKUs in lower case here; those of projects are the catalogue's.
class BrandProjectController : public Component {
public:
    Ref<engine::ScrollView> scrollRect;                  ///< the brand projects
    Ref<engine::ScrollView> bPinP_scroll, bPinH_scroll;  ///< their logos over the projects, and over the houses
    Ref<engine::ScrollView> project_scroll, house_scroll;
    Ref<engine::Dropdown> dropdown;                                       ///< of the projects
    Ref<GameObject> brandProject_box, bPinP_box, project_box, house_box;  ///< cell templates

    using BrandCells = Dictionary<std::string, Ref<BrandProjectInfo>>;
    BrandCells brandProjects, bPinP_logo, bPinH_logo;
    DictionaryOfStringAndListGameObject projects;  ///< by brand project
    DictionaryOfStringAndListString projects_sku, projects_dropdown;
    DictionaryOfStringAndListGameObject houses;  ///< by project, in lower case
    std::string currentSku_bp = "-1", currentSku_p = "-1";

    void CreateBrandProject();
    /// From the list: both rows of logos scroll to it.
    void SelectBrandProject(const std::string& brandProject_key);
    /// From a row of logos: the other row follows that one.
    void SelectBrandProjectInProject(const std::string& brandProject_key);
    void SelectBrandProjectInHouse(const std::string& brandProject_key);
    void RefreshScrollInProject();
    void RefreshScrollInHouse();
    void SelectProject(const std::string& project_key);
    void SetValueDropdown(int value);
    void BackToHome();

    void OnStart() override { CreateBrandProject(); }
    MORE_FIELDS(Component, scrollRect, bPinP_scroll, bPinH_scroll, project_scroll, house_scroll, dropdown,
                brandProject_box, bPinP_box, project_box, house_box)
    OPERATIONS(Component, SelectBrandProject, SelectBrandProjectInProject, SelectBrandProjectInHouse,
               RefreshScrollInProject, RefreshScrollInHouse, SelectProject, SetValueDropdown, BackToHome)

private:
    using Choice = void (BrandProjectController::*)(const std::string&);
    /// A cell for each brand project, side by side along the way that it scrolls.
    BrandCells InstantiateBrandProject(engine::ScrollView& scroll, const GameObject& prefab, float length,
                                       Choice choice);
    void SwitchTo(const std::string& brandProject_key);
    void CreateProject(const std::string& brandProject_key);
    void CreateHouse(const std::string& brandProject_key, const std::string& project_key);
    void SetDropdwon(const ListStringForDictionary& list);
};

}  // namespace Zimbrel_Zaduv
