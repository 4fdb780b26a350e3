#pragma once
#include "room/scene/Declarations.h"

/// The screen of the walk through the room, with its ways back to the start, to the gyroscope and to the headset.
class VRController : public Component {
public:
    Ref<GameObject> close_button;
    Ref<GameObject> gyro_button, headset_button;  ///< hidden on a device that lacks the thing; may be missing
    Ref<engine::Graphic> relocationImage;         ///< lit once the visitor has left the start
    Color colorArrow_active, colorArrow_inactive;
    bool is360Mode = false;

    void Open360Mode();
    void Close360Mode();
    /// Ends the walk without a screen event: for when the screen has gone already. False where there was none.
    bool EndWalk();
    void OpenVRMode();
    void RelocationPlayer();
    void SwitchGyro();
    void ActiveArrow(bool isActive);
    void OpenSideMenu();
    /// Writes what the visitor sees all round into the folder "Render", named after project, house and time. Outside a
    /// walk it is the view from the place where one begins, in the data folder.
    void Export360View();
    static std::string PhotoName(const std::string& project_key, const std::string& houseName);

    void OnUpdate() override;

    MORE_FIELDS(Component, close_button, gyro_button, headset_button, relocationImage, colorArrow_active,
                colorArrow_inactive)
    OPERATIONS(Component, Open360Mode, Close360Mode, EndWalk, OpenVRMode, RelocationPlayer, SwitchGyro, OpenSideMenu,
               Export360View)
};
