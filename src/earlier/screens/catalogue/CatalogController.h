#pragma once
#include "core/records/Catalogue.h"

namespace engine {
class Drawer;
class Element;
class Image;
class ScrollView;
class Text;
}  // namespace engine
class CategoryInfo;
class FilterController;
class ScrollViewManagement;

/// The earlier catalogue of one view's products: a grid of boxes, a strip of categories and a filter. All boxes are
/// made at its first opening; filtering only lays them out anew.
class CatalogController : public Component {
public:
    Ref<engine::ScrollView> scrollRect;
    Ref<engine::Drawer> uiDrawer;  ///< its object has the FilterController
    Ref<GameObject> content;
    Ref<GameObject> filter_button;
    Ref<GameObject> panelL, panelM, panelR;  ///< the columns
    Ref<GameObject> category_panel;          ///< has the CategoryPanel
    Ref<GameObject> empty_panel;             ///< shown while no product is listed

    Dictionary<std::string, Ref<GameObject>> products;  ///< every box, by product key
    List<Ref<GameObject>> catalogs;                     ///< those that are listed, in the grid's order
    Shared<ScrollViewManagement> scrollViewManagement;
    ListStringForDictionary listProductSku;  ///< all keys, category by category
    std::string view;                        ///< as the catalogue's tables name it: "Furniture-Floor"
    bool isCatalogReady = false;             ///< the last list that was asked for is shown
    Shared<PatchSO> catalogue;               ///< that it was built from
    std::string user;                        ///< whose filter it has
    bool catalogCreated = false;
    bool isOpening = false;
    float minPrice = 0, maxPrice = 0;  ///< over all categories, baht

    /// Where it cannot be built the user is told, and stays in the room.
    Task<> OpenCatalog();
    void CreateCatalog();
    void CheckAllProducts();
    void SetPositionCatalog();
    void SetCategoryPanel();
    void SetFilter();
    /// Lists these and no others. A key without a box is passed over.
    void CheckProduct(const List<std::string>& productSku);
    void OpenFilter();
    void CloseFilter();
    /// The catalogue's tour begins only when it is open.
    static void TellTour(bool isOpen);

    MORE_FIELDS(Component, scrollRect, uiDrawer, content, filter_button, panelL, panelM, panelR, category_panel,
                empty_panel)
    OPERATIONS(Component, OpenFilter, CloseFilter)

private:
    void AddBox(const std::string& key);
};

/// One product of that grid. It loads its picture when it first comes into sight.
class CatalogInfo : public Component {
public:
    Ref<engine::Image> image;
    Ref<engine::Text> text;  ///< the SKU
    Ref<engine::Text> name_text, price_text;
    Ref<GameObject> info_button;
    JsonProduct json;
    std::string key;  ///< under which the catalogue has it
    bool isVisible = false;

    Task<> ClickImage() { return LoadAssetModel(); }
    /// Places the product, and returns to the room.
    Task<> LoadAssetModel();
    Task<> CreateAsset(std::string sku);
    void ClickInfo();
    void LoadAssetImage();

    void OnStart() override { LoadAssetImage(); }

    MORE_FIELDS(Component, image, text, name_text, price_text, info_button)
    OPERATIONS(Component, ClickImage, ClickInfo)
};

/// The strip of categories.
class CategoryPanel : public Component {
public:
    Ref<engine::ScrollView> scrollRect;
    Ref<FilterController> filterController;
    List<std::string> listCategory;
    List<Ref<GameObject>> listCategory_info;  ///< the chips, in the same order
    Ref<GameObject> currect_info;             ///< the chosen one

    /// Makes the chips, and chooses the first.
    void SetCategoryPanel(const ListStringForDictionary& list);
    /// Lists the whole category.
    Task<> SelectCategory(Ref<CategoryInfo> category_info);
    /// Only the looks. No chip stands for "All".
    void Mark(const std::string& category);

    MORE_FIELDS(Component, scrollRect)
};

/// One chip of the strip.
class CategoryInfo : public Component {
public:
    Ref<CategoryPanel> category_panel;
    Ref<GameObject> uncheck, check;  ///< its two looks
    Ref<engine::Text> text_uncheck, text_check;
    Ref<engine::Image> image_uncheck, image_check;
    int index = 0;  ///< in the strip; below 0 it stands for all categories

    void SetCategoryInfo(const std::string& asset_name, const std::string& text);
    Task<> ClickCategory() { return category_panel->SelectCategory(this); }
    void OnSelect();
    void OnUnSelect();

    MORE_FIELDS(Component, uncheck, check, text_uncheck, text_check, image_uncheck, image_check)
    OPERATIONS(Component, ClickCategory)
};

/// How much of an element is on the screen, by its corners.
struct RendererExtensions {
    static int CountCornersVisibleFrom(const engine::Element& element);
    static bool IsVisibleFrom(const engine::Element& element) { return CountCornersVisibleFrom(element) > 0; }
    static bool IsFullyVisibleFrom(const engine::Element& element) { return CountCornersVisibleFrom(element) == 4; }
};
