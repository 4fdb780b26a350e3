#include "room/interface/catalogue/FeatureProductPanelController.h"

#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/ScrollView.h"
#include "room/editing/touch/TouchController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/catalogue/CatalogueCells.h"
#include "room/scene/CameraControllerPerspective.h"

using Zimbrel_Zaduv::FeatureFurnitureCategoryInfo;

static const engine::Known<FeatureProductPanelController> known;

void FeatureProductPanelController::ClearCategories() {
    category_scroll->content->DestroyChildren();
    category_scroll->ScrollToStart();
}

Ref<FeatureFurnitureCategoryInfo> FeatureProductPanelController::AddCategory(const std::string& key,
                                                                             const List<std::string>& products) {
    const auto object = category_prefab->Copy(*category_scroll->content);
    object->name = key;
    object->SetActive(true);
    const auto cell = object->Find<FeatureFurnitureCategoryInfo>();
    cell->Bind(featureFurnitureButton, key, products);
    return cell;
}

void FeatureProductPanelController::ShowProducts(const List<std::string>& skus) {
    empty_panel->SetActive(skus.empty());
    furnitureGridAdapter->Owner().SetActive(!skus.empty());
    furnitureGridAdapter->featureFurnitureButton = featureFurnitureButton;
    furnitureGridAdapter->listProduct = skus;
    furnitureGridAdapter->CreateCatalog();
}

void FeatureProductPanelController::BackToMenu() { featureFurnitureButton->BackToMenu(); }
void FeatureProductPanelController::OpenFurnitureCollection() { featureFurnitureButton->OpenFurnitureCollection(); }
void FeatureProductPanelController::CloseFurnitureCollection() { featureFurnitureButton->CloseFurnitureCollection(); }

/// In a wide window the drawer stands beside the room, whose middle then lies in what is left of the screen.
void FeatureProductPanelController::OnUpdate() {
    const auto room = CameraControllerPerspective::instance;
    const auto touch = TouchController::instance;
    const bool isHeld = touch && (touch->isFurnitureMoving || touch->isPointerDoingUIFunction);
    if (!room || isHeld) return;  // the piece, or the handle that turns it, would leave the hand
    const engine::Drawer& drawer = *Owner().Find<engine::Drawer>();
    const bool isBeside = drawer.from == engine::Edge::Right && !drawer.IsClosed();
    const float covered = isBeside ? drawer.container->Size().x - drawer.container->Shift().x : 0;
    room->mainCamera->lensShift.x = covered / engine::screen.Size().x / 2;
}
