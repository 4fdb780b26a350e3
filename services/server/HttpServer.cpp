#include "services/server/HttpServer.h"

#include <sys/sendfile.h>
#include <boost/asio/bind_executor.hpp>
#include <boost/asio/experimental/awaitable_operators.hpp>
#include <boost/asio/post.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/buffer_body.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/status.hpp>
#include <fstream>

namespace services {

namespace {

namespace http = boost::beast::http;
using namespace std::chrono_literals;
using namespace asio::experimental::awaitable_operators;

constexpr std::size_t readSize = 64 << 10;       ///< bytes
constexpr std::uint32_t longestHead = 64 << 10;  ///< bytes
constexpr std::size_t sendSize = 4 << 20;        ///< bytes of a file before others have their turn
constexpr auto longestSilence = 60s;             ///< of a client, within a request or an answer, or between two
constexpr auto longestQueue = 25s;               ///< for a password: applications give up after half a minute
constexpr auto keepAlivePause = 25s;             ///< on an event stream
constexpr auto firstPause = 1s;                  ///< caches hold what comes together with the head until more follows
constexpr auto longestGoodbye = 2s;              ///< for the rest of a refused request to pass
constexpr int othersShare = 4;                   ///< of the database's time, for each part that a customer takes
constexpr auto shortPause = 50ms;                ///< is not worth a wait

std::string HeadOf(const Response& response, bool isKept) {
    const auto reason = http::obsolete_reason(http::int_to_status(unsigned(response.status)));
    std::string head = fmt::format("HTTP/1.1 {} {}\r\n", response.status, std::string_view(reason));
    head += UtcText(std::time(nullptr), "Date: %a, %d %b %Y %H:%M:%S GMT\r\n");
    if (!response.contentType.empty()) head += "Content-Type: " + response.contentType + "\r\n";
    // To whatever stands between: an answer is for one request, and leaves as it comes.
    head += "Cache-Control: no-cache\r\nX-Accel-Buffering: no\r\n";
    for (const auto& [name, value] : response.headers) head += name + ": " + value + "\r\n";
    if (!response.stream && response.status != 204 && response.status != 304)
        head += fmt::format("Content-Length: {}\r\n", response.file ? response.file->length : response.body.size());
    return head + (isKept ? "\r\n" : "Connection: close\r\n\r\n");
}

/// Any web page in the user's browser can send requests to this port. The browser then says where the page is from,
/// and, where its maker has pointed a name of their own at this machine, gives that name as the host.
void CheckSender(const Request& request, const asio::ip::address& own, const std::string& address) {
    const std::string host = engine::Lower(request.Header("Host")), origin = engine::Lower(request.Header("Origin"));
    const std::string name = host.substr(0, host.rfind(':'));
    if (own.is_loopback() && !name.empty() && name != "localhost" && name != own.to_string())
        throw Refusal(403, "this server does not go by that name");
    // Its own pages come by https where a proxy stands in front, which may also have changed the host.
    if (!origin.empty() && origin != "http://" + host && origin != "https://" + host && origin != address)
        throw Refusal(403, "other sites' pages are not served");
}

class Connection {
public:
    Connection(const HttpServer& server, tcp::socket socket)
        : server(server), stream(std::move(socket)), held(server.guests.backlog, [this] { stream.close(); }) {
        buffer.reserve(readSize);  // else Beast reads 512 bytes at a time
    }

    /// Until either side ends it.
    awaitable<void> Serve() {
        while (co_await ServeOne()) {
        }
        buffer.shrink_to_fit();
        if (watching) co_await Watch();
    }

private:
    using Parser = http::request_parser<http::buffer_body>;

    /// Returns whether the connection stays for another request.
    awaitable<bool> ServeOne() {
        Parser parser;
        parser.header_limit(longestHead);
        parser.body_limit(std::numeric_limits<std::uint64_t>::max());
        Request request;
        Intake intake;
        const engine::Finally dropUpload{[&] {
            if (!request.bodyFile.empty()) std::filesystem::remove(request.bodyFile);
        }};
        std::optional<Refusal> refusal;
        try {
            co_await Receive(parser, request, intake);
        } catch (const Refusal& why) {
            refusal = why;
        }
        if (refusal) {
            Service& service = server.site.ServiceFor(request);
            const bool isKept = parser.is_done() && parser.keep_alive();
            co_await Send(service.Word(*refusal), request, isKept);
            if (!isKept) co_await LetTheRestPass();
            co_return isKept;
        }
        Response response = co_await Answer(request);
        const bool isKept = parser.keep_alive() && !response.stream;
        co_await Send(response, request, isKept);
        if (request.method != "HEAD") watching = std::move(response.stream);
        co_return isKept;
    }

