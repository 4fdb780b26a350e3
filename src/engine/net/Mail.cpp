/*
 * Checks a mail and then has the network deliver it. SendMail is no coroutine itself: it runs
 * Check at once, so a bad recipient or file throws at the call, and returns the task of Deliver,
 * whose failures arrive at the wait. The form without an account takes one from the services'
 * settings and goes the same way.
 */
#include "engine/net/Mail.h"

#include "engine/net/Network.h"
#include "engine/net/Services.h"

#include <unistd.h>
#include <random>

namespace engine {

/// Words with single dots between them, of letters in any script, digits and the given signs.
static bool IsDotted(std::string_view text, std::string_view signs) {
    const auto isAllowed = [&](unsigned char c) {
        return c >= 128 || std::isalnum(c) || c == '.' || signs.find(char(c)) != signs.npos;
    };
    // The test for empty comes first, since an empty text has no front or back.
    return !text.empty() && text.front() != '.' && text.back() != '.' && text.find("..") == text.npos &&
           std::ranges::all_of(text, isAllowed);
}

bool IsMailAddress(std::string_view text) {
    constexpr std::size_t longest = 254;
    // The first @ divides the text. In "a@b@c" the second one falls into the domain, where it is
    // not allowed, and "a@" fails by its empty domain.
    const auto at = text.find('@');
    return at != text.npos && text.size() <= longest && IsDotted(text.substr(0, at), "!#$%&'*+-/=?^_`{|}~") &&
           IsDotted(text.substr(at + 1), "-_");
}

std::string NewContentId() {
    std::random_device random;
    // The 4, and one of 8, 9, a or b at the y, mark a random UUID of version 4. The other 122 bits
    // come from the random device.
    std::string id = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& digit : id) {
        if (digit == 'x') digit = "0123456789abcdef"[random() % 16];
        else if (digit == 'y') digit = "89ab"[random() % 4];
    }
    return id;
}

static void CheckFile(const std::filesystem::path& file) {
    if (!std::filesystem::is_regular_file(file) || access(file.c_str(), R_OK))
        throw std::invalid_argument("cannot attach " + file.string());
}

static void Check(const Mail& mail) {
    if (mail.to.empty() && mail.cc.empty() && mail.bcc.empty()) throw std::invalid_argument("a mail has no recipient");
    for (const auto* list : {&mail.to, &mail.cc, &mail.bcc})
        if (!std::ranges::all_of(*list, IsMailAddress)) throw std::invalid_argument("a recipient is no mail address");
    for (const MailPicture& picture : mail.pictures) CheckFile(picture.file);
    for (const auto& file : mail.attachments) CheckFile(file);
    if (!mail.written.empty()) CheckFile(mail.written);
}

// Takes both by value, so that they live in the coroutine's frame for as long as it waits.
static Task<> Deliver(Mail mail, MailAccount account) {
    if (!IsMailAddress(account.address)) throw MailError("no mail account is set up");
    const auto begin = [&](Network::Ended ended) { return Network::Current().Begin(mail, account, std::move(ended)); };
    const TransferEnd end = co_await AwaitTransfer(begin);
    // A list of refused recipients beside a failure means that the others have got the mail, which
    // the error passes on.
    if (!end.failure.empty()) throw MailError(end.failure, !end.refused.empty());
}

Task<> SendMail(Mail mail, MailAccount account) {
    Check(mail);
    return Deliver(std::move(mail), std::move(account));
}

Task<> SendMail(Mail mail) {
    const ServiceSettings& settings = Services();
    return SendMail(std::move(mail), {settings.smtp, settings.smtp_account, Credential(settings.smtp_key_file),
                                      settings.smtp_certificate});
}

}  // namespace engine
