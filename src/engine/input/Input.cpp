#include "engine/input/Input.h"

#include "engine/pictures/Display.h"

namespace engine {

Input input;

namespace {

// The two touches that the mouse makes up.
constexpr int firstMadeUp = -1, secondMadeUp = -2;
constexpr float pairReach = 200;    ///< units from the pointer to each of them
constexpr float pinchReach = 1000;  ///< the same at the beginning of a pinch: far enough for 24 notches inwards
constexpr float leastReach = 20;
constexpr float notchWay = 40;  ///< units that each of them moves for a notch of the wheel
constexpr int pinchFrames = 6;
constexpr float wheelPerNotch = .1f;

constexpr float mouseSlack = 10, fingerSlack = 20;  ///< units
constexpr float fingerSlackInPixels = 8;            ///< at least, in a small window
constexpr float restingTime = .5f;                  ///< seconds after which a finger gives way

bool IsModifier(Key key) { return key == Key::Shift || key == Key::Control || key == Key::AltGr; }

}  // namespace

bool Input::KeyWentDown(Key key) const { return std::ranges::count(keysDown, key) > 0; }
bool Input::IsKeyHeld(Key key) const { return std::ranges::count(keysHeld, key) > 0; }

float Input::Slack() const {
    return IsPointerFinger() ? std::max(fingerSlack, fingerSlackInPixels / display.PixelsPerUnit()) : mouseSlack;
}

// ---- Feeding ----

void Input::Move(Vector2 at) { fed.push_back({.kind = Fed::Hover, .at = at}); }
void Input::PressSecondButton(Vector2 at) { fed.push_back({.kind = Fed::SecondDown, .at = at}); }
void Input::ReleaseSecondButton() { fed.push_back({.kind = Fed::SecondUp}); }
void Input::PressBeside() { fed.push_back({.kind = Fed::Beside}); }
void Input::TurnWheel(float notches, float sideways) {
    fed.push_back({.kind = Fed::Notches, .notches = {sideways, notches}});
}
void Input::PressFinger(int finger, Vector2 at) { fed.push_back({.kind = Fed::Down, .finger = finger, .at = at}); }
void Input::MoveFinger(int finger, Vector2 at) { fed.push_back({.kind = Fed::Drag, .finger = finger, .at = at}); }
void Input::ReleaseFinger(int finger) { fed.push_back({.kind = Fed::Up, .finger = finger}); }
void Input::PressKey(Key key) { fed.push_back({.kind = Fed::KeyDown, .key = key}); }
void Input::ReleaseKey(Key key) { fed.push_back({.kind = Fed::KeyUp, .key = key}); }
void Input::TypeText(std::string text) { fed.push_back({.kind = Fed::Typed, .text = std::move(text)}); }
void Input::ComposeText(std::string text) { fed.push_back({.kind = Fed::Piece, .text = std::move(text)}); }

// ---- A frame ----

void Input::BeginFrame(InputReceiver& receiver) {
    wentDown = wentUp = false;
    wheel = 0;
    keysDown.clear();
    AgeTouches();
    StepPinch();
    const Vector2 before = pointer;
    while (!fed.empty() && !MustWait(fed.front())) {
        const Fed next = std::move(fed.front());
        fed.pop_front();
        Take(next, receiver);
    }
    if (isHeld && !wentDown && pointer != before) receiver.OnPointerMove(pointer);
}

void Input::AgeTouches() {
    std::erase_if(touches, &Touch::IsOver);
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
        touch.restsFor += DeltaTime();
        if (Distance(touch.position, touch.restingPlace) < fingerSlack) continue;
        touch.restingPlace = touch.position;
        touch.restsFor = 0;
    }
}

Touch* Input::TouchOf(int finger) {
    const auto touch = std::ranges::find(touches, finger, &Touch::finger);
    return touch == touches.end() ? nullptr : &*touch;
}

/// A touch begins, moves and ends in frames of their own, however quick it was: those who read the state see each.
/// So does Control stay held in the frame of the key that it goes with.
bool Input::MustWait(const Fed& next) const {
    const auto phaseOf = [&](int finger) {
        const auto touch = std::ranges::find(touches, finger, &Touch::finger);
        return touch == touches.end() ? TouchPhase::Stationary : touch->phase;
    };
    const auto isAtEdge = [&](int finger) {
        return phaseOf(finger) == TouchPhase::Began || phaseOf(finger) == TouchPhase::Ended;
    };
    switch (next.kind) {
        case Fed::Down:
        case Fed::SecondDown: return std::ranges::any_of(touches, &Touch::IsOver);
        case Fed::Drag: return isAtEdge(next.finger);
        case Fed::Up: return phaseOf(next.finger) != TouchPhase::Stationary;
        case Fed::Hover: return isAtEdge(mouse) || (isSecondHeld && isAtEdge(firstMadeUp));
        case Fed::SecondUp: return isSecondHeld && phaseOf(firstMadeUp) != TouchPhase::Stationary;
        case Fed::Notches: return phaseOf(firstMadeUp) == TouchPhase::Ended;
        case Fed::KeyUp: return IsModifier(next.key) && !keysDown.empty();
        default: return false;
    }
}

