/// A line between a program and a server on this machine, as customers have one: what passes comes late, slowly, not
/// for a while, or never.
///
///     ServerProcess server;
///     Relay relay({.answerDelay = 1.5}, server.settings.database);
///     engine::ConnectServices(relay.Through(server.settings));
#pragma once
#include "engine/net/Services.h"

#include <atomic>
#include <list>
#include <thread>

namespace test {

/// Seconds, and bytes a second of all connections together. 0 is no limit.
struct Line {
    double answerDelay = 0;
    double down = 0, up = 0;
    double streamsSpeakFor = 0;  ///< after that each event stream is silent for good
    /// From time to time nothing passes for `gap`, and on the event streams of before for as long again.
    double gap = 0, gapEvery = 0;
};

class Relay {
public:
    /// Takes a free port where none is given.
    Relay(const Line& line, std::string_view server, int port = 0);
    ~Relay();
    Relay(const Relay&) = delete;

    int Port() const;
    /// The settings of a program that asks by this line.
    engine::ServiceSettings Through(const engine::ServiceSettings& settings) const;
    void BeginGap(double seconds);

private:
    struct Way;
    struct Connection;
    void Run(const std::stop_token& stop);
    void Accept();
    bool IsHeldBack(const Connection& connection) const;
    bool Carry(Connection& connection);
    bool Carry(Way& way, double& allowance) const;

    const Line line;
    const int target, listener;
    double now = 0, allowedDown = 0, allowedUp = 0;  ///< bytes that may pass now
    std::atomic<double> gapBegan = 0, gapEnds = 0;
    std::list<Connection> connections;
    std::jthread thread;
};

}  // namespace test
