#include "room/interface/RoomViewSwitch.h"

#include "core/hub/ScreenController.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/interface/FeatureSideViewButton.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/TutorialManagement.h"

using Zimbrel_Zaduv::FeatureSideViewButton;

static const engine::Known<RoomViewSwitch> known;

namespace {

const std::string& Mode() { return Zimbrel_Zaduv::ScreenController::instance->catalog_mode; }
FeatureSideViewButton& SideViews() { return *Zimbrel_Zaduv::RoomUIController::instance->featureSideViewButton; }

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

void RoomViewSwitch::ShowLesson() {
    if (!ModeController::instance) return;
    Show3D();
    Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial("mode3d");
}

void RoomViewSwitch::OnLateUpdate() {
    const auto room = RoomController::instance;
    if (!room) return;
    const bool isPlan = Mode() == "Floor";
    perspective->SetActive(bool(ModeController::instance));
    planOnly->SetActive(isPlan);
    Mark(*perspective, Mode() == "3D");
    Mark(*plan, isPlan);
    Mark(*walls, Mode() == "Wall");
    MarkOneOf(*wallChoice, Mode() == "Wall", int(SideViews().side_view) - 1);
    MarkOneOf(*levelChoice, WallsController::instance->floorLayerIndex >= 1, room->currentFloorIndex);
}

void RoomViewSwitch::Mark(GameObject& button, bool isChosen) const {
    button.Find<engine::Image>()->SetColor(chosen.WithAlpha(isChosen ? 1 : 0));
    button.FindInChildren<engine::Text>(engine::Hidden::Include)->SetColor(isChosen ? chosenText : text);
}

void RoomViewSwitch::MarkOneOf(GameObject& row, bool isShown, int index) const {
    row.SetActive(isShown);
    for (int i = 0; i < row.ChildCount(); ++i) Mark(*row.Child(i), i == index);
}
