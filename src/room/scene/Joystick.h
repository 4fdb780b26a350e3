/// What the walking visitor is steered with.
#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/Pointer.h"
#include "room/scene/Declarations.h"

/// A stick that appears where a finger lands on its element.
class Joystick : public engine::Widget, public engine::IPressHandler, public engine::IDragHandler {
public:
    Ref<engine::Image> background;  ///< the ring
    Ref<engine::Image> controller;  ///< the knob, a child of the ring
    Ref<GameObject> hint;           ///< shown in its place while nobody holds it; may be missing
    Vector2 input;                  ///< of length 1 at most
    bool isShow = false;            ///< held

    void ShowUI(Vector2 position);
    void MoveController(Vector2 position);
    void HideUI();

    void OnPointerDown(const engine::PointerEvent& event) override { ShowUI(event.position); }
    void OnDrag(const engine::PointerEvent& event) override { MoveController(event.position); }
    void OnPointerUp(const engine::PointerEvent&) override { HideUI(); }
    void OnEnable() override { HideUI(); }

    MORE_FIELDS(engine::Widget, background, controller, hint)

private:
    void SetHeld(bool isHeld);
};

/// Takes the right stick's place while the gyroscope points the view.
class TouchPad : public engine::Widget, public engine::IPressHandler, public engine::IDragHandler {
public:
    Vector2 input;  ///< the last movement of the finger; it stays while the finger rests

    void OnPointerDown(const engine::PointerEvent&) override { input = {}; }
    void OnDrag(const engine::PointerEvent& event) override { input = event.delta; }
    void OnPointerUp(const engine::PointerEvent&) override { input = {}; }
};

/// The sticks of the room's screen, where the visitor of any room finds them.
class WalkControls : public Component {
public:
    static inline Ref<WalkControls> instance;
    Ref<Joystick> leftJoystick, rightJoystick;
    Ref<TouchPad> rightTouchPad;
    MORE_FIELDS(Component, leftJoystick, rightJoystick, rightTouchPad)
};
