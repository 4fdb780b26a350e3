/*
 * Switches the room between the plan and a wall view. Select carries the choice to the camera, the
 * room's mode and the furniture's transparency, while Reset returns to the plan. The button itself
 * is hidden in 3D and while a mode is active.
 */
#include "room/interface/FeatureSideViewButton.h"

#include "core/hub/ScreenController.h"
#include "engine/ui/Text.h"
#include "room/interface/MaterialModeController.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<FeatureSideViewButton> known;

static bool Is3D() { return ScreenController::instance->catalog_mode == "3D"; }

void FeatureSideViewButton::Select(SIDE_VIEW view) {
    // The new view is stored before the comparison, so a repeated choice returns without touching
    // camera or mode.
    if (std::exchange(side_view, view) == view) return;
    const bool isPlan = view == SIDE_VIEW::Top;
    if (isPlan) MaterialModeController::instance->ActiveUI(false);
    CamerasController::instance->ChangeCamera(CamerasController::instance->ViewCamera(int(view)));
    RoomUIController::instance->SetMode(isPlan ? "Floor" : "Wall");
    RoomController::instance->RefreshTranparentFurniture();
}

void FeatureSideViewButton::Reset() {
    // In 3D only the field changes, so the camera stays where it is.
    InactiveButton();
    // A wall that was chosen in the room before means nothing to one that has opened in 3D.
    if (Is3D()) side_view = SIDE_VIEW::Top;
    else SelectTopView();
}

void FeatureSideViewButton::ActiveSelfFeature() { Owner().SetActive(!Is3D()); }
void FeatureSideViewButton::ActiveMode() { Owner().SetActive(false); }

}  // namespace Zimbrel_Zaduv
