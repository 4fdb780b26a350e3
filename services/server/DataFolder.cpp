#include "services/server/DataFolder.h"

#include "services/base/Secrets.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <fstream>
#include <system_error>
#include <thread>

namespace services {

static int OpenLock(const std::filesystem::path& file) {
    const int descriptor = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (descriptor < 0) throw std::system_error(errno, std::generic_category(), file.string());
    return descriptor;
}

/// False where another has it. In a folder without locks two servers would write the same files.
static bool Lock(int file, int how, const std::filesystem::path& folder) {
    if (TEMP_FAILURE_RETRY(flock(file, how)) == 0) return true;
    if (errno == EWOULDBLOCK) return false;
    throw std::system_error(errno, std::generic_category(), "no file can be locked in " + folder.string());
}

/// Without any, SQLite would name another reason, or the kernel kill the process.
static void CheckSpace(const std::filesystem::path& folder) {
    constexpr std::uintmax_t least = 1 << 20;  ///< bytes
    if (std::filesystem::space(folder).available < least)
        throw std::runtime_error("the disk is full: " + folder.string() + " needs 1 MB at least");
}

DataFolder::DataFolder(const std::filesystem::path& given) : path(std::filesystem::absolute(given)) {
    std::filesystem::create_directories(path);
    lock = OpenLock(path / "lock");
    users = OpenLock(path / "users");
}

DataFolder::~DataFolder() {
    // Where the folder was deleted and made anew meanwhile, the address in it is another server's.
    struct stat locked{};
    if (isClaimed && fstat(lock, &locked) == 0 && locked.st_nlink > 0) unlink((path / "address").c_str());
    close(lock);  // first: the program that waits for `users` starts the next server
    close(users);
}

std::optional<std::string> DataFolder::Claim() {
    // One at a time: the line that a killed server left is gone before anyone else finds the folder claimed.
    const int door = OpenLock(path / "door");
    for (;;) {
        Lock(door, LOCK_EX, path);
        isClaimed = Lock(lock, LOCK_EX | LOCK_NB, path);
        if (isClaimed) unlink((path / "address").c_str());
        std::string line;
        std::getline(std::ifstream(path / "address"), line);
        flock(door, LOCK_UN);
        if (isClaimed || !line.empty()) {
            close(door);
            if (isClaimed) CheckSpace(path);
            return isClaimed ? std::nullopt : std::optional(line);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(10));  // it is still starting, or just ending
    }
}

void DataFolder::Announce(const std::string& line) const { WritePrivately(path / "address", line + '\n'); }

bool DataFolder::IsUsed() const {
    if (!Retire()) return true;
    flock(users, LOCK_UN);
    return false;
}

bool DataFolder::Retire() const { return flock(users, LOCK_EX | LOCK_NB) == 0; }

}  // namespace services
