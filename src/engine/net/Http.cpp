/*
 * Sends a request through the current Network and turns its end into a reply or a thrown
 * HttpError. Get, Post and PostForm fill in an HttpRequest and leave the rest to Send. Send looks
 * at the end in a fixed order: what the sink threw, then a failure of the transfer, then the
 * status. The kind of trouble comes from words in the body before the status, and Send refines it
 * for a 403 with what it remembers of the request. Escaping and content types stand apart from
 * that path.
 */
#include "engine/net/Http.h"

#include "engine/net/Network.h"
#include "engine/net/Services.h"

#include <strings.h>
#include <algorithm>
#include <map>

namespace engine {

std::string HeaderOf(const HttpHeaders& headers, std::string_view name) {
    // The sizes are compared first: a view need not end with a zero, and without this check
    // "Accept" would match "Accept-Ranges".
    for (const HttpHeader& header : headers)
        if (header.name.size() == name.size() && !strncasecmp(header.name.data(), name.data(), name.size()))
            return header.value;
    return {};
}

FormField FormField::OfFile(std::string name, const std::filesystem::path& file, std::string contentType) {
    return {std::move(name), files::ReadText(file), file.filename(), std::move(contentType)};
}

/// Storage and identity pool have one status for many reasons, and name the reason in the body.
static Trouble TroubleOf(int status, std::string_view body) {
    // The clock is looked for before the token, so a body that holds both reasons counts as a
    // wrong clock. The status decides only where no known word is found.
    if (Contains(body, "RequestTimeTooSkewed")) return Trouble::WrongClock;
    const bool isTokenEnded = Contains(body, "NotAuthorizedException") || Contains(body, "ExpiredToken");
    return isTokenEnded ? Trouble::SignedOut : TroubleOf(status);
}

// The base is built before the members, so it still reads the whole `body`. The move into the
// member comes last.
HttpError::HttpError(const std::string& reason, int status, std::string body)
    : Failure(TroubleOf(status, body), body.empty() ? reason : reason + '\n' + body),
      status(status),
      body(std::move(body)) {}

namespace http {

/// 403 says different things: storage has it for a missing object that anybody might read, for a user whose session
/// has ended, and for a signed request that something on the way has changed.
static Trouble TroubleOf403(const std::string& user, bool isOpen, std::string_view body) {
    if (isOpen) return Trouble::Missing;
    // Without a user there is no session that could have ended, so the refusal stands.
    return user.empty() || Contains(body, "SignatureDoesNotMatch") ? Trouble::Refused : Trouble::SignedOut;
}

Task<HttpReply> Send(HttpRequest request, HttpWatch watch) {
    constexpr int firstRedirection = 300, notModified = 304;
    // Both values are taken here because `begin` moves the request away, and they are needed after
    // the wait.
    const std::string user = request.user;
    const bool isOpen =
        request.method == "GET" && !request.signing && HeaderOf(request.headers, "Authorization").empty();
    // It can run only once, as it gives the request away. The references stay good since this
    // coroutine's frame outlasts the wait.
    const auto begin = [&](Network::Ended ended) {
        return Network::Current().Begin(std::move(request), std::move(ended));
    };
    TransferEnd end = co_await AwaitTransfer(begin, std::move(watch));
    if (end.error) std::rethrow_exception(end.error);
    if (!end.failure.empty()) {
        HttpError error(end.failure);
        // Without an answer the status is 0, so a cause that the network itself knows replaces
        // what was derived from that.
        if (end.trouble) error.trouble = *end.trouble;
        throw error;
    }
    const int status = end.reply.status;
    // A 304 has no new body but is a good answer to a conditional request. So 204 and 304 return,
    // while 302 and 404 throw.
    if (status < firstRedirection || status == notModified) co_return std::move(end.reply);
    HttpError error("HTTP " + std::to_string(status), status, end.reply.Text());
    error.headers = std::move(end.reply.headers);
    // Only a 403 that still counts as a plain refusal is judged again. A reason already found in
    // the body, such as an expired token, stays.
    if (status == 403 && error.trouble == Trouble::Refused) error.trouble = TroubleOf403(user, isOpen, error.body);
    // The user may have signed in anew during the wait. Comparing the tokens keeps a late refusal
    // of the old one from ending the new session.
    if (error.trouble == Trouble::SignedOut && !user.empty() && user == UserToken()) userRefused();
    throw error;
}

Task<HttpReply> Get(std::string url, HttpWatch watch) { return Send({.url = std::move(url)}, std::move(watch)); }

Task<HttpReply> Post(std::string url, std::string body, HttpHeaders headers) {
    return Send({.method = "POST", .url = std::move(url), .headers = std::move(headers), .body = std::move(body)});
}

Task<HttpReply> PostForm(std::string url, std::vector<FormField> form, HttpHeaders headers) {
    return Send({.method = "POST", .url = std::move(url), .headers = std::move(headers), .form = std::move(form)});
}

static std::string EscapeAllBut(std::string_view text, std::string_view kept) {
    std::string escaped;
    for (const char letter : text) {
        const auto code = static_cast<unsigned char>(letter);
        // It goes byte by byte, and bytes from 128 up are escaped whatever the locale says of
        // them. A blank becomes "%20", and "é" in UTF-8 becomes "%C3%A9".
        if ((code < 128 && std::isalnum(code)) || kept.find(letter) != kept.npos) escaped += letter;
        else escaped += {'%', "0123456789ABCDEF"[code / 16], "0123456789ABCDEF"[code % 16]};
    }
    return escaped;
}

std::string Escape(std::string_view text) { return EscapeAllBut(text, "-._~"); }
std::string EscapePath(std::string_view path) { return EscapeAllBut(path, "-._~/"); }

std::string ContentTypeOf(const std::filesystem::path& file) {
    static const std::map<std::string, std::string> types = {{".jpg", "image/jpeg"},
                                                             {".jpeg", "image/jpeg"},
                                                             {".png", "image/png"},
                                                             {".pdf", "application/pdf"},
                                                             {".json", "application/json"}};
    const auto type = types.find(Lower(file.extension().string()));
    return type == types.end() ? "application/octet-stream" : type->second;
}

}  // namespace http
}  // namespace engine
