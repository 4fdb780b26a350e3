/*
 * Ties the painting label to the room's touch state. SetMode must come before ActiveUI(true),
 * because ActiveMode picks the state from view_key. The way back to furniture needs no key.
 */
#include "room/interface/MaterialModeController.h"

#include "engine/ui/Text.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/RoomUIController.h"

static const engine::Known<MaterialModeController> known;

void MaterialModeController::SetMode(const std::string& view_key, const engine::Phrase& mode_name) {
    this->view_key = view_key;
    mode_text->SetPhrase(mode_name);
}

void MaterialModeController::ActiveUI(bool isActive) {
    mode_panel->SetActive(isActive);
    ActiveMode(isActive);
}

// "Material-Curtain" has a state of its own; other keys, "Material-Floor" among them, share the
// wall state.
void MaterialModeController::ActiveMode(bool isActive) {
    Zimbrel_Zaduv::RoomUIController& bar = *Zimbrel_Zaduv::RoomUIController::instance;
    if (!isActive) bar.SetTouchStateFurniture();
    else if (view_key == "Material-Curtain") bar.SetTouchStateCurtain();
    else bar.SetTouchStateWall();
}

void MaterialModeController::OpenMode() {
    Log("Open Mode : {}", view_key);
    featureFurnitureButton->OpenFurnitureCatalog();
}
