/*
 * Fills and opens a drawer for one product, and lets the user put that product into the room.
 * OpenInfo settles the key and refills the drawer only when it differs from the one last filled;
 * SelectProduct then acts on the filled key. A catalogue button that opened the drawer is
 * remembered, so that closing brings it back, unless a piece of furniture was placed. Gallery
 * pictures are asked for page by page. A drawer without a gallery goes through SetInfo instead.
 */
#include "products/ProductInfoController.h"

#include "core/helpers/Browse.h"
#include "core/helpers/HelpTool.h"
#include "core/helpers/Prices.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/Stored.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "products/FurnitureCatalogProductInfo.h"
#include "products/ProductPacks.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "ui/widgets/DynamicSnapController.h"

namespace {

namespace app = Zimbrel_Zaduv;

using Zimbrel_Zaduv::Products;

const engine::Known<ProductInfoController> known;
const engine::Known<ProductImageInfo> knownPage;

/// Those of its kind, itself among them: its own brand first.
List<std::string> MoreLike(const JsonProduct& product) {
    const JsonControlProduct& catalogue = Products();
    const JsonMasterCategory& category = product.category;
    // The index key is this kind with a brand after it: kind "A-B-C-D" and brand "X" are looked up
    // as "A-B-C-D-X".
    const std::string kind = fmt::format("{}-{}-{}-{}", product.view.viewNameEN, category.categoryNameEN,
                                         category.subCategoryNameEN, category.subCategory_sub);
    List<std::string> skus;
    const auto add = [&](const std::string& brand) {
        if (const auto* listed = catalogue.dicViewCategorySubCategorySubBrand_product.Find(kind + "-" + brand))
            std::ranges::copy(listed->listData.list, std::back_inserter(skus));
    };
    // The loop below skips this brand, so its products lead the list without being added twice.
    add(product.vendor.vendorNameEN);
    if (const auto* brands = catalogue.dicViewCategorySubCategorySub_brand.Find(kind))
        for (const std::string& brand : brands->list)
            if (brand != product.vendor.vendorNameEN) add(brand);
    return skus;
}

}  // namespace

void ProductInfoController::OnCreate() {
    // Only notes the key; the drawer keeps its last product until it is opened again.
    FurnitureGameObject::chosen.Add(this, [this](const std::string& sku) { product_sku = sku; });
    if (!dynamicSnapController) return;
    app::UserManagement::userChanged.Add(this, [this] {
        catalogue = {};
        // An empty key differs from the next one asked for, so OpenInfo refills the drawer even
        // for the same product.
        currentProduct_sku.clear();  // with a new sign-in may come a new catalogue
        selectProduct_panel->SetActive(false);
        uiDrawer->CloseAtOnce();
    });
}

// ---- Opening and closing ----

void ProductInfoController::OpenInfo(const std::string& sku) {
    if (!dynamicSnapController) {
        SetInfo(sku);
        return uiDrawer->Open();
    }
    // Some callers have only the lower-case key.
    const auto& all = Products().dicProduct;
    // The key is tried as given, then in upper case: "ab-1" becomes "AB-1". One that is listed in
    // neither form ends in the std::out_of_range that OpenChosenInfo catches.
    product_sku = all.ContainsKey(sku) ? sku : engine::Upper(sku);
    if (product_sku != currentProduct_sku) OpenProductInfo(all[product_sku]);
    uiDrawer->Open();
}

void ProductInfoController::OpenInfo(const std::string& sku, Ref<app::FeatureFurnitureButton> from) {
    TouchController::instance->ResetCurrentITouchable(false);
    OpenInfo(sku);
    selectProduct_panel->SetActive(true);
    // Remembered so that CloseInfo can open the drawer and its panel again.
    catalogue = from;
    catalogue->CloseDrawer();
}

void ProductInfoController::OpenChosenInfo() {
    const TouchController& touch = *TouchController::instance;
    // The ceiling's object counts only when there is no other current one. Anything but furniture
    // leaves this empty, and no drawer opens.
    const auto chosen = (touch.current ? touch.current : touch.current_ceiling).As<FurnitureGameObject>();
    if (!chosen) return;
    try {
        OpenInfo(std::string(chosen->product_sku));
    } catch (const std::out_of_range&) {  // the catalogue no longer has it
        return failure("common.failed", engine::Trouble::Missing);
    }
    if (selectProduct_panel) selectProduct_panel->SetActive(true);
}

void ProductInfoController::CloseInfo() {
    uiDrawer->Close();
    if (selectProduct_panel) selectProduct_panel->SetActive(false);
    // Taken out of the field, so that closing a second time does not open the catalogue again.
    const auto from = std::exchange(catalogue, {});
    if (!from) return;
    from->OpenDrawer();
    from->OpenCurrentPanel();
}

