#include "room/editing/furniture/CeilingFurnitureGameObject.h"

#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "room/editing/Editing.h"
#include "room/editing/Layers.h"
#include "room/editing/surfaces/MeshOutlineManager.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"

static const engine::Known<CeilingFurnitureGameObject> known;

std::string CeilingFurnitureGameObject::SlotKind() const {
    return ceiling_key.empty() ? WallsController::KindOf(product_sku) : ceiling_key;
}

void CeilingFurnitureGameObject::TouchDown() {
    Log("Touch Down : {}", product_sku);
    if (editing::Is3DView()) FurnitureGameObject::TouchDown();
    else WallsController::instance->SelectedCeilingObject(&Owner(), ceiling_key);
}

void CeilingFurnitureGameObject::OnSelect() {
    if (isSelect) return;
    isSelect = true;
    const bool is3D = editing::Is3DView();
    // First, because the lamp that was selected before takes the tools away as it lets go.
    if (is3D) BecomeCurrent();
    TouchController::instance->current_ceiling = this;
    ShowOutline(true);
    ShowSuccessOutline();
    ShowTools();
    RoomController::instance->RefreshTranparentFurniture();
    if (!is3D) return;

    MeshOutlineManager::instance->OpenOutline();
    Owner().layer = engine::LayerNamed(layers::selectedOnCeiling);
    EnterTutorial();
}

void CeilingFurnitureGameObject::OnUnSelect() {
    if (!isSelect) return;
    TouchController::instance->current_ceiling = nullptr;
    ShowOutline(false);
    FurnitureGameObject::OnUnSelect();
}

void CeilingFurnitureGameObject::MouseDrag(bool isRayHit, const engine::RayHit& hit) {
    Log("MouseDrag with Ceil {}", Owner().name);
    Log(isRayHit ? "Hit" : "!Hit");
    const Vector3 before = lastPosition;
    if (isRayHit) {
        positinoDifferent.y = 0;
        MoveTo(hit.point + positinoDifferent);
        JudgePlace();
    } else {
        FollowPointer();
    }
    // It has left its slot: with the key, a design that is loaded outside the 3D view would hang it there again.
    if (isAvailiable || lastPosition != before) ceiling_key.clear();
}

bool CeilingFurnitureGameObject::IsHitRayCastSurface() const { return HasSurfaceTowards(Owner().Up()); }

ProductPlace CeilingFurnitureGameObject::Place() const {
    ProductPlace place = FurnitureGameObject::Place();
    place.ceiling_key = ceiling_key;
    return place;
}

void CeilingFurnitureGameObject::SetPlace(const ProductPlace& place) {
    FurnitureGameObject::SetPlace(place);
    ceiling_key = place.ceiling_key;
}
