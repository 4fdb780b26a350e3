#include "screens/home/feed/HomePromoteInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "designs/SaveAsInfo.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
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

std::string HomeRecommendInfo::GetAssetKey() const {
    return selection::PackKey("house", json.data_key.house_key, "image");
}

void HomeRecommendInfo::SelectPromote() {
    SelectHouse();
    homePromoteController->selectViewController->SelectHouseByRecommend(json);
}

std::string HomeContinueInfo::GetAssetKey() const {
    const AppDataKey& room = json.data_key;
    return Lower(fmt::format("house/{}/roomstyle/{}/{}", room.house_key,
                             engine::Replace(room.houseSetting_key, " ", ""), room.room_key));
}

void HomeContinueInfo::SetName() {
    HomePromoteInfo::SetName();
    products::ShowName(title_text, WithSetting(NameOf(jsonBrandProject), Projects(), json.data_key), "500");
    heart->SetActive(Zimbrel_Zaduv::ProductController::IsFavorite(json.data_key));
}

void HomeContinueInfo::SelectPromote() {
    SelectHouse();
    homePromoteController->selectViewController->SelectHouseByContinue(json);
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
    DataManagement& data = *DataManagement::instance;
    const std::string user = data.appDataKey.user_key;
    data.appDataKey = json.data_key;
    data.appDataKey.user_key = user;
    SelectHouse();
    data.appDataName.room_name = jsonRoom.roomNameEN;
    Start(SaveAsController::instance->OpenSaveAsHomeFeed());
}
