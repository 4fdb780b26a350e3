#include "services/server/HttpServer.h"

#include <sys/sendfile.h>
#include <boost/asio/experimental/awaitable_operators.hpp>
#include <boost/asio/write.hpp>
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
constexpr std::size_t mostUnread = 64 << 20;     ///< bytes of events that wait for a slow watcher, before it is cut off
constexpr auto longestSilence = 60s;             ///< of a client, within a request or between two
constexpr auto keepAlivePause = 25s;             ///< on an event stream
constexpr auto longestGoodbye = 2s;              ///< for the rest of a refused request to pass

std::string HeadOf(const Response& response, bool isKept) {
    const auto reason = http::obsolete_reason(http::int_to_status(unsigned(response.status)));
    std::string head = fmt::format("HTTP/1.1 {} {}\r\n", response.status, std::string_view(reason));
    head += UtcText(std::time(nullptr), "Date: %a, %d %b %Y %H:%M:%S GMT\r\n");
    if (!response.contentType.empty()) head += "Content-Type: " + response.contentType + "\r\n";
    for (const auto& [name, value] : response.headers) head += name + ": " + value + "\r\n";
    if (!response.stream && response.status != 204)
        head += fmt::format("Content-Length: {}\r\n", response.file ? response.file->length : response.body.size());
    return head + (isKept ? "\r\n" : "Connection: close\r\n\r\n");
}

/// Any web page in the user's browser can send requests to this port. The browser then says where the page is from,
/// and, where its maker has pointed a name of their own at this machine, gives that name as the host.
void CheckSender(const Request& request, const asio::ip::address& own) {
    const std::string host = engine::Lower(request.Header("Host")), origin = engine::Lower(request.Header("Origin"));
    const std::string name = host.substr(0, host.rfind(':'));
    if (own.is_loopback() && !name.empty() && name != "localhost" && name != own.to_string())
        throw Refusal(403, "this server does not go by that name");
    if (!origin.empty() && origin != "http://" + host) throw Refusal(403, "other sites' pages are not served");
}

class Connection {
public:
    Connection(const HttpServer& server, tcp::socket socket) : server(server), stream(std::move(socket)) {
        buffer.reserve(readSize);  // else Beast reads 512 bytes at a time
    }

    /// Returns whether the connection stays for another request.
    awaitable<bool> ServeOne() {
        Parser parser;
        parser.header_limit(longestHead);
        parser.body_limit(std::numeric_limits<std::uint64_t>::max());
        Request request;
        const engine::Finally dropUpload{[&] {
            if (!request.bodyFile.empty()) std::filesystem::remove(request.bodyFile);
        }};
        std::optional<Refusal> refusal;
        try {
            co_await Receive(parser, request);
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
        const Response response = co_await Answer(request);
        const bool isKept = parser.keep_alive() && !response.stream;
        co_await Send(response, request, isKept);
        co_return isKept;
    }

private:
    using Parser = http::request_parser<http::buffer_body>;

    static void Check(const boost::system::error_code& error) {
        if (!error || error == http::error::need_buffer) return;
        const bool isHttp = error.category() == make_error_code(http::error::bad_target).category();
        if (!isHttp || error == http::error::end_of_stream || error == http::error::partial_message)
            throw boost::system::system_error(error);
        throw Refusal(error == http::error::header_limit ? 431 : 400, "no HTTP request: " + error.message());
    }

    awaitable<void> Receive(Parser& parser, Request& request) {
        stream.expires_after(longestSilence);
        Check(std::get<0>(co_await http::async_read_header(stream, buffer, parser, noThrow)));
        engine::HttpHeaders headers;
        for (const auto& field : parser.get()) headers.push_back({field.name_string(), field.value()});
        request = Request(parser.get().method_string(), parser.get().target(), std::move(headers));
        CheckSender(request, stream.socket().local_endpoint().address());

        const Intake intake = server.site.ServiceFor(request).Admit(request);
        if (parser.content_length().value_or(0) > intake.longest) throw TooLong(intake);
        if (!parser.is_done() && request.Header("Expect") == "100-continue")
            co_await Write("HTTP/1.1 100 Continue\r\n\r\n");
        co_await ReceiveBody(parser, request, intake);
    }

    static Refusal TooLong(const Intake& intake) {
        return {413, fmt::format("this request's body may have {} bytes at most", intake.longest)};
    }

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
            else request.body.append(piece.data(), size);
        }
        if (file && !file->flush()) throw Refusal(507, "the server has no room for this", "InternalError");
    }

    awaitable<Response> Answer(const Request& request) {
        Site& site = server.site;
        if (!site.UsesTree(site.ServiceFor(request)))
            co_return co_await asio::co_spawn(server.workers, AnswerAside(site, request), use_awaitable);
        Response response = site.Answer(request);
        co_await server.turn.async_wait(noThrow);
        co_return response;
    }

    static awaitable<Response> AnswerAside(Site& site, const Request& request) {
        try {
            co_return site.Answer(request);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "a request failed: %s\n", error.what());
            co_return site.ServiceFor(request).Word(
                Refusal(500, "the server failed; its log says why", "InternalError"));
        }
    }

    awaitable<void> Write(std::string_view first, std::string_view second = {}) {
        stream.expires_after(longestSilence);
        co_await asio::async_write(stream, std::array{asio::buffer(first), asio::buffer(second)}, use_awaitable);
    }

    awaitable<void> Send(const Response& response, const Request& request, bool isKept) {
        const bool hasBody = request.method != "HEAD";
        co_await Write(HeadOf(response, isKept), hasBody ? std::string_view(response.body) : "");
        if (hasBody && response.file) co_await SendFile(*response.file);
        if (hasBody && response.stream) co_await Watch(response);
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

    awaitable<void> Watch(const Response& response) {
        std::string unread;
        asio::steady_timer news(stream.get_executor());  // ends its wait when there are some
        const auto watching = response.stream([&](const std::string& event) {
            if (unread.size() > mostUnread) return stream.close();
            if (unread.empty()) news.cancel();
            unread += event;
        });
        char byte = 0;  // a watcher has nothing more to say: this read ends when it leaves
        co_await (SendEvents(unread, news) || stream.socket().async_read_some(asio::buffer(&byte, 1), noThrow));
    }

    awaitable<void> SendEvents(std::string& unread, asio::steady_timer& news) {
        for (;;) {
            // Only what was told before the turn's commit may leave after it.
            const std::string events = std::exchange(unread, {});
            co_await server.turn.async_wait(noThrow);
            if (std::get<0>(co_await asio::async_write(stream.socket(), asio::buffer(events), noThrow))) co_return;
            if (!unread.empty()) continue;
            news.expires_after(keepAlivePause);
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
};

}  // namespace

awaitable<void> HttpServer::Serve(tcp::socket socket) const {
    Connection connection(*this, std::move(socket));
    while (co_await connection.ServeOne()) {
    }
}

}  // namespace services
