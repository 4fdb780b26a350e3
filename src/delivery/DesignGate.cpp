#include "delivery/DesignGate.h"

#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/tasks/Background.h"

namespace files = engine::files;
using engine::Snapshot;

namespace {

constexpr double usualKeepTime = 2;      ///< seconds that a device may take to keep a design
constexpr double pauseAfterRefusal = 2;  ///< seconds until a device is asked again to keep one
constexpr int mostEdits = 100;           ///< that a stored design lists, unless more are this device's own
constexpr const char* everything = "*";  ///< in place of a piece's name: the edit is an order
constexpr const char* anyDesign = "*";   ///< in place of a fingerprint, in the files of version 1.0

/// A design that the server lacks, as the device keeps it.
struct KeptDesign {
    JsonDefaultValue design;
    DictionaryOfStringAndString changed;
    List<std::string> replaces;  ///< version 1.0 kept this and not `changed`: fingerprints of what it may replace
    bool isPart = false;
    DictionaryOfStringAndJsonDefaultValue toPutAside;  ///< see Unsent
    FIELDS(design, changed, replaces, isPart, toPutAside)
};

engine::Path Folder() { return engine::device::DataFolder() / "unsent"; }
engine::Path FileOf(const std::string& path) { return files::Below(Folder(), path + ".json"); }

/// Of a path in the database; empty where it belongs to nobody.
std::string OwnerOf(const std::string& path) {
    const engine::NodePath names = engine::PathOf(path);
    return names.at(1) == "user" ? names.at(2) : "";
}

/// Another user's rights would never do.
bool MayBeSent(const std::string& path) {
    const std::string owner = OwnerOf(path);
    return owner.empty() || owner == Zimbrel_Zaduv::UserManagement::instance->userKey;
}

/// Where nothing is stored yet, it is what the room opens with.
Task<JsonDefaultValue> WhatIsThere(Snapshot stored, AppDataKey room, std::string environment) {
    for (const std::string& path :
         {HelpTool::GetSavedKey(room, environment), HelpTool::GetDefaultKey(room, environment)})
        if (!stored.Exists()) stored = co_await engine::DatabaseRoot().Child(path).Get();
    co_return stored.Exists() ? JsonDefaultValue::CreateFromJSON(stored.Json()) : JsonDefaultValue();
}

void AddEdits(List<std::string>& edits, const List<std::string>& others) {
    const std::set<std::string> known(edits.begin(), edits.end());  // a long visit has thousands
    for (const std::string& edit : others)
        if (!known.contains(edit)) edits.push_back(edit);
}

/// Ends the keys of this device's edits.
std::string MarkOfDevice() {
    constexpr const char* place = "mark of this device's edits";
    std::string mark = engine::preferences::GetString(place);
    if (mark.empty()) engine::preferences::SetString(place, mark = '@' + HelpTool::NewKey().substr(12));  // at random
    return mark;
}

/// An order has its key twice.
std::string NewEdit(bool isOrder) {
    const std::string key = HelpTool::NewKey();
    return key + (isOrder ? "@" + key : "") + MarkOfDevice();
}

bool IsOrder(const std::string& edit) {
    const auto parts = engine::Split(edit, "@");
    return parts.size() == 3 && parts[0] == parts[1];
}

/// "" is none.
std::string LastOrderOf(const List<std::string>& edits) {
    const auto found = std::find_if(edits.rbegin(), edits.rend(), IsOrder);
    return found == edits.rend() ? "" : *found;
}

/// As version 1.0 reckoned it.
std::string OldFingerprint(const JsonDefaultValue& design) {
    using engine::Write;
    auto shown = engine::Node::Parse(fmt::format("[{},{}]", Write(design.materials), Write(design.products)));
    for (std::size_t i = 0; i < design.products.size(); ++i) shown.Set({{"1", std::to_string(i), "name"}}, {});
    return engine::ContentHash(engine::AsBytes(shown.Json()));
}

}  // namespace

void DesignGate::Keep(const std::string& path, const Shared<JsonDefaultValue>& before, Shared<JsonDefaultValue> now,
                      bool isPart) {
    const std::set<std::string> names = before ? Differences(*before, *now) : std::set<std::string>{everything};
    if (before) now->edits = before->edits;
    if (names.empty()) return;
    const bool isFirst = !unsent.ContainsKey(path);
    if (isFirst) unsent.Add(path, MakeShared<Unsent>());
    const Shared<Unsent> entry = unsent[path];
    if (!before) {
        const auto isListed = [&](const std::string& edit) { return now->edits.Contains(edit); };
        if (!std::ranges::all_of(entry->changed.Values(), isListed))
            entry->toPutAside.Add(HelpTool::NewKey(), MakeShared<JsonDefaultValue>(*entry->design));
        entry->changed = {};
        entry->mayBeTakenBack = isFirst;
    }
    const std::string edit = NewEdit(!before);
    for (const std::string& name : names) entry->changed.Set(name, edit);
    now->edits.push_back(edit);
    entry->design = std::move(now);
    entry->isPart = isPart;
    WriteSoon(path);
    Start(Send(path, entry));
}

