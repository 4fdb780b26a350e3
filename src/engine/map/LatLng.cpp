#include "engine/map/LatLng.h"

#include "engine/net/Http.h"
#include "engine/net/Services.h"

namespace engine {

std::optional<LatLng> LatLng::Parse(std::string_view text) {
    const List<std::string> parts = Split(text, ",");
    if (parts.size() != 2) return {};
    const auto lat = ParseNumber(parts[0]), lng = ParseNumber(parts[1]);
    if (lat && lng && std::abs(*lat) <= 90 && std::abs(*lng) <= 180) return LatLng{*lat, *lng};
    return {};
}

std::string LatLng::ToString() const { return fmt::format("{},{}", lat, lng); }

std::string MapSearch(const std::string& query, const std::string& placeId) {
    std::string address = Services().map_search + "?api=1&query=" + http::Escape(query);
    if (!placeId.empty()) address += "&query_place_id=" + http::Escape(placeId);
    return address;
}

}  // namespace engine
