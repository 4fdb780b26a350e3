#include "screens/selection/map/MapInfo.h"

#include "core/state/DataManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"
#include "screens/selection/map/MapController.h"

using com::kx::zimbrel::Map::Grids::MapGridAdapter;
using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::MapInfo, Zimbrel_Zaduv::Projects;

static const engine::Known<MapInfo> knownCard;
static const engine::Known<MapGridAdapter> knownStrip;

MapInfo::Picture MapInfo::OwnPicture() const { return {image, engine::Lower(jsonProject.projectSku), GetAssetKey()}; }

std::string MapInfo::GetAssetKey() const { return selection::PackKey("project", jsonProject.projectSku, "view"); }

void MapInfo::SetName() {
    brandProject_text->SetPhrase(NameOf(jsonBrandProject));
    project_text->SetPhrase(NameOf(jsonProject));
}

void MapInfo::ShowLook(bool isChosen) {
    const bool hasPlace = mapController->PlaceOf(jsonProject.projectSku);
    selection::ShowChosen(isChosen, beforeClick_effect, afterClick_effect);
    text_panel->SetActive(isChosen);
    navigate_icon->SetActive(isChosen && hasPlace);
    noPlace_panel->SetActive(!hasPlace);
}

/// Without the zones, the map has the projects of the brand that is open, perhaps those of one house type.
void MapInfo::OpenBrandProject() const {
    if (mapController->dropdown_panel->IsActive())
        mapController->selectViewController->SelectBrandProject(jsonBrandProject.brandProjectSku);
}

void MapInfo::ClickMapInfo() {
    mapController->ClickMapInfo(this, jsonProject.projectSku);
    OpenBrandProject();
}

void MapInfo::ClickSeeMore() {
    SelectViewController& hub = *mapController->selectViewController;
    hub.Lead("SelectProject", jsonProject.projectSku, "selection.project-gone", [&] {
        OpenBrandProject();
        hub.SelectProject(jsonProject.projectSku);
        mapController->CloseMap();
    });
}

void MapInfo::ClickMapNavigate() { mapController->OpenSearchByPlaceId(); }

List<JsonProject> MapGridAdapter::FetchItems() { return LookUp(listProjectSku, Projects().dicJsonProject); }

void MapGridAdapter::BindCell(MapInfo& cell, JsonProject& project, int) {
    cell.mapController = mapController;
    cell.jsonProject = project;
    cell.jsonBrandProject = Projects().dicJsonBrandProject[project.dicBrandProject.Keys().front()];
    DataManagement::instance->SetImage(cell.image, cell.GetAssetKey());
    cell.SetName();
    mapController->SetCurrentSelect(&cell);
}
