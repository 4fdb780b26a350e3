#include "screens/account/ZimbrelLogin.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/AnimationManagement.h"
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/LoadTest.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "devtools/DeverloperController.h"
#include "engine/device/Preferences.h"
#include "engine/net/Services.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "screens/account/ForgetPasswordController.h"
#include "screens/account/LoginController.h"
#include "screens/account/NotificationManagement.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ZimbrelLogin> known;

static void SendFallbackEvent() {
    ScreenController::instance->CallEvent(engine::preferences::Has("pass_suggest") ? "GoLogin" : "GoSuggest");
}

void ZimbrelLogin::OnCreate() {
    if (urlApi.empty()) urlApi = engine::Services().api;
    if (urlApi_test.empty()) urlApi_test = urlApi;
    engine::userRefused.Add(this, [this] { Start(CheckToken()); });
    AccountApi::accountDeleted.Add(this, [this](int user) { HandleAccountDeleted(user); });
}

void ZimbrelLogin::OnStart() {
    SetUpApple();
    isAfterAuth = true;
    currentUser = {};
}

ZimbrelLogin::Outcome ZimbrelLogin::OutcomeOf(const std::exception& error, std::string_view heading) {
    AccountApi::LogFailure(error, heading);
    return {AccountApi::IsRefusal(error) ? Outcome::Refused : Outcome::Failed, engine::TroubleOf(error)};
}

void ZimbrelLogin::ShowResponse(std::string_view text) { Log(AccountApi::ForLog(text)); }

void ZimbrelLogin::ShowFailure(const std::string& title, Outcome outcome, const std::string& refusal) {
    if (outcome == Outcome::Refused)
        PopupManagement::instance->ShowResultPopup(engine::Say(title), engine::Say(refusal));
    else PopupManagement::instance->Tell(engine::Say(title), outcome.trouble);
}

// ---- Signing in and out ----

Task<> ZimbrelLogin::LoginToken() {
    Log("Login Token");
    const Busy busy;
    co_await EndDeletion();
    if (const auto token = AccountApi::StoredToken())
        co_await LoginUserInfoAsync(token->token_type, token->access_token);
    else SendFallbackEvent();
}

Task<> ZimbrelLogin::EmailLoginTokenAsync() {
    const Busy busy;
    ++turns;
    try {
        GetUserInfo(co_await Api().PostOpen("/login-email", currentUser));
    } catch (const std::exception& error) {
        ShowFailure("account.login", OutcomeOf(error), "account.bad-login");
    }
}

void ZimbrelLogin::GetUserInfo(const std::string& text) {
    const TokenJson token = AccountApi::TokenIn(text);
    Start(LoginUserInfoAsync(token.token_type, token.access_token));
}

Task<> ZimbrelLogin::LoginUserInfoAsync(std::string token_type, std::string access_token) {
    const Busy busy;
    const TokenJson token{std::move(access_token), std::move(token_type)};
    const Outcome outcome = co_await SignIn(token);
    if (outcome == Outcome::Done) co_return;
    SendFallbackEvent();
    if (outcome == Outcome::Refused) {
        DeverloperController::OffDeverloperMode();  // as at a log-out
        loginController->ClickLoginButton();
        co_return AskToSignInAgain();
    }
    ShowFailure("account.login", outcome, "");
    Start(SignInWhenServerIsBack(token));
}

Task<ZimbrelLogin::Outcome> ZimbrelLogin::SignIn(TokenJson token) {
    const int turn = ++turns;
    try {
        co_await SetUpUser(std::move(token));
        co_return Outcome::Done;
    } catch (const std::exception& error) {
        if (turn != turns) throw engine::Cancelled();
        if (!UserManagement::instance->isGuestUser) ForgetUser();
        co_return OutcomeOf(error);
    }
}

