#include "services/mail/SmtpDialogue.h"

#include "engine/net/Mail.h"

#include <sodium.h>

namespace services {

constexpr std::size_t longestEnvelope = 32 << 10;  ///< bytes

static SmtpDialogue::Reply Say(const std::string& text, SmtpDialogue::Then then = SmtpDialogue::Then::GoOn) {
    return {text + "\r\n", then};
}

SmtpDialogue::Reply SmtpDialogue::Take(std::string_view line) {
    switch (expects) {
        case Expects::Credentials: return TakeCredentials(line);
        case Expects::Text: return TakeText(line);
        default: return TakeCommand(line);
    }
}

SmtpDialogue::Reply SmtpDialogue::TakeCommand(std::string_view line) {
    const std::string command = engine::Lower(std::string(line.substr(0, 12)));
    if (command.starts_with("ehlo"))
        return Say(isSecure ? "250-localhost\r\n250 AUTH PLAIN" : "250-localhost\r\n250 STARTTLS");
    if (command == "quit") return Say("221 Bye", Then::Close);
    if (!isSecure) {
        isSecure = command == "starttls";
        return isSecure ? Say("220 Go ahead", Then::BeginTls) : Say("530 Must issue STARTTLS first", Then::Close);
    }
    if (command == "auth plain") {
        expects = Expects::Credentials;
        return Say("334 ");
    }
    if (command.starts_with("auth plain ")) return TakeCredentials(line.substr(line.rfind(' ') + 1));
    if (!longestMail) return Say("530 Authentication required");
    if (command.starts_with("mail from:") || command == "rset") {
        hasSender = command != "rset";
        envelope.clear();
        return Say("250 OK");
    }
    if (command.starts_with("rcpt to:<") && hasSender) {
        const auto start = line.find('<') + 1;
        const std::string address(line.substr(start, line.find('>') - start));
        if (!engine::IsMailAddress(address)) return Say("501 No mail address");
        if (!rights.MayWriteTo(password, address)) return Say("550 A customer writes to the builder only");
        if (envelope.size() > longestEnvelope) return Say("452 Too many recipients");
        envelope += address + '\n';
        return Say("250 OK");
    }
    if (command != "data" || envelope.empty()) return Say("503 Unknown command, or not now");
    if (!rights.MaySend(password, outbox)) return Say("452 Too many mails for one day");
    expects = Expects::Text;
    return Say("354 End with a single dot");
}

SmtpDialogue::Reply SmtpDialogue::TakeCredentials(std::string_view encoded) {
    expects = Expects::Command;
    std::string plain(encoded.size(), '\0');
    std::size_t size = 0;
    const bool isDecoded =
        !sodium_base642bin(reinterpret_cast<unsigned char*>(plain.data()), plain.size(), encoded.data(), encoded.size(),
                           nullptr, &size, nullptr, sodium_base64_VARIANT_ORIGINAL);
    plain.resize(size);
    password = isDecoded ? plain.substr(plain.rfind('\0') + 1) : "";  // in whose name is of no concern here
    longestMail = rights.LongestMail(password);
    return longestMail ? Say("235 Accepted") : Say("535 Wrong name or password", Then::Close);
}

SmtpDialogue::Reply SmtpDialogue::TakeText(std::string_view line) {
    if (line != ".") {
        text.append(line.substr(line.starts_with('.'))).append("\r\n");
        return text.size() > longestMail ? Say("552 Too long", Then::Close) : Reply{};
    }
    expects = Expects::Command;
    hasSender = false;
    outbox.Add({{Outbox::envelope, std::exchange(envelope, {})}, {Outbox::written, std::exchange(text, {})}});
    return Say("250 Kept in the outbox");
}

}  // namespace services
