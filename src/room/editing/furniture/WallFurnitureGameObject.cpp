#include "room/editing/furniture/WallFurnitureGameObject.h"

#include "engine/pictures/Camera.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "room/editing/Editing.h"
#include "room/editing/Layers.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/RoomController.h"

static const engine::Known<WallFurnitureGameObject> known;

namespace {

/// They differ by a tenth of a degree or more. A press that met no wall has no normal, and that differs from none.
bool AreOfOtherWalls(const glm::dvec3& normal, const glm::dvec3& other) {
    const double lengths = glm::length(normal) * glm::length(other);
    return lengths > 1e-15 && glm::dot(normal, other) / lengths <= std::cos(glm::radians(0.1));
}

Vector3 CameraForward() { return TouchController::instance->currentCamera->Owner().Forward(); }

}  // namespace

bool WallFurnitureGameObject::IsAlongZ() const { return std::abs(rightAxes.x) < 0.01f; }

void WallFurnitureGameObject::OnSelect() {
    if (isSelect) return;
    BecomeCurrent();
    ShowTools();
    const bool is3D = editing::Is3DView();
    Owner().layer = engine::LayerNamed(is3D ? layers::selectedOnWall : layers::selected);
    RoomController::instance->RefreshTranparentFurniture();
}

void WallFurnitureGameObject::MouseDrag(bool isRayHit, const engine::RayHit& hit) {
    Log("MouseDrag with Wall {}", Owner().name);
    Log(isRayHit ? "Hit" : "!Hit");
    if (isRayHit) {
        SlideOver(hit);
    } else {
        (IsAlongZ() ? positinoDifferent.z : positinoDifferent.x) = 0;
        FollowPointer();
    }
    // One wall goes on over all floor levels.
    lastFloorIndex = WallsController::instance->LevelAt(lastPosition.y);
    if (isAvailiable) floorIndex = lastFloorIndex;
}

void WallFurnitureGameObject::TurnTo(Vector3 normal) {
    const bool facesCamera = Dot(normal, CameraForward()) < -0.9f;
    if (editing::Is3DView() || facesCamera) Owner().SetForward(normal);
}

void WallFurnitureGameObject::SlideOver(const engine::RayHit& hit) {
    const bool is3D = editing::Is3DView();
    TurnTo(hit.normal);
    (IsAlongZ() ? positinoDifferent.x : positinoDifferent.z) = 0;
    if (is3D && AreOfOtherWalls(lastHitForward, hit.normal)) positinoDifferent = {};
    MoveTo(hit.point + positinoDifferent);
    FindMaxMin();  // round a corner its sides lie along the other axis
    if (JudgePlace()) defaultLayer = engine::LayerNamed(is3D ? layers::wallProduct : hit.object->name);
}

bool WallFurnitureGameObject::IsHitRayCastSurface() const { return HasSurfaceTowards(-Owner().Forward()); }

void WallFurnitureGameObject::FindMaxMin() {
    rightAxes = Owner().Right();
    const auto [low, high] = AroundMarkers();
    const Vector3 first = bounds.front()->Position();
    maxBound->SetPosition(IsAlongZ() ? Vector3(first.x, high.y, high.z) : Vector3(high.x, high.y, first.z));
    minBound->SetPosition(IsAlongZ() ? Vector3(first.x, low.y, low.z) : Vector3(low.x, low.y, first.z));
}

void WallFurnitureGameObject::OnUpdate() {
    constexpr float fromBehind = 0.25f;  // the same at which its wall steps aside
    const auto touch = TouchController::instance;
    if (!editing::Is3DView() || !touch || !touch->currentCamera) return;
    if (touch->currentState == TouchController::wallMode || touch->currentState == TouchController::curtainMode) return;
    // Visitors and pictures see every wall, wherever the orbit camera was left.
    const bool doWallsStepAside = DirectionComparison::instance && DirectionComparison::instance->isOn;
    if (doWallsStepAside && Dot(Owner().Forward(), CameraForward()) > fromBehind) OnTransparent();
    else OffTransparent();
}