Task<> ZimbrelLogin::SetUpUser(TokenJson token) {
    const int turn = turns;
    const std::string answer = co_await Api().GetUserInfo(token);
    if (turn != turns) throw engine::Cancelled();
    Log("Success get UserInfo {}", AccountApi::ForLog(answer));
    UserJson fetched = AccountApi::UserIn(answer);
    ForgetUser();
    currentUser = std::move(fetched);
    const std::string key = std::to_string(currentUser.userId);
    DataManagement::instance->appDataKey = {.user_key = key};

    UserManagement& user = *UserManagement::instance;
    user.SetUser(key, token, urlApi, verApi);
    AccountApi::StoreToken(token);

    co_await GetUserInformation();
    FirebaseProgressManagement::instance->SetUser();
    FirebaseCollectionManagement::instance->SetUser();
    FirebaseHomeFeedManagement::instance->SetUser();
    FirebaseSaveAsManagement::instance->SetUser();
    FirebaseRoomDataManagement::instance->SetUser();
    if (const auto notifications = NotificationManagement::instance) notifications->SetUser(key);
    Start(AnimationManagement::instance->Setup());
    Start(user.PostEvent("login", "login", "token", DataManagement::instance->appDataKey));
    // Or they would serve whoever has the device after the sign-out.
    for (const Field field : {email, password})
        if (field) ClearField(field);
    if (password_register) ClearInputInformation();
    if (loginController) loginController->ShowProviderProblem("");
    EventAfterLogIn();
}

/// Tries what a sign-in needs, and changes nothing.
Task<ZimbrelLogin::Outcome> ZimbrelLogin::AskWhetherServerIsBack(TokenJson token) {
    try {
        AccountApi::UserIn(co_await Api().GetUserInfo(token));
        co_await Environment().Child("system/controller").Get();
        co_return Outcome::Done;
    } catch (const std::exception& error) {
        co_return AccountApi::IsRefusal(error) ? Outcome::Refused : Outcome::Failed;
    }
}

/// Asks quietly, so that the forms stay usable. A sign-in by the user ends the asking, as does an address that somebody
/// begins to type: it may be another customer, who would find herself in this one's account.
Task<> ZimbrelLogin::SignInWhenServerIsBack(TokenJson token) {
    constexpr double firstPause = 2, longestPause = 30;  // seconds
    const auto typed = [this] {
        std::string addresses;
        for (const Field field : {email, email_register, email_forgetPassword})
            if (field) addresses += field->Value();
        return addresses;
    };
    const auto isOver = [&, turn = turns, before = typed()] { return turn != turns || typed() != before; };
    for (double pause = firstPause;; pause = std::min(pause * 1.5, longestPause)) {
        co_await Seconds(pause);
        if (isOver()) co_return;
        const Outcome outcome = co_await AskWhetherServerIsBack(token);
        if (isOver()) co_return;
        if (outcome == Outcome::Refused) co_return DeverloperController::OffDeverloperMode();
        if (outcome == Outcome::Done) break;
    }
    PopupManagement::instance->ClearPopupQueue();
    const Busy busy;
    const Outcome outcome = co_await SignIn(token);
    if (outcome != Outcome::Done) ShowFailure("account.login", outcome, "account.sign-in-again");
}

void ZimbrelLogin::EventAfterLogIn() {
    const bool hasBeenHere = DataManagement::instance->jsonUserInformation.first_pass;
    if (!load_test::Takes(load_test::Moment::SignedIn))
        ScreenController::instance->CallEvent(hasBeenHere ? "Signin" : "Signin-First");
}

Task<> ZimbrelLogin::CheckToken() {
    const auto token = AccountApi::StoredToken();
    if (!token || isDeleting || std::exchange(isCheckingToken, true)) co_return;
    const Finally end{[this] { isCheckingToken = false; }};
    const int turn = turns;
    if (!co_await AccountApi::IsRefused(Api().GetUserInfo(*token)) || turn != turns || isDeleting) co_return;
    if (isDeletionUnanswered) {
        const Outcome isFree = co_await Post("/check-email");
        if (turn != turns || isFree == Outcome::Failed) co_return;  // a later refusal asks again
        if (isFree == Outcome::Done) co_return co_await DeleteUserData();
    }
    LogOut();
    AskToSignInAgain();
}

void ZimbrelLogin::AskToSignInAgain() const {
    PopupManagement::instance->ShowResultPopup(engine::Say("account.sign-in-again"),
                                               engine::Say("account.token-ended"));
}

