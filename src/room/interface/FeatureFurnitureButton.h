#pragma once
#include "room/interface/FeatureButton.h"

namespace engine {
class Drawer;
}

class FeatureProductPanelController;
class TouchController;

namespace Zimbrel_Zaduv {

class FeatureFurnitureCategoryInfo;

/// The tool bar's button that opens the catalogue drawer: a strip of categories over a grid of products. A tap on a
/// piece of furniture places it; a tap on a material makes it the one that the room is painted with.
///
/// All such buttons share one drawer, which belongs to the one that opened it last.
class FeatureFurnitureButton : public FeatureButton {
public:
    Ref<engine::Drawer> uiDrawer;
    Ref<FeatureProductPanelController> featureProductPanelController;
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
    /// Fills the strip for `view_key`, and shows all its products.
    void CreateFurnitureCatalog();
    virtual void SelectCategory(const std::string& category_key, const List<std::string>& listProduct);
    /// Chooses a material.
    void SelectProduct(const std::string& product_sku);

    MORE_FIELDS(FeatureButton, uiDrawer, featureProductPanelController, setFurniture_floor, setFurniture_wall,
                setFurniture_ceil)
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

    List<Category> Categories() const;
    Task<> CreateMaterialAsset(std::string product_sku);

    Ref<TouchController> builtFor;  ///< the room that the drawer was filled for
};

}  // namespace Zimbrel_Zaduv
