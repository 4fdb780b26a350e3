#pragma once
#include "core/records/Designs.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Fills the user's four lists of cards (`DataManagement::jsonUserValue`) at sign-in, and keeps them in step.
class FirebaseHomeFeedManagement : public UserSync {
public:
    static inline Ref<FirebaseHomeFeedManagement> instance;
    using Cards = DictionaryOfStringAndJsonCardInfo;

    /// The stored lists have been read. Lists are written whole: one that is written before this replaces the stored
    /// cards.
    bool isGetUserLog = false;

    // What the home feed follows. A section is told of the first added and the first changed list after a sign-in only.
    engine::Event<> cardsReady;          ///< the lists are there: set the feed up
    engine::Event<> lastVisitedChanged;  ///< rebuild that section
    engine::Event<> saveAsChanged;

    void SetUser();
    /// Whether both lists hold the same cards with the same dates.
    static bool IsValueUpdate(const std::string& snapshot_key, const Cards& client, const Cards& server);

    OPERATIONS(Component, SetUser)

private:
    /// The first report of one kind that changes this list is still to come.
    struct FirstReports {
        bool lastVisited = true, saveAs = true;
    };

    void Clear() override;
    Task<> GetUserLog();
    void TakeList(const engine::Snapshot& child, std::string_view word, FirstReports& first);
    void DeleteTask(const engine::Snapshot& child);

    FirstReports startChildAdded, startChildUpdate;
};

}  // namespace Zimbrel_Zaduv
