#pragma once
#include "engine/Engine.h"

namespace engine {

enum class Language { English, Thai };

/// As requests and web pages name it.
constexpr const char* CodeOf(Language language) { return language == Language::Thai ? "th" : "en"; }

Language CurrentLanguage();
/// Every text that shows a phrase follows at once.
void SetLanguage(Language language);

/// A text in both languages. Scenes name it by its key in content/texts, and the content tool fills in the rest.
struct Phrase {
    std::string key, en, th;

    const std::string& In(Language language) const { return language == Language::Thai && !th.empty() ? th : en; }
    const std::string& InLanguage() const { return In(CurrentLanguage()); }  ///< the user's
    /// With values in the places "{0}", "{1}", ... A value that is a phrase gives each language its own text.
    template <class... Values> Phrase With(const Values&... values) const { return Filled({AsPhrase(values)...}); }
    bool operator==(const Phrase&) const = default;
    FIELDS(key, en, th)

private:
    static Phrase AsPhrase(const Phrase& phrase) { return phrase; }
    static Phrase AsPhrase(const auto& value) { return {.en = fmt::format("{}", value)}; }
    Phrase Filled(const List<Phrase>& values) const;
};

/// The text of content/texts that has this key: "common.save". An unknown key is logged, and is its own text.
Phrase PhraseOf(const std::string& key);
/// That text in the present language, for what is shown only briefly. What stays on a screen takes the phrase.
template <class... Values> std::string Say(const std::string& key, const Values&... values) {
    return PhraseOf(key).With(values...).InLanguage();
}
/// All of content/texts, by key.
const std::map<std::string, Phrase>& AllPhrases();
/// In the place of those that the content tool has left in the share folder.
void SetPhrases(const List<Phrase>& phrases);

}  // namespace engine
