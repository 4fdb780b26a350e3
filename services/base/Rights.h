/// Who may do what in the database and the storage. The table is in Rights.cpp; hosted-rules.json says the same.
#pragma once
#include "engine/net/Node.h"

namespace services {

/// Who sends a request, as far as its token proves. As it stands here it is somebody who has not signed in.
struct Caller {
    bool isMaster = false;      ///< holds the services' key, and may do everything
    std::string id = {};        ///< the web API's, in decimal
    std::string facebook = {};  ///< the id that this provider has vouched for
    bool isDeleted = false;     ///< the account is gone: what it has left may be read and removed, and no more

    /// What they take is counted under this name. Empty for a stranger.
    std::string Name() const { return id.empty() && !facebook.empty() ? "facebook " + facebook : id; }
};

// `root` is the whole database as it is before the request.
bool MayRead(const Caller& caller, engine::NodeNames path, const engine::NodeQuery& query, const engine::Node& root);
bool MayWrite(const Caller& caller, engine::NodeNames path, const engine::Node& value, const engine::Node& root);

/// All that a customer may write lies in entries, so many names below the root: what `user` and the lists hold.
constexpr std::size_t entryDepth = 3;
/// Bytes that an entry counts for beside its own: each one costs whoever reads the list, such as that of all orders.
constexpr std::size_t entryCost = 4096;
/// The name of whose an entry is. Empty for the builder's.
std::string OwnerOf(engine::NodeNames entry, const engine::Node& value);

/// To put or delete the object at "bucket/key".
bool MayChangeObject(const Caller& caller, const std::string& place, bool isRemoval);

}  // namespace services
