/*
 * Passes bytes between local clients and a server port on the same machine, and spoils the line on
 * purpose: answers come late, rates are capped, gaps fall in, event streams go silent. One thread
 * does all the carrying. In each tick it refills the allowances, accepts what has come and moves
 * the connections on, without blocking on a socket. The connections belong to that thread; another
 * one may begin a gap, as its two times are atomic.
 */
#include "tests/support/Relay.h"

#include <arpa/inet.h>
#include <unistd.h>
#include <deque>

namespace test {

namespace {

constexpr double tick = 0.005;                ///< seconds
constexpr double longestBurst = 0.05;         ///< seconds for which an allowance can be saved up
constexpr int window = 16 << 10;              ///< bytes that a sender gets rid of before they pass
constexpr std::size_t mostWaiting = 4 << 20;  ///< bytes of one connection

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

sockaddr_in Loopback(int port) { return {AF_INET, htons(std::uint16_t(port)), {htonl(INADDR_LOOPBACK)}}; }

// Takes the last colon, so the one behind a scheme does no harm, and `stoi` stops at a slash after
// the digits.
int PortOf(std::string_view address) { return std::stoi(std::string(address.substr(address.rfind(':') + 1))); }

int Check(int result) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), "the line");
    return result;
}

int NewSocket() {
    const int made = Check(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)), on = 1;
    // Set before listening or connecting, because the window offered to the peer depends on it;
    // accepted sockets inherit it from the listener.
    setsockopt(made, SOL_SOCKET, SO_RCVBUF, &window, sizeof window);
    setsockopt(made, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    return made;
}

}  // namespace

/// One direction of a connection.
struct Relay::Way {
    // Empty bytes stand for the end of the stream, which so keeps its place behind the delayed
    // pieces.
    struct Piece {
        std::string bytes;
        double due;
    };

    const int from, to;
    const double delay;
    std::deque<Piece> onTheWay = {};
    std::size_t waiting = 0;  ///< bytes
    bool hasEnded = false;    ///< nothing more comes
    bool isOfEvents = false;  ///< a request for an event stream has passed
};

// Owns both sockets. The two ways use the same pair in opposite roles, so closing those of `up` is
// enough, and a copy would close them twice.
struct Relay::Connection {
    Connection(int client, int server, double answerDelay, double now)
        : up{client, server, 0}, down{server, client, answerDelay}, openedAt(now) {}
    ~Connection() {
        close(up.from);
        close(up.to);
    }
    Connection(const Connection&) = delete;

    Way up, down;
    double openedAt, streamSince = 0;
};

Relay::Relay(const Line& line, std::string_view server, int port)
    : line(line), target(PortOf(server)), listener(NewSocket()) {
    const sockaddr_in place = Loopback(port);
    Check(bind(listener, reinterpret_cast<const sockaddr*>(&place), sizeof place));
    Check(listen(listener, 64));
    // Started last, as Run uses the listener at once.
    thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
}

// The thread must be over before the listener is closed, since Accept works on it.
Relay::~Relay() {
    thread.request_stop();
    thread.join();
    close(listener);
}

// Asks the system, as `bind` chooses the port itself when given 0.
int Relay::Port() const {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size);
    return ntohs(place.sin_port);
}

// The slash belongs to the pattern: without it, port 900 would also match the beginning of 9000.
engine::ServiceSettings Relay::Through(const engine::ServiceSettings& settings) const {
    const auto there = fmt::format("127.0.0.1:{}/", target), here = fmt::format("127.0.0.1:{}/", Port());
    return engine::Read<engine::ServiceSettings>(engine::Replace(engine::Write(settings), there, here));
}

void Relay::BeginGap(double seconds) {
    gapBegan = Now();
    gapEnds = gapBegan + seconds;
}

