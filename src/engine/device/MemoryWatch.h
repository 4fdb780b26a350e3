#pragma once
#include "engine/base/Files.h"
#include "engine/tasks/Task.h"

namespace engine::device {

/// Megabytes that programs can still take, swap included.
int FreeMemory(const Path& report = "/proc/meminfo");
/// Megabytes that this process alone has taken; none once it has ended.
int MemoryOf(int processId);

/// Tells all components, for as long as it runs, when the machine runs short of memory: Linux sends no event for that.
Task<> WatchMemory(Path report = "/proc/meminfo");

}  // namespace engine::device
