#include "room/interface/CatalogueCells.h"

#include "core/state/DataManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/editing/Editing.h"
#include "room/editing/FurnitureController.h"
#include "room/editing/WallsController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/ProductPacks.h"

namespace Zimbrel_Zaduv {
namespace {

const engine::Known<FeatureFurnitureCategoryInfo> knownCategory;
const engine::Known<FeatureFurnitureProductInfo> knownProduct;

/// The catalogue's indexes are in English; the Thai name stands in the category's products.
engine::Phrase CategoryName(const std::string& key, const List<std::string>& skus) {
    if (key == "All") return {"", key, "ทั้งหมด"};
    const JsonProduct* first = products::Catalogue().dicProduct.Find(skus.front());
    if (!first) return {"", key, ""};
    const JsonMasterCategory& category = first->category;
    return {"", key, category.categoryNameEN == key ? category.categoryNameTH : category.subCategoryNameTH};
}

}  // namespace

void FeatureFurnitureCategoryInfo::Bind(Ref<FeatureFurnitureButton> button, const std::string& key,
                                        const List<std::string>& products) {
    featureFurnitureButton = button;
    category_key = key;
    listProduct = products;
    title_text->SetPhrase(CategoryName(key, products));
    InactiveButton();
}

void FeatureFurnitureCategoryInfo::SelectCategory() {
    featureFurnitureButton->SelectCategory(category_key, listProduct);
}

void FeatureFurnitureCategoryInfo::ActiveButton() {
    afterClick_effect->SetActive(true);
    title_text->SetColor(colorText_after);
}

void FeatureFurnitureCategoryInfo::InactiveButton() {
    afterClick_effect->SetActive(false);
    title_text->SetColor(colorText_before);
}

void FeatureFurnitureProductInfo::Bind(Ref<FeatureFurnitureButton> button, const std::string& sku) {
    featureFurnitureButton = button;
    Owner().name = product_sku = sku;
    const JsonProductDetail& detail = products::Catalogue().dicProduct[sku].productDetails.front();
    productName_text->SetPhrase({"", detail.productNameEN, detail.productNameTH});
    // Hidden, it cannot be handed the picture of the product that the cell had before.
    product_image->Owner().SetActive(false);
    isSeen = false;
}

void FeatureFurnitureProductInfo::SeeContent() {
    if (std::exchange(isSeen, true)) return;
    product_image->Owner().SetActive(true);
    DataManagement::instance->SetImage(product_image,
                                       products::Catalogue().dicProduct[product_sku].ImageKeys().front());
}

void FeatureFurnitureProductInfo::SelectProduct() {
    Log("SelectProduct : {}", product_sku);
    const std::string& view = products::Catalogue().dicProduct[product_sku].view.viewNameEN;
    if (engine::Contains(view, "Furniture")) Start(CreateAsset(product_sku, engine::Contains(view, "Ceiling")));
    else featureFurnitureButton->SelectProduct(product_sku);
}

Task<> FeatureFurnitureProductInfo::CreateAsset(std::string product_sku, bool isCeiling) {
    const auto room = FurnitureController::instance;
    const auto button = featureFurnitureButton;
    const std::string view = button->view_key;
    const auto model = co_await products::LoadModel(product_sku);
    // The room or the view may have been left meanwhile.
    if (!model || !room || !editing::IsRoomOpen() || button->view_key != view || !button->Owner().IsActive()) co_return;

    // Pendants and chandeliers share the drawer, and each kind has slots of its own.
    if (isCeiling)
        WallsController::instance->currentCeiling_feature =
            products::Catalogue().dicProduct[product_sku].category.categoryNameEN;
    room->CreateFurniture(model, product_sku, isCeiling);
    // A lamp in the plan still waits for its slot, and the bar offers the way out of that choice.
    if (isCeiling && !editing::Is3DView()) button->BackToMenu();
    else button->CloseFurnitureCatalog();
}

}  // namespace Zimbrel_Zaduv