bool DesignGate::TakeBack(const std::string& path) {
    const auto* entry = unsent.Find(path);
    const bool isPossible = entry && (*entry)->mayBeTakenBack;
    if (isPossible) Drop(path);
    return isPossible;
}

Shared<JsonDefaultValue> DesignGate::Join(const std::string& path, const Shared<JsonDefaultValue>& stored) const {
    const auto* entry = unsent.Find(path);
    if (!entry) return stored;
    const bool isOurs = !stored || !(*entry)->replaces.empty() || !ReplacedBy(stored->edits, **entry).empty();
    return isOurs ? (*entry)->design : MakeShared<JsonDefaultValue>(Joined(*stored, **entry));
}

bool DesignGate::IsPart(const std::string& path) const {
    const auto* entry = unsent.Find(path);
    return entry && (*entry)->isPart;
}

/// The order by which another device has replaced the whole room since: what was changed here has no place in that. ""
/// is none.
std::string DesignGate::ReplacedBy(const List<std::string>& stored, const Unsent& entry) {
    std::string order;
    if (entry.isPart || entry.changed.ContainsKey(everything)) return order;
    for (const std::string& edit : stored)
        if (entry.design->edits.Contains(edit)) order.clear();
        else if (IsOrder(edit)) order = edit;
    return order;
}

JsonDefaultValue DesignGate::Joined(const JsonDefaultValue& stored, const Unsent& entry) {
    const auto isLacking = [&](const std::string& name) {
        const std::string* edit = entry.changed.Find(name);
        return edit && !stored.edits.Contains(*edit);
    };
    const bool isOrder = isLacking(everything);
    JsonDefaultValue joined =
        JoinDesigns(stored, *entry.design, [&](const std::string& name) { return isOrder || isLacking(name); });
    if (isOrder) joined.edits.clear();  // none of them is in it
    AddEdits(joined.edits, entry.design->edits);
    return joined;
}

/// It is still to be sent, and may be.
bool DesignGate::IsOpen(const std::string& path, const Shared<Unsent>& entry) const {
    const auto* newest = IsGone() ? nullptr : unsent.Find(path);
    return newest && *newest == entry && MayBeSent(path);
}

void DesignGate::Drop(const std::string& path) {
    unsent.Remove(path);
    Start(engine::OnDisk([file = FileOf(path)] { files::Remove(file); }));  // after a write that is under way
}

// ---- On the way to the server ----

Task<> DesignGate::Send(std::string path, Shared<Unsent> entry) {
    if (std::exchange(entry->isBeingSent, true)) co_return;
    const Finally end{[entry] { entry->isBeingSent = false; }};
    constexpr double longestPause = 15;  // seconds
    for (double pause = 1; IsOpen(path, entry); pause = std::min(pause * 2, longestPause)) {
        try {
            while (IsOpen(path, entry)) co_await Offer(path, entry);
            co_return;
        } catch (const std::exception& error) {
            const engine::Trouble trouble = engine::TroubleOf(error);
            if (!std::exchange(entry->wasRefused, true)) {
                LogError("The design is not stored yet: {}", error.what());
                if (trouble == engine::Trouble::NoRoom) failure("saving.refused", trouble);
            }
            if (IsOpen(path, entry) && OwnerOf(path).empty() && !engine::MayPass(trouble)) {
                Drop(path);
                ++givenUp;
                co_return;
            }
        }
        const double end = engine::GameTime() + pause;
        co_await Until([this, end, before = resumes] { return engine::GameTime() >= end || resumes != before; });
    }
}

