#include "earlier/screens/ToggleSwitch.h"

#include "core/state/SettingApp.h"
#include "engine/ui/Motion.h"
#include "room/editing/furniture/FurnitureGameObject.h"

static const engine::Known<ToggleSwitch> known;

static constexpr float knobWay = 35;  ///< to either side of the middle
static constexpr float dimmed = 0.2f;

void ToggleSwitch::Toggle(bool value) {
    if (std::exchange(_isOn, value) == value) return;
    ToggleColor(value);
    MoveIndicator(value);
    ToggleIcon(value);
    ToggleProp(value);
    valueChanged(value);
}

void ToggleSwitch::ToggleColor(bool value) { AnimateColor(*backgroundImage, value ? onColor : offColor, tweenTime); }
void ToggleSwitch::MoveIndicator(bool value) {
    AnimateAnchoredX(*toggleIndicator, value ? knobWay : -knobWay, tweenTime);
}
void ToggleSwitch::ToggleIcon(bool value) { iconImage->SetColor(iconImage->GetColor().WithAlpha(value ? 1 : dimmed)); }

void ToggleSwitch::ToggleProp(bool value) {
    Zimbrel_Zaduv::SettingApp::instance->SetOnProp(value);  // for the products still to come
    // Hidden ones too: an undo may bring them back.
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>(engine::Hidden::Include)) {
        if (value) product->ShowProp();
        else product->HideProp();
    }
}
