/*
 * Offers brands and types as boxes to tick and hands the ticked values to the screen that asked.
 * SetupFilter only stores the offer; OpenFilterCatalog makes the boxes if the offer has changed,
 * ticks them all and opens the drawer. Applying calls the screen's FilterProduct, while closing
 * alone leaves its results as they are. SetupFilter must have been called before applying, since
 * it names the screen.
 */
#include "screens/home/catalogue/FilterCatalogController.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "products/ProductPacks.h"

static const engine::Known<FilterCatalogInfo> knownBox;
static const engine::Known<FilterCatalogBrandInfo> knownBrandBox;
static const engine::Known<FilterCatalogTypeInfo> knownTypeBox;
static const engine::Known<FilterCatalogTemplate> knownList;
static const engine::Known<FilterCatalogBrandController> knownBrands;
static const engine::Known<FilterCatalogTypeController> knownTypes;
static const engine::Known<FilterCatalogController> known;

void FilterCatalogInfo::ToggleButton() { filterCatalogTemplate->ToggleButton(key); }

void FilterCatalogInfo::SetOn(bool isOn) {
    isToggle = isOn;
    checkBox_bg->SetActive(!isOn);
}

void FilterCatalogTemplate::CreateFilter(const List<std::string>& list_filter) {
    dicButton = {};
    content->DestroyChildren();
    for (const std::string& value : list_filter) {
        // Callers may pass repeats: "A", "B", "A" makes two boxes. "Custom floor" gets none, so it
        // is never among the ticked values either.
        if (dicButton.ContainsKey(value) || value == "Custom floor") continue;
        GameObject& made = *button_prefab->Copy(*content);
        made.name = value;
        made.SetActive(true);
        FilterCatalogInfo& box = *dicButton.Add(value, made.Find<FilterCatalogInfo>());
        // Both links are needed before a tap, which the box passes on as its key.
        box.filterCatalogTemplate = this;
        box.key = value;
        box.name_text->SetPhrase(NameOf(value));
    }
    ActiveAllButton();
}

engine::Phrase FilterCatalogTypeController::NameOf(const std::string& value) const {
    return products::CategoryName(value);
}

void FilterCatalogTemplate::ToggleButton(const std::string& key) {
    dicButton[key]->SetOn(!dicButton[key]->isToggle);
    // With three boxes ticked, unticking one gives 2 of 3 and clears the box for all; ticking it
    // again gives 3 of 3 and sets it.
    CalculateAllButton();
}

void FilterCatalogTemplate::SetAll(bool isOn) {
    for (const auto [value, box] : dicButton) box->SetOn(isOn);
    all_button->SetOn(isOn);
}

List<std::string> FilterCatalogTemplate::GetListToggle() const {
    List<std::string> ticked;
    for (const auto [value, box] : dicButton)
        if (box->isToggle) ticked.push_back(value);
    return ticked;
}

void FilterCatalogController::SetupFilter(Ref<IFilterable> screen, std::string key, List<std::string> brands,
                                          List<std::string> types) {
    filterable = screen;
    // Compared before the members are overwritten. The |= keeps an earlier change alive when a
    // second, equal offer arrives before the drawer is opened.
    hasNews |= std::tie(key, brands, types) != std::tie(viewCategory_key, list_brand, list_type);
    viewCategory_key = std::move(key);
    list_brand = std::move(brands);
    list_type = std::move(types);
}

void FilterCatalogController::OpenFilterCatalog() {
    if (std::exchange(hasNews, false)) CreateFilterCatalog();
    // Ticks from an earlier opening are dropped here, even where the boxes themselves are kept.
    SelectAll();
    dropdown_arrow->SetLocalEulerAngles({0, 0, -180});
    uiDrawer->Open();
    for (const auto& scroll : Owner().FindAllInChildren<engine::ScrollView>()) scroll->ScrollToStart();
}

void FilterCatalogController::CreateFilterCatalog() {
    filterCatalogBrandController->CreateFilter(list_brand);
    filterCatalogTypeController->CreateFilter(list_type);
}

void FilterCatalogController::SelectAll() {
    filterCatalogBrandController->ActiveAllButton();
    filterCatalogTypeController->ActiveAllButton();
}

void FilterCatalogController::ClearAll() {
    filterCatalogBrandController->InactiveAllButton();
    filterCatalogTypeController->InactiveAllButton();
}

void FilterCatalogController::ApplyFilterCatalog() {
    // If all boxes of one list are unticked, an empty list is passed on, and the screen has to
    // deal with it.
    filterable->FilterProduct(filterCatalogBrandController->GetListToggle(),
                              filterCatalogTypeController->GetListToggle());
    CloseFilterCatalog();
}

void FilterCatalogController::CloseFilterCatalog() {
    dropdown_arrow->SetLocalEulerAngles({});
    uiDrawer->Close();
}
