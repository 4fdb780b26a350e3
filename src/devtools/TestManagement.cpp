#include "devtools/TestManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "room/visit/RoomVisit.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

using enum TestManagement::OPTION_TEST;

static const engine::Known<TestManagement> known;

static engine::DateTime NowInWholeSeconds() { return HelpTool::ParseToDateFormat(HelpTool::NowAsStored()); }

static void ReportEnd(const engine::DateTime& start, engine::DateTime& end) {
    end = NowInWholeSeconds();
    LogError("Finished : {} Seconds", end.SecondsSince(start));
}

void TestManagement::OnCreate() {
    load_test::hook = [self = Ref<TestManagement>(this)](load_test::Moment moment) {
        return self && self->isTest && self->TakeOver(moment);
    };
    load_test::sceneInsteadOf = [self = Ref<TestManagement>(this)] {
        return self && self->isTest ? self->scene_name : "";
    };
    load_test::count = [self = Ref<TestManagement>(this)](load_test::Trial trial, bool hasSucceeded) {
        if (!self) return;
        if (trial == load_test::Trial::Login) hasSucceeded ? self->SuccessIndexLogin() : self->FailIndexLogin();
        else hasSucceeded ? self->SuccessIndexEvent() : self->FailIndexEvent();
    };
    load_test::harness = this;
    UserManagement::userChanged.Add(this, [this] {
        if (std::exchange(isSelection, false)) appDataKey = DataManagement::instance->appDataKey;
    });
}

bool TestManagement::TakeOver(load_test::Moment moment) {
    if (moment == load_test::Moment::LeavingRoom) return isTestRoom();
    if (moment == load_test::Moment::Updated) TestEvent();
    else TestEventAfterLogIn();
    return true;
}

void TestManagement::TestEvent() {
    switch (option_test) {
        case All: Log("Test All"); return ScreenController::instance->CallEvent("Go Login");
        case All_SkipLogin: Log("Test All"); return ScreenController::instance->CallEvent("Skip Login");
        case Room: Log("Test Room"); return LoadRoom();
        case Room_With_Login: Log("Test Room With Login"); return Start(ZimbrelLogin::instance->LoginToken());
        case Room_Server_Api: Log("Test Room"); return Start(LoadRoomAndOpenServerApi());
        case Render: Log("Test"); return ScreenController::instance->CallEvent("Go Server");
        case Loop_Login: Log("Test Loop Login"); return Start(LoopLogin());
        case Loop_Event: return Log("Test Loop Event");
    }
    LogError("Unrecognized Option");
}

void TestManagement::TestEventAfterLogIn() {
    switch (option_test) {
        case All:
        case All_SkipLogin: return Log("Test All");
        case Room:
        case Room_Server_Api: return Log("Test Room");
        case Room_With_Login: Log("Test Room With Login"); return LoadRoom();
        case Render: return Log("Test");
        default: LogError("Unrecognized Option");
    }
}

bool TestManagement::isTestRoom() const { return isTest && (option_test == Room || option_test == Room_Server_Api); }

void TestManagement::LoadRoom() {
    AppDataKey& selection = DataManagement::instance->appDataKey;
    const std::string user = selection.user_key.empty() ? "Test" : selection.user_key;
    if (!std::exchange(isSelection, true)) selection = appDataKey;
    selection.user_key = appDataKey.user_key = user;
    if (UserManagement::instance->isGuestUser) {  // no sign-in has bound these to the database
        UserManagement::instance->userKey = user;
        FirebaseRoomDataManagement::instance->SetUser();
        FirebaseSaveAsManagement::instance->SetUser();
    }
    RoomVisit::instance->LoadRoom();
}

// ---- The load tests ----

Task<> TestManagement::LoopLogin() {
    start_time_login = NowInWholeSeconds();
    const Ref<ZimbrelLogin> login = ZimbrelLogin::instance;
    login->currentUser = {};
    for (int i = 1; i <= loop_login; ++i) {
        login->currentUser.email = loadTest_email;
        login->currentUser.password = loadTest_password;
        Task<> signIn = login->EmailLoginTokenAsyncForTest(i);
        if (isAwait_login) co_await std::move(signIn);
        else Start(std::move(signIn));
    }
}

void TestManagement::SuccessIndexLogin() {
    ++index_success_login;
    IsFinishedLoopLogin();
}

void TestManagement::FailIndexLogin() {
    ++index_fail_login;
    IsFinishedLoopLogin();
}

void TestManagement::IsFinishedLoopLogin() {
    if (index_success_login + index_fail_login == loop_login) ReportEnd(start_time_login, end_time_login);
}

Task<> TestManagement::LoopEvent() {
    const auto token = AccountApi::StoredToken();
    if (!token) co_return;
    const Ref<UserManagement> user = UserManagement::instance;
    user->urlApi = ZimbrelLogin::instance->urlApi;
    user->verApi = ZimbrelLogin::instance->verApi;
    user->access_token = token->access_token;
    user->token_type = token->token_type;
    user->isGuestUser = false;
    start_time_event = NowInWholeSeconds();
    for (int i = 1; i <= loop_event; ++i) {
        Task<> post = user->PostEventTest("Test", "TestEvent", "testEvent", DataManagement::instance->appDataKey, "-1",
                                          "-1", {}, i);
        if (isAwait_event) co_await std::move(post);
        else Start(std::move(post));
    }
}

void TestManagement::SuccessIndexEvent() {
    ++index_success_event;
    IsFinishedLoopEvent();
}

void TestManagement::FailIndexEvent() {
    ++index_fail_event;
    IsFinishedLoopEvent();
}

void TestManagement::IsFinishedLoopEvent() {
    if (index_success_event + index_fail_event == loop_event) ReportEnd(start_time_event, end_time_event);
}

void TestManagement::TestDatatime() {
    for (const char* sample :
         {"2025-03-24 15:57:20", "24/3/2568 15:57:20", "3/24/2025 3:57:20 PM", "24/3/2025 15:57:20",
          "24/3/2025 3:57:20 PM", "24:03:2025 15:57:20", "24:03:2025 3:57:20 PM", "25:03:24 3:57:20 PM",
          "24:03:2568 15:57:20 ", "24:03:2025 15:57:20 PM"})
        Log("{} to {}", sample, HelpTool::ToDateFormatString(HelpTool::ParseToDateFormat(sample)));
}

}  // namespace Zimbrel_Zaduv
