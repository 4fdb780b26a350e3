#include "engine/ui/Phrase.h"

#include "engine/device/Device.h"
#include "engine/ui/Element.h"

namespace engine {

static Language current = Language::English;

Language CurrentLanguage() { return current; }

void SetLanguage(Language language) {
    if (std::exchange(current, language) != language) Element::ChangedEverywhere();
}

/// In one pass: a value may hold what looks like a place.
static std::string Fill(std::string_view text, const List<Phrase>& values, bool isThai) {
    std::string filled;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const bool isPlace = text[at] == '{' && at + 2 < text.size() && text[at + 2] == '}';
        const auto number = isPlace ? std::size_t(text[at + 1] - '0') : values.size();
        if (number >= values.size()) {
            filled += text[at];
            continue;
        }
        filled += isThai && !values[number].th.empty() ? values[number].th : values[number].en;
        at += 2;
    }
    return filled;
}

Phrase Phrase::Filled(const List<Phrase>& values) const {
    return {key, Fill(en, values, false), Fill(th.empty() ? en : th, values, true)};
}

[[clang::no_destroy]] static std::optional<std::map<std::string, Phrase>> byKey;

void SetPhrases(const List<Phrase>& phrases) {
    byKey.emplace();
    for (const Phrase& phrase : phrases) byKey->emplace(phrase.key, phrase);
}

const std::map<std::string, Phrase>& AllPhrases() {
    if (!byKey) {
        byKey.emplace();
        Guarded([] { SetPhrases(Read<List<Phrase>>(files::ReadText(device::ShareFolder() / "texts.json"))); });
    }
    return *byKey;
}

Phrase PhraseOf(const std::string& key) {
    const auto& phrases = AllPhrases();
    if (const auto found = phrases.find(key); found != phrases.end()) return found->second;
    LogError("There is no text '{}'", key);
    return {.key = key, .en = key};
}

}  // namespace engine
