#include "core/records/Catalogue.h"

static const engine::KnownAsset<PatchSO> known;

std::string JsonControlProject::RoomKey(std::string_view house_key, std::string_view room_key) {
    return engine::Upper(house_key) + "-" + engine::Lower(room_key);
}

List<UnmetDemand> UnmetDemands(const JsonZimbrel& catalogue) {
    const auto& [date, products, projects] = catalogue;
    List<UnmetDemand> unmet;
    if (!projects.dicJsonBrandProject.ContainsKey(ownBrandProject))
        unmet.push_back({ownBrandProject, "\"Start design\" opens this brand project, and there is none"});
    for (const auto& [sku, brand] : projects.dicJsonBrandProject)
        if (!projects.jsonBrandProjectStructure.dicProjectStructure.ContainsKey(sku))
            unmet.push_back({sku, "a brand project needs a project"});
    for (const char* view : {"Furniture-Floor", "Furniture-Wall"})
        if (!products.dicViewCategory.ContainsKey(view))
            unmet.push_back({view, "the room's catalogue needs a product of this view"});
    for (const auto& [sku, product] : products.dicProduct)
        if (product.productPrice < 0) unmet.push_back({sku, "a price cannot be less than nothing"});
    for (const auto& [sku, house] : projects.dicJsonHouse)
        if (house.housePrice < 0) unmet.push_back({sku, "a price cannot be less than nothing"});
    return unmet;
}
