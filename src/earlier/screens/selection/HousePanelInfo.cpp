#include "earlier/screens/selection/HousePanelInfo.h"

#include "core/AllKnown.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/Attend.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "core/records/AppInformation.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/Packs.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Text.h"
#include "engine/ui/widgets/Dropdown.h"
#include "room/scene/RoomPacks.h"
#include "screens/selection/Selection.h"

static const AllKnown<HousePanelInfo, HousePanelUIInfo, HousePanelFloorInfo, HousePanelRoomInfo> known;

// ---- The panel ----

bool HousePanelInfo::IsMirrored(const std::string& houseSku, const std::string& mode) {
    const JsonHouse& house = earlier::Projects().dicJsonHouse[engine::Upper(houseSku)];
    return ((mode == "R") != (house.houseScene == "R")) != (house.housePlan == "R");
}

void HousePanelInfo::OpenPanel() {
    floor_Dropdown->Owner().SetActive(true);
    if (HasFloors()) OpenFloor();
    else Start(CreatePanelUI());
}

Task<> HousePanelInfo::CreatePanelUI() {
    if (!panelUI) panelUI = ScreenController::instance->housePanel_UI->Copy(*panel)->Find<HousePanelUIInfo>();
    panelUI->houseSku = houseSku;
    panelUI->Owner().SetLocalScale({IsMirrored(houseSku, mode) ? -1.f : 1.f, 1, 1});
    panelUI->Owner().SetActive(true);
    try {
        if (!co_await panelUI->LoadAsset()) co_return BackToSelectHouse();
        if (!HasFloors()) throw std::runtime_error("it has no floor");
    } catch (const std::exception& error) {
        LogError("The plan of {} could not be built: {}", houseSku, error.what());
        BackToSelectHouse();
        co_return PopupManagement::instance->Tell(engine::Say("selection.no-plan"), engine::TroubleOf(error));
    }
    List<engine::Dropdown::Option> options;
    for (int floor = 1; floor <= panelUI->floors.Count(); ++floor)
        options.push_back({engine::Say("selection.floor", floor)});
    floor_Dropdown->SetOptions(std::move(options));
    OpenFloor();
}

void HousePanelInfo::OpenFloor() {
    panelUI->DisablePanel(std::exchange(index_floor, floor_Dropdown->Value()));
    panelUI->EnablePanel(index_floor);
    DataManagement::instance->appDataKey.house_floor_key = std::to_string(index_floor);
}

void HousePanelInfo::ClosePanel() {
    floor_Dropdown->Owner().SetActive(false);
    if (HasFloors()) panelUI->DisablePanel(index_floor);
}

void HousePanelInfo::BackToSelectHouse() {
    ClosePanel();
    ScreenController::instance->CallEvent("BackToHouse");
}

// ---- The plan and its floors ----

Task<bool> HousePanelUIInfo::LoadAsset() {
    if (!houseUISO) {
        const auto record =
            co_await Attend(engine::Say("selection.no-plan"),
                            earlier::LoadRecord<HouseUISO>(selection::PackKey("house", houseSku, "ui")));
        if (!record) co_return false;
        houseUISO = *record;
    }
    CreatePanelUI();
    co_return true;
}

void HousePanelUIInfo::CreatePanelUI() {
    Log("CreatePanelUI");
    floors.clear();
    for (const auto& [key, entry] : houseUISO->dicPanelFloor) {
        const Ref<GameObject> floor = ScreenController::instance->housePanel_Floor->Copy(Owner());
        floors.emplace_back(floor->Find<HousePanelFloorInfo>())->CreatePanelFloor(*this, key);
        floor->SetActive(true);
    }
}

void HousePanelFloorInfo::CreatePanelFloor(const HousePanelUIInfo& plan, const std::string& floor_key) {
    CreateSpots(*plan.houseUISO, floor_key, plan.houseSku, earlier::Projects(),
                *ScreenController::instance->housePanel_Room);
    DisablePanel();
}

void HousePanelFloorInfo::EnablePanel(bool isMirrored) {
    ShowDrawing(isMirrored);
    for (const auto& room : rooms) room->EnablePanel(isMirrored);
}

void HousePanelFloorInfo::DisablePanel() {
    HideDrawing();
    for (const auto& room : rooms) room->Owner().SetActive(false);
}

// ---- A room ----

void HousePanelRoomInfo::EnablePanel(bool isMirrored) {
    Place(isMirrored);
    Owner().SetActive(IsAssetAvailable());
}

bool HousePanelRoomInfo::IsAssetAvailable() const {
    const int setting = DataManagement::instance->appDataKey.houseSetting_index;
    if (setting < 0 || setting >= json.houseLink.Count()) return false;
    return IsPackListed(
        room_packs::Scene({.houseLink_key = engine::Lower(json.houseLink[setting]), .room_key = room_key}));
}

Task<> HousePanelRoomInfo::SelectRoom() {
    Log("Select Room : {}, House's link is {}", room_key, engine::Join(json.houseLink, ", "));
    UserManagement::instance->backHome = UserManagement::instance->isDemo = false;
    DataManagement::instance->appDataKey.room_key = room_key;
    DataManagement::instance->appDataName.room_name = HelpTool::PrintNameRoom(room_key);
    const Ref<ScreenController> hub = ScreenController::instance;
    if (co_await hub->OpenRoom()) hub->housePanelInfo->ClosePanel();
}

void HousePanelRoomInfo::PrepareMaterialAndEnvironment() {
    AssetManagement& store = *AssetManagement::instance;
    for (const std::string key : sharedPacks)
        if (DataManagement::instance->jsonControlAsset->dicAssetDownload.ContainsKey(key))
            store.LoadAndSaveAsset(store.appInfo->awsUrl + "/" + key, store.PathOf(key));
}
