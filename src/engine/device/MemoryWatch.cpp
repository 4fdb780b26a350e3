/*
 * Reads memory figures from a report of the system and from /proc, and warns the world when little
 * is left.
 */
#include "engine/device/MemoryWatch.h"

#include "engine/objects/World.h"

#include <unistd.h>
#include <fstream>
#include <map>

namespace engine::device {

/// Its lines by name, in kilobytes.
static std::map<std::string, double> ReadReport(const Path& report) {
    std::map<std::string, double> lines;
    std::ifstream file(report);
    // "MemTotal: 6000000 kB" is stored as 6000000 under "MemTotal:", colon included; getline drops
    // the unit. A report that cannot be opened leaves the map empty.
    for (std::string name, rest; file >> name; std::getline(file, rest)) file >> lines[name];
    return lines;
}

/// Less than a thirtieth of it is left, also after what the system can free.
static bool IsMemoryShort(const Path& report) {
    auto lines = ReadReport(report);
    // Of 6000000 in total, 190000 is short, as 30 times that is 5700000. Missing lines read as 0
    // and give no warning.
    return lines["MemAvailable:"] * 30 < lines["MemTotal:"];
}

int FreeMemory(const Path& report) {
    auto lines = ReadReport(report);
    return int((lines["MemAvailable:"] + lines["SwapFree:"]) / 1024);
}

int MemoryOf(int processId) {
    long all = 0, resident = 0, shared = 0;
    std::ifstream(fmt::format("/proc/{}/statm", processId)) >> all >> resident >> shared;
    // statm counts pages: 25000 unshared ones of 4096 bytes give 97 megabytes. A process that is
    // gone gives 0.
    return int((resident - shared) * sysconf(_SC_PAGESIZE) / (1 << 20));
}

Task<> WatchMemory(Path report) {
    constexpr double untilNextLook = 5, untilNextWarning = 60;  // seconds
    for (;;) {
        const bool isShort = IsMemoryShort(report);
        if (isShort) world.WarnOfLowMemory();
        // While memory stays short, the warning is repeated each minute.
        co_await Seconds(isShort ? untilNextWarning : untilNextLook);
    }
}

}  // namespace engine::device
