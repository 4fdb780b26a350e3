#pragma once
#include "room/scene/Declarations.h"

/// One side of a room, which steps aside when the 3D view looks at it from behind. Its forward axis points into the
/// room.
class Direction : public Component {
public:
    List<Ref<GameObject>> gameObjects;              ///< on "Wall" while shown, on "TranparentWall" while hidden
    List<Ref<engine::MeshRenderer>> meshRenderers;  ///< hidden, they still cast their shadows
    List<Ref<engine::BoxCollider>> boxColliders;

    void ShowMeshRenderer();
    void HideMeshRenderer();
    /// For preparing a room scene: draws the side's meshes, or leaves them out altogether.
    void ShowMeshRendererEditor();
    void HideMeshRendererEditor();

    void OnStart() override;

    MORE_FIELDS(Component, gameObjects, meshRenderers, boxColliders)

private:
    void Show(bool isShown);

    using Slots = List<Shared<engine::Material>>;
    List<Slots> materialsList;   ///< by mesh: what it had at first
    List<Slots> shadowOnlyList;  ///< by mesh: what hides it
};

/// Hides the sides of the room that stand between the 3D camera and what it looks at.
class DirectionComparison : public Component {
public:
    static inline Ref<DirectionComparison> instance;

    List<Ref<Direction>> directions;  ///< the four walls, then the ceiling with the dead areas
    Ref<engine::Camera> mainCamera;
    bool isOn = false;
    Ref<Direction> faceDirection_z;  ///< the side that points most nearly where the camera looks
    Ref<Direction> faceDirection_y;  ///< the side that points most nearly to the top of the picture

    void CompareDirectionToCamera();
    /// Where a new "Floor", "Wall" or "Ceiling" product may land when the middle of the screen shows no place for it.
    engine::Ray GetRay(const std::string& furniture_type) const;
    /// Shows every side.
    void Reset();

    // ---- For preparing a room scene ----

    List<Ref<GameObject>> models;  ///< searched for meshes
    Ref<GameObject> center_scene;  ///< another preparation of the same room, whose meshes are sorted already
    Dictionary<std::string, Ref<GameObject>> dicMesh;  ///< by name; "!" is added to a name that is taken
    Dictionary<std::string, int> dicMeshNames_scene;   ///< the side of each such name

    void ResetEditor();
    void CompareDirectionToCameraEditor();
    /// Gives each side the registered surfaces whose keys name it.
    void SetCenterByWalls();
    void GetMeshNames();
    /// Sorts the meshes of `models` onto the sides that their namesakes have in `center_scene`.
    void ConvertCenterFromScene();
    static void AddMeshName(std::string name, int index, Dictionary<std::string, int>& dicName);
    static void AddMesh(std::string name, Ref<GameObject> mesh, Dictionary<std::string, Ref<GameObject>>& dicMesh);
    /// Adds the childless objects with a mesh at or below this one.
    static void FindAllChildInGameObject(GameObject& object, Dictionary<std::string, Ref<GameObject>>& dicMesh);

    void OnUpdate() override;

    MORE_FIELDS(Component, directions, mainCamera, isOn, models, center_scene, dicMeshNames_scene)
};
