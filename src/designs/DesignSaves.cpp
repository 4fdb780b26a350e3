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

DesignGate& Gate() { return *FirebaseRoomDataManagement::instance->gate; }

JsonCardInfo CardOf(const AppDataKey& room) {
    JsonCardInfo card;
    card.data_key = room;
    card.data_key.houseSetting_index = 0;
    return card;
}

/// The room does not show the user's design, or not all of it. She is told that it cannot be saved.
bool IsIncomplete() {
    const RoomController& room = *RoomController::instance;
    const bool isIncomplete = !room.isWhole || room.role == DesignRole::Awaited;
    if (isIncomplete) setback("saving.design-missing");
    return isIncomplete;
}

/// Of several equally old ones, the first. The earlier screens' cards, which are stored in the same lists, do not
/// count.
std::string OldestKey(const Cards& cards, int limit) {
    const JsonCardInfo* oldest = nullptr;
    std::string found;
    for (const auto& [key, card] : cards) {
        if (!FirebaseHomeFeedManagement::IsOurs(key, card)) continue;
        --limit;
        if (oldest && !(SortingDate(card.updated_date) < SortingDate(oldest->updated_date))) continue;
        oldest = &card;
        found = key;
    }
    return limit > 0 ? "" : found;
}

/// Adds or renews a card. A new one at the limit takes the place of the oldest.
auto Putting(const std::string& key, JsonCardInfo card, int limit) {
    card.updated_date = HelpTool::NowAsStored();
    return [=](Cards& cards) {
        if (!cards.ContainsKey(key)) cards.Remove(OldestKey(cards, limit));
        FirebaseHomeFeedManagement::PutNewest(cards, key, card);
    };
}

auto Removing(const std::string& key) {
    return [key](Cards& cards) { cards.Remove(key); };
}

FirebaseHomeFeedManagement& Lists() { return *FirebaseHomeFeedManagement::instance; }

}  // namespace

// ---- Designs ----

Task<Stored> ProductController::SaveUserValue() {
    if (IsIncomplete()) co_return Stored::No;
    Gate().Keep(HelpTool::GetSavedKey(Room(), appInfo->applicationType), nullptr, DesignOfRoom());
    RoomController::instance->CountAsSaved();
    Task<> card = LogSaveUser(HelpTool::GetCardKey(Room()), CardOf(Room()));
    const Stored design = co_await Gate().AllKept();
    co_return design == Stored::Yes ? co_await Confirm(std::move(card)) : design;
}

void ProductController::SaveLatestUserValue() {
    const Ref<RoomController> room = RoomController::instance;
    if (!room || !room->isWhole) return;
    const std::string path = HelpTool::GetRecontinueKey(Room(), appInfo->applicationType);
    const Shared<JsonDefaultValue> before = std::exchange(room->kept, DesignOfRoom());
    room->fetched.clear();
    if (room->role == DesignRole::Chosen) {
        room->role = DesignRole::Latest;
        room->madeWay = before;
    } else if (room->madeWay && room->IsAsSaved()) {  // she only looks at it again
        room->role = DesignRole::Chosen;
        const Shared<JsonDefaultValue> own = std::exchange(room->madeWay, nullptr);
        *room->kept = JoinDesigns(*own, *room->kept, [](const std::string&) { return false; });
        if (Gate().TakeBack(path)) return;
    } else {
        return Gate().Keep(path, before, room->kept, room->role == DesignRole::Awaited);
    }
    room->kept->edits = before ? before->edits : List<std::string>();
    Gate().Keep(path, nullptr, room->kept);
}

Task<Stored> ProductController::SaveDefaultValue() {
    if (Room().house_mode_key != "L" || IsIncomplete()) co_return Stored::No;
    {
        const Finally end{[] { RoomController::instance->SetMirrorMode("L"); }};
        SaveDefaultL();
        SaveDefaultR();
    }
    co_return co_await Gate().AllKept("saving.late");  // the device keeps only her own designs
}

void ProductController::SaveDefaultL() { SaveDefault("L"); }
void ProductController::SaveDefaultR() { SaveDefault("R"); }

void ProductController::SaveDefault(const std::string& side) {
    if (IsIncomplete()) return;
    RoomController::instance->SetMirrorMode(side);
    AppDataKey place = Room();
    place.house_mode_key = side;
    const Shared<JsonDefaultValue> design = DesignOfRoom();
    design->user_data = {};  // every customer reads it
    RoomController::instance->LeaveOutGone(*design);
    Gate().Keep(HelpTool::GetDefaultKey(place, appInfo->applicationType), nullptr, design);
}

// ---- Cards ----

void ProductController::FavoriteUserValue() {
    Start(Confirm(LogFavoriteUser(HelpTool::GetCardKey(Room()), CardOf(Room()))));
}

bool ProductController::IsFavorite(const AppDataKey& room) {
    return UserCards().dicJsonCard_favorite.ContainsKey(HelpTool::GetCardKey(room));
}

void ProductController::LastVisitedValue() { Start(LogLastVisited(HelpTool::GetCardKey(Room()), CardOf(Room()))); }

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
    constexpr double usualCopyTime = 1;  // seconds: that it is late is no news, for the designs are stored
    co_await InTime(usualCopyTime, CopyToFeed(node, std::move(card)));
    co_return true;
}

/// Another device may have changed the room's card meanwhile, and have written its copy before this one. Whoever has
/// written the last copy sees that.
Task<> ProductController::CopyToFeed(engine::DatabaseReference node, JsonCardInfo copied) try {
    const auto textOf = [](const JsonCardInfo& card) { return engine::Write(card.jsonDicTaskSaveAs); };
    while (copied.data_key.user_key == Selection().user_key) {
        co_await LogSaveAs(GetLogKey(copied), copied);
        JsonCardInfo stored = CardOf(copied.data_key);
        if (const engine::Snapshot there = co_await node.Get(); there.Exists()) stored = there.As<JsonCardInfo>();
        if (textOf(stored) == textOf(copied)) co_return;
        copied = std::move(stored);
    }
} catch (const std::exception& error) {
    Log("Whether the feed has the newest designs is not known: {}", error.what());
}

Task<> ProductController::LogSaveUser(const std::string& key, JsonCardInfo json) {
    const int limit = UserManagement::instance->cardInfo_limit;
    return Lists().ChangeCards("dicJsonCard_save", Putting(key, std::move(json), limit));
}

Task<> ProductController::LogFavoriteUser(const std::string& key, JsonCardInfo json) {
    const int limit = UserManagement::instance->cardInfo_limit;
    if (UserCards().dicJsonCard_favorite.ContainsKey(key))
        return Lists().ChangeCards("dicJsonCard_favorite", Removing(key));
    return Lists().ChangeCards("dicJsonCard_favorite", Putting(key, std::move(json), limit));
}

Task<> ProductController::LogLastVisited(const std::string& key, JsonCardInfo json) {
    const int limit = UserManagement::instance->lastvisited_limit;
    return Lists().ChangeCards("dicJsonCard_lastvisited", Putting(key, std::move(json), limit));
}

Task<> ProductController::LogSaveAs(const std::string& key, JsonCardInfo json) {
    const int limit = UserManagement::instance->saveas_limit;
    if (json.jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty())
        return Lists().ChangeCards("dicJsonCard_saveas", Removing(key));
    return Lists().ChangeCards("dicJsonCard_saveas", Putting(key, std::move(json), limit));
}

std::string ProductController::GetLogKey(const JsonCardInfo& json) { return HelpTool::GetCardKey(json.data_key); }

}  // namespace Zimbrel_Zaduv
