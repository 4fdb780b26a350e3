#include "ui/widgets/UIZoomImage.h"
#include "engine/input/Input.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"

using engine::input;

static const engine::Known<UIZoomImage> known;

void UIZoomImage::OnEnable() {
    Owner().SetLocalScale(initialScale);
    engine::ElementOf(*this).SetAnchoredPosition({});
}

void UIZoomImage::OnLateUpdate() {
    const bool isZooming = input.Wheel() != 0 || input.Touches().size() == 2;
    scrollRect->SetEnabled(!isZooming);
    if (isZooming) Zoom();
}

void UIZoomImage::Zoom() {
    if (input.Touches().size() < 2) return;
    const engine::Touch &first = input.Touches()[0], &second = input.Touches()[1];
    const Vector2 apart = first.position - second.position, before = apart - (first.delta - second.delta);
    const float change = (Length(apart) - Length(before)) * zoomSpeed_mobile;
    Owner().SetLocalScale(ClampDesiredScale(Owner().LocalScale() + Vector3{change, change, change}));
}

Vector3 UIZoomImage::ClampDesiredScale(Vector3 desired) const {
    const auto clamp = [this](float value, float least) { return std::min(std::max(value, least), least * maxZoom); };
    return {clamp(desired.x, initialScale.x), clamp(desired.y, initialScale.y), clamp(desired.z, initialScale.z)};
}

void UIZoomImage::SetZoomSpeed() {
    if (const auto speed = engine::ParseNumber(zoomSpeed_input->Value()))
        zoomSpeed_mobile = zoomSpeed_editor = float(*speed);
}
