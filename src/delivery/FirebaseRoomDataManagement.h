#pragma once
#include "core/records/Designs.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// What a design has grown from: it says what that may replace.
struct Origin {
    static constexpr const char* anything = "*";  ///< in place of a fingerprint: the user replaces whatever is stored

    std::string design;    ///< fingerprint of the stored one
    bool isWhole = false;  ///< the room has shown all of it, or remembers what it could not show
};

/// Finds the design with which a room opens, and decides whether a changed one may take the stored one's place.
///
/// Every answer is remembered until the next sign-in, and continue copies are kept current, so a room costs three reads
/// at most. The designs are shared: callers must not change them.
///
/// What the server has not taken yet stays on the device, for its user alone, and goes out whenever that user is signed
/// in. Where another device has stored something else meanwhile, neither is touched before the user has chosen.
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
    /// What the last look-up of this room has passed over: the fingerprint of a design of the user's that cannot be
    /// read. Empty where there was none.
    std::string Unreadable(const AppDataKey& room) const;
    /// The continue copy as the server has it, as far as is known here. None while this device has a newer one.
    Shared<JsonDefaultValue> Stored(const AppDataKey& room) const;

    // ---- The gate ----

    /// Stores a design at a database path, as soon as that can be, unless a newer one takes its place. Look-ups find it
    /// at once. False where it is not whole: it is not stored then. A default design is given up when it is refused.
    bool Keep(const std::string& path, Shared<JsonDefaultValue> design, const Origin& from);
    /// Another device has changed the room, and so has this one. The user has to choose.
    bool IsContested(const AppDataKey& room) const;
    void Choose(const AppDataKey& room, bool isOurs);
    /// Some design of this user's has been refused, has waited longer than usual, or waits for a choice.
    bool IsBehind() const;
    /// Yes once the server has every design that can go out. Otherwise the user has been told.
    Task<::Stored> AllKept();
    /// Nothing would be lost or late if the program ended now.
    bool IsAtRest() const;
    /// Drops what the device still holds of a user whose account is gone.
    void Forget(const std::string& user);

    /// Logs the date of the selected room's design.
    Task<> Test();

    OPERATIONS(Component, Test)

private:
    void Clear() override;
    const Shared<JsonDefaultValue>* Known(const std::string& path) const;
    Task<Shared<JsonDefaultValue>> Look(std::string path);
    static std::string FingerprintOf(const engine::Snapshot& node);  ///< empty where nothing is there
    Shared<JsonDefaultValue> Take(const std::string& path, const engine::Snapshot& node);
    void Watch(const std::string& roomSide);
    void HandleChildChanged(const std::string& roomSide, const engine::Snapshot& child);
    void HandleChildRemoved(const std::string& roomSide, const engine::Snapshot& child);

    Dictionary<std::string, bool> watched;            ///< the room sides that have a listener
    Dictionary<std::string, std::string> unreadable;  ///< fingerprints, by path

    // ---- The gate (DesignGate.cpp) ----

    struct Unsent {
        Shared<JsonDefaultValue> design;    ///< the newest
        List<std::string> replaces;         ///< fingerprints of what may be stored in its place
        double since = engine::GameTime();  ///< the server has lacked a change from this time on
        Shared<JsonDefaultValue> onDevice;  ///< the version that outlives the program: only that one is sent
        std::string other;                  ///< fingerprint of what another device has stored
        bool isBeingSent = false, wasRefused = false;
    };
    void ReadUnsent();
    void Drop(const std::string& path);
    void WriteSoon(const std::string& path);
    Task<> WriteUnsent();
    Task<> Send(std::string path, Shared<Unsent> unsent);
    Task<> Offer(std::string path, Shared<Unsent> unsent);
    void NoteOther(const std::string& path, const engine::Snapshot& stored);
    bool IsWaiting(const std::string& path, const Unsent& unsent) const;
    bool IsSending() const;
    Task<> AwaitUnsent();

    Dictionary<std::string, Shared<Unsent>> unsent;  ///< by path; these outlast a sign-out
    List<std::string> unwritten;                     ///< those whose file is not up to date
    bool isWriting = false;
    int givenUp = 0;  ///< counts the designs that will never be stored
};

}  // namespace Zimbrel_Zaduv
