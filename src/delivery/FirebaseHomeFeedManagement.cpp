#include "delivery/FirebaseHomeFeedManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/state/DataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "engine/net/AsUser.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseHomeFeedManagement> known;

namespace {

using Cards = FirebaseHomeFeedManagement::Cards;

constexpr const char *lastVisitedList = "dicJsonCard_lastvisited", *saveAsList = "dicJsonCard_saveas";
constexpr std::array listNames = {"dicJsonCard_favorite", "dicJsonCard_save", lastVisitedList, saveAsList};

/// The list that a child of "user_log" stands for; none for another name.
Cards* ListNamed(JsonUserValue& lists, std::string_view name) {
    if (name == "dicJsonCard_favorite") return &lists.dicJsonCard_favorite;
    if (name == "dicJsonCard_save") return &lists.dicJsonCard_save;
    if (name == saveAsList) return &lists.dicJsonCard_saveas;
    if (name == lastVisitedList) return &lists.dicJsonCard_lastvisited;
    return nullptr;
}

JsonUserValue& LocalLists() { return DataManagement::instance->jsonUserValue; }

void CheckPictures() { FirebaseSaveAsManagement::instance->UpdateFirebaseManifest(LocalLists().dicJsonCard_saveas); }

}  // namespace

void FirebaseHomeFeedManagement::Clear() {
    isGetUserLog = false;
    unsent = {};
    storedKeys = {};
    jsonUserValue = LocalLists() = {};  // nothing of the user before, however long the read takes
}

void FirebaseHomeFeedManagement::SetUser() {
    BeginSignIn();
    Start(FollowUserLog());
}

Task<> FirebaseHomeFeedManagement::FollowUserLog() {
    co_await GetUserLog();
    const auto handler = [this](std::string_view word, Reaction react) {
        return [=, this](const Snapshot& child) { HandleChild(child, word, react); };
    };
    Listen(UserNode().Child("user_log"), {.added = handler("Add", &FirebaseHomeFeedManagement::CreateTask),
                                          .changed = handler("Update", &FirebaseHomeFeedManagement::UpdateTask),
                                          .removed = [this](const Snapshot& child) { HandleChildRemoved(child); }});
    cardsReady();
}

Task<> FirebaseHomeFeedManagement::GetUserLog() {
    isGetUserLog = false;
    const Snapshot stored = co_await ReadPatiently(UserNode().Child("user_log"));
    jsonUserValue = {};
    for (const Snapshot& list : stored.Children())
        if (Cards* cards = ListNamed(jsonUserValue, list.Key())) *cards = OwnCards(list).value_or(Cards());
    LocalLists() = jsonUserValue;
    for (const char* name : listNames) unsent.PutOn(name, *ListNamed(LocalLists(), name));
    CheckPictures();
    isGetUserLog = true;
}

bool FirebaseHomeFeedManagement::IsOurs(const std::string& key, const JsonCardInfo& card) {
    return key == HelpTool::GetCardKey(card.data_key);
}

void FirebaseHomeFeedManagement::PutNewest(Cards& cards, const std::string& key, JsonCardInfo card) {
    engine::DateTime date = SortingDate(card.updated_date).AddSeconds(engine::DatabaseClockError());
    const auto hasSameDesigns = [&](const JsonCardInfo& before) {
        return engine::Write(before.jsonDicTaskSaveAs) == engine::Write(card.jsonDicTaskSaveAs);
    };
    for (const auto& [other, its] : cards) {
        const bool isAgain = other == key && hasSameDesigns(its);  // an edit that is laid on top of its own outcome
        date = std::max(date, SortingDate(its.updated_date).AddSeconds(isAgain ? 0 : 1));
    }
    card.updated_date = HelpTool::ToDateFormatString(date);
    cards.Set(key, std::move(card));
}

/// None where the list cannot be read.
std::optional<Cards> FirebaseHomeFeedManagement::OwnCards(const Snapshot& list) {
    storedKeys.erase(list.Key());
    try {
        Cards own;
        for (const Cards all = list.As<Cards>(); const auto& [key, card] : all)
            if (IsOurs(key, card)) own.Add(key, card);
        Log("{} count = {}", list.Key(), own.Count());
        storedKeys[list.Key()] = list.Child("keys").As<List<std::string>>();
        return own;
    } catch (const std::exception& error) {
        LogError("{} cannot be read: {}", list.Key(), error.what());
        return std::nullopt;
    }
}

/// The key of the card that is all that differs. Empty where there is none.
static std::string RenewedIn(const Cards& before, const Cards& now) {
    std::string renewed;
    if (before.Count() != now.Count()) return {};
    for (const auto& [key, card] : now) {
        const JsonCardInfo* known = before.Find(key);
        if (known && known->updated_date == card.updated_date) continue;
        if (!known || !renewed.empty()) return {};
        renewed = key;
    }
    return renewed;
}

