#include "services/api/WebApi.h"

#include "engine/net/Mail.h"
#include "engine/net/Node.h"
#include "services/api/AccountPages.h"
#include "services/base/Secrets.h"

#include <map>

namespace services {

using engine::Node;
using Use = Accounts::Use;

namespace {

constexpr std::uint64_t longestEvent = 1 << 20;   ///< bytes; one may carry a render order
constexpr std::uint64_t longestKept = 8 << 10;    ///< bytes of an event without that
constexpr std::uint64_t longestOther = 64 << 10;  ///< bytes
constexpr std::time_t pauseBetweenLinks = 300;    ///< seconds, for a new password
constexpr std::string_view tokenType = "Bearer";

struct PasswordChange {
    std::string currentPassword, newPassword;
    FIELDS(currentPassword, newPassword)
};

struct Trend {
    std::string topic, header;
    std::vector<EventCount> events;
    FIELDS(topic, header, events)
};

std::time_t Now() { return std::time(nullptr); }

template <class T> T BodyOf(const Request& request) {
    try {
        return engine::Read<T>(request.body);
    } catch (const std::exception&) {
        // The reader's own words could quote a password.
        throw Refusal(400, "The body is not the expected JSON record.");
    }
}

Response Done(const char* message, const std::string& more = {}) {
    return Response::Json(R"({"error":false,"message":)" + Node::Of(message).Json() + more + '}');
}

bool HasGoodLength(const std::string& password) {
    const int units = engine::Utf16Length(password);
    return units >= 8 && units <= 16;
}

void CheckPassword(const std::string& password) {
    if (!HasGoodLength(password)) throw Refusal(422, "The password must be 8 to 16 characters in length.", "password");
}

std::string BearerOf(const Request& request) {
    const std::string header = request.Header("Authorization"), scheme = std::string(tokenType) + ' ';
    return header.starts_with(scheme) ? header.substr(scheme.size()) : "";
}

/// What users may say of themselves. Who they are and what they may do is the server's word.
void CopyProfile(const User& from, User& to) {
    for (const auto text :
         {&User::firstnameTH, &User::firstnameEN, &User::lastnameTH, &User::lastnameEN, &User::mobile, &User::birthday,
          &User::gender, &User::userProfileUrl, &User::houseProject, &User::houseNumber})
        to.*text = from.*text;
    to.isLive = from.isLive;
    to.houseYear = from.houseYear;
}

User NewUser(const User& given, const std::string& channel) {
    User user;
    CopyProfile(given, user);
    user.email = given.email;
    user.type = "user";
    user.created_by_channel = channel;
    return user;
}

std::string ProviderOf(const Request& request) { return request.path.substr(request.path.rfind('-') + 1); }

std::string& IdAt(const std::string& provider, User& user) {
    return provider == "facebook" ? user.facebook : provider == "gmail" ? user.gmail : user.apple;
}

std::string IdentityOf(const Request& request, User& user) {
    return ProviderOf(request) + ':' + IdAt(ProviderOf(request), user);
}

}  // namespace

const WebApi::Route* WebApi::RouteOf(const Request& request) {
    static const std::map<std::string, Route> routes = {
        {"POST /check-email", {&WebApi::CheckEmail}},
        {"POST /signup-email", {&WebApi::SignUp, Queue::Passwords}},
        {"POST /login-email", {&WebApi::SignIn, Queue::Passwords}},
        {"POST /signup-facebook", {&WebApi::SignUpByProvider, Queue::Providers}},
        {"POST /signup-gmail", {&WebApi::SignUpByProvider, Queue::Providers}},
        {"POST /signup-apple", {&WebApi::SignUpByProvider, Queue::Providers}},
        {"POST /login-facebook", {&WebApi::SignInByProvider, Queue::Providers}},
        {"POST /login-gmail", {&WebApi::SignInByProvider, Queue::Providers}},
        {"POST /login-apple", {&WebApi::SignInByProvider, Queue::Providers}},
        {"POST /pass-facebook", {&WebApi::PassByProvider, Queue::Providers}},
        {"POST /forgot-password", {&WebApi::ForgotPassword, Queue::Writes}},
        {"GET /userInfo", {&WebApi::UserInfo}},
        {"POST /editInfo", {&WebApi::EditInfo, Queue::Writes}},
        {"POST /changePassword", {&WebApi::ChangePassword, Queue::Passwords}},
        {"POST /deleteUser", {&WebApi::DeleteUser, Queue::Writes}},
        {"POST /events", {&WebApi::AddEvent, Queue::Writes}},
        {"GET /events/", {&WebApi::CountEvents}},
        {"GET /confirm-email", {&WebApi::ConfirmEmail, Queue::Writes}},
        {"GET /reset-password", {&WebApi::AskForPassword}},
        {"POST /reset-password", {&WebApi::ResetPassword, Queue::Passwords}},
    };
    const std::string path = request.path.starts_with(prefix) ? request.path.substr(prefix.size()) : "";
    const auto route = routes.find(request.method + ' ' + (path.starts_with("/events/") ? "/events/" : path));
    return route == routes.end() ? nullptr : &route->second;
}

Queue WebApi::QueueOf(const Request& request) {
    const Route* route = RouteOf(request);
    return route ? route->queue : Queue::Files;
}

Intake WebApi::Admit(const Request& request) {
    if (!request.path.ends_with("/events")) return {longestOther};
    return {.longest = longestEvent, .person = std::to_string(SignedIn(request).userId)};
}

Response WebApi::Answer(const Request& request) {
    const Route* route = RouteOf(request);
    if (!route) throw Refusal(404, "There is no such request.");
    if (route->queue == Queue::Providers) CheckProof(request);  // before the lock: it takes its time
    Response response;
    {
        std::unique_lock guard(lock, std::defer_lock);
        if (route->queue != Queue::Passwords) guard.lock();  // those take it by themselves
        response = (this->*route->answer)(request);
    }
    if (route->queue != Queue::Files) accounts.Settle();
    return response;
}

Response WebApi::Word(const Refusal& refusal) const {
    Node reply;
    reply.Set("error", Node::Of(true));
    reply.Set("message", Node::Of(refusal.what()));
    if (!refusal.code.empty()) reply.Set(engine::NodePath{"errors", refusal.code, "0"}, Node::Of(refusal.what()));
    return Response::Json(reply.Json(), refusal.status);
}

// ---- Signing up and in ----

static Refusal Taken() { return {422, "The email has already been taken.", "email"}; }

void WebApi::CheckFree(const std::string& email) {
    if (!engine::IsMailAddress(email)) throw Refusal(422, "The email must be a valid address.", "email");
    if (accounts.WithEmail(email)) throw Taken();
}

Response WebApi::CheckEmail(const Request& request) {
    CheckFree(BodyOf<User>(request).email);
    return Done("You can use this email.");
}

Response WebApi::SignUp(const Request& request) {
    const auto given = BodyOf<User>(request);
    CheckFree(given.email);
    CheckPassword(given.password);
    if (given.password_confirmation != given.password) throw Refusal(422, "The passwords do not match.", "password");
    User user = NewUser(given, "email");
    user.password = given.password;
    MailLink(user.email, "confirm", "/confirm-email", LanguageOf(request), [&](const std::string& token) {
        if (!accounts.Add(user, "", token)) throw Taken();  // meanwhile
    });
    return Done("The account was created.");
}

Response WebApi::SignIn(const Request& request) {
    const auto given = BodyOf<User>(request);
    const auto user = accounts.WithEmail(given.email);
    const std::string hash = user ? accounts.PasswordHash(user->userId) : "";
    const bool isRight = IsPasswordOf(hash, given.password);
    const std::lock_guard guard(lock);
    const bool isCurrent = isRight && accounts.PasswordHash(user->userId) == hash;
    if (!isCurrent) throw Refusal(401, "Invalid email or password.");
    return TokenFor(*user);
}

void WebApi::CheckProof(const Request& request) const {
    auto given = BodyOf<User>(request);
    const std::string provider = ProviderOf(request);
    if (!providers.Vouches(provider, IdAt(provider, given), request.Header("X-Provider-Proof")))
        throw Refusal(401, "The provider does not vouch for this account.", provider);
}

/// Never joins an account that has the address already: the proof is of the id, not of the address.
Response WebApi::SignUpByProvider(const Request& request) {
    auto given = BodyOf<User>(request);
    const std::string identity = IdentityOf(request, given), provider = ProviderOf(request);
    if (accounts.WithIdentity(identity)) throw Refusal(422, "This account has signed up already.", provider);
    CheckFree(given.email);
    User user = NewUser(given, provider);
    IdAt(provider, user) = IdAt(provider, given);
    if (!accounts.Add(user, identity)) throw Taken();
    return Done("The account was created.");
}

Response WebApi::SignInByProvider(const Request& request) {
    auto given = BodyOf<User>(request);
    const auto user = accounts.WithIdentity(IdentityOf(request, given));
    if (!user) throw Refusal(404, "This account has not signed up.", ProviderOf(request));
    return TokenFor(*user);
}

Response WebApi::PassByProvider(const Request& request) {
    const std::string pass = RandomHex(32);
    accounts.AddPass(pass, {.facebook = BodyOf<User>(request).facebook}, Now());
    return Done("", R"(,"token_data":{"access_token":")" + pass + "\"}");
}

