/// What the two servers share of Boost.Asio.
#pragma once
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

/// Strangers' connections that only wait: for a request to come, or for news. When the system has no file handles left,
/// those that have been there longest make room.
class Bystanders {
public:
    /// One more, for as long as the handle is kept.
    std::shared_ptr<void> Add(std::function<void()> end) {
        const auto place = waiting.insert(waiting.end(), std::move(end));
        return {&*place, [this, place](void*) { waiting.erase(place); }};
    }
    /// False where there are none.
    bool MakeRoom() {
        constexpr int atOnce = 100;
        int count = 0;
        for (auto each = waiting.begin(); each != waiting.end() && count < atOnce; ++each, ++count) (*each)();
        return count > 0;
    }

private:
    std::list<std::function<void()>> waiting;  ///< how to end each; the longest first
};

/// Serves each connection by itself. A broken connection ends silently; any other error leaves the loop and ends the
/// server.
inline awaitable<void> AcceptAll(tcp::acceptor acceptor, Bystanders& bystanders,
                                 std::function<awaitable<void>(tcp::socket)> serve) {
    const auto onEnd = [](const std::exception_ptr& error) {
        try {
            if (error) std::rethrow_exception(error);
        } catch (const boost::system::system_error&) {
        }
    };
    for (bool isLogged = false;;) {
        auto [error, socket] = co_await acceptor.async_accept(noThrow);
        if (error) {
            if (!std::exchange(isLogged, true))
                std::fprintf(stderr, "whoever comes now may have to wait: %s\n", error.message().c_str());
            if (bystanders.MakeRoom()) continue;
            asio::steady_timer pause(acceptor.get_executor(), std::chrono::milliseconds(100));
            co_await pause.async_wait(use_awaitable);
            continue;
        }
        socket.set_option(tcp::no_delay(true), error);
        asio::co_spawn(acceptor.get_executor(), serve(std::move(socket)), onEnd);
    }
}

}  // namespace services
