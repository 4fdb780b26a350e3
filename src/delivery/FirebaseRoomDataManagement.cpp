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

}  // namespace

void FirebaseRoomDataManagement::Clear() {
    dicFirebaseRoomJsonValue = {};
    watched = {};
    unreadable = {};
}

/// Each lookup names its own user.
void FirebaseRoomDataManagement::SetUser() {
    BeginSignIn(SettingApp::instance->appInfo, "");
    ReadUnsent();
}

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

/// None where nobody knows without asking.
const Shared<JsonDefaultValue>* FirebaseRoomDataManagement::Known(const std::string& path) const {
    const auto* newest = unsent.Find(path);
    return newest ? &(*newest)->design : dicFirebaseRoomJsonValue.Find(path);
}

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::Look(std::string path) {
    if (const auto* known = Known(path)) co_return *known;
    const int signIn = SignIn();
    const Snapshot node = co_await reference.Child(path).Get();
    if (signIn != SignIn()) throw std::runtime_error("the design was looked up for a user who has signed out");
    if (const auto* newer = Known(path)) co_return *newer;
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
        unreadable.Add(path, FingerprintOf(node));
    }
    return dicFirebaseRoomJsonValue.Set(path, design);
}

std::string FirebaseRoomDataManagement::Unreadable(const AppDataKey& room) const {
    if (unreadable.IsEmpty()) return "";
    const std::string continuePath = HelpTool::GetRecontinueKey(room, appInfo->applicationType);
    const auto* continued = dicFirebaseRoomJsonValue.Find(continuePath);
    if (unsent.ContainsKey(continuePath) || (continued && *continued)) return "";
    for (const std::string& path : {continuePath, RoomSideOf(continuePath) + "/data"})
        if (const std::string* mark = unreadable.Find(path)) return *mark;
    return "";
}

Shared<JsonDefaultValue> FirebaseRoomDataManagement::Stored(const AppDataKey& room) const {
    const std::string path = HelpTool::GetRecontinueKey(room, appInfo->applicationType);
    const auto* cached = dicFirebaseRoomJsonValue.Find(path);
    return cached && !unsent.ContainsKey(path) ? *cached : nullptr;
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
    const std::string path = roomSide + "/" + child.Key();
    if (const auto design = Take(path, child)) Log("{}", design->updated_date);
    NoteOther(path, child);
}

void FirebaseRoomDataManagement::HandleChildRemoved(const std::string& roomSide, const Snapshot& child) {
    if (child.Key() == continueCopy) Take(roomSide + "/" + child.Key(), {});
}

Task<> FirebaseRoomDataManagement::Test() {
    const Shared<JsonDefaultValue> design = co_await GetFirebaseRoomJsonValue(DataManagement::instance->appDataKey);
    Log("{}", design->updated_date);
}

}  // namespace Zimbrel_Zaduv
