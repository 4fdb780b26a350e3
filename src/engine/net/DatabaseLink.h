/// The database's requests and event streams as they travel: addresses, the token, and what an answer means.
#pragma once
#include "engine/net/Network.h"
#include "engine/net/Node.h"

namespace engine {

struct NodeChange {
    NodePath path;
    Node value;
};

class DatabaseLink {
public:
    enum class Outcome {
        Done,
        Refused,  ///< for good
        Changed,  ///< a write's condition did not hold: the answer is what stands there by now
        Lost,     ///< to be tried again: the connection broke, the server is in trouble or the token had expired
    };
    struct Reply {
        Outcome outcome;
        std::string reason;    ///< of a refusal or a loss
        int status = 0;        ///< 0 where no answer came
        Node value = {};       ///< the node as it is now, after a read or where a condition did not hold
        std::string tag = {};  ///< the node's, where the request had to do with one
        Trouble trouble = TroubleOf(status);
    };
    using Ended = std::function<void(const Reply& reply)>;
    /// A change at `path`, which counts from the watched node. The first one holds all that is there.
    using Changed = std::function<void(const NodePath& path, const Node& value)>;

    /// `fetchToken` is asked at first and whenever the server turns a token down.
    DatabaseLink(Network& network, std::string address, std::function<std::string()> fetchToken);

    // `user` is the token of the user who asks. Without one, that of `fetchToken` is shown.
    std::unique_ptr<Transfer> Read(const std::string& user, const NodePath& path, const NodeQuery& query, bool withTag,
                                   Ended ended);
    /// Several changes take effect together. A single one can have a condition: what stands there still has this tag.
    std::unique_ptr<Transfer> Write(const std::string& user, const std::vector<NodeChange>& changes,
                                    const std::string& tag, Ended ended);
    /// A stream never ends as Done.
    std::unique_ptr<Transfer> Watch(const std::string& user, const NodePath& path, const NodeQuery& query,
                                    Changed changed, Ended ended);

    Network& network;
    std::chrono::seconds clockError{};  ///< by which the server's clock is ahead of this device's, by its last answer

private:
    class Stream;
    HttpRequest RequestFor(const std::string& user, const NodePath& path, const NodeQuery& query) const;
    Network::Ended Judging(const std::string& user, Ended ended);
    Reply Judge(const TransferEnd& end, const std::string& user, const std::string& usedToken);
    Outcome OutcomeOf(const TransferEnd& end, const std::string& user, const std::string& usedToken);

    const std::string address;
    const std::function<std::string()> fetchToken;
    std::string token;
};

}  // namespace engine
