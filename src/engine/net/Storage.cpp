/*
 * Sends requests to object storage, signed with temporary credentials from an identity service.
 * Put, Delete and ListBuckets describe a request and pass it to Account::Send; SendOnce then
 * renews the credentials if they are near their end, adds the headers and sends. Copies of a
 * Storage share one Account, so the credentials, the known clock error and the flag of a running
 * renewal are common to their requests.
 */
#include "engine/net/Storage.h"

#include "engine/net/Network.h"
#include "engine/net/Node.h"
#include "engine/net/Services.h"

#include <ctime>

namespace engine {

namespace {

constexpr double renewalLead = 5 * 60;  ///< seconds before their end at which credentials are renewed

// Gives UTC in the form 20240305T140700Z: 16 characters and the closing null, which fit into the
// 20. The count that strftime returns becomes the string's length.
std::string StampOf(std::time_t time) {
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[20];
    return {text, std::strftime(text, sizeof text, "%Y%m%dT%H%M%SZ", &parts)};
}

/// Keys come from records that others wrote; one that climbs would name another object, or another bucket.
std::string PathOfObject(const std::string& bucket, const std::string& key) {
    if (!files::IsSafeKey(bucket + '/' + key)) throw std::invalid_argument("no object key: " + key);
    return http::Escape(bucket) + '/' + http::EscapePath(key);
}

/// The text of the next element of that name; `xml` goes on behind it.
std::optional<std::string> TakeElement(std::string_view& xml, const std::string& name) {
    // With "<Name>a</Name>" open is 0, start 6 and close 7, which yields "a" and leaves `xml` at
    // "</Name>". A missing opening tag makes open npos, so the second search fails too and one
    // test covers both; `xml` then stays as it was. The '>' in the pattern keeps "Bucket" from
    // matching "<Buckets>".
    const auto open = xml.find('<' + name + '>'), close = xml.find("</" + name + '>', open);
    if (close == xml.npos) return {};
    const auto start = open + name.size() + 2;
    std::string text(xml.substr(start, close - start));
    xml.remove_prefix(close);
    return text;
}

}  // namespace

/// Holds the temporary credentials that the identity pool gave.
class Storage::Account {
public:
    explicit Account(StorageSettings settings) : settings(std::move(settings)) {}

    // Taken once, so a later change of user does not alter for whom the account acts.
    const std::string user = UserToken();

    // The coroutine holds the account by its own shared_ptr, so the Storage may go while a request
    // runs. SendOnce gets a copy of the request, because it adds headers and a second attempt must
    // begin without them.
    static Task<HttpReply> Send(std::shared_ptr<Account> self, HttpRequest request) {
        const std::time_t assumed = self->clockError;
        try {
            co_return co_await SendOnce(self, request);
        } catch (const HttpError& error) {
            // By a slow clock they still seemed good, and are renewed now.
            const bool hadExpired = Contains(error.body, "ExpiredToken");
            if (!hadExpired && error.trouble != Trouble::WrongClock) throw;
            if (const auto clockError = ClockErrorBy(error.headers)) self->clockError = clockError->count();
            // A second attempt needs a new clock error, found here or by another request
            // meanwhile: if 0 was assumed and the server proves to be 600 seconds ahead, it is
            // worth trying; if the value is the same, it would only fail again.
            if (!hadExpired && self->clockError == assumed) throw;
        }
        // Stands behind the handler because C++ allows no co_await inside one. An error of this
        // attempt goes to the caller.
        co_return co_await SendOnce(self, request);
    }

private:
    // Requests that find a renewal running wait frame by frame and then check the expiry it left.
    // If it failed, the expiry is unchanged, and the next of them renews by itself.
    static Task<HttpReply> SendOnce(std::shared_ptr<Account> self, HttpRequest request) {
        while (self->isRenewing) co_await NextFrame();
        // With an expiry of 1000, renewal begins at 701. The initial 0 makes the first request
        // fetch credentials.
        if (double(self->ServersTime()) > self->expiry - renewalLead) co_await self->Renew();
        if (self->clockError) request.headers.push_back({"X-Amz-Date", StampOf(self->ServersTime())});
        request.signing = self->signing;
        // Leaves the body out of the signature, so a file need not be read for a hash before it is
        // streamed.
        request.headers.push_back({"x-amz-content-sha256", "UNSIGNED-PAYLOAD"});
        request.headers.push_back({"x-amz-security-token", self->sessionToken});
        request.longestSilence = silence::ofStorage;
        if (self->IsUsersOwn()) request.user = self->user;
        try {
            co_return co_await http::Send(std::move(request));
        } catch (const HttpError& error) {
            const bool mayBeStale = error.trouble == Trouble::Refused || error.trouble == Trouble::SignedOut;
            if (mayBeStale) self->expiry = 0;  // the next request asks for new ones
            throw;
        }
    }

