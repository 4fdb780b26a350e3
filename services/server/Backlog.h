/// What connections keep in memory for clients that are slow to send their request or to take its answer. Together that
/// has a limit: who finds no room left is turned away, and so is whoever has been at it longest.
#pragma once
#include <functional>
#include <list>

namespace services {

class Backlog {
public:
    static constexpr std::size_t most = 48 << 20;   ///< bytes of all connections
    static constexpr std::size_t least = 16 << 10;  ///< bytes of one that count: less is not worth a client

    /// One connection's part.
    class Part {
    public:
        Part(Backlog& all, std::function<void()> cutOff) : all(all), cutOff(std::move(cutOff)) {}
        ~Part() { std::ignore = Set(0); }
        Part(const Part&) = delete;

        /// How much it keeps from here on. False where there is no room for more.
        [[nodiscard]] bool Set(std::size_t bytes);

    private:
        Backlog& all;
        const std::function<void()> cutOff;
        std::size_t size = 0;
    };

private:
    std::list<Part*> waiting;  ///< the longest first
    std::size_t total = 0;
};

}  // namespace services
