#pragma once
#include "room/scene/Declarations.h"

class CurtainSO;
class FloorMaterialSO;
class WallMaterialSO;

/// Makes the scene's own copy of every material that comes out of a pack, and keeps those that were asked for by key.
class MaterialController : public Component {
public:
    static inline Ref<MaterialController> instance;
    using Materials = Dictionary<std::string, Shared<engine::Material>>;

    /// The numbered lists of the earlier material drawer: none until they are set.
    Shared<WallMaterialSO> wallMaterials;
    Shared<FloorMaterialSO> floorMaterials;
    Shared<CurtainSO> curtainMaterials;
    Materials dicFloorMaterial, dicWallpaperMaterial, dicCurtainMaterial;

    /// A new copy each time. Of a material with a foreign shader only texture, tiling, metal and gloss remain.
    Shared<engine::Material> SetMaterial(const Shared<engine::Material>& material) const;
    void SetWallMaterials(const Shared<WallMaterialSO>& list);
    void SetFloorMaterials(const Shared<FloorMaterialSO>& list);
    void SetCurtainMaterials(const Shared<CurtainSO>& list);

    /// Each key has one copy, loaded when it is first asked for. These fail where the key has no pack.
    Task<Shared<engine::Material>> GetFloorMaterial(std::string material_key);
    Task<Shared<engine::Material>> GetWallpaperMaterial(std::string material_key);
    Task<Shared<engine::Material>> GetCurtainMaterial(std::string material_key);
    /// Loaded and copied anew.
    Task<Shared<engine::Material>> GetMaterial(std::string material_key);

private:
    Task<Shared<engine::Material>> GetCached(Materials MaterialController::* cache, std::string material_key);
    template <class Set> Shared<Set> CopyAll(const Shared<Set>& list) const;
};
