/*
 * Turns the text of an Action into calls. Steps cuts it at the semicolons; a step that begins with
 * the event word goes to screenEvents, and any other becomes a Call, which looks up class and
 * operation by name. Start then finds a component and runs the operation, while Check does the
 * same parsing without touching the scene.
 */
#include "engine/scenes/Action.h"

#include "engine/base/Strings.h"
#include "engine/objects/World.h"
#include "engine/scenes/Prefab.h"

namespace engine {
namespace {

// The space counts: "event" alone does not match, is parsed as a Call and is refused for want of a
// dot.
constexpr std::string_view eventWord = "event ";

// No argument can hold a semicolon, as brackets are not looked at here.
List<std::string> Steps(std::string_view what) {
    List<std::string> steps;
    for (const std::string& part : Split(what, ";"))
        if (std::string step = Trim(part); !step.empty()) steps.push_back(std::move(step));
    return steps;
}

/// "Class.Operation(argument)", taken apart.
struct Call {
    const ComponentClass* known;
    const Operation* operation;
    std::optional<std::string> argument;

    explicit Call(std::string_view step) {
        // Only dots before the bracket count. In "Catalogue.Choose(sofa)" the dot is at 9 and the
        // bracket at 16 of 22, so the operation takes 6 characters from 10 and the argument 4 from
        // 17.
        const std::size_t bracket = std::min(step.size(), step.find('(')), dot = step.rfind('.', bracket);
        if (dot == step.npos || (bracket < step.size() && !step.ends_with(')')))
            throw std::invalid_argument(fmt::format("'{}' is neither Component.Operation nor an event", step));
        known = &ComponentClass::Named(step.substr(0, dot));
        operation = &known->OperationNamed(step.substr(dot + 1, bracket - dot - 1));
        if (bracket < step.size()) argument = step.substr(bracket + 1, step.size() - bracket - 2);
        if (argument && !operation->argument)
            throw std::invalid_argument(fmt::format("{} takes no argument", operation->name));
    }

    bool TakesObject() const { return operation->argument && operation->argument->kind == Type::Reference; }

    /// The value in the brackets.
    Argument Given(const std::string& text) const {
        const Type& type = *operation->argument;
        if (type.kind == Type::Text) return text;
        if (type.kind == Type::Bool && (text == "true" || text == "false")) return text == "true";
        // An enum has kind Int too, so it takes a number as well as a word: with "row, column",
        // column gives 1.
        if (const auto number = ParseInt(text); number && type.kind == Type::Int) return *number;
        if (const auto number = ParseNumber(text); number && type.kind == Type::Float) return float(*number);
        if (const int word = Split(type.words, ", ").IndexOf(text); word >= 0 && !type.words.empty()) return word;
        throw std::invalid_argument(fmt::format("{} takes a {}, not '{}'", operation->name, KindOf(type), text));
    }

    Argument ArgumentFrom(GameObject& from, const Argument& own) const {
        if (!TakesObject()) return argument ? Given(*argument) : own;
        if (argument) return Ref<Object>(&FindNear(from, *argument));
        // An own value of another kind, such as a text, gives way to the object.
        return std::holds_alternative<Ref<Object>>(own) ? own : Ref<Object>(&from);
    }

    Component* On(const GameObject& object) const {
        for (const auto& component : object.Components())
            if (known->isOne(*component)) return component.get();
        return nullptr;
    }

    Component& Nearest(const GameObject& from) const {
        for (const GameObject* around = &from; around; around = around->Parent())
            if (Component* found = On(*around)) return *found;
        // A single pass over everything could meet a hidden component before a shown one.
        for (const Hidden hidden : {Hidden::Skip, Hidden::Include})
            if (const GameObject* holder = world.Root().Search(hidden, [&](GameObject& each) { return On(each); }))
                return *On(*holder);
        throw std::runtime_error("no " + known->name + " in any loaded scene");
    }
};

}  // namespace

// constinit has it ready before other files' start-up code runs, and as it is not destroyed, it
// can be used while the program ends.
[[clang::no_destroy]] constinit Event<const std::string&> screenEvents;

void SendEvent(const std::string& name) { screenEvents(name); }

void Action::Start(GameObject& from, const Argument& own) const {
    for (const std::string& step : Steps(what)) {
        Guarded([&] {
            if (step.starts_with(eventWord)) return SendEvent(step.substr(eventWord.size()));
            // The lookup waits for the step's turn, so it sees what earlier steps changed.
            const Call call(step);
            call.operation->start(call.Nearest(from), call.ArgumentFrom(from, own));
        });
    }
}

void Action::Check() const {
    for (const std::string& step : Steps(what)) {
        if (step.starts_with(eventWord)) continue;
        const Call call(step);
        // An object's name can be resolved only from a control, so that is left to Start.
        if (call.argument && !call.TakesObject()) call.Given(*call.argument);
    }
}

List<std::string> Action::Events() const {
    List<std::string> events;
    for (const std::string& step : Steps(what))
        if (step.starts_with(eventWord)) events.push_back(step.substr(eventWord.size()));
    return events;
}

}  // namespace engine
