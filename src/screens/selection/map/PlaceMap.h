#pragma once
#include "core/records/PageAssets.h"
#include "engine/map/MapView.h"

namespace selection {

/// The record of the pack "map/mapso". None where it cannot be had, which is logged.
Task<Shared<MapSO>> LoadPlaces();
engine::LatLng PositionOf(const JsonPlaceResultGeometryLocation& location);
/// Shows it on the hosted map, in the user's browser.
void OpenPlace(const JsonPlaceDetails& place);

}  // namespace selection

namespace Zimbrel_Zaduv {

/// What both screens with a map of places have: the view, its camera, and the place-details service.
class PlaceMap : public Component {
public:
    Ref<engine::MapView> map;
    bool isCameraMovementAnimated = true;
    float camPosZoom = 9, camPosTilt = 0, camPosBearing = 0;  ///< at the start
    Ref<engine::Text> debug_text;
    /// Of the place-details service. Where the scene gives none, those of the connected services.
    std::string googleMaps_api, api_key;

    Shared<MapSO> mapSO;
    DictionaryOfStringAndJsonPlaceDetails dicMarker;  ///< by marker id
    std::optional<JsonPlaceDetails> place;            ///< the chosen one

    // Without a view these do nothing.
    void AnimateCameraNewLatLngZoom(engine::LatLng target, double zoom);
    void CenterCamera(engine::LatLng target);
    void ClearMap();
    void DismissMapScreen();

    /// Shows the chosen place in the user's browser.
    void OpenSearchByPlaceId();

    void OnCreate() override;
    MORE_FIELDS(Component, map, isCameraMovementAnimated, camPosZoom, camPosTilt, camPosBearing, debug_text,
                googleMaps_api, api_key)
    OPERATIONS(Component, ClearMap, DismissMapScreen, OpenSearchByPlaceId)

protected:
    engine::LatLng startTarget{13.75, 100.5};  ///< Bangkok, unless the builder is elsewhere
    static constexpr float markerAlpha = 0.5f;

    /// Begins a new view, and calls OnMapReady when it stands.
    void ShowMapScreen(engine::MapType type);
    Ref<engine::MapMarker> AddMarker(const JsonPlaceDetails& details, const std::string& icon);
    /// The device's place as soon as the desktop has answered. None where it is unknown, or where the view has gone or
    /// its camera was sent or pulled elsewhere meanwhile.
    Task<std::optional<engine::LatLng>> FindDevice();
    /// Throws unless the service has answered "OK". `index` labels the lines of the log.
    Task<JsonPlaceDetails> RequestPlace(std::string placeId, std::optional<int> index = {});

private:
    virtual void OnMapReady() = 0;
    virtual void NavigateToMap(const std::string& markerKey) = 0;

    int cameraMoves = 0;
};

}  // namespace Zimbrel_Zaduv
