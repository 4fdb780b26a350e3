#pragma once
#include "room/scene/Declarations.h"

class GameSettingSO;
class Joystick;
class TouchPad;

/// The visitor who walks through the room: the left stick moves, the right one turns body and head. With the gyroscope
/// the device points the view, and a drag adds to the turn.
///
/// The visitor belongs to the room's scene and the sticks to the room's screen; where the scene names no sticks, those
/// of WalkControls are used.
class PlayerController : public Component {
public:
    static inline Ref<PlayerController> instance;

    Ref<Joystick> leftJoystick, rightJoystick;
    Ref<TouchPad> rightTouchPad;
    Ref<GameObject> camera;  ///< the eyes, a child of the visitor
    Ref<GameObject> gyroButton, relocationButton;
    Ref<engine::Image> relocationImage;
    bool isUsingGyro = false;
    Shared<GameSettingSO> setting;
    float oldRotationYForGyro = 0;  ///< degrees added to the device's yaw
    Vector2 leftInput, rightInput;  ///< the sticks at the last physics step
    Ref<GameObject> playerPoint;
    Color colorArrow_active, colorArrow_inactive;
    float eyeHeight = 1.5f;       ///< of its object above the floor, metres
    engine::LayerMask obstacles;  ///< what it cannot walk through

    void SetPlayerPosition(Vector3 position, Vector3 eulerAngles);
    /// Back to the room's player point.
    void RelocationPlayer();
    void SwitchGyro();
    /// Shows or hides the visitor with both sticks.
    void ShowUI(bool isShow);
    /// Makes the sticks visible or not; they work either way.
    void ActiveUI(bool isActive);
    void ActiveArrow(bool isActive);

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnUpdate() override;

    MORE_FIELDS(Component, leftJoystick, rightJoystick, rightTouchPad, camera, gyroButton, relocationButton,
                relocationImage, setting, playerPoint, colorArrow_active, colorArrow_inactive, eyeHeight, obstacles)
    OPERATIONS(Component, RelocationPlayer, SwitchGyro, ShowUI)

private:
    void FindControls();
    void Walk(Vector2 input, float seconds);
    void Look(Vector2 input, float seconds);
};
