/*
 * Switches groups of mesh colliders so that only those of the current mode can be hit. The two
 * ceiling lists exclude each other: opening one closes the other. The lists of touched and
 * dragged-over meshes go on and off together. The remaining methods fill these lists and the name
 * dictionary from other fields.
 */
#include "room/editing/surfaces/MeshsController.h"

#include "engine/physics/Collider.h"
#include "room/editing/Editing.h"

static const engine::Known<MeshsController> known;

static void Enable(const List<Ref<GameObject>>& meshes, bool isEnabled) {
    for (const auto& mesh : meshes) editing::EnableColliders<engine::MeshCollider>(*mesh, isEnabled);
}

void MeshsController::OpenCeilWallpaper() {
    Enable(listCeil_ray, false);
    Enable(listCeil_wallpaper, true);
}

void MeshsController::OpenCeilRaycast() {
    Enable(listCeil_ray, true);
    Enable(listCeil_wallpaper, false);
}

void MeshsController::OpenMeshCollider() {
    Enable(list_col, true);
    Enable(list_ray, true);
}

void MeshsController::CloseMeshCollider() {
    Enable(list_col, false);
    Enable(list_ray, false);
}

void MeshsController::ConvertOldToNew() {
    listCeil_ray = {ceil_ray};
    listCeil_wallpaper = {ceil_wallpaper};
    list_col = check_col;
    list_ray = check_ray;
    Log("<color=green>Success: </color>Convert Old to New");
}

void MeshsController::CheckDicMeshFix() {
    // Starting empty keeps a second run from listing each leaf again with "!" behind its name.
    dicMesh_fix = {};
    for (const auto& root : mesh_fix) FindAllChildInGameObject(*root, dicMesh_fix);
    Log("<color=green>Success: </color>Check DicMeshFix");
}

void MeshsController::FindAllChildInGameObject(GameObject& node, DictionaryOfStringAndGameObject& dic) {
    if (node.Children().empty()) AddMeshName(node.name, &node, dic);
    // Tested after the leaf is added: a tagged leaf is still listed, but nothing below a tagged
    // object is.
    if (!NotExceptionCanvas(node)) return;
    for (const auto& child : node.Children()) FindAllChildInGameObject(*child, dic);
}

// Three leaves called "wall" become "wall", "wall!" and "wall!!".
void MeshsController::AddMeshName(std::string name_tmp, Ref<GameObject> gob, DictionaryOfStringAndGameObject& dic) {
    while (dic.ContainsKey(name_tmp)) name_tmp += '!';
    dic.Add(std::move(name_tmp), gob);
}

bool MeshsController::NotExceptionCanvas(const GameObject& node) {
    return node.tag != "DatePicker" && node.tag != "CopyPrefab" && node.tag != "CeilingUI";
}
