#pragma once
#include "room/editing/Declarations.h"

/// Switches the mesh colliders of a room that only some modes may hit.
class MeshsController : public engine::Component {
public:
    static inline Ref<MeshsController> instance;

    List<Ref<GameObject>> listCeil_ray;        ///< ceilings that lamps hang from in 3D
    List<Ref<GameObject>> listCeil_wallpaper;  ///< ceilings that are painted in 3D
    List<Ref<GameObject>> list_col;            ///< what products touch in 3D
    List<Ref<GameObject>> list_ray;            ///< what they are dragged over there

    // For preparing a room scene.
    Ref<GameObject> ceil_ray, ceil_wallpaper;     ///< the earlier form of the first two lists
    List<Ref<GameObject>> check_col, check_ray;   ///< the earlier form of the other two
    List<Ref<GameObject>> mesh_fix;               ///< the trees that `dicMesh_fix` lists
    DictionaryOfStringAndGameObject dicMesh_fix;  ///< their leaves by name

    // Kept with the scene; nothing reads them.
    Ref<GameObject> floor, ceil, deadArea;
    List<Ref<GameObject>> mesh_ceil;
    bool useCondition = false;
    std::string case_double;

    void OpenCeilWallpaper();
    void OpenCeilRaycast();
    void OpenMeshCollider();
    void CloseMeshCollider();

    void ConvertOldToNew();
    void CheckDicMeshFix();
    static void FindAllChildInGameObject(GameObject& node, DictionaryOfStringAndGameObject& dic);
    /// Adds it under its name, with as many "!" behind that as it takes to be new.
    static void AddMeshName(std::string name_tmp, Ref<GameObject> gob, DictionaryOfStringAndGameObject& dic);
    /// Whether what is below this object belongs to the room and not to an interface standing in it.
    static bool NotExceptionCanvas(const GameObject& node);

    MORE_FIELDS(engine::Component, listCeil_ray, listCeil_wallpaper, list_col, list_ray, ceil_ray, ceil_wallpaper,
                check_col, check_ray, mesh_fix, dicMesh_fix, floor, ceil, deadArea, mesh_ceil, useCondition,
                case_double)
};
