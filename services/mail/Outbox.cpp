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

void Outbox::Add(const std::string& kind, const std::vector<File>& files) const {
    const auto draft = folder / ('.' + RandomHex(8));
    std::filesystem::create_directories(draft);
    for (const auto& [given, content] : files) {
        std::string name = HarmlessName(given);
        for (int number = 2; std::filesystem::exists(draft / name); ++number)
            name = std::to_string(number) + '-' + HarmlessName(given);
        engine::files::Write(draft / name, content);
    }
    using namespace std::chrono;
    const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    const std::string time = UtcText(now / 1'000'000, "%Y-%m-%d_%H%M%S");
    std::filesystem::rename(draft, folder / fmt::format("{}.{:06}_{}_{}", time, now % 1'000'000, kind, RandomHex(2)));
}

}  // namespace services
