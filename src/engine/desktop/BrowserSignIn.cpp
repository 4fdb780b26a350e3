#include "engine/desktop/BrowserSignIn.h"

#include "engine/input/Desktop.h"
#include "engine/net/Http.h"
#include "engine/net/Node.h"
#include "engine/ui/Phrase.h"

#include <arpa/inet.h>
#include <glib.h>
#include <unistd.h>
#include <list>

namespace engine {

namespace {

using Fields = std::map<std::string, std::string>;

constexpr std::size_t secretBytes = 32;

std::string Encoded(const Fields& fields) {
    std::vector<std::string> pairs;
    for (const auto& [name, value] : fields) pairs.push_back(name + '=' + http::Escape(value));
    return Join(pairs, "&");
}

Fields Decoded(std::string_view query) {
    Fields fields;
    for (const std::string& pair : Split(query, "&")) {
        const auto equals = pair.find('=');
        if (equals == pair.npos) continue;
        g_autofree char* value = g_uri_unescape_string(Replace(pair.substr(equals + 1), "+", " ").c_str(), nullptr);
        fields.emplace(pair.substr(0, equals), value ? value : "");
    }
    return fields;
}

std::string ChallengeOf(const std::string& verifier) {
    g_autoptr(GChecksum) sum = g_checksum_new(G_CHECKSUM_SHA256);
    g_checksum_update(sum, reinterpret_cast<const guchar*>(verifier.data()), gssize(verifier.size()));
    Bytes digest(32);
    gsize length = digest.size();
    g_checksum_get_digest(sum, reinterpret_cast<guint8*>(digest.data()), &length);
    return Base64Url(digest);
}

/// The port that the browser comes back to. A browser also opens connections that it never uses.
class ReturnPort {
public:
    ReturnPort() {
        sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof place;
        auto* any = reinterpret_cast<sockaddr*>(&place);
        if (bind(listener.handle, any, size) || listen(listener.handle, mostVisitors) ||
            getsockname(listener.handle, any, &size))
            throw std::system_error(errno, std::generic_category(), "no port for the sign-in");
        address = fmt::format("http://127.0.0.1:{}/signed-in", ntohs(place.sin_port));
    }

