#pragma once
#include <sys/resource.h>

#include <csignal>

namespace test {

/// While it lives, no file of this program grows above that many bytes. For whoever writes one, the disk is full.
class DiskSpace {
public:
    explicit DiskSpace(rlim_t bytes) {
        getrlimit(RLIMIT_FSIZE, &usual);
        Set({std::min(bytes, usual.rlim_max), usual.rlim_max});
    }
    ~DiskSpace() {
        Set(usual);
        std::signal(SIGXFSZ, handler);
    }
    DiskSpace(const DiskSpace&) = delete;
    DiskSpace& operator=(const DiskSpace&) = delete;

private:
    static void Set(const rlimit& limit) { setrlimit(RLIMIT_FSIZE, &limit); }

    rlimit usual{};
    void (*handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

}  // namespace test
