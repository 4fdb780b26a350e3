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

/// Has the user's browser search the hosted map for `query`, and show the place of that id where one is given. False
/// where there is no program for it.
bool OpenMapSearch(const std::string& query, const std::string& placeId = "");

}  // namespace engine
