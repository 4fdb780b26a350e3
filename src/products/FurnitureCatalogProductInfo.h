/// A product's card, and the grid of them.
#pragma once
#include "core/records/Products.h"
#include "products/CollectibleCard.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/IScrollable.h"

namespace engine {
class Text;
}

class FurnitureCatalogProductInfo : public CollectibleCard, public IScrollable {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> productName_text, productBrand_text;

    std::string product_sku;  ///< its key in the catalogue
    bool isSeen = false;

    void Show(const JsonProduct& product);
    /// Fills a card that has only been given its `product_sku`.
    void SeeContent() override;
    /// A developer sees the SKU in place of the name.
    void SetText(const JsonProduct& product);

    void SelectProduct();
    void SelectCollection() override { SelectProduct(); }

    MORE_FIELDS(CollectibleCard, product_image, productName_text, productBrand_text)
    OPERATIONS(CollectibleCard, SelectProduct)
};

class CatalogGridAdapter : public GridAdapter<std::string, FurnitureCatalogProductInfo> {
public:
    List<std::string> listProduct;

    void CreateCatalog() { Refill(); }

private:
    List<std::string> FetchItems() override;
    void BindCell(FurnitureCatalogProductInfo& cell, std::string& key, int) override;
};
