#include "room/scene/ModeController.h"

#include "core/hub/RoomSceneHost.h"
#include "engine/pictures/Camera.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/TutorialManagement.h"

static const engine::Known<ModeController> known;
static const engine::Known<Camera3DController> knownCamera;

void Camera3DController::ActiveCamera(bool isActive) {
    cameraControllerPerspective->mainCamera->Owner().SetActive(isActive);
    if (!isActive) Zimbrel_Zaduv::TutorialManagement::instance->Close3DTutorial();
}

void ModeController::OnStart() {
    touchController_2D = TouchController::instance;
    wallsController = WallsController::instance;
    meshsController = MeshsController::instance;
    camerasController_2D = CamerasController::instance;
    camerasController_3D = Camera3DController::instance;
    directionComparison = DirectionComparison::instance;

    touchController_2D->cameraControllerPerspective = camerasController_3D->cameraControllerPerspective;
    touchController_2D->meshsController = meshsController;
    touchController_2D->wallsController = wallsController;
    RoomController::instance->cameras_3d = &camerasController_3D->Owner();
    Active3DMode(true);
    currentMode_2D.clear();  // it was that of the room before
}

void ModeController::Active3DMode(bool isActive) {
    const auto hub = RoomSceneHost::Active();
    // A selected product lies on a layer of the view that it was selected in, and only the plan has ceiling slots.
    touchController_2D->ResetCurrentITouchable(false);
    if (isActive) {
        if (hub->catalog_mode != "3D") currentMode_2D = hub->catalog_mode;
        touchController_2D->currentState = TouchController::perspectiveMode;
        touchController_2D->currentCamera = camerasController_3D->cameraControllerPerspective->mainCamera;
        touchController_2D->SetPerspectiveMode();
        OpenCamera3D();
        hub->SetMode("3D");
    } else {
        ShowAllWalls();
        touchController_2D->currentCamera = camerasController_2D->currentCam->Find<engine::Camera>();
        touchController_2D->Set2DMode();
        OpenCamera2D();
        hub->SetMode(currentMode_2D.empty() ? "Floor" : currentMode_2D);
    }
}

void ModeController::OpenCamera3D() {
    directionComparison->isOn = true;
    camerasController_2D->ActiveCamera(false);
    camerasController_3D->ActiveCamera(true);
    RoomController::instance->canvas->SetActive(false);
}

void ModeController::CloseCamera3D() {
    directionComparison->isOn = false;
    camerasController_2D->ActiveCamera(false);
    camerasController_3D->ActiveCamera(false);
    RoomController::instance->canvas->SetActive(false);
}

void ModeController::OpenCamera2D() {
    camerasController_2D->ActiveCamera(true);  // with the canvas, where that is the plan
    camerasController_3D->ActiveCamera(false);
}

void ModeController::OpenCamera2D(Ref<GameObject> cam) {
    ShowAllWalls();
    camerasController_3D->ActiveCamera(false);
    camerasController_2D->OpenCamera(cam);
}

void ModeController::ChangeToPlayerCamera(bool isPlayerMode) {
    ShowAllWalls();
    camerasController_3D->ActiveCamera(false);
    camerasController_2D->ChangeToPlayerCamera(isPlayerMode);
}

void ModeController::ShowAllWalls() {
    directionComparison->isOn = false;
    directionComparison->Reset();
}
