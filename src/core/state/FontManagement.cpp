#include "core/state/FontManagement.h"
#include "engine/ui/Phrase.h"

static const engine::Known<FontManagement> known;

void FontManagement::ChangeLanguage(std::string name, language type) {
    language_text = std::move(name);
    languageType = type;
    engine::SetLanguage(type == language::TH ? engine::Language::Thai : engine::Language::English);
}
