/*
 * Moves a keyboard mark through the controls that can be reached. Move finds where the user is,
 * clears the old mark, leaves the field in use, and only then gathers the stops, because leaving
 * may change the screen. A field takes the real focus, while any other control is remembered in
 * `marked` and gets a ring that TapMarked relies on.
 */
#include "engine/ui/KeyFocus.h"

#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"

namespace engine::keyFocus {
namespace {

constexpr Color ringColor{0.16f, 0.47f, 0.96f};

Ref<Control> marked;
Ref<Element> ring;

/// What has scrolled out of sight counts as reached where nothing covers the view that it lies in.
bool IsInReach(const Element& element) {
    // The first scroll view outwards whose own middle is in sight decides; views that are
    // themselves scrolled away are passed over.
    if (IsInSight(element, MiddleOf(element))) return IsReached(element);
    for (const Element* around = element.In(); around; around = around->In()) {
        if (!around->Find<ScrollView>() || !IsInSight(*around, MiddleOf(*around))) continue;
        const Element* top = ElementAt(MiddleOf(*around));
        return top && top->IsIn(*around);
    }
    return false;
}

bool IsStop(const Ref<Control>& control) {
    if (!control->IsActive() || !control->IsInteractable()) return false;
    const auto field = control.As<InputField>();
    return !(field && field->isReadOnly) && IsInReach(control->On());
}

// Does not remove an earlier ring, so Drop has to come first.
void Mark(Control& control) {
    marked = &control;
    ring = control.On().AddElement("FocusRing");
    Placement place = Placement::Filling();
    place.floats = true;
    ring->SetPlace(place);
    const Ref<Image> shape = control.On().Find<Image>(), line = ring->Add<Image>();
    line->SetColor(ringColor);
    line->SetCorners(shape && shape->Radii().topLeft > 0 ? shape->Radii() : Corners::All(16));
    line->SetBorderWidth(6);
    // Otherwise the ring, lying over the control, would catch its taps.
    line->takesTaps = false;
}

}  // namespace

void Move(int by) {
    const Ref<Control> from = InputField::InUse() ? Ref<Control>(InputField::InUse()) : marked;
    Drop();
    if (const Ref<InputField> field = InputField::InUse()) field->Leave();  // its check may let a button appear

    List<Ref<Control>> stops = world.FindAll<Control>();
    std::erase_if(stops, std::not_fn(IsStop));
    if (stops.empty()) return;
    const auto count = std::ssize(stops), own = std::ranges::find(stops, from) - stops.begin();
    const auto firstField =
        std::ranges::find_if(stops, [](const auto& stop) { return bool(stop.template As<InputField>()); });
    // Adding `count` keeps the index from going negative: of 3 stops, -1 from the first gives (0 -
    // 1 + 3) % 3 = 2. If there is neither a starting point nor a field, count % count gives the
    // first stop.
    const Ref<Control> next = stops[size_t((own < count ? own + by + count : firstField - stops.begin()) % count)];

    if (const auto field = next.As<InputField>()) {
        field->Focus();
        field->SelectAll();
    } else Mark(*next);
    for (const Element* around = next->On().In(); around; around = around->In())
        if (const Ref<ScrollView> view = around->Find<ScrollView>()) view->Reveal(next->On());
}

bool TapMarked() {
    // Checked again, as the control may have been disabled or covered since it was marked.
    const Ref<ITapHandler> handler = marked && IsStop(marked) ? marked.As<ITapHandler>() : nullptr;
    if (handler) Guarded([&] { handler->OnTap({}); });
    return bool(handler);
}

void Drop() {
    marked = nullptr;
    if (ring) ring->DestroyNow();
}

}  // namespace engine::keyFocus