void Relay::Run(const std::stop_token& stop) {
    double nextGap = Now() + line.gapEvery;
    for (now = Now(); !stop.stop_requested(); usleep(useconds_t(tick * 1e6))) {
        const double passed = Now() - std::exchange(now, Now());
        // At a rate of 10000, a tick of 0.005 seconds adds 50 bytes, up to 500 in all. Carry reads
        // up to 4096 bytes on any positive allowance; from 500 that leaves -3596, and about 0.36
        // seconds pass before more is read.
        for (auto [allowance, rate] : {std::pair{&allowedDown, line.down}, {&allowedUp, line.up}})
            *allowance = rate > 0 ? std::min(*allowance + rate * passed, rate * longestBurst) : double(mostWaiting);
        if (line.gap > 0 && now > nextGap) {
            BeginGap(line.gap);
            // Counted from the end of the gap: with `gap` 1 and `gapEvery` 5, gaps begin after
            // about 5 and 11 seconds.
            nextGap = gapEnds + line.gapEvery;
        }
        if (now < gapEnds) continue;
        Accept();
        std::erase_if(connections, [this](Connection& each) { return !Carry(each); });
        // Another one comes first next time.
        if (!connections.empty()) connections.splice(connections.end(), connections, connections.begin());
    }
}

void Relay::Accept() {
    for (int client = 0; (client = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)) >= 0;) {
        const int server = NewSocket();
        const sockaddr_in place = Loopback(target);
        // Returns before the connection stands. Carry takes ENOTCONN for "not yet", and drops the
        // connection on other errors.
        std::ignore = connect(server, reinterpret_cast<const sockaddr*>(&place), sizeof place);
        connections.emplace_back(client, server, line.answerDelay, now);
    }
}

// Concerns event streams alone. A gap from 10 to 13 holds those opened before 13 until 2 * 13 - 10
// = 16, while other connections pass again from 13 on.
bool Relay::IsHeldBack(const Connection& connection) const {
    if (connection.streamSince == 0) return false;
    const bool isSilenced = line.streamsSpeakFor > 0 && now > connection.streamSince + line.streamsSpeakFor;
    return isSilenced || (connection.openedAt < gapEnds && now < 2 * gapEnds - gapBegan);
}

// A connection that is held back counts as alive: its sockets stay open, and the client notices
// nothing but silence.
bool Relay::Carry(Connection& connection) {
    if (IsHeldBack(connection)) return true;
    if (!Carry(connection.up, allowedUp) || !Carry(connection.down, allowedDown)) return false;
    if (connection.up.isOfEvents && connection.streamSince == 0) connection.streamSince = now;
    return true;
}

/// False once one side has broken off, or all has passed.
bool Relay::Carry(Way& way, double& allowance) const {
    char bytes[4096];
    while (!way.hasEnded && allowance > 0 && way.waiting < mostWaiting) {
        const auto size = recv(way.from, bytes, sizeof bytes, 0);
        if (size < 0 && errno != EAGAIN && errno != ENOTCONN) return false;
        if (size < 0) break;
        way.hasEnded = size == 0;
        allowance -= double(size);
        way.waiting += std::size_t(size);
        way.onTheWay.push_back({std::string(bytes, std::size_t(size)), now + way.delay});
        way.isOfEvents |= engine::Contains(way.onTheWay.back().bytes, "text/event-stream");
    }
    while (!way.onTheWay.empty() && way.onTheWay.front().due <= now) {
        std::string& piece = way.onTheWay.front().bytes;
        // `shutdown` is called for its effect; the result is false whatever it returns, and Run
        // then removes the connection.
        if (piece.empty()) return shutdown(way.to, SHUT_WR) == 0 && false;
        // Without MSG_NOSIGNAL, a peer that has gone would raise SIGPIPE and could kill the test
        // program.
        const auto size = send(way.to, piece.data(), piece.size(), MSG_NOSIGNAL);
        if (size < 0) return errno == EAGAIN || errno == ENOTCONN;
        piece.erase(0, std::size_t(size));
        way.waiting -= std::size_t(size);
        if (piece.empty()) way.onTheWay.pop_front();
    }
    return true;
}

}  // namespace test
