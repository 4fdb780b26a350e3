#pragma once
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstddef>
#include <thread>
#include <vector>

namespace engine {

/// Until then the helpers below take on nothing, and leave their cores to a picture that is in motion. A low priority
/// is not enough for that, and the lowest would let a busy machine stop them for good.
inline std::atomic<std::chrono::steady_clock::time_point> coresWantedUntil;

/// Calls `work(0)` to `work(count - 1)` on all cores and returns when all are done. The helpers have the caller's
/// priority.
template <class Work> void InParallel(std::size_t count, const Work& work) {
    std::atomic<std::size_t> next = 0;
    const auto takeTurns = [&](bool isHelper) {
        while (next < count) {
            if (isHelper && std::chrono::steady_clock::now() < coresWantedUntil.load())
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            else if (const std::size_t index = next++; index < count) work(index);
        }
    };
    std::vector<std::jthread> helpers;
    const std::size_t threads = std::min<std::size_t>(count, std::thread::hardware_concurrency());
    for (std::size_t i = 1; i < threads; ++i) helpers.emplace_back(takeTurns, true);
    takeTurns(false);
}

}  // namespace engine
