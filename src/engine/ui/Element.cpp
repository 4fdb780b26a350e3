#include "engine/ui/Element.h"

#include "engine/input/Screen.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Group.h"

namespace engine {
namespace {

const KnownKind<Element> known("element");

bool IsSame(Vector2 a, Vector2 b) { return a.x == b.x && a.y == b.y; }

/// Set while something is worked out.
struct Busy {
    bool& flag;
    explicit Busy(bool& flag) : flag(flag) { flag = true; }
    ~Busy() { flag = false; }
};

template <class T> void Note(T*& part, Component& added) {
    if (T* found = dynamic_cast<T*>(&added)) part = found;
}
template <class T> void Forget(T*& part, const Component& removed) {
    if (part == &removed) part = nullptr;
}

void ChangedAllBelow(const GameObject& object) {
    for (const auto& child : object.Children()) {
        if (Element* element = child->AsElement()) element->Changed();
        ChangedAllBelow(*child);
    }
}

}  // namespace

bool Placement::operator==(const Placement& other) const {
    return IsSame(anchorMin, other.anchorMin) && IsSame(anchorMax, other.anchorMax) && IsSame(pivot, other.pivot) &&
           IsSame(anchoredPosition, other.anchoredPosition) && IsSame(sizeDelta, other.sizeDelta) &&
           width == other.width && height == other.height && ratio == other.ratio && grow == other.grow &&
           floats == other.floats && clips == other.clips;
}

Element& ElementOf(GameObject& object) {
    Element* element = object.AsElement();
    if (!element) throw std::invalid_argument(object.name + " is no element of the user interface");
    return *element;
}

// ---- Changes ----

void Element::Changed() {
    ++changes;
    ++looks;
    Transform::Changed();
    // Up to where nobody asked for what has changed now.
    for (Element* each = this; each; each = each->In()) {
        for (Side& side : each->sides) {
            side.contentFor = never;
            side.arrangedFor = {never, never};
            side.restsOnOther = false;
        }
        if (!std::exchange(each->isAsked, false)) break;
    }
}

void Element::ChangedBelow() {
    Changed();
    ChangedAllBelow(*this);
}

void Element::ChangedEverywhere() {
    LooksChanged();
    ChangedAllBelow(world.Root());
}

void Element::Set(Vector2& field, Vector2 value) {
    if (IsSame(field, value)) return;
    field = value;
    Changed();
}

void Element::SetPlace(const Placement& value) {
    if (place == value) return;
    const bool joins = value.floats != place.floats;  // the group around it has not asked for it so far
    place = value;
    Changed();
    if (joins && In()) In()->Changed();
}

void Element::SetOffsetMin(Vector2 value) {
    const Vector2 below{place.sizeDelta.x * (1 - place.pivot.x), place.sizeDelta.y * (1 - place.pivot.y)};
    SetOffsets(value, place.anchoredPosition + below);
}

void Element::SetOffsetMax(Vector2 value) {
    const Vector2 above{place.sizeDelta.x * place.pivot.x, place.sizeDelta.y * place.pivot.y};
    SetOffsets(place.anchoredPosition - above, value);
}

void Element::SetOffsets(Vector2 min, Vector2 max) {
    Placement changed = place;
    changed.sizeDelta = max - min;
    changed.anchoredPosition = {std::lerp(min.x, max.x, place.pivot.x), std::lerp(min.y, max.y, place.pivot.y)};
    SetPlace(changed);
}

void Element::SetSize(Axis axis, float size) {
    Placement changed = place;
    (axis == X ? changed.width : changed.height) = Sizing::Anchors;
    const float anchored = IsInGroup() ? 0 : Room(axis) * (place.anchorMax[axis] - place.anchorMin[axis]);
    changed.sizeDelta[axis] = size - anchored;
    SetPlace(changed);
}

void Element::SetShift(Vector2 value) {
    if (IsSame(std::exchange(shift, value), value)) return;
    Transform::Changed();
    LooksChanged();
}

void Element::SetAlpha(float value) {
    if (std::exchange(alpha, value) != value) LooksChanged();
}

// ---- Layout ----

bool Element::IsCircle(bool isBusy) const {
    if (isBusy) LogError("the size of {} rests on itself", name);
    return isBusy;
}

const Element::Span& Element::Lie(Axis axis) const {
    Side& side = sides[axis];
    if (side.readAt == changes || IsCircle(side.lies)) return side.span;
    const Busy busy(side.lies);
    side.span = WorkOut(axis);
    side.readAt = changes;
    return side.span;
}

float Element::Room(Axis axis) const {
    if (const Element* in = In()) return in->Lie(axis).size;
    return canvas && !canvas->IsInWorld() ? screen.Size()[axis] : 0;
}

Sizing Element::SizingOf(Axis axis) const {
    const Sizing own = axis == X ? place.width : place.height;
    const AspectFitter::Mode mode = fitter ? fitter->GetMode() : AspectFitter::None;
    if (mode != AspectFitter::WidthControlsHeight && mode != AspectFitter::HeightControlsWidth) return own;
    if ((mode == AspectFitter::WidthControlsHeight) == (axis == Y)) return Sizing::Ratio;
    return own == Sizing::Ratio ? Sizing::Anchors : own;
}

float Element::Ratio() const {
    return fitter && fitter->GetMode() != AspectFitter::None ? fitter->Ratio() : place.ratio;
}

bool Element::IsAsSet(Axis axis) const {
    const bool fitsParent = fitter && fitter->GetMode() >= AspectFitter::FitInParent;
    return !IsInGroup() && !fitsParent && SizingOf(axis) == Sizing::Anchors;
}

Element::Span Element::WorkOut(Axis axis) const {
    if (IsInGroup()) {
        In()->Arrange(axis);
        return sides[axis].given;
    }
    if (fitter && fitter->GetMode() >= AspectFitter::FitInParent) return FitInto(axis);
    const float room = Room(axis), low = place.anchorMin[axis], high = place.anchorMax[axis];
    const float size = SizingOf(axis) == Sizing::Anchors ? room * (high - low) + place.sizeDelta[axis] : Wanted(axis);
    const float pivot = place.pivot[axis];
    return {room * std::lerp(low, high, pivot) + place.anchoredPosition[axis] - pivot * size, size};
}

Element::Span Element::FitInto(Axis axis) const {
    const float byWidth = Room(X), byHeight = Room(Y) * Ratio();
    const float width =
        fitter->GetMode() == AspectFitter::FitInParent ? std::min(byWidth, byHeight) : std::max(byWidth, byHeight);
    const float size = axis == X ? width : width / Ratio();
    return {(Room(axis) - size) * place.pivot[axis] + place.anchoredPosition[axis], size};
}

float Element::Wanted(Axis axis) const {
    isAsked = true;
    const Sizing sizing = SizingOf(axis);
    if (sizing == Sizing::Anchors) return place.sizeDelta[axis];
    const float size = sizing == Sizing::Content ? Content(axis) : FromOther(axis);
    if (In() && (sizing == Sizing::Ratio || sides[axis].restsOnOther)) In()->sides[axis].restsOnOther = true;
    return size;
}

/// From the other side as it wants it, where the group gives that: the neighbours need not be asked then.
float Element::FromOther(Axis axis) const {
    const Axis other = Across(axis);
    const bool isGiven = IsInGroup() && In()->group->Gives(other) && place.grow == 0;
    const float size = isGiven ? Wanted(other) : Lie(other).size;
    return axis == X ? size * Ratio() : size / Ratio();
}

float Element::Content(Axis axis) const {
    Side& side = sides[axis];
    const auto other = [&] { return axis == Y || side.restsOnOther ? Lie(Across(axis)).size : 0; };
    if (side.contentFor == other() || IsCircle(side.sums)) return side.content;
    const Busy busy(side.sums);
    side.content = group ? group->Content(axis) : 0;
    for (const Graphic* graphic : graphics) side.content = std::max(side.content, graphic->Content(axis, other()));
    side.contentFor = other();
    return side.content;
}

Vector2 Element::ArrangedBy(Axis axis) const {
    Vector2 size;
    size[axis] = Lie(axis).size;
    if (sides[axis].restsOnOther || (axis == Y && group->Gives(Y))) size[Across(axis)] = Lie(Across(axis)).size;
    return size;
}

void Element::Arrange(Axis axis) const {
    Side& side = sides[axis];
    const Vector2 size = ArrangedBy(axis);
    if (IsSame(side.arrangedFor, size) || IsCircle(side.arranges)) return;
    const Busy busy(side.arranges);
    group->Arrange(axis, size);
    side.arrangedFor = ArrangedBy(axis);
}

// ---- What comes of it ----

Vector2 Element::SizeDelta() const {
    Vector2 delta = place.sizeDelta;
    for (const Axis axis : {X, Y})
        if (!IsAsSet(axis)) delta[axis] = Lie(axis).size - Room(axis) * (place.anchorMax[axis] - place.anchorMin[axis]);
    return delta;
}

Vector2 Element::AnchoredPosition() const {
    Vector2 at = place.anchoredPosition;
    for (const Axis axis : {X, Y}) {
        if (IsAsSet(axis)) continue;
        const float anchor = Room(axis) * std::lerp(place.anchorMin[axis], place.anchorMax[axis], place.pivot[axis]);
        at[axis] = Lie(axis).start + Lie(axis).size * place.pivot[axis] - anchor;
    }
    return at;
}

Vector2 Element::OffsetMin() const {
    const Vector2 delta = SizeDelta();
    return AnchoredPosition() - Vector2{delta.x * place.pivot.x, delta.y * place.pivot.y};
}

Vector2 Element::OffsetMax() const { return OffsetMin() + SizeDelta(); }

Vector2 Element::PivotInside() const { return {place.pivot.x * Lie(X).size, place.pivot.y * Lie(Y).size}; }

Rectangle Element::Rect() const { return {Vector2() - PivotInside(), Size()}; }

Rectangle Element::InParent() const { return {Vector2{Lie(X).start, Lie(Y).start} + shift, Size()}; }

Rectangle Element::OnScreen() const {
    const Vector2 low = Rect().corner, high = Rect().Far();
    constexpr float most = std::numeric_limits<float>::max();
    Vector2 least{most, most}, farthest{-most, -most};
    for (const Vector2 corner : {low, {low.x, high.y}, {high.x, low.y}, high}) {
        const Vector3 at = ToWorld({corner.x, corner.y, 0});
        least = {std::min(least.x, at.x), std::min(least.y, at.y)};
        farthest = {std::max(farthest.x, at.x), std::max(farthest.y, at.y)};
    }
    return {least, farthest - least};
}

bool Element::Contains(const Vector3& worldPoint) const {
    if (glm::determinant(World().axes) == 0) return false;  // it, or something around it, is scaled to nothing
    const Vector3 inside = FromWorld(worldPoint);
    return Rect().Contains({inside.x, inside.y});
}

Vector2 Element::Laid() const { return InParent().corner + PivotInside() - (In() ? In()->PivotInside() : Vector2()); }

void Element::Settle() const {
    const Vector2 at = Laid();
    Stand({at.x, at.y, position.z});
}

void Element::OnMove() {
    const Vector2 moved = Vector2{float(position.x), float(position.y)} - Laid();
    SetAnchoredPosition(place.anchoredPosition + moved);
    LooksChanged();  // turned or scaled
}

// ---- The tree ----

std::unique_ptr<GameObject> Element::New(std::string called) const {
    return std::make_unique<Element>(std::move(called));
}

Ref<Element> Element::AddElement(std::string called) { return AddChild(std::move(called)).As<Element>(); }

void Element::CopyTo(GameObject& copy) const {
    ElementOf(copy).place = place;
    ElementOf(copy).alpha = alpha;
}

std::string Element::WritePlace() const { return Write(place); }

void Element::ReadPlace(std::string_view json) { SetPlace(Read<Placement>(json)); }

void Element::OnAdd(Component& component) {
    if (auto* graphic = dynamic_cast<Graphic*>(&component)) graphics.push_back(graphic);
    Note(group, component);
    Note(fitter, component);
    Note(canvas, component);
    Note(canvasGroup, component);
    Changed();
}

void Element::OnRemove(Component& component) {
    std::erase(graphics, &component);
    Forget(group, component);
    Forget(fitter, component);
    Forget(canvas, component);
    Forget(canvasGroup, component);
    Changed();
}

Element* Element::FindElement(std::string_view path) {
    const size_t slash = path.find('/');
    for (const auto& child : Children()) {
        Element* element = child->AsElement();
        if (!element) continue;
        if (element->name == path.substr(0, slash))
            if (Element* found = slash == path.npos ? element : element->FindElement(path.substr(slash + 1)))
                return found;
        if (Element* deeper = element->FindElement(path)) return deeper;
    }
    return nullptr;
}

}  // namespace engine
