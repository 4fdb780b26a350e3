#include "services/mail/Relay.h"

#include "engine/net/Network.h"
#include "services/mail/Outbox.h"

#include <condition_variable>
#include <map>
#include <set>

namespace services {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

constexpr auto pause = 1s;
constexpr auto pauseAfterFailure = 5min;
constexpr auto longestEffort = 48h;

engine::MailAccount AccountIn(const engine::ServiceSettings& settings) {
    if (!engine::IsMailAddress(settings.smtp_account))
        throw std::runtime_error("settings.json names an SMTP server, but no \"smtp_account\" to send from");
    return {settings.smtp, settings.smtp_account, engine::SecretIn(settings.smtp_key_file), settings.smtp_certificate};
}

/// Its fields, an empty line and the text, as MailService and the web API write them.
engine::Mail ReadText(const std::string& text) {
    const auto headEnd = text.find("\n\n");
    engine::Mail mail{.senderName = "Zimbrel", .body = text.substr(headEnd + 2)};
    for (const std::string& line : engine::Split(text.substr(0, headEnd), "\n")) {
        const auto colon = line.find(": ");
        const std::string name = line.substr(0, colon), value = line.substr(colon + 2);
        if (name == "to") mail.to.push_back(value);
        else if (name == "cc") mail.cc.push_back(value);
        else if (name == "bcc") mail.bcc.push_back(value);
        else if (name == "subject") mail.subject = value;
        else if (name == "types") mail.isHtml = true;  // the mail service's messages are, also where it says "text"
    }
    return mail;
}

std::vector<std::string> LinesOf(const fs::path& file) {
    const auto lines = engine::Split(engine::Trim(engine::files::ReadText(file)), "\n");
    return {lines.begin(), lines.end()};
}

/// A mail that came by SMTP never has the fields of the others, whatever lies beside those.
engine::Mail ReadMail(const fs::path& message) {
    engine::Mail mail;
    if (const fs::path text = message / Outbox::text; !fs::exists(text)) {
        mail = {.to = LinesOf(message / Outbox::envelope), .written = message / Outbox::written};
    } else {
        mail = ReadText(engine::files::ReadText(text));
        for (const auto& file : fs::recursive_directory_iterator(message))
            if (file.is_regular_file() && file.path() != text && file.path() != message / Outbox::left)
                mail.attachments.push_back(file.path());
    }
    if (fs::exists(message / Outbox::left)) mail.recipients = LinesOf(message / Outbox::left);
    return mail;
}

/// In the order of their arrival. One that is still being written has a hidden name.
std::set<fs::path> MessagesIn(const fs::path& outbox) {
    std::set<fs::path> messages;
    if (fs::exists(outbox))
        for (const auto& entry : fs::directory_iterator(outbox))
            if (entry.is_directory() && !entry.path().filename().string().starts_with('.'))
                messages.insert(entry.path());
    return messages;
}

/// Says why the server did not take it; empty when it did. Where it took it for some, it is kept for the others alone.
std::string Send(const fs::path& message, engine::Network& network, const engine::MailAccount& account,
                 const std::stop_token& stop) {
    std::optional<engine::TransferEnd> end;
    const auto transfer =
        network.Begin(ReadMail(message), account, [&](engine::TransferEnd given) { end = std::move(given); });
    while (!end && !stop.stop_requested()) network.Serve(1);
    if (!end) return "the services end";
    if (!end->refused.empty()) {
        const auto arrival = fs::last_write_time(message);
        engine::files::Write(message / Outbox::left, engine::Join(end->refused, "\n"), {.durable = true});
        fs::last_write_time(message, arrival);
    }
    return end->failure;
}

struct Effort {
    Clock::time_point next, end;
};

/// By the file's date only where it was here before this server: the machine's clock may leap.
Effort NewEffort(const fs::path& message) {
    const auto now = Clock::now();
    const auto age = fs::file_time_type::clock::now() - fs::last_write_time(message);
    if (age <= longestEffort) return {now, now + longestEffort - std::max(age, age.zero())};
    std::fprintf(stderr, "outbox/%s stays: it is more than two days old\n", message.filename().c_str());
    return {now, now - 1s};
}

}  // namespace

Relay::Relay(fs::path outbox, const engine::ServiceSettings& settings)
    : outbox(std::move(outbox)),
      account(AccountIn(settings)),
      thread([this](const std::stop_token& stop) { Run(stop); }) {}

void Relay::Run(const std::stop_token& stop) const {
    const auto network = engine::MakeCurlNetwork();
    std::map<fs::path, Effort> efforts;
    std::mutex mutex;
    std::condition_variable_any ended;
    for (std::unique_lock lock(mutex); !stop.stop_requested();
         ended.wait_for(lock, stop, pause, [] { return false; })) {
        std::set<fs::path> messages;
        engine::Guarded([&] { messages = MessagesIn(outbox); });
        for (const fs::path& message : messages) {
            const auto now = Clock::now();
            std::string failure;
            try {  // the operator may remove any of them meanwhile
                const auto known = efforts.find(message);
                Effort& effort = known == efforts.end() ? efforts[message] = NewEffort(message) : known->second;
                if (stop.stop_requested() || now < effort.next || now > effort.end) continue;
                effort.next = now + pauseAfterFailure;
                failure = Send(message, *network, account, stop);
                if (failure.empty()) fs::remove_all(message);
            } catch (const std::exception& error) {
                failure = error.what();
            }
            if (failure.empty()) efforts.erase(message);
            if (!failure.empty())
                std::fprintf(stderr, "outbox/%s was not sent: %s\n", message.filename().c_str(), failure.c_str());
        }
    }
}

}  // namespace services
