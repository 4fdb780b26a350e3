#include "core/state/FontManagement.h"
#include "engine/base/DateTime.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/objects/World.h"
#include "engine/ui/Text.h"

static const engine::Known<FontManagement> known;

static constexpr const char* lastLanguage = "language";  // a preference: "EN" or "TH"

void FontManagement::OnCreate() {
    const bool isThaiDevice = engine::MachineCulture("LC_MESSAGES") == engine::Culture::Thai;
    const std::string code = engine::preferences::GetString(lastLanguage, isThaiDevice ? "TH" : "");
    if (code == "TH") Show("Thai", language::TH);
    else Show(language_text, languageType);
}

void FontManagement::ChangeLanguage(std::string name, language type) {
    engine::preferences::SetString(lastLanguage, list_language[int(type)]);
    Show(std::move(name), type);
}

void FontManagement::Show(std::string name, language type) {
    language_text = std::move(name);
    languageType = type;
    engine::SetLanguage(type == language::TH ? engine::Language::Thai : engine::Language::English);
}

/// The names that lead to it, from the page down.
static std::string PlaceOf(const GameObject& element) {
    const GameObject* parent = element.Parent();
    return parent && parent->Parent() ? PlaceOf(*parent) + "/" + element.name : element.name;
}

void FontManagement::ConvertTextAssetToSheet() const {
    std::map<std::string, Ref<engine::Text>> shownBy;
    for (const auto& text : engine::world.FindAll<engine::Text>(engine::Hidden::Include))
        shownBy.emplace(text->GetPhrase().key, text);

    constexpr std::string_view row = "{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\n";
    const auto onOneLine = [](const std::string& words) { return engine::Replace(words, "\n", "\\n"); };
    std::string sheet =
        fmt::format(row, "Index", "Key", "Name", "Type", "Font Weight(EN)", "Font Weight(TH)", "EN", "TH");
    int index = 0;
    for (const auto& [key, phrase] : engine::AllPhrases()) {
        const auto found = shownBy.find(key);
        const bool isShown = found != shownBy.end();  // the others are said by code
        const int weight = isShown ? found->second->Weight() : 400;
        sheet += fmt::format(row, ++index, key, isShown ? PlaceOf(found->second->Owner()) : "",
                             isShown ? "static" : "code", weight, weight, onOneLine(phrase.en), onOneLine(phrase.th));
    }
    const engine::Path path = engine::device::DataFolder() / "TextAsset/TextAssetToTSV/TextAsset.tsv";
    engine::files::Write(path, sheet);
    Log("Covert Done : {}", path.string());
}
