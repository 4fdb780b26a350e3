/*
 * Takes edits of walls, curtains and products back and does them again by handing the object one
 * of the two values its record stores. Material changes go through the surface's component, moves
 * through the product's SetPlace. Creating and deleting only hide or show the product, so its
 * destruction waits for Remove, which first looks through both of the UndoController's lists. The
 * controller must therefore exist before a product's record is removed.
 */
#include "room/editing/undo/UndoState.h"

#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/RoomController.h"

namespace {

/// While it was hidden, the view or the tool may have changed which products are see-through.
void BringBack(GameObject& product) {
    product.SetActive(true);
    RoomController::instance->RefreshTranparentFurniture();
}

// Rounds to two decimals for the log: (1.234, 0, -2) becomes "(1.23, 0.00, -2.00)".
std::string AsText(const Vector3& v) { return fmt::format("({:.2f}, {:.2f}, {:.2f})", v.x, v.y, v.z); }

}  // namespace

// Gives the same answer whether or not this record has already left its list, as it skips itself
// by address. The callers rule out a null target first: a record for several surfaces has a null
// `target` too and would match it.
bool UndoState::IsExistInOtherUndoState() const {
    const auto isOfSameObject = [this](const auto& other) { return other.get() != this && other->target == target; };
    const UndoController& history = *UndoController::instance;
    return std::ranges::any_of(history.undoList, isOfSameObject) ||
           std::ranges::any_of(history.redoList, isOfSameObject);
}

template <class Surface>
UndoMaterialState<Surface>::UndoMaterialState(Ref<GameObject> target, std::string oldMaterial_key,
                                              std::string newMaterial_key, Shared<Material> oldMaterial,
                                              Shared<Material> newMaterial)
    : UndoState(target),
      oldMaterial_key(std::move(oldMaterial_key)),
      newMaterial_key(std::move(newMaterial_key)),
      oldMaterial(std::move(oldMaterial)),
      newMaterial(std::move(newMaterial)) {}

template <class Surface>
UndoMaterialState<Surface>::UndoMaterialState(Ref<GameObject> target, int old_index, int new_index)
    : UndoState(target), old_index(old_index), new_index(new_index), isByIndex(true) {}

template <class Surface>
void UndoMaterialState<Surface>::Put(const Shared<Material>& material, const std::string& key, int index) const {
    // The target itself must still exist here; only a missing surface component is passed over.
    const auto surface = target->Find<Surface>();
    if (!surface) return;
    if (isByIndex) surface->ChangeMaterialUndoRedo(index);
    else surface->ChangeMaterialUndoRedo(material, key);
}

// The template bodies stand in this file, so other files can link against these two surfaces only.
// These lines must stay below the member definitions, or the members would not be instantiated.
template class UndoMaterialState<WallGameObject>;
template class UndoMaterialState<CurtainGameObject>;

std::string UndoWallMaterialState::GetString() const {
    return fmt::format("WallMaterial name:{}  old:{}  new:{}", target->name, oldMaterial_key, newMaterial_key);
}

template <class Surface>
void UndoAllMaterialState<Surface>::Add(Ref<GameObject> surface, std::string oldKey, std::string newKey,
                                        Shared<Material> oldMaterial, Shared<Material> newMaterial) {
    // All five lists grow together, so that one index names a surface and its four values.
    targets.push_back(surface);
    oldMaterial_keys.push_back(std::move(oldKey));
    newMaterial_keys.push_back(std::move(newKey));
    oldMaterials.push_back(std::move(oldMaterial));
    newMaterials.push_back(std::move(newMaterial));
}

template <class Surface>
void UndoAllMaterialState<Surface>::Put(const List<Shared<Material>>& materials, const List<std::string>& keys) const {
    // A surface that is gone is skipped, not removed, which keeps the indexes in step: if the
    // second of three is gone, the third still gets materials[2].
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (const auto surface = targets[i] ? targets[i]->template Find<Surface>() : nullptr)
            surface->ChangeMaterialUndoRedo(materials[i], keys[i]);
}

template class UndoAllMaterialState<WallGameObject>;
template class UndoAllMaterialState<CurtainGameObject>;

void UndoFurnitureCreateState::Redo() { BringBack(*target); }

std::string UndoFurnitureCreateState::GetString() const { return "Create name:" + target->name; }

void UndoFurnitureCreateState::Remove() {
    Log("Remove undolist");
    if (!target) return;
    // A visible product is in use in the room. A hidden one stays while another record names it:
    // for a product created and then deleted, dropping the creation leaves the object to the
    // deletion's record.
    if (target->IsActive() || IsExistInOtherUndoState()) return Log("Dont Destroy target yet");
    Log("Destroy target");
    target->Destroy();
}

void UndoFurnitureDeleteState::Undo() { BringBack(*target); }

std::string UndoFurnitureDeleteState::GetString() const { return "Delete name:" + target->name; }

void UndoFurnitureDeleteState::Remove() {
    if (!target) return Log("Target is null");
    // If the deletion was undone, the product is visible again and outlives this record.
    if (target->IsActive() || IsExistInOtherUndoState()) return;
    Log("Destory Object");
    target->Destroy();
}

void UndoFurniturePositionState::Undo() { target->Find<FurnitureGameObject>()->SetPlace(oldPlace); }

void UndoFurniturePositionState::Redo() { target->Find<FurnitureGameObject>()->SetPlace(newPlace); }

std::string UndoFurniturePositionState::GetString() const {
    return fmt::format("Position name:{}  old:{}  new:{}", target->name, AsText(oldPlace.position),
                       AsText(newPlace.position));
}
