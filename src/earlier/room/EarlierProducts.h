/// The catalogue and its pictures, as the earlier screens show them.
#pragma once
#include "core/records/Catalogue.h"
#include "engine/ui/Phrase.h"

namespace engine {
class Image;
}

namespace earlier_products {

const JsonControlProduct& Products();

/// Of a category or a style. The English one is in capitals.
engine::Phrase NameOf(const std::string& key);
/// "Living Room/Sofa" gives "livingroom-sofa".
std::string GetNameAsset(const std::string& name);
std::string IconKey(const std::string& category);
/// Each image is off until its picture is there.
void ShowPicture(Ref<engine::Image> image, const JsonProduct& product);
void ShowIcon(Ref<engine::Image> image, const std::string& category);

/// Empty where it has none of its own.
engine::Phrase PriceOf(const JsonProduct& product);

/// "1.2" for 1200.
std::string Metres(float millimetres);

}  // namespace earlier_products
