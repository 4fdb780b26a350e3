/*
 * Runs the catalogue drawer for the button that opened it. The view key, made from the catalog
 * mode and the three group flags, decides which categories are gathered from the catalogue's
 * indexes; they fill the strip, and the selected one fills the grid. Choosing a material marks it
 * at once and loads it in the background, and only then is it handed to the TouchController for
 * painting. The panels and the bar are shared, so opening the drawer first makes this button their
 * current one.
 */
#include "room/interface/FeatureFurnitureButton.h"

#include "core/hub/ScreenController.h"
#include "engine/pictures/Material.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/ProductInfoController.h"
#include "products/ProductPacks.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/Sight.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/interface/MaterialModeController.h"
#include "room/interface/RoomUIController.h"
#include "room/interface/catalogue/CatalogueCells.h"
#include "room/interface/catalogue/DrawerCollections.h"
#include "room/interface/catalogue/FeatureProductPanelController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<FeatureFurnitureButton> known;
static const std::string ceilingView = "Furniture-Ceiling";

const std::string& FeatureFurnitureButton::CatalogMode() { return ScreenController::instance->catalog_mode; }

// ---- In the tool bar ----

void FeatureFurnitureButton::Offer(bool isOffered) {
    Owner().SetActive(isOffered);
    InactiveIcon();
}

void FeatureFurnitureButton::ShowInUse(bool isInUse) {
    Owner().SetActive(isInUse);
    ActiveIcon();
}

void FeatureFurnitureButton::ActiveSelfFeature() {
    Offer(true);
    // In another view or another room, what it lists may have no place.
    if (!uiDrawer->IsClosed()) CloseFurnitureCatalog();
    // The letters always come in the order F, W, C: floor and ceiling give "Furniture-3D-FC", and
    // no flag at all gives plain "Furniture-3D".
    const std::string groups =
        std::string(setFurniture_floor ? "F" : "") + (setFurniture_wall ? "W" : "") + (setFurniture_ceil ? "C" : "");
    if (CatalogMode() == "3D") view_key = groups.empty() ? "Furniture-3D" : "Furniture-3D-" + groups;
    else view_key = CatalogMode() == "Floor" ? "Furniture-Floor" : "Furniture-Wall";
}

// After a drawer was put away, the button stays in the bar only while furniture is the present
// tool.
void FeatureFurnitureButton::ActiveMode() { ShowInUse(sight::PresentTool() == sight::Tool::Furniture); }

// ---- The drawer ----

void FeatureFurnitureButton::OpenFurnitureCatalog() {
    TouchController::instance->ResetCurrentITouchable(false);
    ToolController::instance->HideMainButton();
    MaterialModeController::instance->ActiveUI(false);
    // The shared controllers must point here before the catalogue is built: a material chosen
    // during the build is dropped if the panel names another button.
    MaterialModeController::instance->featureFurnitureButton = this;
    featureProductPanelController->featureFurnitureButton = this;
    RoomUIController& bar = *RoomUIController::instance;
    bar.CloseFeature();
    uiDrawer->Open();

    // The bar outlives rooms, and the next one has other ceiling slots and no material to paint with.
    if (bar.currentFeature_view != view_key || builtFor != TouchController::instance) CreateFurnitureCatalog();
    // Stored only after the comparison above, which would otherwise find the views equal and keep
    // the old list.
    bar.currentFeature_view = view_key;
    bar.currentFeature_button = this;
    OpenCurrentPanel();
}

void FeatureFurnitureButton::OpenDrawer() { uiDrawer->Open(); }
void FeatureFurnitureButton::CloseDrawer() { uiDrawer->Close(); }

void FeatureFurnitureButton::CloseFurnitureCatalog() {
    uiDrawer->Close();
    RoomUIController::instance->ShowFeature();
    ToolController::instance->ShowMainButton();
}

void FeatureFurnitureButton::BackToMenu() {
    CloseFurnitureCatalog();
    RoomUIController::instance->ActiveMode();
}

void FeatureFurnitureButton::CloseAfterPlacing(const std::string& sku) {
    // A lamp in the plan still waits for its slot, and the bar offers the way out of that choice.
    if (CatalogMode() != "3D" && FurnitureController::HangsFromCeiling(sku)) BackToMenu();
    else CloseFurnitureCatalog();
}

void FeatureFurnitureButton::OpenProductInfo(const std::string& product_sku) {
    ProductInfoController::instance->OpenInfo(product_sku, this);
}

List<std::string> FeatureFurnitureButton::Views() const {
    // A key for one kind of lamp, such as "Furniture-Ceiling-Pendant", also stands for the whole
    // ceiling view.
    if (view_key.starts_with(ceilingView)) return {ceilingView};
    // In 3D the flags are read, not the letters in the key; with none set the list is empty. Other
    // keys, materials included, stand for themselves.
    if (!engine::Contains(view_key, "3D")) return {view_key};
    List<std::string> views;
    if (setFurniture_floor) views.push_back("Furniture-Floor");
    if (setFurniture_wall) views.push_back("Furniture-Wall");
    if (setFurniture_ceil) views.push_back(ceilingView);
    return views;
}

