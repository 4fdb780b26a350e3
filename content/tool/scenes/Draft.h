#pragma once
#include "content/tool/scenes/ValueReader.h"
#include "engine/scenes/ObjectRecord.h"
#include "engine/ui/Element.h"

namespace content {

/// An object as it is in one of the layouts, while its templates and its file have their say.
struct Draft {
    struct Part {
        const engine::ComponentClass* known;
        bool isEnabled = true;
        std::map<std::string, Sayings, std::less<>> fields = {};
    };

    std::string name;
    Entry source;
    bool isElement = true;
    engine::ObjectState state = {};
    engine::Placement place = {};
    engine::Vector2 low = {}, high = {};  ///< distances from the edges of the parent
    std::vector<Part> parts = {};
    std::vector<Draft> children = {};
    std::multimap<std::string, std::string> passes = {};  ///< words that a template hands on, as "Label.text"

    Draft* Child(std::string_view wanted);
    /// A small word says how the object lies, something of a template's children, or a field of a component.
    void Say(const std::string& word, const Entry& value, ValueReader& values);
    /// Adds the component where it is not there yet, and takes its fields.
    void SayComponent(const engine::ComponentClass& known, const Entry& fields, ValueReader& values);
    engine::Placement Placed() const;

private:
    bool SayPlace(const std::string& word, const Entry& value, ValueReader& values);
    void Hang(const Entry& value);
    bool Pass(const std::string& word, const Entry& value, ValueReader& values);
};

}  // namespace content
