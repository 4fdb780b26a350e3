#pragma once
#include "engine/net/Database.h"
#include "screens/account/AccountApi.h"

namespace engine {
class InputField;
class Text;
struct ProviderAccount;
}  // namespace engine

namespace Zimbrel_Zaduv {

class ForgetPasswordController;
class LoginController;

/// The account client: holds the signed-in user, and leads from the start-up update to the first screen.
///
/// Every way of signing in ends in LoginUserInfoAsync. The forms are in ZimbrelLoginForms.cpp, the providers in
/// ZimbrelLoginProviders.cpp, and what a signed-in user asks of the server in ZimbrelLoginAccount.cpp.
class ZimbrelLogin : public Component {
public:
    using Field = Ref<engine::InputField>;

    static inline Ref<ZimbrelLogin> instance;

    std::string urlApi;       ///< ends in "/api"; left empty, it is that of the services' settings
    std::string urlApi_test;  ///< where the load test signs in; left empty, the same
    std::string verApi = "v1.0";

    UserJson currentUser;               ///< what the forms have accepted, and then the signed-in user
    bool isAfterAuth = false;           ///< it is known which sign-in providers the device has
    bool isSupportApple = false;        ///< Sign in with Apple is among them
    bool isChangePasswordPass = false;  ///< how the last ChangePassword ended

    Ref<LoginController> loginController;
    Ref<ForgetPasswordController> forgetPasswordController;
    Field email, password;                                         ///< of the sign-in form
    Field email_register, password_register, cfpassword_register;  ///< of the sign-up form
    Field email_forgetPassword;
    /// The sign-up fields have passed their checks.
    bool pass_email = false, pass_password = false, pass_cfpassword = false;

    // ---- Signing in and out ----

    /// Signs in with the stored token, or leads to the suggestion or the sign-in screen. Where only the server was
    /// missing, it signs in by itself once that is back.
    Task<> LoginToken();
    /// With the address and password in `currentUser`.
    Task<> EmailLoginTokenAsync();
    void OnEmailLogin() { Start(EmailLoginTokenAsync()); }
    /// Goes on from the answer to a sign-in request. Throws where that holds no token.
    void GetUserInfo(const std::string& text);
    /// Fetches the token's user and sets the application up for them. A failure leads back and keeps the stored token.
    Task<> LoginUserInfoAsync(std::string token_type, std::string access_token);
    void EventAfterLogIn();
    void LogOut();
    /// Asks whether the token still holds. Where it does not, since the password was changed on another device, the
    /// user is led to the sign-in.
    Task<> CheckToken();

    // ---- With a provider's account, which signs up where it is new. The two names of a pair do the same. ----

    static constexpr const char* AppleUserIdKey = "AppleUserId";  ///< of the preference

    std::string mailDomain = "zimbrel.example";  ///< ends the addresses that are made up for Facebook accounts
    Ref<engine::Text> callback;                  ///< for developers: what Facebook has granted
    bool haveEmail_Facebook = false;             ///< false where the address has just been made up
    bool isAppleLoginRevoked = false;

    void LoginFacebook();
    void OnFBLogin() { LoginFacebook(); }
    void LoginGmail();
    void OnGGLogin() { LoginGmail(); }
    void LoginApple();
    void OnAppleLogin() { LoginApple(); }
    void OnFBLogout();  ///< of Facebook alone
    void OnGGLogOut();  ///< of Google alone

    // ---- The signed-in user's account. A popup tells of a change that failed. ----

    /// Makes `currentUser` what the server has by now: another device may have saved the profile. False where the
    /// server was not reached.
    Task<bool> RefreshUser();
    /// Edits the profile as the server has it by now, which becomes `currentUser`; false where it was not accepted.
    Task<bool> EditUser(std::function<void(UserJson&)> edit);
    Task<> ChangePassword(ChangePasswordJson json);
    /// Calls `tell` as soon as the server is known to have deleted the account, and goes on with DeleteUserData.
    Task<bool> DeleteUser(UserJson userJson, std::function<void()> tell = {});
    /// Removes the user's renders and database node, and signs out.
    Task<> DeleteUserData();
    /// How often each house occurred in the events of that name; between two dates where both are given. A failure
    /// yields none.
    Task<JsonAllTrendEvent> Trend(std::string trendEvents, std::string startDate, std::string endDate);

    static void ShowResponse(std::string_view text);  ///< logs an answer, without its secrets
    /// For staff: mails a greeting to the builder's contact addresses. The log has the answer.
    Task<> SendContact() const;

    // ---- The user's settings: DataManagement::jsonUserInformation ----

    Task<> GetUserInformation();  ///< reads them, and follows what other devices change

    // ---- The forms. Each Set checks its field when the user leaves it, and takes a good text into `currentUser`. ----

    void SetEmail();
    void SetPassword();
    Task<> LoginEmail();
    Task<> SetEmailRegister();
    void SetPasswordRegister();
    void SetConfirmPasswordRegister();
    Task<> CreateAccount();
    Task<> EmailSignupAsync();
    Task<bool> CheckEmailToServer();  ///< whether the address in `currentUser` is free
    void ClearInputInformation();     ///< empties the sign-up form
    void SetForgetPasswordEmail();
    Task<> ForgetPassword();
    Task<> ForgotPasswordAsync();

