/// Services that others run for the application: sign-in providers, push messages, callable functions.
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

/// Why a provider has not signed the user in. `what()` holds no code and no token.
struct SignInError : std::runtime_error {
    enum Reason {
        Left,      ///< by the user
        Refused,   ///< by the provider
        Silent,    ///< no answer in time, or no connection
        Untrusted  ///< the answer belongs to another attempt, or makes no sense
    };
    SignInError(Reason reason, const std::string& what) : std::runtime_error(what), reason(reason) {}
    Reason reason;
};

/// What a provider reports of its user. All but `id` may be empty.
struct ProviderAccount {
    std::string id;
    std::string email = {}, givenName = {}, familyName = {};
    std::string proof = {};  ///< lets the web API check the id: sent as the header "X-Provider-Proof", never logged
    std::vector<std::string> permissions = {};  ///< those that the user has granted

    /// Of a provider's answer about its user. Throws SignInError where that names nobody.
    static ProviderAccount Parse(std::string_view json);
};

enum class Provider { Facebook, Google, Apple, Anonymous };

/// Facebook and Google sign in through the user's browser, where the settings name them. An anonymous user is a random
/// id that the device keeps. A desktop has no Sign in with Apple.
class SignInProvider {
public:
    virtual ~SignInProvider() = default;

    virtual bool IsAvailable() const = 0;
    /// Shows the provider's own screen. The wait throws SignInError or NotAvailable.
    virtual Task<ProviderAccount> SignIn() = 0;
    /// The user gives up: the sign-in that is under way ends as Left.
    virtual void Leave() {}
    virtual void SignOut() = 0;

    static SignInProvider& Of(Provider provider);
    static void Use(Provider provider, std::unique_ptr<SignInProvider> instead);  ///< none brings the usual one back
};

/// What Sign in with Apple adds, on a device that has it. Its waits throw AppleSignInProvider::Error.
class AppleSignInProvider : public SignInProvider {
public:
    enum class CredentialState { Revoked, Authorized, NotFound, Transferred };
    struct Error : std::runtime_error {
        enum Code { Unknown = 1000, Canceled, InvalidResponse, NotHandled, Failed };
        Error(Code code, const std::string& what) : std::runtime_error(what), code(code) {}
        Code code;
    };
    struct Credential {
        ProviderAccount account;
        bool isAppleId = true;  ///< else a stored user name and password
    };

    Event<std::string> revoked;

    /// With what the device remembers, without a dialog.
    virtual Task<Credential> QuickSignIn() = 0;
    virtual Task<CredentialState> StateOf(std::string userId) = 0;
};

struct PushMessage {
    std::string sender;
    std::map<std::string, std::string> data;  ///< "title" and "body"
};

/// Messages to a user of this device. They wait in the database, below Push/TOKEN, until the application runs.
struct PushMessaging {
    Event<std::string> tokenReceived;  ///< the address; a later one replaces it
    Event<PushMessage> messageReceived;
    /// Whether the desktop shows a message, which it may word anew. Unset, it shows all.
    std::function<bool(PushMessage&)> isWanted;

    /// Tells the token, which is another where the device had another user before. From then on each message is shown
    /// as a notification, told and removed.
    Subscription Receive(const std::string& user);
};
inline PushMessaging pushMessaging;

/// So many random bytes in the letters of an address: for what nobody may guess.
std::string RandomToken(std::size_t bytes);

/// Calls a function of the hosted service and yields its result as text. The wait throws HttpError, or NotAvailable
/// where the settings name no such service.
Task<std::string> CallFunction(std::string name, std::map<std::string, std::string> data);

}  // namespace engine
