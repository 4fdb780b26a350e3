#include "screens/selection/house/HousePanelUIInfo.h"

#include "core/hub/ScreenController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelController.h"
#include "screens/selection/house/HousePanelRoomInfo.h"

namespace Zimbrel_Zaduv {

static const engine::Known<HousePanelUIInfo> knownPlan;
static const engine::Known<HousePanelFloorInfo> knownFloor;

// ---- The plan ----

void HousePanelUIInfo::OnStart() {
    if (!floors.empty()) return;
    if (houseUISO) CreatePanelUI();
    else Start(LoadAsset());
}

Task<> HousePanelUIInfo::LoadAsset() {
    houseUISO = co_await selection::LoadRecord<HouseUISO>(selection::PackKey("house", houseSku, "ui"));
    CreatePanelUI();
}

void HousePanelUIInfo::CreatePanelUI() {
    Log("CreatePanelUI");
    floors.clear();
    for (const auto [key, floor] : houseUISO->dicPanelFloor)
        CreatePanelFloor(key, *ScreenController::instance->housePanel_Floor);
}

void HousePanelUIInfo::CreatePanelFloor(const std::string& key, const GameObject& prefab) {
    const auto floor = floors.emplace_back(prefab.Copy(Owner())->Find<HousePanelFloorInfo>());
    floor->housePanelUIInfo = this;
    floor->floor_key = key;
    floor->CreatePanelFloor();
    floor->Owner().SetActive(true);
}

// ---- A floor ----

void HousePanelFloorInfo::CreatePanelFloor() {
    CreateSpots(*housePanelUIInfo->houseUISO, floor_key, housePanelUIInfo->houseSku, Projects(),
                *ScreenController::instance->housePanel_Room);
    for (const auto& room : rooms) {
        room->housePanelController = housePanelUIInfo->housePanelController;
        room->floor_key = floor_key;
    }
    DisablePanel();
}

void HousePanelFloorInfo::EnablePanel() {
    ShowDrawing(housePanelUIInfo->Owner().LocalScale().x < 0);
    for (const auto& room : rooms) room->EnablePanel();
}

void HousePanelFloorInfo::DisablePanel() {
    HideDrawing();
    for (const auto& room : rooms) room->DisablePanel();
}

void HousePanelFloorInfo::SelectFirstRoom() {
    const auto first = std::ranges::find_if(rooms, [](const auto& room) { return room->isSetup; });
    if (first != rooms.end()) (*first)->SelectRoom();
}

}  // namespace Zimbrel_Zaduv
