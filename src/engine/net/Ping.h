#pragma once
#include <string>

namespace engine {

/// Asks whether a name server answers, by opening a connection to it: an echo request would need special rights.
class Ping {
public:
    /// "192.0.2.1", or "192.0.2.1:5353" for another port than 53.
    explicit Ping(const std::string& address);
    Ping(const Ping&) = delete;
    ~Ping();

    bool IsDone() const;  ///< it has answered. Where it cannot be reached, that is never so

private:
    int handle = -1;
};

}  // namespace engine
