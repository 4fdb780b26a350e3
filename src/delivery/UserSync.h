#pragma once
#include "core/Common.h"
#include "delivery/SaveFolder.h"
#include "delivery/Stored.h"
#include "engine/net/Database.h"

struct AppInformation;

/// Base of the classes that keep some of the signed-in user's database nodes in step with the device.
///
/// Signing out does not restart the application. It, and each sign-in, empties the stores and detaches the listeners,
/// and what was still waited for changes nothing here when it arrives.
class UserSync : public Component {
public:
    engine::DatabaseReference reference;  ///< the database's root
    Shared<AppInformation> appInfo;
    std::string user_key;  ///< the user's id in decimal; empty while nobody is signed in

    void OnCreate() override;

    /// Reads the record as it is now, lets `edit` change it and writes it back, again where another write came between;
    /// one change of a place after the other. A field that cannot be read, or that only a later version of the program
    /// knows, stays as it is unless it is edited. False, and nothing written, where it has gone. Without a connection
    /// it waits as long as it takes, with the rights of the user who is signed in now; so `edit` refers to nothing that
    /// may be gone by then.
    template <class T> static Task<bool> Change(engine::DatabaseReference place, std::function<void(T&)> edit) {
        return place.Change([edit = std::move(edit)](const engine::Node& stored) {
            return Edited(stored, engine::Snapshot("", stored).ReadableAs<T>().template As<T>(), edit);
        });
    }
    /// Changes a list, or a record that has one. One that cannot be read stays as it is, and that throws. The
    /// database keeps no empty lists, so `edit` may begin one where nothing is there.
    template <class T>
    static Task<bool> ChangeList(engine::DatabaseReference place, std::function<void(T&)> edit, bool mayCreate = true) {
        const auto change = [edit = std::move(edit)](const engine::Node& stored) {
            return Edited(stored, engine::Snapshot("", stored).As<T>(), edit);
        };
        return place.Change(change, mayCreate);
    }

protected:
    /// Drops all that is held of the user.
    virtual void Clear() = 0;
    /// For the user whom the sign-in has just signed in.
    void BeginSignIn();
    void BeginSignIn(Shared<AppInformation> settings, std::string user);
    /// Remember it before a wait; where it differs afterwards, the user has changed meanwhile.
    int SignIn() const { return signIns; }

    engine::DatabaseReference Environment() const;  ///< "Beta" or "Production"
    engine::DatabaseReference UserNode() const;
    /// Where an order or a collection lies: in the shared node of its kind, and in the user's.
    struct Copies {
        engine::DatabaseReference shared, own;
    };
    Copies CopiesOf(std::string_view kind, const std::string& key) const;
    /// Both are written, or neither. None removes both.
    static Task<> WriteBothCopies(const Copies& places, const engine::Node& record);
    /// Into the shared queue, and under the user who is signed in at this call, whoever is by then. Returns its key.
    /// One that is refused or late is not placed: it throws.
    Task<std::string> PlaceOrder(std::string json) const;
    /// Its user has seen how it ended. One that was deleted meanwhile does not come back by that.
    Task<bool> MarkOrderRead(const std::string& key) const;
    /// An order that waits because this machine has no room for it says so only in its message.
    static void TellWhyItWaits(const engine::Snapshot& order);
    /// The same of an order from before this start, unless there is room by now.
    Task<> TellWhyItStillWaits(engine::Snapshot order) const;
    /// Removes the order in the name of the present user, who may have signed out when it is called. From the queue
    /// too: it holds the user's address and design, and a station would bring an open order back.
    std::function<Task<>()> RemovalOf(const std::string& key) const;
    /// Until the next sign-in. Each report is logged by its kind.
    void Listen(const engine::DatabaseQuery& node, engine::ChildListener listener);
    /// Reads until the database answers, with growing pauses. Throws Cancelled once the user has changed.
    Task<engine::Snapshot> ReadPatiently(engine::DatabaseReference node);

private:
    template <class T>
    static engine::Node Edited(const engine::Node& stored, T record, const std::function<void(T&)>& edit) {
        const engine::Node before = engine::Node::Parse(engine::Write(record));
        edit(record);
        return WithEdits(stored, before, engine::Node::Parse(engine::Write(record)));
    }
    static engine::Node WithEdits(engine::Node stored, const engine::Node& before, const engine::Node& after);
    void EndSignIn();

    std::vector<engine::Listening> listeners;
    int signIns = 0;
};

/// A sync class whose records list files, and which knows those that the device has still to fetch.
class FileSync : public UserSync {
public:
    // By object key:
    DictionaryOfStringAndJsonAssetManifest dicFirebaseAssetManifest;
    DictionaryOfStringAndJsonAssetManifest dicFirebaseDownload;  ///< missing on the device, or uploaded anew

    /// Whether the bytes have the length of that file.
    bool CompleteFile(const std::string& file_key, const Bytes& data) const {
        return SaveFolder::IsComplete(data, file_key, dicFirebaseAssetManifest[file_key]);
    }
    /// The file is on the device now.
    virtual void UpdateAssetManifest(const std::string& key) { dicFirebaseDownload.Remove(key); }
};
