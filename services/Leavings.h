/// What deleted accounts have left in the database and the storage. Their devices remove it, too, unless they are
/// switched off before.
///
/// All but orders waits for a minute, until the device has had its turn. What a station stores late is found for a day.
#pragma once
#include "services/api/Accounts.h"
#include "services/database/Tree.h"
#include "services/storage/ObjectStore.h"

namespace services {

class Leavings {
public:
    Leavings(Accounts& accounts, Tree& tree, ObjectStore& objects) : accounts(accounts), tree(tree), objects(objects) {}

    /// Comes with the deletion: a station looks for its order before it mails the pictures.
    void RemoveOrders(int id);
    /// So much that others need not wait for it. False where nothing is left.
    bool RemoveSome(const Accounts::Leaver& leaver, std::time_t now);
    /// Comes when no record is left. It waits for the disk, and is safe on any thread.
    void RemoveFiles(const Accounts::Leaver& leaver, std::time_t now);

private:
    bool RemoveFrom(const engine::NodePath& place, const std::function<bool(const engine::Node&)>& isMeant);

    Accounts& accounts;
    Tree& tree;
    ObjectStore& objects;
};

}  // namespace services
