/// A web request or a mail as libcurl takes it: the handle, and all that must live as long as the handle does.
#pragma once
#include "engine/net/Http.h"
#include "engine/net/Mail.h"

#include <curl/curl.h>
#include <cstdio>

namespace engine {

class CurlRequest {
public:
    /// Both throw where a file cannot be opened, or a header would break its line.
    explicit CurlRequest(HttpRequest request);
    CurlRequest(const Mail& mail, const MailAccount& account);
    ~CurlRequest();
    CurlRequest(const CurlRequest&) = delete;

    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(handle, option, value); }
    template <class T> T Info(CURLINFO what) const {
        T value{};
        curl_easy_getinfo(handle, what, &value);
        return value;
    }
    HttpHeaders ReplyHeaders() const;  ///< those of the last answer, after redirections
    /// Of a mail's recipients.
    const std::vector<std::string>& Refused() const { return refused; }
    bool IsFinal() const;
    bool HasLeft() const { return hasLeft; }  ///< the mail server has had its say
    std::string Explain(CURLcode result) const;
    std::optional<Trouble> TroubleOf(CURLcode result) const;  ///< where the line is not to blame

    CURL* const handle = curl_easy_init();
    double longestSilence = 0, longestPause = 0;  ///< as of an HttpRequest

private:
    CurlRequest();
    void SetAddress(std::string_view url, const char* protocols);
    static int OnRequest(void* self, char* ip, char* ownIp, int port, int ownPort);
    void SetForm(const std::vector<FormField>& form);
    void SetBodyFile(const std::filesystem::path& path);
    static int OnTalk(CURL* handle, curl_infotype kind, char* text, std::size_t size, void* self);
    void SetMailBody(const Mail& mail);
    void Attach(const std::filesystem::path& path);

    std::string body;
    std::string server;     ///< that a token is shown to
    std::string elsewhere;  ///< where that server has sent the request on to
    std::FILE* file = nullptr;
    curl_slist *headers = nullptr, *recipients = nullptr;
    const curl_slist* asked = nullptr;  ///< the recipient that the server has been asked for last
    bool isAsking = false;              ///< the server has not answered for that one yet
    std::vector<std::string> refused;
    std::string answer;  ///< the mail server's last one, but for its farewell
    bool isSending = false, isPutOff = false, hasLeft = false;
    curl_mime* parts = nullptr;
    char reason[CURL_ERROR_SIZE] = "";
};

}  // namespace engine
