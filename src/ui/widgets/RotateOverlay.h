#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Shows a panel for two seconds whenever the screen's size changes, as when the device is turned.
class RotateOverlay : public Component {
public:
    static inline Ref<RotateOverlay> rotateOverlay;
    Ref<GameObject> panel;
    Vector2 resolution;

    Task<> ShowPanel();

    void OnCreate() override { rotateOverlay = this; }
    void OnStart() override;
    void OnUpdate() override;

    MORE_FIELDS(Component, panel)
    OPERATIONS(Component, ShowPanel)
};

}  // namespace Zimbrel_Zaduv
