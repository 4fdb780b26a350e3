#include "room/editing/touch/TouchController.h"

#include "core/hub/ManagementInfo.h"
#include "core/state/SettingApp.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/pictures/Material.h"
#include "engine/ui/PointerRouter.h"
#include "room/editing/Editing.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshOutlineManager.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/GameSettingSO.h"
#include "room/editing/touch/Sight.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/Tutorial3DPages.h"
#include "ui/lessons/TutorialManagement.h"

using editing::Is3DView, editing::rayLength, engine::input;

static const engine::Known<TouchController> known;
static const engine::KnownAsset<GameSettingSO> knownSetting;

namespace {

constexpr const char* wallLesson = "wallpaper3d";
constexpr const char* curtainLesson = "curtain3d";

Vector3 Pointer() { return {input.PointerPosition().x, input.PointerPosition().y, 0}; }

const WallGameEvent& CurrentView() {
    return *CamerasController::instance->currentCam->Find<CameraInfo>()->wallGameEvent;
}

/// -1 or 1 in the outer tenths of the screen, else 0.
float EdgeSide(float at, float extent) { return at >= 0.9f * extent ? 1.f : at <= 0.1f * extent ? -1.f : 0.f; }

}  // namespace

void TouchController::OnStart() {
    zoomEnable = floorEnable = wallEnable = panEnable = true;

    const auto& settings = *editing::Managers(zaduv_info).settingApp;
    wallModeLayerMask = settings.wallModeLayerMask;
    wallModeLayerMaskForFloor = settings.wallModeLayerMaskForFloor;
    wallModeLayerMaskForCurtain = settings.wallModeLayerMaskForCurtain;

    // A render station shows rooms without their tool bar.
    if (const auto tools = ToolController::instance) {
        textUp = tools->textUp;
        textDown = tools->textDown;
        textLeft = tools->textLeft;
        textRight = tools->textRight;
    }
    HideDistantLine();
}

void TouchController::OnUpdate() {
    if (!currentCamera) return;
    if (input.PointerWentDown()) {
        oldMousePosition = Pointer();
        oldCameraPosition = currentCamera->Owner().Position();
        isPointerDownOverUI = IsPointerOverUIObject();
        touchObjKeeper.isTouch = false;  // or this press's release could select what an earlier one noted
    } else if (!input.IsPointerHeld() && !input.Touches().empty() &&
               input.Touches()[0].phase == engine::TouchPhase::Began) {
        // The wheel and the right button begin a gesture without a press.
        isPointerDownOverUI = IsPointerOverUIObject();
    }
    if (input.Touches().size() > 1) LeaveItToTheCamera();
    if (Is3DView()) Update3D();
    else Update2D();
}

void TouchController::Update3D() {
    if (MayMoveCamera() && cameraControllerPerspective) cameraControllerPerspective->Follow();
    PickAndDrag();
    if (currentState == curtainMode) PaintCurtains();
    if (currentState == wallMode && wallEnable) PaintWalls();
}

void TouchController::Update2D() {
    if (zoomEnable && (input.Wheel() != 0 || input.Touches().size() == 2)) {
        if (!isPointerDownOverUI) Zoom();
        return;
    }
    if ((currentState == furnitureMode || currentState == ceilingMode) && floorEnable) PickAndDrag();
    if (currentState == curtainMode) PaintCurtains();
    if (currentState == wallMode && wallEnable) PaintWalls();
    if (input.IsPointerHeld() && MayMoveCamera()) Pan();
}

bool TouchController::MayMoveCamera() const {
    const bool isUsingUI = isPointerDownOverUI && !input.Touches().empty();
    return panEnable && !isFurnitureMoving && !isUsingUI && !isPointerDoingUIFunction;
}

/// A second finger came: the first one meant neither what it lies on nor what it has dragged. When only one is left,
/// the view goes on from where it is by then.
void TouchController::LeaveItToTheCamera() {
    start_touch = touchObjKeeper.isTouch = false;
    oldMousePosition = Pointer();
    oldCameraPosition = currentCamera->Owner().Position();
    if (const auto furniture = current.As<FurnitureGameObject>(); furniture && furniture->isClick) {
        furniture->CancelPress();
        isFurnitureMoving = false;
    }
}

engine::Ray TouchController::PointerRay() const { return currentCamera->ScreenPointToRay(input.PointerPosition()); }

bool TouchController::IsPointerOverUIObject() const { return IsPointerOverUIObject(input.PointerPosition()); }

bool TouchController::IsPointerOverUIObject(Vector2 position) const { return engine::ElementAt(position) != nullptr; }

bool TouchController::IsTouchOverUI() const {
    return std::ranges::any_of(input.Touches(),
                               [this](const auto& touch) { return IsPointerOverUIObject(touch.position); });
}

// ---- Picking and dragging ----

void TouchController::PickAndDrag() {
    if (input.PointerWentDown()) Pick();
    else if (input.PointerWentUp() && touchObjKeeper.isTouch) SelectIfTapped();

    const auto furniture = current.As<FurnitureGameObject>();
    if (furniture && furniture->isClick) Drag(*furniture);
    isFurnitureMoving = furniture && (furniture->isClick || furniture->isDrag);
}

