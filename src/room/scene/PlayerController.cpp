#include "room/scene/PlayerController.h"

#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Image.h"
#include "room/editing/touch/GameSettingSO.h"
#include "room/scene/Joystick.h"
#include "room/scene/RoomController.h"

static const engine::Known<PlayerController> known;

/// What the sticks leave free at the top of the screen, for its buttons.
static constexpr float stickTopInset = 300;

/// A little down: an upright phone would show the ceiling first.
static constexpr Vector3 firstLook{8, 0, 0};

void PlayerController::OnCreate() {
    FindControls();
    ActiveUI(true);
}

void PlayerController::FindControls() {
    if (!playerPoint) playerPoint = RoomController::instance->pointPlayer;
    if (leftJoystick) return;
    const WalkControls& controls = *WalkControls::instance;
    leftJoystick = controls.leftJoystick;
    rightJoystick = controls.rightJoystick;
    rightTouchPad = controls.rightTouchPad;
}

void PlayerController::SetPlayerPosition(Vector3 position, Vector3 eulerAngles) {
    Owner().SetPosition(position);
    Owner().SetEulerAngles(eulerAngles);
}

void PlayerController::RelocationPlayer() {
    FindControls();
    SetPlayerPosition(playerPoint->Position(), playerPoint->EulerAngles());
    camera->SetLocalEulerAngles(firstLook);
}

void PlayerController::SwitchGyro() {
    FindControls();
    isUsingGyro = !isUsingGyro;
    rightJoystick->Owner().SetActive(!isUsingGyro);
    rightTouchPad->Owner().SetActive(isUsingGyro);
    if (isUsingGyro) oldRotationYForGyro = 0;
    else camera->SetLocalEulerAngles({});
}

void PlayerController::ShowUI(bool isShow) {
    FindControls();
    if (isShow) camera->SetLocalEulerAngles(firstLook);  // the last walk may have ended upside down
    Owner().SetActive(isShow);
    leftJoystick->Owner().SetActive(isShow);
    rightJoystick->Owner().SetActive(isShow && !isUsingGyro);
    rightTouchPad->Owner().SetActive(isShow && isUsingGyro);
    for (const auto& stick : {leftJoystick, rightJoystick}) {
        engine::Element& area = stick->On();
        area.SetOffsetMax({area.OffsetMax().x, -stickTopInset});
        area.SetOffsetMin({area.OffsetMin().x, 0});
    }
    for (const auto& button : {gyroButton, relocationButton})
        if (button) button->SetActive(false);
}

void PlayerController::ActiveUI(bool isActive) {
    for (const auto& stick : {leftJoystick, rightJoystick})
        for (const auto& image : {stick->background, stick->controller}) image->SetColor({1, 1, 1, isActive ? 1.f : 0});
}

void PlayerController::ActiveArrow(bool isActive) {
    relocationImage->SetColor(isActive ? colorArrow_active : colorArrow_inactive);
}

void PlayerController::OnPhysicsStep() {
    const float seconds = engine::DeltaTime();
    leftInput = leftJoystick->input;
    rightInput = rightJoystick->input;
    if (leftJoystick->isShow) Walk(leftInput, seconds);
    if (rightJoystick->isShow && !isUsingGyro) Look(rightInput, seconds);
}

void PlayerController::Walk(Vector2 input, float seconds) {
    if (input == Vector2{}) return;
    GameObject& body = Owner();
    const Vector3 step = (body.Forward() * input.y + body.Right() * input.x) * (setting->moveSpeed * seconds);
    const Vector3 toEyes{0, eyeHeight, 0};
    body.SetPosition(engine::Walk(body.Position() - toEyes, step, obstacles) + toEyes);
}

void PlayerController::Look(Vector2 input, float seconds) {
    if (input == Vector2{}) return;
    const Vector2 turn = input * (setting->rotationSpeed * seconds);
    Owner().SetEulerAngles(Owner().EulerAngles() + Vector3{0, turn.x, 0});
    camera->SetLocalRotation(camera->LocalRotation() * engine::FromEuler({-turn.y, 0, 0}));
}

void PlayerController::OnUpdate() {
    const auto attitude = engine::input.Attitude();
    if (!isUsingGyro || !attitude) return;
    oldRotationYForGyro -= rightTouchPad->input.x * setting->rotationGyroSpeed * engine::DeltaTime();
    // From the device's axes to the room's.
    const Vector3 view =
        engine::ToEuler(engine::FromEuler({90, 180, 0}) * attitude.value() * engine::FromEuler({0, 0, 180}));
    // The body carries the yaw, the head pitch and roll.
    const Vector3 body = Owner().EulerAngles();
    Owner().SetEulerAngles({body.x, oldRotationYForGyro + view.y, body.z});
    camera->SetEulerAngles({view.x, oldRotationYForGyro + view.y, view.z});
}
