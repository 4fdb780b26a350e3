#include "earlier/screens/catalogue/PlainProductInfo.h"

#include "core/helpers/HelpTool.h"
#include "earlier/room/EarlierProducts.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "products/FurnitureCatalogProductInfo.h"
#include "ui/widgets/DynamicSnapController.h"

static const engine::Known<PlainProductInfo> known;

void PlainProductInfo::SetInfo(const std::string& sku) {
    using earlier_products::Metres;
    const JsonProduct& product = earlier_products::Products().dicProduct[sku];
    const JsonProductDetail& variant = product.productDetails.front();
    const JsonProductSize& size = product.masterSize;
    earlier_products::ShowPicture(product_icon, product);
    earlier_products::ShowIcon(category_icon, product.category.categoryNameEN);
    title_text->SetPhrase({.en = variant.productNameEN, .th = variant.productNameTH});
    productBrand_text->SetText(product.vendor.vendorNameEN);
    size_text->SetPhrase(engine::PhraseOf("earlier-room.size")
                             .With(Metres(size.sizeWidth), Metres(size.sizeLength), Metres(size.sizeHeight)));
    detail_text->SetPhrase({.en = HelpTool::ConvertNewLine(variant.productDetailEN),
                            .th = HelpTool::ConvertNewLine(variant.productDetailTH)});
    price_text->SetPhrase(earlier_products::PriceOf(product));
}
