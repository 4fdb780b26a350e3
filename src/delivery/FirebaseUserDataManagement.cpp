#include "delivery/FirebaseUserDataManagement.h"

#include "core/DataManagement.h"
#include "core/HelpTool.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseUserDataManagement> known;
static constexpr const char* recordName = "user_information";

void FirebaseUserDataManagement::Clear() {
    isGetUserData = false;
    jsonUserInformation = {};
}

void FirebaseUserDataManagement::SetUser() {
    BeginSignIn();
    Start(GetUserData());
}

Task<> FirebaseUserDataManagement::GetUserData() {
    const Snapshot stored = co_await ReadPatiently(UserNode().Child(recordName));
    DataManagement::instance->jsonUserInformation = stored.As<JsonUserInformation>();
    isGetUserData = true;
    Listen(UserNode(), {
                           .added = [this](const Snapshot& child) { Take(child, "Add"); },
                           .changed = [this](const Snapshot& child) { Take(child, "Update"); },
                       });
    DataManagement::instance->ApplyUserInformation();
}

bool FirebaseUserDataManagement::IsValueUpdate(const JsonUserInformation& client, const JsonUserInformation& server) {
    return client.updated_date == server.updated_date;
}

void FirebaseUserDataManagement::Take(const Snapshot& child, std::string_view word) {
    Log("{} is {}", child.Key(), word);
    if (child.Key() != recordName) return;
    jsonUserInformation = JsonUserInformation::CreateFromJSON(child.Json());
    Log("jsonUserInformation update_date = {}", jsonUserInformation.updated_date);
    if (jsonUserInformation.updated_date.empty()) jsonUserInformation.updated_date = HelpTool::NowAsStored();

    JsonUserInformation& client = DataManagement::instance->jsonUserInformation;
    if (IsValueUpdate(client, jsonUserInformation)) return Log("{} {}'s value update!!", word, recordName);
    Log("{} {}'s value not update!!", word, recordName);
    client = jsonUserInformation;
}

}  // namespace Zimbrel_Zaduv
