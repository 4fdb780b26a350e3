/// Objects as packs hold them. Where a list is "by layout", it has one value for all, or one for each Layout.
#pragma once
#include "engine/records/Values.h"
#include "engine/scenes/Layout.h"

namespace engine {

/// What every object has.
struct ObjectState {
    bool hidden = false;
    int layer = 0;
    std::string tag;
    Vector3 position, eulerAngles, scale{1, 1, 1};  ///< below its parent
    FIELDS(hidden, layer, tag, position, eulerAngles, scale)
    bool operator==(const ObjectState&) const = default;
};

/// The value of one field. In it an asset is its place in the tree's list of them, and an object is either its name,
/// or "#7" for the seventh of the tree, or "#7.2" for that one's second component (all counted from 0).
struct SettingRecord {
    std::string field;
    std::string source;      ///< file and line, for messages
    List<std::string> json;  ///< by layout
    FIELDS(field, source, json)
};

struct ComponentRecord {
    std::string type;
    bool enabled = true;
    List<SettingRecord> settings;
    FIELDS(type, enabled, settings)
};

struct ObjectRecord {
    std::string name;
    std::string kind;          ///< as KnownKind names it; none for a plain object
    List<ObjectState> states;  ///< by layout
    List<std::string> places;  ///< by layout: what GameObject::ReadPlace takes; none for a plain object
    List<ComponentRecord> components;
    List<ObjectRecord> children;
    FIELDS(name, kind, states, places, components, children)
};

template <class T> const T& ValueFor(Layout layout, const List<T>& values) {
    return values[values.size() == 1 ? 0 : std::size_t(layout)];
}

}  // namespace engine
