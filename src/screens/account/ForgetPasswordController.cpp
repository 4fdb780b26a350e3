#include "screens/account/ForgetPasswordController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "engine/net/Services.h"
#include "engine/ui/InputField.h"
#include "screens/account/LoginController.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ForgetPasswordController> known;

void ForgetPasswordController::ClickForgetPassword() {
    LinkEmailLogin();
    console_panel->SetActive(true);
    email_panel->SetActive(false);
}

void ForgetPasswordController::LinkEmailLogin() {
    ZimbrelLogin::instance->ClearField(email_input);
    const std::string& typed = loginController->emailLogin_input->Value();
    if (!ZimbrelLogin::IsValidEmail(typed)) return;
    email_input->SetValue(typed);
    ZimbrelLogin::instance->SetForgetPasswordEmail();
}

/// The record may hold an address of another form, which is not the one that the user sees here.
void ForgetPasswordController::ClickSend() {
    if (!ZimbrelLogin::IsValidEmail(email_input->Value())) ZimbrelLogin::instance->currentUser.email.clear();
    ResendEmailLink();
}

void ForgetPasswordController::ResendEmailLink() { Start(ZimbrelLogin::instance->ForgetPassword()); }

void ForgetPasswordController::SendEmailLink(EMAIL_LINKTYPE email_linktype) {
    console_panel->SetActive(false);
    email_panel->SetActive(true);
    outbox_note->SetActive(engine::DoMailsStayHere());
    const auto say = [this](const std::string& text, const std::string& resend) {
        detail_text->SetPhrase(HelpTool::AddFontWeight(engine::PhraseOf(text), "500"));
        resend_text->SetPhrase(engine::PhraseOf(resend));
    };
    switch (email_linktype) {
        case EMAIL_LINKTYPE::Signup:
            Log("Signup : Send Email Link");
            return say("account.mailed-confirmation", "account.no-confirmation");
        case EMAIL_LINKTYPE::ForgetPassword:
            Log("ForgotPassword : Send Email Link");
            return say("account.mailed-reset", "account.resend");
    }
    LogError("Unrecognized Option");
}

void ForgetPasswordController::TellOfLastLink(const engine::Phrase& text) {
    detail_text->SetPhrase(HelpTool::AddFontWeight(text, "500"));
}

void ForgetPasswordController::BackToSignin() {
    loginController->ClickLoginButton();
    ScreenController::instance->CallEvent("GoLogin");
}

}  // namespace Zimbrel_Zaduv
