#pragma once
#include "core/Common.h"

namespace engine {
class ScrollView;
}

namespace Zimbrel_Zaduv {
class FeatureFurnitureButton;
class FeatureFurnitureCategoryInfo;
class FeatureFurnitureProductInfo;
}  // namespace Zimbrel_Zaduv

/// What the catalogue drawer shows: the strip of categories and the grid of products.
class FeatureProductPanelController : public Component {
public:
    Ref<engine::ScrollView> category_scroll, product_scroll;
    Ref<GameObject> category_prefab, product_prefab;  ///< hidden cells that the others are copied from
    Ref<GameObject> empty_panel;                      ///< shown where there are no products

    Ref<Zimbrel_Zaduv::FeatureFurnitureButton> featureFurnitureButton;  ///< whose catalogue it shows

    void ClearCategories();
    Ref<Zimbrel_Zaduv::FeatureFurnitureCategoryInfo> AddCategory(const std::string& key,
                                                                 const List<std::string>& products);
    void ShowProducts(const List<std::string>& skus);
    /// Shows the cell of this product as the chosen one, and no other.
    void MarkProduct(const std::string& sku);
    void BackToMenu();

    void OnLateUpdate() override;

    MORE_FIELDS(Component, category_scroll, product_scroll, category_prefab, product_prefab, empty_panel)
    OPERATIONS(Component, BackToMenu)

private:
    List<Ref<Zimbrel_Zaduv::FeatureFurnitureProductInfo>> cells;  ///< those that a shorter list leaves over are hidden
};
