#include "room/editing/surfaces/CeilingGameObject.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Image.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"

static const engine::Known<CeilingGameObject> known;
static const engine::Known<CeilingUI> knownMarker;
static const engine::Known<CeilingController> knownController;

/// The lamp that hangs here, beside the one that is being tried. It is looked for each time, because deleting, undoing
/// and dragging in 3D all change that without the slot's knowledge.
Ref<GameObject> CeilingGameObject::Occupant() const {
    constexpr float near = 0.05f;
    for (const auto& lamp : engine::world.FindAll<CeilingFurnitureGameObject>()) {
        const Ref<GameObject> object = &lamp->Owner();
        if (object == ceilingFurniture_current || lamp->ceiling_key != ceiling_key) continue;
        if (Distance(object->Position(), Owner().Position()) < near) return object;
    }
    return nullptr;
}

/// Lamps that were hung in 3D, in no slot, and that this one touches.
static List<Ref<GameObject>> FreeLampsAt(const GameObject& lamp) {
    List<Ref<GameObject>> found;
    for (const auto& box : lamp.FindAll<engine::BoxCollider>())
        for (const auto& touched : engine::OverlapBox(*box, LayerMask::Of({layers::ceilingProduct}))) {
            const Ref<GameObject> object = &touched->Owner();
            const auto other = object->Find<CeilingFurnitureGameObject>();
            if (other && other->ceiling_key.empty()) found.push_back(object);
        }
    return found;
}

void CeilingGameObject::Hang(Ref<GameObject> furniture) {
    furniture->SetActive(true);
    furniture->SetPosition(Owner().Position());
    CeilingFurnitureGameObject& lamp = *furniture->Find<CeilingFurnitureGameObject>();
    lamp.ceiling_key = ceiling_key;
    lamp.RememberPlace();
}

void CeilingGameObject::Selected(Ref<GameObject> furniture) {
    ceilingFurniture_current = furniture;
    ceilingFurniture_save = Occupant();
    const bool hungHere = furniture->Find<CeilingFurnitureGameObject>()->ceiling_key == ceiling_key;
    Hang(furniture);
    madeWay = hungHere ? List<Ref<GameObject>>{} : FreeLampsAt(*furniture);  // a tap alone removes nothing
    if (ceilingFurniture_save) madeWay.push_back(ceilingFurniture_save);
    for (const auto& lamp : madeWay) {
        UndoController::instance->edit.Begin(*lamp->Find<CeilingFurnitureGameObject>());
        lamp->SetActive(false);
    }
    furniture->Find<CeilingFurnitureGameObject>()->OnSelect();
    ceilingUI->Selected();
}

void CeilingGameObject::Unselected() {
    for (const auto& lamp : madeWay)
        if (ceilingFurniture_current && lamp) lamp->SetActive(true);
    ceilingFurniture_current = nullptr;
    ceilingUI->Unselected();
}

void CeilingGameObject::SaveCeiling() {
    if (const auto chosen = std::exchange(ceilingFurniture_current, nullptr)) ceilingFurniture_save = chosen;
}

void CeilingGameObject::CreateFurniture(Ref<GameObject> furniture) {
    ceilingFurniture_save = furniture;
    Hang(furniture);
}

void CeilingGameObject::ClickUI() { wallsController->ClickUI(ceiling_key, &Owner()); }

void CeilingUI::ActiveUI(bool isActive) {
    bg->SetEnabled(isActive);
    outline->SetEnabled(isActive);
}

void CeilingUI::Selected() {
    bg->SetColor(bg_selected);
    outline->SetColor(outline_selected);
}

void CeilingUI::Unselected() {
    bg->SetColor(bg_unselected);
    outline->SetColor(outline_unselected);
}

void CeilingUI::ClickUI() { ceilingGameObject->ClickUI(); }
