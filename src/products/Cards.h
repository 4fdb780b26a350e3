/// What the cards and lists of products, houses and inspirations all need.
#pragma once
#include "core/helpers/CatalogueNames.h"
#include "core/state/DataManagement.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace products {

/// Binds the image to a picture out of the packs.
void ShowPicture(Ref<engine::Image> image, const std::string& asset_key);
/// Shows a name letter by letter, in the weight "400", "500" or "600".
void ShowName(Ref<engine::Text> text, const engine::Phrase& name, std::string_view weight);
void ShowName(Ref<engine::Text> text, std::string_view name, std::string_view weight);
/// Makes this house the selection, by its keys and its English names.
void SelectHouse(const JsonBrandProject& brandProject, const JsonProject& project, const JsonHouse& house);

/// Those of the keys that the store holds; the others are logged. Long lists keep keys, since records are large.
template <class Record>
List<std::string> KeysIn(const Dictionary<std::string, Record>& store, const List<std::string>& keys) {
    List<std::string> held;
    for (const std::string& key : keys) {
        if (store.ContainsKey(key)) held.push_back(key);
        else LogError("Left out of a list : {}", key);
    }
    return held;
}

}  // namespace products
