/// What the two servers share of Boost.Asio.
#pragma once
#include <unistd.h>
#include <boost/asio/as_tuple.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <functional>
#include <list>

namespace services {

namespace asio = boost::asio;
using asio::awaitable, asio::use_awaitable, asio::ip::tcp;

/// For a wait whose error is to come with its result.
inline constexpr auto noThrow = asio::as_tuple(use_awaitable);

/// Strangers' connections that only wait: for a request to come, or for news. When file handles run out, those that
/// have been there longest make room.
class Bystanders {
public:
    /// One more, for as long as the handle is kept.
    std::shared_ptr<void> Add(std::function<void()> end) {
        const auto place = waiting.insert(waiting.end(), std::move(end));
        return {&*place, [this, place](void*) { waiting.erase(place); }};
    }
    /// Ends one. False where there is none.
    bool MakeRoom() {
        if (waiting.empty()) return false;
        waiting.splice(waiting.end(), waiting, waiting.begin());  // it goes a little later: the next call means another
        waiting.back()();
        return true;
    }
    long connections = 0;  ///< all that are open, not only these

private:
    std::list<std::function<void()>> waiting;  ///< how to end each; the longest first
};

/// Serves each connection by itself. A broken connection ends silently; any other error leaves the loop and ends the
/// server.
inline awaitable<void> AcceptAll(tcp::acceptor acceptor, Bystanders& bystanders,
                                 std::function<awaitable<void>(tcp::socket)> serve) {
    const auto onEnd = [&bystanders](const std::exception_ptr& error) {
        --bystanders.connections;
        try {
            if (error) std::rethrow_exception(error);
        } catch (const boost::system::system_error&) {
        }
    };
    for (bool isLogged = false;;) {
        auto [error, socket] = co_await acceptor.async_accept(noThrow);
        const long most = sysconf(_SC_OPEN_MAX), forFiles = most / 10;
        const bool isFull = error || ++bystanders.connections > most - forFiles;
        if (isFull && !std::exchange(isLogged, true))
            std::fprintf(stderr, "nearly all of the %ld file handles are taken: whoever comes may have to wait\n",
                         most);
        const bool hasRoom = isFull && bystanders.MakeRoom();
        if (error) {
            asio::steady_timer pause(acceptor.get_executor(), std::chrono::milliseconds(hasRoom ? 0 : 100));
            co_await pause.async_wait(use_awaitable);
            continue;
        }
        socket.set_option(tcp::no_delay(true), error);
        asio::co_spawn(acceptor.get_executor(), serve(std::move(socket)), onEnd);
    }
}

}  // namespace services
