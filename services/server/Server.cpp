/*
 * Runs the services on one data folder: claims it, opens a web and a mail port, and turns a
 * single-threaded event loop until a signal or disuse stops it. Connections and chores are
 * coroutines on that loop; slow work hops to thread pools and back. They share the timer `turn`,
 * which is cancelled after each commit, so that waiting for it means waiting until the writes so
 * far are committed. Where another process holds the folder, a seed goes to that one over HTTP.
 */
#include "services/server/Server.h"

#include "engine/net/Network.h"
#include "services/base/Secrets.h"
#include "services/mail/Relay.h"
#include "services/server/DataFolder.h"
#include "services/server/HttpServer.h"
#include "services/server/SmtpServer.h"

#include <sys/resource.h>
#include <boost/asio/bind_executor.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/signal_set.hpp>
#include <fstream>

namespace services {

namespace {

using namespace std::chrono_literals;

// Serve makes one pool for each entry and fetches that of Writes with `at`, which throws if the
// entry is gone.
constexpr std::pair<Queue, std::size_t> workerCounts[] = {
    {Queue::Files, 4}, {Queue::Writes, 4}, {Queue::Passwords, 2}, {Queue::Paintings, 2}, {Queue::Providers, 4}};
constexpr auto longestTurn = 5ms;  ///< a busy download must not keep writers from their commit
constexpr int longestUnused = 3;   ///< seconds

/// On the port that was asked for, or else on that of the last run where it is still free.
tcp::acceptor Listen(asio::io_context& loop, const std::string& host, unsigned short port,
                     const std::filesystem::path& memory) {
    const auto address = asio::ip::make_address_v4(host);
    unsigned short last = 0;
    std::ifstream(memory) >> last;
    tcp::acceptor acceptor(loop);
    try {
        // With no port asked for and 40123 remembered, 40123 is tried; with nothing remembered
        // `last` stays 0 and the system picks a free port.
        acceptor = tcp::acceptor(loop, {address, port ? port : last});
    } catch (const boost::system::system_error& error) {
        // Only a remembered port gives way to a free one. A port that was asked for, or a failure
        // with nothing remembered, is an error.
        if (port || !last)
            throw std::runtime_error(fmt::format("cannot listen on {}:{}: {}", host, port, error.code().message()));
        acceptor = tcp::acceptor(loop, {address, 0});
    }
    // Asks the socket, as a 0 has become a real port by now. If 40123 was busy and 51877 was given
    // instead, the file now says 51877 for the next run.
    if (const auto taken = acceptor.local_endpoint().port(); taken != last)
        WritePrivately(memory, std::to_string(taken));
    return acceptor;
}

std::string AddressOf(const char* scheme, const tcp::acceptor& acceptor) {
    const auto place = acceptor.local_endpoint();
    return fmt::format("{}://{}:{}", scheme, place.address().to_string(), place.port());
}

awaitable<void> EndWhenUnused(asio::io_context& loop, const DataFolder& folder) {
    asio::steady_timer timer(loop);
    // Retire is tried only after three checks in a row, a second apart, have found no use. If it
    // declines, the count goes on and it is tried again a second later; any use seen in between
    // starts the count at 0.
    for (int unused = 0; unused < longestUnused || !folder.Retire(); unused = folder.IsUsed() ? 0 : unused + 1) {
        timer.expires_after(1s);
        co_await timer.async_wait(use_awaitable);
    }
    loop.stop();
}

/// Their records go one turn after the other, and others' requests between them.
awaitable<void> RemoveLeavings(Backend& backend, asio::steady_timer& turn, asio::thread_pool& aside) {
    asio::steady_timer pause(turn.get_executor());
    std::string known;  ///< a lasting failure is logged once
    const auto attempt = [&known](const auto& work) {
        try {
            work();
        } catch (const std::exception& error) {
            if (std::exchange(known, error.what()) != error.what())
                engine::LogError("what a deleted account has left stays for now: {}", error.what());
        }
    };
    for (;;) {
        pause.expires_after(2s);
        co_await pause.async_wait(use_awaitable);
        const std::time_t now = std::time(nullptr);
        std::vector<Accounts::Leaver> leavers;
        attempt([&] { leavers = backend.accounts.Leavers(); });
        if (leavers.empty()) continue;
        // Each wait lets a commit and other requests in before the next portion. This runs outside
        // `attempt`, so a failure ends the coroutine and, through its completion handler, the
        // server.
        for (const Accounts::Leaver& leaver : leavers)
            while (backend.leavings.RemoveSome(leaver, now)) co_await turn.async_wait(noThrow);
        co_await asio::post(asio::bind_executor(aside, use_awaitable));  // now on one of its threads
        // `known` is touched on the other thread here, yet needs no lock: the coroutine runs on
        // one thread at a time. Each leaver has its own attempt, so one failure does not keep the
        // others' files.
        for (const Accounts::Leaver& leaver : leavers) attempt([&] { backend.leavings.RemoveFiles(leaver, now); });
        co_await asio::post(use_awaitable);  // and back
    }
}

/// Each turn serves what has arrived, makes it safe with one commit, and only then lets the answers and events leave.
void TakeTurns(asio::io_context& loop, Tree& tree, asio::steady_timer& turn) {
    // Sleeps until there is something to do, then takes whatever else is ready for up to 5 ms.
    // When a handler stops the loop, `poll_one` yields 0 and the turn still commits; the next
    // `run_one` yields 0 and ends it.
    while (loop.run_one()) {
        const auto end = std::chrono::steady_clock::now() + longestTurn;
        while (loop.poll_one() && std::chrono::steady_clock::now() < end) {
        }
        tree.Commit();
        // Wakes all who wait, with an error that says "cancelled" and here means success; hence
        // their `noThrow`. It has to follow the commit, or answers would leave before their writes
        // are kept.
        turn.cancel();
    }
}

void AllowManyConnections() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // AcceptAll reads this soft limit and keeps a tenth for files: with 4096 handles, it makes
    // room once more than 3687 connections are open.
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

void Print(const std::string& line) {
    std::puts(line.c_str());
    std::fflush(stdout);
}

void SeedThrough(const std::string& line, const std::filesystem::path& seed) {
    const auto settings = engine::Read<engine::ServiceSettings>(line);
    // Declared before the network, so that it is still there for as long as the callback may write
    // to it.
    std::optional<engine::TransferEnd> end;
    const auto network = engine::MakeCurlNetwork();
    const auto transfer = network->Begin({.method = "POST",
                                          .url = settings.storage + "/seed",
                                          .headers = {{"Authorization", engine::SecretIn(settings.key_file)}},
                                          .body = std::filesystem::absolute(seed)},
                                         [&](engine::TransferEnd given) { end = std::move(given); });
    while (!end) network->Serve(1);
    if (end->reply.status != 204)
        throw std::runtime_error("the running server took no seed: " + end->failure + end->reply.Text());
}

}  // namespace

void Serve(const ServerOptions& options) {
    std::signal(SIGPIPE, SIG_IGN);
    DataFolder folder(options.data);
    if (const auto line = folder.Claim()) {
        if (!options.seed.empty()) SeedThrough(*line, options.seed);
        return Print(*line);
    }
    AllowManyConnections();
    // These outlive the loop, whose open connections still watch the tree when it goes.
    std::optional<Backend> backend;
    Guests guests;
    asio::io_context loop(1);
    tcp::acceptor web = Listen(loop, options.host, options.port, folder.path / "port");
    tcp::acceptor mail = Listen(loop, options.host, 0, folder.path / "mail-port");
    // Needs the web listener first: only a bound socket knows the port that goes into the address.
    backend.emplace(folder.path, options.address.empty() ? AddressOf("http", web) : options.address);
    std::optional<Relay> relay;
    if (!backend->outside.smtp.empty()) relay.emplace(folder.path / "outbox", backend->outside);
    backend->seed.eachFile = [] { std::putchar(' '), std::fflush(stdout); };
    if (!options.seed.empty()) backend->seed.Seed(options.seed);
    backend->seed.eachFile = {};

    engine::ServiceSettings settings = backend->Settings();
    settings.smtp = AddressOf("smtp", mail);
    settings.smtp_certificate = folder.path / "mail.pem";
    // Never expires by itself; only the cancel in TakeTurns ends a wait.
    asio::steady_timer turn(loop, asio::steady_timer::time_point::max());
    std::map<Queue, asio::thread_pool> workers;
    for (const auto& [queue, count] : workerCounts) workers.try_emplace(queue, count);
    const HttpServer httpServer{*backend, guests, turn, workers, backend->address};
    const SmtpServer smtpServer(*backend, guests.bystanders, workers.at(Queue::Writes), options.host,
                                settings.smtp_certificate);
    const auto accept = [&](tcp::acceptor& acceptor, const auto& server) {
        const auto serve = std::bind_front(&std::decay_t<decltype(server)>::Serve, &server);
        asio::co_spawn(loop, AcceptAll(std::move(acceptor), guests.bystanders, serve), asio::detached);
    };
    accept(web, httpServer);
    accept(mail, smtpServer);
    asio::co_spawn(loop, RemoveLeavings(*backend, turn, workers.at(Queue::Writes)),
                   [](const std::exception_ptr& error) {
                       if (error) std::rethrow_exception(error);  // of the database's file: the server ends
                   });
    if (options.whileUsed) asio::co_spawn(loop, EndWhenUnused(loop, folder), asio::detached);
    asio::signal_set signals(loop, SIGTERM, SIGINT);
    signals.async_wait([&](const boost::system::error_code&, int) { loop.stop(); });

    // None of the coroutines has run yet, but both ports already listen: whoever reads the line
    // and connects at once is queued by the system until the loop turns.
    const std::string line = engine::Write(settings);
    engine::files::Write(folder.path / "for-customers.json", engine::Write(settings.ForCustomers()), {.durable = true});
    folder.Announce(line);
    Print(line);
    TakeTurns(loop, backend->tree, turn);
    workers.clear();  // waits for what they are doing
}

void Seed(const ServerOptions& options) {
    DataFolder folder(options.data);
    if (const auto line = folder.Claim()) SeedThrough(*line, options.seed);
    else Backend(folder.path, "").seed.Seed(options.seed);
}

}  // namespace services
