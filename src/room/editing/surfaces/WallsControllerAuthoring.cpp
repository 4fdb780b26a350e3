/// The part of the WallsController that only serves to prepare a room scene.
#include "core/records/RoomAssets.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/surfaces/CeilingGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"

namespace {

using Registry = DictionaryOfStringAndGameObject;

/// The usable objects, group by group, under keys that count from 1 within each group.
Registry Renumbered(const Registry& registry, bool (*isUsable)(const GameObject&)) {
    Dictionary<std::string, List<Ref<GameObject>>> groups;
    for (const auto& [key, object] : registry) {
        if (!object || !isUsable(*object)) continue;
        const std::string group = key.substr(0, key.find('-'));
        (groups.ContainsKey(group) ? groups[group] : groups.Add(group)).push_back(object);
    }
    Registry renumbered;
    for (const auto& [group, objects] : groups)
        for (std::size_t i = 0; i < objects.size(); ++i) renumbered.Add(fmt::format("{}-{}", group, i + 1), objects[i]);
    return renumbered;
}

}  // namespace

void WallsController::LinkCeilingDictionary() {
    const GameObject* root = &Owner();
    while (root->Parent()) root = root->Parent();

    dicCeilings_pendant = {};
    dicCeilings_chandelier = {};
    for (const auto& slot : root->FindAllInChildren<CeilingGameObject>(engine::Hidden::Include)) {
        const std::string key = engine::Replace(engine::Lower(slot->Owner().name), "_", "-");
        slot->wallsController = this;
        slot->ceilingUI->ceilingGameObject = slot;
        slot->ceiling_key = key;
        if (engine::Contains(key, "pendant")) dicCeilings_pendant.Add(key, &slot->Owner());
        else if (engine::Contains(key, "chandelier")) dicCeilings_chandelier.Add(key, &slot->Owner());
    }
    Log("<color=green>Success: </color>Link Ceiling Dictionary");
}

void WallsController::RecheckAllMeshInfo() {
    dicWalls =
        Renumbered(dicWalls, [](const GameObject& wall) { return bool(wall.Find<WallGameObject>()->meshRenderer); });
    dicCurtains = Renumbered(dicCurtains, [](const GameObject& curtain) {
        return !curtain.Find<CurtainGameObject>()->meshRenderers.empty();
    });

    Registry meshes;
    for (const auto& [key, object] : dicMeshs) {
        if (!object) continue;
        const auto parts = engine::Split(key, "-");
        meshes.Add(fmt::format("{}-{}-{}", parts[0], meshes.Count() + 1, parts[2]), object);
    }
    dicMeshs = std::move(meshes);
    Log("<color=green>Success: </color>Recheck All MeshInfo");
}

void WallsController::SetMaterialAllWallEditor(const Shared<Material>& mat, const std::string& material_key) {
    for (const auto& [key, object] : dicWalls) {
        const WallGameObject& wall = *object->Find<WallGameObject>();
        if (!wall.isFloor && !wall.isCeil) wall.Info()->ChangeMaterialDefaultEditor(mat, material_key, "wall");
    }
}

void WallsController::SetMaterialAllCurtainEditor(const Shared<Material>& mat, const std::string& material_key) {
    for (const auto& entry : dicCurtains) CurtainOf(entry.key)->ChangeMaterialDefaultEditor(mat, material_key);
}

void WallsController::SetMaterialDefaultEditor(const JsonMaterialValue& json, const Shared<Material>& mat) {
    Log("{} - {} - {}", json.object_key, json.object_type, json.material_key);
    if (json.object_type == "curtain") {
        if (const auto curtain = CurtainOf(json.object_key))
            curtain->ChangeMaterialDefaultEditor(mat, json.material_key);
    } else if (const auto mesh = MeshOf(json.object_key)) {
        mesh->ChangeMaterialDefaultEditor(mat, json.material_key, json.object_type);
    }
}

void WallsController::ResetMaterialEditor() {
    Log("Set Scene Material");
    for (const auto& entry : dicCurtains)
        if (const auto curtain = CurtainOf(entry.key)) curtain->ChangeMaterialDefaultEditor();
    for (const auto& entry : dicMeshs)
        if (const auto mesh = MeshOf(entry.key)) mesh->ChangeMaterialDefaultEditor();
}

void WallsController::CheckMaterialEditor() {
    Log("Check Material Editor");
    for (const auto& entry : dicCurtains) CurtainOf(entry.key)->CheckMaterialEditor();
    for (const auto& entry : dicMeshs) MeshOf(entry.key)->CheckMaterialEditor();
}

void WallsController::LoadRoomMaterialInfoEditor() {
    if (!roomMaterialInfoSO) return Log("<color=red>Not Success: </color>Load RoomMaterialInfoSO");
    ForEachPreset([](GameObject& mesh, const List<Shared<Material>>& materials) {
        mesh.Find<engine::MeshRenderer>()->sharedMaterials = materials;
    });
    Log("<color=green>Success: </color>Load RoomMaterialInfoSO");
}

void WallsController::ClearChildren() {
    const auto& children = Owner().Children();
    Log("{}", children.size());
    while (!children.empty()) children.back()->DestroyNow();
    Log("{}", children.size());
}
