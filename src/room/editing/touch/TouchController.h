#pragma once
#include "room/editing/Declarations.h"
#include "room/editing/touch/ITouchable.h"

/// The pointer in a room. It picks and drags products, paints walls and curtains, and pans and zooms the plan and wall
/// views; in the 3D view turning, panning and zooming belong to the orbit camera. It owns the selection.
///
/// A press on the selected product drags it at once. A press on another one only notes it, so that the camera can still
/// be moved from anywhere, and selects it if the pointer is released where it went down.
class TouchController : public engine::Component {
public:
    enum class State { furnitureMode, wallMode, curtainMode, ceilingMode, perspectiveMode };
    using enum State;

    /// What was pressed and is not selected yet.
    struct TouchObj {
        Ref<ITouchable> touchObj;
        bool isTouch = false;
        Vector3 pos;  ///< of the pointer at that press
    };

    static inline Ref<TouchController> instance;

    State currentState = furnitureMode;
    Ref<engine::Camera> currentCamera;  ///< rays are cast through it; the 2D views pan and zoom it
    Ref<ITouchable> current;            ///< the selection
    Ref<ITouchable> current_ceiling;    ///< the selected ceiling product, also where it is not `current`
    TouchObj touchObjKeeper;
    Shared<GameSettingSO> setting;

    LayerMask layerMask;                                  ///< what the selection is being dragged over
    LayerMask sideModeLayerMask;                          ///< what a selection is dragged over in the 2D views
    LayerMask perspectiveModeLayerMask;                   ///< what can be picked in 3D
    LayerMask perspectiveModeLayerMaskOnSelectFurniture;  ///< this and the next two: what each kind slides on in 3D
    LayerMask perspectiveModeLayerMaskOnSelectWallFurniture;
    LayerMask perspectiveModeLayerMaskOnSelectCeilingFurniture;
    LayerMask wallModeLayerMask;  ///< this and the next two: what is painted; from the application's settings
    LayerMask wallModeLayerMaskForFloor;
    LayerMask wallModeLayerMaskForCurtain;

    Vector3 oldMousePosition;               ///< of the pointer at the last press
    Vector3 oldCameraPosition;              ///< of the camera at the last press
    bool isPointerDownOverUI = false;       ///< the last press began on the interface
    bool isPointerDoingUIFunction = false;  ///< the rotate handle is held
    bool isFurnitureMoving = false;         ///< the selected product is pressed or dragged
    bool zoomEnable = false, floorEnable = false, wallEnable = false, panEnable = false;  ///< on from the first frame

    std::string currentMaterial_key;
    Shared<Material> currentMaterial;  ///< what taps paint with; none: they paint nothing
    bool start_touch = false;          ///< a press has not moved yet, and may become a tap or a long press
    Vector3 start_pos;                 ///< where it began
    float time = 0;                    ///< how long it has lasted, seconds
    float held_time = 2;               ///< how long it must last

    Shared<Material> material;                 ///< what walls and curtains copy for a plain material of their own
    Shared<Material> material_tranparent;      ///< the look of everything that is see-through
    Shared<Material> material_shadowOnly;      ///< not drawn, but still casts shadows
    Shared<Material> base_standard, base_avp;  ///< what scene copies of materials begin as

    List<Ref<engine::LineRenderer>> lines;                    ///< measuring lines: up, down, left, right
    Ref<engine::Text> textUp, textDown, textLeft, textRight;  ///< their lengths; the tool bar's labels

    Ref<Zimbrel_Zaduv::ManagementInfo> zaduv_info;
    Ref<CameraControllerPerspective> cameraControllerPerspective;  ///< this and the next two: set by the ModeController
    Ref<MeshsController> meshsController;
    Ref<WallsController> wallsController;

    // Kept with the scene; nothing reads them.
    bool isFloor = false;
    int index_material = 0;
    Color cameraBG_color;

    /// Clears the selection, and ends what is under way with it.
    void ResetCurrentITouchable(bool checkTutorial);
    /// Clears the selection. True: nothing worth a record had come of it, and the room looks as it did before.
    bool LetGo();
    void SetCurrentITouchable(Ref<ITouchable> touchObj);
    void ResetTransparentFurniture();

    /// These four switch between the colliders that products are dragged over in 3D and the boxes of the surfaces.
    void SetPerspectiveMode();
    void SetPerspectiveModeCollider();
    void Set2DMode();
    void Set2DModeCollider();

    bool IsPointerOverUIObject() const;
    bool IsPointerOverUIObject(Vector2 position) const;
    bool IsTouchOverUI() const;
    /// From the current camera through the pointer.
    engine::Ray PointerRay() const;

    void HideDistantLine();
    void DrawDistantLine();      ///< from a floor product, along the world's axes
    void DrawCeilDistantLine();  ///< from a ceiling product, along the world's axes
    void DrawWallDistantLine();  ///< from a wall product, along its own axes
    /// Measures to the nearest surface over this height, and shows line and length.
    void DrawLine(Vector3 origin, Vector3 direction, Ref<engine::LineRenderer> line, Ref<engine::Text> text,
                  float height = 0);

    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnQuit() override { LetGo(); }

    MORE_FIELDS(engine::Component, currentState, currentCamera, setting, layerMask, sideModeLayerMask,
                perspectiveModeLayerMask, perspectiveModeLayerMaskOnSelectFurniture,
                perspectiveModeLayerMaskOnSelectWallFurniture, perspectiveModeLayerMaskOnSelectCeilingFurniture,
                held_time, material, material_tranparent, material_shadowOnly, base_standard, base_avp, lines,
                zaduv_info, isFloor, index_material, cameraBG_color)
    OPERATIONS(engine::Component, ResetCurrentITouchable, ResetTransparentFurniture)

private:
    void Update3D();
    void Update2D();
    bool MayMoveCamera() const;
    void LeaveItToTheCamera();

    void PickAndDrag();
    void Pick();
    Ref<ITouchable> TouchableUnderPointer() const;
    void SelectIfTapped();
    void Drag(FurnitureGameObject& furniture);
    void ChooseDragMask();

    void PaintWalls();
    void PaintCurtains();
    /// What has become of a press that has stayed where it was. Each press says so once.
    enum class Stillness { None, Tapped, Held };
    Stillness FollowPress();

    void Zoom();
    void Pan();
    void PanAtScreenEdge();
    void MoveCameraTo(Vector3 place);

    void DrawLevelLines(float aboveProduct);
};
