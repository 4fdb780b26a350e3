/*
 * Puts a marker on each place of the map record and moves the camera to the device. CreateMapInfo
 * loads the record and opens the map, and OnMapReady then adds the markers and starts the move.
 * GetAllPlaceDetails builds a new record from the service's answers, which the markers reflect
 * only when the map is next shown.
 */
#include "screens/selection/tools/MapManagement.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"

namespace Zimbrel_Zaduv {

static const engine::Known<MapManagement> known;

Task<> MapManagement::CreateMapInfo() {
    if (!mapSO) mapSO = co_await selection::LoadPlaces();
    input_zoom->SetValue(fmt::format("{}", camPosZoom));
    ShowMapScreen(engine::MapType::Terrain);
}

void MapManagement::OnMapReady() {
    ClearMap();
    if (mapSO)
        for (const auto [key, details] : mapSO->dicJsonPlaceDetails) {
            const engine::LatLng at = AddMarker(details, "map-marker-icon.png")->Position();
            Log("Add Marker : {}, ({})", details.result.place_id, at.ToString());
        }
    debug_text->SetText("Done Add Marker");
    Start(MoveToCurrentPosition());
}

void MapManagement::NavigateToMap(const std::string& markerKey) {
    place = dicMarker[markerKey];
    debug_text->SetText(fmt::format("{} => {}", markerKey, place->result.place_id));
}

Task<> MapManagement::MoveToCurrentPosition() {
    const std::optional<engine::LatLng> device = co_await FindDevice();
    // Read after the wait, so a zoom typed in meanwhile counts.
    const std::optional<double> zoom = engine::ParseNumber(input_zoom->Value());
    if (!device || !zoom) co_return;
    camPosZoom = float(*zoom);
    AnimateCameraNewLatLngZoom(*device, *zoom);
}

void MapManagement::GetAllPlaceDetails() {
    mapSO = MakeShared<MapSO>();
    for (const auto [sku, project] : Projects().dicJsonProject) Start(GetPlaceDetails(project.projectPlaceID));
    mapSO->updateDate = HelpTool::NowAsStored();
}

Task<> MapManagement::GetPlaceDetails(std::string placeId) {
    // Holds on to the record of its own refresh, so a late answer cannot land in that of a newer
    // one.
    const Shared<MapSO> record = mapSO;
    const JsonPlaceDetails details = co_await RequestPlace(placeId);
    // Filed under the id in the answer, which may differ from the one asked for. When two projects
    // lead to the same id, the first answer stays.
    const std::string& id = details.result.place_id;
    if (record->dicJsonPlaceDetails.ContainsKey(id)) Log("{} -> {}", placeId, id);
    else record->dicJsonPlaceDetails.Add(id, details);
}

}  // namespace Zimbrel_Zaduv
