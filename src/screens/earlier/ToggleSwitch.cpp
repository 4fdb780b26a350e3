/*
 * Slides and colours a switch, and shows or hides the props of the furniture found in the world
 * along with it.
 */
#include "screens/earlier/ToggleSwitch.h"

#include "engine/ui/Motion.h"
#include "room/editing/FurnitureGameObject.h"

static const engine::Known<ToggleSwitch> known;

static constexpr float knobWay = 35;  ///< to either side of the middle
static constexpr float dimmed = 0.2f;

void ToggleSwitch::Toggle(bool value) {
    // The value is stored first; a repeat of the current one starts no animation, no sweep over
    // the furniture and no event.
    if (std::exchange(_isOn, value) == value) return;
    AnimateColor(*backgroundImage, value ? onColor : offColor, tweenTime);
    AnimateAnchoredX(*toggleIndicator, value ? knobWay : -knobWay, tweenTime);
    iconImage->SetColor(iconImage->GetColor().WithAlpha(value ? 1 : dimmed));
    ToggleProp(value);
    // Raised last, so listeners find the props already switched.
    valueChanged(value);
}

void ToggleSwitch::ToggleProp(bool value) {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) {
        if (value) product->ShowProp();
        else product->HideProp();
    }
}
