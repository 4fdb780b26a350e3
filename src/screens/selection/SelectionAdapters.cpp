/*
 * Fills the two grids from the lists of SKUs that they hold. CreateProject and CreateHouse compare
 * the hub's present choice with the one they were last filled for, and refill only on a
 * difference. FetchItems looks the SKUs up in the catalogue, and BindCell writes one record into a
 * cell. The lists must be set before these are called.
 */
#include "screens/selection/SelectionAdapters.h"

#include "core/state/DataManagement.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

using com::kx::zimbrel::House::Grids::HouseGridAdapter, com::kx::zimbrel::Project::Grids::ProjectGridAdapter;
using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::HouseInfo, Zimbrel_Zaduv::ProjectInfo;
using Zimbrel_Zaduv::SelectViewController, Zimbrel_Zaduv::Projects;

static const engine::Known<ProjectGridAdapter> knownProjects;
static const engine::Known<HouseGridAdapter> knownHouses;

// The record goes in before the asset key and the name are asked of the cell. Setting isSeen keeps
// SeeContent from loading the same picture a second time.
static void Show(auto& cell, const auto& record, Ref<SelectViewController> hub) {
    cell.selectViewController = hub;
    cell.json = record;
    DataManagement::instance->SetImage(cell.icon, cell.GetAssetKey());
    cell.SetName();
    cell.isSeen = true;
}

// ---- Projects ----

void ProjectGridAdapter::CreateProject() {
    const auto wanted = std::tie(selectViewController->current_houseType, selectViewController->current_brandProject);
    // A tie of references, so the assignment at the end writes into the grid's own fields. It
    // comes after Refill: if that throws, the old values stay and the next call fills again.
    auto shown = std::tie(current_houseType, current_brandProject);
    if (shown == wanted) return;
    Refill();
    shown = wanted;
}

List<JsonProject> ProjectGridAdapter::FetchItems() { return LookUp(listProject, Projects().dicJsonProject); }

void ProjectGridAdapter::BindCell(ProjectInfo& cell, JsonProject& project, int) {
    // Cells are used again for other records, so a panel left open must be closed first.
    cell.CloseHousePanel();
    Show(cell, project, selectViewController);
}

// ---- Houses ----

void HouseGridAdapter::CreateHouse() {
    const SelectViewController& hub = *selectViewController;
    const auto wanted = std::tie(hub.current_houseType, hub.current_brandProject, hub.current_project);
    auto shown = std::tie(current_houseType, current_brandProject, current_project);
    if (shown == wanted) return;
    // The number of columns is settled before the cards are laid out.
    UpdateCustomContentSpacing();
    Refill();
    shown = wanted;
}

void HouseGridAdapter::UpdateCustomContentSpacing() {
    constexpr int narrowestCard = 600;
    const float width = On().Size().x;
    // Whole cards only: a width of 1300 gives 2. Below 600 it gives 0, and the columns stay as
    // they were.
    const int cards = int(width) / narrowestCard;
    Log("Rect Width : {}, Profab Min Width : {}, Cell Group : {}", width, narrowestCard, cards);
    if (cards > 0) columns = cards;
}

List<JsonHouse> HouseGridAdapter::FetchItems() { return LookUp(listHouse, Projects().dicJsonHouse); }

void HouseGridAdapter::BindCell(HouseInfo& cell, JsonHouse& house, int) {
    cell.ClosePlanPanel();
    Show(cell, house, selectViewController);
}
