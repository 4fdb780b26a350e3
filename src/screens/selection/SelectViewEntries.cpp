// SelectViewController: the three searches, and the entries by which other screens lead straight to a house.
#include "core/hub/ScreenController.h"
#include "core/records/Designs.h"
#include "core/state/UserManagement.h"
#include "delivery/Stored.h"
#include "products/InspirationDetailController.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/ListCells.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"
#include "screens/selection/map/MapController.h"

using engine::Lower, engine::Upper;

namespace Zimbrel_Zaduv {

// ---- Searches ----

void SelectViewController::SearchProject() {
    // The cells are built before the event goes out, because the page's view is ready only once
    // searchProjectCreated is set.
    CreateBrandProject();
    ScreenController::instance->CallEvent("SearchProject");
}

// Does its work once per list. The flag is set after the last cell, so a build that throws leaves
// it false and the next call builds again. Each search or entry that needs brand cells can
// therefore call this without a check of its own.
void SelectViewController::CreateBrandProject() {
    if (searchProjectCreated) return;
    Log("Create BrandProject");
    SetupSelectStructure();
    InstantiateBrandProject(Projects().dicJsonBrandProject);
    searchProjectCreated = true;
}

// Makes one cell for each record. It is filed under the record's own SKU, not under the
// dictionary's key, and Set lets a later record with the same SKU take the place.
void SelectViewController::InstantiateBrandProject(const DictionaryOfStringAndJsonBrandProject& dicJson) {
    const ScreenController& screens = *ScreenController::instance;
    const GameObject& prefab = *(brandProject_prefab ? brandProject_prefab : screens.brandProject_box);
    for (const auto [key, json] : dicJson) {
        const Ref<BrandProjectInfo> cell = MakeBrandCell(prefab, *screens.brandProject_content, json);
        selectViewStructure.brandProjects.Set(json.brandProjectSku, &cell->Owner());
    }
}

void SelectViewController::SearchProjectByType() {
    CreateProjectType();
    ScreenController::instance->CallEvent("SearchProjectByType");
}

void SelectViewController::CreateProjectType() {
    if (searchProjectTypeCreated) return;
    Log("Create ProjectType");
    InstantiateProjectType(*ScreenController::instance->projectType_content, *projectType_prefab,
                           Projects().jsonTypeStructure.jsonHouseTypeStructure.dicBrandProjectStructure);
    searchProjectTypeCreated = true;
}

void SelectViewController::InstantiateProjectType(GameObject& container, const GameObject& prefab,
                                                  const DictionaryOfStringAndListString& types) {
    // The row's object is named in upper case, while the cell and the map keep the key exactly as
    // the dictionary spells it. Look a row up by that spelling.
    for (const auto [key, brandProjects] : types) {
        const Ref<GameObject> row = selectViewStructure.projectTypes.Set(key, prefab.Copy(container));
        row->name = Upper(key);
        ProjectTypeInfo& cell = *row->Find<ProjectTypeInfo>();
        cell.key = key;
        cell.brandProjects_key = brandProjects;
        cell.selectViewController = this;
        cell.SetName();
        // The row is switched on last, when its key, brands and name are in place.
        row->SetActive(true);
    }
}

// The map's page opens the map when it is shown, so in these two the event comes after all that decides what it lists.

void SelectViewController::SearchProjectByLocation() {
    // Unlike SeeProjectByLocation, this makes sure that the brand list exists, shows the drop-down
    // panel and selects all locations before the page opens.
    CreateBrandProject();
    mapController->dropdown_panel->SetActive(true);
    OpenProjectLocation();
    ScreenController::instance->CallEvent("SearchProjectByLocation");
    mapController->OpenMap();
}

// Builds and selects nothing, so the map opens on what is already listed; only the drop-down panel
// is hidden.
void SelectViewController::SeeProjectByLocation() {
    mapController->dropdown_panel->SetActive(false);
    ScreenController::instance->CallEvent("SearchProjectByLocation");
    mapController->OpenMap();
}

void SelectViewController::OpenProjectLocation() {
    Log("Open ProjectLocation");
    mapController->SelectAllLocation();
}

// ---- Entries ----

SelectViewController::Way SelectViewController::WayTo(const JsonCardInfo& card) {
    // Upper case, because the catalogue's keys are. The fields that are not given keep the
    // defaults of Way: setting and room "null", mode "L", floor "floor1".
    const AppDataKey& keys = card.data_key;
    return {Upper(keys.brandproject_key), Upper(keys.project_key), Upper(keys.house_key)};
}

// Runs the choice at once and sends the event only if it came through. An exception derived from
// std::exception is logged with the event and SKU, the user gets the text, and the return skips
// the event, so no page changes.
void SelectViewController::Lead(const std::string& event, const std::string& sku, const std::string& gone,
                                const std::function<void()>& choose) {
    try {
        choose();
    } catch (const std::exception& error) {
        LogError("{} {} : {}", event, sku, error.what());
        return setback(gone);
    }
    ScreenController::instance->CallEvent(event);
}

void SelectViewController::Enter(const Way& way, const std::string& event) {
    // Written on every entry, also with false, so that an earlier continued design does not leave
    // its mark on the next house.
    UserManagement::instance->checkPlan = way.continues;
    // The order is fixed: a project is looked up within the present brand project, and the house
    // comes after both. The lambda may hold `way` by reference because Lead calls it before
    // returning.
    Lead(event, way.house, "selection.house-gone", [&] {
        CreateBrandProject();
        SelectBrandProject(way.brandProject);
        SelectProject(way.project);
        SelectHouse(way.house, way.setting, way.mode, way.floor, way.room);
    });
}

void SelectViewController::OnCreate() {
    // An inspiration reaches SelectHouseByInspiration through this event, and a change of user
    // drops the lists that were built for the last one.
    InspirationDetailController::designBegins.Add(
        this, [this](const JsonInspiration& json) { SelectHouseByInspiration(json); });
    UserManagement::userChanged.Add(this, [this] { ForgetLists(); });
}

/// To the room that its pictures show, in the first setting that has its style.
SelectViewController::Way SelectViewController::WayTo(const JsonInspiration& inspiration) {
    const JsonRoom& shown = inspiration.masterRoom;
    // These SKUs are taken as they stand, without the change of case that a card's keys get.
    Way way{shown.masterBrandProject.brandProjectSku, shown.masterProject.projectSku, shown.masterHouse.houseSku};
    // A room's key is the house's SKU, a dash and the room. For house "H1", the key "H1-R2" passes
    // the test and substr(3) gives "R2"; the dash keeps "H10-R2" out. If several match, the last
    // one counts; if none does, room and floor keep their defaults.
    for (const auto& [key, room] : Projects().dicJsonRoom)
        if (room.roomId == shown.roomId && key.starts_with(way.house + "-")) {
            way.room = key.substr(way.house.size() + 1);
            way.floor = room.roomFloor;
        }
    // Must follow the search for the room, since the styles are looked up by way.room. Only the
    // first of the shown styles is compared, and the first setting that has it wins. Without a
    // match the setting stays "null".
    for (const JsonHouseSetting& setting : shown.masterHouse.houseSettings) {
        const JsonRoomStyle* style = setting.dicRoomStyle.Find(way.room);
        if (!style || shown.roomStyles.empty() || style->roomStyleSku != shown.roomStyles[0].roomStyleSku) continue;
        way.setting = Lower(setting.name);
        break;
    }
    return way;
}

void SelectViewController::SelectHouseByInspiration(const JsonInspiration& json) {
    Enter(WayTo(json), "SelectHouseByInspiration");
}

void SelectViewController::SelectHouseByContinue(const JsonCardInfo& json) {
    // The card gives brand project, project and house; the four defaults are then replaced by the
    // stored design's values. Setting and room go to lower case, mode and floor stay as stored.
    Way way = WayTo(json);
    way.setting = Lower(json.data_key.houseSetting_key);
    way.mode = json.data_key.house_mode_key;
    way.floor = json.data_key.house_floor_key;
    way.room = Lower(json.data_key.room_key);
    way.continues = true;
    Enter(way, "SelectHouseByContinue");
}

void SelectViewController::SelectHouseByRecommend(const JsonCardInfo& json) {
    Enter(WayTo(json), "SelectHouseByRecommend");
}

void SelectViewController::SelectHouseByTrending(const JsonCardInfo& json) {
    Enter(WayTo(json), "SelectHouseByTrending");
}

void SelectViewController::SelectProjectByZimbrel() {
    // Goes to Lead directly, not through Enter: there is no house to choose, and checkPlan is left
    // as it was. The brand's key also serves as the SKU in the log.
    Lead("SelectProjectByZimbrel", ownBrandProject, "selection.project-gone", [this] {
        CreateBrandProject();
        SelectBrandProject(ownBrandProject);
    });
}

}  // namespace Zimbrel_Zaduv
