#pragma once
#include "engine/assets/Asset.h"
#include "engine/objects/ComponentClass.h"
#include "engine/scenes/ObjectRecord.h"

namespace engine {

/// Stands on each object of a scene whose values differ between the layouts, and holds those. Being a component, it
/// goes with every copy of a template.
class LayoutValues : public Component {
public:
    struct Setting {
        Ref<Component> component;
        SettingRecord values;
        FIELDS(component, values)
    };
    List<ObjectState> states;
    List<std::string> places;
    List<Setting> settings;
    List<Shared<Asset>> assets;
    MORE_FIELDS(Component, states, places, settings, assets)

    /// Sets what differs between the two.
    void Change(Layout from, Layout to);
};

/// Sets those parts of an object that differ between two states.
void ChangeState(GameObject& object, const ObjectState& from, const ObjectState& to);

/// Reads a setting into its field. An error names where the value was written.
void ReadSetting(Component& component, const SettingRecord& setting, Layout layout, const List<Shared<Asset>>& assets,
                 const std::function<Object*(std::string_view name)>& findObject);

}  // namespace engine
