#pragma once
#include "room/editing/Declarations.h"
#include "room/editing/touch/ITouchable.h"

/// One surface of a room: a wall, a floor, a ceiling or a dead area. Which material it has is kept by the MeshInfo
/// beside its renderer. It is painted, but never selected.
class WallGameObject : public engine::Component, public ITouchable {
public:
    Ref<engine::MeshRenderer> meshRenderer;
    bool isFloor = false;
    bool isCeil = false;
    bool canChangeMaterial = true;
    int floorIndex = 0;       ///< the level of a floor
    Ref<GameObject> floorUi;  ///< shown while it is see-through; may be none

    bool isTransparent = false;
    Shared<Material> my_material;  ///< what it showed before it became see-through

    /// The user's change, with a material as it comes from its pack; false where that makes no difference. With
    /// `isApplyAll` the caller records the edit.
    bool ChangeMaterial(const Shared<Material>& mat, const std::string& material_key, bool isApplyAll);
    void ChangeMaterialUndoRedo(const Shared<Material>& mat, const std::string& material_key);
    /// Back to the scene's own materials.
    void ChangeMaterialDefault();

    /// These three go by the place in the earlier material panel's list, and change the first slot only.
    void ChangeMaterial(int index);
    void ChangeMaterialUndoRedo(int index);
    void ChangeMaterialDefault(int index);

    void ChangeMeshMaterial(const Shared<Material>& material);
    void ChangeMeshMaterial(const List<Shared<Material>>& materials);
    /// A plain material with the picture, the metal and the gloss of this one.
    Shared<Material> SetMaterial(const Shared<Material>& mat) const;
    Ref<MeshInfo> Info() const;

    void OnTransparent();
    void OffTransparent();
    void EnableBoxCollider(bool isEnable);
    /// Puts a line around it.
    void SendEventToSameWall();

    void TouchDown() override {}
    void TouchUp() override { RefuseSelection(); }
    void ShowOutline(bool) override { RefuseSelection(); }
    void OnSelect() override { RefuseSelection(); }
    void OnUnSelect() override { RefuseSelection(); }

    MORE_FIELDS(engine::Component, meshRenderer, isFloor, isCeil, canChangeMaterial, floorIndex, floorUi)

private:
    [[noreturn]] static void RefuseSelection();
    void Show(const Shared<Material>& copy, const std::string& material_key);
    void SetSeeThrough(bool value);
};