void Input::Take(const Fed& next, InputReceiver& receiver) {
    switch (next.kind) {
        case Fed::Down: return TakeDown(next.finger, next.at, receiver);
        case Fed::Drag: return TakeDrag(next.finger, next.at);
        case Fed::Up: return TakeUp(next.finger, receiver);
        case Fed::Hover: return TakeHover(next.at);
        case Fed::Beside: return receiver.OnPressBeside();
        case Fed::SecondDown: return TakeSecondButton(true, next.at);
        case Fed::SecondUp: return TakeSecondButton(false, pointer);
        case Fed::Notches: return TakeNotches(next.notches, receiver);
        case Fed::KeyDown: return TakeKey(next.key, receiver);
        case Fed::KeyUp:
            std::erase(keysPressed, next.key);
            std::erase(keysHeld, next.key);
            return;
        case Fed::Typed: return receiver.OnText(next.text);
        case Fed::Piece: return receiver.OnComposition(next.text);
    }
}

// ---- Fingers and the first button ----

/// Whether a finger that comes down there is the pointer, and not a second one.
bool Input::IsLeftAlone(Vector2 at, InputReceiver& receiver) const {
    const auto givesWay = [](const Touch& touch) { return touch.finger > mouse && touch.restsFor >= restingTime; };
    return touches.empty() || (std::ranges::all_of(touches, givesWay) && (!isMultiTouch || receiver.HasControlAt(at)));
}

void Input::TakeDown(int finger, Vector2 at, InputReceiver& receiver) {
    if (TouchOf(finger) || isSecondHeld) return;
    DropPinch();
    const bool isPointer = IsLeftAlone(at, receiver);
    if (isHeld && !isPointer && !isMultiTouch) return;
    if (isPointer && !isMultiTouch) touches.clear();  // or a map would take the one that rests for half of a pinch
    touches.push_back({finger, at, {}, TouchPhase::Began});
    if (!isPointer) return;
    primary = finger;
    pointer = at;
    wentDown = isHeld = true;
    receiver.OnPointerDown(at);
}

void Input::TakeDrag(int finger, Vector2 at) {
    Touch* touch = TouchOf(finger);
    if (!touch || touch->position == at) return;
    touch->delta = touch->delta + at - std::exchange(touch->position, at);
    touch->phase = TouchPhase::Moved;
    if (isHeld && finger == primary) pointer = at;
}

void Input::TakeHover(Vector2 at) {
    if (isSecondHeld) MovePair(at, pairReach);
    if (!isHeld) pointer = at;
    TakeDrag(mouse, at);
}

void Input::TakeUp(int finger, InputReceiver& receiver) {
    Touch* touch = TouchOf(finger);
    if (!touch) return;
    touch->phase = TouchPhase::Ended;
    if (!isHeld || finger != primary) return;
    isHeld = false;
    wentUp = true;
    receiver.OnPointerUp(pointer);
}

void Input::TakeKey(Key key, InputReceiver& receiver) {
    const bool isRepeat = std::ranges::count(keysPressed, key) > 0;
    if (!isRepeat) keysPressed.push_back(key);
    if ((!IsModifier(key) && receiver.OnKey(key, isRepeat)) || isRepeat) return;
    keysHeld.push_back(key);
    keysDown.push_back(key);
}

// ---- Touches that the mouse makes up ----

void Input::TakeSecondButton(bool isDown, Vector2 at) {
    if (isHeld || isSecondHeld == isDown) return;
    isSecondHeld = isDown;
    pointer = at;
    if (!isDown) return EndPair();
    DropPinch();
    BeginPair(at, pairReach);
}

void Input::TakeNotches(Vector2 notches, InputReceiver& receiver) {
    if (receiver.OnWheel(pointer, notches) || notches.y == 0) return;
    wheel += notches.y * wheelPerNotch;
    if (isHeld || isSecondHeld) return;
    if (pinch.framesLeft == 0) {
        pinch = {.middle = pointer, .reach = pinchReach};
        BeginPair(pointer, pinchReach);
    }
    pinch.framesLeft = pinchFrames + 1;
    pinch.wayLeft += notches.y * notchWay;
}

/// Where the fingers have met, they lift and come down again for what is left.
void Input::StepPinch() {
    if (pinch.framesLeft == 0) return;
    if (!TouchOf(firstMadeUp)) return BeginPair(pinch.middle, pinch.reach);
    if (pinch.reach == leastReach && pinch.wayLeft < 0) {
        pinch.reach = pinchReach;
        pinch.framesLeft = pinchFrames + 1;
        return EndPair();
    }
    if (--pinch.framesLeft == 0) return EndPair();
    const float before = pinch.reach;
    pinch.reach = std::max(before + pinch.wayLeft / float(pinch.framesLeft), leastReach);
    pinch.wayLeft -= pinch.reach - before;
    MovePair(pinch.middle, pinch.reach);
}

/// A hand that comes down means something else by now.
void Input::DropPinch() {
    if (std::exchange(pinch, {}).framesLeft > 0) std::erase_if(touches, &Touch::IsMadeUp);
}

void Input::BeginPair(Vector2 middle, float reach) {
    touches.push_back({firstMadeUp, middle - Vector2{reach, 0}, {}, TouchPhase::Began});
    touches.push_back({secondMadeUp, middle + Vector2{reach, 0}, {}, TouchPhase::Began});
}

void Input::MovePair(Vector2 middle, float reach) {
    TakeDrag(firstMadeUp, middle - Vector2{reach, 0});
    TakeDrag(secondMadeUp, middle + Vector2{reach, 0});
}

void Input::EndPair() {
    for (Touch& touch : touches)
        if (touch.IsMadeUp()) touch.phase = TouchPhase::Ended;
}

}  // namespace engine
