/*
 * Shows the state of a form field through the colour of its outline and a line of text below it.
 * ShowCheck sets both from one result, and Clear takes both back along with the text. The update
 * watches the screen size, since the space for the line depends on the device class.
 */
#include "ui/widgets/InputFieldInfo.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "ui/layout/DeviceTypeChecker.h"

static const engine::Known<InputFieldInfo> known;

InputFieldInfo& InputFieldInfo::Around(const engine::InputField& field) {
    // The field must lie below an InputFieldInfo, as the result is used without a test.
    return *field.Owner().FindInParents<InputFieldInfo>();
}

void InputFieldInfo::ShowCheck(bool isGood, const std::string& problem) {
    ActiveOutlineInput(!isGood, isGood);
    ActiveInfoText(!isGood, problem);
}

void InputFieldInfo::ActiveOutlineInput(bool active, bool isConfirm) {
    const Color color = active ? colorActive_outline : isConfirm ? colorConfirm_outline : colorDefault_outline;
    input->Owner().Find<engine::Outline>()->SetColor(color);
}

bool InputFieldInfo::OutlineIsActive() const {
    // The colour itself is the state, so the error colour must differ from the other two.
    return input->Owner().Find<engine::Outline>()->GetColor() == colorActive_outline;
}

void InputFieldInfo::Clear() {
    input->SetValue("");
    ActiveOutlineInput(false, false);
    ActiveInfoText(false, "");
}

void InputFieldInfo::ApplyPanel() {
    expand_space = DeviceTypeChecker::GetDeviceType() == ENUM_Device_Type::Phone ? 50 : 30;
}

void InputFieldInfo::OnUpdate() {
    const Vector2 screen = HelpTool::GetMainGameViewSize();
    // `resolution` starts without a value, so the first update applies too.
    if (std::exchange(resolution, screen) != screen) ApplyPanel();
}

void InputFieldInfo::ActiveInfoText(bool active, const std::string& key) {
    // Resizes on a change of state alone; a second error in a row would otherwise make the panel
    // grow again.
    if (panel && active != isInfoActive)
        panel->SetSizeDelta(panel->SizeDelta() + Vector2(0, active ? expand_space : -expand_space));
    isInfoActive = active;
    info_text->SetPhrase(key.empty() ? engine::Phrase() : HelpTool::AddFontWeight(engine::PhraseOf(key), "500"));
    info_text->Owner().SetActive(active);
}
