#include "earlier/screens/catalogue/CatalogController.h"

#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/TutorialManagement.h"
#include "earlier/core/UserManagement.h"
#include "earlier/room/EarlierProducts.h"
#include "earlier/screens/catalogue/CatalogPanel.h"
#include "earlier/screens/catalogue/FilterController.h"
#include "earlier/screens/selection/ScrollViewManagement.h"
#include "earlier/tours/TourPanel.h"
#include "engine/input/Screen.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "products/ProductInfoController.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/scene/RoomController.h"

using earlier_products::Products, engine::ElementOf;

static const engine::Known<CatalogController> known;
static const engine::Known<CatalogInfo> knownBox;
static const engine::Known<CategoryPanel> knownStrip;
static const engine::Known<CategoryInfo> knownChip;

namespace {

constexpr int columns = 3;
constexpr float boxHeight = 300, chipHeight = 150;
constexpr double overlayTime = 0.2;  ///< seconds in which the overlay comes into sight, before the work begins

::ScreenController& Hub() { return *::ScreenController::instance; }

void PutInRow(GameObject& cell, int row, float height) {
    ElementOf(cell).SetAnchoredPosition({0, -height * (float(row) + 0.5f)});
    ElementOf(cell).SetSizeDelta({0, height});
}

void MakeRoomForRows(engine::Element& content, int rows, float height) {
    content.SetAnchoredPosition({});
    content.SetSizeDelta({0, height * float(rows)});
}

void TellOfFailure(const std::string& title, const std::exception& error) {
    LogError("The catalogue has failed: {}", error.what());
    PopupManagement::instance->Tell(title, engine::TroubleOf(error));
}

}  // namespace

void CatalogController::TellTour(bool isOpen) {
    if (const auto tour = ::TutorialManagement::instance->catalog_tutorial.As<TourPanel>()) tour->isReady = isOpen;
}

Task<> CatalogController::OpenCatalog() {
    isOpening = true;
    const Finally end{[this] { isOpening = false; }};
    CloseFilter();  // the room may have been left with it
    try {
        if (!catalogCreated) {
            const Busy busy;
            co_await Seconds(overlayTime);
            CreateCatalog();
        }
    } catch (const std::exception& error) {
        Owner().Destroy();  // the next attempt begins with a fresh one
        TellOfFailure(engine::Say("earlier-room.no-catalogue"), error);
        co_return;
    }
    Hub().roomController->SetActiveObject(false);
    scrollViewManagement->Fit(ElementOf(*this).Size().y);
    Hub().CallEvent("OpenCatalog");
    TellTour(true);
}

void CatalogController::CreateCatalog() {
    Log("Create Catalog");
    catalogue = ::DataManagement::instance->patch;
    user = ::UserManagement::instance->userKey;
    view = "Furniture-" + Hub().catalog_mode;
    const int rows = ScrollViewManagement::RowsIn(ElementOf(*this).Size().y, boxHeight);
    scrollViewManagement = MakeShared<ScrollViewManagement>(scrollRect, columns, rows, boxHeight);
    CheckAllProducts();
    SetPositionCatalog();
    SetCategoryPanel();
    SetFilter();
    catalogCreated = true;
    scrollViewManagement->SetListItem(catalogs);
}

void CatalogController::CheckAllProducts() {
    for (bool isFirst = true; const std::string& category : Products().dicViewCategory[view].list) {
        const JsonDicListString& listed = Products().dicProductCategory[view + "-" + category];
        minPrice = isFirst ? listed.minPrice : std::min(minPrice, listed.minPrice);
        maxPrice = isFirst ? listed.maxPrice : std::max(maxPrice, listed.maxPrice);
        isFirst = false;
        for (const std::string& key : listed.listData.list)
            if (!products.ContainsKey(key)) AddBox(key);
    }
}

void CatalogController::AddBox(const std::string& key) {
    const JsonProduct* product = Products().dicProduct.Find(key);
    if (!product || product->productDetails.empty()) return LogError("The catalogue lacks the product {}", key);
    Log("Create Prefab sku : {}", key);
    const Ref<GameObject> box = Hub().catalogBox->Copy(*panelL);
    box->name = product->productDetails[0].productSkuOriginal;
    box->SetActive(false);
    box->Find<CatalogInfo>()->json = *product;
    box->Find<CatalogInfo>()->key = key;
    listProductSku.list.push_back(key);
    products.Add(key, box);
    catalogs.push_back(box);
}

void CatalogController::SetPositionCatalog() {
    scrollRect->Stop();
    MakeRoomForRows(ElementOf(*content), (catalogs.Count() + columns - 1) / columns, boxHeight);
    const std::array parents{panelL, panelM, panelR};
    for (int index = 0; index < catalogs.Count(); ++index) {
        Log("Set position : {}", catalogs[index]->name);
        catalogs[index]->SetParent(*parents[index % columns]);
        PutInRow(*catalogs[index], index / columns, boxHeight);
    }
    empty_panel->SetActive(catalogs.empty());
}

