#pragma once
#include "services/base/Message.h"
#include "services/server/Listening.h"

#include <boost/asio/thread_pool.hpp>

namespace services {

/// What the HTTP connections work with.
struct HttpServer {
    Site& site;
    asio::steady_timer& turn;    ///< waits for it end when the database's writes so far are safe
    asio::thread_pool& workers;  ///< for the services that may take their time

    /// One connection, until either side ends it.
    awaitable<void> Serve(tcp::socket socket) const;
};

}  // namespace services
