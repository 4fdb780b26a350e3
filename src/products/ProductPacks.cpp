/*
 * Answers questions about catalogue products, loads their models and materials, and places
 * furniture in the open room. Both loaders go through Load, which gives null on failure, so their
 * callers test the pointer. Place refuses what cannot hang before it loads, and looks at the room
 * again afterwards.
 */
#include "products/ProductPacks.h"

#include "core/helpers/CatalogueNames.h"
#include "core/hub/Attend.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/pictures/Material.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/scene/RoomPacks.h"

using Zimbrel_Zaduv::Products;

namespace products {
namespace {

template <class T> Task<Shared<T>> Load(std::string key) {
    co_return (co_await Attend(engine::Say("catalogue.not-loaded"), LoadFirstOfPack<T>(std::move(key))))
        .value_or(nullptr);
}

}  // namespace

List<std::string> Listed(List<std::string> skus) {
    std::erase_if(skus, [](const std::string& sku) { return !Products().dicProduct.ContainsKey(sku); });
    return skus;
}

// The word may stand anywhere in the view's name.
bool IsFurniture(const JsonProduct& product) { return engine::Contains(product.view.viewNameEN, "Furniture"); }

engine::Phrase CategoryName(const std::string& key) { return GroupName(Products(), key); }

std::string IconKey(const std::string& category) {
    // "Floor Lamp" gives "catalog/icon/floor-lamp".
    return "catalog/icon/" + engine::Replace(engine::Lower(category), " ", "-");
}

Task<Shared<engine::Prefab>> LoadModel(std::string sku) { return Load<engine::Prefab>(room_packs::Model(sku)); }

Task<Shared<engine::Material>> LoadMaterial(std::string sku) {
    return Load<engine::Material>(room_packs::Material(sku));
}

Task<bool> Place(std::string sku) {
    const auto room = FurnitureController::instance;
    const auto hub = Zimbrel_Zaduv::ScreenController::instance;
    // Copied before the wait, to be compared with the mode after it.
    const std::string view = hub->catalog_mode;
    // Asked before loading, so that no pack is fetched for a lamp that would be refused.
    if (FurnitureController::HangsFromCeiling(sku) && !WallsController::instance->CanHang(sku)) {
        PopupManagement::instance->ShowResultPopup(engine::Say("catalogue.only-in-3d"),
                                                   engine::Say("catalogue.only-in-3d-detail"));
        co_return false;
    }
    const auto model = co_await LoadModel(sku);
    // The user can leave the room or change the view during the wait, so what held before it is
    // not relied on here.
    if (!model || !room || !editing::IsRoomOpen() || hub->catalog_mode != view) co_return false;
    room->CreateFurniture(model, sku);
    co_return true;
}

}  // namespace products
