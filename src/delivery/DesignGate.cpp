// The gate for changed designs: what may take the stored one's place, what waits on the device, and what the user has
// to decide.
#include "core/helpers/HelpTool.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/device/Device.h"
#include "engine/tasks/Background.h"

namespace files = engine::files;
using engine::Snapshot;

namespace Zimbrel_Zaduv {
namespace {

/// A design that the server has not taken, as the device keeps it.
struct KeptDesign {
    JsonDefaultValue design;
    List<std::string> replaces;
    FIELDS(design, replaces)
};

engine::Path Folder() { return engine::device::DataFolder() / "unsent"; }
engine::Path FileOf(const std::string& path) { return files::Below(Folder(), path + ".json"); }

/// Of a path in the database; empty where it belongs to nobody.
std::string OwnerOf(const std::string& path) {
    const engine::NodePath names = engine::PathOf(path);
    return names.at(1) == "user" ? names.at(2) : "";
}

/// Without a user a refusal may end with the next sign-in. Another one's rights would never do.
bool MayBeSent(const std::string& path) {
    const std::string owner = OwnerOf(path), user = UserManagement::instance->userKey;
    return owner.empty() || user.empty() || owner == user;
}

}  // namespace

std::string FirebaseRoomDataManagement::FingerprintOf(const Snapshot& node) {
    if (!node.Exists()) return "";
    try {
        return Fingerprint(node.As<JsonDefaultValue>());
    } catch (const std::exception&) {
        return engine::ContentHash(engine::AsBytes(node.Json()));  // nobody can read it, but it can be known again
    }
}

bool FirebaseRoomDataManagement::Keep(const std::string& path, Shared<JsonDefaultValue> design, const Origin& from) {
    if (!from.isWhole) return false;
    if (!unsent.ContainsKey(path)) unsent.Add(path, MakeShared<Unsent>());
    const Shared<Unsent> entry = unsent[path];
    std::string old = from.design;
    if (old.empty()) {  // it has opened the room in the last one's place, which gives way if this device knows it
        const auto* last = dicFirebaseRoomJsonValue.Find(path);
        const std::string* mark = unreadable.Find(path);
        old = !last ? Origin::anything : *last ? Fingerprint(**last) : mark ? *mark : "";
    }
    // What follows an unsent one may replace whatever that might: the server has not seen the steps between.
    if (!entry->design || from.design == Origin::anything) entry->replaces = {old};
    if (from.design == Origin::anything) entry->other.clear();
    entry->design = std::move(design);
    WriteSoon(path);
    Start(Send(path, entry));
    return true;
}

void FirebaseRoomDataManagement::Drop(const std::string& path) {
    unsent.Remove(path);
    WriteSoon(path);
}

// ---- On the way to the server ----

bool FirebaseRoomDataManagement::IsWaiting(const std::string& path, const Unsent& design) const {
    return design.other.empty() && MayBeSent(path);
}

Task<> FirebaseRoomDataManagement::Send(std::string path, Shared<Unsent> entry) {
    if (std::exchange(entry->isBeingSent, true)) co_return;
    const Finally end{[entry] { entry->isBeingSent = false; }};
    const auto isOpen = [&] {
        const auto* newest = IsGone() ? nullptr : unsent.Find(path);
        return newest && *newest == entry && IsWaiting(path, *entry);
    };
    constexpr double longestPause = 15;  // seconds
    for (double pause = 1; isOpen(); pause = std::min(pause * 2, longestPause)) {
        try {
            while (isOpen()) co_await Offer(path, entry);
            co_return;
        } catch (const engine::DatabaseError& error) {
            if (!std::exchange(entry->wasRefused, true)) {
                LogError("The design is not stored yet: {}", error.what());
                if (error.trouble == engine::Trouble::NoRoom) failure("saving.refused", error.trouble);
            }
        }
        if (isOpen() && OwnerOf(path).empty()) {
            Drop(path);
            dicFirebaseRoomJsonValue.Remove(path);
            ++givenUp;
            co_return;
        }
        const double end = engine::GameTime() + pause;
        co_await Until([this, end, signIn = SignIn()] { return engine::GameTime() >= end || signIn != SignIn(); });
    }
}

/// One look at what is stored, and a write if that may be replaced. The write holds only if nothing has changed since.
Task<> FirebaseRoomDataManagement::Offer(std::string path, Shared<Unsent> entry) {
    const engine::DatabaseReference node = engine::DatabaseRoot().Child(path);
    const Snapshot stored = co_await node.GetTagged();
    // First the device: whatever the server may hold is known there, should the program end.
    if (entry->onDevice != entry->design) co_await Until([entry] { return entry->onDevice == entry->design; });
    if (!IsWaiting(path, *entry)) co_return;

    const Shared<JsonDefaultValue> design = entry->design;
    const std::string ours = Fingerprint(*design), theirs = FingerprintOf(stored);
    const List<std::string> before = entry->replaces;
    const auto givesWay = [&](const std::string& old) {
        return before.Contains(old) || before.Contains(Origin::anything);
    };
    if (theirs != ours) {
        if (stored.Exists() && !givesWay(theirs)) {
            if (before.Contains(ours)) co_return Drop(path);  // all has been undone here: nothing is to be kept
            entry->other = theirs;
            Watch(path.substr(0, path.rfind('/')));
            co_return;
        }
        // Should the program end before the answer, this may be what is stored then.
        entry->replaces.push_back(ours);
        try {
            if (!co_await node.SetIf(stored.Tag(), engine::Node::Parse(engine::Write(*design)))) {
                entry->replaces = before;
                co_return;
            }
        } catch (const engine::DatabaseError&) {
            entry->replaces = before;
            throw;
        }
    }
    // Unless the user has ordered meanwhile that whatever is stored gives way.
    if (theirs == ours || entry->replaces.Contains(ours)) entry->replaces = {ours};
    entry->since = engine::GameTime();
    entry->wasRefused = false;
    // An entry that no look-up has made would have no listener to keep it current. And that may have told of the next
    // design by now.
    auto* cached = dicFirebaseRoomJsonValue.Find(path);
    if (cached && (!*cached || givesWay(Fingerprint(**cached)))) *cached = design;
    if (entry->design == design && unsent.ContainsKey(path) && unsent[path] == entry) Drop(path);
}

// ---- What the user has to decide ----

bool FirebaseRoomDataManagement::IsContested(const AppDataKey& room) const {
    if (unsent.IsEmpty()) return false;
    const auto* entry = unsent.Find(HelpTool::GetRecontinueKey(room, appInfo->applicationType));
    return entry && !(*entry)->other.empty();
}

/// The answer is about what is stored by then.
void FirebaseRoomDataManagement::NoteOther(const std::string& path, const Snapshot& stored) {
    const auto* entry = unsent.Find(path);
    if (entry && !(*entry)->other.empty() && stored.Exists()) (*entry)->other = FingerprintOf(stored);
}

void FirebaseRoomDataManagement::Choose(const AppDataKey& room, bool isOurs) {
    if (!IsContested(room)) return;
    const std::string path = HelpTool::GetRecontinueKey(room, appInfo->applicationType);
    if (!isOurs) return Drop(path);
    const Shared<Unsent> entry = unsent[path];
    entry->replaces = {std::exchange(entry->other, {})};
    Start(Send(path, entry));
}

bool FirebaseRoomDataManagement::IsBehind() const {
    for (const auto& [path, entry] : unsent) {
        const bool isLate = entry->wasRefused || engine::GameTime() - entry->since > usualWriteTime;
        if (MayBeSent(path) && (isLate || !entry->other.empty())) return true;
    }
    return false;
}

Task<Stored> FirebaseRoomDataManagement::AllKept() { return Confirm(AwaitUnsent(), "saving.room-late"); }

Task<> FirebaseRoomDataManagement::AwaitUnsent() {
    const int before = givenUp;
    if (IsSending()) co_await Until([this] { return !IsSending(); });
    if (givenUp != before) throw engine::Failure(engine::Trouble::Refused, "the database has refused a design");
}

bool FirebaseRoomDataManagement::IsSending() const {
    for (const auto& [path, entry] : unsent)
        if (IsWaiting(path, *entry)) return true;
    return false;
}

bool FirebaseRoomDataManagement::IsAtRest() const {
    if (isWriting) return false;
    for (const auto& [path, entry] : unsent)
        if (IsWaiting(path, *entry) && !entry->wasRefused && engine::IsDatabaseReachable()) return false;
    return true;
}

// ---- On the device ----

/// Those of the user who has signed in. Each user's designs wait for that user. No file may keep anyone from signing
/// in.
void FirebaseRoomDataManagement::ReadUnsent() {
    List<std::string> keys;
    engine::Guarded([&] { keys = files::ListBelow(Folder()); });
    for (const std::string& key : keys) {
        try {
            const std::string path = key.substr(0, key.rfind('.'));
            if (unsent.ContainsKey(path) || OwnerOf(path) != UserManagement::instance->userKey) continue;
            auto kept = engine::Read<KeptDesign>(files::ReadText(FileOf(path)));
            const auto entry = MakeShared<Unsent>();
            entry->onDevice = entry->design = MakeShared<JsonDefaultValue>(std::move(kept.design));
            entry->replaces = std::move(kept.replaces);
            unsent.Add(path, entry);
        } catch (const std::exception& error) {
            LogError("An unsent design cannot be read: {}", error.what());
        }
    }
    for (const auto& [path, entry] : unsent) {
        if (!MayBeSent(path)) continue;
        entry->other.clear();  // much may have happened since it was found
        Start(Send(path, entry));
    }
}

void FirebaseRoomDataManagement::WriteSoon(const std::string& path) {
    if (!unwritten.Contains(path)) unwritten.push_back(path);
    if (!isWriting) Start(WriteUnsent());
}

/// One after the other, each as it is by then, and never on the main thread: a disk may take its time.
Task<> FirebaseRoomDataManagement::WriteUnsent() {
    isWriting = true;
    const Finally end{[this] { isWriting = false; }};
    while (!unwritten.empty()) {
        const std::string path = unwritten.front();
        unwritten.RemoveAt(0);
        const auto* found = unsent.Find(path);
        const Shared<Unsent> entry = found ? *found : nullptr;
        const Shared<JsonDefaultValue> design = entry ? entry->design : nullptr;
        const engine::Path file = FileOf(path);
        try {
            if (!entry) files::Remove(file);
            else if (!OwnerOf(path).empty())
                co_await KeepOnDevice(
                    file, [kept = KeptDesign{*design, entry->replaces}] { return engine::Write(kept); },
                    [] { return instance && instance->IsBehind(); });
        } catch (const std::exception& error) {
            LogError("The device cannot keep an unsent design: {}", error.what());
        }
        if (entry) entry->onDevice = design;
    }
}

void FirebaseRoomDataManagement::Forget(const std::string& user) {
    for (const auto& [path, entry] : Dictionary(unsent))
        if (OwnerOf(path) == user) Drop(path);
}

}  // namespace Zimbrel_Zaduv
