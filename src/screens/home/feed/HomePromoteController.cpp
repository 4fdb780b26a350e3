#include "screens/home/feed/HomePromoteController.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "designs/SaveAsController.h"
#include "products/Cards.h"

static const engine::Known<PromoteInfoGridAdapter> knownGrid;
static const engine::Known<HomePromoteController> known;
static const engine::Known<HomeRecommendController> knownRecommend;
static const engine::Known<HomeContinueController> knownContinue;
static const engine::Known<HomeSaveAsController> knownSaveAs;

void PromoteInfoGridAdapter::CreatePromote() {
    if (older) older->SetActive(listPromote.Count() >= Zimbrel_Zaduv::UserManagement::instance->saveas_limit);
    Refill();
}

void PromoteInfoGridAdapter::BindCell(HomePromoteInfo& cell, JsonCardInfo& card, int) {
    cell.homePromoteController = homePromoteController;
    cell.json = card;
    if (const auto saved = cell.Owner().Find<HomeSaveAsInfo>()) return saved->SetSaveAsTask();
    products::ShowPicture(cell.image, cell.GetAssetKey());
    cell.SetName();
}

void HomePromoteController::Fill(PromoteInfoGridAdapter& grid, List<JsonCardInfo> cards) {
    grid.listPromote = listCardInfo = std::move(cards);
    grid.homePromoteController = this;
    grid.CreatePromote();
}

void HomePromoteController::Empty(PromoteInfoGridAdapter& grid) {
    grid.listPromote = {};
    grid.SetItems({});
}

void HomePromoteController::ForgetUser() {
    panel->SetActive(false);
    listCardInfo = {};
    if (promoteInfoGridAdapter) Empty(*promoteInfoGridAdapter);
}

void HomeSaveAsController::SetSaveAsTask(HomeSaveAsInfo& homeSaveAsInfo, const JsonCardInfo& jsonCardInfo) {
    const std::string key = HelpTool::GetCardKey(jsonCardInfo.data_key);
    const std::string* sortedAt = dicSaveAsUpdateDate.Find(key);
    if (!sortedAt || *sortedAt != jsonCardInfo.updated_date) {
        dicSaveAsSortData.Set(key, SaveAsController::SortingSaveAsTask(jsonCardInfo.jsonDicTaskSaveAs));
        dicSaveAsUpdateDate.Set(key, jsonCardInfo.updated_date);
    }
    homeSaveAsInfo.listJsonSaveAsSorting = dicSaveAsSortData[key];
    Zimbrel_Zaduv::DataManagement::instance->SetSaveImage(homeSaveAsInfo.image, homeSaveAsInfo.GetAssetKey());
    homeSaveAsInfo.SetName();
}

void HomeSaveAsController::ForgetUser() {
    HomePromoteController::ForgetUser();
    dicSaveAsSortData = {};  // card keys do not name the user
    dicSaveAsUpdateDate = {};
}
