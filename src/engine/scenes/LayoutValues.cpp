/*
 * Switches the scene to another layout by writing the values that differ. SetLayout hands the old
 * and the new layout to each LayoutValues, whose Change writes through ReadPlace, ReadSetting and
 * ChangeState. Stored values are compared with each other, not with what the object holds now, so
 * later changes stay where the layouts agree.
 */
#include "engine/scenes/LayoutValues.h"

#include "engine/base/Strings.h"
#include "engine/objects/World.h"
#include "engine/scenes/Prefab.h"

namespace engine {

static const Known<LayoutValues> known;
static Layout current = Layout::PhoneUpright;
[[clang::no_destroy]] constinit Event<Layout> layoutChanged;

Layout CurrentLayout() { return current; }

void SetLayout(Layout layout) {
    // current changes first, so component code that Change runs already sees the new layout.
    const Layout before = std::exchange(current, layout);
    if (before == layout) return;
    for (const auto& values : world.FindAll<LayoutValues>(Hidden::Include))
        if (values) Guarded([&] { values->Change(before, layout); });
    layoutChanged(layout);
}

void LayoutValues::Change(Layout from, Layout to) {
    if (!places.empty() && ValueFor(from, places) != ValueFor(to, places)) Owner().ReadPlace(ValueFor(to, places));
    for (const auto& [component, values] : settings) {
        // A list with a single value gives the same element for both layouts and is skipped.
        if (!component || ValueFor(from, values.json) == ValueFor(to, values.json)) continue;
        ReadSetting(*component, values, to, assets, [this](std::string_view name) { return &FindNear(Owner(), name); });
        component->OnSet();
    }
    // ValueFor picks by index, so states needs one entry or one for each layout, while places may
    // be empty.
    ChangeState(Owner(), ValueFor(from, states), ValueFor(to, states));
}

void ChangeState(GameObject& object, const ObjectState& from, const ObjectState& to) {
    // Checked before the first write, so a bad layer leaves the object as it was.
    if (to.layer < 0 || to.layer > 31) throw std::invalid_argument(object.name + " lies on no layer");
    if (from.layer != to.layer) object.layer = to.layer;
    if (from.tag != to.tag) object.tag = to.tag;
    if (from.position != to.position) object.SetLocalPosition(to.position);
    if (from.eulerAngles != to.eulerAngles) object.SetLocalEulerAngles(to.eulerAngles);
    if (from.scale != to.scale) object.SetLocalScale(to.scale);
    if (from.hidden != to.hidden) object.SetActive(!to.hidden);
}

void ReadSetting(Component& component, const SettingRecord& setting, Layout layout, const List<Shared<Asset>>& assets,
                 const std::function<Object*(std::string_view)>& findObject) {
    const auto fail = [&](std::string_view reason) {
        const std::string place = setting.source.empty() ? "" : setting.source + ": ";
        return std::runtime_error(fmt::format("{}{}: {}: {}", place, component.Owner().name, setting.field, reason));
    };
    try {
        const Field& field = ComponentClass::Of(component).FieldNamed(setting.field);
        const auto findAsset = [&](std::string_view place) { return assets[ParseInt(place).value_or(-1)]; };
        // This writes straight into the component's memory; calling OnSet is left to the caller.
        ReadInto(At(&component, field.offset), *field.type, ValueFor(layout, setting.json), Form::Record,
                 {.findObject = findObject, .findAsset = findAsset});
    } catch (const JsonError& error) {
        // The bare reason is enough, as fail puts source, object and field before it.
        throw fail(error.reason);
    } catch (const std::exception& error) {
        throw fail(error.what());
    }
}

}  // namespace engine
