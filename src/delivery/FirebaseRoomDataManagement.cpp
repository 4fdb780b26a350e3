#include "delivery/FirebaseRoomDataManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"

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

Shared<JsonDefaultValue> DesignIn(const Snapshot& node) {
    if (!node.Exists()) return {};
    return MakeShared<JsonDefaultValue>(JsonDefaultValue::CreateFromJSON(node.Json()));
}

}  // namespace

void FirebaseRoomDataManagement::Clear() {
    dicFirebaseRoomJsonValue = {};
    watched = {};
}

/// Each lookup names its own user.
void FirebaseRoomDataManagement::SetUser() { BeginSignIn(SettingApp::instance->appInfo, ""); }

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::GetFirebaseRoomJsonValue(AppDataKey appDataKey) {
    const std::string continuePath = HelpTool::GetRecontinueKey(appDataKey, appInfo->applicationType);
    const std::string roomSide = continuePath.substr(0, continuePath.rfind('/'));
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
    if (const auto* cached = dicFirebaseRoomJsonValue.Find(path)) co_return *cached;
    const int signIn = SignIn();
    const Snapshot node = co_await reference.Child(path).Get();
    if (signIn != SignIn()) throw std::runtime_error("the design was looked up for a user who has signed out");
    if (const auto* reported = dicFirebaseRoomJsonValue.Find(path)) co_return *reported;  // newer than this answer
    co_return dicFirebaseRoomJsonValue.Add(path, DesignIn(node));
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
    dicFirebaseRoomJsonValue.Remove(path);  // should the new one be unreadable, the old one must not stand in
    const Shared<JsonDefaultValue> design = DesignIn(child);
    Log("{}", design->updated_date);
    dicFirebaseRoomJsonValue.Add(path, design);
}

void FirebaseRoomDataManagement::HandleChildRemoved(const std::string& roomSide, const Snapshot& child) {
    if (child.Key() == continueCopy) dicFirebaseRoomJsonValue.Remove(roomSide + "/" + child.Key());
}

Task<> FirebaseRoomDataManagement::Test() {
    const Shared<JsonDefaultValue> design = co_await GetFirebaseRoomJsonValue(DataManagement::instance->appDataKey);
    Log("{}", design->updated_date);
}

}  // namespace Zimbrel_Zaduv
