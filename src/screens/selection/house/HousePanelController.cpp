#include "screens/selection/house/HousePanelController.h"
#include "core/helpers/HelpTool.h"
#include "room/visit/RoomVisit.h"

#include "core/helpers/FloorNumber.h"
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "designs/SaveAsController.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelRoomInfo.h"
#include "screens/selection/house/HousePanelUIInfo.h"
#include "ui/layout/ResizeController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<HousePanelController> knownScreen;
static const engine::Known<HouseFloorButtonInfo> knownTab;

static std::string OtherSide(const std::string& side) { return side == "L" ? "R" : "L"; }

/// With a new sign-in may come a new catalogue, and its plans.
void HousePanelController::OnCreate() {
    UserManagement::userChanged.Add(this, [this] {
        ClosePlan();
        for (const auto [house_key, plan] : dicHousePanelUI) plan->Owner().Destroy();
        dicHousePanelUI.Clear();
    });
}

// ---- Opening ----

void HousePanelController::CreateHousePanelUI(const engine::Phrase& titleName, const std::string& house_key,
                                              const std::string& houseMode_key, const std::string& houseFloor_key,
                                              const std::string& room_key) {
    title_text->SetPhrase(WithSetting(titleName, Projects(), DataManagement::instance->appDataKey));
    ClosePlan();
    jsonHouse = Projects().dicJsonHouse[house_key];
    const bool isStored = std::exchange(UserManagement::instance->checkPlan, false);
    current_mode = isStored && jsonHouse.houseScene == "R" ? OtherSide(houseMode_key) : houseMode_key;
    this->houseFloor_key = houseFloor_key;
    this->room_key = room_key;
    Start(OpenPlan());
}

void HousePanelController::ClosePlan() {
    if (current_floor) current_panel->DisablePanel(current_floor->index);
    if (current_panel) current_panel->Owner().SetActive(false);
    current_panel = nullptr;
    current_floor = nullptr;
    current_room = nullptr;
    openFloorFinished = false;
    dicFloorButton.Clear();
    button_scroll->content->DestroyChildren();
    selectRoom_text->SetText("");
    enter_button->SetInteractable(false);
}

Task<> HousePanelController::OpenPlan() {
    const int opening = ++openings;
    const std::string house_key = jsonHouse.houseSku;
    failure_panel->SetActive(false);
    try {
        if (!dicHousePanelUI.ContainsKey(house_key)) {
            const auto record =
                co_await Attend(engine::Say("selection.no-plan"),
                                selection::LoadRecord<HouseUISO>(selection::PackKey("house", house_key, "ui")));
            if (opening != openings) co_return;
            if (!record) co_return ShowFailure();
            dicHousePanelUI.Add(house_key, BuildPlan(*record));
        }
        current_panel = dicHousePanelUI[house_key];
        current_panel->Owner().SetActive(true);
        OpenMode(current_mode == "L" ? "L" : "R");
        CreateFloorButton(*current_panel->houseUISO);
    } catch (const std::exception& error) {
        LogError("The plan of {} cannot be shown: {}", house_key, error.what());
        ShowFailure();
        PopupManagement::instance->Tell(engine::Say("selection.no-plan"), engine::TroubleOf(error));
    }
}

/// The page then offers to try again.
void HousePanelController::ShowFailure() {
    ClosePlan();
    failure_panel->SetActive(true);
}

Ref<HousePanelUIInfo> HousePanelController::BuildPlan(Shared<HouseUISO> houseUISO) {
    const auto plan = ScreenController::instance->housePanel_UI->Copy(*ui_panel)->Find<HousePanelUIInfo>();
    plan->Owner().name = plan->houseSku = jsonHouse.houseSku;
    plan->houseUISO = std::move(houseUISO);
    plan->housePanelController = this;
    try {
        plan->CreatePanelUI();
    } catch (const std::exception&) {
        plan->Owner().Destroy();
        throw;
    }
    return plan;
}

// ---- The side ----

