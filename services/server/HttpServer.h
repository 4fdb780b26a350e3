#pragma once
#include "services/base/Message.h"
#include "services/server/Backlog.h"
#include "services/server/Listening.h"

#include <boost/asio/thread_pool.hpp>
#include <map>

namespace services {

/// Who is there, and what each takes.
struct Guests {
    using Clock = std::chrono::steady_clock;

    Backlog backlog;
    Bystanders bystanders;
    /// The database's thread serves all, so nobody gets more than a fifth of its time: for each part that a customer
    /// takes, four are put on here.
    std::map<std::string, Clock::time_point> shares;
};

/// What the HTTP connections work with.
struct HttpServer {
    Site& site;
    Guests& guests;                               ///< outlives the loop, as the connections do
    asio::steady_timer& turn;                     ///< waits for it end when the database's writes so far are safe
    std::map<Queue, asio::thread_pool>& workers;  ///< what has none is done on the connections' own thread
    const std::string address = {};               ///< by which others reach it

    /// One connection, until either side ends it.
    awaitable<void> Serve(tcp::socket socket) const;
};

}  // namespace services
