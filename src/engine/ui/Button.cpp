#include "engine/ui/Button.h"

namespace engine {

static const Known<Button> knownButton;
static const Known<Blocker> knownBlocker;

static constexpr float pressedAlpha = .65f, paleAlpha = .4f;

void Control::SetInteractable(bool value) {
    if (Differs(isInteractable, value)) ShowPressed(false);
}

void Control::ShowPressed(bool isPressed) {
    if (dims) On().SetAlpha(!isInteractable ? paleAlpha : isPressed ? pressedAlpha : 1);
}

void Button::Click() {
    tap.Start(Owner());
    tapped();
}

void Button::OnPointerDown(const PointerEvent&) {
    ShowPressed(true);
    wasLong = false;
    if (longPress || !longPressed.IsEmpty()) StartOn(*this, WaitForLongPress(++presses));
}

void Button::OnPointerUp(const PointerEvent&) {
    ShowPressed(false);
    ++presses;
}

void Button::OnTap(const PointerEvent&) {
    if (!wasLong) Click();
}

Routine Button::WaitForLongPress(int press) {
    co_await Seconds(longPressTime);
    if (press != presses) co_return;
    wasLong = true;
    longPress.Start(Owner());
    longPressed();
}

}  // namespace engine
