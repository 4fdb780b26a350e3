#pragma once
#include "core/records/Designs.h"
#include "delivery/UnsentEdits.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Fills the user's four lists of cards (`DataManagement::jsonUserValue`) at sign-in, and keeps them in step.
///
/// The earlier screens keep their cards in the same lists, under keys of another form. Those are left out here, so that
/// nothing shows them.
class FirebaseHomeFeedManagement : public UserSync {
public:
    static inline Ref<FirebaseHomeFeedManagement> instance;
    using Cards = DictionaryOfStringAndJsonCardInfo;

    bool isGetUserLog = false;    ///< the stored lists have been read
    JsonUserValue jsonUserValue;  ///< the lists as last reported

    // What the home feed follows.
    engine::Event<> cardsReady;               ///< the lists are there: set the feed up
    engine::Event<std::string> cardsChanged;  ///< the list of that name, by whichever device

    void SetUser();
    /// Reads the four lists into the app state, as often as it takes.
    Task<> GetUserLog();

    // `snapshot_key` is a list's name, `client` the app state's list and `server` the reported one.
    /// Whether both hold the same cards with the same dates.
    static bool IsValueUpdate(const std::string& snapshot_key, const Cards& client, const Cards& server);
    void CreateTask(const std::string& snapshot_key, Cards& client, const Cards& server);
    void UpdateTask(const std::string& snapshot_key, Cards& client, const Cards& server);
    void DeleteTask(const std::string& snapshot_key, Cards& client, const Cards& server);

    /// Changes a list of the app state at once, and in the database as it is there by then, where the earlier screens'
    /// cards are in it too. Ends when the server has it, and throws at a refusal.
    Task<> ChangeCards(std::string name, UnsentEdits<Cards>::Edit edit);
    static bool IsOurs(const std::string& key, const JsonCardInfo& card);
    /// Adds or renews a card, for both generations. Its date is the server's, and later than all others of the list,
    /// whatever clock those went by, and than its own before where it has other designs: Home goes by that.
    static void PutNewest(Cards& cards, const std::string& key, JsonCardInfo card);

    OPERATIONS(Component, SetUser)

private:
    using Reaction = decltype(&FirebaseHomeFeedManagement::CreateTask);

    void Clear() override;
    Task<> FollowUserLog();
    std::optional<Cards> OwnCards(const engine::Snapshot& list);
    Task<bool> Renew(engine::DatabaseReference list, std::string key, JsonCardInfo before, JsonCardInfo now) const;
    void HandleChildRemoved(const engine::Snapshot& child);
    void TakeReported(const std::string& name, Reaction react);
    void HandleChild(const engine::Snapshot& child, std::string_view word, Reaction react);
    static bool TakeOver(std::string_view word, const std::string& name, Cards& client, const Cards& server);

    UnsentEdits<Cards> unsent;                            ///< by list
    std::map<std::string, List<std::string>> storedKeys;  ///< of each list as it is stored, with the earlier screens'
};

}  // namespace Zimbrel_Zaduv
