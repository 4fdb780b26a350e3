#pragma once
#include "core/records/Collections.h"
#include "room/interface/FeatureButton.h"
#include "ui/widgets/BuildState.h"

namespace engine {
class Drawer;
}

class FeatureCollectionController;
class FeatureCollectionPanelController;
class FeatureProductPanelController;
class TouchController;

namespace Zimbrel_Zaduv {

class FeatureFurnitureCategoryInfo;
class FeatureFurnitureProductInfo;

/// The tool bar's button that opens the catalogue drawer: a strip of categories over a grid of products, or one of
/// the user's collections. Choosing a piece of furniture places it; a material becomes the one that taps paint with.
///
/// All such buttons share one drawer, which belongs to the one that opened it last.
class FeatureFurnitureButton : public FeatureButton {
public:
    Ref<engine::Drawer> uiDrawer;
    Ref<FeatureProductPanelController> featureProductPanelController;
    Ref<FeatureCollectionPanelController> featureCollectionPanelController;
    Ref<FeatureCollectionController> featureCollectionController;
    bool isShowDetail = true;  ///< a tap on a product opens its page, and does not choose it yet
    bool setFurniture_floor = false, setFurniture_wall = false, setFurniture_ceil = false;  ///< what the 3D view lists

    std::string view_key;  ///< what it lists: "Furniture-Floor", "Furniture-3D-FWC", "Material-Wallpaper", ...
    Dictionary<std::string, Ref<FeatureFurnitureCategoryInfo>> dicCategory_button;
    std::string current_category;
    std::string current_ProductSku;  ///< the material chosen last

    void ActiveSelfFeature() override;
    void ActiveMode() override;

    virtual void OpenFurnitureCatalog();
    /// Puts the drawer away and leaves the room in the mode that it brought.
    virtual void BackToMenu();
    void CloseFurnitureCatalog();
    void CloseAfterPlacing(const std::string& sku);
    // Only the drawer.
    void OpenDrawer();
    void CloseDrawer();
    /// Fills the strip for `view_key`, and shows all its products.
    void CreateFurnitureCatalog();
    virtual void SelectCategory(const std::string& category_key, const List<std::string>& listProduct);
    /// Chooses a material.
    void SelectProduct(const std::string& product_sku);
    /// Gives the cell its chosen or its plain look.
    void SetCurrentSelect(FeatureFurnitureProductInfo& cell) const;
    void OpenProductInfo(const std::string& product_sku);

    // ---- The user's collections (FeatureFurnitureCollections.cpp) ----

    DictionaryOfStringAndJsonTaskCollection dicJsonTaskCollection;  ///< each reduced to what `view_key` lists
    std::string current_collection;                                 ///< its key

    void OpenFurnitureCollection();
    void CloseFurnitureCollection();
    /// Brings the collections up to date, where they are the panel that is shown.
    void OpenCurrentPanel();
    void UpdateCollection(bool isUpdated);
    void SelectCollection(const std::string& key);

    MORE_FIELDS(FeatureButton, uiDrawer, featureProductPanelController, featureCollectionPanelController,
                featureCollectionController, isShowDetail, setFurniture_floor, setFurniture_wall, setFurniture_ceil,
                view_key)
    OPERATIONS(FeatureButton, OpenFurnitureCatalog, BackToMenu, CloseFurnitureCatalog)

protected:
    static const std::string& CatalogMode();
    /// Shows or hides it in the bar's usual state, and in the state after its drawer was put away.
    void Offer(bool isOffered);
    void ShowInUse(bool isInUse);

private:
    struct Category {
        std::string name;
        List<std::string> products;
    };

    /// The views of the catalogue that `view_key` stands for: several in 3D.
    List<std::string> Views() const;
    List<Category> Categories() const;
    void CreateFurnitureCollection();
    void Tick(const std::string& product_sku);
    Task<> CreateMaterialAsset(std::string product_sku);

    Ref<TouchController> builtFor;  ///< the room that the drawer was filled for
    BuildState collections;
};

}  // namespace Zimbrel_Zaduv
