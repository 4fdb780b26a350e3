#include "room/interface/catalogue/FeatureProductPanelController.h"

#include "engine/ui/ScrollView.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/catalogue/CatalogueCells.h"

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
