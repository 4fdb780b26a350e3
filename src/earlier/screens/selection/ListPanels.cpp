#include "earlier/screens/selection/ListPanels.h"

#include "core/AllKnown.h"
#include "core/helpers/CatalogueNames.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/Packs.h"
#include "earlier/screens/selection/ListCells.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

using earlier::Projects, engine::ElementOf;

static const AllKnown<BrandProjectController, ProjectController, HouseController> known;

namespace {

constexpr float logoHeight = 300, houseHeight = 600;

/// The records of the SKUs that the structure lists under this key, in its order.
template <class Record>
List<Record> RecordsOf(const auto& structure, const std::string& key,
                       const SerializableDictionary<std::string, Record>& records) {
    List<Record> found;
    if (const auto* skus = structure.Find(key))
        for (const std::string& sku : skus->list) {
            if (const Record* record = records.Find(sku)) found.push_back(*record);
            else LogError("The catalogue lists {} under {}, and has no record of it", sku, key);
        }
    return found;
}

}  // namespace

void ListPanel::SetUp(List<Ref<GameObject>> parents, float rowHeight) {
    columns = std::move(parents);
    const int rows = ScrollViewManagement::RowsIn(ElementOf(*this).Size().y, rowHeight);
    scrollViewManager.emplace(scrollRect, columns.Count(), rows, rowHeight);
}

Ref<GameObject> ListPanel::AddCell(const GameObject& box, const std::string& sku) {
    const int index = scrollViewManager->listItems.Count(), row = index / columns.Count();
    const float height = scrollViewManager->panelH;
    const Ref<GameObject> cell = box.Copy(*columns[index % columns.Count()]);
    cell->name = engine::Lower(sku);
    cell->SetActive(false);
    ElementOf(*cell).SetAnchoredPosition({0, -height * (float(row) + .5f)});
    ElementOf(*cell).SetSizeDelta({0, height});
    scrollViewManager->AddItem(cell);
    return cell;
}

/// Another layout places the content anew, without the height that its rows need.
void ListPanel::OnUpdate() {
    if (!scrollViewManager) return;
    const int rows = (scrollViewManager->listItems.Count() + columns.Count() - 1) / columns.Count();
    scrollRect->content->SetSize(engine::Y, scrollViewManager->panelH * float(rows));
    scrollViewManager->Fit(ElementOf(*this).Size().y);
}

// ---- Brand projects ----

void BrandProjectController::CreateBrandProject() {
    Log("Create BrandProject");
    catalogue = DataManagement::instance->patch;
    user = UserManagement::instance->userKey;
    const ScreenController& hub = *ScreenController::instance;
    SetUp({hub.brandProjectPanelL, hub.brandProjectPanelR}, logoHeight);
    for (const auto& [sku, brand] : Projects().dicJsonBrandProject)
        AddCell(*hub.brandProjectBox, sku)->Find<BrandProjectInfo>()->json = brand;
    scrollViewManager->ScrollRectCallBack();
}

void BrandProjectController::OnEnable() {
    const bool isCurrent = catalogue == DataManagement::instance->patch && user == UserManagement::instance->userKey;
    if (!catalogue || isCurrent) return;
    for (const auto& cell : scrollViewManager->listItems) cell->Destroy();
    CreateBrandProject();
}

void BrandProjectController::BackToHome() { ScreenController::instance->CallEvent("BackToHome"); }

// ---- Projects ----

void ProjectController::Fill(const JsonBrandProject& brand) {
    SetUp({panelL, panelR}, logoHeight);
    const auto& structure = Projects().jsonBrandProjectStructure.dicProjectStructure;
    for (const JsonProject& project : RecordsOf(structure, brand.brandProjectSku, Projects().dicJsonProject)) {
        ProjectInfo& cell = *AddCell(*ScreenController::instance->projectBox, project.projectSku)->Find<ProjectInfo>();
        cell.brandProjectSku = brand.brandProjectSku;
        cell.json = project;
    }
    scrollViewManager->ScrollRectCallBack();
}

void ProjectController::BackToSelectBrandProject() {
    Logout();
    ScreenController::instance->CallEvent("BackToBrandProject");
}

// ---- Houses ----

void HouseController::Fill(const std::string& brandProjectSku, const JsonProject& project) {
    SetUp({content}, houseHeight);
    const auto& structure = Projects().jsonProjectStructure.dicHouseStructure;
    const std::string key = brandProjectSku + "-" + project.projectSku;
    for (const JsonHouse& house : RecordsOf(structure, key, Projects().dicJsonHouse)) {
        HouseInfo& card = *AddCell(*ScreenController::instance->houseBox, house.houseSku)->Find<HouseInfo>();
        card.houseController = this;
        card.json = house;
        card.houseSku->SetText(house.houseSku);
        card.houseName->SetPhrase(NameOf(house));
    }
    scrollViewManager->ScrollRectCallBack();
}

void HouseController::CloseOtherPlanPanel() {
    if (planPanel) planPanel->SetActive(false);
}

void HouseController::BackToSelectProject() {
    Logout();
    ScreenController::instance->CallEvent("BackToProject");
}
