#include "earlier/screens/account/ZimbrelLogin.h"

#include "core/AllKnown.h"
#include "core/hub/PopupManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/SaveFolder.h"
#include "delivery/Stored.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/DrawerUserController.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/FirebaseProgressManagement.h"
#include "earlier/screens/Freezer.h"
#include "engine/device/Preferences.h"
#include "engine/net/Services.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Text.h"
#include "engine/ui/View.h"
#include "screens/account/Login.h"

using engine::ProviderAccount, engine::SignInError, PV9::WQA::Login;

static const AllKnown<ZimbrelLogin, UserController> known;

namespace {

int processingHolders = 0;

void ShowProcessing(int change) {
    processingHolders += change;
    engine::Guarded([] {
        if (const auto hub = ScreenController::instance; hub && hub->processPanel)
            hub->processPanel->FreezeScreenWithText(processingHolders > 0, engine::Say("earlier.wait"));
    });
}

void SendFallbackEvent() {
    ScreenController::instance->CallEvent(engine::preferences::Has("suggest_pass") ? "GoLogin" : "GoSuggest");
}

}  // namespace

ZimbrelLogin::Processing::Processing() { ShowProcessing(+1); }
ZimbrelLogin::Processing::~Processing() { ShowProcessing(-1); }

void ZimbrelLogin::OnCreate() {
    if (urlApi.empty()) urlApi = engine::Services().api;
    engine::userRefused.Add(this, [this] { Start(CheckToken()); });
    AccountApi::accountDeleted.Add(this, [this](int user) { Start(HandleAccountDeleted(user)); });
}

void ZimbrelLogin::ShowFailure(const std::string& title, const std::exception& error, const std::string& refusal) {
    AccountApi::LogFailure(error, "");
    if (AccountApi::IsRefusal(error))
        PopupManagement::instance->ShowResultPopup(engine::Say(title), engine::Say(refusal));
    else PopupManagement::instance->Tell(engine::Say(title), engine::TroubleOf(error));
}

// ---- Signing in and out ----

Task<> ZimbrelLogin::LoginToken() {
    LogError("Login Token");
    if (const auto token = AccountApi::StoredToken())
        co_await LoginUserInfoAsync(token->token_type, token->access_token);
    else SendFallbackEvent();
}

Task<> ZimbrelLogin::EmailLoginTokenAsync() {
    try {
        GetUserInfo(co_await Api().PostOpen("/login-email", currentUser));
    } catch (const std::exception& error) {
        ShowFailure("account.login", error, "account.bad-login");
    }
}

void ZimbrelLogin::GetUserInfo(const std::string& text) {
    const TokenJson token = AccountApi::TokenIn(text);
    Start(LoginUserInfoAsync(token.token_type, token.access_token));
}

Task<> ZimbrelLogin::LoginUserInfoAsync(std::string token_type, std::string access_token) {
    const Processing processing;
    const TokenJson token{std::move(access_token), std::move(token_type)};
    const int turn = ++turns;
    UserJson fetched;
    try {
        fetched = AccountApi::UserIn(co_await Api().GetUserInfo(token));
    } catch (const std::exception& error) {
        if (turn != turns) co_return;
        if (UserManagement::instance->isGuestUser) SendFallbackEvent();
        else if (AccountApi::IsRefusal(error)) Start(CheckToken());  // her page or room waits for the password
        if (AccountApi::IsRefusal(error)) AccountApi::LogFailure(error, "");
        else ShowFailure("account.login", error, "");
        co_return;
    }
    Log("Success get UserInfo ");
    if (turn == turns) SetUpUser(std::move(fetched), token);
}

void ZimbrelLogin::TakeToken(const TokenJson& token) const {
    UserManagement::instance->SetUser(std::to_string(currentUser.userId), token, urlApi, verApi);
    AccountApi::StoreToken(token);
    sessionEnded->CloseAtOnce();
    password_again->SetValue("");
}

void ZimbrelLogin::SetUpUser(UserJson fetched, const TokenJson& token) {
    const bool isSameUser = std::to_string(fetched.userId) == UserManagement::instance->userKey;
    const bool isResumed = isSameUser && !sessionEnded->IsClosed();
    currentUser = std::move(fetched);
    userController->name->SetText(engine::Literal(currentUser.firstnameTH + " " + currentUser.lastnameTH));
    userController->email->SetText(engine::Literal(currentUser.email));
    // Or they would serve whoever has the device after the log-out.
    email->SetValue("");
    password->SetValue("");
    ClearInputInformation();

    if (!isSameUser) UserManagement::EndSignIn();  // not at the log-out, which may save a room: she hears how it went
    TakeToken(token);
    ScreenController::SendRefusedDesigns();
    if (isResumed && DataManagement::instance->state_app != STATE_APP::home) return;  // Home reads the cards again
    // A new version that came meanwhile takes nobody out of an unsaved room.
    if (const auto hub = ScreenController::instance; hub->IsInRoom() || hub->IsOpeningRoom()) {
        if (isSameUser) return;
        CloseOpenScreens();
    }
    DataManagement::instance->appDataKey = {.user_key = UserManagement::instance->userKey};
    if (!isSameUser) {  // the one before may not have signed out
        DataManagement::instance->jsonUserValue = {};
        Zimbrel_Zaduv::UserManagement::userChanged();
    }
    FirebaseProgressManagement::instance->SetUser(currentUser.userId);
    Start(UserManagement::instance->PostEvent("login", "login", "token", DataManagement::instance->appDataKey));
    ScreenController::instance->CallEvent("Signin");
}

