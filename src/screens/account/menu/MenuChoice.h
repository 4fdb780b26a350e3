#pragma once
#include "core/records/SerializableDictionary.h"

namespace engine {
class Element;
class Text;
}  // namespace engine
class IDropable;

/// A field of a side menu's page that opens the shared drop-down menu.
struct MenuChoice {
    Ref<engine::Element> dropdown_panel;
    Ref<GameObject> dropdown_arrow;
    Ref<engine::Text> dropdown_text;

    /// The menu is built anew, with that key marked: its texts and its owner may have changed since.
    void Open(Ref<IDropable> owner, DictionaryOfStringAndString choices, const std::string& chosen) const;
    void Close() const;
    Vector3 Position() const;  ///< its lower right corner
    FIELDS(dropdown_panel, dropdown_arrow, dropdown_text)
};
