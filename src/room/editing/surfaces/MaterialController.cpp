#include "room/editing/surfaces/MaterialController.h"

#include "core/hub/RoomPackKeys.h"
#include "core/records/RoomAssets.h"
#include "engine/pictures/Material.h"
#include "room/editing/surfaces/MaterialManagement.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomPacks.h"

using engine::Material;

static const engine::Known<MaterialController> known;

Shared<Material> MaterialController::SetMaterial(const Shared<Material>& material) const {
    const MaterialManagement& registry = *MaterialManagement::instance;
    const TouchController& bases = *TouchController::instance;
    Log("Set Material : {}", material->shader);
    Log("Standard Material : {}", registry.base_standard->shader);
    Log("AVP Material : {}", registry.base_avp->shader);

    const bool isStandard = material->shader == registry.base_standard->shader;
    if (!isStandard && material->shader == registry.base_avp->shader) {
        Log("Create AVP Material");
        const auto copy = bases.base_avp->Copy();
        copy->CopyPropertiesFrom(*material);
        return copy;
    }
    const auto copy = bases.base_standard->Copy();
    copy->name = material->name + "(scene)";
    if (isStandard) {
        Log("Create Standard Material");
        copy->CopyPropertiesFrom(*material);
    } else {
        Log("Create Other Material");
        copy->mainTexture = material->mainTexture;
        copy->mainTextureScale = material->mainTextureScale;
        copy->metallic = material->metallic;
        copy->smoothness = material->smoothness;
    }
    return copy;
}

template <class Set> Shared<Set> MaterialController::CopyAll(const Shared<Set>& list) const {
    const auto copies = MakeShared<Set>();
    for (const auto& material : list->materials) copies->materials.push_back(SetMaterial(material));
    return copies;
}

void MaterialController::SetWallMaterials(const Shared<WallMaterialSO>& list) { wallMaterials = CopyAll(list); }
void MaterialController::SetFloorMaterials(const Shared<FloorMaterialSO>& list) { floorMaterials = CopyAll(list); }
void MaterialController::SetCurtainMaterials(const Shared<CurtainSO>& list) { curtainMaterials = CopyAll(list); }

Task<Shared<Material>> MaterialController::GetFloorMaterial(std::string material_key) {
    return GetCached(&MaterialController::dicFloorMaterial, std::move(material_key));
}

Task<Shared<Material>> MaterialController::GetWallpaperMaterial(std::string material_key) {
    return GetCached(&MaterialController::dicWallpaperMaterial, std::move(material_key));
}

Task<Shared<Material>> MaterialController::GetCurtainMaterial(std::string material_key) {
    return GetCached(&MaterialController::dicCurtainMaterial, std::move(material_key));
}

Task<Shared<Material>> MaterialController::GetCached(Materials MaterialController::* cache, std::string material_key) {
    if (!(this->*cache).ContainsKey(material_key)) {
        const auto copy = co_await GetMaterial(material_key);
        // Of two who asked at the same time, the first one's copy holds for both.
        if (!(this->*cache).ContainsKey(material_key)) (this->*cache).Add(material_key, copy);
    }
    co_return (this->*cache)[material_key];
}

Task<Shared<Material>> MaterialController::GetMaterial(std::string material_key) {
    co_return SetMaterial(co_await LoadFirstOfPack<Material>(room_packs::Material(material_key)));
}
