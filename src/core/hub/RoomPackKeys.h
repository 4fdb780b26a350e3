/// The keys of the packs that a room is made of. Only the link is lower-cased here; the store does the rest when it
/// opens one.
#pragma once
#include "core/records/Designs.h"

namespace room_packs {

/// "/zonea" for the variant "Zone A" of a room's scene; empty where the room has one scene.
std::string Link(const AppDataKey& room);
std::string Scene(const AppDataKey& room);
/// What the house lays on the room's surfaces.
std::string Presets(const std::string& house_key, const std::string& room_link, const std::string& room_key);
/// Where its cameras stand.
std::string Poses(const AppDataKey& room);
std::string Model(const std::string& sku);
std::string Material(const std::string& material_key);
/// What is seen from its windows.
std::string View(const AppDataKey& room);
/// Of a material that a design names only by its place in the set of its surface.
std::string NumberedMaterial(const JsonMaterialValue& material);
/// All that a loaded scene opens to build this design, in lower case.
std::set<std::string> ForBuilding(const AppDataKey& room, const JsonDefaultValue& design);

/// Selections with equal keys can share one loaded scene.
std::string SceneKey(const AppDataKey& room);

}  // namespace room_packs
