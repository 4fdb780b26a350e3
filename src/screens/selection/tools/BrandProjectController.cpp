/*
 * Builds three nested lists, brand projects, projects and houses, from cells that are made at the
 * first visit and afterwards only shown or hidden. Choosing a brand project leads through
 * SwitchTo, which swaps the project cells and refills the drop-down; that in turn calls
 * SetValueDropdown, which swaps the house cells. currentSku_bp and currentSku_p name what is on
 * show, and their first value "-1" stands for nothing yet.
 */
#include "screens/selection/tools/BrandProjectController.h"

#include "core/hub/ScreenController.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/widgets/Dropdown.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/ListCells.h"
#include "screens/selection/Selection.h"
#include "ui/widgets/ScrollViewController.h"

using engine::Lower, engine::Upper;

namespace Zimbrel_Zaduv {
namespace {

const engine::Known<BrandProjectController> known;

constexpr float rowHeight = 250, logoWidth = 200;

void Show(const List<Ref<GameObject>>& cells, bool isShown) {
    for (const Ref<GameObject>& cell : cells) cell->SetActive(isShown);
}

/// Its cells have changed.
void Restart(engine::ScrollView& scroll) {
    scroll.ScrollToStart();
    scroll.Owner().Find<ScrollViewController>()->ForceRefreshScroll();
}

// The template must carry a Cell, since the reference returned is to the one found on the copy.
template <class Cell> Cell& AddCell(engine::ScrollView& scroll, const GameObject& prefab, const std::string& sku) {
    const Ref<GameObject> cell = prefab.Copy(*scroll.content);
    cell->name = Lower(sku);
    return *cell->Find<Cell>();
}

}  // namespace

// ---- Brand projects ----

void BrandProjectController::CreateBrandProject() {
    Log("Create BrandProject");
    brandProjects =
        InstantiateBrandProject(*scrollRect, *brandProject_box, rowHeight, &BrandProjectController::SelectBrandProject);
    bPinP_logo = InstantiateBrandProject(*bPinP_scroll, *bPinP_box, logoWidth,
                                         &BrandProjectController::SelectBrandProjectInProject);
    // Both rows of logos share one template, width and order, so a content offset taken from one
    // row fits the other. RefreshScrollInProject and RefreshScrollInHouse depend on that.
    bPinH_logo = InstantiateBrandProject(*bPinH_scroll, *bPinP_box, logoWidth,
                                         &BrandProjectController::SelectBrandProjectInHouse);
}

/// The cells stay hidden until their scroll view finds them in sight.
BrandProjectController::BrandCells BrandProjectController::InstantiateBrandProject(engine::ScrollView& scroll,
                                                                                   const GameObject& prefab,
                                                                                   float length, Choice choice) {
    const engine::Axis along = scroll.horizontal ? engine::X : engine::Y;
    BrandCells cells;
    for (const auto [sku, json] : Projects().dicJsonBrandProject) {
        BrandProjectInfo& cell = AddCell<BrandProjectInfo>(scroll, prefab, sku);
        cell.json = json;
        cell.title_text->SetPhrase(NameOf(json));
        cell.detail_text->SetPhrase({.en = json.brandProjectConcept, .th = json.brandProjectConceptTH});
        // A horizontal row starts with its logos inactive; SwitchTo then marks the chosen one.
        if (scroll.horizontal) cell.InactiveLogo();
        // The key is captured in lower case, the form in which the cells and the project lists are
        // filed.
        cell.Owner().Find<engine::Button>()->tapped.Add(this,
                                                        [this, choice, key = Lower(sku)] { (this->*choice)(key); });

        // The count of cells made so far is this cell's index. With a length of 250 the first
        // middle lies at 125 and the second at 375; in a vertical list they are negated, as it
        // runs downwards.
        const float middle = length * (float(cells.Count()) + 0.5f);
        engine::ElementOf(cell).SetSize(along, length);
        engine::ElementOf(cell).SetAnchoredPosition(scroll.horizontal ? Vector2{middle, 0} : Vector2{0, -middle});
        cells.Add(Lower(sku), &cell);
    }
    // The cells are placed by hand, so the content has to be given their total length: four logos
    // of 200 need 800.
    scroll.content->SetSize(along, length * float(cells.Count()));
    Restart(scroll);
    return cells;
}

void BrandProjectController::SelectBrandProject(const std::string& brandProject_key) {
    SwitchTo(brandProject_key);
    // The third brand project has index 2, so both rows move by -400 and its logo comes first.
    // This needs the keys to be in the order in which the cells were laid out.
    const float offset = logoWidth * float(brandProjects.Keys().IndexOf(brandProject_key));
    for (const auto row : {bPinP_scroll, bPinH_scroll}) row->content->SetAnchoredPosition({-offset, 0});
}

void BrandProjectController::SelectBrandProjectInProject(const std::string& brandProject_key) {
    SwitchTo(brandProject_key);
    RefreshScrollInHouse();
}

void BrandProjectController::SelectBrandProjectInHouse(const std::string& brandProject_key) {
    SwitchTo(brandProject_key);
    RefreshScrollInProject();
}

void BrandProjectController::RefreshScrollInProject() {
    bPinP_scroll->content->SetAnchoredPosition(bPinH_scroll->content->AnchoredPosition());
}

void BrandProjectController::RefreshScrollInHouse() {
    bPinH_scroll->content->SetAnchoredPosition(bPinP_scroll->content->AnchoredPosition());
}

void BrandProjectController::SwitchTo(const std::string& brandProject_key) {
    if (!projects.ContainsKey(brandProject_key)) CreateProject(brandProject_key);
    // False at the first choice, when there is nothing to hide. Hiding comes before showing, so
    // choosing the current brand project again still leaves its cells visible.
    if (projects.ContainsKey(currentSku_bp)) {
        for (const auto logo : {bPinP_logo[currentSku_bp], bPinH_logo[currentSku_bp]}) logo->InactiveLogo();
        Show(projects[currentSku_bp], false);
    }
    // Has to change before SetDropdwon, because SetValueDropdown finds the project list and the
    // houses through it.
    currentSku_bp = brandProject_key;
    for (const auto logo : {bPinP_logo[currentSku_bp], bPinH_logo[currentSku_bp]}) logo->ActiveLogo();
    Show(projects[currentSku_bp], true);
    Restart(*project_scroll);
    SetDropdwon(projects_dropdown[currentSku_bp]);
}

void BrandProjectController::BackToHome() { ScreenController::instance->CallEvent("BackToHome"); }

// ---- Projects ----

void BrandProjectController::CreateProject(const std::string& brandProject_key) {
    Log("Create Project");
    // The catalogue's structure is keyed in upper case, while the keys here are in lower case.
    const ListStringForDictionary& skus =
        Projects().jsonBrandProjectStructure.dicProjectStructure[Upper(brandProject_key)];
    List<Ref<GameObject>> cells;
    ListStringForDictionary labels;
    for (const std::string& sku : skus.list) {
        ProjectInfo& cell = AddCell<ProjectInfo>(*project_scroll, *project_box, sku);
        cell.json = Projects().dicJsonProject[sku];
        cell.SetName();
        cell.Owner().Find<engine::Button>()->tapped.Add(this, [this, sku] { SelectProject(sku); });
        cells.push_back(&cell.Owner());
        labels.list.push_back(NameOf(cell.json).InLanguage());
    }
    // The cells, SKUs and labels are filed under one key and in one order, so entry n of the
    // drop-down is SKU n. SelectProject and SetValueDropdown translate between the two by that
    // index.
    projects.Add(brandProject_key, cells);
    projects_sku.Add(brandProject_key, skus);
    projects_dropdown.Add(brandProject_key, labels);
}

/// The drop-down reports only a change of its index, which the first project of another brand is not.
void BrandProjectController::SetDropdwon(const ListStringForDictionary& list) {
    List<engine::Dropdown::Option> options;
    for (const std::string& label : list.list) {
        Log("{}", label);
        options.push_back({label});
    }
    dropdown->SetOptions(options);
    // Set silently and followed by a direct call, so the houses are swapped exactly once, whether
    // the index stood at 0 or at 3 before.
    dropdown->SetValueSilently(0);
    SetValueDropdown(0);
}

void BrandProjectController::SelectProject(const std::string& project_key) {
    // Only moves the drop-down to the project's place in the list; the houses follow from its
    // report of the change.
    dropdown->SetValue(projects_sku[currentSku_bp].list.IndexOf(project_key));
}

// ---- Houses ----

void BrandProjectController::SetValueDropdown(int value) {
    // The value must be an index into the current brand project's list.
    const std::string project_key = projects_sku[currentSku_bp].list[value];
    Log("{} -> {}", currentSku_p, project_key);
    // The project shown last may belong to another brand project, which is why houses are looked
    // up by project alone. Nothing is found for the initial "-1".
    if (const auto* shown = houses.Find(Lower(currentSku_p))) Show(*shown, false);
    if (!houses.ContainsKey(Lower(project_key))) CreateHouse(currentSku_bp, project_key);
    Show(houses[Lower(project_key)], true);
    Restart(*house_scroll);
    currentSku_p = project_key;
}

void BrandProjectController::CreateHouse(const std::string& brandProject_key, const std::string& project_key) {
    // House lists are filed under both SKUs joined in upper case: "abc" and "p01" give "ABC-P01".
    // The finished cells are stored under the project's key alone, in lower case.
    const std::string key = Upper(brandProject_key + "-" + project_key);
    Log("Create House {}", key);
    List<Ref<GameObject>> cells;
    for (const std::string& sku : Projects().jsonProjectStructure.dicHouseStructure[key].list) {
        HouseInfo& cell = AddCell<HouseInfo>(*house_scroll, *house_box, sku);
        cell.json = Projects().dicJsonHouse[sku];
        cell.SetName();
        cells.push_back(&cell.Owner());
    }
    houses.Add(Lower(project_key), cells);
}

}  // namespace Zimbrel_Zaduv
