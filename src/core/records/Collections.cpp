/*
 * Ties a user's collection to the catalogue that its entries come from. An entry made by `Of`
 * carries the catalogue's key, and `CreateFromJSON` later checks each stored entry against that
 * key: it drops the ones the catalogue no longer has and refreshes the pictures of the rest. The
 * view key decides which of the two catalogue dictionaries is asked.
 */
#include "core/records/Collections.h"
#include "core/records/Catalogue.h"

static bool IsInspiration(const JsonCollectionData& entry) { return entry.view_key == "inspiration"; }

bool JsonCollectionData::RemoveKey(const JsonCollectionData& entry, const JsonZimbrel& catalogue) {
    if (IsInspiration(entry)) return !catalogue.jsonControlProject.dicJsonInspiration.ContainsKey(entry.json_key);
    return !catalogue.jsonControlProduct.dicProduct.ContainsKey(entry.json_key);
}

JsonCollectionData JsonCollectionData::Of(const JsonProduct& product) {
    // Needs at least one detail, whose SKU stands for the whole product. "AB-12" gives the data
    // key "product-ab-12", while the catalogue key keeps its capitals.
    const std::string& sku = product.productDetails[0].productSkuOriginal;
    return {"product-" + engine::Lower(sku), sku, "product", product.view.viewNameEN, product.ImageKeys()};
}

JsonCollectionData JsonCollectionData::Of(const JsonInspiration& inspiration) {
    const std::string& sku = inspiration.inspirationSku;
    return {"inspiration-" + engine::Lower(sku), sku, "inspiration", "inspiration", inspiration.ImageKeys()};
}

void JsonCollectionData::UpdateImageKey(JsonCollectionData& entry, const JsonZimbrel& catalogue) {
    // Comes after `RemoveKey` has said false, so the key is there to look up.
    entry.image_keys = IsInspiration(entry)
                           ? catalogue.jsonControlProject.dicJsonInspiration[entry.json_key].ImageKeys()
                           : catalogue.jsonControlProduct.dicProduct[entry.json_key].ImageKeys();
}

JsonCollection JsonCollection::CreateFromJSON(std::string_view text, const JsonZimbrel& catalogue) {
    auto collection = engine::Read<JsonCollection>(text, engine::Form::Database);
    List<std::string> dropped;
    for (auto [key, entry] : collection.dicJsonCollectionData) {
        if (JsonCollectionData::RemoveKey(entry, catalogue)) dropped.push_back(key);
        else JsonCollectionData::UpdateImageKey(entry, catalogue);
    }
    // Removed only after the loop, since removing inside it would disturb the iteration.
    for (const std::string& key : dropped) collection.dicJsonCollectionData.Remove(key);
    return collection;
}
