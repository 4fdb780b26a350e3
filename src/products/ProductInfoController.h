#pragma once
#include "products/CollectibleCard.h"

namespace engine {
class Drawer;
class Image;
class ScrollView;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {
class FeatureFurnitureButton;
}

class CatalogGridAdapter;
class DynamicSnapController;
struct JsonProduct;

/// The drawer that shows one product in full: pictures, price, size, text, and others like it. Opened from a room, it
/// also offers to use the product there.
class ProductInfoController : public CollectibleCard {
public:
    static inline Ref<ProductInfoController> instance;

    Ref<engine::Drawer> uiDrawer;
    Ref<GameObject> selectProduct_panel;  ///< "Use in this room"
    Ref<engine::ScrollView> main_scroll;
    Ref<engine::Text> productName_text, productBrand_text, price_Content;
    Ref<engine::Text> name_title, name_Content, sku_Content, size_Content, detail_Content;
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> productImage_prefab;  ///< a page of the gallery
    Ref<CatalogGridAdapter> moreLikeThisGridAdapter;
    std::string webCatalogue_link, brandDirectory_link;  ///< addresses on the builder's web site

    std::string product_sku;         ///< the one that is asked for; choosing a product in the room names it here
    std::string currentProduct_sku;  ///< the one that it was filled for
    std::string seeMore_link;        ///< the web catalogue's page of its category

    void SetProductInfo(const std::string& sku) { product_sku = sku; }
    /// Whether it can be used in the room stays as it was.
    void OpenInfo(const std::string& sku);
    /// From the room's catalogue, which makes way for it and comes back when it closes.
    void OpenInfo(const std::string& sku, Ref<Zimbrel_Zaduv::FeatureFurnitureButton> from);
    /// For the product that is chosen in the room.
    void OpenChosenInfo();
    void CloseInfo();
    /// Places the piece of furniture, or chooses the material.
    void SelectProduct();
    Task<> CreateAsset(std::string sku);

    void ClickSeeMoreLink();
    void ClickBrandDirectory();
    /// Loads the picture of the page that the gallery is going to.
    void OnPanelChanged();

    // ---- The earlier screens' drawer has no gallery, and shows these. ----

    Ref<engine::Image> product_icon, category_icon;
    Ref<engine::Text> title_text, size_text, detail_text, price_text;

    virtual void SetInfo(const std::string& /*sku*/) {}

    void OnCreate() override;

    MORE_FIELDS(CollectibleCard, uiDrawer, selectProduct_panel, main_scroll, productName_text, productBrand_text,
                price_Content, name_title, name_Content, sku_Content, size_Content, detail_Content,
                dynamicSnapController, productImage_prefab, moreLikeThisGridAdapter, webCatalogue_link,
                brandDirectory_link, product_icon, category_icon, title_text, size_text, detail_text, price_text)
    OPERATIONS(CollectibleCard, SetProductInfo, OpenChosenInfo, CloseInfo, SelectProduct, ClickSeeMoreLink,
               ClickBrandDirectory, OnPanelChanged)

private:
    void OpenProductInfo(const JsonProduct& product);

    Ref<Zimbrel_Zaduv::FeatureFurnitureButton> catalogue;  ///< the one to come back
};

/// One page of a gallery of catalogue pictures. It asks for its picture when it is first gone to.
class ProductImageInfo : public Component {
public:
    Ref<engine::Image> image;
    std::string image_key;
    bool isSeen = false;

    /// Makes a copy of `pattern` for each key, in place of the gallery's pages, and shows the first.
    static void Fill(DynamicSnapController& gallery, Ref<GameObject> pattern, const List<std::string>& keys);
    /// For the page that the gallery is going to.
    static void SeeCurrent(DynamicSnapController& gallery);
    void SeeContent();

    MORE_FIELDS(Component, image)
};
