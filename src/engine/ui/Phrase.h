#pragma once
#include "engine/Engine.h"

namespace engine {

enum class Language { English, Thai };

Language CurrentLanguage();
/// Every text that shows a phrase follows at once.
void SetLanguage(Language language);

/// A text in both languages. Scenes name it by its key in content/texts, and the content tool fills in the rest.
struct Phrase {
    std::string key, en, th;

    const std::string& InLanguage() const { return CurrentLanguage() == Language::Thai && !th.empty() ? th : en; }
    bool operator==(const Phrase&) const = default;
    FIELDS(key, en, th)
};

}  // namespace engine
