#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Shows a panel for two seconds when the user turns the device. A window that is drawn larger, or a room that takes
/// the whole of it, needs no word.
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
