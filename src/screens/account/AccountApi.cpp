#include "screens/account/AccountApi.h"

#include "core/hub/Busy.h"
#include "engine/device/Preferences.h"
#include "engine/net/Node.h"
#include "engine/net/Services.h"
#include "engine/tasks/Background.h"
#include "engine/ui/Phrase.h"

namespace preferences = engine::preferences;
using engine::HttpError, engine::Node;

namespace {

const engine::HttpHeader sendsJson{"Content-Type", "application/json"};
const engine::HttpHeader isProgram{"X-Requested-With", "XMLHttpRequest"};
const engine::HttpHeader takesJson{"Accept", "application/json"};

Task<std::string> TextOf(engine::HttpRequest request, engine::Refusals refusals = engine::Refusals::OfWebApi) {
    request.longestSilence = engine::silence::ofWebApi;
    request.refusals = refusals;
    co_return (co_await engine::http::Send(std::move(request))).Text();
}

engine::HttpHeader Authorization(const TokenJson& token) {
    return {"Authorization", token.token_type + ' ' + token.access_token};
}

TokenJson TokenAsStored() { return {preferences::GetString("access_token"), preferences::GetString("token_type")}; }

engine::HttpHeaders AuthorisedHeaders() { return {Authorization(TokenAsStored()), sendsJson, isProgram, takesJson}; }

/// In seconds.
struct LastLink {
    int sent_before = 0, next_after = 0;
    FIELDS(sent_before, next_after)
};

/// Of an answer. A builder's own web API may write the rest as it likes.
struct Account {
    TokenJson token_data;
    UserJson user_data;
    FIELDS(token_data, user_data)
};

struct DeletedAccount {
    int deleted_user_id = 0;
    FIELDS(deleted_user_id)
};

/// Only the stored token's user has anything to forget here.
Task<std::string> NoticeDeletion(Task<std::string> answer, std::string token) {
    try {
        co_return co_await std::move(answer);
    } catch (const HttpError& error) {
        const int user = AccountApi::DeletedUserIn(error);
        if (user && token == TokenAsStored().access_token) AccountApi::accountDeleted(user);
        throw;
    }
}

Node WithoutSecrets(const Node& node) {
    Node blanked = node;
    for (const auto& [name, child] : node.All()) {
        const std::string word = engine::Lower(name);
        const bool isSecret = word.ends_with("token") || engine::Contains(word, "password");
        if (isSecret) blanked.Set(name, Node::Of(""));
        else blanked.Set(name, name == "user_data" ? child.At("userId") : WithoutSecrets(child));
    }
    return blanked;
}

}  // namespace

Task<std::string> AccountApi::PostOpen(const std::string& path, const UserJson& user, const std::string& proof,
                                       engine::Refusals refusals) const {
    const engine::HttpHeader language{"Accept-Language",
                                      CodeOf(engine::CurrentLanguage())};  // of the mail that follows
    engine::HttpHeaders headers{sendsJson, isProgram, language};
    if (!proof.empty()) headers.push_back({"X-Provider-Proof", proof});
    return TextOf({.method = "POST", .url = base + path, .headers = headers, .body = user.ToString()}, refusals);
}

Task<std::string> AccountApi::GetUserInfo(const TokenJson& token) const {
    return NoticeDeletion(TextOf({.url = base + "/userInfo", .headers = {Authorization(token), takesJson}}),
                          token.access_token);
}

Task<std::string> AccountApi::PostAuthorised(const std::string& path, std::string body,
                                             engine::Refusals refusals) const {
    return TextOf({.method = "POST",
                   .url = base + path,
                   .headers = AuthorisedHeaders(),
                   .body = std::move(body),
                   .user = engine::UserToken()},
                  refusals);
}

Task<std::string> AccountApi::GetTrend(const std::string& event, const std::string& start,
                                       const std::string& end) const {
    std::string url = base + "/events/" + event;
    if (!start.empty() && !end.empty()) url += "?startdate=" + start + "&&enddate=" + end;
    return TextOf({.url = std::move(url), .headers = AuthorisedHeaders()});
}

