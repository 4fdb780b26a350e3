/*
 * Finds elements by a path of names and uses them through the pointer router, as a finger would. A
 * path is followed from the root of the world, each name narrowing the set of objects found so
 * far, and Find picks one of what is left. Tap and Type go through Reach, which scrolls, checks
 * that a tap would arrive and throws if not; Read only needs the element to be found.
 */
#include "engine/ui/Hand.h"

#include <charconv>

#include "engine/ui/InputField.h"
#include "engine/ui/PointerRouter.h"
#include "engine/ui/ScrollView.h"

namespace engine::hand {
namespace {

using Objects = std::vector<GameObject*>;

std::string Says(const GameObject& object) {
    const Ref<Text> text = object.Find<Text>();
    // An icon is no text to read, so it counts as saying nothing.
    if (!text || !text->IsActive() || !text->Icon().empty()) return "";
    return text->Style().isRich ? WithoutTags(text->GetText()) : text->GetText();
}

bool IsCalled(const GameObject& object, std::string_view name) {
    if (name.size() > 2 && name.front() == '"' && name.back() == '"')
        return Says(object) == name.substr(1, name.size() - 2);
    // Names may carry a state after a dash: "Card-See".
    return object.name == name || (object.name.starts_with(name) && object.name[name.size()] == '-');
}

void Collect(const GameObject& above, std::string_view name, Objects& found) {
    for (const auto& child : above.Children()) {
        // Leaves out the whole branch, so what lies in a hidden object is not found either.
        if (!child->IsActive()) continue;
        // Objects found for the former name may lie in each other, and their branches are then
        // walked twice. Without this check a "#2" could count the same object again.
        if (IsCalled(*child, name) && std::ranges::find(found, &*child) == found.end()) found.push_back(&*child);
        Collect(*child, name, found);
    }
}

/// One name of a path, below any of those found so far.
Objects Narrow(const Objects& above, std::string_view name) {
    size_t number = 0;
    // A '#' inside closing quotes belongs to the text. After them it is a number, as in
    // `"Sofas"#2`.
    if (const size_t mark = name.rfind('#'); mark != name.npos && !name.ends_with('"')) {
        std::from_chars(name.begin() + mark + 1, name.end(), number);
        name = name.substr(0, mark);
    }
    Objects found;
    for (const GameObject* each : above) Collect(*each, name, found);
    // Numbers count from 1, across all the branches together; 0 stands for no number and keeps
    // every match.
    if (number == 0) return found;
    return number <= found.size() ? Objects{found[number - 1]} : Objects{};
}

std::vector<Element*> FindAll(std::string_view path) {
    Objects found{&world.Root()};
    while (!path.empty()) {
        // Looks for the slash from the closing quote on, so that a text such as "Beds/Sofas" stays
        // one name.
        const size_t afterQuote = path.starts_with('"') ? path.find('"', 1) : 0;
        const size_t slash = std::min(path.find('/', afterQuote), path.size());
        found = Narrow(found, path.substr(0, slash));
        path.remove_prefix(std::min(slash + 1, path.size()));
    }
    std::vector<Element*> elements;
    // Objects that are no elements may be steps on the way, but are dropped at the end.
    for (GameObject* each : found)
        if (Element* element = each->AsElement()) elements.push_back(element);
    return elements;
}

/// Scrolls to it, as a user would.
void BringIntoSight(const Element& element) {
    // Goes from the innermost scroll view outwards and stops once the middle is in sight, so views
    // that need not move stay as they are.
    for (const Element* around = element.In(); around && !IsInSight(element, MiddleOf(element)); around = around->In())
        if (const Ref<ScrollView> view = around->Find<ScrollView>()) view->Reveal(element);
}

std::string PathOf(const Element& element) {
    return element.In() ? PathOf(*element.In()) + "/" + element.name : element.name;
}

Element& Needed(std::string_view path) {
    Element* element = Find(path);
    if (!element) throw std::runtime_error(fmt::format("no {} is shown", path));
    return *element;
}

void AddLines(const GameObject& object, std::string& lines) {
    if (const std::string said = Says(object); !said.empty()) lines += (lines.empty() ? "" : "\n") + said;
    for (const auto& child : object.Children())
        if (child->IsActive()) AddLines(*child, lines);
}

}  // namespace

Element* Find(std::string_view path) {
    const std::vector<Element*> all = FindAll(path);
    if (all.size() < 2) return all.empty() ? nullptr : all.front();
    const auto reached = std::ranges::find_if(all, [](const Element* each) { return IsReached(*each); });
    // If a tap reaches none of them the first is still returned, so that Reach can scroll to it or
    // say what is in the way.
    return reached == all.end() ? all.front() : *reached;
}

Vector2 Reach(std::string_view path) {
    const Element& element = Needed(path);
    BringIntoSight(element);
    // Taken after the scrolling, which may have moved the element.
    const Vector2 middle = MiddleOf(element);
    if (IsReached(element)) return middle;
    if (!IsInSight(element, middle)) throw std::runtime_error(fmt::format("{} is out of sight", path));
    // The point is in sight here, so either another element takes the tap, and is named, or none
    // does.
    const Element* top = ElementAt(middle);
    throw std::runtime_error(top ? fmt::format("{} is covered by {}", path, PathOf(*top))
                                 : fmt::format("{} takes no taps", path));
}

void Tap(std::string_view path) {
    // Throws before any pointer event is sent, so a failed tap leaves no press behind.
    const Vector2 at = Reach(path);
    pointerRouter.OnPointerDown(at);
    pointerRouter.OnPointerUp(at);
}

void Type(std::string_view path, const std::string& text) {
    Tap(path);
    const Ref<InputField> field = InputField::Focused();
    if (!field) throw std::runtime_error(fmt::format("{} is no field to type in", path));
    field->SelectAll();
    field->Type(text);
}

std::string Read(std::string_view path) {
    std::string lines;
    AddLines(Needed(path), lines);
    return lines;
}

}  // namespace engine::hand