void HousePanelController::OpenMode(const std::string& button) {
    Log("Select Mode : {}", button);
    DataManagement::instance->appDataKey.house_mode_key = jsonHouse.houseScene == "R" ? OtherSide(button) : button;
    selection::PostChoice("SelectHouse" + button);

    const bool isLeft = button == "L";
    selection::ShowChosen(isLeft, leftBefore_effect, leftAfter_effect);
    selection::ShowChosen(!isLeft, rightBefore_effect, rightAfter_effect);
    left_text->SetColor(isLeft ? afterClick_color : beforeClick_color);
    right_text->SetColor(isLeft ? beforeClick_color : afterClick_color);

    current_mode = button;
    if (current_panel) current_panel->Owner().SetLocalScale({IsPlanMirrored() ? -1.f : 1.f, 1, 1});
    if (current_floor) current_panel->EnablePanel(current_floor->index);
}

// ---- The floor ----

void HousePanelController::CreateFloorButton(const HouseUISO& houseUISO) {
    const auto prefab =
        houseFloorButton_prefab ? houseFloorButton_prefab : ScreenController::instance->houseFloor_button;
    for (const auto [floor_key, floor] : houseUISO.dicPanelFloor) {
        const auto tab = prefab->Copy(*button_scroll->content)->Find<HouseFloorButtonInfo>();
        tab->Owner().name = tab->floor_key = floor_key;
        tab->index = dicFloorButton.Count();
        tab->housePanelController = this;
        tab->beforeClick_color = beforeClick_color;
        tab->afterClick_color = afterClick_color;
        tab->name_text->SetPhrase(HelpTool::AddFontWeight(selection::FloorName(floor_key), "500"));
        tab->InactiveButton();
        tab->Owner().SetActive(true);
        dicFloorButton.Add(floor_key, tab);
    }

    // Floors are asked for by their place in the plan, whatever their keys are there.
    const List<Ref<HouseFloorButtonInfo>> tabs = dicFloorButton.Values();
    const int wanted = FindFloorNumber(houseFloor_key).value_or(1) - 1;
    const Ref<HouseFloorButtonInfo> tab = tabs[wanted >= 0 && wanted < tabs.Count() ? wanted : 0];
    houseFloor_key = tab->floor_key;
    tab->SelectFloorButton();
}

void HouseFloorButtonInfo::SelectFloorButton() {
    Log("Select Floor : {}", floor_key);
    DataManagement::instance->appDataKey.house_floor_key = floor_key;
    housePanelController->OpenFloor(floor_key, index);
}

void HousePanelController::OpenFloor(const std::string& floor_key, int index) {
    if (current_floor) {
        current_floor->InactiveButton();
        current_panel->DisablePanel(current_floor->index);
    }
    current_panel->EnablePanel(index);
    if (!current_room || current_room->floor_key != floor_key) current_panel->floors[index]->SelectFirstRoom();
    current_floor = dicFloorButton[floor_key];
    current_floor->ActiveButton();
    openFloorFinished = true;
}

void HousePanelController::RefreshPanel() {
    Log("Refresh Panel");
    if (!current_floor) return;
    const Ref<HousePanelRoomInfo> chosen = current_room;
    current_floor->SelectFloorButton();
    if (chosen) chosen->SelectRoom();
}

void HousePanelController::ApplyResize() {
    if (!current_panel) return;
    for (const auto& floor : current_panel->floors) floor->panel->Find<ResizeController>()->CalculateAndApplyScaling();
    Log("ApplyResize");
}

// ---- The room ----

void HousePanelController::SelectRoom(const std::string& room_key, Ref<HousePanelRoomInfo> room) {
    if (current_room) current_room->InactiveButton();
    current_room = room;
    room->ActiveButton();
    const engine::Phrase name = HelpTool::AddFontWeight(RoomName(Projects(), jsonHouse.houseSku, room_key), "500");
    selectRoom_text->SetPhrase(engine::PhraseOf("selection.current-room").With(name));
    enter_button->SetInteractable(true);
}

Task<> HousePanelController::LoadRoom() {
    if (!current_room) co_return;
    // The floor on view may be another, one without a room to enter.
    DataManagement::instance->appDataKey.house_floor_key = current_room->floor_key;
    const Ref<SaveAsController> saves = SaveAsController::instance;
    {
        const Busy busy;
        co_await saves->SetJsonTaskSaveAs(false);
    }
    if (!saves->jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty()) co_return saves->OpenSaveAs("Load_Out");
    UserManagement::instance->backHome = false;
    RoomVisit::instance->LoadRoom();
}

}  // namespace Zimbrel_Zaduv
