/*
 * Gives a text element a phrase built from a record of words and weights by language. After
 * registration the late update runs the set-up once, filling the record from text_key where it is
 * localised, and then shows it. Later changes to the record appear when Show is called.
 */
#include "core/helpers/FontManagementInfo.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Text.h"

static const engine::Known<FontManagementInfo> known;

void FontManagementInfo::SetupText() { text = Owner().Find<engine::Text>(); }
void FontManagementInfo::SetupFont() { text->SetBold(false); }

void FontManagementInfo::DefaultFontInfo(const List<std::string>& list_language) {
    SetupText();
    const std::string& shown = text->GetText();
    // Tags and line breaks are taken out, and every language starts with the same words and
    // weight.
    const std::string plain = HelpTool::ReplaceNewLine(HelpTool::RemoveFontWeight(shown), "");
    text_json = {.text_name = Owner().name};
    for (const std::string& language : list_language) SetJsonText(language, plain, HelpTool::GetFontWeight(shown));
}

void FontManagementInfo::SetJsonText(const std::string& language_key, std::string words, std::string font_weight) {
    text_json.dicTextValue.Set(language_key, std::move(words));
    text_json.dicFontWeight.Set(language_key, std::move(font_weight));
}

std::string FontManagementInfo::Tagged(const std::string& language_key) const {
    const bool isFile = text_json.useTextAsset;
    const bool hasLanguage =
        isFile ? text_json.dicTextAsset.ContainsKey(language_key) : text_json.dicTextValue.ContainsKey(language_key);
    // Words and weight both come from the language chosen here, so a record without "TH" shows the
    // English words in the English weight. "EN" must therefore be present.
    const std::string code = hasLanguage ? language_key : "EN";
    const std::string& words = isFile ? text_json.dicTextAsset[code]->text : text_json.dicTextValue[code];
    return HelpTool::ConvertNewLine(HelpTool::AddFontWeight(words, text_json.dicFontWeight[code]));
}

void FontManagementInfo::Show() {
    if (IsLocalised()) text->SetPhrase({.key = text_key, .en = Tagged("EN"), .th = Tagged("TH")});
}

void FontManagementInfo::OnLateUpdate() {
    // The flag is exchanged only once isRegister holds, so earlier frames do not use up the single
    // set-up.
    if (!isRegister || std::exchange(isSetup, true)) return;
    if (IsLocalised()) {
        const engine::Phrase phrase = engine::PhraseOf(text_key);
        // Read before SetupFont below takes the bold away.
        const std::string weight = std::to_string(text->Weight());
        text_json = {.text_name = Owner().name, .text_key = text_key};
        SetJsonText("EN", phrase.en, weight);
        SetJsonText("TH", phrase.th, weight);
    }
    SetupFont();
    Show();
}
