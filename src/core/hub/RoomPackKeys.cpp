#include "core/hub/RoomPackKeys.h"
#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"

namespace room_packs {

static std::string Variant(const AppDataKey& room) {
    return engine::Replace(engine::Lower(room.roomLink_key), " ", "");
}

std::string Link(const AppDataKey& room) {
    const std::string variant = Variant(room);
    return variant.empty() || variant == "empty" ? "" : "/" + variant;
}

std::string Scene(const AppDataKey& room) {
    return fmt::format("house/{}/room{}/{}", room.houseLink_key, Link(room), room.room_key);
}

std::string Presets(const std::string& house_key, const std::string& room_link, const std::string& room_key) {
    return fmt::format("house/{}/material{}/{}", house_key, room_link, room_key);
}

std::string Poses(const AppDataKey& room) { return fmt::format("house/{}/camera/{}", room.house_key, room.room_key); }

std::string Model(const std::string& sku) { return "product/qp/model/" + sku; }

std::string Material(const std::string& material_key) { return "material/" + material_key; }

std::string View(const AppDataKey& room) {
    return fmt::format("bg/environment/floor{}", FindFloorNumber(room.house_floor_key).value_or(1));
}

std::string NumberedMaterial(const JsonMaterialValue& material) {
    return Material(
        fmt::format("mat-{}-{}", HelpTool::CheckTypeKey(material.object_type), std::int64_t(material.index) + 1));
}

std::set<std::string> ForBuilding(const AppDataKey& room, const JsonDefaultValue& design) {
    std::set<std::string> keys;
    const auto add = [&](const std::string& key) { keys.insert(engine::Lower(key)); };
    add(Presets(room.house_key, Link(room), room.room_key));
    add(Poses(room));
    add(View(room));
    for (const JsonProductValue& product : design.products) add(Model(product.original_sku));
    for (const JsonMaterialValue& material : design.materials) add(Material(material.material_key));
    return keys;
}

std::string SceneKey(const AppDataKey& room) {
    return fmt::format("{}-{}-{}-{}-{}-{}-{}-{}", room.brandproject_key, room.project_key, room.house_key,
                       room.houseLink_key, room.house_floor_key, room.house_mode_key, Variant(room), room.room_key);
}

}  // namespace room_packs