    static void Check(const boost::system::error_code& error) {
        if (!error || error == http::error::need_buffer) return;
        const bool isHttp = error.category() == make_error_code(http::error::bad_target).category();
        if (!isHttp || error == http::error::end_of_stream || error == http::error::partial_message)
            throw boost::system::system_error(error);
        throw Refusal(error == http::error::header_limit ? 431 : 400, "no HTTP request: " + error.message());
    }

    /// Strangers who only wait make room for others.
    std::shared_ptr<void> StandBy() {
        return isStranger ? server.guests.bystanders.Add([this] { stream.close(); }) : nullptr;
    }

    awaitable<void> ReceiveHead(Parser& parser) {
        const auto stay = StandBy();
        stream.expires_after(longestSilence);
        Check(std::get<0>(co_await http::async_read_header(stream, buffer, parser, noThrow)));
    }

    awaitable<void> Receive(Parser& parser, Request& request, Intake& intake) {
        co_await ReceiveHead(parser);
        engine::HttpHeaders headers;
        for (const auto& field : parser.get()) headers.push_back({field.name_string(), field.value()});
        request = Request(parser.get().method_string(), parser.get().target(), std::move(headers));
        CheckSender(request, stream.socket().local_endpoint().address(), server.address);

        intake = server.site.Admit(request);
        isTrusted = intake.isTrusted;
        isStranger = !isTrusted && intake.person.empty();
        held.BelongTo(intake.person);
        share = isTrusted || isStranger ? nullptr : &server.guests.shares[intake.person];
        if (parser.content_length().value_or(0) > intake.longest) throw TooLong(intake);
        if (!parser.is_done() && request.Header("Expect") == "100-continue")
            co_await Write("HTTP/1.1 100 Continue\r\n\r\n");
        co_await ReceiveBody(parser, request, intake);
    }

    static Refusal TooLong(const Intake& intake) {
        return {413, fmt::format("this request's body may have {} bytes at most", intake.longest)};
    }

    static Refusal Busy() { return {503, "the server is busy; try again soon"}; }

    /// False where there is no memory for so much.
    bool Keep(std::size_t bytes) { return held.Set(isTrusted ? 0 : bytes); }

    awaitable<void> ReceiveBody(Parser& parser, Request& request, const Intake& intake) {
        std::optional<std::ofstream> file;
        if (!intake.file.empty()) file.emplace(request.bodyFile = intake.file, std::ios::binary);
        std::string piece(
            std::min<std::uint64_t>(parser.is_done() ? 0 : parser.content_length().value_or(readSize), readSize), '\0');
        for (std::uint64_t total = 0; !parser.is_done();) {
            auto& room = parser.get().body();
            room.data = piece.data();
            room.size = piece.size();
            stream.expires_after(longestSilence);
            Check(std::get<0>(co_await http::async_read_some(stream, buffer, parser, noThrow)));
            const std::size_t size = piece.size() - room.size;
            if ((total += size) > intake.longest) throw TooLong(intake);
            if (file) file->write(piece.data(), std::streamsize(size));
            else if (!Keep(request.body.append(piece.data(), size).size())) throw Busy();
        }
        if (file && !file->flush()) throw Refusal(507, "the server has no room for this", "InternalError");
    }

    awaitable<Response> Answer(Request& request) {
        const Queue queue = server.site.QueueOf(request);
        const auto workers = server.workers.find(queue);
        if (workers != server.workers.end()) {
            const auto asked = std::chrono::steady_clock::now();
            co_await asio::post(asio::bind_executor(workers->second, use_awaitable));  // now on one of its threads
            const bool isTooLate = queue == Queue::Passwords && std::chrono::steady_clock::now() > asked + longestQueue;
            Response response = isTooLate ? Word(request, {503, "Too many people are signing in. Try again soon."})
                                          : AnswerAside(request);
            co_await asio::post(use_awaitable);  // and back
            if (response.rest) {
                response.rest();
                co_await server.turn.async_wait(noThrow);
            }
            co_return Counted(request, std::move(response));
        }
        co_await AwaitShare();
        Response response;
        Charge([&] { response = Counted(request, server.site.Answer(request)); });
        co_await server.turn.async_wait(noThrow);
        co_return response;
    }

    /// Others who wait may be served first, and take it again. Who has given up meanwhile may have sent something
    /// newer, which this must not replace.
    awaitable<void> AwaitShare() {
        while (share && *share > Guests::Clock::now() + shortPause) {
            asio::steady_timer timer(server.turn.get_executor(), *share);
            co_await timer.async_wait(use_awaitable);
            char next = 0;
            if (recv(stream.socket().native_handle(), &next, 1, MSG_PEEK | MSG_DONTWAIT) == 0)
                throw boost::system::system_error(asio::error::eof);
        }
    }

