#include "engine/net/CurlRequest.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <boost/beast/core/detail/base64.hpp>
#include <cmath>

namespace engine {

namespace {

constexpr long pieceSize = 512 << 10;  ///< bytes taken from the connection at a time
constexpr long mostRedirections = 5;
constexpr long longestIdle = 3;  ///< seconds: that a server has closed a connection with TLS, libcurl overlooks

void AddLine(curl_slist*& lines, const std::string& line) {
    if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
        throw std::invalid_argument("a header holds a line break");
    lines = curl_slist_append(lines, line.c_str());
}

void AddHeader(curl_mimepart* part, const std::string& line) {
    curl_slist* lines = nullptr;
    AddLine(lines, line);
    curl_mime_headers(part, lines, 1);
}

/// Scheme, host and port.
std::string ServerOf(const char* address) {
    CURLU* url = curl_url();
    char* root = nullptr;
    curl_url_set(url, CURLUPART_URL, address, 0);
    curl_url_set(url, CURLUPART_URL, "/", 0);
    curl_url_get(url, CURLUPART_URL, &root, CURLU_NO_DEFAULT_PORT);
    std::string server = Lower(root ? root : "");
    curl_free(root);
    curl_url_cleanup(url);
    return server;
}

/// Any text as it may stand in a mail's header: all but the plainest goes into encoded words of whole letters.
std::string HeaderText(std::string_view text, std::string_view alsoPlain) {
    const auto isPlain = [&](char c) { return (c > 0 && std::isalnum(c)) || alsoPlain.find(c) != alsoPlain.npos; };
    if (std::ranges::all_of(text, isPlain)) return std::string(text);
    namespace base64 = boost::beast::detail::base64;
    constexpr std::size_t wordBytes = 42;
    std::string words;
    while (!text.empty()) {
        std::size_t size = std::min(wordBytes, text.size());
        while (size < text.size() && (text[size] & 0xc0) == 0x80) ++size;
        std::string word(base64::encoded_size(size), ' ');
        base64::encode(word.data(), text.data(), size);
        words += (words.empty() ? "=?UTF-8?B?" : " =?UTF-8?B?") + word + "?=";
        text.remove_prefix(size);
    }
    return words;
}

std::string MailDate(std::time_t time) {
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[40];
    return {text, std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S +0000", &parts)};
}

void AddText(curl_mime* parts, const Mail& mail) {
    const std::string lines = Replace(Replace(mail.body, "\r\n", "\n"), "\n", "\r\n");
    curl_mimepart* part = curl_mime_addpart(parts);
    curl_mime_data(part, lines.data(), lines.size());
    curl_mime_type(part, mail.isHtml ? "text/html; charset=utf-8" : "text/plain; charset=utf-8");
    curl_mime_encoder(part, "quoted-printable");
}

curl_mimepart* AddFile(curl_mime* parts, const std::filesystem::path& path, const std::string& type) {
    curl_mimepart* part = curl_mime_addpart(parts);
    curl_mime_filedata(part, path.c_str());
    curl_mime_type(part, type.c_str());
    curl_mime_encoder(part, "base64");
    return part;
}

}  // namespace

CurlRequest::CurlRequest() {
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_ERRORBUFFER, reason);
}

CurlRequest::~CurlRequest() {
    curl_easy_cleanup(handle);
    curl_mime_free(parts);
    curl_slist_free_all(headers);
    curl_slist_free_all(recipients);
    if (file) std::fclose(file);
}

HttpHeaders CurlRequest::ReplyHeaders() const {
    HttpHeaders all;
    for (curl_header* each = nullptr; (each = curl_easy_nextheader(handle, CURLH_HEADER, -1, each));)
        all.push_back({each->name, each->value});
    return all;
}

void CurlRequest::SetAddress(std::string_view url, const char* protocols) {
    std::string address;
    for (const char letter : url) address += letter > ' ' ? std::string(1, letter) : http::Escape({&letter, 1});
    Set(CURLOPT_URL, address.c_str());
    Set(CURLOPT_PROTOCOLS_STR, protocols);
    if (url.find("://127.0.0.1:") == url.find("://")) Set(CURLOPT_PROXY, "");
}

std::string CurlRequest::Explain(CURLcode result) const {
    if (!elsewhere.empty()) return "the server sends on to " + elsewhere;
    if (answer.starts_with('4') || answer.starts_with('5')) return Replace(Trim(answer), "\r\n", " ");
    if (result == CURLE_ABORTED_BY_CALLBACK) return "the server is silent";  // that alone ends a mail so
    return *reason ? reason : curl_easy_strerror(result);
}

/// Of the mail and its recipients: a sign-in that is refused today may be good tomorrow.
bool CurlRequest::IsFinal() const {
    const bool isRefused = answer.starts_with('5') || (answer.starts_with('2') && !refused.empty());
    return isSending && isRefused && !isPutOff;
}

std::optional<Trouble> CurlRequest::TroubleOf(CURLcode result) const {
    if (!elsewhere.empty()) return Trouble::Impostor;
    const long ofProxy = Info<long>(CURLINFO_HTTP_CONNECTCODE);  // it wants a sign-in, or forbids our server
    if (ofProxy >= 400 && ofProxy < 500) return Trouble::Impostor;
    if (result != CURLE_PEER_FAILED_VERIFICATION) return {};
    constexpr long notYetValid = 9, hasExpired = 10;  // as the TLS library counts its reasons
    const long fault = Info<long>(CURLINFO_SSL_VERIFYRESULT);
    return fault == notYetValid || fault == hasExpired ? Trouble::WrongClock : Trouble::Impostor;
}

// ---- Web requests ----

CurlRequest::CurlRequest(HttpRequest request) : CurlRequest() {
    SetAddress(request.url, "http,https");
    Set(CURLOPT_BUFFERSIZE, pieceSize);
    // One request for each connection: on a shared one, streams that never end hold up the others.
    Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    if (request.url.starts_with("https:")) Set(CURLOPT_MAXAGE_CONN, longestIdle);
    longestSilence = request.longestSilence;
    longestPause = std::max(request.longestPause, longestSilence);
    if (longestSilence > 0) Set(CURLOPT_CONNECTTIMEOUT, long(std::ceil(longestSilence)));

    for (const auto& [name, value] : request.headers)
        AddLine(headers, value.empty() ? name + ';' : name + ": " + value);
    // No asking for leave before a body in memory. A signed request has none, and its signature would cover the line.
    if (request.bodyFile.empty() && !request.signing) AddLine(headers, "Expect:");
    Set(CURLOPT_HTTPHEADER, headers);

    if (request.method != "GET") Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
    if (request.method == "GET" || request.followsRedirections) {
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, mostRedirections);
        Set(CURLOPT_POSTREDIR, long(CURL_REDIR_POST_ALL));
    }
    if (request.signing || !HeaderOf(request.headers, "Authorization").empty()) {
        Set(CURLOPT_PREREQFUNCTION, &CurlRequest::OnRequest);
        Set(CURLOPT_PREREQDATA, this);
    }
    if (!request.form.empty()) {
        SetForm(request.form);
    } else if (!request.bodyFile.empty()) {
        SetBodyFile(request.bodyFile);
    } else if (request.method != "GET" && request.method != "DELETE") {
        body = std::move(request.body);
        Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        Set(CURLOPT_POSTFIELDS, body.data());
    }
    if (const auto& signing = request.signing) {
        Set(CURLOPT_AWS_SIGV4, ("aws:amz:" + signing->region + ":s3").c_str());
        Set(CURLOPT_USERNAME, signing->accessKey.c_str());
        Set(CURLOPT_PASSWORD, signing->secret.c_str());
    }
}

