#include "delivery/FirebaseRoomDataManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseRoomDataManagement> known;

namespace {

constexpr std::string_view continueCopy = "recontinue";

std::string DefaultPath(const AppDataKey& key, const std::string& environment) {
    const std::string setting = engine::Lower(key.houseSetting_key);
    return fmt::format("{}/default/house_sku/{}/{}{}/{}/data", environment, key.house_key,
                       setting == "default" ? "" : setting + "/", key.room_key, key.house_mode_key);
}

std::string RoomSideOf(const std::string& continuePath) { return continuePath.substr(0, continuePath.rfind('/')); }

/// After a refusal: the design's own user is signed in, or may be the next who does.
bool MayYetBeTaken(const std::string& path) {
    const engine::NodePath names = engine::PathOf(path);
    const std::string& user = UserManagement::instance->userKey;
    return names.at(1) == "user" && (user.empty() || names.at(2) == user);
}

}  // namespace

void FirebaseRoomDataManagement::Clear() {
    dicFirebaseRoomJsonValue = {};
    watched = unreadable = {};
}

/// Each lookup names its own user.
void FirebaseRoomDataManagement::SetUser() { BeginSignIn(SettingApp::instance->appInfo, ""); }

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::GetFirebaseRoomJsonValue(AppDataKey appDataKey) {
    const std::string continuePath = HelpTool::GetRecontinueKey(appDataKey, appInfo->applicationType);
    const std::string roomSide = RoomSideOf(continuePath);
    Watch(roomSide);
    if (auto design = co_await Look(continuePath)) co_return design;

    const std::string savedPath = roomSide + "/data";
    const bool isFirstLook = !dicFirebaseRoomJsonValue.ContainsKey(savedPath);
    if (auto design = co_await Look(savedPath)) co_return design;
    if (isFirstLook) Log("Have no User Data, Use Server Data Instead");
    co_return co_await GetFirebaseRoomJsonValueDefault(appDataKey);
}

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::GetFirebaseRoomJsonValueDefault(AppDataKey appDataKey) {
    if (auto design = co_await Look(DefaultPath(appDataKey, appInfo->applicationType))) co_return design;
    co_return MakeShared<JsonDefaultValue>();
}

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::Look(std::string path) {
    if (const Unsent* newest = unsent.Find(path)) co_return newest->design;
    if (const auto* cached = dicFirebaseRoomJsonValue.Find(path)) co_return *cached;
    const int signIn = SignIn();
    const Snapshot node = co_await reference.Child(path).Get();
    if (signIn != SignIn()) throw std::runtime_error("the design was looked up for a user who has signed out");
    if (const auto* reported = dicFirebaseRoomJsonValue.Find(path)) co_return *reported;  // newer than this answer
    co_return Take(path, node);
}

/// None where nothing is there, or nothing that can be read.
Shared<JsonDefaultValue> FirebaseRoomDataManagement::Take(const std::string& path, const Snapshot& node) {
    Shared<JsonDefaultValue> design;
    unreadable.Remove(path);
    try {
        if (node.Exists()) design = MakeShared<JsonDefaultValue>(JsonDefaultValue::CreateFromJSON(node.Json()));
    } catch (const std::exception& error) {
        LogError("The design {} cannot be read: {}", path, error.what());
        unreadable.Add(path);
    }
    return dicFirebaseRoomJsonValue.Set(path, design);
}

bool FirebaseRoomDataManagement::IsUnreadable(const AppDataKey& appDataKey) const {
    if (unreadable.IsEmpty()) return false;
    const std::string continuePath = HelpTool::GetRecontinueKey(appDataKey, appInfo->applicationType);
    if (unsent.ContainsKey(continuePath)) return false;
    const auto* continued = dicFirebaseRoomJsonValue.Find(continuePath);
    if (continued && *continued) return false;
    return unreadable.ContainsKey(continuePath) || unreadable.ContainsKey(RoomSideOf(continuePath) + "/data");
}

void FirebaseRoomDataManagement::Keep(const std::string& path, Shared<JsonDefaultValue> design) {
    // An entry that no look-up has made would have no listener to keep it current.
    if (auto* cached = dicFirebaseRoomJsonValue.Find(path)) *cached = design;
    if (Unsent* older = unsent.Find(path)) older->design = design;
    else unsent.Add(path, {design, engine::GameTime()});
    Start(Send(path, std::move(design)));
}

Task<> FirebaseRoomDataManagement::Send(std::string path, Shared<JsonDefaultValue> design) {
    constexpr double longestPause = 15;  // seconds
    const auto isNewest = [&] { return unsent.ContainsKey(path) && unsent[path].design == design; };
    for (double pause = 1; !IsGone() && isNewest(); pause = std::min(pause * 2, longestPause)) {
        try {
            co_await engine::DatabaseRoot().Child(path).SetRecord(*design);
            if (isNewest()) unsent.Remove(path);
            else if (Unsent* newer = unsent.Find(path)) *newer = {newer->design, engine::GameTime()};
            co_return;
        } catch (const engine::DatabaseError& error) {
            Unsent* newest = unsent.Find(path);
            if (newest && !std::exchange(newest->wasRefused, true))
                LogError("The design is not stored yet: {}", error.what());
        }
        if (isNewest() && !MayYetBeTaken(path)) {
            unsent.Remove(path);
            dicFirebaseRoomJsonValue.Remove(path);
            ++givenUp;
            co_return;
        }
        co_await Seconds(pause);
    }
}

bool FirebaseRoomDataManagement::IsBehind() const {
    for (const auto& [path, newest] : unsent)
        if (newest.wasRefused || engine::GameTime() - newest.since > usualWriteTime) return true;
    return false;
}

Task<Stored> FirebaseRoomDataManagement::AllKept() { return Confirm(AwaitUnsent()); }

Task<> FirebaseRoomDataManagement::AwaitUnsent() {
    const int before = givenUp;
    if (!unsent.IsEmpty()) co_await Until([this] { return unsent.IsEmpty(); });
    if (givenUp != before) throw engine::DatabaseError("the database has refused a design");
}

/// The first continue copy of a room arrives as an added child. Missing it, the room would open as it was before, and
/// the next edit would overwrite the user's work.
void FirebaseRoomDataManagement::Watch(const std::string& roomSide) {
    if (watched.ContainsKey(roomSide)) return;
    const auto take = [this, roomSide](const Snapshot& child) { HandleChildChanged(roomSide, child); };
    const auto drop = [this, roomSide](const Snapshot& child) { HandleChildRemoved(roomSide, child); };
    Listen(reference.Child(roomSide), {.added = take, .changed = take, .removed = drop});
    watched.Add(roomSide);
}

void FirebaseRoomDataManagement::HandleChildChanged(const std::string& roomSide, const Snapshot& child) {
    Log("{} has Changed!!", child.Key());
    if (child.Key() != continueCopy) return;
    if (const auto design = Take(roomSide + "/" + child.Key(), child)) Log("{}", design->updated_date);
}

void FirebaseRoomDataManagement::HandleChildRemoved(const std::string& roomSide, const Snapshot& child) {
    if (child.Key() == continueCopy) Take(roomSide + "/" + child.Key(), {});
}

Task<> FirebaseRoomDataManagement::Test() {
    const Shared<JsonDefaultValue> design = co_await GetFirebaseRoomJsonValue(DataManagement::instance->appDataKey);
    Log("{}", design->updated_date);
}

}  // namespace Zimbrel_Zaduv