Task<> ZimbrelLogin::CheckToken() {
    const auto token = AccountApi::StoredToken();
    if (!token || std::exchange(isCheckingToken, true)) co_return;
    const Finally end{[this] { isCheckingToken = false; }};
    const int turn = turns;
    if (!co_await AccountApi::IsRefused(Api().GetUserInfo(*token)) || turn != turns) co_return;
    const std::string& way = currentUser.created_by_channel;
    withGoogle->SetActive(way == "gmail");
    withFacebook->SetActive(way == "facebook");
    withPassword->SetActive(way != "gmail" && way != "facebook");
    sessionEnded->Open();
}

Task<> ZimbrelLogin::ResumeSession() {
    const Processing processing;
    UserJson user = currentUser;
    user.password = password_again->Value();
    try {
        GetUserInfo(co_await Api().PostOpen("/login-email", user));
    } catch (const std::exception& error) {
        ShowFailure("account.login", error, "account.bad-login");
    }
}

void ZimbrelLogin::CloseOpenScreens() {
    ScreenController& hub = *ScreenController::instance;
    const bool isInRoom = hub.IsInRoom();
    DataManagement::instance->Logout();
    if (isInRoom) {
        hub.HideRoom();
        hub.CloseRoomPanel();
    }
    if (!userDrawer->IsClosed()) userDrawer->Owner().Find<DrawerUserController>()->CloseDrawer();
}

Task<> ZimbrelLogin::LogOut() {
    ++turns;  // at once: no answer that is under way may open a page meanwhile
    co_await AccountApi::ForgetOnDisk();
    OnFBLogout();
    OnGGLogOut();
    currentUser = {};
    AccountApi::DeleteStoredToken();
    CloseOpenScreens();
    topBar->Find<engine::View>()->HideAtOnce();
    ScreenController::instance->CallEvent("LogOut");  // the last that is posted in this user's name

    UserManagement::instance->ForgetUser();
    DataManagement::instance->appDataKey = {};
    DataManagement::instance->jsonUserValue = {};
    Zimbrel_Zaduv::UserManagement::userChanged();
}

void ZimbrelLogin::GoHome() {
    CloseOpenScreens();
    ScreenController::instance->CallEvent("Go Back Home");
}

Task<> ZimbrelLogin::HandleAccountDeleted(int user) {
    co_await LogOut();
    co_await SaveFolder::Forget(*::SettingApp::instance->appInfo, user);
    setback("account.deleted");
}

// ---- Providers ----

void ZimbrelLogin::ShowProviders() const {
    choiceOfGoogle->SetActive(engine::SignInProvider::Of(engine::Provider::Google).IsAvailable());
    choiceOfFacebook->SetActive(engine::SignInProvider::Of(engine::Provider::Facebook).IsAvailable());
}

void ZimbrelLogin::OnFBLogout() { Login::FBLogout(); }
void ZimbrelLogin::OnGGLogOut() { Login::GGLogout(); }

/// One at a time.
Task<> ZimbrelLogin::Attempt(std::string provider, Task<> (ZimbrelLogin::*flow)()) {
    if (std::exchange(isAskingProvider, true)) co_return;
    const Finally end{[this] { isAskingProvider = false; }};
    try {
        co_await (this->*flow)();
    } catch (const engine::NotAvailable&) {
        PopupManagement::instance->ShowResultPopup(engine::Say("account.login"),
                                                   engine::Say("earlier.no-provider", provider));
    } catch (const SignInError& error) {
        Log("Sign-in with {} has ended: {}", provider, error.what());
        if (error.reason != error.Left)
            PopupManagement::instance->ShowResultPopup(engine::Say("account.login"),
                                                       engine::Say("earlier.provider-failed", provider));
    } catch (const std::exception& error) {
        ShowFailure("account.login", error, "desktop.no-account");
    }
}

Task<> ZimbrelLogin::FBLogin() {
    ProviderAccount account;
    try {
        account = co_await Login::FBLogin();
    } catch (const SignInError&) {
        callback->SetPhrase(engine::PhraseOf("account.cancelled"));
        throw;
    }
    callback->SetText(callback->GetText() + engine::Literal(engine::Join(account.permissions, "")));
    co_await SignInOrUp("facebook", std::move(account), &UserJson::facebook);
}

Task<> ZimbrelLogin::GGLogin() { co_await SignInOrUp("gmail", co_await Login::GGLogin(), &UserJson::gmail); }

Task<> ZimbrelLogin::SignInOrUp(std::string channel, ProviderAccount account, std::string UserJson::* id) {
    const Processing processing;
    // Not the forms' record, which may hold what somebody else has typed, or the user whose session has ended.
    UserJson user{.email = account.email, .firstnameTH = account.givenName, .lastnameTH = account.familyName};
    user.*id = account.id;
    GetUserInfo(co_await AccountApi::SignInOrUp(Api(), std::move(channel), std::move(user), account.proof));
}
