#pragma once
#include "engine/desktop/Providers.h"
#include "engine/net/Services.h"

namespace engine {

/// OAuth 2 for a native program (RFC 8252): the user signs in in their browser, which brings a code back to a port on
/// loopback. The code is of use only with this attempt's secret (RFC 7636).
class BrowserSignIn : public SignInProvider {
public:
    static constexpr double longestWait = 900;  ///< seconds for the user, who may have to make an account there first

    /// `scopes` count where the settings name none.
    BrowserSignIn(std::string name, ProviderSettings ServiceSettings::* settings, std::string scopes)
        : name(std::move(name)), settings(settings), scopes(std::move(scopes)) {}

    bool IsAvailable() const override { return !(Services().*settings).client_id.empty(); }
    /// It ends an earlier one. The account's proof is the provider's access token.
    Task<ProviderAccount> SignIn() override;
    void Leave() override { attempt.request_stop(); }
    /// No token is kept here, and the browser's own session is the user's affair.
    void SignOut() override { Leave(); }

private:
    const std::string name;
    ProviderSettings ServiceSettings::* const settings;
    const std::string scopes;
    std::stop_source attempt;
};

/// Base 64 with `-` and `_`, and without padding.
std::string Base64Url(ByteView bytes);

}  // namespace engine
