#include "engine/net/Providers.h"

#include "engine/net/Http.h"
#include "engine/net/Node.h"
#include "engine/net/Services.h"

#include <array>

namespace engine {

namespace {

class MissingProvider : public SignInProvider {
public:
    explicit MissingProvider(const char* name) : name(name) {}
    bool IsAvailable() const override { return false; }
    Task<ProviderAccount> SignIn() override {
        co_await NextFrame();
        throw NotAvailable(name);
    }
    void SignOut() override {}

private:
    const char* name;
};

std::map<Provider, std::unique_ptr<SignInProvider>> installed;

}  // namespace

SignInProvider& SignInProvider::Of(Provider provider) {
    static std::array missing = {MissingProvider("Facebook sign-in"), MissingProvider("Google sign-in"),
                                 MissingProvider("Sign in with Apple"), MissingProvider("Anonymous sign-in")};
    const auto& own = installed[provider];
    return own ? *own : missing.at(std::size_t(provider));
}

void SignInProvider::Use(Provider provider, std::unique_ptr<SignInProvider> instead) {
    installed[provider] = std::move(instead);
}

Task<std::string> CallFunction(std::string name, std::map<std::string, std::string> data) {
    if (Services().functions.empty()) throw NotAvailable("The function " + name);
    Node fields;
    for (const auto& [key, value] : data) fields.Set(key, Node::Of(value));
    const HttpReply reply = co_await http::Post(
        Services().functions + '/' + http::Escape(name), R"({"data":)" + fields.Json() + '}',
        {{"Content-Type", "application/json"}, {"Authorization", "Bearer " + SecretIn(Services().key_file)}});
    co_return Node::Parse(reply.Text()).At("result").Text();
}

}  // namespace engine
