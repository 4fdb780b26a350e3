/// The server's side of one SMTP connection, without the connection. It takes a mail only after TLS and a sign-in.
#pragma once
#include "services/mail/MailRights.h"
#include "services/mail/Outbox.h"

#include <string_view>

namespace services {

class SmtpDialogue {
public:
    static constexpr std::string_view account = "zimbrel@localhost";
    static constexpr std::string_view greeting = "220 localhost ESMTP\r\n";

    enum class Then { GoOn, BeginTls, Close };
    struct Reply {
        std::string text;  ///< empty within a mail's text
        Then then = Then::GoOn;
    };

    SmtpDialogue(Outbox& outbox, const MailRights& rights) : outbox(outbox), rights(rights) {}

    Reply Take(std::string_view line);  ///< without its line end
    bool HasSignedIn() const { return longestMail > 0; }

private:
    enum class Expects { Command, Credentials, Text };
    Reply TakeCommand(std::string_view line);
    Reply TakeCredentials(std::string_view encoded);
    Reply TakeText(std::string_view line);

    Outbox& outbox;
    const MailRights& rights;
    Expects expects = Expects::Command;
    bool isSecure = false, hasSender = false;
    std::size_t longestMail = 0;  ///< bytes; 0 until the sender has signed in
    std::string password, envelope, text;
};

}  // namespace services
