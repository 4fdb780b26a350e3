/*
 * Plays a sign-in provider and the browser by hooking into the program's requests and its opening
 * of addresses. Opening the authorize page stores its query in `asked`; ComeBack then calls the
 * waiting application with a fresh code. The application's token request is checked against both,
 * and the token it gets leads to the user and client that were set when it was issued.
 */
#include "tests/support/TestProvider.h"

#include "engine/desktop/BrowserSignIn.h"
#include "engine/input/Desktop.h"
#include "services/Backend.h"
#include "services/base/Secrets.h"
#include "tests/support/Socket.h"

namespace test {

using engine::HttpReply, engine::HttpRequest;

static const std::string site = "https://provider.example";

static std::map<std::string, std::string> FieldsOf(std::string_view query) {
    const services::Parameters fields = services::ParametersOf(query);
    return {fields.begin(), fields.end()};
}

// The S256 challenge is the Base64Url form of the raw digest, so the hex digits are first turned
// back into bytes, two at a time: "ff" becomes 255.
static std::string ChallengeOf(const std::string& verifier) {
    const std::string hex = services::Sha256Hex(verifier);
    engine::Bytes digest;
    for (std::size_t i = 0; i < hex.size(); i += 2) digest.push_back(std::stoi(hex.substr(i, 2), nullptr, 16));
    return engine::Base64Url(digest);
}

static HttpReply Reply(int status, std::string_view body) { return MemoryServices::Reply(status, body).reply; }

TestProvider::TestProvider(MemoryServices& services) {
    const engine::ProviderSettings provider{site + "/authorize", site + "/token", site + "/user", site + "/audience",
                                            "zimbrel-client"};
    engine::ServiceSettings settings = engine::Services();
    settings.google = settings.facebook = provider;
    const_cast<engine::ServiceSettings&>(engine::Services()) = settings;  // connecting anew would end all listening

    services::ProviderCheck& check = services.Backend().providers;
    check.providers = {{"gmail", provider}, {"facebook", provider}};
    // The backend's check may ask this provider only: value() throws for a foreign address. The
    // interceptor below returns none for one instead.
    check.send = [this](const HttpRequest& request) { return Answer(request).value(); };
    services.intercept = [this](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (const auto reply = Answer(request)) return engine::TransferEnd{*reply};
        return {};
    };
    engine::addressOpener = [this](const std::string& address) {
        asked = FieldsOf(address.substr(address.find('?') + 1));
        return address.starts_with(site + "/authorize?");
    };
}

// The opener is global and holds `this`, so it must not outlive the object.
TestProvider::~TestProvider() { engine::addressOpener = nullptr; }

void TestProvider::ComeBack(const std::string& query) {
    code = "code/" + engine::RandomToken(8);
    // Throws if no sign-in page has been opened yet.
    const std::string address = asked.at("redirect_uri");
    const std::string filled =
        engine::Replace(engine::Replace(query, "CODE", engine::http::Escape(code)), "STATE", asked.at("state"));
    Socket(address).Send("GET " + address.substr(address.rfind('/')) + '?' + filled + " HTTP/1.1\r\n\r\n");
}

std::string TestProvider::IssueToken() {
    const std::string token = "token-" + engine::RandomToken(8);
    tokens[token] = {user, tokensAreFor};
    return token;
}

std::optional<HttpReply> TestProvider::Answer(const HttpRequest& request) {
    if (!request.url.starts_with(site)) return {};
    if (request.url.ends_with("/token")) {
        auto given = FieldsOf(request.body);
        const std::string challenge = ChallengeOf(given["code_verifier"]);
        // The exchange spends the code as soon as it is compared, even if a later condition fails.
        // The test for an empty code comes first, since a request without a code would otherwise
        // match one already spent.
        const bool isGood = !code.empty() && given["code"] == std::exchange(code, "") &&
                            given["redirect_uri"] == asked["redirect_uri"] && challenge == asked["code_challenge"] &&
                            asked["code_challenge_method"] == "S256";
        if (!isGood) return Reply(400, R"({"error":"invalid_grant"})");
        return Reply(200, R"({"access_token":")" + IssueToken() + "\"}");
    }
    const auto token = tokens.find(engine::Replace(engine::HeaderOf(request.headers, "Authorization"), "Bearer ", ""));
    if (token == tokens.end()) return Reply(401, "{}");
    const auto& [owner, client] = token->second;
    // `owner` is already JSON and goes out as it is; any other address of the site gets the client
    // as the audience.
    return Reply(200, request.url.ends_with("/user") ? owner : R"({"aud":")" + client + "\"}");
}

}  // namespace test
