#pragma once
#include "engine/net/Services.h"
#include "services/base/Message.h"

namespace services {

/// Asks a sign-in provider whose an access token is. So nothing that an application holds can make a proof.
class ProviderCheck {
public:
    ProviderCheck(engine::ProviderSettings google, engine::ProviderSettings facebook)
        : providers{{"gmail", std::move(google)}, {"facebook", std::move(facebook)}} {}

    /// Whether the token is that user's, and was issued to our client: one that the user gave to another application
    /// must not open their account here. It waits for the provider, and throws Refusal where that gives no answer.
    bool Vouches(const std::string& provider, const std::string& id, const std::string& token) const;

    std::map<std::string, engine::ProviderSettings> providers;  ///< by the web API's names for them
    /// The way to the providers, which tests replace. No answer has the status 0.
    std::function<engine::HttpReply(engine::HttpRequest)> send = SendAndWait;

private:
    static engine::HttpReply SendAndWait(engine::HttpRequest request);
    std::string Ask(const std::string& address, const std::string& token) const;
};

}  // namespace services
