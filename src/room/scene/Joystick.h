/// What the walking visitor is steered with.
#pragma once
#include "engine/ui/Element.h"
#include "room/scene/Declarations.h"

/// An element that follows the first finger that lands on it, whatever other fingers do: one thumb walks while the
/// other looks round. The interface's own events would only tell of the first finger on the whole screen.
class ThumbArea : public engine::Widget {
public:
    void OnUpdate() override;
    void OnEnable() override { LetGo(); }

protected:
    virtual void OnThumbDown(Vector2 position) = 0;
    virtual void OnThumbMove(Vector2 position, Vector2 delta) = 0;
    virtual void OnThumbUp() = 0;

private:
    void LetGo();

    std::optional<int> finger;
};

/// A stick that appears where a finger lands on its element.
class Joystick : public ThumbArea {
public:
    Ref<engine::Image> background;  ///< the ring
    Ref<engine::Image> controller;  ///< the knob, a child of the ring
    Ref<GameObject> hint;           ///< shown in its place while nobody holds it; may be missing
    Vector2 input;                  ///< of length 1 at most
    bool isShow = false;            ///< held

    void ShowUI(Vector2 position);
    void MoveController(Vector2 position);
    void HideUI();

    MORE_FIELDS(engine::Widget, background, controller, hint)

private:
    void OnThumbDown(Vector2 position) override { ShowUI(position); }
    void OnThumbMove(Vector2 position, Vector2) override { MoveController(position); }
    void OnThumbUp() override { HideUI(); }
    void SetHeld(bool isHeld);
};

/// Takes the right stick's place while the gyroscope points the view.
class TouchPad : public ThumbArea {
public:
    Vector2 input;  ///< the last movement of the finger; it stays while the finger rests

private:
    void OnThumbDown(Vector2) override { input = {}; }
    void OnThumbMove(Vector2, Vector2 delta) override { input = delta; }
    void OnThumbUp() override { input = {}; }
};

/// The sticks of the room's screen, where the visitor of any room finds them.
class WalkControls : public Component {
public:
    static inline Ref<WalkControls> instance;
    Ref<Joystick> leftJoystick, rightJoystick;
    Ref<TouchPad> rightTouchPad;
    MORE_FIELDS(Component, leftJoystick, rightJoystick, rightTouchPad)
};
