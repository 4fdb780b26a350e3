#include "delivery/FirebaseUserDataManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/UnsentEdits.h"
#include "engine/net/AsUser.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseUserDataManagement> known;

namespace {

constexpr const char* recordName = "user_information";

UnsentEdits<JsonUserInformation> unsent;  ///< by user

JsonUserInformation& LocalRecord() { return DataManagement::instance->jsonUserInformation; }

void TakeOver(std::string_view word, const std::string& key, JsonUserInformation& client,
              const JsonUserInformation& server) {
    if (FirebaseUserDataManagement::IsValueUpdate(client, server)) return Log("{} {}'s value update!!", word, key);
    Log("{} {}'s value not update!!", word, key);
    client = server;
}

}  // namespace

Task<> FirebaseUserDataManagement::PostUserInformation(std::function<void(JsonUserInformation&)> edit) {
    edit(LocalRecord());
    if (UserManagement::instance->isGuestUser) co_return;
    const std::string user = engine::UserToken();
    const std::shared_ptr<void> waiting = unsent.Add(UserManagement::instance->userKey, edit);
    const std::string first = LocalRecord().ToString();
    const engine::DatabaseReference record = engine::DatabaseRoot()
                                                 .Child(SettingApp::instance->appInfo->applicationType)
                                                 .Child("user")
                                                 .Child(UserManagement::instance->userKey)
                                                 .Child(recordName);
    if (co_await Change(record, std::move(edit))) co_return;
    co_await engine::AsUser(user, [&] { return record.SetJson(first); });  // a newcomer has none yet
}

void FirebaseUserDataManagement::PutUnsentOn(JsonUserInformation& reported) {
    unsent.PutOn(UserManagement::instance->userKey, reported);
}

void FirebaseUserDataManagement::Clear() {
    isGetUserData = false;
    jsonUserInformation = {};
    startChildAdded_info = startChildUpdate_info = true;
}

void FirebaseUserDataManagement::SetUser() {
    BeginSignIn();
    Start(FollowUserData());
}

/// The language is applied at once: the record may never change.
Task<> FirebaseUserDataManagement::FollowUserData() {
    co_await GetUserData();
    Listen(UserNode(), {.added = [this](const Snapshot& child) { HandleChildAdded(child); },
                        .changed = [this](const Snapshot& child) { HandleChildChanged(child); }});
    DataManagement::instance->ApplyUserInformation();
}

Task<> FirebaseUserDataManagement::GetUserData() {
    isGetUserData = false;
    const Snapshot stored = co_await ReadPatiently(UserNode().Child(recordName));
    Log("{}", stored.Json());
    LocalRecord() = stored.ReadableAs<JsonUserInformation>().As<JsonUserInformation>();
    isGetUserData = true;
}

void FirebaseUserDataManagement::HandleChildAdded(const Snapshot& child) {
    Log("{} is Add", child.Key());
    if (Receive(child)) CreateTask(child.Key(), LocalRecord(), jsonUserInformation);
}

void FirebaseUserDataManagement::HandleChildChanged(const Snapshot& child) {
    Log("{} is Update", child.Key());
    if (Receive(child)) UpdateTask(child.Key(), LocalRecord(), jsonUserInformation);
}

/// False for the user's other nodes.
bool FirebaseUserDataManagement::Receive(const Snapshot& child) {
    if (child.Key() != recordName) return false;
    jsonUserInformation = child.ReadableAs<JsonUserInformation>().As<JsonUserInformation>();
    Log("jsonUserInformation update_date = {}", jsonUserInformation.updated_date);
    if (jsonUserInformation.updated_date.empty()) jsonUserInformation.updated_date = HelpTool::NowAsStored();
    return true;
}

bool FirebaseUserDataManagement::IsValueUpdate(const JsonUserInformation& client, const JsonUserInformation& server) {
    return client.updated_date == server.updated_date;
}

void FirebaseUserDataManagement::CreateTask(const std::string& key, JsonUserInformation& client,
                                            const JsonUserInformation& server) {
    TakeOver("Add", key, client, server);
    startChildAdded_info = false;
}

void FirebaseUserDataManagement::UpdateTask(const std::string& key, JsonUserInformation& client,
                                            const JsonUserInformation& server) {
    TakeOver("Update", key, client, server);
    startChildUpdate_info = false;
}

}  // namespace Zimbrel_Zaduv
