/// Tells who shows a token. Safe on any thread.
#pragma once
#include "services/api/Accounts.h"
#include "services/base/Secrets.h"

namespace services {

class Gate {
public:
    Gate(std::string key, Accounts& accounts) : key(std::move(key)), accounts(accounts) {}

    /// A token that is unknown, or has ended, is as good as none.
    Caller Of(const std::string& token) const {
        if (token.empty()) return {};
        return IsSameSecret(token, key) ? Caller{.isMaster = true} : accounts.HolderOf(token, std::time(nullptr));
    }

private:
    const std::string key;
    Accounts& accounts;
};

}  // namespace services
