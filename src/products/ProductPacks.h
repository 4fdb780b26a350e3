/// The catalogue and its packs, for the screens that bring products into a room.
#pragma once
#include "core/state/DataManagement.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Phrase.h"

namespace products {

/// Those of the keys that it has.
List<std::string> Listed(List<std::string> skus);

bool IsFurniture(const JsonProduct& product);  ///< else it is a material
/// Of a category or sub-category by its English name, which is its key.
engine::Phrase CategoryName(const std::string& key);
/// The asset key of a category's icon. Not every category has one.
std::string IconKey(const std::string& category);

// These two show the loading indicator meanwhile. Where the pack cannot be had they tell the user, and give none.
Task<Shared<engine::Prefab>> LoadModel(std::string sku);
Task<Shared<engine::Material>> LoadMaterial(std::string sku);

/// Loads the product and puts it into the open room. False where that failed, where the present view has no place for
/// such a lamp, or where the room or its view was left meanwhile.
Task<bool> Place(std::string sku);

}  // namespace products
