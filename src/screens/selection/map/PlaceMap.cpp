/*
 * Backs the screens that show places on a map: it opens the view, files the details of each
 * marker's place under the marker's id, moves the camera and asks the place-details service. When
 * a shown view is ready it calls OnMapReady, and a tapped marker goes to NavigateToMap; the
 * derived screen supplies both. Camera moves from here and the user's own steering raise one
 * counter, cameraMoves, by which FindDevice tells whether its answer is still wanted.
 */
#include "screens/selection/map/PlaceMap.h"

#include "core/helpers/Browse.h"
#include "engine/input/Desktop.h"
#include "engine/net/Http.h"
#include "engine/net/Services.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"

using engine::LatLng;

namespace selection {

Task<Shared<MapSO>> LoadPlaces() {
    try {
        co_return co_await LoadRecord<MapSO>("map/mapso");
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
    // Reached only after a failure. The empty pointer means "no places", and callers have to test
    // for it.
    co_return {};
}

LatLng PositionOf(const JsonPlaceResultGeometryLocation& location) { return {location.lat, location.lng}; }

void OpenPlace(const JsonPlaceDetails& place) {
    const std::string place_location = PositionOf(place.result.geometry.location).ToString();
    // The search with the place's id comes first; the bare coordinates are only the fallback when
    // that address cannot be opened.
    if (engine::OpenAddress(engine::MapSearch(place_location, place.result.place_id))) return;
    LogError("Try Catch : the place {} could not be opened", place.result.place_id);
    Browse(engine::MapSearch(place_location));
}

}  // namespace selection

namespace Zimbrel_Zaduv {

void PlaceMap::OnCreate() {
    map->markerTapped.Add(this, [this](Ref<engine::MapMarker> marker) { NavigateToMap(marker->Id()); });
    map->steered.Add(this, [this] { ++cameraMoves; });
}

void PlaceMap::ShowMapScreen(engine::MapType type) {
    // Counted before the new view begins, so that a FindDevice still waiting on the previous one
    // gives up.
    ++cameraMoves;
    map->Show({.type = type, .camera = {startTarget, camPosZoom, camPosTilt, camPosBearing}}, [this] {
        map->SetMyLocationEnabled(true);
        map->SetMyLocationButtonEnabled(true);
        // Comes last because FindDevice, which a screen may start from here, waits until the
        // location is enabled.
        OnMapReady();
    });
}

void PlaceMap::DismissMapScreen() {
    if (map->IsShown()) map->Dismiss();
}

Ref<engine::MapMarker> PlaceMap::AddMarker(const JsonPlaceDetails& details, const std::string& icon) {
    const auto marker = map->AddMarker({.position = selection::PositionOf(details.result.geometry.location),
                                        .icon = icon,
                                        .alpha = markerAlpha,
                                        .isDraggable = true});
    // The tap handler passes on nothing but the marker's id, so this entry is the way back from a
    // tap to its place.
    dicMarker.Set(marker->Id(), details);
    return marker;
}

void PlaceMap::ClearMap() {
    if (map->IsShown()) map->Clear();
    // Emptied even without a view, since the ids mean nothing once their markers are gone.
    dicMarker.Clear();
}

void PlaceMap::OpenSearchByPlaceId() {
    if (place) selection::OpenPlace(*place);
}

// ---- The camera ----

void PlaceMap::AnimateCameraNewLatLngZoom(LatLng target, double zoom) {
    if (!map->IsShown()) return;
    ++cameraMoves;
    if (isCameraMovementAnimated) map->AnimateCamera(target, zoom);
    else map->MoveCamera(target, zoom);
}

void PlaceMap::CenterCamera(LatLng target) {
    if (!map->IsShown()) return;
    ++cameraMoves;
    map->AnimateCamera(target);
}

Task<std::optional<LatLng>> PlaceMap::FindDevice() {
    // The count is copied when the task starts. If it was 3 and the user then drags the map, it
    // becomes 4 and the result is none, so the camera is not pulled away from where the user went.
    const auto isWanted = [this, moves = cameraMoves] { return map && map->IsShown() && cameraMoves == moves; };
    co_await Until([&] { return !isWanted() || (map->IsMyLocationEnabled() && !map->IsLocating()); });
    co_return isWanted() ? map->MyLocation() : std::nullopt;
}

// ---- The place-details service ----

Task<JsonPlaceDetails> PlaceMap::RequestPlace(std::string placeId, std::optional<int> index) {
    const engine::ServiceSettings& services = engine::Services();
    engine::HttpRequest request{.longestSilence = engine::silence::ofWebApi, .refusals = engine::Refusals::All};
    // The scene's address and key each replace the connected service's on their own, so one can be
    // given without the other.
    request.url =
        fmt::format("{}/place/details/json?place_id={}&key={}",
                    googleMaps_api.empty() ? services.places : googleMaps_api, engine::http::Escape(placeId),
                    engine::http::Escape(api_key.empty() ? engine::SecretIn(services.places_key_file) : api_key));
    const std::string reply = (co_await engine::http::Send(std::move(request))).Text();
    Log("Success get placeDetails !!");
    if (index) Log("{}. {}", *index, reply);

    // The service refuses with the status 200 too, and an empty place would lie off the coast of Africa.
    const auto details = engine::Read<JsonPlaceDetails>(reply);
    if (details.status != "OK") throw std::runtime_error("the service answered " + details.status);
    Log("{}, {}", details.result.geometry.location.lat, details.result.geometry.location.lng);
    co_return details;
}

}  // namespace Zimbrel_Zaduv