void CatalogController::CheckProduct(const List<std::string>& productSku) {
    catalogs.clear();
    for (const std::string& key : productSku)
        if (const auto* box = products.Find(key)) catalogs.push_back(*box);
    SetPositionCatalog();
    scrollViewManagement->SetListItem(catalogs);
    isCatalogReady = true;
}

void CatalogController::SetCategoryPanel() {
    CategoryPanel& strip = *category_panel->Find<CategoryPanel>();
    strip.filterController = uiDrawer->Owner().Find<FilterController>();
    strip.SetCategoryPanel(Products().dicViewCategory[view]);
}

void CatalogController::SetFilter() {
    Log("Set Filter");
    uiDrawer->Owner().Find<FilterController>()->Serve(this);
}

void CatalogController::OpenFilter() { uiDrawer->Toggle(); }

void CatalogController::CloseFilter() {
    Log("Filter is open {}", engine::TrueFalse(uiDrawer->IsOpened()));
    if (!uiDrawer->IsClosed()) uiDrawer->CloseAtOnce();
}

// ---- A product ----

void CatalogInfo::LoadAssetImage() {
    isVisible = true;
    Log("{} is visible", engine::Lower(json.productSku));
    const JsonProductDetail& variant = json.productDetails[0];
    text->SetText(engine::Literal(variant.productSkuOriginal));
    name_text->SetPhrase({.en = variant.productNameEN, .th = variant.productNameTH});
    price_text->SetPhrase(earlier_products::PriceOf(json));
    earlier_products::ShowPicture(image, json);
}

Task<> CatalogInfo::LoadAssetModel() {
    try {
        co_await CreateAsset(key);
    } catch (const std::exception& error) {
        TellOfFailure(engine::Say("catalogue.not-loaded"), error);
    }
}

Task<> CatalogInfo::CreateAsset(std::string sku) {
    {
        const Busy busy;
        co_await Seconds(overlayTime);
    }
    const auto model = co_await Attend(engine::Say("catalogue.not-loaded"), FurnitureController::LoadFurniture(sku));
    if (!model || !editing::IsRoomOpen()) co_return;
    // First the room: the product lands where a ray meets it.
    Hub().catalog->Find<CatalogPanel>()->BackToLMain();
    FurnitureController::instance->CreateFurniture(*model, sku);
}

void CatalogInfo::ClickInfo() { ProductInfoController::instance->OpenInfo(key); }

// ---- The categories ----

void CategoryPanel::SetCategoryPanel(const ListStringForDictionary& list) {
    listCategory = list.list;
    MakeRoomForRows(*scrollRect->content, listCategory.Count(), chipHeight);
    for (int index = 0; index < listCategory.Count(); ++index) {
        const Ref<GameObject> chip = Hub().category_info->Copy(*scrollRect->content);
        PutInRow(*chip, index, chipHeight);
        chip->SetActive(true);
        CategoryInfo& info = *chip->Find<CategoryInfo>();
        info.SetCategoryInfo(earlier_products::GetNameAsset(listCategory[index]),
                             earlier_products::NameOf(listCategory[index]).InLanguage());
        info.index = index;
        info.category_panel = this;
        listCategory_info.push_back(chip);
    }
    if (!listCategory.empty()) Start(SelectCategory(listCategory_info[0]->Find<CategoryInfo>()));
}

Task<> CategoryPanel::SelectCategory(Ref<CategoryInfo> category_info) {
    const Busy busy;
    co_await Seconds(overlayTime);
    if (!category_info) co_return;
    const std::string key = category_info->index < 0 ? FilterController::all : listCategory[category_info->index];
    Mark(key);
    filterController->SelectCategory(key);
}

void CategoryPanel::Mark(const std::string& category) {
    if (currect_info) currect_info->Find<CategoryInfo>()->OnUnSelect();
    const auto found = std::ranges::find(listCategory, category);
    currect_info = found == listCategory.end() ? nullptr : listCategory_info[int(found - listCategory.begin())];
    if (currect_info) currect_info->Find<CategoryInfo>()->OnSelect();
}

void CategoryInfo::SetCategoryInfo(const std::string& asset_name, const std::string& text) {
    for (const auto& label : {text_uncheck, text_check}) label->SetText(engine::Literal(text));
    for (const auto& icon : {image_uncheck, image_check}) earlier_products::ShowIcon(icon, asset_name);
}

void CategoryInfo::OnSelect() {
    check->SetActive(true);
    uncheck->SetActive(false);
}

void CategoryInfo::OnUnSelect() {
    check->SetActive(false);
    uncheck->SetActive(true);
}

int RendererExtensions::CountCornersVisibleFrom(const engine::Element& element) {
    const engine::Rectangle box = element.OnScreen();
    const auto sidesWithin = [&](engine::Axis axis) {
        const auto isWithin = [&](float at) { return at >= 0 && at < engine::screen.Size()[axis]; };
        return int(isWithin(box.corner[axis])) + int(isWithin(box.corner[axis] + box.size[axis]));
    };
    return sidesWithin(engine::X) * sidesWithin(engine::Y);
}