/// Those that the catalogue has no products for are left out.
List<FeatureFurnitureButton::Category> FeatureFurnitureButton::Categories() const {
    const JsonControlProduct& catalogue = Products();
    List<Category> categories;
    // Products are indexed under group and name joined by a hyphen, as in
    // "Furniture-Ceiling-Pendant".
    const auto add = [&](const auto& index, const std::string& group, const std::string& name) {
        const JsonDicListString* entry = index.Find(group + "-" + name);
        if (!entry || entry->listData.list.empty()) return;
        // In 3D a name may stand in several groups, as lamps do on floors and on walls.
        auto same = std::ranges::find(categories, name, &Category::name);
        // A name met again adds its products to the category already there: two from the floor and
        // one from the wall make one category of three. The strip keeps the order in which names
        // first appeared.
        if (same == categories.end()) same = categories.insert(same, {name, {}});
        std::ranges::copy(entry->listData.list, std::back_inserter(same->products));
    };
    const auto addAll = [&](const auto& names, const auto& index, const std::string& group) {
        if (const ListStringForDictionary* listed = names.Find(group))
            for (const std::string& name : listed->list) add(index, group, name);
    };

    if (view_key == "Material-Wallpaper") {
        // Wallpapers are looked up one level deeper than the other views, with the subcategory
        // names as the strip's categories.
        addAll(catalogue.dicViewCategory_subCategory, catalogue.dicViewCategorySubCategory_product,
               view_key + "-Wallpaper");
    } else if (view_key == ceilingView) {
        const WallsController& walls = *WallsController::instance;
        // Kinds of lamp for which the room has no slots are not offered.
        for (const char* kind : {"Pendant", "Chandelier"})
            if (walls.SlotsFor(kind)) add(catalogue.dicProductCategory, view_key, kind);
    } else if (view_key.starts_with(ceilingView + "-")) {
        // What follows the hyphen is the kind: "Furniture-Ceiling-Pendant" lists "Pendant" alone.
        add(catalogue.dicProductCategory, ceilingView, view_key.substr(ceilingView.size() + 1));
    } else {
        // The slots are not asked about here, so the 3D view lists ceiling categories whether or
        // not the room has slots for them.
        for (const std::string& view : Views()) addAll(catalogue.dicViewCategory, catalogue.dicProductCategory, view);
    }
    return categories;
}

void FeatureFurnitureButton::CreateFurnitureCatalog() {
    builtFor = TouchController::instance;
    // The old material goes first, so that a tap cannot paint with a choice from the former list
    // while the new one loads.
    builtFor->currentMaterial_key.clear();
    builtFor->currentMaterial = {};
    collections.isUpdated = true;

    const auto categories = Categories();
    // Joined from the categories as they are, so a product that stands in two of them comes twice.
    List<std::string> all;
    for (const Category& category : categories) std::ranges::copy(category.products, std::back_inserter(all));

    FeatureProductPanelController& panel = *featureProductPanelController;
    panel.ClearCategories();
    // The old cells have just been cleared from the panel, so their references go too. The map
    // must be filled again before SelectCategory, which looks its cell up there.
    dicCategory_button = {};
    dicCategory_button.Add("All", panel.AddCategory("All", all));
    for (const auto& [name, products] : categories) dicCategory_button.Set(name, panel.AddCategory(name, products));
    SelectCategory("All", all);

    // The room can be painted as soon as the drawer is open: with the last choice, or else with the first material.
    if (!view_key.starts_with("Material") || all.empty()) return;
    // The last choice counts only if this view lists it. The list is not empty here, so there is a
    // first one.
    SelectProduct(std::ranges::count(all, current_ProductSku) > 0 ? current_ProductSku : all.front());
}

void FeatureFurnitureButton::SelectCategory(const std::string& category_key, const List<std::string>& listProduct) {
    // After a rebuild the former category may have no cell, hence the lookup that may fail. The
    // new key, in contrast, must be in the map.
    if (const auto* cell = dicCategory_button.Find(current_category)) (*cell)->InactiveButton();
    current_category = category_key;
    dicCategory_button[current_category]->ActiveButton();
    featureProductPanelController->ShowProducts(listProduct);
}

// ---- Materials ----

void FeatureFurnitureButton::SelectProduct(const std::string& product_sku) {
    // Must come before the load starts: CreateMaterialAsset compares its product with the one
    // marked here, and would drop a pack that arrives at once.
    Tick(product_sku);
    Start(CreateMaterialAsset(product_sku));
}

// Both grids are told, as the same material can stand in the catalogue and in a collection.
// Nothing is loaded, so this also serves to move the mark back.
void FeatureFurnitureButton::Tick(const std::string& product_sku) {
    current_ProductSku = product_sku;
    featureProductPanelController->furnitureGridAdapter->Data.Recount();
    featureCollectionPanelController->furnitureGridAdapter->Data.Recount();
}

void FeatureFurnitureButton::SetCurrentSelect(FeatureFurnitureProductInfo& cell) const {
    if (cell.product_sku == current_ProductSku) cell.ActiveButton();
    else cell.InactiveButton();
}

// The sku is taken by value because the coroutine outlives the call, and a reference could dangle
// after the wait.
Task<> FeatureFurnitureButton::CreateMaterialAsset(std::string product_sku) {
    const Ref<TouchController> room = TouchController::instance;
    const auto material = co_await products::LoadMaterial(product_sku);
    // Of several quick taps the last one counts, whichever pack arrives last.
    const bool isStillChosen =
        product_sku == current_ProductSku && featureProductPanelController->featureFurnitureButton.Get() == this;
    if (!room || !isStillChosen) co_return;
    // With A in use, a failed load of B moves the mark back to A.
    if (!material) co_return Tick(std::string(room->currentMaterial_key));  // taps still paint with that one
    // Key and material change together, with no wait between them, so they always name the same
    // product.
    room->currentMaterial_key = product_sku;
    room->currentMaterial = material;
}

}  // namespace Zimbrel_Zaduv
