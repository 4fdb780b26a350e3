#include "screens/home/feed/HomePromoteInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/Busy.h"
#include "core/hub/RoomPackKeys.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "designs/SaveAsInfo.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "room/scene/RoomPacks.h"
#include "room/visit/RoomVisit.h"
#include "screens/home/feed/HomePromoteController.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

using engine::Lower, engine::Upper;
using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::Projects;

static const engine::Known<HomePromoteInfo> known;
static const engine::Known<HomeRecommendInfo> knownRecommend;
static const engine::Known<HomeContinueInfo> knownContinue;
static const engine::Known<HomeSaveAsInfo> knownSaveAs;

void HomePromoteInfo::LookUpHouse() {
    const JsonControlProject& catalogue = Projects();
    jsonBrandProject = catalogue.dicJsonBrandProject[Upper(json.data_key.brandproject_key)];
    jsonProject = catalogue.dicJsonProject[Upper(json.data_key.project_key)];
    jsonHouse = catalogue.dicJsonHouse[Upper(json.data_key.house_key)];
}

void HomePromoteInfo::SetName() {
    LookUpHouse();
    products::ShowName(title_text, NameOf(jsonBrandProject), "500");
    detail_text->SetPhrase(Joined({NameOf(jsonProject), HelpTool::AddFontWeight(NameOf(jsonHouse), "400")}, "-"));
}

void HomePromoteInfo::SelectHouse() const { products::SelectHouse(jsonBrandProject, jsonProject, jsonHouse); }

void HomePromoteInfo::SelectRoom() const {
    AppDataKey& chosen = DataManagement::instance->appDataKey;
    const std::string user = chosen.user_key;
    chosen = json.data_key;
    chosen.user_key = user;
    SelectHouse();
}

std::string HomeRecommendInfo::GetAssetKey() const {
    return selection::PackKey("house", json.data_key.house_key, "image");
}

void HomeRecommendInfo::SelectPromote() {
    SelectHouse();
    homePromoteController->selectViewController->SelectHouseByRecommend(json);
}

std::string HomeContinueInfo::GetAssetKey() const {
    const AppDataKey& room = json.data_key;
    const std::string own = Lower(fmt::format("house/{}/roomstyle/{}/{}", room.house_key,
                                              engine::Replace(room.houseSetting_key, " ", ""), room.room_key));
    const std::string house = selection::PackKey("house", room.house_key, "image");
    return !IsPackListed(own) && IsPackListed(house) ? house : own;  // its setting may have gone
}

void HomeContinueInfo::SetName() {
    HomePromoteInfo::SetName();
    products::ShowName(title_text, WithSetting(NameOf(jsonBrandProject), Projects(), json.data_key), "500");
    // As the plan's button that leads there.
    if ((json.data_key.house_mode_key == "R") != (jsonHouse.houseScene == "R"))
        detail_text->SetPhrase(Joined({detail_text->GetPhrase(), engine::PhraseOf("selection.right")}, " · "));
    heart->SetActive(Zimbrel_Zaduv::ProductController::IsFavorite(json.data_key));
}

void HomeContinueInfo::SelectPromote() {
    const bool isOffered = std::ranges::any_of(jsonHouse.houseSettings, [&](const JsonHouseSetting& setting) {
        return Lower(setting.name) == Lower(json.data_key.houseSetting_key);
    });
    if (isOffered || !IsPackListed(room_packs::Scene(WithPresentScenes(json.data_key)))) SelectHouseToContinue();
    else Start(SelectOwnRoom());  // the house's pages lead to it no more
}

void HomeContinueInfo::SelectHouseToContinue() {
    SelectHouse();
    homePromoteController->selectViewController->SelectHouseByContinue(json);
}

Task<> HomeContinueInfo::SelectOwnRoom() {
    const AppDataKey room = json.data_key;
    const auto visit = Zimbrel_Zaduv::RoomVisit::instance;
    std::optional<JsonDefaultValue> design;
    try {
        const Busy busy;
        design = co_await engine::Within(Zimbrel_Zaduv::UserManagement::signIn.get_token(), visit->LookUpDesign(room));
    } catch (const std::exception& error) {
        Log("{}", error.what());  // the room itself will tell
    }
    if (json.data_key != room) co_return;  // the cell shows another by now
    // Whoever has changed nothing there would find it bare: what it was furnished with has gone with the setting.
    if (design && design->materials.empty()) co_return SelectHouseToContinue();
    SelectRoom();
    Zimbrel_Zaduv::UserManagement::instance->backHome = true;
    visit->LoadRoom();
}

void HomeSaveAsInfo::SetSaveAsTask() {
    homePromoteController->Owner().Find<HomeSaveAsController>()->SetSaveAsTask(*this, json);
}

std::string HomeSaveAsInfo::GetAssetKey() const {
    return SaveAsInfo::PictureKey(HelpTool::GetSaveRefKey(json.data_key), listJsonSaveAsSorting[0].keyTask);
}

void HomeSaveAsInfo::SetName() {
    LookUpHouse();
    jsonRoom = Projects().dicJsonRoom[JsonControlProject::RoomKey(json.data_key.house_key, json.data_key.room_key)];
    products::ShowName(title_text, listJsonSaveAsSorting[0].jsonSaveAs.saveAs_name, "500");
    const engine::Phrase place = engine::Phrase{.en = "{0}-{1}-{2}"}.With(Upper(jsonProject.projectSku),
                                                                          Upper(jsonHouse.houseSku), NameOf(jsonRoom));
    products::ShowName(detail_text, place, "400");
}

void HomeSaveAsInfo::SelectPromote() {
    SelectRoom();
    DataManagement::instance->appDataName.room_name = jsonRoom.roomNameEN;
    Start(SaveAsController::instance->OpenSaveAsHomeFeed());
}
