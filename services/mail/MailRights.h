/// Who may send mail: the holder of the service's own secret to anybody, a customer to the builder alone.
#pragma once
#include "services/api/Gate.h"
#include "services/mail/Outbox.h"

#include <algorithm>

namespace services {

class MailRights {
public:
    MailRights(std::string secret, const Gate& gate, engine::List<std::string> builders)
        : secret(std::move(secret)), gate(gate), builders(std::move(builders)) {}

    bool IsTrusted(const std::string& shown) const { return IsSameSecret(shown, secret); }
    /// In bytes; 0 for who may send none. `shown` is the secret, or a customer's token.
    std::size_t LongestMail(const std::string& shown) const {
        return IsTrusted(shown) ? 128 << 20 : gate.Of(shown).id.empty() ? 0 : 256 << 10;
    }
    /// Counts it, where a customer sends it.
    bool MaySend(const std::string& shown, Outbox& outbox) const {
        return IsTrusted(shown) || outbox.Allow(gate.Of(shown).id);
    }
    bool MayWriteTo(const std::string& shown, const std::string& address) const {
        return IsTrusted(shown) || std::ranges::count(builders, address);
    }
    const std::string& Builder() const { return builders.back(); }

private:
    const std::string secret;
    const Gate& gate;
    const engine::List<std::string> builders;  ///< the contact mailbox last
};

}  // namespace services
