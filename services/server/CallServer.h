/// Lets other programs of this machine call functions of this one: each is a POST of JSON to a path, on loopback.
///
///     const CallServer server({{"/toPDF", [](const engine::HttpRequest& call) { ... }}}, folder / "key", 5000);
#pragma once
#include "engine/net/Http.h"

#include <map>

namespace services {

class CallServer {
public:
    /// Runs on another thread, beside others. The answer leaves when it returns. std::invalid_argument is the
    /// caller's fault, and is told to it; any other error is logged.
    using Call = std::function<void(const engine::HttpRequest& request)>;

    /// Listens on that port, or on a free one where it is taken. Callers must bring the text of `keyFile` as their
    /// bearer token; it is made where it is missing.
    CallServer(std::map<std::string, Call> calls, const std::filesystem::path& keyFile, unsigned short port);
    ~CallServer();

    std::string Address() const;  ///< "http://127.0.0.1:5000"

private:
    class Running;
    std::unique_ptr<Running> running;
};

}  // namespace services
