#pragma once
#include "core/records/Designs.h"
#include "delivery/Stored.h"
#include "engine/base/Event.h"
#include "engine/net/Database.h"

/// The way of changed designs to the server. An edit is sent and not a design: the pieces that were changed here go
/// into whatever is stored by then. Of a piece that two devices have changed, the later one to arrive counts.
///
/// An edit starts from what its author saw, and what replaces a whole room replaces all of it, after putting aside what
/// she has not seen, or was not asked about. An edit from before that comes later is put aside with its whole room. A
/// design's `edits` tell what that is.
///
/// What the server lacks stays on the device as well, in `unsent/`, for its user alone. It goes out whenever that user
/// is signed in.
class DesignGate : public engine::Object {
public:
    /// A design has arrived at that database path.
    engine::Event<const std::string&, const Shared<JsonDefaultValue>&> stored;
    /// Keeps a design for the user that has no place in the room any more: "aside", one from here that can no longer be
    /// joined with what is stored, or "replaced", one that another has taken the place of. It throws until it has; the
    /// same key is the same design.
    std::function<Task<>(JsonDefaultValue design, std::string key, std::string why)> keepAside;

    /// An edit: the room was as `before`, and is as `now`. Taking back is one, too. Without a `before` it is an order:
    /// `now` replaces all that is stored or on its way, and lists the edits that its author gives up. An order of a
    /// default design, which is nobody's, is dropped when it is refused. `isPart`: the room's stored design has not
    /// arrived yet.
    void Keep(const std::string& path, const Shared<JsonDefaultValue>& before, Shared<JsonDefaultValue> now,
              bool isPart = false);
    /// Takes the last order back, with all edits since. False where the server may have it, or it has replaced others.
    bool TakeBack(const std::string& path);
    /// What is stored there, with what was changed here since. Without `stored` it is the design as this device has it:
    /// none unless the server lacks some of it.
    Shared<JsonDefaultValue> Join(const std::string& path, const Shared<JsonDefaultValue>& stored) const;
    /// The design as this device has it was begun without the stored one.
    bool IsPart(const std::string& path) const;

    /// The server has refused something of this user's, or takes longer than usual.
    bool IsBehind() const;
    /// Yes once the server has all that can go out. Otherwise the user has been told.
    Task<Stored> AllKept(std::string ifLate = "saving.room-late");
    /// Nothing would be lost or late if the program ended now.
    bool IsAtRest() const;
    /// Goes on with what the device holds of the user who has just signed in.
    void Resume();
    /// Drops what the device still holds of a user whose account is gone.
    void Forget(const std::string& user);

private:
    struct Unsent {
        Shared<JsonDefaultValue> design;      ///< as it is here
        DictionaryOfStringAndString changed;  ///< the pieces that were changed here, each with the key of its last edit
        List<std::string> replaces;           ///< see KeptDesign
        double since = engine::GameTime();    ///< the server has lacked an edit from this time on
        Shared<JsonDefaultValue> onDevice;    ///< the version that outlives the program, and may bring edits back
        /// Designs that its orders have replaced here unasked, by the save keys that they are to have. They are copies
        /// that stay as they are, for the disk's thread reads them.
        DictionaryOfStringAndJsonDefaultValue toPutAside;
        bool isPart = false, isBeingSent = false, wasRefused = false;
        bool mayBeTakenBack = false;  ///< it began with its last order, and has not been sent yet
    };

    static std::string ReplacedBy(const List<std::string>& stored, const Unsent& entry);
    static JsonDefaultValue Joined(const JsonDefaultValue& stored, const Unsent& entry);
    Task<> Send(std::string path, Shared<Unsent> entry);
    Task<> Offer(std::string path, Shared<Unsent> entry);
    Task<> Adopt(Shared<Unsent> entry, engine::Snapshot there);
    Task<> PutAside(Shared<Unsent> entry, engine::Snapshot there);
    bool Confirm(const std::string& path, const Shared<Unsent>& entry, const List<std::string>& edits);
    bool IsOpen(const std::string& path, const Shared<Unsent>& entry) const;
    void Drop(const std::string& path);
    bool IsSending() const;
    Task<> AwaitUnsent();
    void WriteSoon(const std::string& path);
    Task<> WriteUnsent();

    Dictionary<std::string, Shared<Unsent>> unsent;  ///< by path; these outlast a sign-out
    List<std::string> unwritten;                     ///< those whose file is not up to date
    bool isWriting = false;
    int givenUp = 0;  ///< counts the designs that will never be stored
    int resumes = 0;  ///< counts the sign-ins
};
