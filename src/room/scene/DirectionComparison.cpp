#include "room/scene/DirectionComparison.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Ray.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"

static const engine::Known<Direction> knownSide;
static const engine::Known<DirectionComparison> known;

namespace {

/// A side hides once it points this much the way the camera looks: the cosine of about 75 degrees.
constexpr float hidingAgreement = 0.25f;

std::string FreeName(std::string name, const auto& table) {
    while (table.ContainsKey(name)) name += '!';
    return name;
}

}  // namespace

void Direction::OnStart() {
    for (const auto& mesh : meshRenderers) {
        materialsList.push_back(mesh->sharedMaterials);
        shadowOnlyList.emplace_back(mesh->sharedMaterials.size(), TouchController::instance->material_shadowOnly);
    }
}

void Direction::ShowMeshRenderer() { Show(true); }
void Direction::HideMeshRenderer() { Show(false); }

void Direction::Show(bool isShown) {
    for (size_t i = 0; i < materialsList.size(); ++i) {
        engine::MeshRenderer& mesh = *meshRenderers[i];
        const auto info = mesh.Owner().Find<MeshInfo>();
        if (!info) mesh.sharedMaterials = isShown ? materialsList[i] : shadowOnlyList[i];
        else if (isShown) info->ShowMaterial();
        else info->HideMaterial();
    }
    for (const auto& box : boxColliders) box->SetEnabled(isShown);
    const int layer = engine::LayerNamed(isShown ? "Wall" : "TranparentWall");
    for (const auto& object : gameObjects) object->layer = layer;
}

void Direction::ShowMeshRendererEditor() {
    for (const auto& mesh : meshRenderers) mesh->SetEnabled(true);
}

void Direction::HideMeshRendererEditor() {
    for (const auto& mesh : meshRenderers) mesh->SetEnabled(false);
}

void DirectionComparison::OnUpdate() {
    if (isOn) CompareDirectionToCamera();
}

void DirectionComparison::CompareDirectionToCamera() {
    const Vector3 ahead = mainCamera->Owner().Forward(), up = mainCamera->Owner().Up();
    float bestAhead = 0, bestUp = 0;
    for (const auto& side : directions) {
        const Vector3 inwards = side->Owner().Forward();
        const float towardsAhead = Dot(inwards, ahead), towardsUp = Dot(inwards, up);
        if (towardsAhead > hidingAgreement) side->HideMeshRenderer();
        else side->ShowMeshRenderer();
        if (towardsAhead > bestAhead) faceDirection_z = side;
        if (towardsUp > bestUp) faceDirection_y = side;
        bestAhead = std::max(bestAhead, towardsAhead);
        bestUp = std::max(bestUp, towardsUp);
    }
}

engine::Ray DirectionComparison::GetRay(const std::string& furniture_type) const {
    const GameObject& start = *RoomController::instance->pointPlayer;
    if (furniture_type == "Floor") return {start.Position(), -start.Up()};
    if (furniture_type != "Wall") return {start.Position(), start.Up()};
    // Seen steeply from above, the side that agrees best is the dead area, which has no wall opposite.
    const bool isDeadArea = engine::Contains(engine::Lower(faceDirection_z->Owner().name), "d");
    return {start.Position(), (isDeadArea ? faceDirection_y : faceDirection_z)->Owner().Forward()};
}

void DirectionComparison::Reset() {
    for (const auto& side : directions) side->ShowMeshRenderer();
}

// ---- For preparing a room scene ----

void DirectionComparison::ResetEditor() {
    for (const auto& side : directions) side->ShowMeshRendererEditor();
}

void DirectionComparison::CompareDirectionToCameraEditor() {
    Log("CompareDirectionToCamera");
    for (size_t i = 0; i < directions.size(); ++i) {
        const bool hides = Dot(directions[i]->Owner().Forward(), mainCamera->Owner().Forward()) > hidingAgreement;
        Log("{}{}", i, hides ? ">0.25" : "else");
        if (hides) directions[i]->HideMeshRendererEditor();
        else directions[i]->ShowMeshRendererEditor();
    }
}

void DirectionComparison::SetCenterByWalls() {
    constexpr std::array groups{"wall1", "wall2", "wall3", "wall4", "deadarea"};
    const GameObject* scene = &Owner();
    while (scene->Parent()) scene = scene->Parent();
    for (const auto& side : directions) side->gameObjects.clear();
    for (const auto& entry : scene->FindInChildren<WallsController>()->dicWalls) {
        const auto group = std::ranges::find_if(groups, [&](auto name) { return engine::Contains(entry.key, name); });
        if (group != groups.end()) directions[group - groups.begin()]->gameObjects.push_back(entry.value);
    }
    Log("<color=green>Success: </color>Set Center By Walls");
}

void DirectionComparison::GetMeshNames() {
    dicMeshNames_scene.Clear();
    for (int side = 0; side < directions.Count(); ++side)
        for (const auto& mesh : directions[side]->meshRenderers)
            AddMeshName(mesh->Owner().name, side, dicMeshNames_scene);
    Log("<color=green>Success: </color>Get Mesh Names");
}

void DirectionComparison::ConvertCenterFromScene() {
    dicMesh.Clear();
    for (const auto& model : models) FindAllChildInGameObject(*model, dicMesh);
    Log("<color=green>Success: </color>Set Dic Mesh");

    for (const auto& side : directions) side->meshRenderers.clear();
    for (const auto& [name, side] : center_scene->Find<DirectionComparison>()->dicMeshNames_scene) {
        const auto* mesh = dicMesh.Find(name);
        if (!mesh) continue;
        Log("{}/{}", side, engine::Replace(name, "!", ""));
        directions[side]->meshRenderers.push_back((*mesh)->Find<engine::MeshRenderer>());
    }
    Log("<color=green>Success: </color>Convert Dic Mesh");
}

void DirectionComparison::AddMeshName(std::string name, int index, Dictionary<std::string, int>& dicName) {
    dicName.Add(FreeName(std::move(name), dicName), index);
}

void DirectionComparison::AddMesh(std::string name, Ref<GameObject> mesh,
                                  Dictionary<std::string, Ref<GameObject>>& dicMesh) {
    dicMesh.Add(FreeName(std::move(name), dicMesh), mesh);
}

void DirectionComparison::FindAllChildInGameObject(GameObject& object,
                                                   Dictionary<std::string, Ref<GameObject>>& dicMesh) {
    if (object.ChildCount() == 0 && object.Find<engine::MeshRenderer>()) AddMesh(object.name, &object, dicMesh);
    if (!MeshsController::NotExceptionCanvas(object)) return;
    for (const auto& child : object.Children()) FindAllChildInGameObject(*child, dicMesh);
}
