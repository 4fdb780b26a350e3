/// What the desktop offers on its message bus. Each call waits for the answer, so none belongs on the main loop.
#pragma once
#include "engine/map/LatLng.h"

namespace engine::bus {

/// Throws std::runtime_error where there is no bus, or nobody on it who shows notifications.
void Notify(const std::string& title, const std::string& body);

/// Throws std::runtime_error where nobody knows it, the user refuses, or no answer comes in a minute.
LatLng Locate();

}  // namespace engine::bus