Response WebApi::TokenFor(const User& user) {
    Node token;
    token.Set("access_token", Node::Of(accounts.IssueToken(user.userId, Use::SignIn, Now())));
    token.Set("token_type", Node::Of(tokenType));
    token.Set("expires_at", Node::Of(UtcText(Now() + Accounts::LifetimeOf(Use::SignIn), "%Y-%m-%d %H:%M:%S")));
    return Done("Signed in.", R"(,"token_data":)" + token.Json());
}

// ---- Of a user who has signed in ----

User WebApi::SignedIn(const Request& request) {
    auto user = accounts.WithToken(BearerOf(request), Use::SignIn, Now());
    if (!user) throw Refusal(401, "Unauthenticated.");
    return std::move(*user);
}

/// Each start of an application asks for this. Where the account was deleted, the device forgets what it has of it.
Response WebApi::UserInfo(const Request& request) {
    if (const auto id = accounts.DeletedWith(BearerOf(request), Now()))
        return Response::Json(
            fmt::format(R"({{"error":true,"message":"The account was deleted.","deleted_user_id":{}}})", *id), 410);
    const User user = SignedIn(request);
    accounts.RenewSignIn(BearerOf(request), Now());
    return Done("", R"(,"user_data":)" + engine::Write(user));
}

Response WebApi::EditInfo(const Request& request) {
    User user = SignedIn(request);
    BodyOf<User>(request);  // or it is refused
    // An application that does not know a field yet sends none, and leaves it as it is.
    Node profile = Node::Parse(engine::Write(user));
    const Node sent = Node::Parse(request.body);
    for (const auto& [name, value] : sent.All()) profile.Set(name, value);
    CopyProfile(engine::Read<User>(profile.Json()), user);
    accounts.Save(user);
    return Done("The profile was saved.");
}

