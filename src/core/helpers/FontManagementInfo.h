#pragma once
#include "core/records/PageAssets.h"

namespace engine {
class Text;
}

/// On a text whose words come as a record, out of a pack or from code: makes a phrase of the record, which then follows
/// the language like any other. A text of a screen's file needs none.
class FontManagementInfo : public Component {
public:
    Ref<engine::Text> text;
    JsonTextAsset text_json;
    std::string text_key;     ///< of content/texts: set-up takes the record from there
    bool isRegister = false;  ///< nothing happens before
    bool isSetup = false;     ///< `text_json` is final

    void SetupText();
    void SetupFont();  ///< the record says the weight, so the text is not bold
    /// A new record, with what the element shows now in all these languages.
    void DefaultFontInfo(const List<std::string>& list_language);
    void SetJsonText(const std::string& language_key, std::string words, std::string font_weight);
    /// After `text_json` was changed. A language that the record lacks shows the English.
    void Show();

    void OnCreate() override { SetupText(); }
    void OnLateUpdate() override;
    MORE_FIELDS(Component, text_json, text_key, isRegister)

private:
    bool IsLocalised() const { return text_json.text_type != "code" && text_json.text_type != ""; }
    std::string Tagged(const std::string& language_key) const;
};
