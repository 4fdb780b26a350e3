#include "engine/device/Device.h"

#include <unistd.h>

#include <array>
#include <climits>

namespace engine::device {
namespace {

Path chosenDataFolder;

Path FromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value && *value ? std::filesystem::absolute(value) : Path();
}

Path UserFolder(const char* own, const char* standard, const char* inHome) {
    if (Path folder = FromEnvironment(own); !folder.empty()) return folder;
    if (const Path folder = FromEnvironment(standard); !folder.empty()) return folder / "zimbrel";
    return std::filesystem::absolute(FromEnvironment("HOME") / inHome / "zimbrel");
}

}  // namespace

Path DataFolder() {
    return chosenDataFolder.empty() ? UserFolder("ZIMBREL_DATA", "XDG_DATA_HOME", ".local/share") : chosenDataFolder;
}

void SetDataFolder(const Path& folder) {
    chosenDataFolder = folder.empty() ? folder : std::filesystem::absolute(folder);
}
Path CacheFolder() { return UserFolder("ZIMBREL_CACHE", "XDG_CACHE_HOME", ".cache"); }
Path ProgramFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }
Path ShareFolder() { return ProgramFolder().parent_path() / "share"; }

std::string Platform() { return "Linux"; }
std::string Version() { return ZIMBREL_VERSION; }

std::string Name() {
    std::array<char, HOST_NAME_MAX + 1> name{};
    return gethostname(name.data(), name.size() - 1) == 0 ? name.data() : "unknown";
}

int ProcessId() { return getpid(); }

}  // namespace engine::device