/// One look at what is stored, and a write of that with the edits from here. It holds only if nothing has come between.
Task<> DesignGate::Offer(std::string path, Shared<Unsent> entry) {
    const engine::DatabaseReference node = engine::DatabaseRoot().Child(path);
    const Snapshot there = co_await node.GetTagged();
    if (!IsOpen(path, entry)) co_return;
    if (!entry->replaces.empty()) co_await Adopt(entry, there);
    const auto arrived = there.Child("edits").As<List<std::string>>();
    if (!Confirm(path, entry, arrived)) co_return;
    if (const std::string order = ReplacedBy(arrived, *entry); keepAside && !order.empty()) {
        const List<std::string> own = entry->changed.Values();
        co_await keepAside(*entry->design, order + MarkOfDevice(), "aside");  // once, however long she goes on
        Confirm(path, entry, own);
        co_return;
    }
    const Shared<JsonDefaultValue> design = entry->design;
    const bool isWhole = !there.Exists() && !entry->isPart;  // nothing of hers is missing in what she sees
    JsonDefaultValue present;
    if (entry->changed.ContainsKey(everything)) {
        if (path.ends_with("/recontinue")) co_await PutAside(entry, there);
    } else if (!isWhole) {
        present = co_await WhatIsThere(there, design->data_key, path.substr(0, path.find('/')));
    }
    // First the device: after a kill it would bring back the edit before the one that is sent. Where it has none of
    // them, the server need not wait for a disk that takes its time.
    const double end = entry->onDevice ? std::numeric_limits<double>::infinity() : engine::GameTime() + usualKeepTime;
    const auto isKept = [entry] { return entry->onDevice == entry->design; };
    if (!isKept()) co_await Until([=] { return isKept() || engine::GameTime() >= end; });
    if (entry->design != design || !IsOpen(path, entry)) co_return;

    const auto joined = MakeShared<JsonDefaultValue>(isWhole ? *design : Joined(present, *entry));
    List<std::string> own;
    for (const auto& [name, edit] : entry->changed)
        if (!own.Contains(edit)) own.push_back(edit);
    // What the disk takes late, and a kill leaves there, may hold edits that later ones have replaced.
    if (!isKept())
        for (const std::string& edit : design->edits)
            if (edit.ends_with(MarkOfDevice()) && !arrived.Contains(edit) && !own.Contains(edit)) own.push_back(edit);
    // Also with an order: another device may miss an answer. An older version's work lists none, and counts as one.
    List<std::string>& edits = joined->edits = arrived.empty() && there.Exists() ? present.edits : arrived;
    edits.insert(edits.end(), own.begin(), own.end());
    const auto last = [&](int count) { return edits.end() - std::min(edits.Count(), std::max(count, own.Count())); };
    const auto rest = last(mostEdits);
    edits.erase(std::remove_if(edits.begin(), rest, std::not_fn(IsOrder)), rest);  // who was away must hear of an order
    edits.erase(edits.begin(), last(2 * mostEdits));                               // but they must not grow for ever
    entry->mayBeTakenBack = false;
    if (!co_await node.SetIf(there.Tag(), engine::Node::Parse(engine::Write(*joined)))) co_return;
    std::erase_if(design->edits,
                  [&](const std::string& edit) { return !edits.Contains(edit); });  // or it grows for ever
    entry->since = engine::GameTime();
    entry->wasRefused = false;
    if (entry->onDevice == design) entry->onDevice = nullptr;  // the server knows its edits
    Confirm(path, entry, own);
    stored(path, joined);
}

/// The server has these edits. False where it has all.
bool DesignGate::Confirm(const std::string& path, const Shared<Unsent>& entry, const List<std::string>& edits) {
    const int before = entry->changed.Count();
    for (const auto& [name, edit] : DictionaryOfStringAndString(entry->changed))
        if (edits.Contains(edit)) entry->changed.Remove(name);
    const auto* newest = unsent.Find(path);
    const bool isDone = entry->changed.IsEmpty();
    if (newest && *newest == entry && isDone) Drop(path);
    else if (entry->changed.Count() < before) WriteSoon(path);
    return !isDone;
}

/// A design that version 1.0 has left here. What differs from the one that it has grown from was changed here.
Task<> DesignGate::Adopt(Shared<Unsent> entry, Snapshot there) {
    std::set<std::string> names;
    if (!there.Exists() || entry->replaces.Contains(anyDesign)) {
        names = {everything};
    } else {
        const auto stored = JsonDefaultValue::CreateFromJSON(there.Json());
        names = Differences(stored, *entry->design);
        if (!names.empty() && !entry->replaces.Contains(OldFingerprint(stored))) {
            co_await keepAside(*entry->design, HelpTool::NewKey(), "aside");
            names.clear();
        }
    }
    const std::string edit = NewEdit(names.contains(everything));
    for (const std::string& name : names) entry->changed.Set(name, edit);
    entry->replaces.clear();
}

/// What an order would take away unseen, or unasked.
Task<> DesignGate::PutAside(Shared<Unsent> entry, Snapshot there) {
    if (!keepAside) co_return;
    for (const auto& [key, design] : DictionaryOfStringAndJsonDefaultValue(entry->toPutAside)) {
        co_await keepAside(*design, key, "replaced");
        AddEdits(entry->design->edits, design->edits);
        entry->toPutAside.Remove(key);
    }
    if (!there.Exists()) co_return;
    JsonDefaultValue stored;
    try {
        stored = JsonDefaultValue::CreateFromJSON(there.Json());
    } catch (const std::exception& error) {
        Log("What makes way cannot be read: {}", error.what());
    }
    const auto isSeen = [&](const std::string& edit) { return entry->design->edits.Contains(edit); };
    if (std::ranges::all_of(stored.edits, isSeen)) co_return;
    stored.data_key = entry->design->data_key;
    // Another device may replace the room before this one does: then there are two to be kept.
    co_await keepAside(stored, entry->changed[everything] + LastOrderOf(stored.edits), "replaced");
    AddEdits(entry->design->edits, stored.edits);
}

