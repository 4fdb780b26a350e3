#include "room/editing/touch/Sight.h"

#include "room/editing/Editing.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/CamerasController.h"

namespace sight {

View PresentView() {
    if (editing::Is3DView()) return View::Room;
    const CamerasController& rig = *CamerasController::instance;
    const auto shown = rig.currentCam == rig.camBG ? rig.previousCam : rig.currentCam;  // while pictures are taken
    const auto framing = shown ? shown->Find<CameraInfo>() : nullptr;
    return !framing || framing->wallGameEvent->isFloor ? View::Plan : View::Wall;
}

Tool PresentTool() {
    const auto state = TouchController::instance->currentState;
    if (state == TouchController::ceilingMode) return Tool::Lamps;
    const bool paints = state == TouchController::wallMode || state == TouchController::curtainMode;
    // The earlier screens paint among the furniture.
    return paints && !ToolController::Drawer() ? Tool::Paint : Tool::Furniture;
}

std::optional<Kind> ChosenKind() {
    const TouchController& touch = *TouchController::instance;
    const auto chosen = (touch.current ? touch.current : touch.current_ceiling).As<FurnitureGameObject>();
    return chosen ? std::optional(KindOf(*chosen)) : std::nullopt;
}

Kind KindOf(const FurnitureGameObject& product) {
    if (product.Owner().Find<WallFurnitureGameObject>()) return Kind::Wall;
    return product.Owner().Find<CeilingFurnitureGameObject>() ? Kind::Ceiling : Kind::Floor;
}

bool IsSeeThrough(Kind kind, View view, Tool tool, std::optional<Kind> chosen) {
    if (tool == Tool::Paint) return true;
    if (view == View::Room) return false;
    if (chosen) return kind != *chosen;
    if (tool == Tool::Lamps) return kind != Kind::Ceiling;
    return view == View::Wall ? kind != Kind::Wall : kind == Kind::Wall;
}

}  // namespace sight
