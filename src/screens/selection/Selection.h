/// What the pages on the way to a room have in common.
#pragma once
#include "core/helpers/CatalogueNames.h"
#include "core/state/DataManagement.h"
#include "engine/assets/Pack.h"

namespace engine {
class Image;
}

namespace selection {

/// Stands for a setting or a room where none is chosen.
inline constexpr const char* none = "null";
/// As a house type or a zone: no filter.
inline constexpr const char* all = "All";

/// The key of a record's pack: "project/p1/view/p1" for ("project", "P1", "view"). Empty without a SKU.
std::string PackKey(std::string_view kind, std::string_view sku, std::string_view folder);
Task<Shared<engine::Pack>> OpenPack(std::string key);
/// The first record of that class in a pack. Throws where it cannot be had.
template <class T> Task<Shared<T>> LoadRecord(std::string key) {
    const Shared<engine::Pack> pack = co_await OpenPack(key);
    Shared<T> record;
    if (pack) record = co_await pack->FirstAsync<T>();
    if (!record) throw std::runtime_error("nothing can be had from the pack " + key);
    co_return record;
}
/// Starts loading a pack's picture into the image. Of several loads the last one counts.
void LoadPicture(Ref<engine::Image> image, const std::string& key, bool hasSpinner = true);

/// Posts the analytics event of a choice, with the present selection.
void PostChoice(const std::string& event);

engine::Phrase HouseTypeName(const std::string& key);
engine::Phrase FloorName(const std::string& floor_key);

/// The two decorations of a tab, a logo or a card.
void ShowChosen(bool isChosen, Ref<GameObject> beforeClick_effect, Ref<GameObject> afterClick_effect);

}  // namespace selection