    static bool IsValidEmail(std::string_view text);
    /// `active` is the look of an error.
    void ActiveOutlineInput(Field input, bool active, bool isConfirm) const;
    /// Whether the field shows an error. Its info line takes the text of that key, shown or not.
    bool OutlineIsActive(Field input, const std::string& text) const;
    void ClearField(Field input) const;  ///< no text, no error

    void BackLogin();
    void BackLoginSignup();
    void BackRegister1();
    void GoHome() {}

    // ---- The load test: TestManagement is told how each ends ----

    Task<> EmailLoginTokenAsyncForTest(int index);
    void GetUserInfoForTest(const std::string& text, int index);
    Task<> LoginUserInfoAsyncForTest(std::string token_type, std::string access_token, int index);

    void OnCreate() override;
    void OnStart() override;

    MORE_FIELDS(Component, urlApi, urlApi_test, verApi, loginController, forgetPasswordController, email, password,
                email_register, password_register, cfpassword_register, email_forgetPassword, mailDomain, callback)
    OPERATIONS(Component, LoginToken, OnEmailLogin, LogOut, LoginFacebook, OnFBLogin, LoginGmail, OnGGLogin, LoginApple,
               OnAppleLogin, OnFBLogout, OnGGLogOut, SetEmail, SetPassword, LoginEmail, SetEmailRegister,
               SetPasswordRegister, SetConfirmPasswordRegister, CreateAccount, SetForgetPasswordEmail, ForgetPassword,
               BackLogin, BackLoginSignup, BackRegister1, GoHome, SendContact)

private:
    /// How a request has ended.
    struct Outcome {
        enum End { Done, Refused, Failed } end;
        engine::Trouble trouble;  ///< why it has failed, which says nothing about what the user typed

        Outcome(End end = Done, engine::Trouble trouble = {}) : end(end), trouble(trouble) {}
        bool operator==(End other) const { return end == other; }
    };

    AccountApi Api() const { return {urlApi + '/' + verApi}; }
    AccountApi TestApi() const { return {urlApi_test + '/' + verApi}; }
    /// Logs it, too.
    static Outcome OutcomeOf(const std::exception& error, std::string_view heading = "TryCatch Exception : ");
    /// `title` and `refusal` are keys of texts.
    static void ShowFailure(const std::string& title, Outcome outcome, const std::string& refusal);

    Task<Outcome> SignIn(TokenJson token);
    Task<> SetUpUser(TokenJson token);
    Task<> SignInWhenServerIsBack(TokenJson token);
    Task<Outcome> AskWhetherServerIsBack(TokenJson token);
    void ForgetUser();
    void AskToSignInAgain() const;  ///< the token has ended
    static engine::DatabaseReference Environment();
    engine::DatabaseReference UserNode() const;
    void HandleChildChanged(const engine::Snapshot& child);

    // ZimbrelLoginForms.cpp
    Task<Outcome> SignInAsSignedUp();
    void OfferSignIn();
    Task<Outcome> Post(std::string path);  ///< sends `currentUser`, and logs the answer
    void TakeEmail(Field input);

    // ZimbrelLoginProviders.cpp
    Task<> Attempt(std::string provider, Task<> (ZimbrelLogin::*flow)());
    void TakeAccount(const engine::ProviderAccount& account, std::string UserJson::* id);
    Task<> SignInOrUp(std::string channel);
    Task<> FBLogin();
    Task<> NameCallBack(engine::ProviderAccount result);
    Task<> FindFacebookEmail();
    Task<> GGLogin();
    void SetUpApple();
    Task<> AppleLogin();
    Task<> SignInWithApple();
    Task<> CheckCredentialStatusForUserId(std::string appleUserId);
    Task<> AttemptQuickLogin();
    Task<> SetupAppleData(engine::ProviderAccount account);

    // ZimbrelLoginAccount.cpp
    Task<> EndDeletion();                 ///< goes on with one that the end of the program has cut short
    void HandleAccountDeleted(int user);  ///< on another device
    Task<UserJson> FetchUser() const;
    Task<std::string> PostEdit(std::function<void(UserJson&)> edit);
    /// `title` is the key of a text, as is `unanswered`: what the user hears, in place of the mere reason, where nobody
    /// knows whether the server has made the change.
    Task<Outcome> AwaitChange(Task<std::string> answer, std::string title, std::string unanswered = "");

    engine::Listening userInformation;
    int turns = 0;        ///< counts sign-ins and sign-outs: what an earlier one still waited for is dropped
    int emailChecks = 0;  ///< counts the checks of an address: only the answer to the last is taken
    Outcome emailCheck;   ///< how the last of them ended
    /// Address and password: that account may be there.
    std::optional<std::pair<std::string, std::string>> unansweredSignUp;
    bool isCheckingEmail = false, isSigningUp = false, isAskingProvider = false;
    bool isCheckingToken = false, isDeleting = false;
    bool isDeletionUnanswered = false;     ///< a token that ends now tells that the account is gone
    std::function<void()> tellOfDeletion;  ///< see DeleteUser
    std::string proof;                     ///< the provider's, for as long as its attempt lasts
};

}  // namespace Zimbrel_Zaduv
