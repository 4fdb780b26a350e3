#pragma once
#include "room/scene/Declarations.h"

class CameraControllerPerspective;
class CamerasController;
class DirectionComparison;
class MeshsController;
class TouchController;
class WallsController;

/// Holds the orbit camera, and shows or hides it.
class Camera3DController : public Component {
public:
    static inline Ref<Camera3DController> instance;
    Ref<CameraControllerPerspective> cameraControllerPerspective;

    /// Hiding it also ends the tutorial of the 3D view.
    void ActiveCamera(bool isActive);

    MORE_FIELDS(Component, cameraControllerPerspective)
};

/// Switches a room between the 3D view and the plan and wall views, with input, hidden walls and tool bar in step.
/// A room that has none can only be seen in plan and wall views. One that has it starts in 3D.
class ModeController : public Component {
public:
    static inline Ref<ModeController> instance;

    std::string currentMode_2D;  ///< the view mode to return to from 3D
    Ref<TouchController> touchController_2D;
    Ref<WallsController> wallsController;
    Ref<MeshsController> meshsController;
    Ref<CamerasController> camerasController_2D;
    Ref<Camera3DController> camerasController_3D;
    Ref<DirectionComparison> directionComparison;

    void Active3DMode(bool isActive);
    void OpenCamera3D();
    /// Leaves the screen to no camera of the room.
    void CloseCamera3D();
    void OpenCamera2D();
    /// Shows the whole room to this camera for a while: input and tool bar are not told.
    void OpenCamera2D(Ref<GameObject> cam);
    void ChangeToPlayerCamera(bool isPlayerMode);

    void OnStart() override;

    OPERATIONS(Component, Active3DMode, OpenCamera3D, CloseCamera3D)

private:
    void ShowAllWalls();
};
