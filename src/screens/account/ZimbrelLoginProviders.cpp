// Signing in with a Facebook, Google or Apple account.
#include "screens/account/ZimbrelLogin.h"

#include "core/hub/Busy.h"
#include "engine/device/Preferences.h"
#include "engine/net/AsUser.h"
#include "engine/ui/Text.h"
#include "screens/account/Login.h"
#include "screens/account/LoginController.h"

namespace Zimbrel_Zaduv {

namespace preferences = engine::preferences;
using engine::AppleSignInProvider, engine::ProviderAccount, engine::SignInError, PV9::WQA::Login;

// ---- What the three share ----

/// One at a time. Whatever ends it early leaves a sentence.
Task<> ZimbrelLogin::Attempt(std::string provider, Task<> (ZimbrelLogin::*flow)()) {
    if (std::exchange(isAskingProvider, true)) co_return;
    const Finally end{[this] {
        isAskingProvider = false;
        proof.clear();
    }};
    ++turns;
    loginController->ShowProviderProblem("");
    try {
        co_await (this->*flow)();
    } catch (const engine::NotAvailable&) {
        loginController->ShowProviderMissing(provider);
    } catch (const SignInError& error) {
        Log("Sign-in with {} has ended: {}", provider, error.what());
        loginController->ShowProviderError(error);
    } catch (const std::exception& error) {
        const Outcome outcome = OutcomeOf(error);
        if (outcome == Outcome::Refused) loginController->ShowProviderProblem("desktop.no-account");
        else ShowFailure("account.login", outcome, "");
    }
}

void ZimbrelLogin::TakeAccount(const ProviderAccount& account, std::string UserJson::* id) {
    // Without what somebody else has typed into the forms.
    currentUser = {.firstnameTH = account.givenName, .lastnameTH = account.familyName};
    currentUser.*id = account.id;
    proof = account.proof;
}

Task<> ZimbrelLogin::SignInOrUp(std::string channel) {
    GetUserInfo(co_await AccountApi::SignInOrUp(Api(), std::move(channel), currentUser, proof));
}

// ---- Facebook ----

void ZimbrelLogin::LoginFacebook() { Start(Attempt("Facebook", &ZimbrelLogin::FBLogin)); }
void ZimbrelLogin::OnFBLogout() { Login::FBLogout(); }

Task<> ZimbrelLogin::FBLogin() {
    ProviderAccount account;
    try {
        account = co_await Login::FBLogin();
    } catch (const std::exception&) {
        callback->SetPhrase(engine::PhraseOf("account.cancelled"));
        throw;
    }
    callback->SetText(callback->GetText() + engine::Literal(engine::Join(account.permissions, "")));
    co_await NameCallBack(std::move(account));
}

Task<> ZimbrelLogin::NameCallBack(ProviderAccount result) {
    const Busy busy;
    TakeAccount(result, &UserJson::facebook);
    haveEmail_Facebook = !result.email.empty();
    if (haveEmail_Facebook) currentUser.email = result.email;
    else co_await FindFacebookEmail();
    Log("Have FB Email : {}", engine::TrueFalse(haveEmail_Facebook));
    co_await SignInOrUp("facebook");
}

/// A write waits for ever without a connection, and the overlay must not.
static Task<> StoreWithoutPassword(engine::DatabaseReference node, UserJson user, std::string pass) {
    constexpr double longestWait = 30;  // seconds
    user.password = user.password_confirmation = "";
    if (!co_await engine::InTime(longestWait, engine::AsUser(pass, [&] { return node.SetJson(user.ToString()); })))
        throw engine::DatabaseError("the database does not answer");
}

/// For an account that has none, an address is made up once and kept.
Task<> ZimbrelLogin::FindFacebookEmail() {
    if (engine::Contains(currentUser.facebook, "/")) throw SignInError(SignInError::Untrusted, "the id is no name");
    // Nobody is signed in yet: the provider's proof buys a pass to this account's entries.
    std::string pass;
    if (engine::Services().key_file.empty()) {
        const std::string answer = co_await Api().PostOpen("/pass-facebook", currentUser, proof);
        pass = AccountApi::TokenIn(answer).access_token;
    }
    const engine::DatabaseReference users = engine::DatabaseRoot().Child("User");
    const engine::DatabaseReference known = users.Child("Facebook").Child(currentUser.facebook);
    const engine::Snapshot stored = co_await engine::AsUser(pass, [&] { return known.Get(); });
    haveEmail_Facebook = stored.Exists();
    if (haveEmail_Facebook) {
        currentUser.email = stored.As<UserJson>().email;
        co_return;
    }
    const engine::DatabaseReference postRef = users.Child("Ran-email").Push();
    co_await StoreWithoutPassword(postRef, currentUser, pass);
    currentUser.email = postRef.Key() + "@ran-email." + mailDomain;
    co_await StoreWithoutPassword(known, currentUser, pass);
}

// ---- Google ----

void ZimbrelLogin::LoginGmail() { Start(Attempt("Google", &ZimbrelLogin::GGLogin)); }
void ZimbrelLogin::OnGGLogOut() { Login::GGLogout(); }

Task<> ZimbrelLogin::GGLogin() {
    const Busy busy;
    const ProviderAccount account = co_await Login::GGLogin();
    TakeAccount(account, &UserJson::gmail);
    currentUser.email = account.email;
    co_await SignInOrUp("gmail");
}

// ---- Apple ----

static AppleSignInProvider& Apple() {
    auto* apple = dynamic_cast<AppleSignInProvider*>(&engine::SignInProvider::Of(engine::Provider::Apple));
    if (!apple) throw engine::NotAvailable("Sign in with Apple");
    return *apple;
}

static void LogAppleError(std::string_view what, const AppleSignInProvider::Error& error) {
    constexpr std::array names{"Unknown", "Canceled", "InvalidResponse", "NotHandled", "Failed"};
    Log("{} {} {}", what, names.at(error.code - error.Unknown), error.what());
}

void ZimbrelLogin::SetUpApple() {
    isSupportApple = engine::SignInProvider::Of(engine::Provider::Apple).IsAvailable();
    if (!isSupportApple) return;
    Apple().revoked.Add(this, [this](const std::string& text) {
        Log("Received revoked callback {}", text);
        isAppleLoginRevoked = true;
        preferences::Delete(AppleUserIdKey);
    });
}

void ZimbrelLogin::LoginApple() { Start(Attempt("Apple", &ZimbrelLogin::AppleLogin)); }

Task<> ZimbrelLogin::AppleLogin() {
    if (isAppleLoginRevoked) {
        Log("Apple Login Revoked -> Signin with Apple");
        return SignInWithApple();
    }
    if (preferences::Has(AppleUserIdKey)) {
        Log("Apple Login Has Apple User Key -> Check Credential Status For UserId");
        return CheckCredentialStatusForUserId(preferences::GetString(AppleUserIdKey));
    }
    Log("Apple Login not have User Key -> Attempt Quick Login");
    return AttemptQuickLogin();
}

Task<> ZimbrelLogin::SignInWithApple() {
    try {
        const ProviderAccount account = co_await Apple().SignIn();
        preferences::SetString(AppleUserIdKey, account.id);
        co_await SetupAppleData(account);
    } catch (const AppleSignInProvider::Error& error) {
        LogAppleError("Sign in with Apple failed", error);
    }
}

Task<> ZimbrelLogin::CheckCredentialStatusForUserId(std::string appleUserId) {
    using State = AppleSignInProvider::CredentialState;
    try {
        const State state = co_await Apple().StateOf(appleUserId);
        if (state == State::Authorized) co_await SetupAppleData({appleUserId});
        if (state != State::Revoked && state != State::NotFound) co_return;
        preferences::Delete(AppleUserIdKey);
        co_await SignInWithApple();
    } catch (const AppleSignInProvider::Error& error) {
        LogAppleError("Error while trying to get credential state", error);
    }
}

Task<> ZimbrelLogin::AttemptQuickLogin() {
    try {
        const auto [account, isAppleId] = co_await Apple().QuickSignIn();
        if (isAppleId) preferences::SetString(AppleUserIdKey, account.id);
        co_return co_await SetupAppleData(isAppleId ? account : ProviderAccount());
    } catch (const AppleSignInProvider::Error& error) {
        LogAppleError("Quick Login Failed", error);
    }
    co_await SignInWithApple();
}

/// Apple tells the address and the names only once, so what it leaves out stays as it is.
Task<> ZimbrelLogin::SetupAppleData(ProviderAccount account) {
    const Busy busy;
    currentUser.gmail = currentUser.facebook = "";
    if (!account.id.empty()) currentUser.apple = account.id;
    if (!account.email.empty()) currentUser.email = account.email;
    if (!account.givenName.empty() || !account.familyName.empty()) {
        currentUser.firstnameTH = currentUser.firstnameEN = account.givenName;
        currentUser.lastnameTH = currentUser.lastnameEN = account.familyName;
    }
    proof = account.proof;
    co_await SignInOrUp("apple");
}

}  // namespace Zimbrel_Zaduv
