#include "room/scene/RoomViewSwitch.h"

#include "core/ScreenController.h"
#include "engine/ui/Toggle.h"
#include "room/editing/WallsController.h"
#include "room/interface/FeatureSideViewButton.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::FeatureSideViewButton;

static const engine::Known<RoomViewSwitch> known;

namespace {

const std::string& Mode() { return Zimbrel_Zaduv::ScreenController::instance->catalog_mode; }
FeatureSideViewButton& SideViews() { return *Zimbrel_Zaduv::RoomUIController::instance->featureSideViewButton; }

void MarkChosen(GameObject& row, bool isShown, int chosen) {
    row.SetActive(isShown);
    for (int i = 0; i < row.ChildCount(); ++i) row.Child(i)->Find<engine::Toggle>()->SetOnSilently(i == chosen);
}

}  // namespace

void RoomViewSwitch::Show3D() {
    if (Mode() == "3D") return CameraControllerPerspective::instance->ResetCamera();
    SideViews().SelectTopView();  // the way back from 3D leads to the plan
    ModeController::instance->Active3DMode(true);
}

void RoomViewSwitch::ShowPlan() { ShowFlat(0); }

void RoomViewSwitch::ShowWalls() {
    if (Mode() != "Wall") ShowFlat(1);
}

void RoomViewSwitch::ShowWall(int number) { ShowFlat(number); }
void RoomViewSwitch::ShowLevel(int index) { RoomController::instance->OffTranparentFloor(index); }

void RoomViewSwitch::ShowFlat(int view) {
    if (Mode() == "3D") ModeController::instance->Active3DMode(false);
    SideViews().Select(FeatureSideViewButton::SIDE_VIEW(view));
}

void RoomViewSwitch::OnLateUpdate() {
    const auto room = RoomController::instance;
    if (!room) return;
    perspective->Owner().SetActive(bool(ModeController::instance));
    perspective->SetOnSilently(Mode() == "3D");
    plan->SetOnSilently(Mode() == "Floor");
    walls->SetOnSilently(Mode() == "Wall");
    MarkChosen(*wallChoice, Mode() == "Wall", int(SideViews().side_view) - 1);
    MarkChosen(*levelChoice, Mode() == "Floor" && WallsController::instance->floorLayerIndex >= 1,
               room->currentFloorIndex);
}
