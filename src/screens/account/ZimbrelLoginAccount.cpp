// What a signed-in user asks of the web API: changes of the account, and the counts of trend events.
#include "core/hub/PopupManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

Task<bool> ZimbrelLogin::PostChange(std::string path, std::string body, std::string title) {
    const int turn = turns;
    bool isDone = false;
    try {
        ShowResponse(co_await Api().PostAuthorised(path, std::move(body)));
        isDone = true;
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error, "Try Catch : ");
    }
    if (turn != turns) throw engine::Cancelled();  // what follows would befall the next user
    if (!isDone) PopupManagement::instance->ShowResultPopup(title, "Not Succesfully");
    co_return isDone;
}

Task<> ZimbrelLogin::EditUser(UserJson userJson) {
    if (co_await PostChange("/editInfo", userJson.ToString(), "SAVE PROFILE")) currentUser = std::move(userJson);
}

Task<> ZimbrelLogin::ChangePassword(ChangePasswordJson json) {
    isChangePasswordPass = co_await PostChange("/changePassword", json.ToString(), "CHANGE PASSWORD");
}

Task<> ZimbrelLogin::DeleteUser(UserJson userJson) {
    if (co_await PostChange("/deleteUser", userJson.ToString(), "DELETE USER")) Start(DeleteUserData());
}

Task<> ZimbrelLogin::DeleteUserData() {
    constexpr double longestDeletion = 60;  // seconds
    SetBusy(true);
    const int id = currentUser.userId;
    const engine::DatabaseReference node = UserNode();
    try {
        FirebaseProgressManagement::instance->DeleteAllTask();
        // The orders are all that names those files, which anyone can fetch: they stay while a file does.
        if (!co_await InTime(longestDeletion, AwsManagement::instance->Finish()) ||
            !co_await InTime(longestDeletion, node.Remove()))
            throw std::runtime_error("the server does not answer");
        Log("Remove User Data: {}", id);
    } catch (const std::exception& error) {
        LogError("The data of the deleted user {} could not be removed: {}", id, error.what());
        setback("saving.data-left");
    }
    LogOut();  // either way: the account is gone
}

Task<JsonAllTrendEvent> ZimbrelLogin::Trend(std::string trendEvents, std::string startDate, std::string endDate) {
    try {
        const std::string answer = co_await Api().GetTrend(trendEvents, startDate, endDate);
        Log("Success get UserInfo {}", AccountApi::ForLog(answer));
        co_return JsonAllTrendEvent::CreateFromJSON(answer);
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error, "Try Catach : ");
        co_return JsonAllTrendEvent{};
    }
}

}  // namespace Zimbrel_Zaduv
