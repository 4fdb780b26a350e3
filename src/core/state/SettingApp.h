#pragma once
#include "core/state/RunSettings.h"

namespace Zimbrel_Zaduv {

/// Holds the run settings, and a few switches of the device and the room. It stands first in the main scene.
class SettingApp : public RunSettings {
public:
    static inline Ref<SettingApp> instance;

    bool multiTouchEnabled = false;  ///< what SetMultiTouch was told last
    bool renderNoti_isOn = true;     ///< the user wants to be told of finished renders
    bool isOnProp = false;           ///< furniture is shown with its accessories
    /// What the pointer's rays can hit in the wall views.
    engine::LayerMask wallModeLayerMask, wallModeLayerMaskForFloor, wallModeLayerMaskForCurtain;
    Color color_1;  ///< behind the room

    void SetMultiTouch(bool active);
    void SetOnProp(bool active) { isOnProp = active; }

    void OnCreate() override;

    MORE_FIELDS(RunSettings, isOnProp, wallModeLayerMask, wallModeLayerMaskForFloor, wallModeLayerMaskForCurtain,
                color_1)
    OPERATIONS(RunSettings, SetMultiTouch, SetOnProp)
};

}  // namespace Zimbrel_Zaduv
