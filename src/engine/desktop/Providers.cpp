/*
 * Signs users in, receives push messages and calls hosted functions. SignInProvider::Of hands out
 * an installed provider, or else the usual one for that place in the enumeration. The anonymous id
 * and the push token are both random tokens kept in the preferences, made when first asked for.
 * Push messages are children of a database node named by the token, so whoever knows the token
 * knows the inbox.
 */
#include "engine/desktop/Providers.h"

#include "engine/desktop/BrowserSignIn.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/device/Preferences.h"
#include "engine/net/Database.h"
#include "engine/net/Http.h"
#include "engine/net/Node.h"
#include "engine/net/Services.h"

#include <unistd.h>
#include <array>

namespace engine {

namespace {

/// The one that the device keeps under that key; made where there is none.
std::string KeptToken(const std::string& key) {
    // 24 bytes are 192 bits, which Base64 writes as 32 letters without padding.
    constexpr std::size_t bytes = 24;
    if (preferences::GetString(key).empty()) preferences::SetString(key, RandomToken(bytes));
    return preferences::GetString(key);
}

class MissingApple : public SignInProvider {
public:
    bool IsAvailable() const override { return false; }
    Task<ProviderAccount> SignIn() override {
        // The co_await makes this a coroutine, so the exception reaches whoever waits for the task
        // instead of leaving the call itself.
        co_await NextFrame();
        throw NotAvailable("Sign in with Apple");
    }
    void SignOut() override {}
};

class AnonymousProvider : public SignInProvider {
public:
    bool IsAvailable() const override { return true; }
    Task<ProviderAccount> SignIn() override {
        co_await NextFrame();
        co_return ProviderAccount{KeptToken(key)};
    }
    // Without the kept id the next SignIn makes another one, and so another user.
    void SignOut() override { preferences::Delete(key); }

private:
    static constexpr const char* key = "anonymous_id";
};

// An empty pointer stands for the usual provider, just as a missing entry does.
std::map<Provider, std::unique_ptr<SignInProvider>> installed;

}  // namespace

std::string RandomToken(std::size_t bytes) {
    Bytes random(bytes);
    // getentropy gives at most 256 bytes at a time, so a longer token ends in the exception.
    if (getentropy(random.data(), random.size()) != 0) throw std::runtime_error("the system gives no random numbers");
    return Base64Url(random);
}

ProviderAccount ProviderAccount::Parse(std::string_view json) {
    Node user;
    try {
        user = Node::Parse(json);
    } catch (const std::invalid_argument&) {
        throw SignInError(SignInError::Untrusted, "the provider's answer cannot be read");
    }
    // The second name counts only where the first is missing: {"id":"7","first_name":"Ann"} yields
    // id 7 and given name Ann. A "sub" that is there but empty does not fall back to "id", and is
    // refused below.
    const auto either = [&](const char* name, const char* other) {
        return user.At(user.At(name).IsNone() ? other : name).Text();
    };
    ProviderAccount account{either("sub", "id"), user.At("email").Text(), either("given_name", "first_name"),
                            either("family_name", "last_name")};
    if (account.id.empty()) throw SignInError(SignInError::Untrusted, "the provider's answer names no user");
    return account;
}

SignInProvider& SignInProvider::Of(Provider provider) {
    static BrowserSignIn facebook("Facebook sign-in", &ServiceSettings::facebook, "email public_profile");
    static BrowserSignIn google("Google sign-in", &ServiceSettings::google, "openid email profile");
    static MissingApple apple;
    static AnonymousProvider anonymous;
    // The order must be that of the enumeration Provider, whose value is the index here.
    const std::array<SignInProvider*, 4> usual{&facebook, &google, &apple, &anonymous};
    const auto& own = installed[provider];
    return own ? *own : *usual.at(std::size_t(provider));
}

void SignInProvider::Use(Provider provider, std::unique_ptr<SignInProvider> instead) {
    // Destroys the provider installed before, so references that Of gave to it must no longer be
    // used.
    installed[provider] = std::move(instead);
}

Subscription PushMessaging::Receive(const std::string& user) {
    // Has to come before KeptToken, which then finds no token and makes a new one. Otherwise the
    // next user of the device would go on reading the inbox of the one before.
    if (preferences::Has("push_user") && preferences::GetString("push_user") != user) preferences::Delete("push_token");
    preferences::SetString("push_user", user);
    const std::string token = KeptToken("push_token");
    const DatabaseReference inbox = DatabaseRoot().Child("Push").Child(token);
    const Listening listening = inbox.OnChildAdded([this, inbox](const Snapshot& entry) {
        PushMessage message{entry.Child("from").Text(),
                            {{"title", entry.Child("title").Text()}, {"body", entry.Child("body").Text()}}};
        // The removal is started and not waited for; the message has been copied out of the entry
        // already.
        Start(inbox.Child(entry.Key()).Remove());
        // isWanted gets the message itself and may reword it, so it runs first: both the
        // notification and messageReceived carry the new words.
        if (!isWanted || isWanted(message)) Desktop().Notify(message.data["title"], message.data["body"]);
        messageReceived(message);
    });
    tokenReceived(token);
    // The lambda does nothing when called; its capture holds the listening for as long as the
    // subscription keeps it.
    return Subscription([listening] {});
}

// Name and data are taken by value, since the coroutine may go on after the caller's own are gone.
// The values go as text inside "data", as in {"data":{"lang":"de"}}, and the answer is read from
// "result".
Task<std::string> CallFunction(std::string name, std::map<std::string, std::string> data) {
    if (Services().functions.empty()) throw NotAvailable("The function " + name);
    Node fields;
    for (const auto& [key, value] : data) fields.Set(key, Node::Of(value));
    const HttpReply reply = co_await http::Post(
        Services().functions + '/' + http::Escape(name), R"({"data":)" + fields.Json() + '}',
        {{"Content-Type", "application/json"}, {"Authorization", "Bearer " + Credential(Services().key_file)}});
    co_return Node::Parse(reply.Text()).At("result").Text();
}

}  // namespace engine
