#pragma once
#include "engine/base/Event.h"

union SDL_Event;

namespace engine {

/// Feeds the input with what a window reports, and follows its closing and minimising. F8 turns the device.
void TakeWindowEvent(const SDL_Event& event);

/// The user closes the window. Who must ask something first sets the flag, and quits after the answer.
inline Event<bool&> windowClosing;
void CloseWindow();

}  // namespace engine
