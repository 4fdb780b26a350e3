// The earlier account client's forms: signing in, and the two steps of registering.
#include "core/hub/PopupManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/net/Mail.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Popup.h"
#include "screens/account/FieldRules.h"

namespace {

using Field = ZimbrelLogin::Field;

constexpr const char* required = "earlier.required";

// Both are keys of texts.
void ShowPopup(const std::string& title, const std::string& text) {
    PopupManagement::instance->ShowResultPopup(engine::Say(title), engine::Say(text));
}

/// Marks a wrong field, and says why unless it was marked already.
bool Check(Field input, bool isGood, const std::string& title, const std::string& why) {
    if (!isGood && !ZimbrelLogin::OutlineIsActive(input)) ShowPopup(title, why);
    ZimbrelLogin::ActiveOutlineInput(input, !isGood);
    return isGood;
}

bool CheckEmail(Field input) {
    return Check(input, engine::IsMailAddress(input->Value()), "earlier.email", "earlier.bad-email");
}

bool CheckPassword(Field input) {
    return Check(input, rules::IsValidPassword(input->Value()), "earlier.password", "earlier.bad-password");
}

/// For a tap on a button, which always hears why it does not go on, also where the field is marked already.
void TellAnew(std::initializer_list<Field> fields) {
    if (engine::Popup::IsAnyUnread()) return;  // leaving the field has just told it
    for (const Field field : fields) ZimbrelLogin::ActiveOutlineInput(field, false);
}

}  // namespace

void ZimbrelLogin::ActiveOutlineInput(Field input, bool active) {
    input->Owner().Find<engine::Outline>()->SetEnabled(active);
}

bool ZimbrelLogin::OutlineIsActive(Field input) { return input->Owner().Find<engine::Outline>()->IsEnabled(); }

Task<std::optional<std::string>> ZimbrelLogin::Post(std::string path, std::string title, std::string refusal) {
    const Processing processing;
    try {
        std::string answer = co_await Api().PostOpen(path, currentUser);
        Log(AccountApi::ForLog(answer));
        co_return answer;
    } catch (const std::exception& error) {
        ShowFailure(title, error, refusal);
        co_return std::nullopt;
    }
}

// ---- Signing in ----

void ZimbrelLogin::SetEmail() {
    if (CheckEmail(email)) currentUser.email = email->Value();
}

void ZimbrelLogin::SetPassword() {
    if (CheckPassword(password)) currentUser.password = password->Value();
}

Task<> ZimbrelLogin::LoginEmail() {
    if (email->Value().empty() || password->Value().empty()) {
        for (const Field field : {email, password}) ActiveOutlineInput(field, true);
        co_return ShowPopup("account.login", required);
    }
    TellAnew({email, password});
    SetEmail();
    SetPassword();
    // What the record still holds from earlier is another account, or a password that nobody has typed now.
    if (currentUser.email != email->Value() || currentUser.password != password->Value()) co_return;
    const Processing processing;
    co_await EmailLoginTokenAsync();
}

Task<> ZimbrelLogin::ForgetPassword() {
    TellAnew({email});
    if (!email->Value().empty()) {
        if (!CheckEmail(email)) co_return;
        currentUser.email = email->Value();
    }
    if (currentUser.email.empty()) Check(email, false, "account.forgotten", "account.email-needed");
    else co_await ForgotPasswordAsync();
}

Task<> ZimbrelLogin::ForgotPasswordAsync() {
    const auto answer = co_await Post("/forgot-password", "account.forgotten", "account.unknown-email");
    if (!answer) co_return;
    const engine::Phrase text = AccountApi::LastLinkIn(*answer).value_or(engine::PhraseOf("earlier.reset-sent"));
    PopupManagement::instance->TellOfMail(engine::Say("account.forgotten"), text.InLanguage());
}

// ---- Registering ----

Task<bool> ZimbrelLogin::CheckEmailToServer() {
    const int check = ++emailChecks;
    try {
        Log(AccountApi::ForLog(co_await Api().PostOpen("/check-email", currentUser)));
    } catch (const std::exception& error) {
        if (check != emailChecks) throw engine::Cancelled();
        ShowFailure("earlier.email", error, "earlier.used-email");
        co_return false;
    }
    if (check != emailChecks) throw engine::Cancelled();
    ShowPopup("earlier.email", "earlier.free-email");
    co_return true;
}

Task<> ZimbrelLogin::SetEmailRegister() {
    if (pass_email && email_register->Value() == currentUser.email) co_return;  // the user has heard that it is free
    ++emailChecks;
    pass_email = isCheckingEmail = false;
    if (!CheckEmail(email_register)) co_return;
    currentUser.email = email_register->Value();
    isCheckingEmail = true;
    pass_email = co_await CheckEmailToServer();
    isCheckingEmail = false;
    ActiveOutlineInput(email_register, !pass_email);
}

