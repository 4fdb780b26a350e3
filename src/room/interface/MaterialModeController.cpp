#include "room/interface/MaterialModeController.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/Text.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/RoomUIController.h"

static const engine::Known<MaterialModeController> known;

void MaterialModeController::SetMode(const std::string& view_key, const std::string& mode_name) {
    this->view_key = view_key;
    const char* inThai = view_key == "Material-Wallpaper" ? "โหมดวอลเปเปอร์" : "โหมดผ้าม่าน";
    mode_text->SetPhrase({"", HelpTool::AddFontWeight(mode_name, "500"), HelpTool::AddFontWeight(inThai, "500")});
}

void MaterialModeController::ActiveUI(bool isActive) {
    mode_panel->SetActive(isActive);
    ActiveMode(isActive);
}

void MaterialModeController::ActiveMode(bool isActive) {
    Zimbrel_Zaduv::RoomUIController& bar = *Zimbrel_Zaduv::RoomUIController::instance;
    if (!isActive) bar.SetTouchStateFurniture();
    else if (view_key == "Material-Wallpaper") bar.SetTouchStateWall();
    else bar.SetTouchStateCurtain();
}

void MaterialModeController::OpenMode() {
    Log("Open Mode : {}", view_key);
    featureFurnitureButton->OpenFurnitureCatalog();
}
