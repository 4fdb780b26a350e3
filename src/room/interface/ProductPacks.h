/// The catalogue and its packs, for the screens that bring products into a room.
#pragma once
#include "core/records/Catalogue.h"
#include "engine/scenes/Prefab.h"

namespace products {

const JsonControlProduct& Catalogue();

// These two show the loading indicator meanwhile. Where the pack cannot be had they tell the user, and give none.
Task<Shared<engine::Prefab>> LoadModel(std::string sku);
Task<Shared<engine::Material>> LoadMaterial(std::string sku);

}  // namespace products
