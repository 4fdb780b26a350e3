/// The drawer in which the catalogue is narrowed to some brands and types.
#pragma once
#include "core/records/SerializableDictionary.h"
#include "engine/ui/Phrase.h"
#include "ui/widgets/Abilities.h"

namespace engine {
class Drawer;
class Text;
}  // namespace engine
class FilterCatalogTemplate;

class IFilterable {
public:
    /// Shows what is of one of these brands and of one of these types.
    virtual void FilterProduct(const List<std::string>& list_brand, const List<std::string>& list_type) = 0;

protected:
    ~IFilterable() = default;
};

/// One box to tick.
class FilterCatalogInfo : public Component, public IButton {
public:
    Ref<GameObject> checkBox_bg;  ///< the empty box, which covers the tick
    Ref<engine::Text> name_text;
    Ref<FilterCatalogTemplate> filterCatalogTemplate;
    std::string key;
    bool isToggle = true;

    void ToggleButton();
    void ActiveButton() override { SetOn(true); }
    void InactiveButton() override { SetOn(false); }
    void SetOn(bool isOn);

    MORE_FIELDS(Component, checkBox_bg, name_text)
    OPERATIONS(Component, ToggleButton)
};
class FilterCatalogBrandInfo : public FilterCatalogInfo {};
class FilterCatalogTypeInfo : public FilterCatalogInfo {};

/// A list of boxes, and one for all of them that is ticked exactly while they are.
class FilterCatalogTemplate : public Component {
public:
    Ref<GameObject> content;        ///< the boxes' parent
    Ref<GameObject> button_prefab;  ///< their template
    Ref<FilterCatalogInfo> all_button;
    SerializableDictionary<std::string, Ref<FilterCatalogInfo>> dicButton;

    /// One ticked box for each different value.
    void CreateFilter(const List<std::string>& list_filter);
    void ToggleButton(const std::string& key);
    void ToggleAllButton() { SetAll(!all_button->isToggle); }
    void ActiveAllButton() { SetAll(true); }
    void InactiveAllButton() { SetAll(false); }
    void CalculateAllButton() { all_button->SetOn(GetListToggle().Count() == dicButton.Count()); }
    /// The values that are ticked.
    List<std::string> GetListToggle() const;

    MORE_FIELDS(Component, content, button_prefab, all_button)
    OPERATIONS(Component, ToggleAllButton)

protected:
    virtual engine::Phrase NameOf(const std::string& value) const { return {.en = value}; }

private:
    void SetAll(bool isOn);
};
class FilterCatalogBrandController : public FilterCatalogTemplate {};
class FilterCatalogTypeController : public FilterCatalogTemplate {
    engine::Phrase NameOf(const std::string& value) const override;
};

class FilterCatalogController : public Component {
public:
    Ref<engine::Drawer> uiDrawer;
    Ref<GameObject> dropdown_arrow;  ///< upside down while the drawer is open
    Ref<FilterCatalogTemplate> filterCatalogBrandController, filterCatalogTypeController;

    /// What to offer from the next opening on, and for whom. The boxes are made anew only where that differs.
    void SetupFilter(Ref<IFilterable> screen, std::string key, List<std::string> brands, List<std::string> types);
    /// It always opens with everything ticked.
    void OpenFilterCatalog();
    void CreateFilterCatalog();
    void SelectAll();
    void ClearAll();
    void ApplyFilterCatalog();
    void CloseFilterCatalog();

    MORE_FIELDS(Component, uiDrawer, dropdown_arrow, filterCatalogBrandController, filterCatalogTypeController)
    OPERATIONS(Component, SelectAll, ClearAll, ApplyFilterCatalog, CloseFilterCatalog)

private:
    Ref<IFilterable> filterable;
    std::string viewCategory_key;
    List<std::string> list_brand, list_type;
    bool hasNews = false;  ///< what the boxes are for has changed since they were made
};
