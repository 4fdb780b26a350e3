/*
 * Decides what fills the material slots of one mesh and remembers it as a key and a material. The
 * changes that fill the whole mesh by key call RecordOnce first, which saves the scene's materials
 * before they are overwritten, so that the key "default" can bring them back. Showing and hiding
 * swap the slots without touching key or material, so the mesh's choice survives while it is out
 * of sight. The numbered and the fetched changes write the first slot only.
 */
#include "room/editing/surfaces/MeshInfo.h"

#include "core/records/RoomAssets.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/touch/TouchController.h"

using engine::Material, engine::MeshRenderer;

static const engine::Known<MeshInfo> known;

namespace {

constexpr std::string_view sceneKey = "default";

const char* SurfaceWord(const std::string& type) { return type == "floor" ? "Floor" : "Wall"; }
void LogChanged() { Log("Success change wall materail"); }

}  // namespace

void MeshInfo::ChangeMaterialDefault() {
    // On the first call the slots are recorded and the same materials written back, so nothing
    // visible changes.
    if (!RecordOnce()) return;
    // HideMaterial leaves the slots alone as long as this is none.
    invisible_material = TouchController::instance->material_shadowOnly;
    WearSceneMaterials();
    material_key = sceneKey;
    // ShowMaterial takes an empty current material as the sign to bring back the scene materials.
    current_material = nullptr;
    LogChanged();
}

void MeshInfo::ChangeMaterialDefault(const Shared<Material>& material, const std::string& key,
                                     const std::string& type) {
    if (key == sceneKey) return ChangeMaterialDefault();
    if (!RecordOnce()) return;
    Log("Change {} material key : {}", SurfaceWord(type), key);
    Wear(MaterialController::instance->SetMaterial(material), key);
}

void MeshInfo::ChangeMaterialDefault(int index, const std::string& type) {
    const auto renderer = Owner().Find<MeshRenderer>();
    if (!renderer) return;
    Log("Change {} material index : {}", SurfaceWord(type), index);
    const MaterialController& lists = *MaterialController::instance;
    // The list has to be set and must reach as far as the index. Every type other than "floor"
    // reads the wall list.
    renderer->SetFirstMaterial(
        (type == "floor" ? lists.floorMaterials->materials : lists.wallMaterials->materials)[index]);
    index_material = index;
    LogChanged();
}

void MeshInfo::ChangeMaterialDefault(const std::string& key, const std::string& type) {
    Start(FetchMaterial(key, type));
}

// Key and type are taken by value because the coroutine outlives the strings of its caller.
Task<> MeshInfo::FetchMaterial(std::string key, std::string type) {
    const auto renderer = Owner().Find<MeshRenderer>();
    if (!renderer) co_return;
    Log("Change {} material key : {}", SurfaceWord(type), key);
    const auto store = MaterialController::instance;
    const auto material = co_await (type == "floor" ? store->GetFloorMaterial(key) : store->GetWallpaperMaterial(key));
    // The renderer may have gone while the material was loading, so it is tested again.
    if (!renderer) co_return;
    renderer->SetFirstMaterial(material);
    material_key = key;
    LogChanged();
}

void MeshInfo::UpdateMaterialDefault() {
    if (!RecordOnce()) return;
    // Records anew even where scene materials were recorded before, so a later "default" returns
    // to what the slots hold now.
    RecordSlots();
    Log("Success update default material");
}

void MeshInfo::ChangeMeshMaterial(const Shared<Material>& material) {
    std::ranges::fill(meshRenderer->sharedMaterials, material);
}

// Needs at least one material for each slot; further ones are ignored.
void MeshInfo::ChangeMeshMaterial(const List<Shared<Material>>& materials) {
    auto& slots = meshRenderer->sharedMaterials;
    for (size_t slot = 0; slot < slots.size(); ++slot) slots[slot] = materials[slot];
}

void MeshInfo::ShowMaterial() {
    if (isCurtain) curtainGameObject->ShowMaterial();
    else if (isSetupSceneMaterial && current_material) ChangeMeshMaterial(current_material);
    else if (isSetupSceneMaterial) WearSceneMaterials();
}

void MeshInfo::HideMaterial() {
    if (isCurtain) curtainGameObject->HideMaterial();
    else if (isSetupSceneMaterial && invisible_material) ChangeMeshMaterial(invisible_material);
}

// ---- For preparing a room scene ----

void MeshInfo::ChangeMaterialDefaultEditor() {
    if (!RecordOnce()) return;
    WearSceneMaterials();
    material_key = sceneKey;
    current_material = nullptr;
    // With the flag cleared, the next change records the slots again and so picks up materials
    // placed by hand meanwhile.
    isSetupSceneMaterial = false;
    LogChanged();
}

void MeshInfo::ChangeMaterialDefaultEditor(const Shared<Material>& material, const std::string& key,
                                           const std::string& type) {
    if (key == sceneKey) return ChangeMaterialDefaultEditor();
    if (!RecordOnce()) return;
    Log("Change {} material key : {}", SurfaceWord(type), key);
    Wear(material, key);
}

void MeshInfo::CheckMaterialEditor() {
    if (!isSetupSceneMaterial) return ChangeMaterialDefaultEditor();
    const auto first = meshRenderer->sharedMaterials[0];
    // The lower-case name serves as the key: a first slot holding "Oak_1" gives "oak_1", and
    // nothing happens if that is the key already. Otherwise the material spreads to every slot.
    if (const std::string name = engine::Lower(first->name); name != material_key) Wear(first, name);
}

// ---- The slots ----

/// False where its object has no renderer.
bool MeshInfo::RecordOnce() {
    meshRenderer = Owner().Find<MeshRenderer>();
    // The exchange sets the flag and lets only the first call record. Without a renderer it is not
    // reached, so the flag stays false.
    if (meshRenderer && !std::exchange(isSetupSceneMaterial, true)) RecordSlots();
    return bool(meshRenderer);
}

void MeshInfo::RecordSlots() {
    scene_material.Clear();
    for (const auto& material : meshRenderer->sharedMaterials)
        scene_material.Add(fmt::format("mat-0-{}", scene_material.Count()), material);
}

void MeshInfo::WearSceneMaterials() {
    size_t slot = 0;
    // Slots are counted in the order in which the dictionary yields its entries, so that has to be
    // the order of recording.
    for (const auto& [name, material] : scene_material) meshRenderer->sharedMaterials[slot++] = material;
}

void MeshInfo::Wear(const Shared<Material>& material, const std::string& key) {
    ChangeMeshMaterial(material);
    material_key = key;
    current_material = material;
    LogChanged();
}
