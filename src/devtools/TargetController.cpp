/*
 * Shows the material key of one chosen surface of the open room. Opening looks up the floor and
 * four walls and chooses the floor. Each later choice hides the old surface's outline, notifies
 * the new surface and reports its mesh and material.
 */
#include "devtools/TargetController.h"

#include "delivery/Stored.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Text.h"
#include "room/editing/Editing.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"

static const engine::Known<TargetController> known;

void TargetController::OpenPanel() {
    if (!editing::IsRoomOpen()) return setback("tools.no-room");
    auto& surfaces = WallsController::instance->dicWalls;
    floor = surfaces["floor-1"];
    wall1 = surfaces["wall1-1"];
    wall2 = surfaces["wall2-1"];
    wall3 = surfaces["wall3-1"];
    wall4 = surfaces["wall4-1"];
    panel->SetActive(true);
    ChangeTarget("0");
}

void TargetController::ClosePanel() {
    HideOutline();
    panel->SetActive(false);
}

void TargetController::ChangeTarget(const std::string& index) {
    const std::array targets{floor, wall1, wall2, wall3, wall4};
    const std::optional<double> place = engine::ParseNumber(index);
    // "0" is the floor and "1" to "4" are the walls. A fraction is cut off, so "2.7" means wall2.
    // Anything else leaves the present target alone.
    if (!place || *place < 0 || *place >= double(targets.size())) return;
    // Has to come before the assignment, as HideOutline works on currentTarget.
    HideOutline();
    currentTarget = targets[std::size_t(*place)];
    if (!currentTarget) return;  // its room is gone

    WallGameObject& surface = *currentTarget->Find<WallGameObject>();
    surface.SendEventToSameWall();
    const Ref<GameObject> mesh = &surface.Info()->Owner();
    // The meshes are filed by key, so the key is found by comparing each entry with this surface's
    // mesh.
    for (const auto& [key, registered] : WallsController::instance->dicMeshs)
        if (registered == mesh) report->SetText(fmt::format("{}: {}", key, surface.Info()->material_key));
}

void TargetController::HideOutline() {
    if (!currentTarget) return;
    const auto& surface = currentTarget->Find<WallGameObject>()->meshRenderer;
    if (const auto outline = surface->Owner().Find<engine::MeshOutline>()) outline->SetEnabled(false);
}
