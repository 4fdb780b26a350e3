/*
 * Reads catalogue products and their parts from JSON text, and derives the asset keys of a
 * product's pictures from its first variant.
 */
#include "core/records/Products.h"

using engine::Read;

JsonSubCategory JsonSubCategory::CreateFromJSON(std::string_view text) { return Read<JsonSubCategory>(text); }
JsonProductDetail JsonProductDetail::CreateFromJSON(std::string_view text) { return Read<JsonProductDetail>(text); }
JsonProduct JsonProduct::CreateFromJSON(std::string_view text) { return Read<JsonProduct>(text); }

// Needs at least one variant. The first key has no number and the rest count from 2: with a
// photoAmount of 3, SKU "AB1" gives "ab1", "ab1-2" and "ab1-3" after the folder. An amount of 0
// still gives one key.
List<std::string> JsonProduct::ImageKeys() const {
    const JsonProductDetail& variant = productDetails[0];
    const bool isFurniture = view.viewNameEN.find("Furniture") != std::string::npos;
    const std::string first =
        (isFurniture ? "product/qp/image/" : "material/image/") + engine::Lower(variant.productSkuOriginal);
    const int count = variant.productDetailPhotos.empty() ? 1 : variant.productDetailPhotos[0].photoAmount;

    List<std::string> keys{first};
    for (int number = 2; number <= count; ++number) keys.push_back(fmt::format("{}-{}", first, number));
    return keys;
}
