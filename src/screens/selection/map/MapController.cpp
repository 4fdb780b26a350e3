#include "screens/selection/map/MapController.h"

#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "engine/scenes/Layout.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"
#include "screens/selection/map/MapInfo.h"
#include "ui/widgets/DropdownMenuController.h"

using selection::PositionOf;

namespace Zimbrel_Zaduv {
namespace {

const engine::Known<MapController> known;

constexpr const char* plainIcon = "KX-location-marker.png";
constexpr const char* chosenIcon = "KX-location-marker-select.png";
constexpr double zoomOnProject = 13, zoomOnDevice = 8.78;

DictionaryOfStringAndString ZoneNames() {
    DictionaryOfStringAndString names{{selection::all, engine::Say("selection.all-zones")}};
    for (const auto [key, zone] : Projects().dicJsonZone) names.Set(key, NameOf(zone).InLanguage());
    return names;
}

/// Where the map opens: at `usual`, unless the builder has no zone there.
engine::LatLng StartNear(const engine::LatLng& usual) {
    constexpr double inSight = 0.4;  // degrees
    const auto isThere = [&](const JsonZone& zone) {
        const engine::LatLng at = PositionOf(zone.location_phone);
        return std::abs(at.lat - usual.lat) < inSight && std::abs(at.lng - usual.lng) < inSight;
    };
    const List<JsonZone> zones = Projects().dicJsonZone.Values();
    return zones.empty() || std::ranges::any_of(zones, isThere) ? usual : PositionOf(zones[0].location_phone);
}

/// The shared menu keeps the texts that it was built with, so each language has its own.
std::string MenuKey() { return engine::CurrentLanguage() == engine::Language::Thai ? "map-all-th" : "map-all"; }

List<std::string> AllProjects() {
    List<std::string> skus;
    for (const auto [brand, projects] : Projects().jsonBrandProjectStructure.dicProjectStructure)
        skus.insert(skus.end(), projects.list.begin(), projects.list.end());
    return skus;
}

}  // namespace

/// With a new sign-in may come a new catalogue, and its places.
void MapController::OnCreate() {
    PlaceMap::OnCreate();
    UserManagement::userChanged.Add(this, [this] {
        mapSO = nullptr;
        current_mapSku.clear();
        lastZone = selection::all;
    });
}

// ---- Opening and closing ----

Task<> MapController::SetUp() {
    if (mapSO || isLoadingPlaces) co_return;
    isLoadingPlaces = true;
    mapSO = co_await selection::LoadPlaces();
    isLoadingPlaces = false;
    if (!mapSO || !isMapShowing) co_return;
    if (const JsonPlaceDetails* details = PlaceOf(current_mapSku)) place = *details;  // it was chosen meanwhile
    CreateMarker();
    mapGridAdapter->Data.Recount();  // each card says whether it has a place
}

void MapController::OpenMap() {
    if (isMapShowing) return;
    Start(SetUp());
    startTarget = StartNear(startTarget);
    ShowMapScreen(engine::MapType::Normal);
    isMapShowing = true;
    map_panel->SetActive(true);
    if (dropdown_panel->IsActive() && current_ZoneKey.empty()) ChooseZone(lastZone);
    else CreateMapOSA();
}

void MapController::OnMapReady() {
    Log("Set up map");
    OnSetCustomStyle();
    CreateMarker();
    if (current_ZoneKey.empty() || current_ZoneKey == selection::all) Start(MoveToCurrentPosition());
}

void MapController::CloseMap() {
    if (!isMapShowing) return;
    ClearMap();
    DismissMapScreen();
    map_panel->SetActive(false);
    isMapShowing = false;
    SelectMapInfo(nullptr);
}

Task<> MapController::MoveToCurrentPosition() {
    const std::optional<engine::LatLng> device = co_await FindDevice();
    if (!device) co_return;
    debug_text->SetText(device->ToString());
    AnimateCameraNewLatLngZoom(*device, zoomOnDevice);
}

// ---- The listed projects ----

void MapController::InstantiateMapInfo(const List<std::string>& listSku) {
    listed.clear();
    std::unordered_set<std::string> taken;
    for (const std::string& sku : listSku)
        if (Projects().dicJsonProject.ContainsKey(sku) && taken.insert(sku).second) listed.push_back(sku);
}

void MapController::CreateMapOSA() {
    Log("Create Map");
    mapGridAdapter->mapController = this;
    mapGridAdapter->listProjectSku = listed;
    mapGridAdapter->CreateMap();
}

const JsonPlaceDetails* MapController::PlaceOf(const std::string& project_sku) const {
    return mapSO ? mapSO->dicJsonPlaceDetails.Find(project_sku) : nullptr;
}

void MapController::CreateMarker() {
    Log("Create Marker");
    ClearMap();
    dic_marker.Clear();
    dicMarkey_project.Clear();
    dicMarker_index.Clear();
    if (!map->IsShown()) return;

    Log("Add Marker");
    const List<std::string>& skus = mapGridAdapter->listProjectSku;  // the hub may have listed others meanwhile
    for (int index = 0; index < skus.Count(); ++index) {
        const std::string& sku = skus[index];
        const JsonPlaceDetails* details = PlaceOf(sku);
        if (!details) {
            Log("Map SO not contain key : {}", sku);
            continue;
        }
        Log("{} : {}", sku, details->result.place_id);
        const std::string id = dic_marker.Add(sku, AddMarker(*details, plainIcon))->Id();
        Log("Create Marker ID : {}", id);
        dicMarkey_project.Add(id, sku);
        dicMarker_index.Add(id, index);
    }
    if (dic_marker.ContainsKey(current_mapSku)) SelectMarker(current_mapSku);
}

// ---- Choosing a project ----

void MapController::NavigateToMap(const std::string& markerKey) {
    const std::string line = "Click Markey : " + markerKey;
    Log("{}", line);
    debug_text->SetText(line);
    const int index = dicMarker_index[markerKey];
    const engine::CellHolder* inSight = mapGridAdapter->HolderOf(index);
    Choose(dicMarkey_project[markerKey], inSight ? inSight->root->Find<MapInfo>() : nullptr);
    MoveToMapInfoPosition(index);
}

void MapController::ClickMapInfo(Ref<MapInfo> card, const std::string& project_sku) {
    Choose(project_sku, card);
    MoveToMapInfoPosition(mapGridAdapter->IndexOf(card->Owner()));
}

void MapController::Choose(const std::string& project_sku, Ref<MapInfo> card) {
    const JsonPlaceDetails* details = PlaceOf(project_sku);
    place = details ? std::optional(*details) : std::nullopt;
    if (place) AnimateCameraNewLatLngZoom(PositionOf(place->result.geometry.location), zoomOnProject);
    SelectMarker(project_sku);
    SelectMapInfo(card);
}

void MapController::ActiveMarker(Ref<engine::MapMarker> marker, bool isActive) {
    if (!marker) return;
    marker->SetIcon(isActive ? chosenIcon : plainIcon);
    marker->On().SetAlpha(isActive ? 1 : markerAlpha);
}

void MapController::SelectMarker(const std::string& project_sku) {
    Log("Set Current Marker : {}", project_sku);
    ActiveMarker(marker_current, false);
    current_mapSku = project_sku;
    const auto* marker = dic_marker.Find(project_sku);
    marker_current = marker ? *marker : nullptr;
    ActiveMarker(marker_current, true);
}

void MapController::SelectMapInfo(Ref<MapInfo> card) {
    if (current_mapInfo) current_mapInfo->InactiveLogo();
    current_mapInfo = card;
    if (card) card->ActiveLogo();
}

void MapController::SetCurrentSelect(Ref<MapInfo> card) {
    Log("Set Current Select : {}", card->jsonProject.projectSku);
    if (card->jsonProject.projectSku == current_mapSku) SelectMapInfo(card);
    else card->InactiveLogo();
}

void MapController::MoveToMapInfoPosition(int index) {
    Log("Move To Project Index : {}", index);
    if (index < 0 || index >= mapGridAdapter->Count()) return;
    mapGridAdapter->Stop();  // or it would glide on to the card that was chosen before
    mapGridAdapter->RequestSmoothScrollTo(index);
}

// ---- Zones ----

void MapController::SelectAllLocation() { ChooseZone(selection::all); }

/// Through the shared menu, which other screens may have used meanwhile.
void MapController::ChooseZone(const std::string& key) {
    DropdownMenuController::instance->SetupMenu(this, ZoneNames(), MenuKey());
    DropdownMenuController::instance->SelectDropdown(key);
}

void MapController::SelectDropdown(const std::string& key) {
    Log("Select : {}", key);
    if (key == current_ZoneKey) return;
    if (key == selection::all) {
        dropdown_text->SetPhrase(HelpTool::AddFontWeight(engine::PhraseOf("selection.all-zones"), "500"));
        InstantiateMapInfo(AllProjects());
        AnimateCameraNewLatLngZoom(startTarget, camPosZoom);
        Start(MoveToCurrentPosition());
    } else {
        const JsonZone& zone = Projects().dicJsonZone[key];
        const auto* projects = Projects().jsonZoneStructure.dicProjectStructure.Find(key);
        const bool isTablet = engine::IsTablet(engine::CurrentLayout());
        dropdown_text->SetPhrase(HelpTool::AddFontWeight(NameOf(zone), "500"));
        InstantiateMapInfo(projects ? projects->list : List<std::string>{});
        AnimateCameraNewLatLngZoom(PositionOf(isTablet ? zone.location_tablet : zone.location_phone),
                                   isTablet ? zone.zoneZoom_tablet : zone.zoneZoom_phone);
    }
    CreateMapOSA();
    CreateMarker();
    lastZone = current_ZoneKey = key;
}

void MapController::ResetDropdown() {
    current_ZoneKey.clear();
    dropdown_text->SetPhrase(HelpTool::AddFontWeight(engine::PhraseOf("selection.location"), "500"));
    DropdownMenuController::instance->ResetCurrentSelect();
}

Vector3 MapController::GetDropdownPosition() { return dropdown_anchor->Position(); }

void MapController::OpenDropdown() {
    DropdownMenuController::instance->OpenMenu(this, ZoneNames(), MenuKey());
    dropdown_arrow->SetLocalEulerAngles({0, 0, -180});
}

void MapController::CloseDropdown() { dropdown_arrow->SetLocalEulerAngles({}); }

}  // namespace Zimbrel_Zaduv
