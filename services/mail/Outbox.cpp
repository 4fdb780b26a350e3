#include "services/mail/Outbox.h"

#include "services/base/Message.h"
#include "services/base/Secrets.h"

#include <chrono>

namespace services {

namespace fs = std::filesystem;

static std::string HarmlessName(std::string_view name) {
    constexpr std::size_t longest = 200;
    std::string harmless;
    for (const unsigned char letter : name.substr(name.size() - std::min(name.size(), longest))) {
        const bool isHarmless =
            letter >= 128 || std::isalnum(letter) || (!harmless.empty() && (letter == '.' || letter == '-'));
        harmless += isHarmless ? char(letter) : '_';
    }
    return harmless.empty() ? "_" : harmless;
}

Outbox::Outbox(fs::path given, bool isLasting) : folder(std::move(given)), isLasting(isLasting) {
    fs::create_directories(folder);
    for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(folder), {}))
        if (entry.filename().string().starts_with('.')) fs::remove_all(entry);
    if (isLasting) Settle(folder.parent_path());
}

void Outbox::Add(const std::vector<File>& files, const std::vector<File>& attached,
                 const std::function<void()>& before) const {
    const auto draft = folder / ('.' + RandomHex(8));
    const engine::Finally tidy{[&] {
        std::error_code hasArrived;
        fs::remove_all(draft, hasArrived);
    }};
    fs::create_directories(attached.empty() ? draft : draft / attachments);
    const engine::files::WriteOptions options{.durable = isLasting};
    for (const auto& [name, content] : files) engine::files::Write(draft / name, content, options);
    for (const auto& [given, content] : attached) {
        std::string name = HarmlessName(given);
        for (int number = 2; fs::exists(draft / attachments / name); ++number)
            name = std::to_string(number) + '-' + HarmlessName(given);
        engine::files::Write(draft / attachments / name, content, options);
    }
    if (isLasting && !attached.empty()) Settle(draft / attachments);
    if (isLasting) Settle(draft);
    if (before) before();
    using namespace std::chrono;
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    const std::string time = UtcText(now / 1'000'000, "%Y-%m-%d_%H%M%S");
    fs::rename(draft, folder / fmt::format("{}.{:06}_mail_{}", time, now % 1'000'000, RandomHex(2)));
    if (isLasting) Settle(folder);
}

bool Outbox::Allow(const std::string& customer) {
    constexpr int mostInADay = 20;
    constexpr std::time_t day = 24 * 3600;
    const std::lock_guard guard(lock);
    if (const std::time_t now = std::time(nullptr) / day; std::exchange(today, now) != now) counts.clear();
    return ++counts[customer] <= mostInADay;
}

}  // namespace services
