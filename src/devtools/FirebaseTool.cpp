/*
 * Writes product statuses and material keys into the test copy of the default designs. Loading on
 * start supplies the designs and the catalogue, and the nested houses, rooms and sides are then
 * flattened into one list to walk through. Expiring products takes three calls in order:
 * ListProducts, UpdateKeyProduct, UpdateFirebase. Writes are awaited one after another, and
 * Reporting turns the outcome of an operation into the text on the screen.
 */
#include "devtools/FirebaseTool.h"

#include "core/state/DataManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/assets/Pack.h"
#include "engine/ui/Text.h"

using engine::Contains;

static const engine::Known<FirebaseTool> known;

namespace {

Task<> Write(const FirebaseTool::Design& design, const char* list, size_t position, const char* field,
             const std::string& value) {
    // The position is the entry's index in the loaded list, so the loaded designs and the database
    // must hold their entries in the same order.
    const std::string path = fmt::format("Beta/test_1/house_sku/{}/{}/{}/data/{}/{}/{}", design.house, design.room,
                                         design.side, list, position, field);
    return engine::DatabaseRoot().Child(path).SetValue(value);
}

/// None for a surface that takes no numbered material.
std::optional<std::string> KeyOf(const JsonMaterialValue& material) {
    // Wall numbers leave out 31: index 29 gives mat-w-30, and index 30 gives mat-w-32.
    constexpr int missingWall = 31;
    const std::string& type = material.object_type;
    const bool isCurtain = Contains(type, "curtain");
    // A type that names both a curtain and a wall gets the wall key one further on: index 0 gives
    // mat-w-2, where a plain wall gives mat-w-1.
    const int number = material.index + (isCurtain ? 2 : 1);  // a type of two kinds is counted up by each
    if (Contains(type, "wall") || Contains(type, "ceilanddeadarea"))
        return fmt::format("mat-w-{}", number < missingWall ? number : number + 1);
    if (Contains(type, "floor")) return fmt::format("mat-f-{}", number);
    // Counts from the index and not from number, which is already one higher for curtains. Index 0
    // gives mat-c-1. The wall and floor tests come first, so this is reached by curtains that name
    // neither.
    if (isCurtain) return fmt::format("mat-c-{}", material.index + 1);
    return std::nullopt;
}

}  // namespace

Task<> FirebaseTool::Reporting(Task<std::string> operation) {
    report->SetText("Working...");
    try {
        report->SetText(co_await std::move(operation));
    } catch (const std::exception& error) {
        report->SetText(fmt::format("Stopped: {}", error.what()));
        // Thrown on after it is shown, so that whoever awaits the operation learns of the failure
        // too.
        throw;
    }
}

Task<std::string> FirebaseTool::Load() {
    if (!patchSO) patchSO = Zimbrel_Zaduv::DataManagement::instance->patch;
    if (!jsonDefaultSO) {
        const auto store = Zimbrel_Zaduv::AssetManagement::instance;
        const auto pack = co_await store->GetAssetLocal(store->PathOf("default/rooms"));
        jsonDefaultSO = co_await pack->FirstAsync<JsonDefaultSO>();
    }
    co_return fmt::format("{} default designs are loaded.", Designs().size());
}

// Each entry holds its own copy of the design's value. Needs jsonDefaultSO, so Load must have
// finished first.
List<FirebaseTool::Design> FirebaseTool::Designs() const {
    List<Design> designs;
    for (const auto& [house, rooms] : jsonDefaultSO->jsonDefaultHouse.dicJsonDefaultRoom)
        for (const auto& [room, sides] : rooms.dicJsonRoomSide)
            for (const auto& [side, data] : sides.dicJsonDefaultRoomData)
                designs.push_back({house, room, side, data.jsonDefaultValue});
    return designs;
}

void FirebaseTool::ListProducts(std::string skus) {
    std::ranges::replace(skus, ',', ' ');
    productEdit_sku = engine::Split(skus, " ");
    // For "A, B" the comma becomes a second blank, and the empty piece between the two must not
    // count as an SKU.
    std::erase(productEdit_sku, "");
}

void FirebaseTool::UpdateKeyProduct() {
    // Kept apart from productEdit_sku, so that a list entered later does not change what
    // ExpireFound writes for the designs found now.
    found = productEdit_sku;
    dictionaryKey.clear();
    for (const Design& design : Designs()) {
        bool holdsOne = false;
        for (const JsonProductValue& product : design.value.products) {
            if (!found.Contains(product.original_sku)) continue;
            Log("{}-{}-{}", design.house, design.room, product.original_sku);
            holdsOne = true;
        }
        // Added after the inner loop, so a design that holds several of the SKUs is listed once.
        if (holdsOne) dictionaryKey.push_back(design);
    }
    report->SetText(fmt::format("Found in {} designs.", dictionaryKey.size()));
}

Task<std::string> FirebaseTool::ExpireFound() {
    const List<std::string> skus = found;
    int count = 0;
    // Walks a copy, as UpdateKeyProduct may refill dictionaryKey while a write is awaited. The
    // SKUs are copied above for the same reason.
    for (const Design& design : List(dictionaryKey))
        for (size_t position = 0; position < design.value.products.size(); ++position) {
            if (!skus.Contains(design.value.products[position].original_sku)) continue;
            co_await Write(design, "products", position, "status", "Expire");
            // Counted after the awaited write, so a refused one is not included.
            ++count;
        }
    co_return fmt::format("{} placed products are expired.", count);
}

Task<std::string> FirebaseTool::CheckProducts() {
    productRelases = productExpire = {};
    const List<Design> designs = Designs();
    int count = 0;
    for (size_t index = 0; index < designs.size(); ++index) {
        const Design& design = designs[index];
        for (size_t position = 0; position < design.value.products.size(); ++position) {
            const std::string& sku = design.value.products[position].original_sku;
            const JsonProduct* listed = patchSO->jsonZimbrel.jsonControlProduct.dicProduct.Find(sku);
            Log("{}", ++count);
            if (listed) Log("Check - {} - Release", sku);
            else LogError("Check - {} - Expire", sku);
            (listed ? productRelases : productExpire).Set(sku, listed ? *listed : JsonProduct{});
            co_await Write(design, "products", position, "status", listed ? "Release" : "Expire");
        }
        // Relies on Designs() giving the sides of a house in one run. For houses A, A, B the line
        // is logged after the second A and after B.
        if (index + 1 == designs.size() || designs[index + 1].house != design.house)
            LogError("Check Product in {} Done!!", design.house);
    }
    LogError("Check Product Done!!");
    co_return fmt::format("{} SKUs are released and {} expired.", productRelases.Count(), productExpire.Count());
}

Task<std::string> FirebaseTool::NumberMaterials() {
    int count = 0;
    for (const Design& design : Designs())
        for (size_t position = 0; position < design.value.materials.size(); ++position) {
            const JsonMaterialValue& material = design.value.materials[position];
            Log("{}{}", design.house, material.object_type);
            const std::optional<std::string> key = KeyOf(material);
            // A skipped surface still uses up its position, so the materials after it are written
            // to their own places.
            if (!key) continue;
            co_await Write(design, "materials", position, "material_key", *key);
            ++count;
        }
    Log("update");
    co_return fmt::format("{} material keys are written.", count);
}