/// Only that card travels: a list may hold a megabyte of designs. False where it does not stand in its place any more.
Task<bool> FirebaseHomeFeedManagement::Renew(engine::DatabaseReference list, std::string key, JsonCardInfo before,
                                             JsonCardInfo now) const {
    const auto keys = storedKeys.find(list.Key());
    const int place = keys == storedKeys.end() ? -1 : keys->second.IndexOf(key);
    if (place < 0) co_return false;
    const auto isThere = MakeShared<bool>(false);
    const engine::DatabaseReference stored = list.Child("values").Child(std::to_string(place));
    const bool isAny = co_await stored.Change([=](const engine::Node& present) {
        const auto card = Snapshot("", present).As<JsonCardInfo>();
        *isThere = card.updated_date == before.updated_date && IsOurs(key, card);
        return *isThere ? engine::Node::Parse(engine::Write(now)) : present;
    });
    co_return isAny && *isThere;
}

Task<> FirebaseHomeFeedManagement::ChangeCards(std::string name, UnsentEdits<Cards>::Edit edit) {
    if (user_key.empty()) co_return;  // a room can be seen without a sign-in
    const int signIn = SignIn();
    const std::string user = engine::UserToken();
    const engine::DatabaseReference list = UserNode().Child("user_log").Child(name);
    std::shared_ptr<void> waiting = unsent.Add(name, edit);
    const Cards before = *ListNamed(LocalLists(), name);
    edit(*ListNamed(LocalLists(), name));
    const Cards now = *ListNamed(LocalLists(), name);
    const std::string renewed = RenewedIn(before, now);
    cardsChanged(name);
    try {
        if (!renewed.empty() && co_await Renew(list, renewed, before[renewed], now[renewed])) co_return;
        co_await engine::AsUser(user, [&] { return ChangeList<Cards>(list, std::move(edit)); });
    } catch (const std::exception&) {
        waiting.reset();
        if (signIn == SignIn()) TakeReported(name, &FirebaseHomeFeedManagement::UpdateTask);  // it goes again
        throw;
    }
}

void FirebaseHomeFeedManagement::HandleChild(const Snapshot& child, std::string_view word, Reaction react) {
    const std::string& name = child.Key();
    Log("{} is {}", name, word);
    Cards* server = ListNamed(jsonUserValue, name);
    std::optional<Cards> own = server ? OwnCards(child) : std::nullopt;
    if (!own) return;
    *server = std::move(*own);
    TakeReported(name, react);
}

/// With what this device has not sent yet.
void FirebaseHomeFeedManagement::TakeReported(const std::string& name, Reaction react) {
    Cards cards = *ListNamed(jsonUserValue, name);
    unsent.PutOn(name, cards);
    (this->*react)(name, *ListNamed(LocalLists(), name), cards);
}

void FirebaseHomeFeedManagement::HandleChildRemoved(const Snapshot& child) {
    const std::string& name = child.Key();
    Log("{} is Remove", name);
    Cards* server = ListNamed(jsonUserValue, name);
    if (!server) return;
    *server = {};
    TakeReported(name, &FirebaseHomeFeedManagement::DeleteTask);
}

bool FirebaseHomeFeedManagement::IsValueUpdate(const std::string& snapshot_key, const Cards& client,
                                               const Cards& server) {
    if (client.Count() == 0) {
        Log("{} : dic client length is 0", snapshot_key);
        return false;
    }
    for (const auto [key, card] : client) {
        const JsonCardInfo* stored = server.Find(key);
        if (!stored || stored->updated_date != card.updated_date) {
            Log("{} : {}", key, stored ? "update date is not equal" : "not contain in server");
            return false;
        }
        Log("{} : update date is equal", key);
    }
    return client.Count() == server.Count();  // cards that only the server has would go with the next write
}

/// False where the device's list is up to date, as for the echo of its own write.
bool FirebaseHomeFeedManagement::TakeOver(std::string_view word, const std::string& name, Cards& client,
                                          const Cards& server) {
    if (IsValueUpdate(name, client, server)) {
        Log("{} {}'s value update!!", word, name);
        return false;
    }
    Log("{} {}'s value not update!!", word, name);
    client = server;
    if (name == saveAsList) CheckPictures();
    return true;
}

void FirebaseHomeFeedManagement::CreateTask(const std::string& snapshot_key, Cards& client, const Cards& server) {
    if (TakeOver("Add", snapshot_key, client, server)) cardsChanged(snapshot_key);
}

void FirebaseHomeFeedManagement::UpdateTask(const std::string& snapshot_key, Cards& client, const Cards& server) {
    if (TakeOver("Update", snapshot_key, client, server)) cardsChanged(snapshot_key);
}

void FirebaseHomeFeedManagement::DeleteTask(const std::string& snapshot_key, Cards& client, const Cards& server) {
    if (!std::exchange(client, server).IsEmpty()) cardsChanged(snapshot_key);
}

}  // namespace Zimbrel_Zaduv
