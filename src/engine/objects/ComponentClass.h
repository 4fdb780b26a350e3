/// What scene data knows of component classes: their fields, and the operations that controls start by name.
///
///     class Lamp : public engine::Component {
///     public:
///         bool isOn = false;
///         Ref<Door> door;
///         void Turn(int degrees);
///         Task<> Glow();                            // runs on by itself when a control starts it
///
///         MORE_FIELDS(engine::Component, isOn, door)
///         OPERATIONS(engine::Component, Turn, Glow)
///     };
///     static const engine::Known<Lamp> known;       // in Lamp.cpp, which includes Door.h
#pragma once
#include "engine/objects/GameObject.h"
#include "engine/records/Json.h"

#include <variant>

namespace engine {

/// What a control hands over: a value of its own (text, slider, choice), or one that scene data gives.
using Argument = std::variant<std::monostate, int, float, bool, std::string, Ref<Object>>;

struct Operation {
    std::string_view name;
    const Type* argument;  ///< none where it takes none
    void (*start)(Component& component, const Argument& argument);
};

struct ComponentClass {
    std::string name;  ///< with its namespace, as in "engine::Image" or "::Door"
    std::unique_ptr<Component> (*create)();
    bool (*isOne)(const Component& component);  ///< of this class or a derived one
    void (*describe)(ComponentClass& known);    ///< fills the lists, when the class is first asked for
    std::vector<Field> fields = {};
    std::vector<Operation> operations = {};

    // Each throws std::invalid_argument, with the name that is missing.
    const Field& FieldNamed(std::string_view field) const;
    const Operation& OperationNamed(std::string_view operation) const;
    /// "::Door" is the one outside all namespaces; "Door" too, where no namespace has one.
    static const ComponentClass& Named(std::string_view name);
    static const ComponentClass& Of(const Component& component);

    static void Register(const std::type_info& type, ComponentClass known);
};

/// One line in the source file of a component class makes it known to scenes. An example is made of each: what a
/// component does begins in OnCreate, not in its constructor.
template <class T> struct Known {
    Known() { ComponentClass::Register(typeid(T), {"", Create, IsOne, Describe}); }

private:
    static std::unique_ptr<Component> Create() { return Component::New<T>(); }
    static bool IsOne(const Component& component) { return dynamic_cast<const T*>(&component); }
    static void Describe(ComponentClass& known) {
        const auto example = std::make_unique<T>();
        FieldList list{static_cast<Component*>(example.get()), {}};
        example->ListFields(list);
        example->ListOperations(known.operations);
        known.fields = std::move(list.fields);
    }
};

// ---- How operations are listed ----

template <class T> struct RefTo;
template <class T> struct RefTo<Ref<T>> {
    using Class = T;
};

template <class T> T TakeArgument(const Argument& argument) {
    if constexpr (std::is_enum_v<T> || std::is_same_v<T, float>)
        if (const int* number = std::get_if<int>(&argument)) return T(*number);
    if constexpr (requires { typename RefTo<T>::Class; }) {
        if (const auto* to = std::get_if<Ref<Object>>(&argument)) return As<typename RefTo<T>::Class>(to->Get());
    } else if constexpr (!std::is_enum_v<T>) {
        static_assert(std::is_constructible_v<Argument, std::in_place_type_t<T>>,
                      "an operation takes a number, a yes or no, a text, an enum or a Ref");
        if (const T* value = std::get_if<T>(&argument)) return *value;
    }
    throw std::invalid_argument(std::string("expected: ") + KindOf(typeOf<T>));
}

template <class Self, auto operation, class R, class... A> Operation MakeOperation(std::string_view name) {
    static_assert(sizeof...(A) < 2, "an operation takes one argument at most");
    const Type* argument = nullptr;
    ((argument = &typeOf<std::remove_cvref_t<A>>), ...);
    return {name, argument, [](Component& component, [[maybe_unused]] const Argument& argument) {
                Self& self = static_cast<Self&>(component);
                const auto call = [&]() -> R {
                    return (self.*operation)(TakeArgument<std::remove_cvref_t<A>>(argument)...);
                };
                if constexpr (std::is_same_v<R, Routine>) StartOn(component, call());
                else static_cast<void>(call());
            }};
}

template <class Self, auto operation, class C, class R, class... A>
Operation DescribeOperation(std::string_view name, R (C::*)(A...)) {
    return MakeOperation<Self, operation, R, A...>(name);
}
template <class Self, auto operation, class C, class R, class... A>
Operation DescribeOperation(std::string_view name, R (C::*)(A...) const) {
    return MakeOperation<Self, operation, R, A...>(name);
}

/// Lists what controls may start, after the operations of the base.
#define OPERATIONS(Base, ...)                              \
    void ListOperations(auto& list) const {                \
        using Self = std::remove_cvref_t<decltype(*this)>; \
        Base::ListOperations(list);                        \
        ENGINE_PASSES(ENGINE_EACH(__VA_ARGS__))            \
    }
#define ENGINE_EACH(name, ...)                                                          \
    list.push_back(::engine::DescribeOperation<Self, &Self::name>(#name, &Self::name)); \
    __VA_OPT__(ENGINE_NEXT ENGINE_NOTHING(__VA_ARGS__))
// The preprocessor has no loop: each pass over the text takes one name, and there are more than 300.
#define ENGINE_NOTHING ()
#define ENGINE_NEXT() ENGINE_EACH
#define ENGINE_PASSES(...) ENGINE_64(ENGINE_64(ENGINE_64(ENGINE_64(__VA_ARGS__))))
#define ENGINE_64(...) ENGINE_16(ENGINE_16(ENGINE_16(ENGINE_16(__VA_ARGS__))))
#define ENGINE_16(...) ENGINE_4(ENGINE_4(ENGINE_4(ENGINE_4(__VA_ARGS__))))
#define ENGINE_4(...) ENGINE_1(ENGINE_1(ENGINE_1(ENGINE_1(__VA_ARGS__))))
#define ENGINE_1(...) __VA_ARGS__

}  // namespace engine