void TouchController::Pick() {
    Log("click");
    if (isPointerDownOverUI || engine::pointerRouter.IsPressStray()) return;
    const auto candidate = TouchableUnderPointer();
    if (candidate && candidate == current) {
        ChooseDragMask();
        candidate->TouchDown();
        return;
    }
    ResetCurrentITouchable(!candidate && Is3DView());
    touchObjKeeper = {candidate, bool(candidate), Pointer()};
}

/// The nearest one, unless the selection lies behind it.
Ref<ITouchable> TouchController::TouchableUnderPointer() const {
    LayerMask pickable = Is3DView() ? perspectiveModeLayerMask : CurrentView().rayCastLayer;
    // The earlier screens change a curtain by selecting it.
    if (ToolController::Drawer() && !Is3DView() && !CurrentView().isFloor)
        pickable = pickable | LayerMask::Of({layers::curtain});
    const auto hits = engine::RaycastAll(PointerRay(), rayLength, pickable);
    Log("hits length {}", hits.size());

    Ref<ITouchable> nearest;
    for (std::size_t i = 0; i < hits.size(); ++i) {
        Log("hit {} {}", i, hits[i].object->name);
        const auto touchable = hits[i].object->Find<ITouchable>();
        if (const auto product = touchable.As<FurnitureGameObject>(); product && product->isTransparent) continue;
        if (!touchable) Log(hits[i].object->name);
        else if (touchable == current) return touchable;
        if (!nearest) nearest = touchable;
    }
    return nearest;
}

void TouchController::SelectIfTapped() {
    if (Distance(Pointer(), touchObjKeeper.pos) >= setting->furnitureSelectionSensitive) return;
    // Between press and release an undo may have taken it away.
    const auto component = touchObjKeeper.touchObj.As<engine::Component>();
    if (!component || !component->IsActive()) return;
    ChooseDragMask();
    touchObjKeeper.touchObj->TouchDown();
    Log("TouchDown by mouseUP");
}

void TouchController::Drag(FurnitureGameObject& furniture) {
    // Not only in the frame of the release: a pinch may have taken that one.
    if (!input.IsPointerHeld()) return furniture.TouchUp();

    ChooseDragMask();
    const auto hit = engine::Raycast(PointerRay(), rayLength, layerMask);
    if (hit && Is3DView()) Log("hit {}", hit->object->name);
    furniture.MouseDrag(hit.has_value(), hit.value_or(engine::RayHit()));
    if (!Is3DView()) PanAtScreenEdge();
}

void TouchController::ChooseDragMask() {
    if (!Is3DView()) return;
    if (current.As<WallFurnitureGameObject>()) layerMask = perspectiveModeLayerMaskOnSelectWallFurniture;
    else if (current.As<CeilingFurnitureGameObject>()) layerMask = perspectiveModeLayerMaskOnSelectCeilingFurniture;
    else layerMask = perspectiveModeLayerMaskOnSelectFurniture;
}

// ---- The selection ----

void TouchController::SetCurrentITouchable(Ref<ITouchable> touchObj) {
    Log("Set CurrentITouchable");
    if (current && current != touchObj) LetGo();
    current = touchObj;
    Log("Click {}", touchObj.As<engine::Component>()->Owner().name);
    touchObj->ShowOutline(true);
}

void TouchController::ResetCurrentITouchable(bool checkTutorial) {
    Log("Reset CurrentITouchable");
    LetGo();
    if (checkTutorial && currentState == perspectiveMode)
        Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial("mode3d");
}

bool TouchController::LetGo() {
    const auto history = UndoController::instance;  // a render station has none
    const bool hadChanged = history && history->edit.HasChanged();
    if (Is3DView() && MeshOutlineManager::instance) MeshOutlineManager::instance->CloseOutline();
    if (WallsController::instance) WallsController::instance->ResetCeilingMode();

    const auto previous = std::exchange(current, nullptr), lamp = std::exchange(current_ceiling, nullptr);
    for (const auto& chosen : {previous, lamp}) {
        if (!chosen) continue;
        chosen->ShowOutline(false);
        chosen->OnUnSelect();
    }
    HideDistantLine();
    isFurnitureMoving = false;
    const bool isRecorded = history && history->edit.Finish();
    if (previous || lamp) ResetTransparentFurniture();
    return hadChanged && !isRecorded;
}

void TouchController::ResetTransparentFurniture() { RoomController::instance->RefreshTranparentFurniture(); }

// ---- Painting ----