/// Another server would get the request without its token, and take the user for signed out.
int CurlRequest::OnRequest(void* self, char*, char*, int, int) {
    CurlRequest& request = *static_cast<CurlRequest*>(self);
    const std::string next = ServerOf(request.Info<const char*>(CURLINFO_EFFECTIVE_URL));
    if (request.server.empty()) request.server = next;
    if (request.server != next) request.elsewhere = next;
    return request.elsewhere.empty() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

void CurlRequest::SetForm(const std::vector<FormField>& form) {
    parts = curl_mime_init(handle);
    for (const FormField& field : form) {
        curl_mimepart* part = curl_mime_addpart(parts);
        curl_mime_name(part, field.name.c_str());
        curl_mime_data(part, field.value.data(), field.value.size());
        if (!field.fileName.empty()) curl_mime_filename(part, field.fileName.c_str());
        if (!field.contentType.empty()) curl_mime_type(part, field.contentType.c_str());
    }
    Set(CURLOPT_MIMEPOST, parts);
}

void CurlRequest::SetBodyFile(const std::filesystem::path& path) {
    file = std::fopen(path.c_str(), "rbe");
    struct stat facts{};
    if (!file || fstat(fileno(file), &facts) || !S_ISREG(facts.st_mode))
        throw std::runtime_error("cannot open " + path.string());
    Set(CURLOPT_UPLOAD, 1L);
    Set(CURLOPT_READDATA, file);
    Set(CURLOPT_INFILESIZE_LARGE, curl_off_t(facts.st_size));
    Set(CURLOPT_UPLOAD_BUFFERSIZE, pieceSize);
}

// ---- Mails ----

CurlRequest::CurlRequest(const Mail& mail, const MailAccount& account) : CurlRequest() {
    SetAddress(account.server, "smtp,smtps");
    if (Contains(account.server, "@127.0.0.1:")) Set(CURLOPT_PROXY, "");  // as without a name
    longestSilence = longestPause = silence::ofMailServer;
    Set(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));
    Set(CURLOPT_FORBID_REUSE, 1L);
    if (!account.certificate.empty()) {
        Set(CURLOPT_CAINFO, account.certificate.c_str());
        Set(CURLOPT_CA_CACHE_TIMEOUT, 0L);  // the local server has a new one after each start
    }
    if (!Contains(account.server, "@")) Set(CURLOPT_USERNAME, account.address.c_str());
    Set(CURLOPT_PASSWORD, account.password.c_str());
    // Else libcurl prefers Kerberos wherever that is offered, and has no ticket.
    Set(CURLOPT_LOGIN_OPTIONS, "AUTH=PLAIN;AUTH=LOGIN;AUTH=CRAM-MD5;AUTH=DIGEST-MD5");

    Set(CURLOPT_SERVER_RESPONSE_TIMEOUT, long(account.longestVerdict));
    Set(CURLOPT_QUICK_EXIT, 1L);  // a name that nobody resolves holds no end up
    Set(CURLOPT_MAIL_FROM, account.address.c_str());
    std::vector<std::string> all = mail.recipients;
    if (all.empty())
        for (const auto* list : {&mail.to, &mail.cc, &mail.bcc}) all.insert(all.end(), list->begin(), list->end());
    for (const std::string& address : all) AddLine(recipients, address);
    Set(CURLOPT_MAIL_RCPT, recipients);
    Set(CURLOPT_MAIL_RCPT_ALLLOWFAILS, 1L);  // one refused address: the others get the mail
    Set(CURLOPT_DEBUGFUNCTION, &CurlRequest::OnTalk);
    Set(CURLOPT_DEBUGDATA, this);
    Set(CURLOPT_VERBOSE, 1L);
    if (!mail.written.empty()) {
        SetBodyFile(mail.written);
        return;
    }

    AddLine(headers, "Date: " + MailDate(std::time(nullptr)));
    AddLine(headers, "From: " + HeaderText(mail.senderName, " ") + " <" + account.address + '>');
    if (!mail.to.empty()) AddLine(headers, "To: " + Join(mail.to, ", "));
    if (!mail.cc.empty()) AddLine(headers, "Cc: " + Join(mail.cc, ", "));
    if (!mail.replyTo.empty()) AddLine(headers, "Reply-To: " + mail.replyTo);
    AddLine(headers, "Subject: " + HeaderText(mail.subject, " -:.,!'()/"));
    AddLine(headers, "Message-ID: <" + (mail.id.empty() ? NewContentId() : mail.id) +
                         account.address.substr(account.address.rfind('@')) + '>');
    Set(CURLOPT_HTTPHEADER, headers);
    SetMailBody(mail);
}

