/// What the screens read out of a render order. It comes from the database, so nothing in it is taken on trust.
#pragma once
#include "core/records/Orders.h"
#include "engine/ui/Phrase.h"

namespace render_result {

enum class State {
    Pending,
    Finished,  ///< it has pictures
    Failed     ///< its status is a failure's text, or it has ended without pictures
};
State StateOf(const JsonRender& order);

/// The object keys of one kind of file, without those that must not become paths.
List<std::string> KeysOf(const JsonRender& order, std::string_view kind);
/// Where that file lies on the device, once it has been fetched.
std::string PathOf(const std::string& key);
/// Empty where the order has no panorama.
std::string Link360(const JsonRender& order);

// Safe for rich text. A key that the catalogue no longer has stands for its name.
engine::Phrase BrandOf(const JsonRender& order);
engine::Phrase PlaceOf(const JsonRender& order);  ///< "project-house-room"
engine::Phrase CompletedAt(const JsonRender& order);

/// Under which its picture goes into the gallery; they count from 1.
std::string PictureName(const JsonRender& order, int number);

/// Fetches the marked pictures, or else the small ones, and opens the share sheet with those that have come.
Task<> SharePictures(JsonTaskRender order);

}  // namespace render_result
