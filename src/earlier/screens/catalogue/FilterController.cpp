#include "earlier/screens/catalogue/FilterController.h"

#include "earlier/room/EarlierProducts.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Slider.h"
#include "engine/ui/widgets/Dropdown.h"
#include "room/scene/RoomPacks.h"

using earlier_products::Products, earlier_products::NameOf;

static const engine::Known<FilterController> known;
static const engine::Known<RangeSliderController> knownRange;

namespace {

constexpr const char* allCategories = "earlier.all-categories";

std::string Stepped(double price) {
    constexpr double step = 500, slack = 0.05;  // a slider's part of the price is not exact
    return engine::Grouped(std::floor((price + slack) / step) * step);
}

std::optional<double> Number(const std::string& text) { return engine::ParseNumber(engine::Replace(text, ",", "")); }

std::optional<int> WholeNumber(const std::string& text) {
    const std::optional<int> number = engine::ParseInt(engine::Replace(text, ",", ""));
    if (!number) Log("The price {} is no whole number", text);
    return number;
}

List<engine::Dropdown::Option> OptionsOf(const std::string& first, const List<std::string>& keys) {
    List<engine::Dropdown::Option> options{{engine::Say(first)}};
    for (const std::string& key : keys) options.push_back({NameOf(key).InLanguage()});
    return options;
}

}  // namespace

void FilterController::Serve(Ref<CatalogController> catalogue) {
    catalogController = catalogue;
    category->valueChanged.Add(this, [this](int value) { SelectCategory(value); });
    style->valueChanged.Add(this, [this](int value) { SelectStyle(value); });
    Start(SetCategory(Products().dicViewCategory[catalogue->view]));
    TakeCategory(all);
    ShowCategory();
}

void FilterController::SelectCategory(const std::string& category_key) {
    Log("Category : {}", category_key);
    TakeCategory(category_key);
    const auto found = std::ranges::find(listCategory, category_key);
    category->SetValueSilently(found == listCategory.end() ? 0 : int(found - listCategory.begin()) + 1);
    FilterProductByCategory();
}

void FilterController::SelectCategory(int value) {
    Log("Category : {}", value);
    TakeCategory(value == 0 ? all : listCategory[value - 1]);
}

void FilterController::TakeCategory(const std::string& key) {
    categoryKey = key;
    const std::string& view = catalogController->view;
    ListStringForDictionary styles = Products().dicViewStyle[view];
    std::erase_if(styles.list, [&](const std::string& name) {
        return key != all && !Products().dicProductCategoryStyle.ContainsKey(view + "-" + key + "-" + name);
    });
    SetStyle(styles);
    SetRangePrice();
}

void FilterController::ShowCategory() {
    category_text->SetPhrase(categoryKey == all ? engine::PhraseOf(allCategories)
                                                : engine::Literal(NameOf(categoryKey)));
    catalogController->category_panel->Find<CategoryPanel>()->Mark(categoryKey);
}

void FilterController::SelectStyle(int value) {
    Log("Style : {}", value);
    styleKey = value == 0 ? all : listStyle[value - 1];
    SetRangePrice();
}

void FilterController::SetStyle(const ListStringForDictionary& list) {
    listStyle = list.list;
    styleKey = all;
    style->SetOptions(OptionsOf("earlier.all-styles", listStyle));
    style->SetValueSilently(0);
}

Task<> FilterController::SetCategory(ListStringForDictionary list) {
    listCategory = list.list;
    auto options = OptionsOf(allCategories, listCategory);
    category->SetOptions(options);
    for (int index = 0; index < list.list.Count(); ++index)
        if (const std::string key = earlier_products::IconKey(list.list[index]); IsPackListed(key))
            options[index + 1].picture = co_await LoadFirstOfPack<engine::Sprite>(key);
    co_await Until([this] { return !category || !category->IsOpen(); });  // new options would close it
    if (category) category->SetOptions(std::move(options));
}

JsonDicListString FilterController::Chosen() const {
    const CatalogController& whole = *catalogController;
    if (categoryKey == all && styleKey == all) return {whole.minPrice, whole.maxPrice, whole.listProductSku};
    if (categoryKey == all) return Products().dicProductStyle[whole.view + "-" + styleKey];
    if (styleKey == all) return Products().dicProductCategory[whole.view + "-" + categoryKey];
    return Products().dicProductCategoryStyle[whole.view + "-" + categoryKey + "-" + styleKey];
}

void FilterController::SetRangePrice() {
    const JsonDicListString chosen = Chosen();
    SetPrice(chosen.minPrice, chosen.maxPrice);
}

void FilterController::FilterProductByCategory() {
    catalogController->CheckProduct(Chosen().listData.list);
    ShowCategory();
}

void FilterController::FilterProduct() {
    List<std::string> keys = Chosen().listData.list;
    std::erase_if(keys, [this](const std::string& key) {
        const auto* box = catalogController->products.Find(key);
        return !box || !price->Admits((*box)->Find<CatalogInfo>()->json.productDetails[0].productPrice);
    });
    catalogController->CheckProduct(keys);
    ShowCategory();
    catalogController->uiDrawer->Close();
}

// ---- The range ----

void RangeSliderController::SetRangePrice(float min, float max) {
    minPrice = min;
    maxPrice = max;
    minValue = maxValue = 0;
    minSlider->SetValue(0);
    maxSlider->SetValue(0);
    minInput->SetValue(Stepped(minPrice));
    maxInput->SetValue(Stepped(maxPrice));
}

bool RangeSliderController::Admits(float price) const {
    return (minValue == 0 || price >= Number(minInput->Value()).value_or(minPrice)) &&
           (maxValue == 0 || (price != 0 && price <= Number(maxInput->Value()).value_or(maxPrice)));
}

void RangeSliderController::SetMinValue(float value) {
    minValue = std::min(value, 1 - maxSlider->Value());
    minSlider->SetValue(minValue);
    minInput->SetValue(Stepped(double(maxPrice) * minValue));
}

void RangeSliderController::SetMaxValue(float value) {
    maxValue = std::min(value, 1 - minSlider->Value());
    maxSlider->SetValue(maxValue);
    maxInput->SetValue(Stepped(double(maxPrice) * (1 - double(maxValue))));
}

void RangeSliderController::KeepInRange(engine::InputField& field, const std::string& text, float otherwise) const {
    if (engine::InputField::Focused().Get() == &field) return;  // every price begins with one digit
    const std::optional<double> bound = Number(text);
    if (bound && *bound >= minPrice && *bound <= maxPrice) return;
    field.SetValue(fmt::format("{}", !bound ? otherwise : *bound < minPrice ? minPrice : maxPrice));
}

void RangeSliderController::SetMinInput(const std::string& str) {
    if (const auto bound = WholeNumber(str); bound && *bound != 0 && float(*bound) != maxPrice)
        SetMinValue(std::clamp(float(*bound) / maxPrice, 0.f, 1.f));
    MinInputChanged(std::string(minInput->Value()));
}

void RangeSliderController::SetMaxInput(const std::string& str) {
    if (const std::optional<float> bound = WholeNumber(str)) {
        if (*bound > minValue && *bound < maxPrice) SetMaxValue((maxPrice - *bound) / maxPrice);
        else if (*bound < minPrice) SetMaxValue(1);
        else if (*bound > maxPrice) SetMaxValue(0);
    }
    MaxInputChanged(std::string(maxInput->Value()));
}
