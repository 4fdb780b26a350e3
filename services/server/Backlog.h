/// What connections keep in memory for clients that are slow to send their request or to take its answer. That has a
/// limit for each person and one for all: who finds no room left is turned away, and so is whoever has been at it
/// longest.
#pragma once
#include <functional>
#include <list>
#include <map>
#include <string>

namespace services {

class Backlog {
public:
    static constexpr std::size_t most = 256 << 20;      ///< bytes of all connections
    static constexpr std::size_t mostOfOne = 64 << 20;  ///< bytes of one person's; strangers are one together
    static constexpr std::size_t least = 16 << 10;      ///< bytes of one that count: less is not worth a client

    /// One connection's part.
    class Part {
    public:
        Part(Backlog& all, std::function<void()> cutOff) : all(all), cutOff(std::move(cutOff)) {}
        ~Part() { std::ignore = Set(0); }
        Part(const Part&) = delete;

        /// How much it keeps from here on. False where there is no room for more.
        [[nodiscard]] bool Set(std::size_t bytes);
        /// It is that person's from here on, and keeps nothing yet.
        void BelongTo(std::string whom);

    private:
        friend class Backlog;
        Backlog& all;
        const std::function<void()> cutOff;
        std::string person;
        std::size_t size = 0;
    };

private:
    void CutOff(std::size_t bytes, const std::string* person);  ///< of that person, or of all

    std::list<Part*> waiting;                  ///< the longest first
    std::map<std::string, std::size_t> taken;  ///< bytes, by person
    std::size_t total = 0;
};

}  // namespace services