Response WebApi::ChangePassword(const Request& request) {
    const int id = SignedIn(request).userId;
    const auto change = BodyOf<PasswordChange>(request);
    if (!accounts.HasPassword(id, change.currentPassword))
        throw Refusal(422, "The current password is wrong.", "password");
    CheckPassword(change.newPassword);
    const std::string hash = accounts.Hash(change.newPassword);
    const std::lock_guard guard(lock);
    accounts.SetPasswordHash(SignedIn(request).userId, hash, BearerOf(request));
    return Done("The password was changed.");
}

/// The token says who goes, whatever the body says. It lives on as a pass, for the device removes the user's data next.
Response WebApi::DeleteUser(const Request& request) {
    const User user = SignedIn(request);
    accounts.AddPass(BearerOf(request), {.id = std::to_string(user.userId), .facebook = user.facebook}, Now());
    accounts.Remove(user.userId);
    Response response = Done("The account was deleted.");
    response.rest = [this, id = user.userId] { leavings.RemoveOrders(id); };
    return response;
}

Response WebApi::AddEvent(const Request& request) {
    const int id = SignedIn(request).userId;
    Node event = Node::Parse(request.body);
    const std::string name = event.At("eventName").Text();
    if (name.empty()) throw Refusal(422, "The event has no name.", "name");
    event.Set("jsonRender", {});  // the order itself lies in the database
    const std::string json = event.Json();
    const std::string house = event.At("app_keys").At("house_key").Text();
    if (json.size() > longestKept || house.size() > Accounts::longestHouse)
        throw Refusal(413, "The event is too long.");
    accounts.AddEvent(id, name, house, json, Now());
    return Done("The event was recorded.");
}

