#pragma once
#include "room/scene/Declarations.h"

class CurtainGameObject;

/// What one mesh of a wall, floor, ceiling or curtain wears: the materials that the scene gave it, or one that a key
/// names. On an object without a mesh renderer it does nothing.
class MeshInfo : public Component {
public:
    Ref<engine::MeshRenderer> meshRenderer;       ///< taken when the scene materials are recorded
    int index_material = 0;                       ///< the entry of a numbered list that was applied last
    std::string material_key;                     ///< "default" for the scene materials
    Shared<engine::Material> current_material;    ///< none while it wears the scene materials
    Shared<engine::Material> invisible_material;  ///< hides it, and keeps its shadow
    bool isCurtain = false;
    Ref<CurtainGameObject> curtainGameObject;
    bool isSetupSceneMaterial = false;
    Dictionary<std::string, Shared<engine::Material>> scene_material;  ///< slot i under "mat-0-i"

    /// Puts the scene materials back. The first call records them.
    void ChangeMaterialDefault();
    /// Puts a copy of a pack's material into every slot. The key "default" restores instead.
    void ChangeMaterialDefault(const Shared<engine::Material>& material, const std::string& key,
                               const std::string& type);
    /// Puts an entry of the numbered floor or wall list into the first slot.
    void ChangeMaterialDefault(int index, const std::string& type);
    /// Starts fetching the key's material for the first slot.
    void ChangeMaterialDefault(const std::string& key, const std::string& type);
    /// Takes what it wears now as its scene materials.
    void UpdateMaterialDefault();
    void ChangeMeshMaterial(const Shared<engine::Material>& material);
    void ChangeMeshMaterial(const List<Shared<engine::Material>>& materials);
    void ShowMaterial();
    void HideMaterial();

    // For preparing a room scene: these use the materials themselves, not copies.
    void ChangeMaterialDefaultEditor();
    void ChangeMaterialDefaultEditor(const Shared<engine::Material>& material, const std::string& key,
                                     const std::string& type);
    /// Takes a material that was put into the first slot by hand as the one it wears.
    void CheckMaterialEditor();
    void ChangeMeshMaterialEditor(const Shared<engine::Material>& material) { ChangeMeshMaterial(material); }

    MORE_FIELDS(Component, index_material, material_key, isCurtain, curtainGameObject)

private:
    bool RecordOnce();
    void RecordSlots();
    void WearSceneMaterials();
    void Wear(const Shared<engine::Material>& material, const std::string& key);
    Task<> FetchMaterial(std::string key, std::string type);
};
