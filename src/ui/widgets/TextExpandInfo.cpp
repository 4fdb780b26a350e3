#include "ui/widgets/TextExpandInfo.h"
#include "engine/ui/Text.h"

namespace Zimbrel_Zaduv {

static const engine::Known<TextExpandInfo> known;

void TextExpandInfo::ToggleExpandText() {
    if (!isSetup) content_text->SetColor(inactiveColor_text);
    Log("Expand Text");
    Expand(!isExpand);
    Start(RefreshContent());
}

void TextExpandInfo::Expand(bool isOpen) {
    content_panel->SetActive(isOpen);
    bottomContent_padding->SetActive(isOpen);
    arrow_icon->SetLocalEulerAngles({0, 0, isOpen ? -180.f : 0});
    isExpand = isOpen;
}

Task<> TextExpandInfo::RefreshContent() {
    co_await EndOfFrame();
    if (!IsGone() && !std::exchange(isSetup, true)) content_text->SetColor(activeColor_text);
}

}  // namespace Zimbrel_Zaduv
