/// Requests to web servers. They travel on a thread of their own, and their answers arrive on the main loop.
///
///     HttpReply pack = co_await http::Get(url, {.progress = [](float done) { ... }, .cancel = source.get_token()});
///     HttpReply reply = co_await http::Post(url, json, {{"Content-Type", "application/json"}});
///
/// A wait throws HttpError when there is no connection, the body was cut or the status is 400 or above, and Cancelled
/// when it was cancelled. Nothing is tried again, and there is no time limit unless the request sets one.
#pragma once
#include "engine/Engine.h"
#include "engine/net/Silence.h"
#include "engine/net/Trouble.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

namespace engine {

struct HttpHeader {
    std::string name, value;
};
using HttpHeaders = std::vector<HttpHeader>;  ///< sent in this order

/// The value of the first header of that name, in any letter case; empty where there is none.
std::string HeaderOf(const HttpHeaders& headers, std::string_view name);

/// One field of a multipart form. Names may repeat.
struct FormField {
    std::string name;
    std::string value;             ///< a text, or the bytes of a file
    std::string fileName = {};     ///< makes it a file field
    std::string contentType = {};  ///< of a file field

    /// Reads the file whole and names the field's file after it. Throws where it cannot be read.
    static FormField OfFile(std::string name, const std::filesystem::path& file, std::string contentType);
};

/// Signs a request for object storage (signature version 4).
struct HttpSigning {
    std::string region, accessKey, secret;
};

/// How a caller follows a request while it runs.
struct HttpWatch {
    /// Called once a frame, changed or not, with the share of the answer's body that has arrived: 0 to 1.
    std::function<void(float done)> progress = {};
    std::stop_token cancel = {};
};

/// Which refusals are the server's own word, and no page of what stands in between, as a company's proxy.
enum class Refusals {
    WithReason,  ///< JSON or XML: ours say why
    OfWebApi,    ///< a builder's own may call its JSON HTML, and ends a session by a 401 with one word or none
    All,         ///< the status decides
};

struct HttpRequest {
    std::string method = "GET";
    std::string url = {};  ///< http or https; blanks and Thai letters may stand in it as they are
    HttpHeaders headers = {};
    std::string body = {};                ///< sent as it is
    std::vector<FormField> form = {};     ///< in place of `body`: a multipart form
    std::filesystem::path bodyFile = {};  ///< in place of `body`: streamed from the disk
    std::optional<HttpSigning> signing = {};
    /// The token of the user in whose name it goes. Where the server takes it no more, `userRefused` (Services.h)
    /// tells.
    std::string user = {};
    /// Takes the body of a good answer piece by piece, in place of HttpReply::body. It runs on the network's thread,
    /// and never after the wait has ended. What it throws ends the request and arrives at the wait.
    std::function<void(std::string_view piece)> sink = {};
    double longestSilence = 0;         ///< seconds (Silence.h) after which it fails; 0 for no limit
    double longestPause = 0;           ///< the limit once the answer has begun, where that may be longer
    bool followsRedirections = false;  ///< with its method and body; a GET always does
    Refusals refusals = Refusals::WithReason;
};

struct HttpReply {
    int status = 0;
    Bytes body = {};
    HttpHeaders headers = {};

    std::string Text() const { return {body.begin(), body.end()}; }
};

/// `what()` says what went wrong, and after a line break what the server answered. It never holds the request.
struct HttpError : Failure {
    HttpError(const std::string& reason, int status = 0, std::string body = {});

    int status;  ///< 0 where the server was not reached, or the connection broke
    std::string body;
    HttpHeaders headers = {};
};

namespace http {

Task<HttpReply> Send(HttpRequest request, HttpWatch watch = {});
Task<HttpReply> Get(std::string url, HttpWatch watch = {});
Task<HttpReply> Post(std::string url, std::string body, HttpHeaders headers = {});
Task<HttpReply> PostForm(std::string url, std::vector<FormField> form, HttpHeaders headers = {});

/// Percent-encodes all but letters, digits and `-._~`, for one segment or one parameter of an address.
std::string Escape(std::string_view text);
/// Percent-encodes a whole path: `/` stays.
std::string EscapePath(std::string_view path);
/// By the ending of the file's name; "application/octet-stream" for an unknown one.
std::string ContentTypeOf(const std::filesystem::path& file);

}  // namespace http
}  // namespace engine
