/*
 * Leads the choice from house type and brand project over the project to the house, and fills the
 * next list at each step. OpenCurrentBrand builds the projects and the drop-down, SetValueDropdown
 * takes one entry, writes it into DataManagement and hands its houses to the grid, and SelectHouse
 * passes on to the house settings. The lists are looked up under keys joined from the current_
 * fields, so the outer choice must be set before the inner one. A grid builds its cells here only
 * if it is active and SetupSelectStructure has run.
 */
#include "screens/selection/SelectViewController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/ui/Text.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/ProjectDetailController.h"
#include "screens/selection/ProjectIcons.h"
#include "screens/selection/Selection.h"
#include "screens/selection/SelectionAdapters.h"
#include "screens/selection/SelectionViews.h"
#include "screens/selection/house/HouseSettingController.h"
#include "screens/selection/map/MapController.h"
#include "ui/widgets/DropDownController.h"

using engine::Lower, selection::PackKey;

namespace Zimbrel_Zaduv {

static const engine::Known<SelectViewController> known;

// Marks a choice that has not been made since the lists were forgotten.
static constexpr const char* unknown = "-1";

/// A picture that the pool does not have yet leaves the old one in place.
static void TakeFromPool(Shared<engine::Sprite>& sprite, const std::string& key) {
    // The key may be absent, or its entry may not hold a sprite yet, hence the two tests.
    const auto* pooled = DataManagement::instance->appDataSprite.dicSprite.Find(key);
    if (pooled && *pooled) sprite = *pooled;
}

void SelectViewController::SetupSelectStructure() {
    // Wires the grids and the drop-down once, however often it is called. The same flag holds back
    // CreateProjeectOSA and CreateHouseOSA until the grids know this controller.
    if (std::exchange(isSetUp, true)) return;
    projectGridAdapter->selectViewController = houseGridAdapter->selectViewController = this;
    dropDownController->Setup(this);
}

void SelectViewController::ForgetLists() {
    // The structure is emptied before its cells are destroyed, so that nothing can find a dying
    // cell through it. The remembered places in the drop-downs go with it.
    const SelectViewStructure last = std::exchange(selectViewStructure, {});
    for (const auto* cells : {&last.brandProjects, &last.projectTypes, &last.brandProjects_logo})
        for (const auto [key, cell] : *cells) cell->Destroy();
    searchProjectCreated = searchProjectTypeCreated = false;
    current_houseType = current_brandProject = current_project = current_house = unknown;
    projectGridAdapter->current_brandProject = houseGridAdapter->current_brandProject = unknown;
    houseSettingController->currentKey_houseSku.clear();
}

Ref<BrandProjectInfo> SelectViewController::MakeBrandCell(const GameObject& prefab, GameObject& container,
                                                          const JsonBrandProject& json) {
    const Ref<BrandProjectInfo> cell = prefab.Copy(container)->Find<BrandProjectInfo>();
    cell->Owner().name = Lower(json.brandProjectSku);
    cell->json = json;
    cell->selectViewController = this;
    cell->title_text->SetPhrase(HelpTool::AddFontWeight(NameOf(json), "600"));
    const engine::Phrase motto{.en = json.brandProjectConcept, .th = json.brandProjectConceptTH};
    cell->detail_text->SetPhrase(HelpTool::AddFontWeight(motto, "500"));
    // Comes last, so that a copy of an inactive prefab appears with its record and texts in place.
    cell->Owner().SetActive(true);
    return cell;
}

// ---- A brand project ----

BrandProjectStructure& SelectViewController::CurrentStructure() {
    // InstantiateProject files the entry under this same joined key, "villa-abc" for a type
    // "villa" and a brand "abc". For a brand not visited before, OpenProject therefore has to run
    // first.
    return selectViewStructure.dicBrandProjectStructure[current_houseType + "-" + current_brandProject];
}

void SelectViewController::SelectBrandProject(std::string brandProject_key) {
    OpenBrandProjectLogo(brandProject_key);
    OpenCurrentBrand();
}

void SelectViewController::SelectProjectType(std::string type_key) {
    OpenBrandProjectLogo(type_key);
    Log("{}", current_brandProject);
    // Runs on beside the lines below. It waits for the logo's own picture, whereas OpenProject
    // takes one only if the pool has it already.
    Start(current_logo->SetDataBrandProject());
    OpenCurrentBrand();
    selectProjectView->ApplyPanel();
}

void SelectViewController::OpenCurrentBrand() {
    ShowBrandName();
    OpenProject(current_brandProject);
    // An earlier visit's structure is kept, so a brand left at entry 2 opens at entry 2 again.
    // OpenProject must come before this, as it adds the structure on a first visit.
    const int chosenLast = CurrentStructure().current_index;
    SetDropdown(CurrentStructure().projectDropdown, chosenLast);
    // Applied even if the place is the same as before, because the houses depend on the type and
    // the brand as well as on the project.
    SetValueDropdown(chosenLast);
}

void SelectViewController::ShowBrandName() {
    const engine::Phrase name = NameOf(Projects().dicJsonBrandProject[current_brandProject]);
    const ScreenController& screens = *ScreenController::instance;
    for (const Ref<GameObject> title : {screens.bPinP_text, screens.bPinH_text})
        title->Find<engine::Text>()->SetPhrase(HelpTool::AddFontWeight(name, "600"));
}

void SelectViewController::OpenProject(const std::string& key) {
    Log("{} : open project", key);
    DataManagement& data = *DataManagement::instance;
    const JsonBrandProject& brand = Projects().dicJsonBrandProject[key];
    data.appDataKey.brandproject_key = Lower(brand.brandProjectSku);
    data.appDataName.brandproject_name = brand.brandProjectNameEN;
    TakeFromPool(data.appDataSprite.brandproject_sprite, PackKey("brandproject", brand.brandProjectSku, "icon"));
    // Follows the writes above, so that key and name are already in DataManagement when the choice
    // is posted.
    selection::PostChoice("SelectBrandProject");

    // For all types the brand's key is enough. For a single type the list comes from the type's
    // own structure, under a key such as "villa-abc".
    const ListStringForDictionary& projects =
        current_houseType == selection::all
            ? Projects().jsonBrandProjectStructure.dicProjectStructure[key]
            : Projects().jsonTypeStructure.jsonBrandProjectStructure.dicProjectStructure[current_houseType + "-" + key];
    InstantiateProject(projects.list);
    mapController->InstantiateMapInfo(projects.list);
}

// Keeps three views of one order: the sku at a place, the label at that place, and the place of a
// sku. SetValueDropdown goes from place to sku and SelectProject from sku to place, so the three
// must be filled together.
void SelectViewController::InstantiateProject(const List<std::string>& listSku) {
    BrandProjectStructure structure;
    for (const std::string& sku : listSku) {
        const JsonProject& project = Projects().dicJsonProject[sku];
        // Count is read before the push_back below and so is the place that the sku is about to
        // take, 0 for the first. With the lines swapped, each index would be one too high.
        structure.dicProjectIndex.Set(project.projectSku, structure.projectSku.list.Count());
        structure.projectSku.list.push_back(project.projectSku);
        structure.projectDropdown.list.push_back(
            fmt::format("{}({})", NameOf(project).InLanguage(), project.projectSku));
    }
    projectGridAdapter->listProject = listSku;
    // An inactive grid is only given its list, and no cells are built for it here.
    if (projectGridAdapter->IsActive()) CreateProjeectOSA();

    // That of the first visit stays, and with it the place in the drop-down. Its labels follow the language.
    const std::string key = current_houseType + "-" + current_brandProject;
    auto& structures = selectViewStructure.dicBrandProjectStructure;
    // New labels are joined to the old places, so the order of the projects under this key must
    // stay the same until ForgetLists has run.
    if (auto* known = structures.Find(key)) known->projectDropdown = std::move(structure.projectDropdown);
    else structures.Add(key, std::move(structure));
}

void SelectViewController::CreateProjeectOSA() {
    if (isSetUp) projectGridAdapter->CreateProject();
}

// ---- A project ----

void SelectViewController::SelectProject(std::string project_key) {
    Log("{}", project_key);
    // Moves the drop-down to the project's place instead of calling SetValueDropdown directly. The
    // third project of the list has the place 2.
    dropDownController->SetDropdownValue(CurrentStructure().dicProjectIndex[project_key]);
}

void SelectViewController::SetDropdown(const ListStringForDictionary& listProject_name, int value) {
    dropDownController->CreateDropDownList(listProject_name, value);
}

void SelectViewController::SetValueDropdown(int value) {
    // The value is a place in the list of the current type and brand, so both must be set before
    // this is called.
    const std::string key = CurrentStructure().projectSku.list[value];
    Log("{} -> {}", current_project, key);
    current_project = key;
    const JsonProject& project = Projects().dicJsonProject[key];
    // Both icons get the project here, so that they act on the same one as the drop-down.
    dropDownController->projectInfoIcon->Find<ProjectInfoIcon>()->SetJson(key, project);
    dropDownController->projectLineICon->Find<ProjectLineIcon>()->SetJson(key, project);

    const std::string view = PackKey("project", project.projectSku, "view");
    Log("{} : set sprire {}", current_project, view);
    DataManagement& data = *DataManagement::instance;
    data.appDataKey.project_key = Lower(project.projectSku);
    data.appDataName.project_name = project.projectNameEN;
    TakeFromPool(data.appDataSprite.project_sprite, view);
    selection::PostChoice("SelectProject");

    OpenHouse(current_project);
    // Remembered for the next visit to this brand under the same type, when OpenCurrentBrand reads
    // it.
    CurrentStructure().current_index = value;
}

void SelectViewController::OpenHouse(const std::string& project_key) { InstantiateHouse(HousesOf(project_key)); }

// For brand "abc" and project "p1" the key is "abc-p1", and within a type "villa" it is
// "villa-abc-p1". The result is a reference into the catalogue, so copy the list if it has to
// outlast that.
const List<std::string>& SelectViewController::HousesOf(const std::string& project_key) const {
    const std::string key = current_brandProject + "-" + project_key;
    const ListStringForDictionary& houses =
        current_houseType == selection::all
            ? Projects().jsonProjectStructure.dicHouseStructure[key]
            : Projects().jsonTypeStructure.jsonProjectStructure.dicHouseStructure[current_houseType + "-" + key];
    return houses.list;
}

void SelectViewController::InstantiateHouse(const List<std::string>& listSku) {
    houseGridAdapter->listHouse = listSku;
    // As with the projects, the list is handed over in any case, but cells are built only for an
    // active grid.
    if (houseGridAdapter->IsActive()) CreateHouseOSA();
}

void SelectViewController::CreateHouseOSA() {
    if (isSetUp) houseGridAdapter->CreateHouse();
}

void SelectViewController::OpenProjectDetail() {
    ProjectDetailController::instance->OpenDetail(current_brandProject, current_project);
}

// The key is the entry's place written as text, so "2" chooses the third project.
void SelectViewController::SelectDropdown(const std::string& key) { SetValueDropdown(engine::ParseInt(key).value()); }

// Being [[noreturn]], it lets GetDropdownPosition end without returning a Vector3.
[[noreturn]] static void ThrowNotImplemented() {
    throw std::logic_error("not implemented: the projects have a drop-down of their own");
}

Vector3 SelectViewController::GetDropdownPosition() { ThrowNotImplemented(); }
void SelectViewController::OpenDropdown() { dropDownController->OpenDropdown(); }
void SelectViewController::CloseDropdown() { ThrowNotImplemented(); }

// ---- A house ----

void SelectViewController::SelectHouse(const std::string& house_key, const std::string& houseSetting_key,
                                       const std::string& houseMode_key, const std::string& houseFloor_key,
                                       const std::string& room_key) {
    current_house = house_key;
    // The houses are looked up by their sku in upper case, so a key "h1a" finds "H1A".
    // current_house and the call below keep the key as it came.
    const std::string sku = engine::Upper(house_key);
    const JsonHouse& house = Projects().dicJsonHouse[sku];
    const engine::Phrase title = engine::Phrase{.en = "{0} - {1} ({2})"}.With(
        NameOf(Projects().dicJsonProject[current_project]), NameOf(house), sku);
    // Has to precede the call below, or the flag would still speak for the house chosen before.
    houseSettingController->isHouseSettingCreated = false;
    houseSettingController->CreateHouseSettingButton(title, house_key, houseSetting_key, houseMode_key, houseFloor_key,
                                                     room_key);
}

}  // namespace Zimbrel_Zaduv
