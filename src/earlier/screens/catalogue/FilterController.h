#pragma once
#include "core/records/Catalogue.h"

namespace engine {
class Dropdown;
class InputField;
class Slider;
class Text;
}  // namespace engine
class CatalogController;

/// A range of prices in steps of 500, as two sliders and two fields. Both sliders are parts of the highest price: the
/// lower counts from nothing, the upper down from the top.
class RangeSliderController : public Component {
public:
    Ref<engine::Slider> minSlider, maxSlider;
    Ref<engine::InputField> minInput, maxInput;
    float minValue = 0, maxValue = 0;  ///< where the sliders stand; together at most 1
    float minPrice = 0, maxPrice = 0;  ///< of the products in question, baht

    /// Begins anew, without bounds.
    void SetRangePrice(float min, float max);
    /// By the fields' texts. A slider at rest sets no bound. 0 stands for no price, and lies below none.
    bool Admits(float price) const;

    void SetMinValue(float value);
    void SetMaxValue(float value);
    /// These keep a text within the range, except while it is being typed.
    void MinInputChanged(const std::string& str) { KeepInRange(*minInput, str, minPrice); }
    void MaxInputChanged(const std::string& str) { KeepInRange(*maxInput, str, maxPrice); }
    /// At the end of an edit. Only a whole number moves the slider.
    void SetMinInput(const std::string& str);
    void SetMaxInput(const std::string& str);

    MORE_FIELDS(Component, minSlider, maxSlider, minInput, maxInput)
    OPERATIONS(Component, SetMinValue, SetMaxValue, MinInputChanged, MaxInputChanged, SetMinInput, SetMaxInput)

private:
    void KeepInRange(engine::InputField& field, const std::string& text, float otherwise) const;
};

/// The filter drawer of an earlier catalogue. A chip lists its whole category at once; what is chosen here takes
/// effect when it is applied.
class FilterController : public Component {
public:
    static constexpr const char* all = "All";  ///< as a key

    Ref<CatalogController> catalogController;
    Ref<engine::Text> category_text;
    Ref<engine::Dropdown> category, style;  ///< their first entries stand for all
    Ref<RangeSliderController> price;
    List<std::string> listCategory, listStyle;  ///< the keys behind the further entries
    std::string categoryKey = all, styleKey = all;

    /// Sets it up for that catalogue, once.
    void Serve(Ref<CatalogController> catalogue);
    void SelectCategory(const std::string& category_key);  ///< from a chip
    void SelectCategory(int value);                        ///< from the drop-down
    void SelectStyle(int value);
    void SetStyle(const ListStringForDictionary& list);
    /// The names at once, then the icons.
    Task<> SetCategory(ListStringForDictionary list);
    void SetRangePrice();
    void SetPrice(float min, float max) { price->SetRangePrice(min, max); }
    void FilterProductByCategory();
    /// Lists what is chosen, and closes the drawer.
    void FilterProduct();

    MORE_FIELDS(Component, category_text, category, style, price)
    OPERATIONS(Component, FilterProduct)

private:
    void TakeCategory(const std::string& key);
    void ShowCategory();
    /// The products of the chosen category and style.
    JsonDicListString Chosen() const;
};
