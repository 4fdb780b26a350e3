#include "engine/device/MemoryWatch.h"

#include "engine/objects/World.h"

#include <fstream>

namespace engine::device {

/// Less than a thirtieth of it is left, also after what the system can free.
static bool IsMemoryShort(const Path& report) {
    double total = 0, available = 0;
    std::ifstream file(report);
    for (std::string name, rest; file >> name; std::getline(file, rest)) {
        if (name == "MemTotal:") file >> total;
        if (name == "MemAvailable:") file >> available;
    }
    return available * 30 < total;
}

Task<> WatchMemory(Path report) {
    constexpr double untilNextLook = 5, untilNextWarning = 60;  // seconds
    for (;;) {
        const bool isShort = IsMemoryShort(report);
        if (isShort) world.WarnOfLowMemory();
        co_await Seconds(isShort ? untilNextWarning : untilNextLook);
    }
}

}  // namespace engine::device
