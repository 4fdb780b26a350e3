/*
 * Issues short-lived storage credentials and later works out the secret behind an access key
 * again, to check a signature. Answer hands out an identity and then credentials for it; SecretOf
 * serves both the issuing and the checking, so the two cannot drift apart. All derived values come
 * from one key and a purpose text, so changing such a text voids what was issued with it. Session
 * tokens with the customer prefix go through the gate instead and end when it no longer knows the
 * token.
 */
#include "services/storage/IdentityService.h"

#include "engine/net/Node.h"
#include "services/base/Secrets.h"

namespace services {

using engine::Node;

constexpr std::time_t lifetime = 3600;  ///< seconds
/// A passing access key is this and the second at which it expires.
constexpr std::string_view passingPrefix = "UNTIL";
/// A customer's session token is this and their own token.
constexpr std::string_view customerPrefix = "user:";

std::string IdentityService::Derive(const std::string& purpose) const { return Hex(Hmac(key, purpose)); }

Intake IdentityService::Admit(const Request& request) {
    if (request.method != "POST") throw Refusal(405, "only POST", "InvalidParameterException");
    return {16 << 10};
}

Response IdentityService::Answer(const Request& request) {
    const Node asked = Node::Parse(request.body);
    const bool isCustomer = !asked.At("Logins").IsNone();
    const std::string login = asked.At("Logins").At("zimbrel").Text(), user = gate.Of(login).id;
    // Logins that name nobody are refused here and do not fall back to the way by pool id.
    if (isCustomer && user.empty()) throw Refusal(400, "nobody is signed in", "NotAuthorizedException");
    const std::string operation = request.Header("X-Amz-Target");
    const std::string identity = "local:" + (isCustomer ? user : Derive("identity"));
    Node reply;
    reply.Set("IdentityId", Node::Of(identity));
    if (operation == "AWSCognitoIdentityService.GetId") {
        if (!isCustomer && !IsSameSecret(asked.At("IdentityPoolId").Text(), key))
            throw Refusal(400, "no such identity pool", "ResourceNotFoundException");
    } else if (operation == "AWSCognitoIdentityService.GetCredentialsForIdentity") {
        // The pool id is not asked for again: without a login, the identity is itself derived from
        // the key, and GetId gives it only to those who know that.
        if (!IsSameSecret(asked.At("IdentityId").Text(), identity))
            throw Refusal(400, "no such identity", "ResourceNotFoundException");
        const std::time_t expiry = std::time(nullptr) + lifetime;
        // Issued at 1700000000, the key reads "UNTIL1700003600": the expiry travels in the name,
        // so nothing has to be remembered.
        const std::string accessKey = std::string(passingPrefix) + std::to_string(expiry);
        const std::string session = isCustomer ? std::string(customerPrefix) + login : Derive("token of " + accessKey);
        Node credentials;
        credentials.Set("AccessKeyId", Node::Of(accessKey));
        // Passing the expiry as the present time gets through the check in SecretOf, which refuses
        // only what is earlier.
        credentials.Set("SecretKey", Node::Of(SecretOf(accessKey, session, expiry)));
        credentials.Set("SessionToken", Node::Of(session));
        credentials.Set("Expiration", Node::Of(expiry));
        reply.Set("Credentials", credentials);
    } else {
        throw Refusal(400, "no such operation", "UnknownOperationException");
    }
    return {200, "application/x-amz-json-1.1", reply.Json()};
}

Response IdentityService::Word(const Refusal& refusal) const {
    Node error;
    error.Set("__type", Node::Of(refusal.code.empty() ? "InvalidParameterException" : refusal.code));
    error.Set("message", Node::Of(refusal.what()));
    return {refusal.status, "application/x-amz-json-1.1", error.Json()};
}

std::string IdentityService::SecretOf(const std::string& accessKey, const std::string& sessionToken,
                                      std::time_t now) const {
    if (sessionToken.starts_with(customerPrefix)) {
        if (SignerOf(sessionToken).id.empty())
            throw Refusal(403, "nobody is signed in with this token", "InvalidToken");
        return Derive("customer's secret of " + sessionToken);
    }
    if (accessKey == lastingAccessKey) return key;
    if (!accessKey.starts_with(passingPrefix)) throw Refusal(403, "no such access key", "InvalidAccessKeyId");
    // Has to come before the number is read: a matching token shows that the access key was made
    // here. Otherwise "UNTILx" would reach `stoll` and throw something other than a Refusal.
    if (!IsSameSecret(sessionToken, Derive("token of " + accessKey)))
        throw Refusal(400, "the session token does not belong to the access key", "InvalidToken");
    // "UNTIL1700003600" still works at 1700003600 and is refused from 1700003601 on.
    if (std::stoll(accessKey.substr(passingPrefix.size())) < now)
        throw Refusal(400, "the token has expired", "ExpiredToken");
    return Derive("secret of " + accessKey);
}

Caller IdentityService::SignerOf(const std::string& sessionToken) const {
    if (!sessionToken.starts_with(customerPrefix)) return {.isMaster = true};
    return gate.Of(sessionToken.substr(customerPrefix.size()));
}

}  // namespace services
