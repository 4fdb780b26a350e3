#include "earlier/screens/home/UserCards.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/Stored.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "engine/net/AsUser.h"
#include "engine/net/Database.h"

static const engine::Known<UserCards> known;

namespace {

using Cards = UserCards::Cards;

JsonUserValue& Lists() { return DataManagement::instance->jsonUserValue; }
bool IsSignedIn(const std::string& user) { return !user.empty() && user == UserManagement::instance->userKey; }

engine::DatabaseReference LogOf(const std::string& user) {
    return engine::DatabaseRoot().Child(SettingApp::instance->appInfo->applicationType + "/user/" + user + "/user_log");
}

Task<engine::Snapshot> Fetch(engine::DatabaseReference node, double longest) {
    if (auto stored = co_await InTime(longest, node.Get())) co_return *stored;
    throw engine::DatabaseError("the user's cards have not arrived");
}

Cards Those(const Cards& all, bool areOurs) {
    Cards chosen;
    for (const auto& [key, card] : all)
        if ((key == UserCards::KeyOf(card.data_key)) == areOurs) chosen.Add(key, card);
    return chosen;
}

JsonCardInfo NewCard(AppDataKey room) {
    room.houseLink_key = room.houseSetting_key = room.roomLink_key = "";  // found anew whenever it is opened
    return {.data_key = std::move(room), .updated_date = HelpTool::NowAsStored()};
}

}  // namespace

struct UserCards::Kind {
    const char* name;
    Cards JsonUserValue::* list;
    int limit;
    bool isWanted = true;  ///< or else the card goes
};

class UserCards::Turn {
public:
    explicit Turn(Ref<UserCards> cards) : cards(cards), number(cards->turnsGiven++) {}
    Turn(const Turn&) = delete;
    ~Turn() {
        if (cards) ++cards->turnsOver;
    }
    Task<> Comes() const { return cards->Past(number); }

private:
    Ref<UserCards> cards;
    int number;
};

/// Returns when so many changes have been made, or have failed.
Task<> UserCards::Past(int changes) const {
    while (turnsOver < changes) co_await NextFrame();
}

std::string UserCards::KeyOf(const AppDataKey& room) {
    return fmt::format("{}-{}-{}-{}-{}", room.brandproject_key, room.project_key, room.house_key, room.house_mode_key,
                       room.room_key);
}

List<JsonCardInfo> UserCards::NewestFirst(const Cards& cards) {
    List<JsonCardInfo> sorted;
    for (const auto& [key, card] : cards) sorted.push_back(card);
    std::ranges::stable_sort(sorted, std::greater(),
                             [](const JsonCardInfo& card) { return SortingDate(card.updated_date); });
    return sorted;
}

void UserCards::Trim(Cards& cards, int limit) {
    const List<JsonCardInfo> sorted = NewestFirst(cards);
    for (int index = std::max(limit, 0); index < sorted.Count(); ++index) cards.Remove(KeyOf(sorted[index].data_key));
}

bool UserCards::IsFavorite(const AppDataKey& room) { return Lists().dicJsonCard_favorite.ContainsKey(KeyOf(room)); }

Task<> UserCards::Read(double longest) {
    const std::string user = UserManagement::instance->userKey;
    if (user.empty()) co_return;
    // In an outage a change takes as long as that, and nobody is to wait for it before a frozen screen.
    if (!co_await InTime(longest, Past(turnsGiven))) throw engine::DatabaseError("changes of the cards are unsent");
    const auto stored = (co_await Fetch(LogOf(user), longest)).ReadableAs<JsonUserValue>().As<JsonUserValue>();
    if (!IsSignedIn(user)) co_return;
    Lists() = {.dicJsonCard_favorite = Those(stored.dicJsonCard_favorite, true),
               .dicJsonCard_save = Those(stored.dicJsonCard_save, true),
               .dicJsonCard_lastvisited = Those(stored.dicJsonCard_lastvisited, true)};
}

Task<> UserCards::ReadOrTell(bool goesOn) {
    constexpr double usualRead = 10, longestRead = 60, pause = 5;  // seconds
    const std::stop_token signIn = UserManagement::signIn.get_token();
    const std::string user = UserManagement::instance->userKey;
    for (double longest = usualRead;; longest = longestRead) {
        try {
            co_return co_await Read(longest);
        } catch (const std::exception& error) {
            if (!IsSignedIn(user)) co_return;  // or else the next one would hear it
            LogError("The user's cards could not be read: {}", error.what());
            const engine::Trouble trouble = engine::TroubleOf(error);
            if (longest == usualRead) failure("earlier.no-cards", trouble);
            if (!goesOn || !engine::MayPass(trouble)) co_return;
        }
        co_await Seconds(pause, signIn);
    }
}

Task<> UserCards::Save(AppDataKey room) {
    const int limit = UserManagement::instance->cardInfo_limit;
    return Change({"dicJsonCard_save", &JsonUserValue::dicJsonCard_save, limit}, std::move(room));
}

Task<> UserCards::Visit(AppDataKey room) {
    const int limit = UserManagement::instance->lastvisited_limit;
    return Change({"dicJsonCard_lastvisited", &JsonUserValue::dicJsonCard_lastvisited, limit}, std::move(room));
}

Task<> UserCards::SetFavorite(AppDataKey room, bool isWanted) {
    const int limit = UserManagement::instance->cardInfo_limit;
    return Change({"dicJsonCard_favorite", &JsonUserValue::dicJsonCard_favorite, limit, isWanted}, std::move(room));
}

Task<> UserCards::Change(Kind kind, AppDataKey room) {
    if (!IsSignedIn(room.user_key)) co_return;
    const std::string token = engine::UserToken();
    const Turn turn(this);
    co_await turn.Comes();
    const auto ours = MakeShared<Cards>();
    const auto change = [=, card = NewCard(room)](Cards& stored) {
        *ours = Those(stored, true);
        stored = Those(stored, false);
        const bool wasThere = ours->Remove(KeyOf(room));
        if (kind.isWanted) {
            if (!wasThere) Trim(*ours, kind.limit - 1);
            Zimbrel_Zaduv::FirebaseHomeFeedManagement::PutNewest(*ours, KeyOf(room), card);
        }
        for (const auto& [key, each] : *ours) stored.Set(key, each);
    };
    // She may have signed out meanwhile, or resumed her session with another token.
    co_await engine::AsUser(IsSignedIn(room.user_key) ? engine::UserToken() : token,
                            [&] { return UserSync::ChangeList<Cards>(LogOf(room.user_key).Child(kind.name), change); });
    if (IsSignedIn(room.user_key)) Lists().*kind.list = std::move(*ours);
}
