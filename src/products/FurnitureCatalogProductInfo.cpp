#include "products/FurnitureCatalogProductInfo.h"

#include "core/helpers/CatalogueNames.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/ProductInfoController.h"

using Zimbrel_Zaduv::Products;

static const engine::Known<FurnitureCatalogProductInfo> knownCard;
static const engine::Known<CatalogGridAdapter> knownGrid;

void FurnitureCatalogProductInfo::Show(const JsonProduct& product) {
    product_sku = product.productDetails[0].productSkuOriginal;
    SetEntry(JsonCollectionData::Of(product));
    products::ShowPicture(product_image, product.ImageKeys()[0]);
    SetText(product);
    isSeen = true;
}

void FurnitureCatalogProductInfo::SeeContent() {
    if (std::exchange(isSeen, true)) return;
    if (const JsonProduct* product = Products().dicProduct.Find(product_sku)) Show(*product);
    else LogError("Product Sku not exist : {}", product_sku);
}

void FurnitureCatalogProductInfo::SetText(const JsonProduct& product) {
    productName_text->SetPhrase(NameOf(product));
    productName_text->SetWeight(600);
    products::ShowName(productBrand_text, product.vendor.vendorNameEN, "500");
}

void FurnitureCatalogProductInfo::SelectProduct() {
    Log("SelectProduct : {}", product_sku);
    ProductInfoController::instance->OpenInfo(product_sku);
}

List<std::string> CatalogGridAdapter::FetchItems() { return products::KeysIn(Products().dicProduct, listProduct); }

void CatalogGridAdapter::BindCell(FurnitureCatalogProductInfo& cell, std::string& key, int) {
    cell.Show(Products().dicProduct[key]);
}
