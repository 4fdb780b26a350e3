#pragma once
#include "engine/base/Files.h"

#include <optional>

namespace engine {

/// How programs take turns at something: one at a time holds the lock of a file. It ends with its holder, also with
/// one that is killed. The file and its folder are made where they are missing; where they cannot be, these throw.
class FileLock {
public:
    /// Waits for as long as another has it.
    static FileLock Take(const Path& file);
    /// None while another has it.
    static std::optional<FileLock> Try(const Path& file);

    FileLock(FileLock&& other) noexcept : handle(std::exchange(other.handle, -1)) {}
    ~FileLock();

private:
    explicit FileLock(const Path& file);

    int handle;
};

}  // namespace engine
