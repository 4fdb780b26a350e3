#pragma once
#include "screens/account/AccountApi.h"

namespace engine {
class Drawer;
class InputField;
class Text;
struct ProviderAccount;
}  // namespace engine

/// Shows who is signed in.
class UserController : public Component {
public:
    Ref<engine::Text> name, email;
    MORE_FIELDS(Component, name, email)
};

/// The account client of the earlier screens. Every way of signing in ends in LoginUserInfoAsync; the forms are in
/// ZimbrelLoginForms.cpp.
class ZimbrelLogin : public Component {
public:
    using Field = Ref<engine::InputField>;

    static inline Ref<ZimbrelLogin> instance;

    std::string urlApi;  ///< ends in "/api"; left empty, it is that of the services' settings
    std::string verApi = "v1.0";
    UserJson currentUser;  ///< what the forms have accepted, and then the signed-in user

    Ref<UserController> userController;
    Ref<engine::Drawer> userDrawer;
    Ref<engine::Drawer> sessionEnded;                        ///< the question for the password
    Ref<GameObject> withPassword, withGoogle, withFacebook;  ///< its ways; the one that the account has is shown
    Ref<GameObject> choiceOfGoogle, choiceOfFacebook;        ///< shown where they work
    Ref<GameObject> topBar;
    Ref<engine::Text> callback;  ///< for developers: what Facebook has granted

    // ---- Signing in and out ----

    /// Signs in with the stored token, or leads to the first sign-in screen.
    Task<> LoginToken();
    /// With the address and password in `currentUser`.
    Task<> EmailLoginTokenAsync();
    void OnEmailLogin() { Start(EmailLoginTokenAsync()); }
    /// Goes on from the answer to a sign-in request. Throws where that holds no token.
    void GetUserInfo(const std::string& text);
    /// Fetches the token's user and sets the screens up for them. A failure leads back and keeps the stored token.
    Task<> LoginUserInfoAsync(std::string token_type, std::string access_token);
    /// Asks whether the token still holds. Where it does not, since the password was changed on another device, the
    /// user can sign in again without leaving the page or the room.
    Task<> CheckToken();
    Task<> ResumeSession();  ///< with the password that was typed for it
    Task<> LogOut();
    /// From anywhere, by way of the user drawer.
    void GoHome();

    // ---- With a provider's account, which signs up where it is new. The two names of a pair do the same. ----

    void LoginFacebook() { Start(Attempt("Facebook", &ZimbrelLogin::FBLogin)); }
    void OnFBLogin() { LoginFacebook(); }
    void LoginGmail() { Start(Attempt("Google", &ZimbrelLogin::GGLogin)); }
    void OnGGLogin() { LoginGmail(); }
    void OnFBLogout();  ///< of Facebook alone
    void OnGGLogOut();  ///< of Google alone

    // ---- The forms. Each Set checks its field when the user leaves it, and takes a good text into `currentUser`. ----

    Field email, password;                                         ///< of the sign-in form
    Field password_again;                                          ///< of a session that has ended
    Field email_register, password_register, cfpassword_register;  ///< of the first step of registering
    Field firstname_register, lastname_register, tel_register;     ///< of the second
    bool pass_email = false, pass_password = false, pass_cfpassword = false;
    bool pass_firstname = false, pass_lastname = false;

    void SetEmail();
    void SetPassword();
    Task<> LoginEmail();
    Task<> ForgetPassword();
    Task<> ForgotPasswordAsync();

    Task<> SetEmailRegister();
    void SetPasswordRegister();
    void SetConfirmPasswordRegister();
    void SetFirstNameRegister();
    void SetLastNameRegister();
    void SetTelRegister();
    /// Waits for the check of the address, where that is under way.
    Task<> RegisterStep2();
    Task<> CreateAccount();
    Task<> EmailSignupAsync();
    /// Whether the address in `currentUser` is free, which a popup says too. Cancelled where a newer one is asked
    /// about.
    Task<bool> CheckEmailToServer();
    void ClearInputInformation();  ///< empties both steps

    /// The outline marks a field as wrong.
    static void ActiveOutlineInput(Field input, bool active);
    static bool OutlineIsActive(Field input);

    void ShowProviders() const;
    void GoLoginSignup();
    void GoLoginEmail();
    void RegisterStep1();
    void BackRegister1();
    void BackLoginSignup();
    void BackLogin();

    void OnCreate() override;

    MORE_FIELDS(Component, urlApi, verApi, userController, userDrawer, sessionEnded, withPassword, withGoogle,
                withFacebook, choiceOfGoogle, choiceOfFacebook, topBar, callback, email, password, password_again,
                email_register, password_register, cfpassword_register, firstname_register, lastname_register,
                tel_register)
    OPERATIONS(Component, LoginToken, OnEmailLogin, ResumeSession, LogOut, GoHome, LoginFacebook, OnFBLogin, LoginGmail,
               OnGGLogin, OnFBLogout, OnGGLogOut, SetEmail, SetPassword, LoginEmail, ForgetPassword, SetEmailRegister,
               SetPasswordRegister, SetConfirmPasswordRegister, SetFirstNameRegister, SetLastNameRegister,
               SetTelRegister, RegisterStep2, CreateAccount, ShowProviders, GoLoginSignup, GoLoginEmail, RegisterStep1,
               BackRegister1, BackLoginSignup, BackLogin)

private:
    /// Keeps the processing panel up for as long as one of these lives.
    struct Processing {
        Processing();
        ~Processing();
        Processing(const Processing&) = delete;
    };

    AccountApi Api() const { return {urlApi + '/' + verApi}; }
    /// Logs it, and tells the user: `refusal` only where the server has said no. Both texts are keys.
    static void ShowFailure(const std::string& title, const std::exception& error, const std::string& refusal);
    void SetUpUser(UserJson fetched, const TokenJson& token);
    Task<> HandleAccountDeleted(int user);  ///< on another device
    void TakeToken(const TokenJson& token) const;
    void CloseOpenScreens();

    Task<> Attempt(std::string provider, Task<> (ZimbrelLogin::*flow)());
    Task<> FBLogin();
    Task<> GGLogin();
    Task<> SignInOrUp(std::string channel, engine::ProviderAccount account, std::string UserJson::* id);

    // ZimbrelLoginForms.cpp
    /// Sends `currentUser`, and gives the answer. None after a failure, of which the user has been told.
    Task<std::optional<std::string>> Post(std::string path, std::string title, std::string refusal);

    int turns = 0;        ///< counts sign-ins and sign-outs: what an earlier one still waited for is dropped
    int emailChecks = 0;  ///< counts the checks of an address: only the answer to the last is taken
    bool isCheckingEmail = false, isAskingProvider = false, isCheckingToken = false;
};
