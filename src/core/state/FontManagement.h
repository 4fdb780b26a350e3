#pragma once
#include "core/Common.h"

/// Holds the language of the interface. Every text that shows an engine::Phrase follows it. The device keeps the last
/// one, and begins with its own.
class FontManagement : public Component {
public:
    enum class language { EN, TH };

    static inline Ref<FontManagement> instance;
    language languageType = language::EN;
    std::string language_text = "English";
    List<std::string> list_language{"EN", "TH"};  ///< the codes, in the order of the enumeration

    void ChangeLanguage(std::string name, language type);
    /// For translators: writes all texts, each with the element that shows it, into "TextAsset/TextAssetToTSV" in the
    /// data folder.
    void ConvertTextAssetToSheet() const;
    friend constexpr std::string_view WordsFor(language) { return "EN, TH"; }

    void OnCreate() override;

    MORE_FIELDS(Component, languageType, language_text)
    OPERATIONS(Component, ConvertTextAssetToSheet)

private:
    void Show(std::string name, language type);
};
