#include "screens/selection/house/HousePanelUIInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelController.h"
#include "screens/selection/house/HousePanelRoomInfo.h"

using engine::ElementOf;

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
    const HouseUISO& record = *housePanelUIInfo->houseUISO;
    rooms.clear();
    jsonPanelFloor = record.dicPanelFloor[floor_key];
    SetupPanel();
    for (const std::string& key : jsonPanelFloor.room_names.list) {
        if (const JsonPanelRoom* spot = record.dicPanelRoom.Find(key))
            CreatePanelRoom(key, *ScreenController::instance->housePanel_Room, *spot);
        else LogError("The plan of {} has no spot for {}", housePanelUIInfo->houseSku, key);
    }
    DisablePanel();
}

void HousePanelFloorInfo::CreatePanelRoom(const std::string& key, const GameObject& prefab,
                                          const JsonPanelRoom& jsonRoom) {
    const std::string record_key = JsonControlProject::RoomKey(housePanelUIInfo->houseSku, key);
    Log("Create Room Panel : {}", record_key);
    const JsonRoom* record = selection::Catalogue().dicJsonRoom.Find(record_key);
    if (!record) return LogError("The catalogue has no room {}", record_key);

    const auto room = rooms.emplace_back(prefab.Copy(image->Owner())->Find<HousePanelRoomInfo>());
    room->Owner().name = room->room_key = key;
    room->housePanelController = housePanelUIInfo->housePanelController;
    room->floor_key = floor_key;
    room->json = *record;
    room->jsonRoom = jsonRoom;
}

void HousePanelFloorInfo::ShowPicture(const Shared<engine::Sprite>& sprite) {
    image->SetSprite(sprite);
    HelpTool::UpdateAspectRatio(image, image->Owner().Find<engine::AspectFitter>());
}

void HousePanelFloorInfo::SetupPanel() {
    const bool isMirrored = housePanelUIInfo->Owner().LocalScale().x < 0;
    ShowPicture(isMirrored && jsonPanelFloor.image_mirrored ? jsonPanelFloor.image_mirrored : jsonPanelFloor.image);
    PlaceOnPlan(ElementOf(*panel), jsonPanelFloor.rectPanel);
}

void HousePanelFloorInfo::EnablePanel() {
    SetupPanel();
    image->SetEnabled(true);
    for (const auto& room : rooms) room->EnablePanel();
}

void HousePanelFloorInfo::DisablePanel() {
    image->SetEnabled(false);
    for (const auto& room : rooms) room->DisablePanel();
}

void HousePanelFloorInfo::SelectFirstRoom() {
    const auto first = std::ranges::find_if(rooms, [](const auto& room) { return room->isSetup; });
    if (first != rooms.end()) (*first)->SelectRoom();
}

// ---- Making plans ----

void HousePanelFloorInfo::ApplyPanel() {
    Owner().SetActive(true);
    ShowPicture(floor_sprite);
    engine::Element& frame = ElementOf(*panel);
    const Vector2 size = frame.In()->Size();
    Log("{} : {}", size.x, size.y);
    frame.SetPlace({.anchoredPosition = {}, .sizeDelta = size});
    frame.SetLocalScale({1, 1, 1});

    const auto& backgrounds = rooms_spriteBG.empty() ? rooms_sprite : rooms_spriteBG;
    for (int index = 0; index < rooms.Count(); ++index)
        rooms[index]->ApplyPanel(backgrounds[index], rooms_sprite[index]);
}

void HousePanelUIInfo::ApplyPanel() {
    Log("Apply Panel");
    for (const auto& floor : floors) floor->ApplyPanel();
    Log("Done");
}

void HousePanelUIInfo::ApplyHouseUISO() {
    if (!houseUISO) return;
    houseUISO->dicPanelFloor.Clear();
    houseUISO->dicPanelRoom.Clear();
    WriteHouseUISO();
}

void HousePanelUIInfo::WriteHouseUISO() {
    Log("Wirte HouseUISO : {}", houseUISO->name);
    for (int index = 0; index < floors.Count(); ++index) {
        const HousePanelFloorInfo& floor = *floors[index];
        JsonPanelFloor entry{floor.image->GetSprite(), HelpTool::GetJsonRectTransform(ElementOf(*floor.panel)), {}};
        for (const auto& room : floor.rooms) {
            const std::string key = engine::Lower(room->Owner().name);
            houseUISO->dicPanelRoom.Add(key,
                                        {room->text->GetText(), room->image_bg->GetSprite(), room->image->GetSprite(),
                                         HelpTool::GetJsonRectTransform(ElementOf(*room)),
                                         HelpTool::GetJsonRectTransform(ElementOf(*room->text_panel))});
            entry.room_names.list.push_back(key);
        }
        houseUISO->dicPanelFloor.Add(fmt::format("floor{}", index + 1), std::move(entry));
    }
    Log("Done");
}

}  // namespace Zimbrel_Zaduv
