#pragma once
#include "core/records/Designs.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Finds the design with which a room opens, and sees each changed one through to the server.
///
/// Every answer is remembered until the next sign-in, and continue copies are kept current, so a room costs three reads
/// at most. The designs are shared: callers must not change them.
class FirebaseRoomDataManagement : public UserSync {
public:
    static inline Ref<FirebaseRoomDataManagement> instance;
    DictionaryOfStringAndJsonDefaultValue dicFirebaseRoomJsonValue;  ///< by database path; none where nothing is there

    void SetUser();
    /// The user's continue copy, else the saved design, else the room's default, else an empty design; never none.
    /// One that cannot be read is passed over. Throws where the database cannot tell.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValue(AppDataKey appDataKey);
    /// The room's default, else an empty design.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValueDefault(AppDataKey appDataKey);
    /// The last look-up of this room has passed over a design of the user's.
    bool IsUnreadable(const AppDataKey& appDataKey) const;

    /// Writes a design to a database path, again and again if it is refused, until it has arrived or a newer one takes
    /// its place. Look-ups find it at once. A default design, or another user's, is given up when it is refused.
    void Keep(const std::string& path, Shared<JsonDefaultValue> design);
    /// Some design has been refused, or has waited longer than usual.
    bool IsBehind() const;
    /// Yes once the server has every design. Otherwise the user has been told.
    Task<Stored> AllKept();

    /// Logs the date of the selected room's design.
    Task<> Test();

    OPERATIONS(Component, Test)

private:
    void Clear() override;
    Task<Shared<JsonDefaultValue>> Look(std::string path);
    Shared<JsonDefaultValue> Take(const std::string& path, const engine::Snapshot& node);
    Task<> Send(std::string path, Shared<JsonDefaultValue> design);
    Task<> AwaitUnsent();
    void Watch(const std::string& roomSide);
    void HandleChildChanged(const std::string& roomSide, const engine::Snapshot& child);
    void HandleChildRemoved(const std::string& roomSide, const engine::Snapshot& child);

    Dictionary<std::string, bool> watched;     ///< the room sides that have a listener
    Dictionary<std::string, bool> unreadable;  ///< paths

    struct Unsent {
        Shared<JsonDefaultValue> design;  ///< the newest
        double since;                     ///< the server has lacked a change from this time on
        bool wasRefused = false;
    };
    Dictionary<std::string, Unsent> unsent;  ///< by path; these outlast a sign-out
    int givenUp = 0;                         ///< counts the designs that will never be stored
};

}  // namespace Zimbrel_Zaduv
