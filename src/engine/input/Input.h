/// Pointer, touches, wheel and keys: one state for the whole frame. Places are layout units from the lower left corner.
///
/// A mouse stands in for fingers. Its left button is the primary pointer and one touch. The right button makes two
/// touches that move together, the wheel two that move apart or together over several frames; these stand in Touches()
/// only.
///
/// A finger that has lain still gives way to the next one, so that a thumb on the glass does not keep the other hand
/// from working.
///
/// Whatever is fed settles within moments: no wheel, hand or key keeps the next tap from being heard.
#pragma once
#include <deque>

#include "engine/Engine.h"

namespace engine {

/// Letters and digits are their capitals: `Key::Escape`, `Key('C')`.
enum class Key { Backspace = 256, Delete, Left, Right, Up, Down, Home, End, Enter, Tab, Escape, Shift, Control, AltGr };

enum class TouchPhase { Began, Moved, Stationary, Ended };

struct Touch {
    int finger = 0;
    Vector2 position;
    Vector2 delta;  ///< since the last frame
    TouchPhase phase = TouchPhase::Began;
    Vector2 restingPlace = position;  ///< it has hardly left that
    float restsFor = 0;               ///< seconds

    /// One of the two that stand for the mouse's wheel or right button.
    bool IsMadeUp() const { return finger < 0; }
    bool IsOver() const { return phase == TouchPhase::Ended; }
};

/// Who is asked before the keys and the wheel are the room's: the user interface.
class InputReceiver {
public:
    virtual void OnPointerDown(Vector2 at) = 0;  ///< without an OnPointerUp before it where a finger gave way
    virtual void OnPointerMove(Vector2 at) = 0;  ///< while it is held
    virtual void OnPointerUp(Vector2 at) = 0;
    virtual void OnPressBeside() = 0;  ///< in the window, but not on the screen
    /// Whether a control or a list lies there. Elsewhere a second finger may begin a pinch.
    virtual bool HasControlAt(Vector2 at) = 0;
    /// Notches to the right, and away from the user. True: it scrolled something.
    virtual bool OnWheel(Vector2 at, Vector2 notches) = 0;
    /// True: it was meant for the interface alone.
    virtual bool OnKey(Key key, bool isRepeat) = 0;
    virtual void OnText(const std::string& typed) = 0;
    /// What an input method has made of the keys so far. It replaces the last such piece, and text that is typed
    /// replaces both.
    virtual void OnComposition(const std::string& piece) = 0;

protected:
    ~InputReceiver() = default;
};

class Input {
public:
    // ---- This frame ----

    Vector2 PointerPosition() const { return pointer; }
    bool PointerWentDown() const { return wentDown; }
    bool IsPointerHeld() const { return isHeld; }  ///< in the frame in which it went down too
    bool PointerWentUp() const { return wentUp; }
    bool IsPointerFinger() const { return primary != mouse; }
    /// Units that the pointer may stray from where it is meant to stay: a finger rolls.
    float Slack() const;
    /// A touch stands here from its Began frame to its Ended frame.
    const List<Touch>& Touches() const { return touches; }
    /// 0.1 a notch, positive away from the user. 0 where a list took it.
    float Wheel() const { return wheel; }
    /// No key goes down or is held that a field or a menu took, save Shift, Control and AltGr.
    bool KeyWentDown(Key key) const;
    bool IsKeyHeld(Key key) const;
    /// How the device is turned; none where it has no sensor for that.
    std::optional<Quaternion> Attitude() const { return attitude; }

    /// Whether a second real finger counts.
    bool IsMultiTouch() const { return isMultiTouch; }
    void SetMultiTouch(bool value) { isMultiTouch = value; }

    // ---- What the window feeds, and tests in its place. It counts from the next frame on, a press or release a frame.
    // ----

    void Press(Vector2 at) { PressFinger(mouse, at); }
    void Move(Vector2 at);  ///< also with no button held
    void Release() { ReleaseFinger(mouse); }
    void PressSecondButton(Vector2 at);
    void ReleaseSecondButton();
    void PressBeside();  ///< on the margin that the window has around the screen
    /// Where the pointer is. Sideways is a tilted wheel, or two fingers on a trackpad.
    void TurnWheel(float notches, float sideways = 0);
    void PressFinger(int finger, Vector2 at);
    void MoveFinger(int finger, Vector2 at);
    void ReleaseFinger(int finger);
    void PressKey(Key key);  ///< again while it is held: it repeats
    void ReleaseKey(Key key);
    void TypeText(std::string text);
    void ComposeText(std::string text);
    void SetAttitude(const Quaternion& value) { attitude = value; }
    /// Nothing that was fed still waits, and no wheel pinch runs.
    bool IsSettled() const { return fed.empty() && pinch.framesLeft == 0; }

    /// Makes this frame's state from what was fed. The loop calls it.
    void BeginFrame(InputReceiver& receiver);

private:
    static constexpr int mouse = 0;
    struct Fed {
        enum Kind { Down, Drag, Up, Hover, Beside, SecondDown, SecondUp, Notches, KeyDown, KeyUp, Typed, Piece } kind;
        int finger = 0;
        Vector2 at = {};
        Vector2 notches = {};
        Key key = {};
        std::string text = {};
    };
    struct Pinch {
        Vector2 middle = {};
        float reach = 0;  ///< from there to each finger
        int framesLeft = 0;
        float wayLeft = 0;  ///< units that each finger has still to move outwards
    };

    void AgeTouches();
    bool IsLeftAlone(Vector2 at, InputReceiver& receiver) const;
    bool MustWait(const Fed& next) const;
    void Take(const Fed& next, InputReceiver& receiver);
    void TakeDown(int finger, Vector2 at, InputReceiver& receiver);
    void TakeDrag(int finger, Vector2 at);
    void TakeHover(Vector2 at);
    void TakeSecondButton(bool isDown, Vector2 at);
    void TakeUp(int finger, InputReceiver& receiver);
    void TakeNotches(Vector2 notches, InputReceiver& receiver);
    void TakeKey(Key key, InputReceiver& receiver);
    void BeginPair(Vector2 middle, float reach);
    void MovePair(Vector2 middle, float reach);
    void EndPair();
    void StepPinch();
    void DropPinch();
    Touch* TouchOf(int finger);

    std::deque<Fed> fed;
    List<Touch> touches;
    std::vector<Key> keysPressed;  ///< those of the interface too
    std::vector<Key> keysHeld, keysDown;
    std::optional<Quaternion> attitude;
    Vector2 pointer;
    Pinch pinch;
    float wheel = 0;
    int primary = mouse;  ///< the finger that is the pointer, while it is held
    bool wentDown = false, isHeld = false, wentUp = false, isSecondHeld = false, isMultiTouch = true;
};

extern Input input;

}  // namespace engine
