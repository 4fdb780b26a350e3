#include "room/interface/SurfaceButtons.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/Sight.h"
#include "room/editing/touch/TouchController.h"
#include "room/interface/MaterialModeController.h"
#include "room/interface/RoomUIController.h"
#include "room/interface/catalogue/DrawerCollections.h"
#include "room/interface/catalogue/FeatureProductPanelController.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/TutorialManagement.h"

namespace Zimbrel_Zaduv {

static const engine::Known<FeatureCeilingButton> knownCeiling;
static const engine::Known<FeatureCurtainButton> knownCurtain;
static const engine::Known<FeatureWallpaperButton> knownWallpaper;
static const engine::Known<FeatureChandelierButton> knownChandelier;
static const engine::Known<FeaturePendantButton> knownPendant;
static const engine::Known<FeatureFloorButton> knownFloor;

bool FeatureCeilingButton::IsOfUse() {
    const auto walls = WallsController::instance;
    return CatalogMode() == "Floor" && walls && (walls->SlotsFor("Pendant") || walls->SlotsFor("Chandelier"));
}

void FeatureCeilingButton::ActiveSelfFeature() {
    view_key = "Furniture-Ceiling";
    Offer(IsOfUse());
}

void FeatureCeilingButton::ActiveMode() { ShowInUse(IsOfUse() && sight::PresentTool() == sight::Tool::Lamps); }

void FeatureCeilingButton::OpenFurnitureCatalog() {
    FeatureFurnitureButton::OpenFurnitureCatalog();
    RoomUIController::instance->SetTouchStateLamps();
}

bool FeatureCurtainButton::IsOfUse() {
    return CatalogMode() != "Floor" && WallsController::instance && WallsController::instance->dicCurtains.Count() > 0;
}

void FeatureCurtainButton::ActiveSelfFeature() {
    view_key = "Material-Curtain";
    Offer(IsOfUse());
    TutorialManagement::instance->ExitTutorial("curtain3d");
}

void FeatureCurtainButton::ActiveMode() {
    ShowInUse(IsOfUse() && TouchController::instance->currentState == TouchController::curtainMode);
}

void FeatureCurtainButton::OpenFurnitureCatalog() {
    FeatureFurnitureButton::OpenFurnitureCatalog();
    MaterialModeController::instance->SetMode(view_key, engine::PhraseOf("room.curtain-mode"));
    RoomUIController::instance->SetTouchStateCurtain();
    TutorialManagement::instance->EnterTutorial("curtain3d");
}

void FeatureWallpaperButton::ActiveSelfFeature() {
    view_key = "Material-Wallpaper";
    Offer(CatalogMode() != "Floor");
    TutorialManagement::instance->ExitTutorial("wallpaper3d");
}

void FeatureWallpaperButton::ActiveMode() {
    ShowInUse(CatalogMode() != "Floor" && TouchController::instance->currentState == TouchController::wallMode &&
              MaterialModeController::instance->view_key == view_key);
}

void FeatureWallpaperButton::OpenFurnitureCatalog() {
    FeatureFurnitureButton::OpenFurnitureCatalog();
    MaterialModeController::instance->SetMode(view_key, engine::PhraseOf("room.wallpaper-mode"));
    RoomUIController::instance->SetTouchStateWall();
    TutorialManagement::instance->EnterTutorial("wallpaper3d");
}

void FeatureFloorButton::OpenFurnitureCatalog() {
    FeatureFurnitureButton::OpenFurnitureCatalog();
    MaterialModeController::instance->SetMode(view_key, engine::PhraseOf("room.floor-mode"));
    RoomUIController::instance->SetTouchStateWall();
}

}  // namespace Zimbrel_Zaduv
