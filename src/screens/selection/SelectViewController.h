#pragma once
#include "core/records/SelectView.h"
#include "ui/widgets/IDropable.h"

struct JsonCardInfo;

namespace engine {
class Text;
}
namespace com::kx::zimbrel::House::Grids {
class HouseGridAdapter;
}
namespace com::kx::zimbrel::Project::Grids {
class ProjectGridAdapter;
}

namespace Zimbrel_Zaduv {

class BrandProjectInfo;
class DropDownController;
class HouseSettingController;
class MapController;
class SelectProjectView;

/// Knows where the user stands on the way from brand project to project to house, fills the lists along it, and writes
/// each choice into the selection. Keys are the catalogue's, in upper case; one that it lacks throws.
///
/// It opens no page itself: the cells, searches and entries send the screen events.
class SelectViewController : public Component, public IDropable {
public:
    static inline Ref<SelectViewController> instance;

    Ref<SelectProjectView> selectProjectView;
    Ref<com::kx::zimbrel::Project::Grids::ProjectGridAdapter> projectGridAdapter;
    Ref<com::kx::zimbrel::House::Grids::HouseGridAdapter> houseGridAdapter;
    Ref<DropDownController> dropDownController;  ///< of the projects, over the houses
    Ref<MapController> mapController;
    Ref<HouseSettingController> houseSettingController;
    /// Cell templates. Without the first or the last, that of the ScreenController.
    Ref<GameObject> brandProject_prefab, projectType_prefab, brandProjectLogo_prefab;

    SelectViewStructure selectViewStructure;
    std::string current_houseType = "-1";  ///< the filter; "All" for none
    std::string current_brandProject = "-1", current_project = "-1", current_house = "-1";
    Ref<BrandProjectInfo> current_logo;     ///< the active one of the strip
    Ref<GameObject> housePlanPanel;         ///< on the house card whose plan was opened last
    bool searchProjectCreated = false;      ///< the list of brand projects is built
    bool searchProjectTypeCreated = false;  ///< that of house types

    // ---- The three searches (SelectViewEntries.cpp) ----

    void SearchProject();
    void SearchProjectByType();
    void SearchProjectByLocation();
    /// The map of the projects that are listed now, without its zones.
    void SeeProjectByLocation();
    /// Each builds its list, unless it is there.
    void CreateBrandProject();
    void CreateProjectType();
    void OpenProjectLocation();

    // ---- Entries from other screens. The caller has written the house's key and name into the selection. Where the
    // catalogue no longer has the house, the user is told so and stays. ----

    void SelectHouseByInspiration(const JsonInspiration& json);
    /// With the card's setting, side and room.
    void SelectHouseByContinue(const JsonCardInfo& json);
    void SelectHouseByRecommend(const JsonCardInfo& json);
    void SelectHouseByTrending(const JsonCardInfo& json);
    /// The projects of the builder's own brand.
    void SelectProjectByZimbrel();

    /// Chooses what has this SKU, and shows its page by that event. Where the catalogue no longer has it, the user
    /// stays and is told the text `gone`.
    static void Lead(const std::string& event, const std::string& sku, const std::string& gone,
                     const std::function<void()>& choose);

    // ---- Choices ----

    /// Ends the filter, and chooses the project that was chosen there last.
    void SelectBrandProject(std::string brandProject_key);
    void SelectProjectType(std::string type_key);
    void SelectProject(std::string project_key);
    /// Chooses the project at that place of the drop-down.
    void SetValueDropdown(int value);
    void SetDropdown(const ListStringForDictionary& listProject_name, int value);
    void OpenDropdown() override;
    /// Hands the house to its settings page. "null" stands for no setting and no room.
    void SelectHouse(const std::string& house_key, const std::string& houseSetting_key,
                     const std::string& houseMode_key, const std::string& houseFloor_key, const std::string& room_key);
    void OpenProjectDetail();
    /// Those of the present house type, in a project of the present brand project.
    const List<std::string>& HousesOf(const std::string& project_key) const;

    /// A grid is filled when its page is shown.
    void CreateProjeectOSA();
    void CreateHouseOSA();

    // ---- The strip of logos, which serves two pages (SelectViewLogos.cpp) ----

    /// On a brand project, with all logos; or on a house type, with those that offer it.
    void OpenBrandProjectLogo(const std::string& key);
    /// Keeps the filter.
    void SelectBrandProjectLogo(std::string brandProject_key);
    void MoveBrandProjectLogoToProject();
    void MoveBrandProjectLogoToHouse();

    /// Once: at its start, or before that at its first use.
    void SetupSelectStructure();
    /// The next user begins at the start; and with a new sign-in may come a new catalogue.
    void ForgetLists();
    void OnCreate() override;
    void OnStart() override { SetupSelectStructure(); }

    MORE_FIELDS(Component, selectProjectView, projectGridAdapter, houseGridAdapter, dropDownController, mapController,
                houseSettingController, brandProject_prefab, projectType_prefab, brandProjectLogo_prefab)
    OPERATIONS(Component, SearchProject, SearchProjectByType, SearchProjectByLocation, SeeProjectByLocation,
               SelectProjectByZimbrel, SelectBrandProject, SelectProjectType, SelectProject, OpenDropdown,
               OpenProjectDetail, CreateProjeectOSA, CreateHouseOSA, MoveBrandProjectLogoToProject,
               MoveBrandProjectLogoToHouse)

private:
    /// What an entry leads to.
    struct Way {
        std::string brandProject, project, house;
        std::string setting = "null", mode = "L", floor = "floor1", room = "null";
        bool continues = false;  ///< its mode is that of a stored design
    };
    static Way WayTo(const JsonCardInfo& card);
    static Way WayTo(const JsonInspiration& inspiration);
    void Enter(const Way& way, const std::string& event);

    void InstantiateBrandProject(const DictionaryOfStringAndJsonBrandProject& dicJson);
    void InstantiateProjectType(GameObject& container, const GameObject& prefab,
                                const DictionaryOfStringAndListString& types);
    Ref<BrandProjectInfo> MakeBrandCell(const GameObject& prefab, GameObject& container, const JsonBrandProject& json);

    BrandProjectStructure& CurrentStructure();
    void ShowBrandName();
    void OpenCurrentBrand();
    void OpenProject(const std::string& key);
    void InstantiateProject(const List<std::string>& listSku);
    void OpenHouse(const std::string& project_key);
    void InstantiateHouse(const List<std::string>& listSku);

    /// Gives the logo that comes first.
    Ref<BrandProjectInfo> InstantiateBrandProjectLogo(const List<std::string>& listSku);
    void ActivateLogo(Ref<BrandProjectInfo> logo);
    Task<> RefreshBrandProjectLogoContent();

    // Its drop-down only ever tells it of a choice.
    void SelectDropdown(const std::string& key) override;
    Vector3 GetDropdownPosition() override;
    void CloseDropdown() override;

    bool isSetUp = false;
};

}  // namespace Zimbrel_Zaduv
