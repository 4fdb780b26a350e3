#pragma once
#include "room/scene/Declarations.h"

class ToggleSwitch;

/// The earlier switch for the accessories that stand on products.
class PropController : public Component {
public:
    static inline Ref<PropController> instance;

    Ref<ToggleSwitch> toggle_prop;
    Ref<engine::Image> propToggle_image;
    Shared<engine::Sprite> propToggle_before, propToggle_after;
    bool isToggle = true;

    /// Changes the icon only; the accessories follow `toggle_prop`.
    void ToggleProp();

    void OnCreate() override;

    MORE_FIELDS(Component, toggle_prop, propToggle_image, propToggle_before, propToggle_after, isToggle)
    OPERATIONS(Component, ToggleProp)
};
