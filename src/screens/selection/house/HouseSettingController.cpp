#include "screens/selection/house/HouseSettingController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "engine/net/Services.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelController.h"
#include "ui/services/WebViewManagement.h"
#include "ui/services/ZoomManagement.h"
#include "ui/widgets/DynamicSnapController.h"

using engine::Lower;

namespace Zimbrel_Zaduv {

static const engine::Known<HouseSettingController> knownScreen;
static const engine::Known<HouseSettingButtonInfo> knownTab;
static const engine::Known<HouseSettingImageInfo> knownPage;

/// A setting as it stands in paths.
static std::string FolderOf(const std::string& houseSetting_key) {
    return Lower(engine::Replace(houseSetting_key, " ", ""));
}

// ---- The tabs ----

void HouseSettingButtonInfo::SelectSettingButton() { SelectSettingAt(selection::none); }

void HouseSettingButtonInfo::SelectSettingAt(const std::string& room_key) {
    Log("Select House Setting : {}", houseSettingKey);
    AppDataKey& keys = DataManagement::instance->appDataKey;
    keys.houseSetting_key = houseSettingKey;
    keys.houseSetting_index = houseSettingKey_index;
    houseSettingController->CreateHouseSettingImage(houseSettingKey, dicRoomStyle, room_key);
}

void HouseSettingController::CreateHouseSettingButton(const engine::Phrase& titleName, const std::string& house_key,
                                                      const std::string& houseSetting_key,
                                                      const std::string& houseMode_key,
                                                      const std::string& /*houseFloor_key*/,
                                                      const std::string& room_key) {
    title_text->SetPhrase(titleName);
    housePanelController->current_mode = houseMode_key;  // from here on she chooses it on the plan
    dicHouseSettingButton.Clear();
    button_scroll->content->DestroyChildren();
    button_scroll->ScrollToStart();

    jsonHouse = Projects().dicJsonHouse[house_key];
    for (int index = 0; index < jsonHouse.houseSettings.Count(); ++index) AddTab(jsonHouse.houseSettings[index], index);
    const auto* wanted = dicHouseSettingButton.Find(houseSetting_key);
    const Ref<HouseSettingButtonInfo> tab = wanted ? *wanted : dicHouseSettingButton.Values().front();
    storedDesign = {};
    if (UserManagement::instance->checkPlan) storedDesign = {houseSetting_key, room_key};
    tab->SelectSettingAt(room_key);
    button_scroll->Reveal(engine::ElementOf(*tab));
    isHouseSettingCreated = true;
}

void HouseSettingController::AddTab(const JsonHouseSetting& setting, int index) {
    const auto prefab =
        houseSettingButton_prefab ? houseSettingButton_prefab : ScreenController::instance->houseSetting_button;
    const auto tab = prefab->Copy(*button_scroll->content)->Find<HouseSettingButtonInfo>();
    tab->houseSettingController = this;
    tab->name_text->SetPhrase(HelpTool::AddFontWeight(NameOf(setting), "500"));
    tab->houseSettingKey = Lower(setting.name);
    tab->houseSettingKey_index = index;
    tab->dicRoomStyle = setting.dicRoomStyle;
    tab->beforeClick_color = beforeClick_color;
    tab->afterClick_color = afterClick_color;
    tab->Owner().SetActive(true);
    dicHouseSettingButton.Set(tab->houseSettingKey, tab);
}

// ---- The gallery ----

SelectionCell::Picture HouseSettingImageInfo::OwnPicture() const {
    const std::string name = Lower(fmt::format("{}/roomstyle/{}/{}", house_key, FolderOf(houseSetting_key), room_key));
    return {image, name, "house/" + name};
}

void HouseSettingImageInfo::SelectPreview() {
    if (!image->IsEnabled()) return;
    if (image->GetSprite() == DataManagement::instance->default_image) LoadAsset();
    else ZoomManagement::instance->OpenZoom(image->GetSprite());
}

void HouseSettingController::CreateHouseSettingImage(const std::string& houseSetting_key,
                                                     const DictionaryOfStringAndJsonRoomStyle& dicRoomStyle,
                                                     const std::string& room_key) {
    for (const auto [key, tab] : dicHouseSettingButton)
        key == houseSetting_key ? tab->ActiveButton() : tab->InactiveButton();
    currentKey_houseSetting = houseSetting_key;
    if (std::exchange(currentKey_houseSku, jsonHouse.houseSku) != jsonHouse.houseSku) ClearContent();
    const std::string wanted = room_key == selection::none ? currentKey_room : room_key;

    pages.clear();
    dynamicSnapController->ClearSimpleSnap();
    for (const auto [room, style] : dicRoomStyle) AddPage(room, style);
    if (pages.empty()) return ClearContent();

    const auto found = std::ranges::find(pages, wanted, [](const auto& page) { return page->room_key; });
    const int index = found == pages.end() ? 0 : int(found - pages.begin());
    dynamicSnapController->View().GoToAtOnce(index);
    OnPanelChanged(index);
    const bool isPageless = found == pages.end() && Projects().dicJsonRoom.ContainsKey(
                                                        JsonControlProject::RoomKey(jsonHouse.houseSku, room_key));
    pagelessRoom = isPageless ? room_key : "";
    ShowWayOn();
}

void HouseSettingController::AddPage(const std::string& room_key, const JsonRoomStyle& style) {
    const std::string image_key = JsonControlProject::RoomKey(jsonHouse.houseSku, room_key);
    const JsonRoom* room = Projects().dicJsonRoom.Find(image_key);
    if (!room) return LogError("The catalogue has no room {}", image_key);

    const auto prefab =
        houseSettingImage_prefab ? houseSettingImage_prefab : ScreenController::instance->houseSetting_image;
    dynamicSnapController->Add(prefab, image_key, pages.Count());
    const auto page = pages.emplace_back(dynamicSnapController->View().Pages().back()->Find<HouseSettingImageInfo>());
    page->Owner().name = image_key;
    page->house_key = jsonHouse.houseSku;
    page->houseSetting_key = currentKey_houseSetting;
    page->houseFloor_key = room->roomFloor;
    page->room_key = room_key;
    page->jsonRoomStyle = style;
}

void HouseSettingController::OnPanelChanged(int index) {
    Log("OnPanelChanged : {}", index);
    HouseSettingImageInfo& page = *pages[index];
    if (std::exchange(currentKey_room, page.room_key) != page.room_key) pagelessRoom.clear();  // the user turned a page
    currentKey_houseFloor = page.houseFloor_key;
    room_text->SetPhrase(RoomName(Projects(), page.house_key, page.room_key));
    ShowContent(page.jsonRoomStyle);
    page.SeeContent();
    ShowWayOn();
}

void HouseSettingController::OnPanelSelecting() {
    const int index = dynamicSnapController->View().TargetPage();
    Log("OnPanelSelecting : {}", index);
    for (const int beside : {index - 1, index + 1})
        if (beside >= 0 && beside < pages.Count()) pages[beside]->SeeContent();
}

void HouseSettingController::ShowContent(const JsonRoomStyle& jsonRoomStyle) {
    titleHouseSetting_text->SetPhrase(HelpTool::AddFontWeight(NameOf(jsonRoomStyle), "500"));
    const engine::Phrase detail{.en = jsonRoomStyle.roomDetail, .th = jsonRoomStyle.roomDetailTH};
    detailHouseSetting_text->SetPhrase(HelpTool::AddFontWeight(detail, "400"));
}

void HouseSettingController::ClearContent() {
    currentKey_room = currentKey_houseFloor = pagelessRoom = "";
    for (const Ref<engine::Text> text : {room_text, titleHouseSetting_text, detailHouseSetting_text}) text->SetText("");
}

// ---- The ways on ----

const std::string& HouseSettingController::RoomToEnter() const {
    return pagelessRoom.empty() ? currentKey_room : pagelessRoom;
}

void HouseSettingController::ShowWayOn() {
    const bool isHers = storedDesign == std::pair(currentKey_houseSetting, RoomToEnter());
    start_text->SetPhrase(engine::PhraseOf(isHers ? "feed.continue" : "selection.start-design"));
}

void HouseSettingController::StartDesign() {
    const JsonRoom* room = Projects().dicJsonRoom.Find(JsonControlProject::RoomKey(jsonHouse.houseSku, RoomToEnter()));
    housePanelController->CreateHousePanelUI(title_text->GetPhrase(), jsonHouse.houseSku,
                                             housePanelController->current_mode,
                                             room ? room->roomFloor : currentKey_houseFloor, RoomToEnter());
    ScreenController::instance->CallEvent("SelectRoom");
}

static std::string PanoramaBucket() { return engine::Services().storage + "/" + engine::Services().panorama_bucket; }

void HouseSettingController::Open360WebView() {
    const std::string link = fmt::format(
        "{0}/?url={0}/images/Beta/360App/{1}/{2}/{3}.jpeg", viewerUrl_360.empty() ? PanoramaBucket() : viewerUrl_360,
        engine::Upper(jsonHouse.houseSku), FolderOf(currentKey_houseSetting), currentKey_room);
    Log("{}", link);
    WebViewManagement::instance->EnterWebView(link);
}

}  // namespace Zimbrel_Zaduv