void ZimbrelLogin::LogOut() {
    ++turns;
    isDeletionUnanswered = false;
    OnFBLogout();
    OnGGLogOut();
    AccountApi::DeleteStoredToken();
    DeverloperController::OffDeverloperMode();
    // It ends without its user's rights, and whoever signs in next must not hear of it.
    if (IsChangeOnItsWay())
        PopupManagement::instance->ShowResultPopup(engine::Say("designs.late"), engine::Say("designs.signed-out"));
    ForgetUser();
    if (const auto menu = UserManagement::instance->hamburgerMenu_drawer) menu->Close();
    ScreenController::instance->CallEvent("LogOut");
}

void ZimbrelLogin::ForgetUser() {
    UserManagement::userChanged();
    currentUser = {};
    userInformation = {};
    UserManagement::instance->ForgetUser();
    DataManagement& data = *DataManagement::instance;
    // A newcomer has no settings that would replace those of the last user. The language stays: it is the device's.
    data.jsonUserInformation = {.language_key = ""};
    data.ApplyUserInformation();
    data.jsonUserInformation = {};
    data.jsonUserValue = {};
    data.appDataKey = {};
    data.ClearUnusedSprite();
}

// ---- The user's settings ----

engine::DatabaseReference ZimbrelLogin::Environment() {
    return engine::DatabaseRoot().Child(SettingApp::instance->appInfo->applicationType);
}

engine::DatabaseReference ZimbrelLogin::UserNode() const {
    return Environment().Child("user").Child(std::to_string(currentUser.userId));
}

Task<> ZimbrelLogin::GetUserInformation() {
    const int turn = turns;
    const engine::DatabaseReference node = UserNode().Child("user_information");
    userInformation = node.OnChildChanged([this](const engine::Snapshot& child) { HandleChildChanged(child); });
    const engine::Snapshot stored = co_await node.Get();
    if (turn != turns) throw engine::Cancelled();
    const engine::Snapshot readable = stored.ReadableAs<JsonUserInformation>();
    DataManagement::instance->jsonUserInformation = readable.As<JsonUserInformation>();
    if (!stored.Exists()) co_return;
    Log(stored.Json());
    DataManagement::instance->ApplyUserInformation();
    if (readable.Value() != stored.Value()) setback("saving.settings-unreadable");
}

void ZimbrelLogin::HandleChildChanged(const engine::Snapshot& child) {
    const std::string& key = child.Key();
    Log("HandleChanged");
    Log("user_information : {} is Update", key);
    JsonUserInformation& settings = DataManagement::instance->jsonUserInformation;
    if (key == "jsonUserTutorial") settings.jsonUserTutorial = child.As<JsonUserTutorial>();
    else if (key == "first_pass") settings.first_pass = child.As<bool>();
    else if (key == "language_key") settings.language_key = child.Text();
    else if (key == "renderNoti_isOn") settings.renderNoti_isOn = child.As<bool>();
    FirebaseUserDataManagement::PutUnsentOn(settings);
}

// ---- The load test ----

Task<> ZimbrelLogin::EmailLoginTokenAsyncForTest(int index) {
    try {
        GetUserInfoForTest(co_await TestApi().PostOpen("/login-email", currentUser), index);
    } catch (const std::exception& error) {
        const Outcome outcome = OutcomeOf(error);
        load_test::Count(load_test::Trial::Login, false);
        ShowFailure("account.login", outcome, "account.bad-login");
    }
}

void ZimbrelLogin::GetUserInfoForTest(const std::string& text, int index) {
    const TokenJson token = AccountApi::TokenIn(text);
    Start(LoginUserInfoAsyncForTest(token.token_type, token.access_token, index));
}

Task<> ZimbrelLogin::LoginUserInfoAsyncForTest(std::string token_type, std::string access_token, int index) {
    try {
        currentUser = AccountApi::UserIn(co_await TestApi().GetUserInfo({access_token, token_type}));
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error);
        load_test::Count(load_test::Trial::Login, false);
        co_return;
    }
    Log("<color=green>Success Login :{} At {}</color>", index, HelpTool::NowAsStored());
    load_test::Count(load_test::Trial::Login, true);
}

}  // namespace Zimbrel_Zaduv
