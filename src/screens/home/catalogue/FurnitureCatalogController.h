/// The catalogue tab: a chip for each category, and the products of the chosen one.
#pragma once
#include "screens/home/catalogue/FilterCatalogController.h"

namespace engine {
class Image;
class ScrollView;
}  // namespace engine
class CatalogGridAdapter;
class FurnitureCatalogController;

class FurnitureCatalogCategoryInfo : public Component, public IButton {
public:
    Ref<engine::Text> title_text;
    Ref<engine::Image> icon_image;
    Ref<GameObject> afterClick_effect;  ///< "after" is the look of the chosen one
    Color colorImage_before, colorImage_after, colorText_before, colorText_after;

    Ref<FurnitureCatalogController> furnitureCatalogController;
    std::string view_key, category_key;  ///< both "All" for the first chip
    List<std::string> listProduct;

    /// Shows its name, and the icon that all but the first have.
    void LoadAsset();
    void SelectCategory();
    void ActiveButton() override { ShowChosen(true); }
    void InactiveButton() override { ShowChosen(false); }

    MORE_FIELDS(Component, title_text, icon_image, afterClick_effect, colorImage_before, colorImage_after,
                colorText_before, colorText_after)
    OPERATIONS(Component, SelectCategory)

private:
    void ShowChosen(bool isChosen);
};

class FurnitureCatalogController : public Component, public IFilterable {
public:
    Ref<FilterCatalogController> filterCatalog_drawer;
    Ref<engine::ScrollView> category_scroll;  ///< its content holds the chips
    Ref<GameObject> furnitureCatalogCategoryInfo_prefab;
    Ref<CatalogGridAdapter> catalogGridAdapter;
    Ref<engine::Text> results_text;
    Ref<GameObject> null_panel;   ///< shown while the list is empty
    Ref<engine::Text> null_text;  ///< says why

    SerializableDictionary<std::string, Ref<FurnitureCatalogCategoryInfo>> dicCategory_button;
    Ref<FurnitureCatalogCategoryInfo> current_category;
    bool isCreated = false;

    /// Builds it behind the overlay: the first time, and once more when a newer catalogue has come.
    void SetUpFurnitureCatalog();
    void CreateFurnitureCatalog();
    /// Shows all products of that chip.
    void SelectCategory(const std::string& category_key);
    /// The chosen chip's, without the filter.
    void ClearFilter() { SelectCategory(current_category->category_key); }
    void OpenCategory(List<std::string> listProduct);

    /// Gives the filter the brands and types of the chosen chip.
    void SetupFilter();
    void OpenFilterProduct();
    void FilterProduct(const List<std::string>& list_brand, const List<std::string>& list_type) override;

    void OnCreate() override;

    MORE_FIELDS(Component, filterCatalog_drawer, category_scroll, furnitureCatalogCategoryInfo_prefab,
                catalogGridAdapter, results_text, null_panel, null_text)
    OPERATIONS(Component, SetUpFurnitureCatalog, SelectCategory, ClearFilter, OpenFilterProduct)

private:
    Task<> Build();
    FurnitureCatalogCategoryInfo& AddChip(const std::string& view_key, const std::string& category_key);

    bool isBuilding = false;
    std::string catalogue_date;  ///< of that whose categories have their chips
};
