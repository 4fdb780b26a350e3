/*
 * Wraps one blocking TCP descriptor, which the object owns and closes. Listen takes a free port,
 * Address tells which, and Accept hands out a further Socket for each connection.
 */
#include "tests/support/Socket.h"

#include <arpa/inet.h>
#include <unistd.h>
#include <stdexcept>
#include <utility>

namespace test {

static sockaddr_in Loopback(int port) { return {AF_INET, htons(std::uint16_t(port)), {htonl(INADDR_LOOPBACK)}}; }

// Failed calls to socket and accept4 end up here as -1. The time limit also holds for Accept on a
// listener.
Socket::Socket(int descriptor) : descriptor(descriptor) {
    if (descriptor < 0) throw std::runtime_error("no socket");
    const timeval patience{30, 0};
    setsockopt(descriptor, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
}

// Once the delegated constructor is done, the destructor runs even if this body throws, so the
// descriptor is closed. The port follows the last colon: ":8080/back" gives 8080.
Socket::Socket(std::string_view address) : Socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const sockaddr_in place = Loopback(std::stoi(std::string(address.substr(address.rfind(':') + 1))));
    if (connect(descriptor, reinterpret_cast<const sockaddr*>(&place), sizeof place))
        throw std::runtime_error("no connection");
}

Socket Socket::Listen() {
    Socket listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    const sockaddr_in place = Loopback(0);
    if (bind(listener.descriptor, reinterpret_cast<const sockaddr*>(&place), sizeof place) ||
        listen(listener.descriptor, 8))
        throw std::runtime_error("cannot listen");
    return listener;
}

// The source keeps -1, which its destructor skips.
Socket::Socket(Socket&& other) noexcept : descriptor(std::exchange(other.descriptor, -1)) {}

Socket::~Socket() {
    if (descriptor >= 0) close(descriptor);
}

std::string Socket::Address() const {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&place), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port));
}

Socket Socket::Accept() const { return Socket(accept4(descriptor, nullptr, nullptr, SOCK_CLOEXEC)); }

// Without MSG_NOSIGNAL a closed connection would end the test program with SIGPIPE.
void Socket::Send(std::string_view bytes) const { send(descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

void Socket::EndSending() const { shutdown(descriptor, SHUT_WR); }

std::string Socket::ReadUntil(std::string_view end) const {
    std::string text;
    // Every text ends with an empty one, so an empty `end` is checked apart and means reading
    // until the connection closes.
    for (char letter = 0; end.empty() || !text.ends_with(end); text += letter) {
        const auto size = read(descriptor, &letter, 1);
        if (size < 0 && errno == EAGAIN) throw std::runtime_error("the other side is silent after: " + text);
        if (size <= 0) break;
    }
    return text;
}

}  // namespace test
