#include "services/mail/Relay.h"

#include "engine/net/Network.h"
#include "services/base/Secrets.h"
#include "services/mail/Outbox.h"

#include <condition_variable>
#include <fstream>
#include <map>

namespace services {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

constexpr auto pause = 1s;
constexpr auto pauseAfterFailure = 5min;
constexpr auto longestEffort = 120h;    ///< a long weekend, and the day on which somebody looks
constexpr auto farewell = 7s;           ///< for the server's word on a whole mail when the services end
constexpr double longestVerdict = 600;  ///< seconds: a server that is given up before may deliver the mail all the same

engine::MailAccount AccountIn(const engine::ServiceSettings& settings) {
    if (!engine::IsMailAddress(settings.smtp_account))
        throw std::runtime_error("settings.json names an SMTP server, but \"smtp_account\" is no mail address");
    if (!settings.smtp_key_file.empty() && engine::SecretIn(settings.smtp_key_file).empty())
        engine::LogError("The SMTP server gets no password, for there is none in {}", settings.smtp_key_file);
    return {settings.smtp, settings.smtp_account, engine::SecretIn(settings.smtp_key_file), settings.smtp_certificate,
            longestVerdict};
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
        else if (name == "reply-to") mail.replyTo = value;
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
        std::ranges::sort(mail.attachments);
    }
    mail.id = message.filename();
    if (fs::exists(message / Outbox::left)) mail.recipients = LinesOf(message / Outbox::left);
    return mail;
}

/// Who still has to get it, before anybody has. To shorten a list takes no room, which the disk may not have later.
void ListRecipients(const fs::path& message, const engine::Mail& mail) {
    std::vector<std::string> all;
    for (const auto* list : {&mail.to, &mail.cc, &mail.bcc}) all.insert(all.end(), list->begin(), list->end());
    if (all.size() < 2 || fs::exists(message / Outbox::left)) return;
    const auto arrival = fs::last_write_time(message);
    engine::files::Write(message / Outbox::left, engine::Join(all, "\n"), {.durable = true});
    fs::last_write_time(message, arrival);
}

void ShortenList(const fs::path& list, const std::vector<std::string>& people) {
    std::string text = engine::Join(people, "\n");
    text.resize(fs::file_size(list), '\n');
    std::ofstream file(list, std::ios::in | std::ios::out);  // over what is there
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file << text;
    file.close();
    Settle(list);
}

struct Effort {
    Clock::time_point next, end;
    int attempts = 0;
    bool isSent = false;
};

/// Says why the server did not take it; empty when it did. Where it took it for some, it is kept for the others alone.
std::string Send(const fs::path& message, Effort& effort, engine::Network& network, const engine::MailAccount& account,
                 const std::stop_token& stop) {
    engine::Mail mail = ReadMail(message);
    ListRecipients(message, mail);
    std::optional<engine::TransferEnd> end;
    const auto transfer =
        network.Begin(std::move(mail), account, [&](engine::TransferEnd given) { end = std::move(given); });
    const std::stop_callback onStop(stop, [&] { transfer->GiveUp(); });
    for (auto last = Clock::time_point::max(); !end && Clock::now() < last; network.Serve(0.5))
        if (stop.stop_requested()) last = std::min(last, Clock::now() + farewell);
    if (!end) return "there is no time to wait for the server";
    if (!end->refused.empty()) ShortenList(message / Outbox::left, end->refused);
    if (!end->isFinal) return end->failure;
    effort.end = {};
    return end->failure + " (the next start tries once more)";
}

/// Due at once. The file's date counts only where it was here before this server: the machine's clock may leap.
Effort NewEffort(const fs::path& message) {
    const auto age = fs::file_time_type::clock::now() - fs::last_write_time(message);
    if (age <= longestEffort) return {{}, Clock::now() + longestEffort - std::max(age, age.zero())};
    std::fprintf(stderr, "outbox/%s stays: it is more than five days old\n", message.filename().c_str());
    return {};
}

using Efforts = std::map<std::string, Effort>;  ///< by the name of the mail's folder, which begins with the time

/// Of those that are due the one that was tried least, and of these the newest: a thousand that are refused hold
/// nobody's new password up. One that is still being written has a hidden name.
Efforts::pointer NextIn(const fs::path& outbox, Efforts& efforts) {
    const auto now = Clock::now();
    Efforts::pointer next = nullptr;
    if (!fs::exists(outbox)) return next;
    for (const auto& entry : fs::directory_iterator(outbox)) {
        const std::string name = entry.path().filename();
        if (name.starts_with('.') || !entry.is_directory()) continue;
        if (!efforts.contains(name)) efforts[name] = NewEffort(entry);
        const Efforts::pointer each = &*efforts.find(name);
        const Effort& effort = each->second;
        if (now < effort.next || now > effort.end) continue;
        if (!next || std::tie(effort.attempts, next->first) < std::tie(next->second.attempts, name)) next = each;
    }
    return next;
}

/// At once. Of one that goes file by file, a server that is killed meanwhile would leave a part to send.
void Remove(const fs::path& message) {
    const fs::path gone = message.parent_path() / ('.' + message.filename().string());
    fs::rename(message, gone);
    Settle(message.parent_path());
    fs::remove_all(gone);
}

}  // namespace

Relay::Relay(fs::path outbox, const engine::ServiceSettings& settings)
    : outbox(std::move(outbox)),
      account(AccountIn(settings)),
      thread([this](const std::stop_token& stop) { Run(stop); }) {}

void Relay::Run(const std::stop_token& stop) const {
    const auto network = engine::MakeCurlNetwork();
    Efforts efforts;
    std::mutex mutex;
    std::condition_variable_any ended;
    for (std::unique_lock lock(mutex); !stop.stop_requested();) {
        Efforts::pointer next = nullptr;
        engine::Guarded([&] { next = NextIn(outbox, efforts); });
        if (!next) {
            ended.wait_for(lock, stop, pause, [] { return false; });
            continue;
        }
        const fs::path message = outbox / next->first;
        Effort& effort = next->second;
        ++effort.attempts;
        std::string failure;
        try {  // the operator may remove any of them meanwhile
            if (!effort.isSent) failure = Send(message, effort, *network, account, stop);
            effort.isSent = failure.empty();
            if (effort.isSent) Remove(message);
        } catch (const std::exception& error) {
            failure = error.what();
        }
        effort.next = Clock::now() + pauseAfterFailure;  // the attempt itself may have taken minutes
        if (stop.stop_requested() && !failure.empty()) failure = "the services end";
        if (failure.empty()) efforts.erase(message.filename());
        else std::fprintf(stderr, "outbox/%s was not sent: %s\n", message.filename().c_str(), failure.c_str());
    }
}

}  // namespace services