Response WebApi::CountEvents(const Request& request) {
    SignedIn(request);
    const std::string name = request.path.substr(request.path.rfind('/') + 1);
    const auto counts =
        accounts.CountEvents(name, request.Option("startdate"), Find(request.query, "enddate").value_or("9999"));
    return Response::Json(engine::Write(Trend{name, "house_key", counts}));
}

// ---- Links by mail ----

/// The page that the link opens speaks as the mail does. `issue` makes its token good, once there is room for the mail.
void WebApi::MailLink(const std::string& email, const std::string& text, const std::string& page,
                      engine::Language language, const std::function<void(const std::string& token)>& issue) {
    const std::string token = RandomHex(32);
    const std::string link = fmt::format("{}{}{}?language={}&token={}", address, prefix, page, CodeOf(language), token);
    outbox.Add({{Outbox::text, LinkMail(email, text, link, language)}}, {}, [&] { issue(token); });
}

Response WebApi::ForgotPassword(const Request& request) {
    const auto user = accounts.WithEmail(BodyOf<User>(request).email);
    if (!user) throw Refusal(404, "The email address could not be found.", "email");
    // Anybody can ask, and for any address: its owner gets no flood, and the other mails do not wait behind it.
    const std::time_t passed = Now() - accounts.LastIssued(user->userId, Use::Reset);
    if (passed >= 0 && passed < pauseBetweenLinks)
        return Done("The last link is still good.",
                    fmt::format(R"(,"sent_before":{},"next_after":{})", passed, pauseBetweenLinks - passed));
    MailLink(user->email, "reset", "/reset-password", LanguageOf(request),
             [&](const std::string& token) { accounts.IssueToken(user->userId, Use::Reset, Now(), token); });
    return Done("A link is on its way.");
}

Response WebApi::ConfirmEmail(const Request& request) {
    auto user = accounts.WithToken(request.Option("token"), Use::Confirm, Now());
    if (!user) return Notice("unconfirmed", LanguageOf(request), 404);
    user->verify = true;
    accounts.Save(*user);
    return Notice("confirmed", LanguageOf(request));
}

Response WebApi::AskForPassword(const Request& request) {
    if (!accounts.WithToken(request.Option("token"), Use::Reset, Now()))
        return Notice("expired", LanguageOf(request), 404);
    return NewPasswordPage(LanguageOf(request));
}

Response WebApi::ResetPassword(const Request& request) {
    const std::string token = request.Option("token");
    const std::string password = Find(ParametersOf(request.body), "password").value_or("");
    // A double click sends the form twice, and the browser shows the second answer.
    const auto answerAgain = [&] {
        const auto served = accounts.WithToken(token, Use::Served, Now());
        return served && accounts.HasPassword(served->userId, password) ? Notice("changed", LanguageOf(request))
                                                                        : Notice("expired", LanguageOf(request), 404);
    };
    if (!accounts.WithToken(token, Use::Reset, Now())) return answerAgain();
    if (!HasGoodLength(password)) return NewPasswordPage(LanguageOf(request), 422);  // a browser may fill in any
    const std::string hash = accounts.Hash(password);
    std::unique_lock guard(lock);
    auto user = accounts.WithToken(token, Use::Reset, Now());  // a link serves once
    if (!user) {
        guard.unlock();
        return answerAgain();
    }
    accounts.SetPasswordHash(user->userId, hash, token);
    user->verify = true;  // this link came by mail too, and the one to confirm the address has just ended
    accounts.Save(*user);
    return Notice("changed", LanguageOf(request));
}

}  // namespace services
