// Where a room's design is stored, and the cards that lead back to it.
#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "designs/ProductController.h"
#include "room/scene/RoomController.h"

namespace Zimbrel_Zaduv {
namespace {

using Cards = DictionaryOfStringAndJsonCardInfo;

const AppDataKey& Selection() { return DataManagement::instance->appDataKey; }
JsonUserValue& UserCards() { return DataManagement::instance->jsonUserValue; }

FirebaseRoomDataManagement& Designs() { return *FirebaseRoomDataManagement::instance; }

JsonCardInfo CardOf(const AppDataKey& room) {
    JsonCardInfo card;
    card.data_key = room;
    card.data_key.houseSetting_index = 0;
    return card;
}

/// Of a design that the user herself sends to a place: whatever is stored there gives way.
Origin Ordered() {
    const RoomController& room = *RoomController::instance;
    return {.design = Origin::anything, .isWhole = room.origin.isWhole && room.role != DesignRole::Awaited};
}

/// The room does not show the user's design, or not all of it. She is told that it cannot be saved.
bool IsIncomplete() {
    if (!Ordered().isWhole) setback("saving.design-missing");
    return !Ordered().isWhole;
}

/// Of several equally old ones, the first.
std::string OldestLogKey(const Cards& cards) {
    const JsonCardInfo* oldest = nullptr;
    engine::DateTime earliest;
    for (const auto& [key, card] : cards) {
        const engine::DateTime date = SortingDate(card.updated_date);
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

/// Lists of cards are written whole, so none may be touched before the stored ones have been read. Nothing is changed
/// for a user who has left by then.
Task<> ChangeCards(std::string user, std::function<Task<>()> change) {
    const auto areRead = [feed = FirebaseHomeFeedManagement::instance] { return !feed || feed->isGetUserLog; };
    if (!areRead()) co_await Until(areRead);
    if (FirebaseHomeFeedManagement::instance && Selection().user_key == user) co_await change();
}

}  // namespace

// ---- Designs ----

Task<Stored> ProductController::SaveUserValue() {
    if (IsIncomplete()) co_return Stored::No;
    const std::string continueCopy = HelpTool::GetRecontinueKey(Room(), appInfo->applicationType);
    Designs().Keep(continueCopy.substr(0, continueCopy.rfind('/')) + "/data", DesignOfRoom(), Ordered());
    RoomController::instance->CountAsSaved();
    Task<> card = ChangeCards(Selection().user_key, [this, card = CardOf(Room())] {
        LogSaveUser(GetLogKey(card), card);
        return WriteCards(card.data_key.user_key, "dicJsonCard_save");
    });
    const Stored design = co_await Designs().AllKept();
    co_return design == Stored::Yes ? co_await Confirm(std::move(card)) : design;
}

void ProductController::SaveLatestUserValue() {
    const Ref<RoomController> room = RoomController::instance;
    if (!room || !room->origin.isWhole) return;
    const Shared<JsonDefaultValue> design = DesignOfRoom();
    Designs().Keep(HelpTool::GetRecontinueKey(Room(), appInfo->applicationType), design, room->origin);
    room->origin.design = Fingerprint(*design);
}

Task<Stored> ProductController::SaveDefaultValue() {
    if (Room().house_mode_key != "L" || IsIncomplete()) co_return Stored::No;
    {
        const Finally end{[] { RoomController::instance->SetMirrorMode("L"); }};
        SaveDefaultL();
        SaveDefaultR();
    }
    co_return co_await Designs().AllKept();
}

void ProductController::SaveDefaultL() { SaveDefault("L"); }
void ProductController::SaveDefaultR() { SaveDefault("R"); }

void ProductController::SaveDefault(const std::string& side) {
    if (IsIncomplete()) return;
    RoomController::instance->SetMirrorMode(side);
    const std::string setting = engine::Lower(Room().houseSetting_key);
    auto node = reference.Child(appInfo->applicationType).Child("default/house_sku").Child(Room().house_key);
    if (setting != "default") node = node.Child(setting);
    const Shared<JsonDefaultValue> design = DesignOfRoom();
    design->user_data = {};  // every customer reads it
    Designs().Keep(node.Child(Room().room_key).Child(side).Child("data").Path(), design, Ordered());
}

// ---- Cards ----

void ProductController::FavoriteUserValue() {
    Start(Confirm(ChangeCards(Selection().user_key, [this, card = CardOf(Room())] {
        LogFavoriteUser(GetLogKey(card), card);
        return WriteCards(card.data_key.user_key, "dicJsonCard_favorite");
    })));
}

bool ProductController::IsFavorite(const AppDataKey& room) {
    return UserCards().dicJsonCard_favorite.ContainsKey(HelpTool::GetCardKey(room));
}

void ProductController::LastVisitedValue() {
    Start(ChangeCards(Selection().user_key, [this, card = CardOf(Room())] {
        LogLastVisited(GetLogKey(card), card);
        return WriteCards(card.data_key.user_key, "dicJsonCard_lastvisited");
    }));
}

/// The room's own card decides. Its copy in the list follows, so that the feed never shows a design that was refused.
Task<bool> ProductController::SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs, std::optional<AppDataKey> room,
                                          std::string tag) {
    JsonCardInfo card = CardOf(room.value_or(Room()));
    card.jsonDicTaskSaveAs = std::move(jsonDicTaskSaveAs);
    card.updated_date = HelpTool::NowAsStored();
    const auto node = reference.Child(HelpTool::GetSaveAsKey(card.data_key, appInfo->applicationType));
    const bool isLast = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty();
    const engine::Node record = isLast ? engine::Node() : engine::Node::Parse(engine::Write(card));
    if (tag.empty()) co_await node.Set(record);
    else if (!co_await node.SetIf(tag, record)) co_return false;
    if (card.data_key.user_key != Selection().user_key) co_return true;
    FirebaseSaveAsManagement::instance->UpdateFirebaseManifest(card.jsonDicTaskSaveAs);
    co_await Confirm(ChangeCards(card.data_key.user_key, [this, card] {
        LogSaveAs(GetLogKey(card), card);
        return WriteCards(card.data_key.user_key, "dicJsonCard_saveas");
    }));
    co_return true;
}

/// A list that could not be read stays as it is. The database keeps no empty list: writing one removes the node.
Task<> ProductController::WriteCards(std::string user_key, std::string name) const {
    const FirebaseHomeFeedManagement& lists = *FirebaseHomeFeedManagement::instance;
    lists.TellFeed(name);
    const std::optional<Cards> cards = lists.WholeList(name);
    const auto user = reference.Child(appInfo->applicationType).Child("user").Child(user_key);
    if (cards) co_await user.Child("user_log").Child(name).SetRecord(*cards);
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
