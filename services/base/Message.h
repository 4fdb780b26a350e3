/// Requests and responses as the services see them, without the connection that carried them.
#pragma once
#include "engine/net/Http.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace services {

/// What a client did wrong. Each service words it in its own form.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& reason, std::string code = {})
        : std::runtime_error(reason), status(status), code(std::move(code)) {}
    int status;
    std::string code;  ///< the storage's name for the error, or the field that the web API objects to
};

/// What a client hears of an error that the log explains.
Refusal Failure(const std::exception& error);

using Parameters = std::vector<std::pair<std::string, std::string>>;

/// "a=1&b=x%20y" in its decoded names and values: 50 at most. Throws Refusal.
Parameters ParametersOf(std::string_view text);
std::optional<std::string> Find(const Parameters& parameters, std::string_view name);
/// `format` as for strftime.
std::string UtcText(std::time_t time, const char* format);

struct Request {
    Request() = default;
    /// `target` as it stands in the request's first line. Throws Refusal.
    Request(std::string method, std::string_view target, engine::HttpHeaders headers = {});

    std::string Header(std::string_view name) const { return engine::HeaderOf(headers, name); }
    std::string Option(std::string_view name) const { return Find(query, name).value_or(""); }

    std::string method;
    std::string sentPath;  ///< still percent-encoded
    std::string path;
    Parameters query;
    engine::HttpHeaders headers;
    std::string body;
    std::filesystem::path bodyFile;  ///< holds the body instead, where the service asked for that
    bool isTrusted = false;          ///< made within this process, so it needs no signature
};

/// A stretch of a file. It stays readable when the file is replaced or removed meanwhile.
class FilePart {
public:
    explicit FilePart(const std::filesystem::path& file);  ///< all of it
    ~FilePart();
    FilePart(const FilePart&) = delete;
    std::string Read() const;

    const int descriptor;
    std::uint64_t offset = 0, length = 0;
};

/// Gets the text of each event of a stream.
using Tell = std::function<void(const std::string& event)>;

struct Response {
    int status = 200;
    std::string contentType = {};
    std::string body = {};
    engine::HttpHeaders headers = {};
    std::shared_ptr<FilePart> file = {};  ///< in place of the body
    /// In place of the body: begins an event stream, which lasts as long as the handle.
    std::function<std::shared_ptr<void>(Tell)> stream = {};
    /// Of work that was done aside: what is left for the database's thread before the answer leaves.
    std::function<void()> rest = {};

    static Response Json(std::string body, int status = 200) {
        return {status, "application/json; charset=utf-8", std::move(body)};
    }
};

/// How the body of an admitted request is to be taken in.
struct Intake {
    std::uint64_t longest = 0;        ///< bytes
    std::filesystem::path file = {};  ///< to stream it into; none keeps it in memory
    bool isTrusted = false;           ///< from the builder's own programs, which may take as much memory as they need
    std::string person = {};          ///< whose request it is; empty for a stranger's
    std::shared_ptr<void> hold = {};  ///< on what was set aside for it, until it has been answered
};

class Service {
public:
    virtual ~Service() = default;

    /// Sees a request before its body has come, so that a stranger cannot make the server take one. Throws Refusal.
    virtual Intake Admit(const Request& request) = 0;
    /// Throws Refusal, or std::invalid_argument for a 400.
    virtual Response Answer(const Request& request) = 0;
    virtual Response Word(const Refusal& refusal) const;  ///< {"error": "reason"}
};

/// Where a request waits for its turn. Each has threads of its own, so a picture never waits for a password.
enum class Queue {
    Tree,       ///< the database's tree belongs to the server's main thread
    Files,      ///< what reads files
    Writes,     ///< what waits until something is on the disk
    Passwords,  ///< a hash keeps a processor busy for a tenth of a second
    Paintings,  ///< a tile of the map keeps one busy for half of that
    Providers,  ///< sign-in providers may take seconds to answer
};

/// The services behind one address.
class Site {
public:
    virtual ~Site() = default;

    virtual Service& ServiceFor(const Request& request) = 0;  ///< also for one that could not be read
    virtual Queue QueueOf(const Request&) { return Queue::Files; }
    /// As the service's own, but throws nothing else than Refusal: it changes nothing yet, so it may fail by itself.
    Intake Admit(const Request& request);
    /// The service's answer, or its words for what the client did wrong.
    Response Answer(const Request& request);
};

}  // namespace services
