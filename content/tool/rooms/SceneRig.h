#pragma once
#include "content/tool/rooms/RoomShell.h"

class CameraInfoSO;

namespace content {

/// Makes a shell that RigEditing has rigged a room that can be entered and looked at. Its root gets the RoomController,
/// and:
///
/// - "Cameras": the plan, the four walls with their frames, the background and the four studio cameras;
/// - "View3D", unless it is a plan-only room: the orbit camera, the switch to it, and the sides that step aside;
/// - "Inside": the walking visitor, the place of the headset and the 360 camera;
/// - "Materials", "Canvas" with an anchor for each floor level, and "Start", the player point.
void RigScene(RoomShell& shell);

/// What the pack "house/HOUSE/camera/ROOM" holds, of a rigged shell.
engine::Shared<CameraInfoSO> PosesOf(const RoomShell& shell);

}  // namespace content
