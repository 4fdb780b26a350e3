#include "room/interface/catalogue/DrawerCollections.h"

#include "core/helpers/CatalogueNames.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/ui/Text.h"
#include "products/ProductPacks.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/catalogue/CatalogueCells.h"
#include "room/interface/catalogue/FeatureProductPanelController.h"
#include "ui/widgets/DropDownController.h"

using Zimbrel_Zaduv::FeatureFurnitureButton, Zimbrel_Zaduv::FirebaseCollectionManagement;

static const engine::Known<FeatureCollectionPanelController> knownPanel;
static const engine::Known<FeatureCollectionController> knownChoice;

void FeatureCollectionPanelController::ActiveNullPanel(bool isActive, const std::string& main_str,
                                                       const std::string& sub_str) {
    content_pnael->SetActive(!isActive);
    null_panel->SetActive(isActive);
    if (!isActive) return;
    main_text->SetPhrase(engine::PhraseOf(main_str));
    sub_text->SetPhrase(engine::PhraseOf(sub_str));
}

// ---- The choice of a collection ----

void FeatureCollectionController::OnCreate() {
    const auto store = FirebaseCollectionManagement::instance;
    if (!store) return;
    store->collectionsChanged.Add(this, [this] {
        if (featureFurnitureButton) featureFurnitureButton->UpdateCollection(true);
    });
}

void FeatureCollectionController::SetupDropdown() {
    dropDownController->Setup(this);
    dropDownController->CreateDropDownList(dicString);
}

void FeatureCollectionController::OpenDropdown() {
    constexpr float highest = 440;
    dropDownController->OpenDropdown();
    engine::Element& list = engine::ElementOf(*dropDownController->scrollView);
    engine::Placement place = list.Place();
    place.sizeDelta.y = std::min(highest, engine::ElementOf(*dropDownController->content).Size().y);
    list.SetPlace(place);
}

void FeatureCollectionController::CloseDropdown() { dropDownController->CloseDropdown(); }
void FeatureCollectionController::SelectDropdown(const std::string& key) {
    featureFurnitureButton->SelectCollection(key);
}
Vector3 FeatureCollectionController::GetDropdownPosition() { return dropDownController->Owner().Position(); }

// ---- The button's share ----

void FeatureFurnitureButton::OpenFurnitureCollection() {
    Log("Open Furniture Collection");
    featureProductPanelController->panel->SetActive(false);
    featureCollectionPanelController->panel->SetActive(true);
    featureCollectionController->featureFurnitureButton = this;
    if (collections.BeginBuild()) CreateFurnitureCollection();
}

void FeatureFurnitureButton::CloseFurnitureCollection() {
    featureCollectionController->CloseDropdown();
    featureCollectionPanelController->panel->SetActive(false);
    featureProductPanelController->panel->SetActive(true);
}

void FeatureFurnitureButton::OpenCurrentPanel() {
    if (featureCollectionPanelController->panel->IsActive()) OpenFurnitureCollection();
}

void FeatureFurnitureButton::UpdateCollection(bool isUpdated) {
    collections.isUpdated = isUpdated;
    OpenCurrentPanel();
}

void FeatureFurnitureButton::CreateFurnitureCollection() {
    Log("Get Collection By {}", view_key);
    FirebaseCollectionManagement& store = *FirebaseCollectionManagement::instance;
    store.SortingCollectionTask();
    const List<std::string> views = Views();
    const bool areLamps = view_key.starts_with("Furniture-Ceiling");
    dicJsonTaskCollection = {};
    SerializableDictionary<std::string, engine::Phrase> names;
    for (const auto& whole : store.listJsonCollectionKeySorting) {
        const auto reduced = dicJsonTaskCollection.Add(whole->keyTask, MakeShared<JsonTaskCollection>(*whole));
        for (const auto [key, entry] : whole->jsonCollection.dicJsonCollectionData)
            if (!views.Contains(entry.view_key) || (areLamps && !WallsController::instance->CanHang(entry.json_key)))
                reduced->jsonCollection.dicJsonCollectionData.Remove(key);
        names.Add(whole->keyTask, NameOf(whole->jsonCollection));
    }

    FeatureCollectionPanelController& panel = *featureCollectionPanelController;
    panel.dropdown->SetActive(!names.IsEmpty());
    panel.furnitureGridAdapter->isAwaited = !store.haveArrived;
    if (names.IsEmpty()) {
        panel.furnitureGridAdapter->listProduct = {};
        panel.furnitureGridAdapter->SetItems({});
        return panel.ActiveNullPanel(store.haveArrived, "catalogue.no-collections", "catalogue.no-collections-detail");
    }
    featureCollectionController->dicString = names;
    featureCollectionController->SetupDropdown();
    featureCollectionController->dropDownController->SelectDropdown(
        names.ContainsKey(current_collection) ? current_collection : names.Keys().front());
}

void FeatureFurnitureButton::SelectCollection(const std::string& key) {
    current_collection = key;
    List<std::string> skus;
    for (const auto [data_key, entry] : dicJsonTaskCollection[key]->jsonCollection.dicJsonCollectionData)
        skus.push_back(entry.json_key);

    FeatureCollectionPanelController& panel = *featureCollectionPanelController;
    panel.ActiveNullPanel(skus.empty(), "catalogue.none-in-collection", "catalogue.none-in-collection-detail");
    FurnitureGridAdapter& grid = *panel.furnitureGridAdapter;
    if (grid.featureFurnitureButton.Get() == this && grid.listProduct == skus) return;
    grid.featureFurnitureButton = this;
    grid.listProduct = std::move(skus);
    grid.CreateCatalog();
}
