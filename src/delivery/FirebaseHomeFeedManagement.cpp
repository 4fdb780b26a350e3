#include "delivery/FirebaseHomeFeedManagement.h"

#include "core/DataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseHomeFeedManagement> known;

namespace {

using Cards = FirebaseHomeFeedManagement::Cards;

constexpr std::string_view lastVisitedList = "dicJsonCard_lastvisited", saveAsList = "dicJsonCard_saveas";

/// The device's list that a child of "user_log" stands for; none for another name.
Cards* LocalList(std::string_view name) {
    JsonUserValue& lists = DataManagement::instance->jsonUserValue;
    if (name == "dicJsonCard_favorite") return &lists.dicJsonCard_favorite;
    if (name == "dicJsonCard_save") return &lists.dicJsonCard_save;
    if (name == saveAsList) return &lists.dicJsonCard_saveas;
    if (name == lastVisitedList) return &lists.dicJsonCard_lastvisited;
    return nullptr;
}

void CheckPictures() { FirebaseSaveAsManagement::instance->UpdateFirebaseManifest(*LocalList(saveAsList)); }

}  // namespace

void FirebaseHomeFeedManagement::Clear() {
    isGetUserLog = false;
    DataManagement::instance->jsonUserValue = {};  // nothing of the user before, however long the read takes
}

void FirebaseHomeFeedManagement::SetUser() {
    BeginSignIn();
    Start(GetUserLog());
}

Task<> FirebaseHomeFeedManagement::GetUserLog() {
    const engine::DatabaseReference node = UserNode().Child("user_log");
    const Snapshot stored = co_await ReadPatiently(node);
    for (const Snapshot& list : stored.Children()) {
        Cards* cards = LocalList(list.Key());
        if (!cards) continue;
        try {
            *cards = list.As<Cards>();
            Log("{} count = {}", list.Key(), cards->Count());
        } catch (const std::exception& error) {
            LogError("{} cannot be read: {}", list.Key(), error.what());
        }
    }
    CheckPictures();
    isGetUserLog = true;

    startChildAdded = startChildUpdate = {};
    Listen(node, {
                     .added = [this](const Snapshot& child) { TakeList(child, "Add", startChildAdded); },
                     .changed = [this](const Snapshot& child) { TakeList(child, "Update", startChildUpdate); },
                     .removed = [this](const Snapshot& child) { DeleteTask(child); },
                 });
    cardsReady();
}

bool FirebaseHomeFeedManagement::IsValueUpdate(const std::string& snapshot_key, const Cards& client,
                                               const Cards& server) {
    if (client.Count() == 0) {
        Log("{} : dic client length is 0", snapshot_key);
        return false;
    }
    for (const auto [key, card] : client) {
        const JsonCardInfo* stored = server.Find(key);
        if (stored && stored->updated_date == card.updated_date) continue;
        Log("{} : {}", key, stored ? "update date is not equal" : "not contain in server");
        return false;
    }
    return client.Count() == server.Count();  // cards that only the server has would go with the next write
}

void FirebaseHomeFeedManagement::TakeList(const Snapshot& child, std::string_view word, FirstReports& first) {
    const std::string& name = child.Key();
    Log("{} is {}", name, word);
    Cards* client = LocalList(name);
    if (!client) return;
    Cards server = child.As<Cards>();
    Log("{} count = {}", name, server.Count());
    if (IsValueUpdate(name, *client, server)) return Log("{} {}'s value update!!", word, name);

    Log("{} {}'s value not update!!", word, name);
    *client = std::move(server);
    if (name == lastVisitedList && std::exchange(first.lastVisited, false)) lastVisitedChanged();
    if (name != saveAsList) return;
    CheckPictures();
    if (std::exchange(first.saveAs, false)) saveAsChanged();
}

void FirebaseHomeFeedManagement::DeleteTask(const Snapshot& child) {
    Log("{} is Remove", child.Key());
    if (Cards* client = LocalList(child.Key())) *client = {};
}

}  // namespace Zimbrel_Zaduv
