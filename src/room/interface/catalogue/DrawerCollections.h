/// The catalogue drawer's second panel: what one of the user's collections has for the present view.
#pragma once
#include "core/records/SerializableDictionary.h"
#include "engine/ui/Phrase.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {
class DropDownController;
class FeatureFurnitureButton;
class FurnitureGridAdapter;
}  // namespace Zimbrel_Zaduv

class FeatureCollectionPanelController : public Component {
public:
    Ref<GameObject> panel;
    Ref<GameObject> dropdown;  ///< the bar that chooses the collection
    Ref<GameObject> content_pnael, null_panel;
    Ref<engine::Text> main_text, sub_text;  ///< of the latter
    Ref<Zimbrel_Zaduv::FurnitureGridAdapter> furnitureGridAdapter;

    /// The texts are keys of content/texts.
    void ActiveNullPanel(bool isActive, const std::string& main_str = "", const std::string& sub_str = "");

    MORE_FIELDS(Component, panel, dropdown, content_pnael, null_panel, main_text, sub_text, furnitureGridAdapter)
};

/// Chooses the collection, and tells the drawer when the user's collections change.
class FeatureCollectionController : public Component, public IDropable {
public:
    Ref<Zimbrel_Zaduv::DropDownController> dropDownController;

    Ref<Zimbrel_Zaduv::FeatureFurnitureButton> featureFurnitureButton;  ///< the last that showed the collections
    SerializableDictionary<std::string, engine::Phrase> dicString;      ///< their names, by key

    void SetupDropdown();
    void OpenDropdown() override;
    void CloseDropdown() override;
    void SelectDropdown(const std::string& key) override;
    Vector3 GetDropdownPosition() override;

    void OnCreate() override;

    MORE_FIELDS(Component, dropDownController)
    OPERATIONS(Component, OpenDropdown, CloseDropdown)
};
