/*
 * Gives the earlier screens names, prices, sizes and pictures from the catalogue. For a picture, a
 * product's code or a category's name is turned into a pack key, and Show hands the image to the
 * asset loader with that key and its path.
 */
#include "earlier/room/EarlierProducts.h"

#include "core/helpers/Baht.h"
#include "core/helpers/CatalogueNames.h"
#include "earlier/core/DataManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "engine/ui/Image.h"

namespace earlier_products {

static void Show(Ref<engine::Image> image, const std::string& key) {
    // An image that is used again would otherwise keep its former picture during the load.
    image->SetEnabled(false);
    ::AssetManagement::instance->LoadAssetImage(image, ::AssetManagement::instance->PathOf(key), key);
}

const JsonControlProduct& Products() { return ::DataManagement::instance->Products(); }

engine::Phrase NameOf(const std::string& key) {
    engine::Phrase name = GroupName(Products(), key);
    name.en = engine::Upper(name.en);
    return name;
}

std::string GetNameAsset(const std::string& name) {
    // "Living Room/Sofa" becomes "LivingRoom/Sofa", then "livingroom/sofa", then
    // "livingroom-sofa".
    return engine::Replace(engine::Lower(engine::Replace(name, " ", "")), "/", "-");
}

std::string IconKey(const std::string& category) { return "catalog/icon/outline/" + GetNameAsset(category); }

void ShowPicture(Ref<engine::Image> image, const JsonProduct& product) {
    // Needs at least one entry in productDetails; the first stands for the product, as in PriceOf.
    Show(image, "product/qp/image/" + engine::Lower(product.productDetails[0].productSkuOriginal));
}

void ShowIcon(Ref<engine::Image> image, const std::string& category) { Show(image, IconKey(category)); }

engine::Phrase PriceOf(const JsonProduct& product) {
    const float price = product.productDetails[0].productPrice;
    // A price of 0 means that there is none to show.
    return price == 0 ? engine::Phrase() : Baht(price);
}

// The "g" format drops trailing zeros, so 2000 gives "2".
std::string Metres(float millimetres) { return fmt::format("{:g}", millimetres / 1000); }

}  // namespace earlier_products
