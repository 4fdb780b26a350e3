#pragma once

union SDL_Event;

namespace engine {

/// Feeds the input with what a window reports, and follows its closing and minimising. F8 turns the device.
void TakeWindowEvent(const SDL_Event& event);

}  // namespace engine
