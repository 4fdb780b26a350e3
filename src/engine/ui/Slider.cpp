#include "engine/ui/Slider.h"

namespace engine {

static const Known<Slider> knownSlider;
static const Known<Scrollbar> knownScrollbar;

static void SetAnchors(Element& element, Axis axis, float low, float high) {
    Placement place = element.Place();
    place.anchorMin[axis] = low;
    place.anchorMax[axis] = high;
    element.SetPlace(place);
}

/// How far along the track a point of the screen lies, from 0 to 1 inside of it.
static float PartAlong(const Element& track, Axis axis, Vector2 onScreen) {
    const Vector3 inside = track.FromWorld({onScreen.x, onScreen.y, 0});
    const Rectangle rect = track.Rect();
    return rect.size[axis] > 0 ? ((axis == X ? inside.x : inside.y) - rect.corner[axis]) / rect.size[axis] : 0;
}

void Slider::SetValue(float wanted) {
    if (std::isnan(wanted)) return;
    wanted = std::clamp(wholeNumbers ? std::nearbyint(wanted) : wanted, minValue, std::max(minValue, maxValue));
    if (!Differs(value, wanted)) return;
    Show();
    changed.Start(Owner(), wanted);
    valueChanged(wanted);
}

void Slider::OnDrag(const PointerEvent& event) {
    const Element& track = handle ? *handle->In() : On();
    SetValue(std::lerp(minValue, maxValue, PartAlong(track, isVertical ? Y : X, event.position)));
}

void Slider::Show() const {
    const Axis axis = isVertical ? Y : X;
    const float part = maxValue > minValue ? std::clamp((value - minValue) / (maxValue - minValue), 0.f, 1.f) : 0;
    if (fill) SetAnchors(*fill, axis, 0, part);
    if (handle) SetAnchors(*handle, axis, part, part);
}

void Scrollbar::SetValue(float wanted) {
    if (std::isnan(wanted) || !Differs(value, std::clamp(wanted, 0.f, 1.f))) return;
    Show();
    changed.Start(Owner(), value);
    valueChanged(value);
}

void Scrollbar::SetHandleSize(float part) {
    if (Differs(handleSize, std::clamp(part, 0.f, 1.f))) Show();
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    if (!handle || handleSize >= 1) return;
    const auto along = [&](Vector2 at) { return PartAlong(*handle->In(), isVertical ? Y : X, at); };
    SetValue(value + (along(event.position) - along(event.position - event.delta)) / (1 - handleSize));
}

void Scrollbar::Show() const {
    if (!handle) return;
    const float start = value * (1 - handleSize);
    SetAnchors(*handle, isVertical ? Y : X, start, start + handleSize);
    handle->SetAlpha(handleSize < 1 ? 1 : 0);
}

}  // namespace engine
