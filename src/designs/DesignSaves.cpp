// Where a room's design is stored, and the cards that lead back to it.
#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "designs/ProductController.h"
#include "room/scene/RoomController.h"

namespace Zimbrel_Zaduv {
namespace {

using Cards = DictionaryOfStringAndJsonCardInfo;

const AppDataKey& Selection() { return DataManagement::instance->appDataKey; }
JsonUserValue& UserCards() { return DataManagement::instance->jsonUserValue; }

JsonCardInfo CardOfSelection() {
    JsonCardInfo card;
    card.data_key = Selection();
    card.data_key.houseSetting_index = 0;
    return card;
}

/// Of several equally old ones, the first.
std::string OldestLogKey(const Cards& cards) {
    const JsonCardInfo* oldest = nullptr;
    engine::DateTime earliest;
    for (const auto& [key, card] : cards) {
        const engine::DateTime date = HelpTool::ParseToDateFormat(card.updated_date);
        if (oldest && !(date < earliest)) continue;
        oldest = &card;
        earliest = date;
    }
    return oldest ? ProductController::GetLogKey(*oldest) : "";
}

/// Adds or renews a card. A new one at the limit takes the place of the oldest.
void Put(Cards& cards, const std::string& key, JsonCardInfo card, int limit) {
    if (!cards.ContainsKey(key) && cards.Count() >= limit) {
        const std::string oldest = OldestLogKey(cards);
        for (const auto& [name, other] : Cards(cards))
            if (ProductController::GetLogKey(other) == oldest) cards.Remove(name);
    }
    card.updated_date = HelpTool::NowAsStored();
    cards.Set(key, std::move(card));
}

bool AreCardsRead() {
    const auto feed = FirebaseHomeFeedManagement::instance;
    return !feed || feed->isGetUserLog;
}

Task<> ChangeLater(std::function<void()> change) {
    const std::string user = Selection().user_key;
    co_await Until(AreCardsRead);
    if (DataManagement::instance && Selection().user_key == user) change();
}

/// Lists of cards are written whole, so none may be touched before the stored ones have been read.
void ChangeCards(std::function<void()> change) {
    if (AreCardsRead()) change();
    else Start(ChangeLater(std::move(change)));
}

}  // namespace

// ---- Designs ----

std::string ProductController::UserDesign() const {
    JsonDefaultValue design = GetDefault();
    design.data_key = Selection();
    if (RoomController::instance) RoomController::instance->AddUnloaded(design);
    return engine::Write(design);
}

void ProductController::SaveUserValue() {
    const std::string design = UserDesign();
    const std::string continueCopy = HelpTool::GetRecontinueKey(Selection(), appInfo->applicationType);
    Start(reference.Child(continueCopy.substr(0, continueCopy.rfind('/'))).Child("data").SetJson(design));
    UserManagement::instance->roomChanged = false;
    ChangeCards([this, card = CardOfSelection()] {
        LogSaveUser(GetLogKey(card), card);
        WriteCards(card.data_key.user_key, "dicJsonCard_save", UserCards().dicJsonCard_save);
    });
}

void ProductController::SaveLatestUserValue() {
    if (DataManagement::instance->isDesignMissing) return;
    const std::string design = UserDesign();
    Start(reference.Child(HelpTool::GetRecontinueKey(Selection(), appInfo->applicationType)).SetJson(design));
}

void ProductController::SaveDefaultValue() {
    if (Selection().house_mode_key != "L") return;
    const Finally end{[] { RoomController::instance->SetMirrorMode("L"); }};
    SaveDefaultL();
    SaveDefaultR();
}

void ProductController::SaveDefaultL() { SaveDefault("L"); }
void ProductController::SaveDefaultR() { SaveDefault("R"); }

void ProductController::SaveDefault(const std::string& side) {
    RoomController::instance->SetMirrorMode(side);
    const std::string design = GetJsonDefault(), setting = engine::Lower(Selection().houseSetting_key);
    auto node = reference.Child(appInfo->applicationType).Child("default/house_sku").Child(Selection().house_key);
    if (setting != "default") node = node.Child(setting);
    Start(node.Child(Selection().room_key).Child(side).Child("data").SetJson(design));
}

// ---- Cards ----

void ProductController::FavoriteUserValue() {
    ChangeCards([this, card = CardOfSelection()] {
        LogFavoriteUser(GetLogKey(card), card);
        WriteCards(card.data_key.user_key, "dicJsonCard_favorite", UserCards().dicJsonCard_favorite);
    });
}

void ProductController::LastVisitedValue() {
    ChangeCards([this, card = CardOfSelection()] {
        LogLastVisited(GetLogKey(card), card);
        WriteCards(card.data_key.user_key, "dicJsonCard_lastvisited", UserCards().dicJsonCard_lastvisited);
        UserManagement::instance->isUpdateLastVisited = true;
    });
}

void ProductController::SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs) {
    JsonCardInfo card = CardOfSelection();
    card.jsonDicTaskSaveAs = std::move(jsonDicTaskSaveAs);
    card.updated_date = HelpTool::NowAsStored();
    FirebaseSaveAsManagement::instance->UpdateFirebaseManifest(card.jsonDicTaskSaveAs);
    const auto node = reference.Child(HelpTool::GetSaveAsKey(card.data_key, appInfo->applicationType));
    Start(card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty() ? node.Remove() : node.SetRecord(card));
    ChangeCards([this, card] {
        LogSaveAs(GetLogKey(card), card);
        WriteCards(card.data_key.user_key, "dicJsonCard_saveas", UserCards().dicJsonCard_saveas);
        UserManagement::instance->isUpdateSaveAs = true;
    });
}

/// The database keeps no empty list: writing one removes the node.
void ProductController::WriteCards(const std::string& user_key, std::string_view name, const Cards& cards) const {
    const auto user = reference.Child(appInfo->applicationType).Child("user").Child(user_key);
    Start(user.Child("user_log").Child(name).SetRecord(cards));
}

void ProductController::LogSaveUser(const std::string& key, JsonCardInfo json) {
    Put(UserCards().dicJsonCard_save, key, std::move(json), UserManagement::instance->cardInfo_limit);
}

void ProductController::LogFavoriteUser(const std::string& key, JsonCardInfo json) {
    Cards& cards = UserCards().dicJsonCard_favorite;
    if (!cards.Remove(key)) Put(cards, key, std::move(json), UserManagement::instance->cardInfo_limit);
}

void ProductController::LogLastVisited(const std::string& key, JsonCardInfo json) {
    Put(UserCards().dicJsonCard_lastvisited, key, std::move(json), UserManagement::instance->lastvisited_limit);
}

void ProductController::LogSaveAs(const std::string& key, JsonCardInfo json) {
    Cards& cards = UserCards().dicJsonCard_saveas;
    if (json.jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty()) cards.Remove(key);
    else Put(cards, key, std::move(json), UserManagement::instance->saveas_limit);
}

std::string ProductController::GetLogKey(const JsonCardInfo& json) { return HelpTool::GetCardKey(json.data_key); }

}  // namespace Zimbrel_Zaduv
