#pragma once
#include "engine/Engine.h"

namespace engine {

/// Calls `makeContext`, in which the library makes its own, on the machine's graphics driver, or on the software driver
/// where that one has no OpenGL 4.1. False where neither has it.
bool OnGoodDriver(const std::function<void()>& makeContext);

/// Whether that driver draws into one buffer. Others take turns among several.
bool DriverKeepsPicture();

}  // namespace engine
