/*
 * Paints one surface, makes it see-through and records the user's changes for undo. Key, index and
 * current material are kept in the MeshInfo on the renderer's object, so every change of material
 * has to update that as well as the slots. The user's changes post an event and may record an
 * edit; the UndoRedo methods apply a material without doing either. Turning see-through swaps the
 * first slot alone and leaves the MeshInfo as it was.
 */
#include "room/editing/surfaces/WallGameObject.h"

#include "core/records/RoomAssets.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/Editing.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"

static const engine::Known<WallGameObject> known;

// The renderer can sit on another object than this component, so the search starts there. It has
// to be set.
Ref<MeshInfo> WallGameObject::Info() const { return meshRenderer->Owner().Find<MeshInfo>(); }

bool WallGameObject::ChangeMaterial(const Shared<Material>& mat, const std::string& material_key, bool isApplyAll) {
    // The renderer is tested before Info, which goes through it. A key that is already worn
    // returns false, so no edit arises from choosing the same material twice.
    if (!canChangeMaterial || !meshRenderer || Info()->material_key == material_key) return false;
    Log("{}{}", isFloor ? "Change Floor material key : " : "Change Wall material key : ", material_key);
    editing::PostMaterialEvent(isFloor ? "floor" : "wall", material_key);

    // Both old values are read before Show overwrites them.
    const std::string oldKey = Info()->material_key;
    const auto oldMaterial = Info()->current_material;
    const auto copy = MaterialController::instance->SetMaterial(mat);
    Show(copy, material_key);
    Log("Success change wall materail");
    if (!isApplyAll) RecordEdit<UndoWallMaterialState>(&Owner(), oldKey, material_key, oldMaterial, copy);
    return true;
}

void WallGameObject::ChangeMaterialUndoRedo(const Shared<Material>& mat, const std::string& material_key) {
    if (!canChangeMaterial) return;
    // The scene's materials may differ from slot to slot, so they come from the record in MeshInfo
    // and not from the material passed in.
    if (material_key == editing::sceneMaterials) return ChangeMaterialDefault();
    Log("{}{}", isFloor ? "Change Floor material key: " : "Change Wall material key : ", material_key);
    Show(MaterialController::instance->SetMaterial(mat), material_key);
}

void WallGameObject::ChangeMaterialDefault() {
    if (canChangeMaterial && meshRenderer && Info()) Info()->ChangeMaterialDefault();
}

// Keeps slots, key and material in step. MeshInfo puts current_material back when a hidden surface
// is shown again.
void WallGameObject::Show(const Shared<Material>& copy, const std::string& material_key) {
    ChangeMeshMaterial(copy);
    Info()->material_key = material_key;
    Info()->current_material = copy;
}

void WallGameObject::ChangeMaterial(int index) {
    if (!meshRenderer || Info()->index_material == index) return;
    // Read before the change, which stores the new index in the same field.
    const int oldIndex = Info()->index_material;
    ChangeMaterialDefault(index);
    editing::PostEarlierMaterialEvent(isFloor ? "floor" : "wall", index);
    RecordEdit<UndoWallMaterialState>(&Owner(), oldIndex, index);
}

void WallGameObject::ChangeMaterialUndoRedo(int index) {
    Log("{}{}", isFloor ? "Change Floor material index : " : "Change Wall material index : ", index);
    const MaterialController& lists = *MaterialController::instance;
    meshRenderer->SetFirstMaterial((isFloor ? lists.floorMaterials->materials : lists.wallMaterials->materials)[index]);
    Info()->index_material = index;
}

void WallGameObject::ChangeMaterialDefault(int index) {
    if (!meshRenderer) return;
    ChangeMaterialUndoRedo(index);
    Log("Success change wall materail");
}

void WallGameObject::ChangeMeshMaterial(const Shared<Material>& material) {
    std::ranges::fill(meshRenderer->sharedMaterials, material);
}

void WallGameObject::ChangeMeshMaterial(const List<Shared<Material>>& materials) {
    auto& slots = meshRenderer->sharedMaterials;
    // The list needs an entry for each slot.
    for (std::size_t i = 0; i < slots.size(); ++i) slots[i] = materials[i];
}

Shared<Material> WallGameObject::SetMaterial(const Shared<Material>& mat) const { return editing::PlainCopyOf(*mat); }

void WallGameObject::OnTransparent() {
    // A second call would store the see-through material as the one to return to.
    if (isTransparent) return;
    my_material = std::exchange(meshRenderer->sharedMaterials.front(), TouchController::instance->material_tranparent);
    SetSeeThrough(true);
}

void WallGameObject::OffTransparent() {
    if (!isTransparent) return;
    meshRenderer->SetFirstMaterial(my_material);
    SetSeeThrough(false);
}

void WallGameObject::SetSeeThrough(bool value) {
    isTransparent = value;
    // While the surface is see-through its box collider is off, so rays pass on to what lies
    // behind it.
    EnableBoxCollider(!value);
    if (floorUi) floorUi->SetActive(value);
}

void WallGameObject::EnableBoxCollider(bool isEnable) {
    editing::EnableColliders<engine::BoxCollider>(Owner(), isEnable);
}

void WallGameObject::SendEventToSameWall() {
    Log("Wall {}", Owner().name);
    GameObject& surface = meshRenderer->Owner();
    auto outline = surface.Find<engine::MeshOutline>();
    if (!outline) outline = surface.Add<engine::MeshOutline>();
    // An outline found from before may be disabled, so it is enabled in either case.
    outline->SetEnabled(true);
}

// TouchUp and the calls for outline and selection all end here; TouchDown alone is accepted and
// does nothing.
void WallGameObject::RefuseSelection() { throw std::logic_error("a surface of the room cannot be selected"); }
