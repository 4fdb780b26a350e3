#include "room/interface/catalogue/CatalogueCells.h"

#include "core/helpers/CatalogueNames.h"
#include "core/records/Collections.h"
#include "core/state/DataManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/ProductPacks.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/scene/RoomPacks.h"
#include "ui/widgets/BookmarkIcon.h"

namespace Zimbrel_Zaduv {
namespace {

const engine::Known<FeatureFurnitureCategoryInfo> knownCategory;
const engine::Known<FeatureFurnitureProductInfo> knownProduct;
const engine::Known<FurnitureGridAdapter> knownGrid;

}  // namespace

void FeatureFurnitureCategoryInfo::Bind(Ref<FeatureFurnitureButton> button, const std::string& key,
                                        const List<std::string>& products) {
    featureFurnitureButton = button;
    category_key = key;
    listProduct = products;
    title_text->SetPhrase(key == "All" ? engine::PhraseOf("common.all") : products::CategoryName(key));
    const std::string icon = products::IconKey(key);
    icon_image->Owner().SetActive(key != "All" && IsPackListed(icon));
    if (icon_image->Owner().IsActive()) DataManagement::instance->SetImage(icon_image, icon);
    InactiveButton();
}

void FeatureFurnitureCategoryInfo::SelectCategory() {
    featureFurnitureButton->SelectCategory(category_key, listProduct);
}

void FeatureFurnitureCategoryInfo::ShowChosen(bool isChosen) {
    afterClick_effect->SetActive(isChosen);
    title_text->SetColor(isChosen ? colorText_after : colorText_before);
    icon_image->SetColor(isChosen ? colorText_after : colorText_before);
}

void FeatureFurnitureProductInfo::Bind(Ref<FeatureFurnitureButton> button, const std::string& sku) {
    featureFurnitureButton = button;
    Owner().name = product_sku = sku;
    const JsonProduct* product = Products().dicProduct.Find(sku);
    if (!product) return;  // the list is of an older catalogue, and is made anew when the drawer opens
    const JsonCollectionData entry = JsonCollectionData::Of(*product);
    DataManagement::instance->SetImage(product_image, entry.image_keys.front());
    productName_text->SetPhrase(NameOf(*product));
    bookmark->Follow(entry.data_key);
    button->SetCurrentSelect(*this);
}

void FeatureFurnitureProductInfo::ClickProduct() {
    if (featureFurnitureButton->isShowDetail) LongSelectProduct();
    else SelectProduct();
}

void FeatureFurnitureProductInfo::LongSelectProduct() {
    Log("LongPress -> {}", product_sku);
    featureFurnitureButton->OpenProductInfo(product_sku);
}

void FeatureFurnitureProductInfo::SelectProduct() {
    Log("SelectProduct : {}", product_sku);
    const JsonProduct& product = Products().dicProduct[product_sku];
    if (!products::IsFurniture(product)) return featureFurnitureButton->SelectProduct(product_sku);
    Start(CreateAsset(product_sku));
}

Task<> FeatureFurnitureProductInfo::CreateAsset(std::string product_sku) {
    const auto button = featureFurnitureButton;
    if (co_await products::Place(product_sku)) button->CloseAfterPlacing(product_sku);
}

List<std::string> FurnitureGridAdapter::FetchItems() { return products::Listed(listProduct); }

}  // namespace Zimbrel_Zaduv