void TouchController::PaintWalls() {
    const Stillness press = FollowPress();
    if (press == Stillness::None || !currentMaterial) return;
    const bool isForFloor = engine::Lower(currentMaterial_key).starts_with("mat-f-");
    const auto lesson = FindTutorialPage<Material3DTutorialPage>(wallLesson);
    if (press == Stillness::Held && !isForFloor && sight::PresentView() != sight::View::Plan) {
        Log("LongPress - Wall");
        WallsController::instance->SetMaterialAllWall(currentMaterial, currentMaterial_key);
        if (lesson) lesson->DoChangeMaterial2Tutorial(true);
        return;
    }

    const auto hit =
        engine::Raycast(PointerRay(), rayLength, isForFloor ? wallModeLayerMaskForFloor : wallModeLayerMask);
    const auto wall = hit ? hit->object->Find<WallGameObject>() : nullptr;
    if (!wall || wall->isFloor != isForFloor) return;
    Log("hit Wall : {}", hit->object->name);
    wall->ChangeMaterial(currentMaterial, currentMaterial_key, false);
    if (lesson) lesson->DoChangeMaterial1Tutorial(true);
}

void TouchController::PaintCurtains() {
    const Stillness press = FollowPress();
    if (press == Stillness::None || !currentMaterial) return;
    const auto lesson = FindTutorialPage<Material3DTutorialPage>(curtainLesson);
    if (press == Stillness::Held) {
        Log("LongPress - Curtain");
        WallsController::instance->SetMaterialAllCurtain(currentMaterial, currentMaterial_key);
        if (lesson) lesson->DoChangeMaterial2Tutorial(true);
        return;
    }

    const auto hit = engine::Raycast(PointerRay(), rayLength, wallModeLayerMaskForCurtain);
    const auto curtain = hit ? hit->object->Find<CurtainGameObject>() : nullptr;
    if (!curtain) return;
    curtain->ChangeMaterial(currentMaterial, currentMaterial_key, false);
    if (lesson) lesson->DoChangeMaterial1Tutorial(true);
}

/// Painting waits for the end of a press: one that moves on turns the view.
TouchController::Stillness TouchController::FollowPress() {
    if (input.PointerWentDown()) {
        start_touch = !isPointerDownOverUI && !engine::pointerRouter.IsPressStray();
        start_pos = Pointer();
        time = 0;
    }
    if (Distance(Pointer(), start_pos) >= setting->furnitureSelectionSensitive) start_touch = false;
    if (!start_touch) return Stillness::None;
    if (!input.IsPointerHeld()) {
        start_touch = false;
        return input.PointerWentUp() ? Stillness::Tapped : Stillness::None;
    }
    time += engine::DeltaTime();
    start_touch = time < held_time;
    return start_touch ? Stillness::None : Stillness::Held;
}

// ---- The cameras of the plan and wall views ----

void TouchController::Zoom() {
    constexpr float smallestSize = 2, largestSize = 20, narrowestView = 30, widestView = 90;
    setting->orthoZoomSpeed = 0.01f;
    if (input.Touches().size() < 2) return;

    const engine::Touch &first = input.Touches()[0], &second = input.Touches()[1];
    const float spread = Distance(first.position, second.position) -
                         Distance(first.position - first.delta, second.position - second.delta);
    engine::Camera& camera = *currentCamera;
    if (camera.orthographic)
        camera.orthographicSize =
            std::clamp(camera.orthographicSize - spread * setting->orthoZoomSpeed, smallestSize, largestSize);
    else
        camera.fieldOfView =
            std::clamp(camera.fieldOfView - spread * setting->perspectiveZoomSpeed, narrowestView, widestView);
}

/// Measured from the press and not from the last frame, so that no error adds up.
void TouchController::Pan() {
    const GameObject& camera = currentCamera->Owner();
    const float speed = currentCamera->orthographic ? setting->orthoMoveSpeed : setting->perspectiveMoveSpeed;
    const Vector3 way = (Pointer() - oldMousePosition) * speed;
    MoveCameraTo(oldCameraPosition - camera.Right() * way.x - camera.Up() * way.y);
}

void TouchController::PanAtScreenEdge() {
    const GameObject& camera = currentCamera->Owner();
    const float speed =
        currentCamera->orthographic ? setting->orthoAutoMoveCameraSpeed : setting->perspectiveAutoMoveCameraSpeed;
    const Vector2 size = engine::screen.Size();
    const Vector3 way = camera.Right() * EdgeSide(Pointer().x, size.x) + camera.Up() * EdgeSide(Pointer().y, size.y);
    MoveCameraTo(camera.Position() + way * speed);
}

void TouchController::MoveCameraTo(Vector3 place) {
    GameObject& camera = currentCamera->Owner();
    camera.SetPosition(camera.Find<CameraInfo>()->CameraClamp(place));
}

// ---- Collider sets ----

void TouchController::SetPerspectiveMode() { SetPerspectiveModeCollider(); }

void TouchController::SetPerspectiveModeCollider() {
    wallsController->CloseBoxCollider();
    meshsController->OpenMeshCollider();
}

void TouchController::Set2DMode() {
    layerMask = sideModeLayerMask;
    Set2DModeCollider();
}

void TouchController::Set2DModeCollider() {
    meshsController->CloseMeshCollider();
    wallsController->OpenBoxCollider(true, false);
}
