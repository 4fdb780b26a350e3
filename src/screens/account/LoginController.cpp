#include "screens/account/LoginController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "engine/desktop/Providers.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "screens/account/ForgetPasswordController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<LoginController> known;

// Not at its first frame: that comes when the page is first shown, and by then a tab may have been chosen for it.
void LoginController::OnCreate() {
    SetupForgotPassword();
    ClickCreateButton();
    for (const auto& [text, provider] :
         {std::pair{apple_text, "Apple"}, {google_text, "Google"}, {facebook_text, "Facebook"}})
        text->SetPhrase(HelpTool::AddFontWeight(engine::PhraseOf("account.with-provider").With(provider), "500"));
}

void LoginController::ShowTab(bool isSignIn) {
    MarkTab(*login_button, isSignIn);
    MarkTab(*create_button, !isSignIn);
    page_bg->SetColor(isSignIn ? colorSignIn_bg : colorSignUp_bg);
    signin_panel->SetActive(isSignIn);
    signup_panel->SetActive(!isSignIn);
}

void LoginController::MarkTab(GameObject& tab, bool isChosen) const {
    tab.FindInChildren<engine::Text>(engine::Hidden::Include)->SetColor(isChosen ? after_click : before_click);
    tab.FindChild("Underline")->SetActive(isChosen);
}

void LoginController::ClickForgetPassword() {
    forgetPasswordController->ClickForgetPassword();
    ScreenController::instance->CallEvent("ForgetPassword");
}

void LoginController::SetupForgotPassword() { forgetPasswordController->loginController = this; }

void LoginController::ShowProviders(bool google, bool facebook, bool apple) {
    google_button->SetActive(google);
    facebook_button->SetActive(facebook);
    apple_button->SetActive(apple);
    provider_panel->SetActive(google || facebook || apple);
}

void LoginController::ShowProviderMissing(const std::string& name) {
    PopupManagement::instance->ShowResultPopup(engine::Say("account.login"), engine::Say("account.no-provider", name));
}

void LoginController::ShowProviderError(const engine::SignInError& error) {
    if (error.reason == error.Refused) ShowProviderProblem("desktop.refused");
    if (error.reason == error.Silent) ShowProviderProblem("desktop.silent");
    if (error.reason == error.Untrusted) ShowProviderProblem("desktop.untrusted");
}

void LoginController::ShowProviderProblem(const std::string& key) {
    provider_problem->Owner().SetActive(!key.empty());
    if (!key.empty()) provider_problem->SetPhrase(engine::PhraseOf(key));
}

}  // namespace Zimbrel_Zaduv
