/*
 * Gives a toggle two looks, checked and unchecked, each with its own background, icon and text
 * colour, and changes between them when its value changes.
 */
#include "earlier/screens/ToggleInfo.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

static const engine::Known<ToggleInfo> known;

void ToggleInfo::OnStart() {
    // Runs on a change only; nothing is painted here for the value at the start.
    toggle->valueChanged.Add(this, [this](bool isOn) { SetTogglePanel(isOn); });
}

void ToggleInfo::SetTogglePanel(bool toggleIsOn) {
    text->SetColor(toggleIsOn ? textCheck : textUncheck);
    SetCheckPanel(toggleIsOn);
    SetUncheckPanel(!toggleIsOn);
}

void ToggleInfo::SetCheckPanel(bool check) {
    for (const Ref<engine::Image> image : {bgCheck, iconCheck}) image->SetEnabled(check);
}

void ToggleInfo::SetUncheckPanel(bool uncheck) {
    for (const Ref<engine::Image> image : {bgUncheck, iconUncheck}) image->SetEnabled(uncheck);
}

// Sets the toggle and not the look, which follows through valueChanged.
void ToggleInfo::SetToggle(bool toggleIsOn) { toggle->SetOn(toggleIsOn); }
