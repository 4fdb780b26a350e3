#include "services/mail/Outbox.h"

#include "services/base/Message.h"
#include "services/base/Secrets.h"

#include <chrono>

namespace services {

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

void Outbox::Add(const std::vector<File>& files, const std::vector<File>& attached) const {
    const auto draft = folder / ('.' + RandomHex(8));
    std::filesystem::create_directories(draft);
    for (const auto& [name, content] : files) engine::files::Write(draft / name, content);
    for (const auto& [given, content] : attached) {
        std::string name = HarmlessName(given);
        for (int number = 2; std::filesystem::exists(draft / attachments / name); ++number)
            name = std::to_string(number) + '-' + HarmlessName(given);
        engine::files::Write(draft / attachments / name, content);
    }
    using namespace std::chrono;
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    const std::string time = UtcText(now / 1'000'000, "%Y-%m-%d_%H%M%S");
    std::filesystem::rename(draft, folder / fmt::format("{}.{:06}_mail_{}", time, now % 1'000'000, RandomHex(2)));
}

bool Outbox::Allow(const std::string& customer) {
    constexpr int mostInADay = 20;
    constexpr std::time_t day = 24 * 3600;
    const std::lock_guard guard(lock);
    if (const std::time_t now = std::time(nullptr) / day; std::exchange(today, now) != now) counts.clear();
    return ++counts[customer] <= mostInADay;
}

}  // namespace services
