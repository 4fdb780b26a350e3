/*
 * Checks a request by rebuilding the text that its sender must have signed and comparing the
 * signatures. CheckSignature refuses a stale time first, then derives the key from the secret and
 * the credential's scope, and signs a digest of method, path, query, headers and body digest. The
 * body digest is only what the sender claims: PromisedDigest hands it on for comparison once the
 * body is there.
 */
#include "services/storage/Signature.h"

#include "services/base/Secrets.h"

#include <algorithm>

namespace services {

namespace {

constexpr std::string_view method = "AWS4-HMAC-SHA256";
constexpr std::time_t mostSkew = 15 * 60;  ///< seconds
constexpr std::size_t mostSigned = 50;     ///< headers

/// "Signature" of "... Credential=a, SignedHeaders=b, Signature=c".
std::string PartOf(const std::string& authorization, const std::string& name) {
    const auto place = authorization.find(name + '=');
    if (place == std::string::npos)
        throw Refusal(400, "the authorization lacks " + name, "AuthorizationHeaderMalformed");
    // Without a comma or space behind it the value runs to the end, as the count taken from npos
    // then exceeds what is left.
    const auto start = place + name.size() + 1;
    return authorization.substr(start, authorization.find_first_of(", ", start) - start);
}

std::string BodyDigest(const Request& request) {
    const std::string digest = request.Header("x-amz-content-sha256");
    if (digest.starts_with("STREAMING-")) throw Refusal(400, "bodies in signed chunks are not taken", "InvalidRequest");
    return digest.empty() ? Sha256Hex("") : digest;
}

// Sorts after escaping, as the order of the escaped names is what counts, and by value where names
// are equal. A parameter with an empty value keeps its '=', so "acl" becomes "acl=".
std::string CanonicalQuery(Parameters query) {
    for (auto& [name, value] : query) {
        name = engine::http::Escape(name);
        value = engine::http::Escape(value);
    }
    std::ranges::sort(query);
    std::string text;
    for (const auto& [name, value] : query) text += (text.empty() ? "" : "&") + name + '=' + value;
    return text;
}

/// The host and all that the storage heeds must be among them, each once and in the order of their names.
engine::List<std::string> HeadersToSign(const Request& request, const std::string& signedHeaders) {
    const engine::List<std::string> names = engine::Split(signedHeaders, ";");
    const auto isSigned = [&](const std::string& name) { return std::ranges::count(names, name) > 0; };
    const auto isSent = [&](const std::string& name) {
        return std::ranges::any_of(request.headers, [&](const auto& sent) { return engine::Lower(sent.name) == name; });
    };
    // Neighbours that are greater or equal are out of order or double, so "host;host" is refused
    // just as "x-amz-date;host" is. The limit also bounds the searches below.
    if (names.size() > mostSigned || std::ranges::adjacent_find(names, std::greater_equal()) != names.end())
        throw Refusal(400, "the signed headers are too many or out of order", "AuthorizationHeaderMalformed");
    if (!std::ranges::all_of(names, isSent))
        throw Refusal(403, "a signed header was not sent", "SignatureDoesNotMatch");
    for (const auto& [given, value] : request.headers)
        if (const std::string name = engine::Lower(given);
            (name == "host" || name.starts_with("x-amz-")) && !isSigned(name))
            throw Refusal(403, "a header that must be signed was not", "AccessDenied");
    return names;
}

std::string CanonicalRequest(const Request& request, const std::string& signedHeaders, const std::string& host) {
    std::string text = request.method + '\n' + request.sentPath + '\n' + CanonicalQuery(request.query) + '\n';
    for (const std::string& name : HeadersToSign(request, signedHeaders)) {
        // The host is passed in rather than read from the request, so that CheckSignature can try
        // two.
        std::string value = name == "host" ? host : request.Header(name);
        // Runs of spaces shrink to one, whatever their length.
        value.erase(std::unique(value.begin(), value.end(), [](char a, char b) { return a == ' ' && b == ' '; }),
                    value.end());
        text += name + ':' + value + '\n';
    }
    return text + '\n' + signedHeaders + '\n' + BodyDigest(request);
}

// Both directions count: 900 seconds off pass, 901 do not. A missing or unreadable stamp is
// refused alike.
void CheckTime(const std::string& stamp, std::time_t now) {
    std::tm parts{};
    if (!strptime(stamp.c_str(), "%Y%m%dT%H%M%SZ", &parts) || std::abs(timegm(&parts) - now) > mostSkew)
        throw Refusal(403, "the request's time is too far from the server's", "RequestTimeTooSkewed");
}

}  // namespace

void CheckSignature(const Request& request, const IdentityService& identity, std::time_t now,
                    const std::string& ownHost) {
    const std::string authorization = request.Header("Authorization"), stamp = request.Header("x-amz-date");
    if (!authorization.starts_with(method)) throw Refusal(403, "Access Denied", "AccessDenied");
    CheckTime(stamp, now);
    const std::string credential = PartOf(authorization, "Credential");
    const std::string accessKey = credential.substr(0, credential.find('/'));
    // For "a/b/c" the access key is "a" and the scope "b/c". Without a slash the access key is the
    // whole text, and the minimum keeps substr from starting past the end, which would throw.
    const std::string scope = credential.substr(std::min(accessKey.size() + 1, credential.size()));

    std::string key = "AWS4" + identity.SecretOf(accessKey, request.Header("x-amz-security-token"), now);
    // Each HMAC is the key for the next part, so the order of the parts matters.
    for (const std::string& part : engine::Split(scope, "/")) key = Hmac(key, part);
    const std::string signedHeaders = PartOf(authorization, "SignedHeaders");
    const auto isFor = [&](const std::string& host) {
        const std::string digest = Sha256Hex(CanonicalRequest(request, signedHeaders, host));
        const std::string text = std::string(method) + '\n' + stamp + '\n' + scope + '\n' + digest;
        return IsSameSecret(PartOf(authorization, "Signature"), Hex(Hmac(key, text)));
    };
    // A front server may have put another host in the place of ours.
    if (const std::string host = request.Header("Host"); !isFor(host) && !isFor(ownHost))
        throw Refusal(403, "the signature does not match a request to the host " + host, "SignatureDoesNotMatch");
}

// BodyDigest runs before the test, so a body in signed chunks is refused even on a trusted
// request.
std::optional<std::string> PromisedDigest(const Request& request) {
    const std::string digest = BodyDigest(request);
    if (request.isTrusted || digest == "UNSIGNED-PAYLOAD") return {};
    return digest;
}

}  // namespace services
