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

std::string RoomSideOf(const std::string& continuePath) { return continuePath.substr(0, continuePath.rfind('/')); }

}  // namespace

void FirebaseRoomDataManagement::Clear() {
    dicFirebaseRoomJsonValue = {};
    watched = {};
    unreadable = {};
}

void FirebaseRoomDataManagement::OnCreate() {
    UserSync::OnCreate();
    // Of continue copies the listener tells, and by now perhaps of a newer one.
    gate->stored.Add(this, [this](const std::string& path, const Shared<JsonDefaultValue>& design) {
        auto* known = dicFirebaseRoomJsonValue.Find(path);
        if (known && !path.ends_with(continueCopy)) *known = design;
    });
}

/// Each lookup names its own user.
void FirebaseRoomDataManagement::SetUser() {
    BeginSignIn(SettingApp::instance->appInfo, "");
    gate->Resume();
}

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::GetFirebaseRoomJsonValue(AppDataKey appDataKey) {
    const std::string continuePath = HelpTool::GetRecontinueKey(appDataKey, appInfo->applicationType);
    const std::string roomSide = RoomSideOf(continuePath);
    Watch(roomSide);
    if (auto design = co_await Look(continuePath)) co_return design;

    const std::string savedPath = HelpTool::GetSavedKey(appDataKey, appInfo->applicationType);
    const bool isFirstLook = !dicFirebaseRoomJsonValue.ContainsKey(savedPath);
    if (auto design = co_await Look(savedPath)) co_return design;
    if (isFirstLook) Log("Have no User Data, Use Server Data Instead");
    co_return co_await GetFirebaseRoomJsonValueDefault(appDataKey);
}

Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::GetFirebaseRoomJsonValueDefault(AppDataKey appDataKey) {
    if (auto design = co_await Look(HelpTool::GetDefaultKey(appDataKey, appInfo->applicationType))) co_return design;
    co_return MakeShared<JsonDefaultValue>();
}

/// What this device has changed counts at once, also without a connection.
Task<Shared<JsonDefaultValue>> FirebaseRoomDataManagement::Look(std::string path) {
    const auto known = [&] { return dicFirebaseRoomJsonValue.Find(path); };
    if (!known())
        if (const auto ours = gate->Join(path, nullptr)) co_return ours;
    if (!known()) {
        const int signIn = SignIn();
        const Snapshot node = co_await reference.Child(path).Get();
        if (signIn != SignIn()) throw std::runtime_error("the design was looked up for a user who has signed out");
        if (!known()) Take(path, node);
    }
    co_return gate->Join(path, *known());
}

/// None where nothing is there, or nothing that can be read.
Shared<JsonDefaultValue> FirebaseRoomDataManagement::Take(const std::string& path, const Snapshot& node) {
    Shared<JsonDefaultValue> design;
    unreadable.Remove(path);
    try {
        if (node.Exists()) design = MakeShared<JsonDefaultValue>(JsonDefaultValue::CreateFromJSON(node.Json()));
    } catch (const std::exception& error) {
        LogError("The design {} cannot be read: {}", path, error.what());
        unreadable.push_back(path);
    }
    return dicFirebaseRoomJsonValue.Set(path, design);
}

bool FirebaseRoomDataManagement::IsUnreadable(const AppDataKey& room) const {
    const std::string path = HelpTool::GetRecontinueKey(room, appInfo->applicationType);
    return (!gate->Join(path, ContinueCopy(room)) || IsAwaited(room)) &&
           (unreadable.Contains(path) || unreadable.Contains(HelpTool::GetSavedKey(room, appInfo->applicationType)));
}

bool FirebaseRoomDataManagement::IsAwaited(const AppDataKey& room) const {
    const std::string path = HelpTool::GetRecontinueKey(room, appInfo->applicationType);
    return !ContinueCopy(room) && gate->IsPart(path);
}

Shared<JsonDefaultValue> FirebaseRoomDataManagement::ContinueCopy(const AppDataKey& room) const {
    const auto* known = dicFirebaseRoomJsonValue.Find(HelpTool::GetRecontinueKey(room, appInfo->applicationType));
    return known ? *known : nullptr;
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
}

void FirebaseRoomDataManagement::HandleChildRemoved(const std::string& roomSide, const Snapshot& child) {
    if (child.Key() == continueCopy) Take(roomSide + "/" + child.Key(), {});
}

Task<> FirebaseRoomDataManagement::Test() {
    const Shared<JsonDefaultValue> design = co_await GetFirebaseRoomJsonValue(DataManagement::instance->appDataKey);
    Log("{}", design->updated_date);
}

}  // namespace Zimbrel_Zaduv
