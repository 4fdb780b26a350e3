#pragma once
#include "core/Common.h"
#include "engine/ui/Element.h"
#include "engine/ui/Pointer.h"

namespace engine {
class Graphic;
}

/// The sliding switch that shows or hides the accessories on all products.
class ToggleSwitch : public engine::Widget, public engine::IPressHandler {
public:
    Ref<engine::Element> toggleIndicator;  ///< the knob
    Ref<engine::Graphic> backgroundImage, iconImage;
    Color onColor, offColor;
    float tweenTime = 0.25f;  ///< seconds
    engine::Event<bool> valueChanged;

    bool isOn() const { return _isOn; }
    /// Does nothing where it stands so already.
    void Toggle(bool value);
    void ToggleColor(bool value);
    void MoveIndicator(bool value);
    void ToggleIcon(bool value);
    static void ToggleProp(bool value);

    void OnPointerDown(const engine::PointerEvent&) override { Toggle(!_isOn); }

    MORE_FIELDS(engine::Widget, _isOn, toggleIndicator, backgroundImage, iconImage, onColor, offColor, tweenTime)
    OPERATIONS(engine::Widget, Toggle)

private:
    bool _isOn = true;
};
