#include "services/server/CallServer.h"

#include "engine/net/Services.h"
#include "services/base/Secrets.h"
#include "services/server/HttpServer.h"

#include <thread>

namespace services {
namespace {

constexpr std::uint64_t longestCall = 4 << 20;  ///< bytes
constexpr std::size_t workerCount = 2;

class Calls : public Site, Service {
public:
    Calls(std::map<std::string, CallServer::Call> calls, const std::filesystem::path& keyFile)
        : calls(std::move(calls)), key(engine::SecretIn(keyFile)) {
        if (key.empty()) WritePrivately(keyFile, key = RandomHex(20));
    }
    Service& ServiceFor(const Request&) override { return *this; }

private:
    Intake Admit(const Request& request) override {
        if (!IsSameSecret(request.Header("Authorization"), "Bearer " + key)) throw Refusal(401, "the token is wrong");
        if (!calls.contains(request.path)) throw Refusal(404, "no such call");
        if (request.method != "POST") throw Refusal(405, "only POST");
        return {longestCall};
    }

    Response Answer(const Request& request) override {
        try {
            calls.at(request.path)({.method = request.method, .headers = request.headers, .body = request.body});
            return Response::Json("{}");
        } catch (const std::invalid_argument&) {
            throw;
        } catch (const std::exception& error) {
            engine::LogError("{} has failed: {}", request.path, error.what());
            throw Refusal(500, "the call has failed; the server's log says why");
        }
    }

    const std::map<std::string, CallServer::Call> calls;
    std::string key;
};

tcp::acceptor Listen(asio::io_context& loop, unsigned short port) {
    try {
        return {loop, {asio::ip::address_v4::loopback(), port}};
    } catch (const boost::system::system_error&) {
        return {loop, {asio::ip::address_v4::loopback(), 0}};
    }
}

}  // namespace

class CallServer::Running {
public:
    Running(std::map<std::string, Call> calls, const std::filesystem::path& keyFile, unsigned short wantedPort)
        : site(std::move(calls), keyFile) {
        workers.try_emplace(Queue::Files, workerCount);
        tcp::acceptor acceptor = Listen(loop, wantedPort);
        port = acceptor.local_endpoint().port();
        const auto serve = std::bind_front(&HttpServer::Serve, &server);
        asio::co_spawn(loop, AcceptAll(std::move(acceptor), guests.bystanders, serve), asio::detached);
        thread = std::thread([this] {
            while (!loop.stopped()) engine::Guarded([this] { loop.run(); });
        });
    }
    ~Running() {
        loop.stop();
        thread.join();
        workers.clear();
    }

    unsigned short port = 0;

private:
    Calls site;
    Guests guests;
    asio::io_context loop{1};
    asio::steady_timer turn{loop};
    std::map<Queue, asio::thread_pool> workers;
    const HttpServer server{site, guests, turn, workers};
    std::thread thread;
};

CallServer::CallServer(std::map<std::string, Call> calls, const std::filesystem::path& keyFile, unsigned short port)
    : running(std::make_unique<Running>(std::move(calls), keyFile, port)) {}

CallServer::~CallServer() = default;

std::string CallServer::Address() const { return fmt::format("http://127.0.0.1:{}", running->port); }

}  // namespace services
