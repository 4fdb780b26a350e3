/// Mail by SMTP. The connection is upgraded to TLS before the sign-in, and the server's certificate is checked.
///
///     co_await SendMail({.senderName = "Zimbrel", .to = {address}, .subject = subject, .body = text});
#pragma once
#include "engine/Engine.h"

#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

namespace engine {

/// A bare address such as "ann@example.com": no display name, no blanks around it.
bool IsMailAddress(std::string_view text);

/// A picture that an HTML body shows as `<img src='cid:ID'>`.
struct MailPicture {
    std::string contentId;
    std::filesystem::path file;
};

struct Mail {
    std::string senderName = {};  ///< shown beside the account's address
    std::vector<std::string> to = {}, cc = {}, bcc = {};
    std::string replyTo = {};  ///< an address, where answers are not for the account
    std::string subject = {};
    std::string body = {};
    bool isHtml = false;
    std::vector<MailPicture> pictures = {};
    std::vector<std::filesystem::path> attachments = {};  ///< each with its name, size and file times
    /// A message that is written already, headers and all. It goes as it is.
    std::filesystem::path written = {};
    std::string id = {};  ///< the same in each attempt: who gets it twice then sees it once. None makes a new one
    std::vector<std::string> recipients = {};  ///< who gets it, where that is not everybody above
};

struct MailAccount {
    std::string server;   ///< "smtp://host:587", or "smtp://name@host:587"
    std::string address;  ///< the sender, who signs in by it unless the server's address has a name
    std::string password;
    std::filesystem::path certificate = {};  ///< trusted in place of the system's authorities
    /// Seconds for its word on a whole mail. Until then the network does nothing else.
    double longestVerdict = 120;
};

/// The server refused the mail or the sign-in, was not reached, or could not prove who it is.
struct MailError : std::runtime_error {
    explicit MailError(const std::string& reason, bool isWithSome = false)
        : std::runtime_error(reason), isWithSome(isWithSome) {}
    bool isWithSome;  ///< of its recipients: a second attempt would bring it to them again
};

/// Throws std::invalid_argument at once, with nothing sent, for a missing file or a recipient that is no address.
/// The wait throws MailError. Without an account it uses that of the services' settings (Services.h).
Task<> SendMail(Mail mail);
Task<> SendMail(Mail mail, MailAccount account);

/// A new GUID in its 36-character form, for a picture's content id.
std::string NewContentId();

}  // namespace engine