bool DesignGate::IsBehind() const {
    for (const auto& [path, entry] : unsent)
        if (MayBeSent(path) && (entry->wasRefused || engine::GameTime() - entry->since > usualWriteTime)) return true;
    return false;
}

Task<Stored> DesignGate::AllKept(std::string ifLate) { return ::Confirm(AwaitUnsent(), std::move(ifLate)); }

Task<> DesignGate::AwaitUnsent() {
    const int before = givenUp;
    if (IsSending()) co_await Until([this] { return !IsSending(); });
    if (givenUp != before) throw engine::Failure(engine::Trouble::Refused, "the database has refused a design");
}

bool DesignGate::IsSending() const {
    for (const auto& [path, entry] : unsent)
        if (MayBeSent(path)) return true;
    return false;
}

bool DesignGate::IsAtRest() const {
    if (isWriting) return false;
    for (const auto& [path, entry] : unsent)
        if (MayBeSent(path) && !entry->wasRefused && engine::IsDatabaseReachable()) return false;
    return true;
}

// ---- On the device ----

/// Each user's designs wait for that user. No file may keep anyone from signing in.
void DesignGate::Resume() {
    ++resumes;
    List<std::string> keys;
    engine::Guarded([&] { keys = files::ListBelow(Folder()); });
    for (const std::string& key : keys) {
        try {
            const std::string path = key.substr(0, key.rfind('.'));
            if (unsent.ContainsKey(path) || OwnerOf(path) != Zimbrel_Zaduv::UserManagement::instance->userKey) continue;
            auto kept = engine::Read<KeptDesign>(files::ReadText(FileOf(path)));
            NameProducts(kept.design);
            const auto entry = MakeShared<Unsent>();
            entry->onDevice = entry->design = MakeShared<JsonDefaultValue>(std::move(kept.design));
            entry->changed = std::move(kept.changed);
            entry->replaces = std::move(kept.replaces);
            entry->isPart = kept.isPart;
            entry->toPutAside = std::move(kept.toPutAside);
            unsent.Add(path, entry);
        } catch (const std::exception& error) {
            LogError("An unsent design cannot be read: {}", error.what());
        }
    }
    for (const auto& [path, entry] : Dictionary(unsent)) Start(Send(path, entry));
}

void DesignGate::WriteSoon(const std::string& path) {
    if (!unwritten.Contains(path)) unwritten.push_back(path);
    if (!isWriting) Start(WriteUnsent());
}

/// One after the other, each as it is by then, and never on the main thread: a disk may take its time. What it refuses
/// is tried again, for its user is told to make room and need not edit anything after that.
Task<> DesignGate::WriteUnsent() {
    isWriting = true;
    const Finally end{[this] { isWriting = false; }};
    List<std::string> refused;
    while (!unwritten.empty() || !refused.empty()) {
        if (unwritten.empty()) {
            const auto isLacking = [this](const std::string& path) { return unsent.ContainsKey(path); };
            const double again = engine::GameTime() + pauseAfterRefusal;
            co_await Until([&] {
                return !unwritten.empty() || engine::GameTime() >= again || std::ranges::none_of(refused, isLacking);
            });
            if (IsGone()) co_return;
            for (const std::string& path : std::exchange(refused, {}))
                if (!unwritten.Contains(path)) unwritten.push_back(path);
        }
        const std::string path = unwritten.front();
        unwritten.RemoveAt(0);
        const auto* found = unsent.Find(path);
        if (!found) continue;
        const Shared<Unsent> entry = *found;
        const Shared<JsonDefaultValue> design = entry->design;
        try {
            if (!OwnerOf(path).empty())
                co_await KeepOnDevice(
                    FileOf(path),
                    [kept = KeptDesign{*design, entry->changed, entry->replaces, entry->isPart, entry->toPutAside}] {
                        return engine::Write(kept);
                    },
                    [self = Ref<DesignGate>(this)] { return self && self->IsBehind(); });
        } catch (const std::exception& error) {
            if (entry->onDevice != design) LogError("The device cannot keep an unsent design: {}", error.what());
            refused.push_back(path);
        }
        entry->onDevice = design;
    }
}

void DesignGate::Forget(const std::string& user) {
    for (const auto& [path, entry] : Dictionary(unsent))
        if (OwnerOf(path) == user) Drop(path);
}
