// The account client's three forms: signing in, signing up, and asking for a new password.
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "engine/net/Mail.h"
#include "engine/ui/InputField.h"
#include "screens/account/FieldRules.h"
#include "screens/account/ForgetPasswordController.h"
#include "screens/account/LoginController.h"
#include "screens/account/ZimbrelLogin.h"
#include "ui/widgets/InputFieldInfo.h"

namespace Zimbrel_Zaduv {

namespace {

InputFieldInfo& InfoOf(ZimbrelLogin::Field input) { return InputFieldInfo::Around(*input); }

void ShowPopup(const std::string& title, const std::string& text) {
    PopupManagement::instance->ShowResultPopup(engine::Say(title), engine::Say(text));
}

/// Unless somebody has typed another one by then.
Task<> ClearLater(ZimbrelLogin::Field password) {
    constexpr double longestPause = 120;  // seconds in which the same person goes on
    const std::string known = password->Value();
    co_await Seconds(longestPause);
    if (password && password->Value() == known) InfoOf(password).Clear();
}

}  // namespace

// ---- A field and its look ----

bool ZimbrelLogin::IsValidEmail(std::string_view text) { return engine::IsMailAddress(text); }

void ZimbrelLogin::ActiveOutlineInput(Field input, bool active, bool isConfirm) const {
    InfoOf(input).ActiveOutlineInput(active, isConfirm);
}

bool ZimbrelLogin::OutlineIsActive(Field input, const std::string& text) const {
    InputFieldInfo& info = InfoOf(input);
    info.ActiveInfoText(info.isInfoActive, text);
    return info.OutlineIsActive();
}

void ZimbrelLogin::TakeEmail(Field input) {
    const bool isGood = IsValidEmail(input->Value());
    InfoOf(input).ShowCheck(isGood, rules::email);
    if (isGood) currentUser.email = input->Value();
}

void ZimbrelLogin::ClearField(Field input) const { InfoOf(input).Clear(); }

Task<ZimbrelLogin::Outcome> ZimbrelLogin::Post(std::string path) {
    try {
        ShowResponse(co_await Api().PostOpen(path, currentUser));
        co_return Outcome::Done;
    } catch (const std::exception& error) {
        co_return OutcomeOf(error);
    }
}

// ---- Signing in ----

void ZimbrelLogin::SetEmail() { TakeEmail(email); }

void ZimbrelLogin::SetPassword() {
    const bool isGood = rules::IsValidPassword(password->Value());
    InfoOf(password).ShowCheck(isGood, rules::password);
    if (isGood) currentUser.password = password->Value();
}

Task<> ZimbrelLogin::LoginEmail() {
    if (email->Value().empty() || password->Value().empty()) {
        ActiveOutlineInput(email, true, false);
        ActiveOutlineInput(password, true, false);
        co_return ShowPopup("account.login", "account.required");
    }
    SetEmail();
    SetPassword();
    // What the record still holds from earlier is another account, or a password that nobody has typed now.
    if (currentUser.email != email->Value() || currentUser.password != password->Value()) co_return;
    co_await EmailLoginTokenAsync();
}

// ---- Signing up ----

Task<bool> ZimbrelLogin::CheckEmailToServer() { co_return co_await Post("/check-email") == Outcome::Done; }

Task<> ZimbrelLogin::SetEmailRegister() {
    const int check = ++emailChecks;
    emailCheck = Outcome::Done;
    pass_email = isCheckingEmail = false;
    if (!IsValidEmail(email_register->Value())) co_return InfoOf(email_register).ShowCheck(false, rules::email);
    currentUser.email = email_register->Value();
    isCheckingEmail = true;
    const Outcome outcome = co_await Post("/check-email");
    if (check != emailChecks) co_return;
    isCheckingEmail = false;
    emailCheck = outcome;
    pass_email = outcome == Outcome::Done;
    if (outcome == Outcome::Failed) InfoOf(email_register).ShowCheck(false, "account.unchecked");
    else InfoOf(email_register).ShowCheck(pass_email, pass_email ? "account.free-email" : "account.used-email");
}

void ZimbrelLogin::SetPasswordRegister() {
    pass_password = rules::IsValidPassword(password_register->Value());
    InfoOf(password_register).ShowCheck(pass_password, rules::password);
    if (!pass_password) return;
    currentUser.password = password_register->Value();
    if (!cfpassword_register->Value().empty()) SetConfirmPasswordRegister();  // it may fit now, or no longer
}

void ZimbrelLogin::SetConfirmPasswordRegister() {
    if (pass_password) currentUser.password = password_register->Value();  // the sign-in form may have put its own
    if (currentUser.password.empty()) return InfoOf(password_register).ShowCheck(false, rules::password);
    pass_cfpassword = cfpassword_register->Value() == currentUser.password;
    InfoOf(cfpassword_register).ShowCheck(pass_cfpassword, rules::match);
    if (pass_cfpassword) currentUser.password_confirmation = currentUser.password;
}

Task<> ZimbrelLogin::CreateAccount() {
    if (std::exchange(isSigningUp, true)) co_return;
    const Finally end{[this] { isSigningUp = false; }};
    const Busy busy;
    if (unansweredSignUp == std::pair(email_register->Value(), cfpassword_register->Value())) {
        const Outcome outcome = co_await SignInAsSignedUp();
        if (outcome == Outcome::Done) co_return;
        if (outcome == Outcome::Failed) co_return ShowFailure("account.register", outcome, "");
    }
    // The tap on the button is what leaves the last field, and the server may have been away at an earlier check.
    if (!pass_email && !isCheckingEmail && IsValidEmail(email_register->Value())) Start(SetEmailRegister());
    while (isCheckingEmail) co_await NextFrame();
    const bool needsOnlyAddress = !pass_email && pass_password && pass_cfpassword;
    if (needsOnlyAddress && emailCheck == Outcome::Refused) co_return OfferSignIn();
    if (needsOnlyAddress && emailCheck == Outcome::Failed) co_return ShowFailure("account.register", emailCheck, "");
    if (!pass_email || !pass_password || !pass_cfpassword)
        co_return ShowFailure("account.register", Outcome::Refused, "account.incomplete");
    // Without what the other forms and the providers have put into the record, perhaps for somebody else.
    currentUser = {.email = email_register->Value(),
                   .password = password_register->Value(),
                   .password_confirmation = cfpassword_register->Value()};
    co_await EmailSignupAsync();
}

Task<> ZimbrelLogin::EmailSignupAsync() {
    Outcome outcome = co_await Post("/signup-email");
    if (outcome != Outcome::Done) {
        unansweredSignUp = {currentUser.email, currentUser.password};
        pass_email = false;
        // A line that breaks may have sent it twice, and the second is refused for the account that the first has made.
        if (outcome == Outcome::Refused) outcome = co_await SignInAsSignedUp();
        if (outcome == Outcome::Done) co_return;
        co_return ShowFailure("account.register", outcome, "account.not-created");
    }
    ScreenController::instance->CallEvent("Signup");
    ClearInputInformation();
    // The sign-in that follows is one tap. But the next visitor of a showroom must not get in by it.
    for (const Field field : {email, password}) ClearField(field);
    email->SetValue(currentUser.email);
    password->SetValue(currentUser.password);
    Start(ClearLater(password));
    forgetPasswordController->SendEmailLink(ForgetPasswordController::EMAIL_LINKTYPE::Signup);
}

/// Once: where that account is not there, the form goes on.
Task<ZimbrelLogin::Outcome> ZimbrelLogin::SignInAsSignedUp() {
    std::tie(currentUser.email, currentUser.password) = *unansweredSignUp;
    try {
        const std::string answer = co_await Api().PostOpen("/login-email", currentUser);
        ClearInputInformation();
        GetUserInfo(answer);
        co_return Outcome::Done;
    } catch (const std::exception& error) {
        const Outcome outcome = OutcomeOf(error);
        if (outcome == Outcome::Refused) unansweredSignUp = {};
        co_return outcome;
    }
}

void ZimbrelLogin::OfferSignIn() {
    email->SetValue(email_register->Value());
    loginController->ClickLoginButton();
    ShowPopup("account.known", "account.known-hint");
}

void ZimbrelLogin::ClearInputInformation() {
    for (const Field field : {email_register, password_register, cfpassword_register}) ClearField(field);
    ++emailChecks;
    unansweredSignUp = {};
    pass_email = pass_password = pass_cfpassword = isCheckingEmail = false;
}

// ---- A forgotten password ----

void ZimbrelLogin::SetForgetPasswordEmail() { TakeEmail(email_forgetPassword); }

Task<> ZimbrelLogin::ForgetPassword() {
    if (!currentUser.email.empty()) {
        const Busy busy;
        co_await ForgotPasswordAsync();
    } else if (!OutlineIsActive(email_forgetPassword, "account.email-needed")) {
        ActiveOutlineInput(email_forgetPassword, true, false);
        ShowPopup("account.forgotten", "account.email-needed");
    }
}

Task<> ZimbrelLogin::ForgotPasswordAsync() {
    std::string answer;
    try {
        ShowResponse(answer = co_await Api().PostOpen("/forgot-password", currentUser));
    } catch (const std::exception& error) {
        co_return ShowFailure("account.forgotten", OutcomeOf(error), "account.unknown-email");
    }
    forgetPasswordController->SendEmailLink(ForgetPasswordController::EMAIL_LINKTYPE::ForgetPassword);
    if (const auto last = AccountApi::LastLinkIn(answer)) forgetPasswordController->TellOfLastLink(*last);
}

void ZimbrelLogin::BackLogin() { ScreenController::instance->CallEvent("BackLogin"); }
void ZimbrelLogin::BackLoginSignup() { ScreenController::instance->CallEvent("BackLoginSignup"); }
void ZimbrelLogin::BackRegister1() { ScreenController::instance->CallEvent("BackRegister1"); }

}  // namespace Zimbrel_Zaduv
