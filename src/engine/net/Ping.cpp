#include "engine/net/Ping.h"

#include <arpa/inet.h>
#include <unistd.h>

namespace engine {

Ping::Ping(const std::string& address) {
    constexpr int nameService = 53;
    const List<std::string> parts = Split(address, ":");
    const int port = ParseInt(parts.back()).value_or(nameService);
    sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(port))};
    if (inet_pton(AF_INET, parts[0].c_str(), &place.sin_addr) != 1) return;
    handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    std::ignore = connect(handle, reinterpret_cast<sockaddr*>(&place), sizeof place);
}

Ping::~Ping() {
    if (handle >= 0) close(handle);
}

bool Ping::IsDone() const {
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    return getpeername(handle, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

}  // namespace engine
