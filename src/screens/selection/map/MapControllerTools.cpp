// MapController: what its hidden panel offers developers.
#include "core/helpers/HelpTool.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"
#include "screens/selection/map/MapController.h"

namespace Zimbrel_Zaduv {

// ---- Refreshing the places ----

void MapController::GetAllPlaceDetails() {
    if (requestsOut > 0) return;  // the copy would lack the entries that are still on their way
    if (!mapSO) mapSO = MakeShared<MapSO>();
    CopyMapSO();
    mapSO->dicJsonPlaceDetails.Clear();
    int index = 0;
    for (const auto [sku, project] : Projects().dicJsonProject)
        Start(GetPlaceDetails(project.projectSku, project.projectPlaceID, ++index));
    mapSO->updateDate = HelpTool::NowAsStored();
}

void MapController::CopyMapSO() {
    mapSO_temp = MakeShared<MapSO>();
    mapSO_temp->dicJsonPlaceDetails = mapSO->dicJsonPlaceDetails;
}

Task<> MapController::GetPlaceDetails(std::string project_key, std::string placeId, int index) {
    ++requestsOut;
    const Finally end{[this] { --requestsOut; }};
    try {
        const JsonPlaceDetails details = co_await RequestPlace(placeId, index);
        const std::string line = fmt::format("{}. {} -> {}", index, placeId, details.result.place_id);
        if (details.result.place_id == placeId) Log("{}", line);
        else LogError("{}", line);
        mapSO->dicJsonPlaceDetails.Set(project_key, details);
    } catch (const std::exception& error) {
        LogError("{}. TryCatch Exception : {}", index, error.what());
        const JsonPlaceDetails* old = mapSO_temp->dicJsonPlaceDetails.Find(project_key);
        if (!old) co_return;
        LogError("{} will use old data.", index);
        mapSO->dicJsonPlaceDetails.Set(project_key, *old);
    }
}

// ---- The view ----

void MapController::OnSetCustomStyle() {
    if (!map->IsShown()) return;
    const bool isTaken = map->SetStyle(map_style);
    const std::string line = isTaken ? "Successfully updated style of the map" : "Setting new map style failed.";
    if (isTaken) Log("{}", line);
    else LogError("{}", line);
    debug_text->SetText(line);
}

void MapController::OnResetToDefaultStyle() {
    if (map->IsShown()) map->ResetStyle();
}

void MapController::OnLogMapProperties() {
    if (!map->IsShown()) return;
    const std::string line =
        fmt::format("Current map : {}, Zoom : {}", map->Camera().target.ToString(), map->Camera().zoom);
    Log("{}", line);
    debugDevice_text->SetText(line);
}

void MapController::EditorNavigateToMap() {
    const std::optional<int> index = engine::ParseInt(marker_input->Value());
    if (!index) return;
    debug_text->SetText(fmt::format("Click Markey : m{}", *index));
    MoveToMapInfoPosition(*index);
}

}  // namespace Zimbrel_Zaduv
