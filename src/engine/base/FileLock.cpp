#include "engine/base/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace engine {

FileLock::FileLock(const Path& file) {
    files::MakeFolder(file.parent_path());
    handle = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666);
    if (handle < 0) throw std::system_error(errno, std::generic_category(), file.string());
}

FileLock::~FileLock() {
    if (handle >= 0) close(handle);
}

FileLock FileLock::Take(const Path& file) {
    FileLock lock(file);
    if (TEMP_FAILURE_RETRY(flock(lock.handle, LOCK_EX)) != 0)
        throw std::system_error(errno, std::generic_category(), file.string());
    return lock;
}

std::optional<FileLock> FileLock::Try(const Path& file) {
    FileLock lock(file);
    if (flock(lock.handle, LOCK_EX | LOCK_NB) == 0) return lock;
    if (errno == EWOULDBLOCK) return {};
    throw std::system_error(errno, std::generic_category(), file.string());
}

}  // namespace engine
