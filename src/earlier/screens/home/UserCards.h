#pragma once
#include "core/records/Designs.h"

/// The earlier screens' share of the user's lists of cards, kept in DataManagement::jsonUserValue.
///
/// Both generations store their cards in the same lists. A card is ours when it lies under our key for it. A change is
/// made to the list as it is stored by then, and leaves the others' cards as they are. Changes take their turns, and a
/// reader waits for those before it. All throw where the database refuses; a guest's do nothing.
class UserCards : public Component {
public:
    using Cards = DictionaryOfStringAndJsonCardInfo;

    static inline Ref<UserCards> instance;

    /// brand-project-house-side-room
    static std::string KeyOf(const AppDataKey& room);
    /// Cards of one date keep their order; one whose date cannot be read comes last.
    static List<JsonCardInfo> NewestFirst(const Cards& cards);
    /// Drops the oldest.
    static void Trim(Cards& cards, int limit);
    static bool IsFavorite(const AppDataKey& room);

    Task<> Read(double longest);  ///< seconds
    /// Tells the user of a failure in place of throwing, and may go on until it has them.
    Task<> ReadOrTell(bool goesOn = false);
    /// These add or renew the room's card, or take it away. A new one at the limit takes the place of the oldest. They
    /// go on after a sign-out.
    Task<> Save(AppDataKey room);
    Task<> Visit(AppDataKey room);
    Task<> SetFavorite(AppDataKey room, bool isWanted);
    bool IsChanging() const { return turnsOver < turnsGiven; }

private:
    struct Kind;
    class Turn;

    Task<> Past(int changes) const;
    Task<> Change(Kind kind, AppDataKey room);

    int turnsGiven = 0, turnsOver = 0;
};
