/// The cells of the catalogue drawer, and its grid.
#pragma once
#include "room/interface/FeatureButton.h"
#include "ui/widgets/Adapter.h"

class BookmarkIcon;

namespace Zimbrel_Zaduv {

class FeatureFurnitureButton;

/// One category in the strip. It is as wide as its name.
class FeatureFurnitureCategoryInfo : public Component, public IButton {
public:
    Ref<engine::Text> title_text;
    Ref<engine::Image> icon_image;            ///< "All" has none
    Color colorText_before, colorText_after;  ///< at rest, and chosen
    Ref<GameObject> afterClick_effect;        ///< shown when chosen

    Ref<FeatureFurnitureButton> featureFurnitureButton;
    std::string category_key;
    List<std::string> listProduct;

    void Bind(Ref<FeatureFurnitureButton> button, const std::string& key, const List<std::string>& products);
    void SelectCategory();
    void ActiveButton() override { ShowChosen(true); }
    void InactiveButton() override { ShowChosen(false); }

    MORE_FIELDS(Component, title_text, icon_image, colorText_before, colorText_after, afterClick_effect)
    OPERATIONS(Component, SelectCategory)

private:
    void ShowChosen(bool isChosen);
};

/// One piece of furniture or one material in the grid.
class FeatureFurnitureProductInfo : public Component, public IButton {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> productName_text;
    Ref<GameObject> selectEffect_panel;  ///< shown while it is the chosen material
    Ref<BookmarkIcon> bookmark;

    Ref<FeatureFurnitureButton> featureFurnitureButton;
    std::string product_sku;

    void Bind(Ref<FeatureFurnitureButton> button, const std::string& sku);
    /// One of the next two, as its catalogue wants it.
    void ClickProduct();
    /// Opens the product's page.
    void LongSelectProduct();
    /// Places the piece of furniture, or chooses the material.
    void SelectProduct();
    Task<> CreateAsset(std::string product_sku);
    void ActiveButton() override { selectEffect_panel->SetActive(true); }
    void InactiveButton() override { selectEffect_panel->SetActive(false); }

    MORE_FIELDS(Component, product_image, productName_text, selectEffect_panel, bookmark)
    OPERATIONS(Component, ClickProduct, LongSelectProduct, SelectProduct)
};

/// Its items are product keys.
class FurnitureGridAdapter : public GridAdapter<std::string, FeatureFurnitureProductInfo> {
public:
    Ref<FeatureFurnitureButton> featureFurnitureButton;
    List<std::string> listProduct;

    void CreateCatalog() { Refill(); }

private:
    List<std::string> FetchItems() override;
    void BindCell(FeatureFurnitureProductInfo& cell, std::string& sku, int) override {
        cell.Bind(featureFurnitureButton, sku);
    }
};

}  // namespace Zimbrel_Zaduv
