#include "engine/input/WindowEvents.h"

#include <SDL2/SDL.h>

#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"

namespace engine {
namespace {

/// From the window's upper left corner.
Vector2 FromPixels(auto x, auto y) {
    return Vector2{float(x) - float(display.PixelsLeft()),
                   float(display.WindowHeight() - display.PixelsBelow()) - float(y)} /
           display.PixelsPerUnit();
}

bool IsOnScreen(Vector2 at) { return at.x >= 0 && at.y >= 0 && at.x <= display.Size().x && at.y <= display.Size().y; }

std::optional<Key> KeyOf(const SDL_Keysym& key) {
    static constexpr std::pair<SDL_Keycode, Key> named[]{
        {SDLK_BACKSPACE, Key::Backspace}, {SDLK_DELETE, Key::Delete}, {SDLK_LEFT, Key::Left},
        {SDLK_RIGHT, Key::Right},         {SDLK_UP, Key::Up},         {SDLK_DOWN, Key::Down},
        {SDLK_HOME, Key::Home},           {SDLK_END, Key::End},       {SDLK_RETURN, Key::Enter},
        {SDLK_KP_ENTER, Key::Enter},      {SDLK_TAB, Key::Tab},       {SDLK_ESCAPE, Key::Escape},
        {SDLK_LSHIFT, Key::Shift},        {SDLK_RSHIFT, Key::Shift},  {SDLK_LCTRL, Key::Control},
        {SDLK_RCTRL, Key::Control},       {SDLK_RALT, Key::AltGr},    {SDLK_MODE, Key::AltGr}};
    for (const auto& [code, known] : named)
        if (key.sym == code) return known;
    if (key.sym >= ' ' && key.sym <= '~') return Key(std::toupper(key.sym));
    // On a Thai keyboard the letters keep their places: copying and pasting work there too.
    if (key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z)
        return Key('A' + key.scancode - SDL_SCANCODE_A);
    return std::nullopt;
}

void TakeKey(const SDL_KeyboardEvent& event) {
    const bool isDown = event.type == SDL_KEYDOWN;
    if (event.keysym.sym == SDLK_F8 && isDown && !event.repeat) screen.Turn();
    if (const auto key = KeyOf(event.keysym)) isDown ? input.PressKey(*key) : input.ReleaseKey(*key);
}

/// The event tells the last place that the pointer was seen at in our own window. Where it has jumped in from a web
/// page, which is a window of its own, that is an old one.
Vector2 PlaceOf(const SDL_MouseButtonEvent& event) {
    const bool hasMovedOn = SDL_HasEvent(SDL_MOUSEMOTION);
    const auto [x, y] = (hasMovedOn ? std::nullopt : display.PointerInWindow()).value_or(std::pair(event.x, event.y));
    return FromPixels(x, y);
}

List<int> fingers;  ///< that are down

void TakeButton(const SDL_MouseButtonEvent& event) {
    const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
    // Once SDL has read a press of the mouse, X tells no end of the touches before: neither of those that are down, nor
    // of those that came after the press and still wait here.
    if (isDown) {
        for (const int finger : std::exchange(fingers, {})) input.ReleaseFinger(finger);
        SDL_FlushEvent(SDL_FINGERDOWN);
    }
    const Vector2 at = isDown ? PlaceOf(event) : Vector2{};
    if (isDown && !IsOnScreen(at)) return input.PressBeside();
    if (event.button == SDL_BUTTON_LEFT) isDown ? input.Press(at) : input.Release();
    if (event.button == SDL_BUTTON_RIGHT) isDown ? input.PressSecondButton(at) : input.ReleaseSecondButton();
}

void TakeFinger(const SDL_TouchFingerEvent& event) {
    if (event.touchId == SDL_MOUSE_TOUCHID || SDL_GetTouchDeviceType(event.touchId) != SDL_TOUCH_DEVICE_DIRECT) return;
    const int finger = 1 + int(event.fingerId & 0xffffff);  // 0 is the mouse
    const Vector2 at = FromPixels(event.x * float(display.WindowWidth()), event.y * float(display.WindowHeight()));
    if (event.type == SDL_FINGERDOWN) fingers.push_back(finger);
    if (event.type == SDL_FINGERUP) std::erase(fingers, finger);
    if (event.type == SDL_FINGERDOWN) IsOnScreen(at) ? input.PressFinger(finger, at) : input.PressBeside();
    if (event.type == SDL_FINGERMOTION) input.MoveFinger(finger, at);
    if (event.type == SDL_FINGERUP) input.ReleaseFinger(finger);
}

/// What the first click on the window's cross has asked, the second of a double click does not answer.
void TakeClosing(const SDL_QuitEvent& event) {
    constexpr Uint32 doubleClick = 1000;  // milliseconds: a frame may come between
    static std::optional<Uint32> last;
    const auto before = std::exchange(last, event.timestamp);
    if (!before || event.timestamp - *before > doubleClick) CloseWindow();
}

void TakeChange(const SDL_WindowEvent& event) {
    static bool isMinimised = false;
    if (event.event == SDL_WINDOWEVENT_HIDDEN || event.event == SDL_WINDOWEVENT_MINIMIZED) {
        input.Release();  // the window does not hear of it any more
        input.ReleaseSecondButton();
    }
    if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) screen.FollowWindow();
    if (event.event == SDL_WINDOWEVENT_MINIMIZED && !std::exchange(isMinimised, true)) world.Pause(true);
    if (event.event == SDL_WINDOWEVENT_RESTORED && std::exchange(isMinimised, false)) world.Pause(false);
}

}  // namespace

void CloseWindow() {
    bool mustWait = false;
    windowClosing(mustWait);
    if (!mustWait) loop.Quit();
}

void TakeWindowEvent(const SDL_Event& event) {
    // A finger is also reported as a mouse: that is left out.
    switch (event.type) {
        case SDL_QUIT: return TakeClosing(event.quit);
        case SDL_APP_LOWMEMORY: return world.WarnOfLowMemory();
        case SDL_WINDOWEVENT: return TakeChange(event.window);
        case SDL_KEYDOWN:
        case SDL_KEYUP: return TakeKey(event.key);
        case SDL_TEXTINPUT: return input.TypeText(event.text.text);
        case SDL_TEXTEDITING: return input.ComposeText(event.edit.text);
        case SDL_TEXTEDITING_EXT: input.ComposeText(event.editExt.text); return SDL_free(event.editExt.text);
        case SDL_MOUSEWHEEL: return input.TurnWheel(event.wheel.preciseY, event.wheel.preciseX);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: return TakeFinger(event.tfinger);
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID) input.Move(FromPixels(event.motion.x, event.motion.y));
            return;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which != SDL_TOUCH_MOUSEID) TakeButton(event.button);
            return;
        default: return;
    }
}

}  // namespace engine
