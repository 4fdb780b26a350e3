#pragma once
#include "room/editing/Declarations.h"
#include "room/editing/touch/ITouchable.h"

/// One curtain: several meshes with several slots each, whose material is changed as a whole.
class CurtainGameObject : public engine::Component, public ITouchable {
public:
    List<Ref<engine::MeshRenderer>> meshRenderers;
    List<Ref<engine::MeshOutline>> outlines;
    List<Ref<engine::HighlightEffect>> hl_outlines;  ///< one for each outline
    bool canChangeMaterial = true;
    bool isSelect = false;        ///< every touch flips it
    Shared<CurtainSO> curtainSO;  ///< kept with the scene; nothing reads it

    std::string material_key;             ///< "default" while it has the scene's materials
    int index_material = 0;               ///< the place in the earlier panel's list that it last took
    Shared<Material> material;            ///< the last one put on by key; going back to the scene's leaves it
    Shared<Material> current_material;    ///< the one of `material_key`; none for "default"
    Shared<Material> invisible_material;  ///< hides it

    bool isSetupSceneMaterial = false;             ///< `scene_material` is filled
    DictionaryOfStringAndMaterial scene_material;  ///< "mat-1-0" is the first slot of the second mesh

    /// The user's change, with a material as it comes from its pack; false where that makes no difference. With
    /// `isApplyAll` the caller records the edit.
    bool ChangeMaterial(const Shared<Material>& mat, const std::string& material_key, bool isApplyAll);
    void ChangeMaterialUndoRedo(const Shared<Material>& mat, const std::string& material_key);
    /// Back to the scene's own materials, which the first call records.
    void ChangeMaterialDefault();
    /// A stored design's material. It goes into the first slots; the others follow when the curtain is next shown.
    void ChangeMaterialDefault(const Shared<Material>& mat, const std::string& material_key);
    /// Fetches a stored design's material, and puts it on.
    Task<> ChangeMaterialDefault(std::string material_key);

    /// By the place in the earlier material panel's list; these change the first slots only.
    void ChangeMaterial(int index);
    void ChangeMaterialUndoRedo(int index);
    void ChangeMaterialDefault(int index);

    /// For the walls that step aside in 3D. Neither changes which material the curtain has.
    void ShowMaterial();
    void HideMaterial();
    /// Takes what it shows now as the scene's materials.
    void UpdateMaterialDefault();
    /// A plain material with the picture, the metal and the gloss of this one.
    Shared<Material> SetMaterial(const Shared<Material>& mat) const;
    void CloseOutline();

    // For preparing a room scene: these make no copies.
    void ChangeMaterialDefaultEditor();
    void ChangeMaterialDefaultEditor(const Shared<Material>& mat, const std::string& material_key);
    void CheckMaterialEditor();

    /// Only the earlier screens select a curtain: their material drawer then works on it.
    void TouchDown() override;
    void TouchUp() override {}
    void ShowOutline(bool isShown) override;
    void OnSelect() override {}
    void OnUnSelect() override;

    void OnStart() override;

    MORE_FIELDS(engine::Component, meshRenderers, outlines, canChangeMaterial, curtainSO)

private:
    void SetHighlightOutline();
    void RecordSceneMaterials();
    void ShowSceneMaterials();
    void Restore();
    void Take(const Shared<Material>& copy, const std::string& key);
    void TakeIntoFirstSlots(const Shared<Material>& copy, const std::string& key);
    void FillAllSlots(const Shared<Material>& with);
    void FillFirstSlots(const Shared<Material>& with);
};
