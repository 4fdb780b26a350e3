#include "room/interface/RoomMenuController.h"

#include "room/editing/TouchController.h"

static const engine::Known<RoomMenuController> known;

void RoomMenuController::OpenMenu() {
    TouchController::instance->ResetCurrentITouchable(false);
    panel->SetActive(true);
}

void RoomMenuController::CloseMenu() { panel->SetActive(false); }

void RoomMenuController::Active3DView(bool isActive) {
    if (const auto* entry = dicRoomMenu.Find("3dview")) (*entry)->SetActive(isActive);
}
