#include "earlier/room/EarlierProducts.h"

#include "core/helpers/Baht.h"
#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "earlier/core/DataManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/ProductInfoController.h"

namespace earlier_products {

static void Show(Ref<engine::Image> image, const std::string& key) {
    image->SetEnabled(false);
    ::AssetManagement::instance->LoadAssetImage(image, ::AssetManagement::instance->PathOf(key), key);
}

const JsonControlProduct& Products() { return ::DataManagement::instance->Products(); }

engine::Phrase NameOf(const std::string& key) {
    engine::Phrase name = GroupName(Products(), key);
    name.en = engine::Upper(name.en);
    return name;
}

std::string GetNameAsset(const std::string& name) {
    return engine::Replace(engine::Lower(engine::Replace(name, " ", "")), "/", "-");
}

std::string IconKey(const std::string& category) { return "catalog/icon/outline/" + GetNameAsset(category); }

void ShowPicture(Ref<engine::Image> image, const JsonProduct& product) {
    Show(image, "product/qp/image/" + engine::Lower(product.productDetails[0].productSkuOriginal));
}

void ShowIcon(Ref<engine::Image> image, const std::string& category) { Show(image, IconKey(category)); }

std::string Metres(float millimetres) { return fmt::format("{:g}", millimetres / 1000); }

}  // namespace earlier_products

// The earlier screens' drawer shows a product by these alone.
void ProductInfoController::SetInfo(const std::string& sku) {
    using earlier_products::Metres;
    const JsonProduct& product = earlier_products::Products().dicProduct[sku];
    const JsonProductDetail& variant = product.productDetails.front();
    const JsonProductSize& size = product.masterSize;
    earlier_products::ShowPicture(product_icon, product);
    earlier_products::ShowIcon(category_icon, product.category.categoryNameEN);
    title_text->SetPhrase({.en = variant.productNameEN, .th = variant.productNameTH});
    size_text->SetText(
        fmt::format("W {} x L {} x H {} m", Metres(size.sizeWidth), Metres(size.sizeLength), Metres(size.sizeHeight)));
    detail_text->SetPhrase({.en = HelpTool::ConvertNewLine(variant.productDetailEN),
                            .th = HelpTool::ConvertNewLine(variant.productDetailTH)});
    price_text->SetPhrase(Baht(variant.productPrice));
}
