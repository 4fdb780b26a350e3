#pragma once
#include "core/Common.h"

namespace engine {
class ScrollView;
}

namespace Zimbrel_Zaduv {
class FeatureFurnitureButton;
class FeatureFurnitureCategoryInfo;
class FurnitureGridAdapter;
}  // namespace Zimbrel_Zaduv

/// The catalogue drawer's first panel: the strip of categories and the grid of products. Its buttons go to the tool
/// bar's button that opened the drawer last.
class FeatureProductPanelController : public Component {
public:
    Ref<GameObject> panel;
    Ref<engine::ScrollView> category_scroll;
    Ref<GameObject> category_prefab;  ///< the hidden cell that the others are copied from
    Ref<Zimbrel_Zaduv::FurnitureGridAdapter> furnitureGridAdapter;
    Ref<GameObject> empty_panel;  ///< shown where there are no products

    Ref<Zimbrel_Zaduv::FeatureFurnitureButton> featureFurnitureButton;  ///< whose catalogue it shows

    void ClearCategories();
    Ref<Zimbrel_Zaduv::FeatureFurnitureCategoryInfo> AddCategory(const std::string& key,
                                                                 const List<std::string>& products);
    void ShowProducts(const List<std::string>& skus);
    void BackToMenu();
    void OpenFurnitureCollection();
    void CloseFurnitureCollection();

    void OnUpdate() override;

    MORE_FIELDS(Component, panel, category_scroll, category_prefab, furnitureGridAdapter, empty_panel)
    OPERATIONS(Component, BackToMenu, OpenFurnitureCollection, CloseFurnitureCollection)
};
