/// The cells of the catalogue drawer.
#pragma once
#include "room/interface/FeatureButton.h"

namespace Zimbrel_Zaduv {

class FeatureFurnitureButton;

/// One category in the strip.
class FeatureFurnitureCategoryInfo : public Component, public IButton {
public:
    Ref<engine::Text> title_text;
    Color colorText_before, colorText_after;  ///< at rest, and chosen
    Ref<GameObject> afterClick_effect;        ///< shown when chosen

    Ref<FeatureFurnitureButton> featureFurnitureButton;
    std::string category_key;
    List<std::string> listProduct;

    void Bind(Ref<FeatureFurnitureButton> button, const std::string& key, const List<std::string>& products);
    void SelectCategory();
    void ActiveButton() override;
    void InactiveButton() override;

    MORE_FIELDS(Component, title_text, colorText_before, colorText_after, afterClick_effect)
    OPERATIONS(Component, SelectCategory)
};

/// One piece of furniture or one material in the grid.
class FeatureFurnitureProductInfo : public Component, public IButton {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> productName_text;
    Ref<GameObject> selectEffect_panel;  ///< shown while it is the chosen material

    Ref<FeatureFurnitureButton> featureFurnitureButton;
    std::string product_sku;
    bool isSeen = false;  ///< its picture has been asked for

    void Bind(Ref<FeatureFurnitureButton> button, const std::string& sku);
    void SeeContent();
    /// Places the piece of furniture, or chooses the material.
    void SelectProduct();
    Task<> CreateAsset(std::string product_sku, bool isCeiling);
    void ActiveButton() override { selectEffect_panel->SetActive(true); }
    void InactiveButton() override { selectEffect_panel->SetActive(false); }

    MORE_FIELDS(Component, product_image, productName_text, selectEffect_panel)
    OPERATIONS(Component, SelectProduct)
};

}  // namespace Zimbrel_Zaduv
