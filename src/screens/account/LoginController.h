#pragma once
#include "core/Common.h"

namespace engine {
class Image;
class InputField;
class Text;
struct SignInError;
}  // namespace engine

namespace Zimbrel_Zaduv {

class ForgetPasswordController;

/// The sign-in page: a tab to create an account, one to sign in, and the providers' buttons. ZimbrelLogin has the
/// forms.
class LoginController : public Component {
public:
    Ref<ForgetPasswordController> forgetPasswordController;
    Ref<GameObject> login_button, create_button;  ///< the tabs, each with a text and a child "Underline"
    Ref<GameObject> signin_panel, signup_panel;
    Ref<engine::InputField> emailLogin_input;
    Ref<engine::Text> apple_text, google_text, facebook_text;
    Ref<GameObject> apple_button, google_button, facebook_button;
    Ref<GameObject> provider_panel;  ///< holds the three; takes no room while none is shown
    Ref<engine::Text> provider_problem;
    Ref<engine::Image> page_bg;
    Color before_click, after_click;  ///< of a tab's text while it is not chosen, and while it is
    Color colorSignIn_bg, colorSignUp_bg;

    void ClickCreateButton() { ShowTab(false); }
    void ClickLoginButton() { ShowTab(true); }
    void ClickForgetPassword();
    void SetupForgotPassword();
    void ShowProviders(bool google, bool facebook, bool apple);
    /// Tells the user that this device has no way to sign in with "Google", "Facebook" or "Apple".
    void ShowProviderMissing(const std::string& name);
    void ShowProviderError(const engine::SignInError& error);  ///< a user who has given up needs no sentence
    void ShowProviderProblem(const std::string& key);          ///< of a text; an empty one hides the line

    void OnCreate() override;

    MORE_FIELDS(Component, forgetPasswordController, login_button, create_button, signin_panel, signup_panel,
                emailLogin_input, apple_text, google_text, facebook_text, apple_button, google_button, facebook_button,
                provider_panel, provider_problem, page_bg, before_click, after_click, colorSignIn_bg, colorSignUp_bg)
    OPERATIONS(Component, ClickCreateButton, ClickLoginButton, ClickForgetPassword, SetupForgotPassword)

private:
    void ShowTab(bool isSignIn);
    void MarkTab(GameObject& tab, bool isChosen) const;
};

}  // namespace Zimbrel_Zaduv