    /// What the browser has brought, once it has.
    std::optional<Fields> Poll() {
        for (int handle; (handle = accept4(listener.handle, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;) {
            if (visitors.size() == mostVisitors) visitors.pop_front();
            visitors.emplace_back(handle);
        }
        for (auto visitor = visitors.begin(); visitor != visitors.end();) {
            if (!visitor->ReadHead()) {
                ++visitor;
                continue;
            }
            constexpr std::string_view start = "GET /signed-in?";
            const std::string head = std::move(visitor->head);
            const bool isReturn = head.starts_with(start);
            visitor->Send(isReturn ? Farewell() : "HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n");
            visitor = visitors.erase(visitor);
            if (isReturn) return Decoded(head.substr(start.size(), head.find(' ', start.size()) - start.size()));
        }
        return {};
    }

    std::string address;

private:
    static constexpr int mostVisitors = 16;
    static constexpr std::size_t longestHead = 32 << 10;

    struct Socket {
        explicit Socket(int handle) : handle(handle) {}
        Socket(const Socket&) = delete;
        ~Socket() { close(handle); }

        /// False while more is to come.
        bool ReadHead() {
            for (char piece[4096]; !Contains(head, "\r\n\r\n") && head.size() < longestHead;) {
                const auto size = recv(handle, piece, sizeof piece, 0);
                if (size <= 0) return size == 0 || errno != EAGAIN;
                head.append(piece, std::size_t(size));
            }
            return true;
        }
        void Send(const std::string& text) const { send(handle, text.data(), text.size(), MSG_NOSIGNAL); }

        const int handle;
        std::string head;
    };

    /// It promises nothing: only the application learns whether the sign-in succeeds.
    static std::string Farewell() {
        return "HTTP/1.1 200 OK\r\nContent-Type: text/html; charset=utf-8\r\nCache-Control: no-store\r\n"
               "Connection: close\r\n\r\n<!doctype html><title>Zimbrel</title>"
               "<p style='font:20px sans-serif;color:#003768;text-align:center;margin-top:30vh'>" +
               Say("desktop.close-page");
    }

    Socket listener{socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)};
    std::list<Socket> visitors;
};

/// Sends the user to the provider, and yields the fields of the token request.
Task<Fields> AskUser(ProviderSettings provider, std::stop_token cancel) {
    ReturnPort port;
    const std::string state = RandomToken(secretBytes), verifier = RandomToken(secretBytes);
    const std::string query = Encoded({{"response_type", "code"},
                                       {"client_id", provider.client_id},
                                       {"redirect_uri", port.address},
                                       {"scope", provider.scopes},
                                       {"prompt", "select_account"},  // else it takes whoever used the browser last
                                       {"state", state},
                                       {"code_challenge", ChallengeOf(verifier)},
                                       {"code_challenge_method", "S256"}});
    if (!OpenAddress(provider.authorize + (Contains(provider.authorize, "?") ? '&' : '?') + query))
        throw NotAvailable("A browser");

    std::optional<Fields> brought;
    const double end = RealTime() + BrowserSignIn::longestWait;
    co_await Until([&] { return (brought = port.Poll()) || RealTime() > end; }, cancel);
    if (!brought) throw SignInError(SignInError::Silent, "the browser has not come back");
    Fields& answer = *brought;
    if (answer["state"] != state) throw SignInError(SignInError::Untrusted, "the answer is not of this sign-in");
    if (answer.contains("error") || answer["code"].empty())
        throw SignInError(SignInError::Refused, "the provider has given no code");
    co_return Fields{{"grant_type", "authorization_code"},
                     {"code", answer["code"]},
                     {"client_id", provider.client_id},
                     {"redirect_uri", port.address},
                     {"code_verifier", verifier}};
}

/// What the provider answers may quote a code, so none of it goes into an error.
Task<std::string> AskProvider(HttpRequest request, std::stop_token cancel) {
    request.headers.push_back({"Accept", "application/json"});
    request.longestSilence = silence::ofWebApi;
    request.refusals = Refusals::All;
    try {
        co_return (co_await http::Send(std::move(request), {.cancel = cancel})).Text();
    } catch (const HttpError& error) {
        if (MayPass(error.trouble)) throw SignInError(SignInError::Silent, "the provider cannot be reached");
        throw SignInError(SignInError::Refused, fmt::format("the provider has answered with {}", error.status));
    }
}

Task<ProviderAccount> AccountAt(ProviderSettings provider, std::stop_token cancel) {
    Fields trade = co_await AskUser(provider, cancel);
    if (const std::string secret = SecretIn(provider.secret_file); !secret.empty()) trade["client_secret"] = secret;
    const std::string answer = co_await AskProvider({.method = "POST",
                                                     .url = provider.token,
                                                     .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                                     .body = Encoded(trade)},
                                                    cancel);
    Node grant;
    try {
        grant = Node::Parse(answer);
    } catch (const std::invalid_argument&) {
        throw SignInError(SignInError::Untrusted, "the provider's answer cannot be read");
    }
    const std::string token = grant.At("access_token").Text();
    if (token.empty() || !std::ranges::all_of(token, [](char letter) { return g_ascii_isgraph(letter); }))
        throw SignInError(SignInError::Untrusted, "the provider has given no token");

    ProviderAccount account = ProviderAccount::Parse(
        co_await AskProvider({.url = provider.user, .headers = {{"Authorization", "Bearer " + token}}}, cancel));
    account.proof = token;
    // A provider names the scopes only where they are not those that were asked for.
    account.permissions = Split(grant.At("scope").IsNone() ? provider.scopes : grant.At("scope").Text(), " ");
    co_return account;
}

}  // namespace

std::string Base64Url(ByteView bytes) {
    g_autofree char* text = g_base64_encode(reinterpret_cast<const guchar*>(bytes.data()), bytes.size());
    return Replace(Replace(Replace(text, "+", "-"), "/", "_"), "=", "");
}

Task<ProviderAccount> BrowserSignIn::SignIn() {
    if (!IsAvailable()) throw NotAvailable(name);
    Leave();
    attempt = {};
    const std::stop_token cancel = attempt.get_token();
    ProviderSettings provider = Services().*settings;
    if (provider.scopes.empty()) provider.scopes = scopes;
    try {
        co_return co_await AccountAt(std::move(provider), cancel);
    } catch (const Cancelled&) {
        if (!cancel.stop_requested()) throw;  // the program ends
        throw SignInError(SignInError::Left, "the user has given up");
    }
}

}  // namespace engine
