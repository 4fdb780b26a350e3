#pragma once
#include "engine/base/Files.h"
#include "engine/tasks/Task.h"

namespace engine::device {

/// Tells all components, for as long as it runs, when the machine runs short of memory: Linux sends no event for that.
Task<> WatchMemory(Path report = "/proc/meminfo");

}  // namespace engine::device
