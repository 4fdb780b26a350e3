// The user's collections in the drawer that the button opens.
#include "core/helpers/CatalogueNames.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/catalogue/CatalogueCells.h"
#include "room/interface/catalogue/DrawerCollections.h"
#include "room/interface/catalogue/FeatureProductPanelController.h"
#include "ui/widgets/DropDownController.h"

namespace Zimbrel_Zaduv {

// Names this button to the collection controller before CreateFurnitureCollection can fill the
// dropdown. The lists are made anew only where BeginBuild agrees; otherwise the panel comes up
// with what it held.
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

// The flag is stored even while the collection panel is hidden. OpenCurrentPanel goes on to
// BeginBuild only where that panel is showing, so otherwise the change is left to the next
// opening.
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
        // Entries are taken out of a copy, so the store keeps its collections whole and the loop
        // walks a dictionary that is not being changed. Of 5 entries with 2 that fit, the copy
        // keeps 2. A collection with none left still gets its name in the dropdown.
        const auto reduced = dicJsonTaskCollection.Add(whole->keyTask, MakeShared<JsonTaskCollection>(*whole));
        for (const auto [key, entry] : whole->jsonCollection.dicJsonCollectionData)
            if (!views.Contains(entry.view_key) || (areLamps && !WallsController::instance->CanHang(entry.json_key)))
                reduced->jsonCollection.dicJsonCollectionData.Remove(key);
        names.Add(whole->keyTask, NameOf(whole->jsonCollection));
    }

    FeatureCollectionPanelController& panel = *featureCollectionPanelController;
    panel.dropdown->SetActive(!names.IsEmpty());
    // An empty list before haveArrived means that the store is still awaited, so the message about
    // having no collections is held back until then.
    panel.furnitureGridAdapter->isAwaited = !store.haveArrived;
    if (names.IsEmpty()) {
        // With listProduct emptied too, SelectCollection sees a difference when products come
        // back, even if they are the same as before.
        panel.furnitureGridAdapter->listProduct = {};
        panel.furnitureGridAdapter->SetItems({});
        return panel.ActiveNullPanel(store.haveArrived, "catalogue.no-collections", "catalogue.no-collections-detail");
    }
    featureCollectionController->dicString = names;
    featureCollectionController->SetupDropdown();
    // Falls back to the first collection where the one chosen before is gone. front() needs the
    // return above, which has dealt with an empty list.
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
    // The grid is left alone where both the button and the keys, in their order, are unchanged.
    // The message is set before this return, so that it is right in either case.
    if (grid.featureFurnitureButton.Get() == this && grid.listProduct == skus) return;
    grid.featureFurnitureButton = this;
    grid.listProduct = std::move(skus);
    grid.CreateCatalog();
}

}  // namespace Zimbrel_Zaduv
