#include "engine/ui/Text.h"

#include "engine/ui/drawing/Painter.h"

namespace engine {

static const Known<Text> known;

const std::string& Text::GetText() const {
    if (!icon.empty()) return icon;
    return says ? *says : text.InLanguage();
}

void Text::SetText(const std::string& tagged) {
    if (says == tagged) return;
    says = tagged;
    On().Changed();
}

void Text::SetPhrase(const Phrase& value) {
    SetMeasure(says, std::nullopt);
    SetMeasure(text, value);
}

TextStyle Text::Style() const {
    return {.size = size,
            .weight = isBold ? 600 : weight,
            .lines = lines,
            .align = align,
            .characterSpacing = characterSpacing,
            .wordSpacing = wordSpacing,
            .lineSpacing = lineSpacing,
            .paragraphSpacing = paragraphSpacing,
            .isRich = isRich,
            .isIcon = !icon.empty()};
}

float Text::Content(Axis axis, float width) const {
    return Typeset(GetText(), Style(), axis == X ? 0 : width).size[axis];
}

void Text::Draw(Painter& painter, const Rectangle& at) const {
    if (GetText().empty() || !painter.IsSeen(at.Widened(size))) return;
    const TextBlock& block = Typeset(GetText(), Style(), at.size.x);
    painter.Text({at.corner.x, at.Far().y - (at.size.y - block.size.y) * alignDown}, block, GetColor());
}

}  // namespace engine
