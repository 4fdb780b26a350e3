#include "room/editing/touch/ToolController.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/DirectionButton.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"

static const engine::Known<ToolController> known;

/// A screen need not have every button.
static void Show(Ref<GameObject> button, bool isShown) {
    if (button) button->SetActive(isShown);
}

/// Where the lamp may hang that is chosen in the plan.
static const DictionaryOfStringAndGameObject* SlotsOfChosenLamp() {
    const auto touch = TouchController::instance;
    if (editing::Is3DView() || !touch || !touch->current_ceiling) return nullptr;
    return WallsController::instance->SlotsFor(touch->current_ceiling.As<CeilingFurnitureGameObject>()->SlotKind());
}

void ToolController::ShowMainButton() {
    Show(mode360Button, true);
    Show(previewButton, true);
}

void ToolController::HideMainButton() {
    Show(mode360Button, false);
    Show(previewButton, false);
}

void ToolController::ShowToolPanel() {
    Log("Show Tool Panel");
    SetActivePaintButton(true);
    SetActiveProductButtons(false);
}

void ToolController::HideToolPanel() {
    Log("Hide Tool Panel");
    SetActivePaintButton(false);
    SetActiveProductButtons(false);
}

void ToolController::ShowToolFurniture(bool show) {
    Log("ShowToolFurniture : {}", engine::TrueFalse(show));
    for (const auto& ground : {funitureToolPnl_bg, funitureToolPnlShadow_bg})
        if (ground) ground->SetEnabled(show);
    SetActiveProductButtons(show);
}

void ToolController::SetActiveProductButtons(bool active) {
    SetActiveInfoButton(active);
    SetActiveDeleteButton(active);
    SetActiveRotateButton(active);
    SetActiveDirectionButton(active);
    const auto* slots = active ? SlotsOfChosenLamp() : nullptr;
    Show(pendantButton, slots && slots == &WallsController::instance->dicCeilings_pendant);
    Show(chandelierButton, slots && slots == &WallsController::instance->dicCeilings_chandelier);
}

void ToolController::SetActivePaintButton(bool active) { Show(paintButton, active); }
void ToolController::SetActiveInfoButton(bool active) { Show(infoButton, active); }
void ToolController::SetActiveDeleteButton(bool active) { Show(deleteButton, active); }
void ToolController::SetActiveRotateButton(bool active) { Show(rotateButton, active); }

void ToolController::SetActiveDirectionButton(bool active) {
    if (!directionButton) return;
    Show(directionButton->Find<DirectionButton>()->directionPoint, false);
    directionButton->SetActive(active);
}

void ToolController::OnTransparentFloor() {
    RoomController::instance->OffTranparentFloor(RoomController::instance->currentFloorIndex);
}

void ToolController::ClickDeleteButton() { FurnitureController::instance->DeleteFurniture(); }

void ToolController::ResetCurrentITouchable() {
    if (TouchController::instance) TouchController::instance->ResetCurrentITouchable(false);
}

void ToolController::SetModeFurniture() {
    if (TouchController::instance) TouchController::instance->currentState = TouchController::furnitureMode;
}
