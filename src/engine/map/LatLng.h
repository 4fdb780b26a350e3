#pragma once
#include <optional>
#include <string>

namespace engine {

/// A place on the earth, in degrees.
struct LatLng {
    double lat = 0, lng = 0;

    /// Of "13.75,100.5". None for any other text, and for a place that is not on the earth.
    static std::optional<LatLng> Parse(std::string_view text);
    std::string ToString() const;  ///< as Parse takes it
    bool operator==(const LatLng&) const = default;
};

/// The page on which the hosted map searches for `query`, and shows the place of that id where one is given.
std::string MapSearch(const std::string& query, const std::string& placeId = "");

}  // namespace engine
