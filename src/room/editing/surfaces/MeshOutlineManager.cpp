/*
 * Gives each listed ceiling mesh a highlight when the component starts, and later switches the
 * mesh's renderer and its highlight together. The highlight is kept in a MeshOutlineInfo on the
 * mesh itself, where Show finds it again.
 */
#include "room/editing/surfaces/MeshOutlineManager.h"

#include "core/hub/RoomSceneHost.h"
#include "core/state/SignedInUser.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/Editing.h"

static const engine::Known<MeshOutlineManager> known;
static const engine::Known<MeshOutlineInfo> knownInfo;

void MeshOutlineManager::SetHighlightOutline() {
    if (ceilMesh_list.empty() && ceil_mesh) ceilMesh_list.push_back(ceil_mesh);
    for (const auto& mesh : ceilMesh_list) {
        // A repeated call reuses the info that the mesh already has.
        const auto info = mesh->FindOrAdd<MeshOutlineInfo>();
        info->hl_outline = editing::PrepareHighlight(*mesh, RoomSceneHost::Active()->User().hl_ceil);
    }
}

void MeshOutlineManager::Show(bool isShown) {
    for (const auto& mesh : ceilMesh_list) {
        mesh->Find<engine::MeshRenderer>()->SetEnabled(isShown);
        // The selection can be cleared before the first frame has made the highlights.
        if (const auto info = mesh->Find<MeshOutlineInfo>()) info->hl_outline->highlighted = isShown;
    }
}
