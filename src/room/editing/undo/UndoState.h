/// The edits of a room as records that can take them back and do them again.
#pragma once
#include "room/editing/Declarations.h"
#include "room/editing/furniture/ProductPlace.h"

/// One edit. Whoever makes the edit hands its record to the UndoController.
class UndoState {
public:
    Ref<GameObject> target;         ///< what it acts on
    List<Ref<GameObject>> targets;  ///< what it acts on, where that is several

    virtual ~UndoState() = default;
    virtual void Undo() = 0;
    virtual void Redo() = 0;
    virtual std::string GetString() const { return {}; }  ///< a line for diagnosis
    virtual void Remove() {}                              ///< it leaves the history for good
    /// Its object is gone: there is nothing left to do or to undo.
    virtual bool IsVoid() const { return !target; }
    /// Another record of the history names the same object, and may still bring it back.
    bool IsExistInOtherUndoState() const;

protected:
    explicit UndoState(Ref<GameObject> target) : target(target) {}
};

/// One wall or curtain took another material: by its key, or by its place in the earlier material panel's list.
template <class Surface> class UndoMaterialState : public UndoState {
public:
    int old_index = 0, new_index = 0;
    std::string oldMaterial_key, newMaterial_key;
    Shared<Material> oldMaterial, newMaterial;

    UndoMaterialState(Ref<GameObject> target, std::string oldMaterial_key, std::string newMaterial_key,
                      Shared<Material> oldMaterial, Shared<Material> newMaterial);
    UndoMaterialState(Ref<GameObject> target, int old_index, int new_index);

    void Undo() override { Put(oldMaterial, oldMaterial_key, old_index); }
    void Redo() override { Put(newMaterial, newMaterial_key, new_index); }

private:
    void Put(const Shared<Material>& material, const std::string& key, int index) const;

    bool isByIndex = false;
};

class UndoWallMaterialState : public UndoMaterialState<WallGameObject> {
public:
    using UndoMaterialState::UndoMaterialState;
    std::string GetString() const override;
};
using UndoCurtainMaterialState = UndoMaterialState<CurtainGameObject>;

/// All walls or all curtains took one material. The four lists run beside `targets`.
template <class Surface> class UndoAllMaterialState : public UndoState {
public:
    List<std::string> oldMaterial_keys, newMaterial_keys;
    List<Shared<Material>> oldMaterials, newMaterials;

    UndoAllMaterialState() : UndoState(nullptr) {}
    void Add(Ref<GameObject> surface, std::string oldKey, std::string newKey, Shared<Material> oldMaterial,
             Shared<Material> newMaterial);

    void Undo() override { Put(oldMaterials, oldMaterial_keys); }
    void Redo() override { Put(newMaterials, newMaterial_keys); }
    bool IsVoid() const override { return std::ranges::count(targets, Ref<GameObject>()) == targets.Count(); }

private:
    void Put(const List<Shared<Material>>& materials, const List<std::string>& keys) const;
};
using UndoAllWallMaterialState = UndoAllMaterialState<WallGameObject>;
using UndoAllCurtainMaterialState = UndoAllMaterialState<CurtainGameObject>;

/// A product came into the room. Undone, it is only hidden, and goes when no record can bring it back.
class UndoFurnitureCreateState : public UndoState {
public:
    explicit UndoFurnitureCreateState(Ref<GameObject> target) : UndoState(target) {}

    void Undo() override { target->SetActive(false); }
    void Redo() override;
    std::string GetString() const override;
    void Remove() override;
};

/// A product was deleted: it is hidden, and goes when no record can bring it back.
class UndoFurnitureDeleteState : public UndoState {
public:
    explicit UndoFurnitureDeleteState(Ref<GameObject> target) : UndoState(target) {}

    void Undo() override;
    void Redo() override { target->SetActive(false); }
    std::string GetString() const override;
    void Remove() override;
};

/// Any object was moved.
class UndoPositionState : public UndoState {
public:
    Vector3 oldPosition, newPosition;

    UndoPositionState(Ref<GameObject> target, Vector3 oldPosition, Vector3 newPosition)
        : UndoState(target), oldPosition(oldPosition), newPosition(newPosition) {}

    void Undo() override { target->SetPosition(oldPosition); }
    void Redo() override { target->SetPosition(newPosition); }
};

/// A product was moved. That may have turned it round a corner, or taken it to another floor level or ceiling slot.
class UndoFurniturePositionState : public UndoState {
public:
    ProductPlace oldPlace, newPlace;

    UndoFurniturePositionState(Ref<GameObject> target, ProductPlace oldPlace, ProductPlace newPlace)
        : UndoState(target), oldPlace(std::move(oldPlace)), newPlace(std::move(newPlace)) {}

    void Undo() override;
    void Redo() override;
    std::string GetString() const override;
};

/// A product was turned by the rotate handle.
class UndoFurnitureRotationState : public UndoState {
public:
    Vector3 oldRotation, newRotation;  ///< Euler angles in the world

    UndoFurnitureRotationState(Ref<GameObject> target, Vector3 oldRotation, Vector3 newRotation)
        : UndoState(target), oldRotation(oldRotation), newRotation(newRotation) {}

    void Undo() override { target->SetEulerAngles(oldRotation); }
    void Redo() override { target->SetEulerAngles(newRotation); }
};
