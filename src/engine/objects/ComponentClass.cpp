/*
 * Keeps the component classes that scenes can name, and finds them by name or by a component's
 * dynamic type. Register enters each class by type, with a second table that leads from its last
 * name to the same entry. Its fields and operations are listed only when Named or Of first hands
 * it out.
 */
#include "engine/objects/ComponentClass.h"

#include <map>
#include <typeindex>
#include <unordered_map>

namespace engine {
namespace {

struct Registry {
    std::unordered_map<std::type_index, ComponentClass> byType;
    std::multimap<std::string, ComponentClass*, std::less<>> byLastName;  ///< without the namespace
};

Registry& TheRegistry() {
    // Made at first use, because Known objects register during static initialization, whose order
    // across source files is not fixed.
    [[clang::no_destroy]] static Registry registry;
    return registry;
}

std::string_view LastName(std::string_view name) { return name.substr(name.rfind(':') + 1); }

const ComponentClass& Filled(ComponentClass& known) {
    // The pointer is cleared before the call, so a class is described once, even if describing it
    // leads back here.
    if (known.describe) std::exchange(known.describe, nullptr)(known);
    return known;
}

/// The last of that name: a derived class lists its own after those of its base.
template <class T>
const T& Find(const std::vector<T>& list, std::string_view name, const ComponentClass& in, std::string_view kind) {
    const auto found = std::ranges::find(list.rbegin(), list.rend(), name, &T::name);
    if (found == list.rend())
        throw std::invalid_argument(fmt::format("{} has no {} '{}'", LastName(in.name), kind, name));
    return *found;
}

}  // namespace

void ComponentClass::Register(const std::type_info& type, ComponentClass known) {
    known.name = NameOf(type);
    if (LastName(known.name) == known.name) known.name.insert(0, "::");
    const auto [place, isNew] = TheRegistry().byType.try_emplace(type, std::move(known));
    // The pointer stays good as byType grows: an unordered_map does not move its elements.
    if (isNew) TheRegistry().byLastName.emplace(LastName(place->second.name), &place->second);
}

const Field& ComponentClass::FieldNamed(std::string_view field) const { return Find(fields, field, *this, "field"); }

const Operation& ComponentClass::OperationNamed(std::string_view operation) const {
    return Find(operations, operation, *this, "operation");
}

const ComponentClass& ComponentClass::Named(std::string_view name) {
    ComponentClass* found = nullptr;
    const auto [first, end] = TheRegistry().byLastName.equal_range(LastName(name));
    for (auto each = first; each != end; ++each) {
        ComponentClass& known = *each->second;
        if (known.name == name) return Filled(known);
        // Only a name without colons may settle for less than an exact match. A class inside a
        // namespace then replaces "::Door", and among several in namespaces the first one met
        // stays.
        if (LastName(name) == name && (!found || found->name.starts_with("::"))) found = &known;
    }
    if (!found) throw std::invalid_argument(fmt::format("the program has no component '{}'", name));
    return Filled(*found);
}

const ComponentClass& ComponentClass::Of(const Component& component) {
    const auto known = TheRegistry().byType.find(typeid(component));
    if (known != TheRegistry().byType.end()) return Filled(known->second);
    throw std::invalid_argument(
        fmt::format("scenes do not know {0}: its source file lacks engine::Known<{0}>", NameOf(typeid(component))));
}

}  // namespace engine
