#include "room/scene/Joystick.h"

#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

using engine::TouchPhase;

static const engine::Known<Joystick> knownStick;
static const engine::Known<TouchPad> knownPad;
static const engine::Known<WalkControls> knownControls;

void ThumbArea::OnUpdate() {
    for (const engine::Touch& touch : engine::input.Touches()) {
        if (touch.finger == finger) {
            if (touch.phase == TouchPhase::Moved) OnThumbMove(touch.position, touch.delta);
            if (touch.phase == TouchPhase::Ended) LetGo();
        } else if (!finger && touch.phase == TouchPhase::Began && !touch.IsMadeUp() &&
                   engine::ElementAt(touch.position) == &On()) {
            finger = touch.finger;
            OnThumbDown(touch.position);
        }
    }
}

void ThumbArea::LetGo() {
    finger.reset();
    OnThumbUp();
}

void Joystick::ShowUI(Vector2 position) {
    background->Owner().SetPosition({position.x, position.y, 0});
    SetHeld(true);
}

void Joystick::MoveController(Vector2 position) {
    if (!isShow) return;
    const float outerRadius = background->On().Size().x / 2, innerRadius = controller->On().Size().x / 2;
    const float radius = outerRadius - innerRadius;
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