    void Charge(const auto& work) const {
        const auto start = Guests::Clock::now();
        work();
        if (share) *share = std::max(*share, start) + othersShare * (Guests::Clock::now() - start);
    }

    /// Any answer may have to wait for its client.
    Response Counted(Request& request, Response response) {
        std::string().swap(request.body);
        if (Keep(response.body.size())) return response;
        // Nobody may believe that what is done was refused.
        if (request.method != "GET" && response.status < 300) stream.close();
        return Word(request, Busy());
    }

    Response Word(const Request& request, const Refusal& refusal) const {
        return server.site.ServiceFor(request).Word(refusal);
    }

    Response AnswerAside(const Request& request) const {
        try {
            return server.site.Answer(request);
        } catch (const std::exception& error) {
            return Word(request, Failure(error));
        }
    }

    awaitable<void> Write(std::string_view first, std::string_view second = {}) {
        while (!first.empty() || !second.empty()) {
            stream.expires_after(longestSilence);
            const std::array pieces{asio::buffer(first), asio::buffer(second)};
            const std::size_t sent = co_await stream.async_write_some(pieces, use_awaitable);
            const std::size_t ofFirst = std::min(sent, first.size());
            first.remove_prefix(ofFirst);
            second.remove_prefix(sent - ofFirst);
        }
    }

    awaitable<void> Send(const Response& response, const Request& request, bool isKept) {
        const bool hasBody = request.method != "HEAD";
        co_await Write(HeadOf(response, isKept), hasBody ? std::string_view(response.body) : "");
        if (hasBody && response.file) co_await SendFile(*response.file);
        Keep(0);
    }

    awaitable<void> SendFile(const FilePart& file) {
        tcp::socket& socket = stream.socket();
        socket.native_non_blocking(true);
        asio::steady_timer patience(socket.get_executor());
        for (off_t offset = off_t(file.offset), end = offset + off_t(file.length); offset < end;) {
            const auto sent = sendfile(socket.native_handle(), file.descriptor, &offset,
                                       std::min(std::size_t(end - offset), sendSize));
            if (offset == end) break;
            const bool isBroken = sent == 0 || (sent < 0 && errno != EAGAIN && errno != EINTR);
            patience.expires_after(longestSilence);
            if (isBroken ||
                (co_await (socket.async_wait(tcp::socket::wait_write, noThrow) || patience.async_wait(noThrow)))
                    .index())
                throw boost::system::system_error(asio::error::broken_pipe);
        }
    }

    awaitable<void> Watch() {
        std::string unread, leaving;
        asio::steady_timer news(stream.get_executor());  // ends its wait when there are some
        const auto take = [&](const std::string& event) {
            if (!stream.socket().is_open()) return;
            if (!Keep(leaving.size() + unread.size() + event.size())) return stream.close();
            if (unread.empty()) news.cancel();
            unread += event;
        };
        std::shared_ptr<void> watch;
        co_await AwaitShare();
        Charge([&] { watch = watching(take); });
        const auto stay = StandBy();
        char byte = 0;  // a watcher has nothing more to say: this read ends when it leaves
        co_await (SendEvents(unread, leaving, news) ||
                  stream.socket().async_read_some(asio::buffer(&byte, 1), noThrow));
    }

    awaitable<void> SendEvents(std::string& unread, std::string& leaving, asio::steady_timer& news) {
        for (std::chrono::seconds pause = firstPause;;) {
            // Only what was told before the turn's commit may leave after it.
            leaving = std::exchange(unread, {});
            co_await server.turn.async_wait(noThrow);
            co_await Write(leaving);
            std::string().swap(leaving);  // an idle watcher keeps no memory
            Keep(unread.size());
            if (!unread.empty()) continue;
            news.expires_after(std::exchange(pause, keepAlivePause));
            if (!std::get<0>(co_await news.async_wait(noThrow))) unread += "event: keep-alive\ndata: null\n\n";
        }
    }

    /// Closing on unread bytes would reset the connection, and the client would never see why it was refused.
    awaitable<void> LetTheRestPass() {
        stream.socket().shutdown(tcp::socket::shutdown_send);
        stream.expires_after(longestGoodbye);
        buffer.clear();
        for (;;) co_await stream.async_read_some(buffer.prepare(readSize), use_awaitable);
    }

    const HttpServer& server;
    boost::beast::tcp_stream stream;
    boost::beast::flat_buffer buffer;
    bool isTrusted = false, isStranger = true;   ///< as the last request was
    Guests::Clock::time_point* share = nullptr;  ///< none for who has none
    Backlog::Part held;
    std::function<std::shared_ptr<void>(Tell)> watching;  ///< begins the event stream that the last request asked for
};

}  // namespace

awaitable<void> HttpServer::Serve(tcp::socket socket) const {
    Connection connection(*this, std::move(socket));
    co_await connection.Serve();
}

}  // namespace services
