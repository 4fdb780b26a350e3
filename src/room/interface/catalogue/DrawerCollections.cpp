#include "room/interface/catalogue/DrawerCollections.h"

#include "delivery/FirebaseCollectionManagement.h"
#include "engine/ui/Text.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/catalogue/CatalogueCells.h"
#include "ui/widgets/DropDownController.h"

using Zimbrel_Zaduv::FirebaseCollectionManagement;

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
