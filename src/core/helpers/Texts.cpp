// HelpTool: tags, escapes and names.
#include "core/helpers/FontManagementInfo.h"
#include "core/helpers/HelpTool.h"
#include "core/records/PageAssets.h"
#include "engine/input/Desktop.h"
#include "engine/ui/Text.h"

using engine::Contains, engine::Lower, engine::Replace;

namespace {

constexpr std::string_view softHyphen = "\u00AD";
// A raw string: these are the six characters of the escape as they stand in stored text, not the
// soft hyphen itself.
constexpr std::string_view softHyphenEscape = R"(\u00AD)";

/// What the table has for the key, or else the key.
std::string NameOf(std::string_view key, std::initializer_list<std::pair<std::string_view, std::string_view>> names) {
    const auto found = std::ranges::find(names, key, [](const auto& entry) { return entry.first; });
    return std::string(found == names.end() ? key : found->second);
}

}  // namespace

std::string HelpTool::AddFontWeight(std::string_view text, std::string_view weight) {
    return fmt::format("<font-weight={}>{}</font-weight>", weight, text);
}

engine::Phrase HelpTool::AddFontWeight(const engine::Phrase& phrase, std::string_view weight) {
    // An empty Thai text stays empty. Wrapped in tags it would no longer look empty to whoever
    // tests for it.
    return {.en = AddFontWeight(phrase.en, weight), .th = phrase.th.empty() ? "" : AddFontWeight(phrase.th, weight)};
}

// Takes out whatever stands between angle brackets on one line, not just font weights. Text is
// copied as it comes, and a closing bracket cuts the copy back to where the tag began: "a<b>c"
// grows to "a<b", shrinks to "a" and ends as "ac".
std::string HelpTool::RemoveFontWeight(std::string_view text) {
    std::string plain;
    std::optional<std::size_t> tag;  // where in `plain` the open one began
    for (const char letter : text) {
        if (letter == '>' && tag) {
            // Forgets the tag in the same step as it cuts, so that a later lone ">" is kept as
            // text.
            plain.resize(*std::exchange(tag, std::nullopt));
            continue;
        }
        // Only the first "<" marks the beginning; a second one inside an open tag goes out along
        // with it.
        if (letter == '<' && !tag) tag = plain.size();
        // A tag cannot run over a line's end. What looked like one is then plain text and stays,
        // so "1 < 2" on one line and "3 > 2" on the next are both kept.
        if (letter == '\n') tag.reset();
        plain += letter;
    }
    return plain;
}

std::string HelpTool::GetFontWeight(std::string_view text) {
    // Looks for the weight anywhere in the text, the heavier one first, so a text with both counts
    // as 600. Without either mark it is 400.
    if (Contains(text, "font-weight=600")) return "600";
    return Contains(text, "font-weight=500") ? "500" : "400";
}

std::string HelpTool::TitleTextToString(std::string_view text, bool breakWord) {
    // Without breakWord, only the places marked in the stored text may break. With it, those marks
    // are dropped and a soft hyphen follows every character, so that a line can break anywhere.
    if (!breakWord) return Replace(text, softHyphenEscape, softHyphen);
    std::string broken;
    // Goes by code points, not bytes: a Thai letter takes several bytes in UTF-8, and a hyphen
    // between them would destroy it.
    for (const std::string& character : engine::CodePoints(Replace(text, softHyphenEscape, "")))
        broken.append(character).append(softHyphen);
    return broken;
}

std::string HelpTool::TextAssetToString(const Shared<engine::TextAsset>& asset, bool breakWord) {
    return TitleTextToString(asset->text, breakWord);
}

// The way back from TitleTextToString without breakWord: soft hyphens become their visible escape
// again.
std::string HelpTool::CopyText(std::string_view text) { return Replace(text, softHyphen, softHyphenEscape); }

std::string HelpTool::ReplaceNewLine(std::string_view text, std::string_view replacement) {
    return Replace(text, "\n", replacement);
}

