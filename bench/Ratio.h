/// What every benchmark does: time two things in turn, and print how they stand to each other.
#pragma once
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <limits>

namespace bench {

inline double SecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The least of several runs: whatever else the machine does only ever adds.
inline double LeastSeconds(int runs, const std::function<void()>& work) {
    double least = std::numeric_limits<double>::infinity();
    for (int run = 0; run < runs; ++run) least = std::min(least, SecondsOf(work));
    return least;
}

/// Our time against the bare library's. The runs alternate, so that a busy moment hits both.
inline double Ratio(int runs, const std::function<void()>& ours, const std::function<void()>& bare) {
    double leastOurs = std::numeric_limits<double>::infinity(), leastBare = leastOurs;
    for (int run = 0; run < runs; ++run) {
        leastOurs = std::min(leastOurs, SecondsOf(ours));
        leastBare = std::min(leastBare, SecondsOf(bare));
    }
    return leastOurs / leastBare;
}

/// One line of bench/run. Smaller is better.
inline void Report(std::string_view name, double ratio, double goal) {
    fmt::print("{:<64} {:>7.3f}  goal {:.2f}{}\n", name, ratio, goal, ratio <= goal ? "" : "  MISSED");
    std::fflush(stdout);
}

}  // namespace bench
