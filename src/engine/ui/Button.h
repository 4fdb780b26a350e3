#pragma once
#include "engine/ui/Pointer.h"

namespace engine {

/// A widget that answers the pointer, unless it is switched off or not interactable. Then taps still end at it.
class Control : public Widget {
public:
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);  ///< it looks pale while it is not

    void OnSet() override { ShowPressed(false); }
    MORE_FIELDS(Widget, isInteractable, dims)

protected:
    void ShowPressed(bool isPressed);

private:
    bool isInteractable = true;
    bool dims = true;  ///< while it is pressed
};

class Button : public Control, public IPressHandler, public ITapHandler {
public:
    Action tap;        ///< what the scene starts
    Event<> tapped;    ///< for code, after `tap`
    Action longPress;  ///< after it no tap follows
    Event<> longPressed;
    float longPressTime = 1;  ///< seconds
    bool isDefault = false;   ///< Enter taps it, while no field has the focus and nothing covers it
    bool isCancel = false;    ///< Escape does, likewise. One that fills the screen behind a menu need not say so

    void Click();  ///< what a tap does

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerLeave(const PointerEvent& event) override { OnPointerUp(event); }
    void OnTap(const PointerEvent& event) override;
    void OnDisable() override { OnPointerUp({}); }
    MORE_FIELDS(Control, tap, longPress, longPressTime, isDefault, isCancel)
    OPERATIONS(Control, Click)

private:
    Routine WaitForLongPress(int press);
    int presses = 0;  ///< counts downs and ups: tells a wait that its press is over
    bool wasLong = false;
};

/// Takes every tap, drag and turn of the wheel that reaches it, so that nothing around it gets one.
class Blocker : public Widget, public ITapHandler, public IDragHandler, public IWheelHandler {
public:
    void OnTap(const PointerEvent&) override {}
    void OnDrag(const PointerEvent&) override {}
    bool OnWheel(Vector2) override { return true; }
};

}  // namespace engine
