#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Covers the screens for two seconds whenever the screen's size changes.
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
