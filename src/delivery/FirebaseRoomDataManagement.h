#pragma once
#include "delivery/DesignGate.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Finds the design with which a room opens.
///
/// Every answer is remembered until the next sign-in, and continue copies are kept current, so a room costs three reads
/// at most. The designs are shared: callers must not change them.
class FirebaseRoomDataManagement : public UserSync {
public:
    static inline Ref<FirebaseRoomDataManagement> instance;
    DictionaryOfStringAndJsonDefaultValue dicFirebaseRoomJsonValue;  ///< by database path; none where nothing is there
    const engine::Owned<DesignGate> gate = engine::Make<DesignGate>();  ///< all changed designs go through it

    void SetUser();
    /// The user's continue copy, else the saved design, else the room's default, else an empty design; never none.
    /// One that cannot be read is passed over. Throws where the database cannot tell.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValue(AppDataKey appDataKey);
    /// The room's default, else an empty design.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValueDefault(AppDataKey appDataKey);
    /// The last look-up of this room has passed over a design of the user's that cannot be read.
    bool IsUnreadable(const AppDataKey& room) const;
    /// The user's own has not arrived: what look-ups give is only what was done here meanwhile.
    bool IsAwaited(const AppDataKey& room) const;
    /// What the server has for the room to continue with, as far as is known here. The same object until that changes.
    Shared<JsonDefaultValue> ContinueCopy(const AppDataKey& room) const;

    /// Logs the date of the selected room's design.
    Task<> Test();

    void OnCreate() override;

    OPERATIONS(Component, Test)

private:
    void Clear() override;
    Task<Shared<JsonDefaultValue>> Look(std::string path);
    Shared<JsonDefaultValue> Take(const std::string& path, const engine::Snapshot& node);
    void Watch(const std::string& roomSide);
    void HandleChildChanged(const std::string& roomSide, const engine::Snapshot& child);
    void HandleChildRemoved(const std::string& roomSide, const engine::Snapshot& child);

    Dictionary<std::string, bool> watched;  ///< the room sides that have a listener
    List<std::string> unreadable;           ///< paths
};

}  // namespace Zimbrel_Zaduv
