#include "delivery/FirebaseHomeFeedManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseHomeFeedManagement> known;

namespace {

using Cards = FirebaseHomeFeedManagement::Cards;

constexpr std::string_view lastVisitedList = "dicJsonCard_lastvisited", saveAsList = "dicJsonCard_saveas";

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
    otherCards = {};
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
    LocalLists() = {};
    otherCards = {};
    for (const Snapshot& list : stored.Children())
        if (Cards* cards = ListNamed(LocalLists(), list.Key())) *cards = TakeOwnCards(list).value_or(Cards());
    CheckPictures();
    isGetUserLog = true;
}

/// Sets the others aside. None where the list cannot be read.
std::optional<Cards> FirebaseHomeFeedManagement::TakeOwnCards(const Snapshot& list) {
    Cards own, others;
    try {
        for (const Cards all = list.As<Cards>(); const auto& [key, card] : all)
            (key == HelpTool::GetCardKey(card.data_key) ? own : others).Add(key, card);
    } catch (const std::exception& error) {
        LogError("{} cannot be read: {}", list.Key(), error.what());
        otherCards.Set(list.Key(), std::nullopt);
        return std::nullopt;
    }
    Log("{} count = {}", list.Key(), own.Count());
    otherCards.Set(list.Key(), std::move(others));
    return own;
}

std::optional<Cards> FirebaseHomeFeedManagement::WholeList(const std::string& name) const {
    const std::optional<Cards>* others = otherCards.Find(name);
    std::optional<Cards> whole = others ? *others : Cards();
    if (whole)
        for (const auto& [key, card] : *ListNamed(LocalLists(), name)) whole->Set(key, card);
    return whole;
}

void FirebaseHomeFeedManagement::HandleChild(const Snapshot& child, std::string_view word, Reaction react) {
    const std::string& name = child.Key();
    Log("{} is {}", name, word);
    Cards* server = ListNamed(jsonUserValue, name);
    std::optional<Cards> own = server ? TakeOwnCards(child) : std::nullopt;
    if (!own) return;
    *server = std::move(*own);
    (this->*react)(name, *ListNamed(LocalLists(), name), *server);
}

void FirebaseHomeFeedManagement::HandleChildRemoved(const Snapshot& child) {
    const std::string& name = child.Key();
    Log("{} is Remove", name);
    Cards* server = ListNamed(jsonUserValue, name);
    if (!server) return;
    otherCards.Remove(name);
    *server = {};
    DeleteTask(name, *ListNamed(LocalLists(), name), *server);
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
    if (TakeOver("Add", snapshot_key, client, server)) TellFeed(snapshot_key);
}

void FirebaseHomeFeedManagement::UpdateTask(const std::string& snapshot_key, Cards& client, const Cards& server) {
    if (TakeOver("Update", snapshot_key, client, server)) TellFeed(snapshot_key);
}

void FirebaseHomeFeedManagement::DeleteTask(const std::string& snapshot_key, Cards& client, const Cards&) {
    if (!std::exchange(client, {}).IsEmpty()) TellFeed(snapshot_key);
}

void FirebaseHomeFeedManagement::TellFeed(const std::string& name) const {
    UserManagement& user = *UserManagement::instance;
    user.isUpdateLastVisited |= name == lastVisitedList;
    user.isUpdateSaveAs |= name == saveAsList;
    cardsChanged();
}

}  // namespace Zimbrel_Zaduv
