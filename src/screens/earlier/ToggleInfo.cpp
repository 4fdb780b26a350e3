/*
 * Keeps two pairs of images and a text's colour in step with a toggle. SetToggle touches only the
 * toggle; SetTogglePanel, hooked to valueChanged in OnStart, does the painting.
 */
#include "screens/earlier/ToggleInfo.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

static const engine::Known<ToggleInfo> known;

void ToggleInfo::OnStart() {
    toggle->valueChanged.Add(this, [this](bool isOn) { SetTogglePanel(isOn); });
}

void ToggleInfo::SetTogglePanel(bool toggleIsOn) {
    text->SetColor(toggleIsOn ? textCheck : textUncheck);
    for (const Ref<engine::Image> image : {bgCheck, iconCheck}) image->SetEnabled(toggleIsOn);
    // The opposite of the line above, so the two pairs are never enabled together.
    for (const Ref<engine::Image> image : {bgUncheck, iconUncheck}) image->SetEnabled(!toggleIsOn);
}

void ToggleInfo::SetToggle(bool toggleIsOn) { toggle->SetOn(toggleIsOn); }