    std::time_t ServersTime() const { return std::time(nullptr) + clockError; }

    Task<> Renew() {
        isRenewing = true;
        // Clears the flag when an Ask throws as well; otherwise the waiting requests would never
        // go on.
        const Finally end{[this] { isRenewing = false; }};
        // The identity is fetched once and kept; later renewals ask only for credentials.
        if (identity.IsNone()) {
            const std::string pool =
                settings.identityPool.empty() ? SecretIn(Services().pool_file) : settings.identityPool;
            identity = (co_await Ask("GetId", "IdentityPoolId", Node::Of(pool))).At("IdentityId");
        }
        const Node given = (co_await Ask("GetCredentialsForIdentity", "IdentityId", identity)).At("Credentials");
        signing = {settings.region, given.At("AccessKeyId").Text(), given.At("SecretKey").Text()};
        sessionToken = given.At("SessionToken").Text();
        // Set last: if reading a field above throws, the old expiry stays and the next request
        // renews again.
        expiry = Read<double>(given.At("Expiration").Json());
    }

    /// No pool is named, so the user's token stands in for it.
    bool IsUsersOwn() const { return settings.identityPool.empty() && Services().pool_file.empty(); }

    Task<Node> Ask(std::string operation, std::string name, Node value) const {
        Node body;
        body.Set(name, std::move(value));
        if (IsUsersOwn()) body.Set(NodePath{"Logins", "zimbrel"}, Node::Of(user));
        const HttpReply reply =
            co_await http::Send({.method = "POST",
                                 .url = Replace(Services().identity, "{region}", settings.identityRegion),
                                 .headers = {{"Content-Type", "application/x-amz-json-1.1"},
                                             {"X-Amz-Target", "AWSCognitoIdentityService." + operation}},
                                 .body = body.Json(),
                                 .user = IsUsersOwn() ? user : "",
                                 .longestSilence = silence::ofStorage});
        co_return Node::Parse(reply.Text());
    }

    const StorageSettings settings;
    Node identity;
    HttpSigning signing;
    std::string sessionToken;
    double expiry = 0;           ///< seconds since 1970, by the server's clock
    std::time_t clockError = 0;  ///< seconds by which that is ahead of this device's, once it has complained
    bool isRenewing = false;
};

Storage::Storage(StorageSettings settings) : account(std::make_shared<Account>(std::move(settings))) {}

bool Storage::IsOfPresentUser() const { return account->user == UserToken(); }

Task<> Storage::Put(std::string bucket, std::string key, std::filesystem::path file) const {
    if (!files::Exists(file)) throw std::runtime_error("cannot open " + file.string());
    co_await Account::Send(account, {.method = "PUT",
                                     .url = Services().storage + '/' + PathOfObject(bucket, key),
                                     .headers = {{"Content-Type", http::ContentTypeOf(key)}},
                                     .bodyFile = files::OnDisk(file)});
}

Task<> Storage::Delete(std::string bucket, std::string key) const {
    co_await Account::Send(account, {.method = "DELETE", .url = Services().storage + '/' + PathOfObject(bucket, key)});
}

Task<std::vector<Bucket>> Storage::ListBuckets() const {
    // Must outlive the loop, since `xml` is only a view into it.
    const std::string text = (co_await Account::Send(account, {.url = Services().storage + '/'})).Text();
    std::vector<Bucket> buckets;
    for (std::string_view xml = text; const auto bucket = TakeElement(xml, "Bucket");) {
        // Each call searches the whole element from its start, so the order of the fields does not
        // matter. A missing one reads as empty.
        const auto field = [&](const char* name) {
            std::string_view fields = *bucket;
            return TakeElement(fields, name).value_or("");
        };
        buckets.push_back({field("Name"), field("CreationDate")});
    }
    co_return buckets;
}

}  // namespace engine
