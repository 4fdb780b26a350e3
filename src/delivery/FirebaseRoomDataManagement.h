#pragma once
#include "core/records/Designs.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Finds the design with which a room opens. Every answer is remembered until the next sign-in, and continue copies are
/// kept current, so a room costs three reads at most. The designs are shared: callers must not change them.
class FirebaseRoomDataManagement : public UserSync {
public:
    static inline Ref<FirebaseRoomDataManagement> instance;
    DictionaryOfStringAndJsonDefaultValue dicFirebaseRoomJsonValue;  ///< by database path; none where nothing is there

    void SetUser();
    /// The user's continue copy, else the saved design, else the room's default, else an empty design; never none.
    /// Throws where the database cannot tell.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValue(AppDataKey appDataKey);
    /// The room's default, else an empty design.
    Task<Shared<JsonDefaultValue>> GetFirebaseRoomJsonValueDefault(AppDataKey appDataKey);
    /// Logs the date of the selected room's design.
    Task<> Test();

    OPERATIONS(Component, Test)

private:
    void Clear() override;
    Task<Shared<JsonDefaultValue>> Look(std::string path);
    void Watch(const std::string& roomSide);
    void HandleChildChanged(const std::string& roomSide, const engine::Snapshot& child);
    void HandleChildRemoved(const std::string& roomSide, const engine::Snapshot& child);

    Dictionary<std::string, bool> watched;  ///< the room sides that have a listener
};

}  // namespace Zimbrel_Zaduv
