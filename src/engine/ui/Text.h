#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/RichText.h"
#include "engine/ui/TextStyle.h"

namespace engine {

/// A phrase in the user's language, a text that code sets, or an icon. It wraps at its width, and is never cut at its
/// own box. Put what a user has typed through Literal (RichText.h).
class Text : public Graphic {
public:
    Text() { takesTaps = false; }

    const std::string& GetText() const;  ///< with its tags
    void SetText(const std::string& tagged);
    const Phrase& GetPhrase() const { return text; }
    void SetPhrase(const Phrase& value);  ///< in place of what SetText gave
    const std::string& Icon() const { return icon; }
    void SetIcon(const std::string& name) { SetMeasure(icon, name); }  ///< of the icon font: "arrow_back"

    float FontSize() const { return size; }
    void SetFontSize(float value) { SetMeasure(size, value); }
    int Weight() const { return weight; }
    void SetWeight(int value) { SetMeasure(weight, value); }  ///< 400, 500 or 600
    void SetBold(bool value) { SetMeasure(isBold, value); }
    void SetAlign(float value) { SetLook(align, value); }
    void SetRich(bool value) { SetMeasure(isRich, value); }

    // Hundredths of the size, added to the usual spacings.
    float CharacterSpacing() const { return characterSpacing; }
    float WordSpacing() const { return wordSpacing; }
    float LineSpacing() const { return lineSpacing; }
    float ParagraphSpacing() const { return paragraphSpacing; }
    void SetCharacterSpacing(float value) { SetMeasure(characterSpacing, value); }
    void SetWordSpacing(float value) { SetMeasure(wordSpacing, value); }
    void SetLineSpacing(float value) { SetMeasure(lineSpacing, value); }
    void SetParagraphSpacing(float value) { SetMeasure(paragraphSpacing, value); }

    TextStyle Style() const;
    void Draw(Painter& painter, const Rectangle& at) const override;
    float Content(Axis axis, float width) const override;
    MORE_FIELDS(Graphic, text, says, icon, size, weight, isBold, isRich, lines, align, alignDown, characterSpacing,
                wordSpacing, lineSpacing, paragraphSpacing)

private:
    Phrase text;
    std::optional<std::string> says;  ///< alike in all languages; goes before the phrase
    std::string icon;                 ///< goes before both
    float size = 32;
    int weight = 400;
    bool isBold = false, isRich = true;
    int lines = 0;
    float align = 0;
    float alignDown = .5f;  ///< where it stands in a higher box: 0 at the top, 1 at the bottom
    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;
};

}  // namespace engine
