/*
 * Fills product cards and the grid made of them. Refilling the grid takes its keys from FetchItems
 * and hands each to a cell's Show, which keeps the key for SelectProduct to open later.
 */
#include "room/interface/ProductInfo.h"

#include "core/state/DataManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/interface/ProductInfoController.h"
#include "room/interface/ProductPacks.h"

static const engine::Known<ProductInfo> knownCard;
static const engine::Known<MoreLikeThisGridAdapter> knownGrid;

void ProductInfo::Show(const std::string& sku) {
    product_sku = sku;
    const JsonProduct& product = products::Catalogue().dicProduct[sku];
    productName_text->SetPhrase(products::NameOf(product));
    productBrand_text->SetText(product.vendor.vendorNameEN);
    // The first image key is the card's picture, so the product must have at least one.
    Zimbrel_Zaduv::DataManagement::instance->SetImage(product_image, product.ImageKeys().front());
}

void ProductInfo::SelectProduct() { ProductInfoController::instance->OpenInfo(product_sku); }

List<std::string> MoreLikeThisGridAdapter::FetchItems() { return products::Listed(listProduct); }
