#include "products/CollectionCard.h"

#include "core/helpers/CatalogueNames.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerRouter.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/DotMenuController.h"
#include "products/InspirationDetailController.h"
#include "products/ProductInfoController.h"

using Zimbrel_Zaduv::MyCollectionSupportImageInfo, Zimbrel_Zaduv::Products, Zimbrel_Zaduv::Projects;

static const engine::Known<MyCollectionSupportImageInfo> knownTile;
static const engine::Known<CollectionCard> knownCard;
static const engine::Known<CollectionEntryCard> knownEntry;

static void ShowPictureOf(Ref<engine::Image> image, const JsonCollectionData& entry) {
    image->Owner().SetActive(!entry.image_keys.empty());
    if (entry.image_keys.empty()) return;
    products::ShowPicture(image, entry.image_keys[0]);
    const bool isFurniture = engine::Contains(entry.view_key, "Furniture");  // a cut sofa is not known again
    image->SetFit(isFurniture ? engine::Fit::Within : engine::Fit::Cover);
}

engine::Phrase ItemCountOf(const JsonCollection& collection) {
    return engine::PhraseOf("collections.items").With(collection.dicJsonCollectionData.Count());
}

void ShowCover(Ref<engine::Image> image, const JsonCollection& collection) {
    const auto& entries = collection.dicJsonCollectionData;
    ShowPictureOf(image, entries.IsEmpty() ? JsonCollectionData{} : (*entries.begin()).value);
}

void MyCollectionSupportImageInfo::OpenMorePanel(int more_amount) {
    more_text->SetPhrase(engine::PhraseOf("collections.more").With(more_amount));
    more_panel->SetActive(true);
}

void CollectionCard::Show(Shared<JsonTaskCollection> collection) {
    json = std::move(collection);
    const List<JsonCollectionData> entries = json->jsonCollection.dicJsonCollectionData.Values();
    products::ShowName(titleName_text, NameOf(json->jsonCollection), "600");
    imageCount_text->SetPhrase(ItemCountOf(json->jsonCollection));
    collecting_panel->SetActive(entries.empty());
    content_panel->SetActive(!entries.empty());
    next_button->SetActive(!entries.empty());
    supportImage_panel->SetActive(entries.Count() > 1);
    ShowCover(main_image, json->jsonCollection);

    HideSupportImage();
    const int others = entries.Count() - 1;
    for (int tile = 0; tile < std::min(others, supportImages.Count()); ++tile) {
        supportImages[tile]->Owner().SetActive(true);
        ShowPictureOf(supportImages[tile]->support_image, entries[tile + 1]);
    }
    if (others > supportImages.Count()) supportImages.back()->OpenMorePanel(others - supportImages.Count());
}

void CollectionCard::HideSupportImage() {
    for (const auto& tile : supportImages) {
        tile->CloseMorePanel();
        tile->Owner().SetActive(false);
    }
}

const JsonProduct* CollectionEntryCard::Product() const {
    return Entry().type_key == "product" ? Products().dicProduct.Find(Entry().json_key) : nullptr;
}

const JsonInspiration* CollectionEntryCard::Inspiration() const {
    return Entry().type_key == "inspiration" ? Projects().dicJsonInspiration.Find(Entry().json_key) : nullptr;
}

void CollectionEntryCard::Show(Shared<JsonTaskCollection> shownIn, const JsonCollectionData& item) {
    collection = std::move(shownIn);
    SetEntry(item);
    engine::Phrase title, detail;
    if (const JsonProduct* product = Product()) {
        title = NameOf(*product);
        detail.en = product->vendor.vendorNameEN;
    } else if (const JsonInspiration* inspiration = Inspiration()) {
        title = NameOf(inspiration->masterRoom.masterBrandProject);
        detail = NameOf(inspiration->masterRoom.masterProject);
    }
    title_text->SetPhrase(title);
    title_text->SetWeight(500);
    products::ShowName(detail_text, detail, "400");
    ShowPictureOf(main_image, item);
}

void CollectionEntryCard::SelectCollectionData() {
    if (const JsonProduct* product = Product())
        ProductInfoController::instance->OpenInfo(engine::Lower(product->productDetails[0].productSkuOriginal));
    else if (const JsonInspiration* inspiration = Inspiration())
        InspirationDetailController::instance->CreateInspirationImage(*inspiration, isStartDesign);
}

void CollectionEntryCard::ClickDotMenu() {
    DotMenuController& menu = *DotMenuController::instance;
    menu.SetCollection(collection);
    menu.OpenMenu(&Owner(), Entry(), IsBooked(), !collection->jsonCollection.IsBookmarks());
}

void CollectionEntryCard::ToggleBookmark() {
    CollectibleCard::ToggleBookmark();
    if (!collection->jsonCollection.IsBookmarks()) return;
    engine::pointerRouter.ForgetTaker();  // the next entry comes into this very cell
    RemoveFromCollection();
}