// Looks for a backslash followed by the letter n, as in escaped text, whereas ReplaceNewLine looks
// for the real line feed.
std::string HelpTool::ConvertNewLine(std::string_view text) { return Replace(text, R"(\n)", "\r\n"); }

void HelpTool::CopyToClipboard(const std::string& text) {
    engine::SetClipboard(text);
    // Comes after the clipboard is set, so that whatever this calls already finds the text there.
    copied();
}

void HelpTool::SetFontManagementInfo(Ref<engine::Text> text, std::string_view english, std::string_view englishWeight,
                                     std::string_view thai, std::string_view thaiWeight) {
    Ref<FontManagementInfo> info = text->Owner().Find<FontManagementInfo>();
    // A component that is already there is used again, so that repeated calls do not pile up
    // several on one text.
    if (!info) info = text->Owner().Add<FontManagementInfo>();
    info->DefaultFontInfo({"EN", "TH"});
    info->SetJsonText("EN", std::string(english), std::string(englishWeight));
    info->SetJsonText("TH", std::string(thai), std::string(thaiWeight));
    info->isRegister = info->isSetup = true;
    // Comes last, when the texts of both languages and the two flags are in place.
    info->Show();
}

void HelpTool::SetTextJson(JsonTextAsset& target, const JsonTextAsset& source) {
    // The three tables are merged: a language that the source lacks keeps what the target had. The
    // single fields below are overwritten in any case.
    for (const auto [language, asset] : source.dicTextAsset) target.dicTextAsset.Set(language, asset);
    for (const auto [language, text] : source.dicTextValue) target.dicTextValue.Set(language, text);
    for (const auto [language, weight] : source.dicFontWeight) target.dicFontWeight.Set(language, weight);
    target.text_name = source.text_name;
    target.text_type = source.text_type;
    target.text_key = source.text_key;
    target.useTextAsset = source.useTextAsset;
}

std::string HelpTool::PrintNameRoom(std::string_view room_key) {
    // The number is whatever remains of the key: "bedroom2" gives "Bedroom 2". The other rooms
    // must match their key exactly, and an unknown key comes back unchanged.
    if (Contains(room_key, "bedroom")) return "Bedroom " + Replace(room_key, "bedroom", "");
    return NameOf(room_key, {{"livingroom", "Living Room"},
                             {"familyroom", "Family Room"},
                             {"guestroom", "Guest Room"},
                             {"kitchenroom", "Kitchen Room"},
                             {"foyer", "Foyer"},
                             {"multipurpose", "Multipurpose"},
                             {"workingspace", "Working Space"},
                             {"guestlounge", "Guest Lounge"}});
}

std::string HelpTool::PrintNameHouseType(std::string_view type_key) {
    // It is enough that the key contains "single", while the other two types must match in full.
    if (Contains(type_key, "single")) return "Single Home";
    return NameOf(type_key, {{"duohome", "Duo Home"}, {"townhome", "Town Home"}});
}

std::string HelpTool::PrintNameFloor(std::string_view floor_key) {
    // "floor2" gives "Floor 2"; a key without that word comes back as it is.
    return Contains(floor_key, "floor") ? "Floor " + Replace(floor_key, "floor", "") : std::string(floor_key);
}

std::string HelpTool::PrintLanguage(std::string_view language_key) {
    const std::string key = Lower(language_key);
    // Case does not matter and a part is enough, so "EN" and "en-US" are both English. An unknown
    // language gives an empty string.
    if (Contains(key, "en")) return "English";
    return Contains(key, "th") ? "Thai" : "";
}

// There are just two answers: whatever does not mention a floor counts as a wall, ceilings
// included.
std::string HelpTool::PrintViewType(std::string_view view) { return Contains(Lower(view), "floor") ? "floor" : "wall"; }

std::string HelpTool::PrintName(Ref<GameObject> object) {
    Log("{}", object->name);
    return object->name;
}

std::string HelpTool::PrintCategoryWebLink(std::string_view category) { return Replace(Lower(category), " ", "-"); }