std::optional<TokenJson> AccountApi::StoredToken() {
    TokenJson token = TokenAsStored();
    if (token.access_token.empty() || token.token_type.empty()) return {};
    return token;
}

void AccountApi::StoreToken(const TokenJson& token) {
    preferences::SetString("access_token", token.access_token);
    preferences::SetString("token_type", token.token_type);
    engine::SetUserToken(token.access_token);
}

void AccountApi::DeleteStoredToken() {
    preferences::Delete("access_token");
    preferences::Delete("token_type");
    engine::SetUserToken("");
}

Task<> AccountApi::ForgetOnDisk() {
    const Busy busy;
    preferences::Delete("access_token");
    co_await engine::AllOnDisk();
}

TokenJson AccountApi::TokenIn(const std::string& answer) {
    TokenJson token = engine::Read<Account>(answer).token_data;
    if (token.access_token.empty()) throw std::runtime_error("the answer to the sign-in holds no token");
    return token;
}

UserJson AccountApi::UserIn(const std::string& answer) {
    UserJson user = engine::Read<Account>(answer).user_data;
    if (user.userId == 0) throw std::runtime_error("the answer names no user");
    return user;
}

std::optional<engine::Phrase> AccountApi::LastLinkIn(const std::string& answer) {
    LastLink link;
    try {
        link = engine::Read<LastLink>(answer);
    } catch (const std::exception&) {
        return {};  // others may answer as they like
    }
    if (link.next_after <= 0) return {};
    const auto timeIn = [](int seconds) { return engine::Now().AddSeconds(seconds).Format("HH:mm"); };
    // The next minute: until then there is none.
    return engine::PhraseOf("account.mailed-before").With(timeIn(-link.sent_before), timeIn(link.next_after + 59));
}

std::string AccountApi::ForLog(std::string_view answer) {
    try {
        return WithoutSecrets(Node::Parse(answer)).Json();
    } catch (const std::invalid_argument&) {
        return fmt::format("({} bytes)", answer.size());
    }
}

void AccountApi::LogFailure(const std::exception& error, std::string_view heading) {
    const auto* http = dynamic_cast<const HttpError*>(&error);
    if (http && http->status) Log("{}HTTP {} {}", heading, http->status, ForLog(http->body));
    else Log("{}{}", heading, error.what());
}

bool AccountApi::IsRefusal(const std::exception& error) {
    const auto* http = dynamic_cast<const HttpError*>(&error);
    return http && http->status && !MayPass(http->trouble);
}

int AccountApi::DeletedUserIn(const std::exception& error) {
    constexpr int gone = 410;
    const auto* http = dynamic_cast<const HttpError*>(&error);
    if (!http || http->status != gone) return 0;
    try {
        return std::max(0, engine::Read<DeletedAccount>(http->body).deleted_user_id);
    } catch (const engine::JsonError&) {
        return 0;  // a web server's own page
    }
}

Task<std::string> AccountApi::SignInOrUp(AccountApi api, std::string channel, UserJson user, std::string proof) {
    std::exception_ptr busy;  // or it fails like that where it knows no such account, and only the sign-up tells
    try {
        co_return co_await api.PostOpen("/login-" + channel, user, proof);
    } catch (const std::exception& error) {
        if (channel == "apple" && user.email.empty()) {
            Log("Email is null");
            throw;
        }
        if (IsSilence(engine::TroubleOf(error))) throw;
        if (!IsRefusal(error)) busy = std::current_exception();
        LogFailure(error);
    }
    try {
        co_await api.PostOpen("/signup-" + channel, user, proof);
    } catch (const std::exception&) {
        if (busy) std::rethrow_exception(busy);
        throw;
    }
    co_return co_await api.PostOpen("/login-" + channel, user, proof);
}

Task<bool> AccountApi::IsRefused(Task<std::string> answer) {
    try {
        co_await std::move(answer);
        co_return false;
    } catch (const std::exception& error) {
        co_return IsRefusal(error);
    }
}