void ZimbrelLogin::SetPasswordRegister() {
    pass_password = CheckPassword(password_register);
    if (!pass_password) return;
    currentUser.password = password_register->Value();
    if (!cfpassword_register->Value().empty()) SetConfirmPasswordRegister();  // it may fit now, or no longer
}

void ZimbrelLogin::SetConfirmPasswordRegister() {
    if (!CheckPassword(password_register)) return;
    pass_cfpassword = Check(cfpassword_register, cfpassword_register->Value() == password_register->Value(),
                            "earlier.confirm-password", "earlier.no-match");
    if (pass_cfpassword) currentUser.password_confirmation = cfpassword_register->Value();
}

void ZimbrelLogin::SetFirstNameRegister() {
    pass_firstname = Check(firstname_register, !firstname_register->Value().empty(), "earlier.firstname", required);
    if (pass_firstname) currentUser.firstnameEN = currentUser.firstnameTH = firstname_register->Value();
}

void ZimbrelLogin::SetLastNameRegister() {
    pass_lastname = Check(lastname_register, !lastname_register->Value().empty(), "earlier.lastname", required);
    if (pass_lastname) currentUser.lastnameEN = currentUser.lastnameTH = lastname_register->Value();
}

void ZimbrelLogin::SetTelRegister() { currentUser.mobile = tel_register->Value(); }

Task<> ZimbrelLogin::RegisterStep2() {
    const Processing processing;
    // The server may have been away at an earlier check.
    if (!pass_email && !isCheckingEmail && !email_register->Value().empty()) {
        TellAnew({email_register});
        co_await SetEmailRegister();
    }
    while (isCheckingEmail) co_await NextFrame();
    const bool isFilled = !email_register->Value().empty() && pass_password && pass_cfpassword;
    if (!isFilled) ShowPopup("account.register", "earlier.incomplete");
    else if (pass_email) ScreenController::instance->CallEvent("Register2");  // or else she has just heard why not
}

Task<> ZimbrelLogin::CreateAccount() {
    if (!pass_firstname || !pass_lastname) co_return ShowPopup("account.register", "account.incomplete");
    // Without what somebody else has typed before.
    currentUser = {.email = email_register->Value(),
                   .password = password_register->Value(),
                   .password_confirmation = cfpassword_register->Value()};
    SetFirstNameRegister();
    SetLastNameRegister();
    SetTelRegister();
    co_await EmailSignupAsync();
}

Task<> ZimbrelLogin::EmailSignupAsync() {
    const Processing processing;
    bool isRefused = false;
    try {
        Log(AccountApi::ForLog(co_await Api().PostOpen("/signup-email", currentUser)));
    } catch (const std::exception& error) {
        isRefused = AccountApi::IsRefusal(error);
        if (!isRefused) co_return ShowFailure("account.register", error, "");
        AccountApi::LogFailure(error, "");
    }
    // An attempt before may have made it, with only its answer lost: then this signs in. Or the address has another
    // account, which "Next" tells.
    if (isRefused) {
        pass_email = false;
        if (const auto answer = co_await Post("/login-email", "account.register", "account.not-created"))
            GetUserInfo(*answer);
        co_return;
    }
    ScreenController::instance->CallEvent("Signup");
    ClearInputInformation();
    PopupManagement::instance->TellOfMail(engine::Say("earlier.confirm-email"),
                                          engine::Say("earlier.confirm-email-detail"));
}

void ZimbrelLogin::ClearInputInformation() {
    for (const Field field : {email_register, password_register, cfpassword_register, firstname_register,
                              lastname_register, tel_register}) {
        field->SetValue("");
        ActiveOutlineInput(field, false);
    }
    ++emailChecks;
    isCheckingEmail = pass_email = pass_password = pass_cfpassword = pass_firstname = pass_lastname = false;
}

// ---- From page to page ----

void ZimbrelLogin::GoLoginSignup() { ScreenController::instance->CallEvent("GoLoginSignup"); }
void ZimbrelLogin::GoLoginEmail() {
    currentUser = {};  // of somebody else, whose forgotten password is not this one's
    for (const Field field : {email, password}) {
        field->SetValue("");
        ActiveOutlineInput(field, false);
    }
    ScreenController::instance->CallEvent("GoLoginEmail");
}
void ZimbrelLogin::RegisterStep1() {
    ClearInputInformation();  // somebody else may have left it half filled
    ScreenController::instance->CallEvent("Register1");
}
void ZimbrelLogin::BackRegister1() { ScreenController::instance->CallEvent("BackRegister1"); }
void ZimbrelLogin::BackLoginSignup() { ScreenController::instance->CallEvent("BackLoginSignup"); }
void ZimbrelLogin::BackLogin() { ScreenController::instance->CallEvent("BackLogin"); }