void ProductInfoController::OpenProductInfo(const JsonProduct& product) {
    // Needs at least one variant. The name, the sku and the text all come from the first.
    const JsonProductDetail& variant = product.productDetails.front();
    const engine::Phrase name{.en = variant.productNameEN, .th = variant.productNameTH};
    // Taken from the field, not from `product`, so the caller must have set `product_sku` to this
    // product's key.
    currentProduct_sku = product_sku;
    SetEntry(JsonCollectionData::Of(product));
    seeMore_link =
        webCatalogue_link + "/products?category=" + HelpTool::PrintCategoryWebLink(product.category.categoryNameEN);

    productName_text->SetPhrase(name);
    productBrand_text->SetText(product.vendor.vendorNameEN);
    const std::optional<float> price = PriceOf(Products(), product);
    // Without a price an empty phrase is set, or the previous product's price would stay.
    price_Content->SetPhrase(price ? PriceText(*price) : engine::Phrase());
    name_title->SetPhrase(
        engine::PhraseOf(products::IsFurniture(product) ? "catalogue.product-name" : "catalogue.material"));
    name_Content->SetPhrase(name);
    sku_Content->SetText(variant.productSkuOriginal);
    size_Content->SetPhrase({.en = product.masterSize.sizeText, .th = product.masterSize.sizeTextTH});
    // Hides the parent too, not just the text. The English size alone decides: where it is empty,
    // a Thai one is hidden with it.
    size_Content->Owner().Parent()->SetActive(!product.masterSize.sizeText.empty());
    detail_Content->SetPhrase({.en = HelpTool::ConvertNewLine(variant.productDetailEN),
                               .th = HelpTool::ConvertNewLine(variant.productDetailTH)});

    ProductImageInfo::Fill(*dynamicSnapController, productImage_prefab, Entry().image_keys);
    moreLikeThisGridAdapter->listProduct = MoreLike(product);
    moreLikeThisGridAdapter->CreateCatalog();
    main_scroll->ScrollToStart();
}

// ---- Using the product ----

void ProductInfoController::SelectProduct() {
    const JsonProduct& product = Products().dicProduct[currentProduct_sku];
    // Furniture has to load, so CreateAsset closes the drawer once the piece is placed. A material
    // goes to the catalogue at once, before CloseInfo empties that field.
    if (products::IsFurniture(product)) return Start(CreateAsset(currentProduct_sku));
    if (catalogue) catalogue->SelectProduct(currentProduct_sku);
    CloseInfo();
}

// Takes its own copy of the key, since `currentProduct_sku` may change while the model loads.
Task<> ProductInfoController::CreateAsset(std::string sku) {
    // Where nothing was placed, the drawer stays open and the catalogue stays remembered.
    if (!co_await products::Place(sku)) co_return;
    // Emptying the field first keeps CloseInfo from opening the catalogue again.
    if (const auto from = std::exchange(catalogue, {})) from->CloseAfterPlacing(sku);
    CloseInfo();
}

// ---- Links ----

void ProductInfoController::ClickSeeMoreLink() { Browse(seeMore_link); }
void ProductInfoController::ClickBrandDirectory() { Browse(brandDirectory_link); }
void ProductInfoController::OnPanelChanged() { ProductImageInfo::SeeCurrent(*dynamicSnapController); }

// ---- The gallery ----

void ProductImageInfo::Fill(DynamicSnapController& gallery, Ref<GameObject> pattern, const List<std::string>& keys) {
    // Starting from no pages makes page and key numbers agree, which finding each new page by
    // `index` rests on.
    gallery.ClearSimpleSnap();
    for (int index = 0; index < keys.Count(); ++index) {
        gallery.Add(pattern, keys[index], index);
        gallery.View().Pages()[index]->Find<ProductImageInfo>()->image_key = keys[index];
    }
    gallery.View().pagination->SetActive(keys.Count() > 1);
    // Comes last, because the page needs its `image_key` before it can ask for a picture.
    SeeCurrent(gallery);
}

void ProductImageInfo::SeeCurrent(DynamicSnapController& gallery) {
    const engine::Pager& pager = gallery.View();
    // A gallery without pictures has no page to look up.
    if (pager.PageCount() > 0) pager.Pages()[pager.TargetPage()]->Find<ProductImageInfo>()->SeeContent();
}

void ProductImageInfo::SeeContent() {
    // Reads the old flag and sets it in one step, so coming back to a page asks for nothing more.
    if (std::exchange(isSeen, true)) return;
    // Furniture is shown whole; finishes and rooms fill the page.
    image->SetFit(image_key.starts_with("product/") ? engine::Fit::Within : engine::Fit::Cover);
    app::DataManagement::instance->SetImage(image, image_key);
}
