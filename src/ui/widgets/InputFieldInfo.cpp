#include "ui/widgets/InputFieldInfo.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/InputField.h"

static const engine::Known<InputFieldInfo> known;

void InputFieldInfo::ActiveInfoText(bool active, const std::string& info_str) {
    if (panel && active != isInfoActive)
        panel->SetSizeDelta(panel->SizeDelta() + Vector2(0, active ? expand_space : -expand_space));
    isInfoActive = active;
    info_text->SetText(HelpTool::AddFontWeight(info_str, "500"));
    info_text->Owner().SetActive(active);
}
