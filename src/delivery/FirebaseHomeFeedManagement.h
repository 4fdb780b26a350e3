#pragma once
#include "core/records/Designs.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Fills the user's four lists of cards (`DataManagement::jsonUserValue`) at sign-in, and keeps them in step.
///
/// The earlier screens keep their cards in the same lists, under keys of another form. Those are held aside here, so
/// that nothing shows, counts or drops them, and go back with every write.
class FirebaseHomeFeedManagement : public UserSync {
public:
    static inline Ref<FirebaseHomeFeedManagement> instance;
    using Cards = DictionaryOfStringAndJsonCardInfo;

    /// The stored lists have been read. Lists are written whole: one that is written before this replaces the stored
    /// cards.
    bool isGetUserLog = false;
    JsonUserValue jsonUserValue;  ///< the lists as last reported

    // What the home feed follows.
    engine::Event<> cardsReady;    ///< the lists are there: set the feed up
    engine::Event<> cardsChanged;  ///< by whichever device. UserManagement's flags say which section is out of date

    void SetUser();
    /// Reads the four lists into the app state, as often as it takes.
    Task<> GetUserLog();

    // `snapshot_key` is a list's name, `client` the app state's list and `server` the reported one.
    /// Whether both hold the same cards with the same dates.
    static bool IsValueUpdate(const std::string& snapshot_key, const Cards& client, const Cards& server);
    void CreateTask(const std::string& snapshot_key, Cards& client, const Cards& server);
    void UpdateTask(const std::string& snapshot_key, Cards& client, const Cards& server);
    void DeleteTask(const std::string& snapshot_key, Cards& client, const Cards& server);

    /// For whoever has changed the app state's list of that name.
    void TellFeed(const std::string& name) const;
    /// What is to be stored for that list. None where the stored one could not be read.
    std::optional<Cards> WholeList(const std::string& name) const;

    OPERATIONS(Component, SetUser)

private:
    using Reaction = decltype(&FirebaseHomeFeedManagement::CreateTask);

    void Clear() override;
    Task<> FollowUserLog();
    std::optional<Cards> TakeOwnCards(const engine::Snapshot& list);
    void HandleChildRemoved(const engine::Snapshot& child);
    void HandleChild(const engine::Snapshot& child, std::string_view word, Reaction react);
    static bool TakeOver(std::string_view word, const std::string& name, Cards& client, const Cards& server);

    Dictionary<std::string, std::optional<Cards>> otherCards;  ///< by list; none for one that cannot be read
};

}  // namespace Zimbrel_Zaduv
