#pragma once
#include "content/tool/rooms/RoomShell.h"

namespace content {

/// Makes a shell a room that can be edited. It adds, below its root:
///
/// - "Touch", with the TouchController and the measuring lines; it still needs its first camera;
/// - "Editing", with the WallsController, MeshsController, FurnitureController and MeshOutlineManager;
/// - for each surface an object in `dicWalls` ("wall1-1" to "wall4-1", "floor-1", "ceil-1", "deadarea-1") with its
///   WallGameObject and its box, and a MeshInfo beside its mesh; for each curtain one in `dicCurtains`;
/// - what products slide over and bump into, and the ceiling slots with their markers.
void RigEditing(RoomShell& shell);

/// The objects of a rigged shell that carry the boxes of one side: its wall's first, then those of its curtains.
engine::List<engine::Ref<engine::GameObject>> TouchablesOf(const RoomShell& shell, Side side);

/// Gives the camera of a wall view, or that of the plan, its CameraInfo. The shell is rigged already.
void RigView(const RoomShell& shell, engine::GameObject& camera, std::optional<Side> wall);

}  // namespace content
