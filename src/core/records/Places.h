/// The answer of the place-details web service. The maps use `result.place_id` and `result.geometry.location`.
#pragma once
#include "core/records/SerializableDictionary.h"

/// In degrees.
struct JsonPlaceResultGeometryLocation {
    // Doubles, because a float near longitude 100 moves in steps of about 0.0000076 degrees,
    // almost a metre on the ground. An unfilled location reads 0, 0, which is also a real point at
    // sea.
    double lat = 0, lng = 0;
    FIELDS(lat, lng)
};

struct JsonPlaceResultGeometryViewport {
    // Opposite corners of a box; one that crosses the 180th meridian has a larger lng in southwest
    // than in northeast.
    JsonPlaceResultGeometryLocation northeast, southwest;
    FIELDS(northeast, southwest)
};

struct JsonPlaceResultGeometry {
    JsonPlaceResultGeometryLocation location;
    JsonPlaceResultGeometryViewport viewport;
    FIELDS(location, viewport)
};

struct JsonPlaceResultAddressComponents {
    std::string long_name, short_name;
    // Tells what the part is, such as "country"; look parts up by this, since their number and
    // order vary by place.
    List<std::string> types;
    FIELDS(long_name, short_name, types)
};

struct JsonPlaceResultReviews {
    std::string author_name, author_url, language, profile_photo_url;
    float rating = 0;
    std::string relative_time_description, text;
    float time = 0;
    FIELDS(author_name, author_url, language, profile_photo_url, rating, relative_time_description, text, time)
};

struct JsonPlaceResults {
    List<JsonPlaceResultAddressComponents> address_components;
    std::string adr_address, formatted_address, formatted_phone_number;
    JsonPlaceResultGeometry geometry;
    std::string icon, id, international_phone_number, name, place_id;
    // Real ratings start at 1, so 0 means that there is none.
    float rating = 0;
    std::string reference;
    List<JsonPlaceResultReviews> reviews;
    List<std::string> types;
    std::string url;
    // In minutes from UTC: 420 for Thailand.
    float utc_offset = 0;
    std::string vicinity, website;
    FIELDS(address_components, adr_address, formatted_address, formatted_phone_number, geometry, icon, id,
           international_phone_number, name, place_id, rating, reference, reviews, types, url, utc_offset, vicinity,
           website)
};

struct JsonPlaceHtmlAttributions {
    void ListFields(auto&) const {}
};

struct JsonPlaceDetails {
    List<JsonPlaceHtmlAttributions> html_attributions;
    JsonPlaceResults result;
    // "OK" when the lookup worked; check it before using result, which otherwise may hold only
    // defaults.
    std::string status;
    FIELDS(html_attributions, result, status)
};
using DictionaryOfStringAndJsonPlaceDetails = SerializableDictionary<std::string, JsonPlaceDetails>;
