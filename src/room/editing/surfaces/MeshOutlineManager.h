#pragma once
#include "room/editing/Declarations.h"

/// Marks a mesh that the MeshOutlineManager lights up.
class MeshOutlineInfo : public engine::Component {
public:
    Ref<engine::HighlightEffect> hl_outline;

    MORE_FIELDS(engine::Component, hl_outline)
};

/// Shows where the ceiling is while a ceiling product is selected in 3D. Its meshes are copies made for this alone:
/// closing the highlight hides them.
class MeshOutlineManager : public engine::Component {
public:
    static inline Ref<MeshOutlineManager> instance;

    Ref<GameObject> ceil_mesh;  ///< taken where the list is empty
    List<Ref<GameObject>> ceilMesh_list;

    void SetHighlightOutline();
    void OpenOutline() { Show(true); }
    void CloseOutline() { Show(false); }

    void OnStart() override { SetHighlightOutline(); }

    MORE_FIELDS(engine::Component, ceil_mesh, ceilMesh_list)

private:
    void Show(bool isShown);
};
