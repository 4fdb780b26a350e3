#pragma once
#include "screens/selection/map/PlaceMap.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class InputField;
}
namespace com::kx::zimbrel::Map::Grids {
class MapGridAdapter;
}

namespace Zimbrel_Zaduv {

class MapInfo;
class SelectViewController;

/// The map of projects: a marker for each that has a place, a card for each, and a drop-down of the zones.
class MapController : public PlaceMap, public IDropable {
public:
    Ref<SelectViewController> selectViewController;
    Ref<GameObject> map_panel;  ///< shown while it is open
    std::string map_style;      ///< JSON
    Ref<com::kx::zimbrel::Map::Grids::MapGridAdapter> mapGridAdapter;
    Ref<GameObject> dropdown_panel, dropdown_arrow;
    Ref<GameObject> dropdown_anchor;  ///< the shared menu hangs there
    Ref<engine::Text> dropdown_text;

    bool isMapShowing = false;
    /// The SKUs of the listed projects. Markers and cards follow when the map is opened or a zone is chosen.
    List<std::string> listed;
    Dictionary<std::string, Ref<engine::MapMarker>> dic_marker;  ///< by project
    DictionaryOfStringAndString dicMarkey_project;               ///< by marker id
    DictionaryOfStringAndInt dicMarker_index;                    ///< the card of each marker
    std::string current_mapSku;                                  ///< the chosen project; it outlasts the view
    std::string current_ZoneKey;                                 ///< empty where none is chosen

    /// Loads the places, at each opening until they are there. Without them the cards still lead on.
    Task<> SetUp();
    void OpenMap();
    void CloseMap();
    void InstantiateMapInfo(const List<std::string>& listSku);
    const JsonPlaceDetails* PlaceOf(const std::string& project_sku) const;

    void ClickMapInfo(Ref<MapInfo> card, const std::string& project_sku);
    /// Gives a card that has just been bound its look.
    void SetCurrentSelect(Ref<MapInfo> card);
    Task<> MoveToCurrentPosition();

    // ---- Zones ----

    void SelectAllLocation();
    void ResetDropdown();
    void SelectDropdown(const std::string& key) override;
    Vector3 GetDropdownPosition() override;
    void OpenDropdown() override;
    void CloseDropdown() override;

    // ---- For developers (MapControllerTools.cpp) ----

    Ref<engine::InputField> marker_input;
    Ref<engine::Text> debugDevice_text;
    Shared<MapSO> mapSO_temp;  ///< the places as they were before the refresh

    /// Asks the service for the places of all projects at once. One that it does not give keeps its old entry.
    void GetAllPlaceDetails();
    void OnSetCustomStyle();
    void OnResetToDefaultStyle();
    void OnLogMapProperties();
    /// Scrolls to the card whose number is typed in.
    void EditorNavigateToMap();

    void OnCreate() override;
    MORE_FIELDS(PlaceMap, selectViewController, map_panel, map_style, mapGridAdapter, dropdown_panel, dropdown_arrow,
                dropdown_anchor, dropdown_text, marker_input, debugDevice_text)
    OPERATIONS(PlaceMap, OpenMap, CloseMap, MoveToCurrentPosition, ResetDropdown, OpenDropdown, GetAllPlaceDetails,
               OnSetCustomStyle, OnResetToDefaultStyle, OnLogMapProperties, EditorNavigateToMap)

private:
    void OnMapReady() override;
    void CreateMapOSA();
    void CreateMarker();
    void NavigateToMap(const std::string& markerKey) override;
    void Choose(const std::string& project_sku, Ref<MapInfo> card);
    void SelectMarker(const std::string& project_sku);
    static void ActiveMarker(Ref<engine::MapMarker> marker, bool isActive);
    void SelectMapInfo(Ref<MapInfo> card);
    void MoveToMapInfoPosition(int index);
    void ChooseZone(const std::string& key);

    void CopyMapSO();
    Task<> GetPlaceDetails(std::string project_key, std::string placeId, int index);

    Ref<engine::MapMarker> marker_current;
    Ref<MapInfo> current_mapInfo;
    std::string lastZone = "All";  ///< for the user who comes back from a project
    bool isLoadingPlaces = false;
    int requestsOut = 0;
};

}  // namespace Zimbrel_Zaduv
