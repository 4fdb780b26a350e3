#pragma once
#include "screens/selection/map/PlaceMap.h"

namespace engine {
class InputField;
}

namespace Zimbrel_Zaduv {

/// A map for checking the map pack: a marker on each of its places, and a line that says what a tapped one holds.
/// It loads a record of its own, since its refresh files the places by their ids, where other screens look for SKUs.
class MapManagement : public PlaceMap {
public:
    Ref<engine::InputField> input_zoom;

    /// Loads the places, unless they are there, and shows the map anew.
    Task<> CreateMapInfo();
    /// At the zoom that is typed in. Where that is no number the camera stays.
    Task<> MoveToCurrentPosition();
    void GetAllPlaceDetails();
    Task<> GetPlaceDetails(std::string placeId);

    void OnStart() override { Start(CreateMapInfo()); }
    MORE_FIELDS(PlaceMap, input_zoom)
    OPERATIONS(PlaceMap, CreateMapInfo, MoveToCurrentPosition, GetAllPlaceDetails)

private:
    void OnMapReady() override;
    void NavigateToMap(const std::string& markerKey) override;
};

}  // namespace Zimbrel_Zaduv
