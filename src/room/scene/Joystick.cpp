#include "room/scene/Joystick.h"

#include "engine/ui/Image.h"

static const engine::Known<Joystick> knownStick;
static const engine::Known<TouchPad> knownPad;
static const engine::Known<WalkControls> knownControls;

void Joystick::ShowUI(Vector2 position) {
    background->Owner().SetPosition({position.x, position.y, 0});
    SetHeld(true);
}

void Joystick::MoveController(Vector2 position) {
    if (!isShow) return;
    const float radius = (background->On().Size().x - controller->On().Size().x) / 2;
    const Vector3 ring = background->Owner().Position();
    const Vector2 pull = position - Vector2{ring.x, ring.y};
    const Vector2 knob = Normalized(pull) * std::min(Length(pull), radius);
    controller->Owner().SetLocalPosition({knob.x, knob.y, 0});
    input = knob / radius;
}

void Joystick::HideUI() {
    controller->Owner().SetLocalPosition({});
    SetHeld(false);
}

void Joystick::SetHeld(bool isHeld) {
    input = {};
    isShow = isHeld;
    background->SetEnabled(isHeld);
    controller->SetEnabled(isHeld);
    if (hint) hint->SetActive(!isHeld);
}
