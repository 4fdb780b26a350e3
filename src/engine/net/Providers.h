/// Services that belong to a phone's platform: sign-in providers, push messages, callable functions. Where the platform
/// has none, the stand-in here says so; a port or a test puts its own in its place.
#pragma once
#include "engine/Engine.h"

#include <map>
#include <memory>
#include <stdexcept>
#include <string>

namespace engine {

struct NotAvailable : std::runtime_error {
    explicit NotAvailable(const std::string& what) : std::runtime_error(what + " is not available on this device") {}
};

/// What a provider reports of its user. All but `id` may be empty.
struct ProviderAccount {
    std::string id;
    std::string email = {}, givenName = {}, familyName = {};
    std::string proof = {};  ///< lets the web API check the id: sent as the header "X-Provider-Proof", never logged
};

enum class Provider { Facebook, Google, Apple, Anonymous };

class SignInProvider {
public:
    virtual ~SignInProvider() = default;

    virtual bool IsAvailable() const = 0;
    /// Shows the provider's own screen. The wait throws Cancelled when the user leaves it, or NotAvailable.
    virtual Task<ProviderAccount> SignIn() = 0;
    virtual void SignOut() = 0;

    static SignInProvider& Of(Provider provider);
    static void Use(Provider provider, std::unique_ptr<SignInProvider> instead);  ///< none brings the stand-in back
};

struct PushMessage {
    std::string sender;
    std::map<std::string, std::string> data;
};

/// Messages to this device. A desktop has no such service: no token arrives there, and so no message.
struct PushMessaging {
    Event<std::string> tokenReceived;  ///< the address of this device; a later one replaces it
    Event<PushMessage> messageReceived;
};
inline PushMessaging pushMessaging;

/// Calls a function of the hosted service and yields its result as text. The wait throws HttpError, or NotAvailable
/// where the settings name no such service. The local services only record the call, and their result says so.
Task<std::string> CallFunction(std::string name, std::map<std::string, std::string> data);

}  // namespace engine
