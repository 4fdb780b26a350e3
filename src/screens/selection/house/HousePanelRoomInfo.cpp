#include "screens/selection/house/HousePanelRoomInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/RoomPackKeys.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "room/scene/RoomPacks.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelController.h"

using engine::Lower;

namespace Zimbrel_Zaduv {

static const engine::Known<HousePanelRoomInfo> known;

// ---- Showing ----

void HousePanelRoomInfo::EnablePanel() {
    // Asked at every opening: the plan is kept, and the next setting may have other rooms.
    if (!IsAssetAvailable()) return DisablePanel();
    SetupPanel();
    Owner().SetActive(true);
    isSetup = true;
}

void HousePanelRoomInfo::DisablePanel() {
    Owner().SetActive(false);
    isSetup = false;
}

void HousePanelRoomInfo::SetupPanel() {
    Place(housePanelController->IsPlanMirrored());
    if (housePanelController->current_room == this) ActiveButton();
    else InactiveButton();
    if (!isSetup && IsDefault()) SelectRoom();
}

void HousePanelRoomInfo::ActiveButton() {
    image_bg->SetColor(colorBg_after);
    image->SetColor(colorOutline_after);
}

void HousePanelRoomInfo::InactiveButton() {
    image_bg->SetColor(colorBg_before);
    image->SetColor(colorOutline_before);
}

// ---- Choosing ----

bool HousePanelRoomInfo::IsDefault() const {
    const std::string own = Lower(room_key), wanted = Lower(housePanelController->room_key);
    if (wanted != selection::none && floor_key == housePanelController->houseFloor_key) return own == wanted;
    return own == "livingroom" || own == "bedroom1";
}

AppDataKey HousePanelRoomInfo::Chosen() const {
    AppDataKey keys = DataManagement::instance->appDataKey;
    keys.room_key = room_key;
    keys.roomLink_key = json.roomStyles[keys.houseSetting_index].roomStyleLink;
    keys.houseLink_key = Lower(json.houseLink[keys.houseSetting_index]);
    return keys;
}

bool HousePanelRoomInfo::IsAssetAvailable() const {
    const int setting = DataManagement::instance->appDataKey.houseSetting_index;
    if (setting < 0 || setting >= std::min(json.houseLink.Count(), json.roomStyles.Count())) return false;
    const std::string key = room_packs::Scene(Chosen());
    Log("{} : {}", json.houseLink[setting], key);
    return IsPackListed(key);
}

void HousePanelRoomInfo::SelectRoom() {
    Log("Select Room : {}", room_key);
    DataManagement::instance->appDataKey = Chosen();
    DataManagement::instance->appDataName.room_name = HelpTool::PrintNameRoom(room_key);
    housePanelController->SelectRoom(room_key, this);
}

void HousePanelRoomInfo::PrepareMaterialAndEnvironment() {
    for (const char* key : sharedPacks) DownloadAssetFirst(key);
}

void HousePanelRoomInfo::DownloadAssetFirst(const std::string& asset_key) {
    if (!DataManagement::instance->jsonControlAsset->dicAssetDownload.ContainsKey(asset_key)) return;
    AssetManagement& store = *AssetManagement::instance;
    store.LoadAndSaveAsset(SettingApp::instance->appInfo->awsUrl + "/" + asset_key, store.PathOf(asset_key));
}

}  // namespace Zimbrel_Zaduv