/// libcurl tells nobody which recipients were refused, nor why, but for who listens to the two.
int CurlRequest::OnTalk(CURL*, curl_infotype kind, char* text, std::size_t size, void* self) {
    CurlRequest& request = *static_cast<CurlRequest*>(self);
    const std::string_view line(text, size);
    if (kind == CURLINFO_HEADER_OUT) {
        request.isSending |= line.starts_with("MAIL FROM:");
        request.hasLeft |= line.starts_with("QUIT");
        if (!request.hasLeft) request.answer.clear();
    } else if (kind == CURLINFO_HEADER_IN && !request.hasLeft) {
        request.isPutOff |= line.starts_with('4');
        if (!request.answer.starts_with(line.substr(0, 3))) request.answer.clear();  // one may have several lines
        request.answer += line;
    }
    if (kind == CURLINFO_HEADER_OUT && line.starts_with("RCPT TO:")) {
        request.asked = request.asked ? request.asked->next : request.recipients;
        request.isAsking = true;
    } else if (kind == CURLINFO_HEADER_IN && std::exchange(request.isAsking, false) && !line.starts_with('2')) {
        request.refused.emplace_back(request.asked->data);
    }
    return 0;
}

void CurlRequest::SetMailBody(const Mail& mail) {
    parts = curl_mime_init(handle);
    curl_mime* text = parts;
    if (!mail.pictures.empty()) {
        text = curl_mime_init(handle);
        curl_mimepart* related = curl_mime_addpart(parts);
        curl_mime_subparts(related, text);
        curl_mime_type(related, "multipart/related");
    }
    AddText(text, mail);
    for (const auto& [id, path] : mail.pictures) {
        curl_mimepart* part = AddFile(text, path, http::ContentTypeOf(path));
        curl_mime_filename(part, nullptr);
        AddHeader(part, "Content-ID: <" + id + '>');
    }
    for (const auto& path : mail.attachments) Attach(path);
    Set(CURLOPT_MIMEPOST, parts);
}

void CurlRequest::Attach(const std::filesystem::path& path) {
    struct statx facts{};
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts))
        throw std::runtime_error("cannot open " + path.string());
    const auto created = facts.stx_mask & STATX_BTIME ? facts.stx_btime : facts.stx_mtime;
    std::string line = "Content-Disposition: attachment; filename=\"" +
                       HeaderText(path.filename().string(), " -_.,()") + "\"; size=" + std::to_string(facts.stx_size);
    line += "; creation-date=\"" + MailDate(created.tv_sec) + '"';
    line += "; modification-date=\"" + MailDate(facts.stx_mtime.tv_sec) + '"';
    line += "; read-date=\"" + MailDate(facts.stx_atime.tv_sec) + '"';
    AddHeader(AddFile(parts, path, "application/octet-stream"), line);
}

}  // namespace engine
