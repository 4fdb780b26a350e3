#pragma once
#include "ui/widgets/Adapter.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

/// A small card of a product, which opens its page.
class ProductInfo : public Component {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> productName_text, productBrand_text;
    std::string product_sku;

    virtual void Show(const std::string& sku);
    void SelectProduct();

    MORE_FIELDS(Component, product_image, productName_text, productBrand_text)
    OPERATIONS(Component, SelectProduct)
};

/// The products that are like the one on a product's page. Its items are their keys.
class MoreLikeThisGridAdapter : public GridAdapter<std::string, ProductInfo> {
public:
    List<std::string> listProduct;

    void CreateMoreLikeThis() { Refill(); }

private:
    List<std::string> FetchItems() override;
    void BindCell(ProductInfo& cell, std::string& sku, int) override { cell.Show(sku); }
};
