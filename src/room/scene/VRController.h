#pragma once
#include "core/Common.h"

/// The screen of the walk through the room, with its ways back to the start, to the gyroscope and to the headset.
class VRController : public Component {
public:
    Ref<GameObject> close_button;
    Ref<engine::Image> relocationImage;  ///< lit once the visitor has left the start
    Color colorArrow_active, colorArrow_inactive;
    bool is360Mode = false;

    void Open360Mode();
    void Close360Mode();
    void OpenVRMode();
    void RelocationPlayer();
    void SwitchGyro();
    void ActiveArrow(bool isActive);
    void OpenSideMenu();
    /// Writes what the visitor sees all round into the folder "Render", named after project, house and time.
    void Export360View();

    void OnUpdate() override;

    MORE_FIELDS(Component, close_button, relocationImage, colorArrow_active, colorArrow_inactive)
    OPERATIONS(Component, Open360Mode, Close360Mode, OpenVRMode, RelocationPlayer, SwitchGyro, OpenSideMenu, Export360View)
};
