/// The identity pool, at "/identity": who knows its id gets credentials for the storage that last an hour. The id is
/// the services' key. Nothing is stored: each secret is derived from that key and from the name it belongs to.
///
/// A customer brings their token as a login instead. Their session token holds it, so the credentials end with it.
#pragma once
#include "services/api/Gate.h"
#include "services/base/Message.h"

namespace services {

class IdentityService : public Service {
public:
    static constexpr std::string_view lastingAccessKey = "zimbrel";  ///< its secret is the services' key

    IdentityService(std::string key, const Gate& gate) : key(std::move(key)), gate(gate) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;
    Response Word(const Refusal& refusal) const override;

    /// The secret that signs under this access key. Throws Refusal for an unknown one, or a wrong or expired token.
    std::string SecretOf(const std::string& accessKey, const std::string& sessionToken, std::time_t now) const;
    /// Who has signed a request with this session token. Ask only once the signature has been checked.
    Caller SignerOf(const std::string& sessionToken) const;

private:
    std::string Derive(const std::string& purpose) const;

    const std::string key;
    const Gate& gate;
};

}  // namespace services
