/*
 * Swaps the accessories icon when the toggle reports a new value.
 */
#include "earlier/room/PropController.h"

#include "earlier/screens/ToggleSwitch.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"

static const engine::Known<PropController> known;

void PropController::OnCreate() {
    toggle_prop->valueChanged.Add(this, [this](bool isOn) {
        // ToggleProp flips instead of setting, so a report of the value already held must not
        // reach it.
        if (isOn != isToggle) ToggleProp();
    });
}

void PropController::ToggleProp() {
    isToggle = !isToggle;
    propToggle_image->SetSprite(isToggle ? propToggle_after : propToggle_before);
}
