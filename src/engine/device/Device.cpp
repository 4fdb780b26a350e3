/*
 * Finds the program's folders, tells the machine's name and network state, and saves files among
 * the user's own. The data and cache folders are worked out from the environment at each call. Two
 * values kept here go before what the system says: the chosen data folder and the pretended
 * network state. SaveToGallery only picks the place and leaves the writing to SaveAsNew.
 */
#include "engine/device/Device.h"

#include <fmt/format.h>
#include <glib.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <unistd.h>

#include <array>
#include <climits>

namespace engine::device {
namespace {

Path chosenDataFolder;
std::optional<bool> pretendedOnline;

Path FromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    // A variable that is set but empty counts as unset.
    return value && *value ? std::filesystem::absolute(value) : Path();
}

Path UserFolder(const char* own, const char* standard, const char* inHome) {
    if (Path folder = FromEnvironment(own); !folder.empty()) return folder;
    // The program's own variable names the folder itself, while the standard one names its parent:
    // XDG_DATA_HOME=/d gives /d/zimbrel. With neither, HOME=/home/ann gives
    // /home/ann/.local/share/zimbrel.
    if (const Path folder = FromEnvironment(standard); !folder.empty()) return folder / "zimbrel";
    return std::filesystem::absolute(FromEnvironment("HOME") / inHome / "zimbrel");
}

}  // namespace

Path DataFolder() {
    return chosenDataFolder.empty() ? UserFolder("ZIMBREL_DATA", "XDG_DATA_HOME", ".local/share") : chosenDataFolder;
}

void SetDataFolder(const Path& folder) {
    // Made absolute now, so that a later change of the working directory does not move it.
    chosenDataFolder = folder.empty() ? folder : std::filesystem::absolute(folder);
}

void MakeDataFolderPrivate() {
    files::MakeFolder(DataFolder());
    std::filesystem::permissions(DataFolder(), std::filesystem::perms::owner_all);
}

Path CacheFolder() { return UserFolder("ZIMBREL_CACHE", "XDG_CACHE_HOME", ".cache"); }
// The link leads to the real file, however the program was started: /opt/z/bin/app gives
// /opt/z/bin here, and /opt/z/share below.
Path ProgramFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }
Path ShareFolder() { return ProgramFolder().parent_path() / "share"; }

std::string Platform() { return "Linux"; }
std::string Version() { return ZIMBREL_VERSION; }

std::string Name() {
    std::array<char, HOST_NAME_MAX + 1> name{};
    // One byte less is offered, because a name cut short may come without its closing zero.
    return gethostname(name.data(), name.size() - 1) == 0 ? name.data() : "unknown";
}

int ProcessId() { return getpid(); }

bool IsOnline() {
    if (pretendedOnline) return *pretendedOnline;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;  // nobody can tell: let the request find out
    bool isOnline = false;
    // The list has an entry for each address, and ifa_addr may be null. It takes a running
    // interface other than loopback with an IPv4 or IPv6 address.
    for (const ifaddrs* each = all; each; each = each->ifa_next)
        isOnline |= (each->ifa_flags & IFF_RUNNING) && !(each->ifa_flags & IFF_LOOPBACK) && each->ifa_addr &&
                    (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6);
    freeifaddrs(all);
    return isOnline;
}

void PretendOnline(std::optional<bool> isOnline) { pretendedOnline = isOnline; }

Path SaveToGallery(ByteView picture, std::string_view album, std::string_view name) {
    Path gallery = FromEnvironment("ZIMBREL_PICTURES");
    const char* usual = g_get_user_special_dir(G_USER_DIRECTORY_PICTURES);
    // GLib gives null where the desktop has set no such folder.
    if (gallery.empty()) gallery = usual ? usual : FromEnvironment("HOME") / "Pictures";
    return SaveAsNew(files::Below(files::Below(gallery, album), name), picture);
}

Path SaveAsNew(const Path& wanted, ByteView content) {
    Path file = wanted;
    // Built from `wanted` each time, so numbers do not pile up: where "a.jpg" and "a (2).jpg"
    // exist, it becomes "a (3).jpg".
    for (int number = 2; std::filesystem::exists(file); ++number)
        file.replace_filename(fmt::format("{} ({}){}", wanted.stem().string(), number, wanted.extension().string()));
    files::Write(file, content);
    files::Settle(file);  // only now: a stick's file system stores the length with the name
    // The new name is an entry of the folder, which has to reach the disk as well as the content.
    files::Settle(file.parent_path());
    return file;
}

}  // namespace engine::device
