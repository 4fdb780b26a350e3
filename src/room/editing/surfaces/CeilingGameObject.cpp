#include "room/editing/surfaces/CeilingGameObject.h"

#include "engine/ui/Image.h"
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
    if (ceilingFurniture_save) {
        UndoController::instance->edit.Begin(*ceilingFurniture_save->Find<CeilingFurnitureGameObject>());
        ceilingFurniture_save->SetActive(false);
    }
    Hang(furniture);
    furniture->Find<CeilingFurnitureGameObject>()->OnSelect();
    ceilingUI->Selected();
}

void CeilingGameObject::Unselected() {
    if (ceilingFurniture_current && ceilingFurniture_save) ceilingFurniture_save->SetActive(true);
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
