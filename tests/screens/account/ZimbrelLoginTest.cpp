#include "core/hub/PopupManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "engine/device/Preferences.h"
#include "engine/input/Screen.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointer.h"
#include "tests/screens/account/AccountTest.h"

#include <set>

namespace hand = engine::hand;
namespace preferences = engine::preferences;
using engine::Contains, engine::HttpRequest, test::MemoryServices;
using testing::Each, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

class SignInTest : public test::AccountTest {
protected:
    void StartWithToken(const std::string& token) {
        AccountApi::StoreToken({token, "Bearer"});
        Start(login->LoginToken());
        Settle();
    }
    static Task<> PostUserInformation(std::function<void(JsonUserInformation&)> edit) {
        return Zimbrel_Zaduv::FirebaseUserDataManagement::PostUserInformation(std::move(edit));
    }
    static constexpr const char* settingsNode = "Production/user/1/user_information";
};

TEST_F(SignInTest, EachFormsButtonIsInSightInHalfOfADesktopToo) {
    engine::screen.Resize(960, 1010);
    EXPECT_TRUE(IsReached(*hand::Find("SignUpForm/Create")));
    Tap("SignInTab");
    EXPECT_TRUE(IsReached(*hand::Find("SignInForm/Enter")));
}

TEST_F(SignInTest, NewcomerSignsUpThenIn) {
    settings->appInfo->isPostEvent = true;
    SignUp("dao@example.com", "password2", "password2");
    EXPECT_THAT(hand::Read("MailLink"), HasSubstr("Please check your email for the confirm link."));
    EXPECT_THAT(hand::Read("Sent/Resend"), HasSubstr("new password")) << "there is no other link to be had";
    EXPECT_TRUE(user->isGuestUser);
    Tap("ToSignIn");
    Tap("Enter");

    EXPECT_THAT(events, ElementsAre("Signup", "GoLogin", "Signin-First"));
    EXPECT_EQ(login->currentUser.email, "dao@example.com");
    EXPECT_EQ(data->appDataKey, AppDataKey{.user_key = "2"});
    EXPECT_EQ(user->access_token, preferences::GetString("access_token"));
    EXPECT_EQ(engine::HeaderOf(services.requests.back().headers, "Authorization"), "Bearer " + user->access_token);
    EXPECT_THAT(services.requests.back().body, HasSubstr(R"("eventName":"login")"));
    EXPECT_EQ(services.Read("Production/user"), "null") << "a new user's settings are not written";
    EXPECT_FALSE(IsCovered());
}

TEST_F(SignInTest, ANewAccountDoesNotWaitForTheNextVisitorOfAShowroom) {
    SignUp("dao@example.com", "password2", "password2");
    Pass(150);
    Tap("ToSignIn");
    Tap("Enter");
    EXPECT_TRUE(user->isGuestUser);
}

TEST_F(SignInTest, KeysAloneLeadFromSignUpToSignIn) {
    const auto typeAndPress = [&](const std::string& text, engine::Key key) {
        if (!text.empty()) engine::input.TypeText(text);
        engine::input.PressKey(key);
        engine::input.ReleaseKey(key);
        Settle();
    };
    using enum engine::Key;
    AddRealPopups();
    typeAndPress("", Tab);
    typeAndPress(" dao@example.com ", Enter);
    typeAndPress("password2\n", Tab);  // as it was copied
    typeAndPress("password3", Enter);
    typeAndPress("", Tab);
    EXPECT_FALSE(engine::InputField::Focused()) << "the popup covers the form";
    typeAndPress("", Enter);
    EXPECT_FALSE(hand::Find("ResultPopup"));
    EXPECT_EQ(ResultPopups().size(), 1U) << "Enter also reached the button below the popup";

    for (int field = 0; field < 3; ++field) typeAndPress("", Tab);
    typeAndPress("password2", Enter);
    typeAndPress("", Enter);
    typeAndPress("", Enter);
    EXPECT_THAT(events, ElementsAre("Signup", "GoLogin", "Signin-First"));
    EXPECT_EQ(login->currentUser.email, "dao@example.com");
}

TEST_F(SignInTest, SignUpFormSaysWhatIsWrong) {
    const struct {
        const char *email, *password, *confirmation, *field, *info;
    } cases[] = {
        {"Dao<dao@example.com>", "12345678", "12345678", "Email", "*Please make sure your email is correct"},
        {"dao@example.com", "1234567", "1234567", "Password", "*Password must be 8 to 16 characters in length"},
        {"dao@example.com", "12345678901234567", "12345678", "Password",
         "*Password must be 8 to 16 characters in length"},
        {"dao@example.com", "12345678", "12345679", "Confirmation", "*Please make sure your passwords match"},
    };
    for (const auto& [email, password, confirmation, field, info] : cases) {
        SignUp(email, password, confirmation);
        EXPECT_EQ(InfoOf(std::string("SignUpForm/") + field), info);
    }
    EXPECT_EQ(ResultPopups(), std::vector<std::string>(4, "REGISTER -> Please input your information"));
    EXPECT_EQ(CountRequests("/signup-email"), 0);

    SignUp("dao@example.com", "กขคงจฉชซฌญฎฏฐฑ😀", "กขคงจฉชซฌญฎฏฐฑ😀");  // 16 units in 46 bytes
    EXPECT_THAT(events, ElementsAre("Signup"));
}

TEST_F(SignInTest, ACorrectedPasswordIsComparedWithItsConfirmationAnew) {
    SignUp("dao@example.com", "12345678", "12345679");
    hand::Type("SignUpForm/Password/Field", "12345679");
    Tap("Create");
    EXPECT_THAT(events, ElementsAre("Signup"));
}

TEST_F(SignInTest, WrongSignInSaysWhyAndLeavesTheForm) {
    SignIn(address, "");
    SignIn(address, "password2");
    SignIn("unknown@example.com");
    services.isDown = true;
    SignIn();
    EXPECT_THAT(ResultPopups(),
                ElementsAre("LOGIN -> This is a required field", "LOGIN -> Invalid email or password",
                            "LOGIN -> Invalid email or password", HasSubstr("LOGIN -> Our server did not answer")));
    EXPECT_FALSE(IsCovered());

    services.isDown = false;
    SignIn(address, "short");
    SignIn("nok@");
    EXPECT_THAT(events, IsEmpty()) << "neither password nor address that was typed earlier must serve";
    SignIn();
    EXPECT_THAT(events, ElementsAre("Signin-First"));
}

TEST_F(SignInTest, SignUpGoesThroughOnceTheServerIsBack) {
    services.isDown = true;
    SignUp("dao@example.com", "password2", "password2");
    EXPECT_EQ(InfoOf("SignUpForm/Email"), "*This address could not be checked yet");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("REGISTER -> Our server did not answer")));
    services.isDown = false;
    Tap("Create");
    EXPECT_THAT(events, ElementsAre("Signup"));
}

TEST_F(SignInTest, ASignUpWhoseAnswerWasLostEndsSignedIn) {
    bool isMade = false;
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!Contains(request.url, "/signup-email")) return {};
        if (!std::exchange(isMade, true)) services.AddUser("dao@example.com", "password2");
        return engine::TransferEnd{.failure = "Timeout was reached"};
    };
    SignUp("dao@example.com", "password2", "password2");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("REGISTER -> Our server did not answer")));
    Tap("Create");
    EXPECT_THAT(events, ElementsAre("Signin-First"));
}

TEST_F(SignInTest, ASignUpThatABrokenLineSendsTwiceEndsSignedIn) {
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (Contains(request.url, "/signup-email")) services.AddUser("dao@example.com", "password2");
        return {};
    };
    SignUp("dao@example.com", "password2", "password2");
    EXPECT_THAT(events, ElementsAre("Signin-First"));
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(SignInTest, AnAddressThatHasAnAccountLeadsToTheSignIn) {
    SignUp(address, "password2", "password2");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("has an account already")));
    hand::Type("SignInForm/Password/Field", secret);
    Tap("Enter");
    EXPECT_THAT(events, ElementsAre("Signin-First"));
}

TEST_F(SignInTest, StoredTokenDecidesTheFirstScreen) {
    StartWithToken("");
    preferences::SetInt("pass_suggest", 1);
    preferences::SetInt("access_dev", 1);
    StartWithToken("refused");
    EXPECT_EQ(preferences::GetString("access_token"), "refused");
    EXPECT_EQ(preferences::GetInt("access_dev"), 0) << "the next customer is no developer";
    StartWithToken(nok.token);
    services.Write(settingsNode, R"({"first_pass":true})");
    StartWithToken(nok.token);
    EXPECT_THAT(events, ElementsAre("GoSuggest", "GoLogin", "Signin-First", "Signin"));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("sign in again"))) << "for the token that was refused";
    EXPECT_FALSE(IsCovered());
}

TEST_F(SignInTest, AnswerWithoutAUserSignsNobodyIn) {
    services.intercept = [](const HttpRequest& request) {
        return Contains(request.url, "/userInfo") ? std::optional(MemoryServices::Reply(200, "{}")) : std::nullopt;
    };
    StartWithToken(nok.token);
    EXPECT_THAT(events, ElementsAre("GoSuggest"));
    EXPECT_TRUE(user->isGuestUser);
}

TEST_F(SignInTest, WhatAnswersInTheServersPlaceIsNamedAndSignsNobodyOut) {
    for (const engine::Trouble trouble : {engine::Trouble::Impostor, engine::Trouble::WrongClock}) {
        const auto reason = HasSubstr(PopupManagement::Explain(trouble));
        const auto fail = [=](const HttpRequest& request) {
            return Contains(request.url, "/api/")
                       ? std::optional(engine::TransferEnd{.failure = "a wrong certificate", .trouble = trouble})
                       : std::nullopt;
        };
        services.intercept = fail;
        SignIn();
        EXPECT_THAT(ResultPopups().back(), reason);
        SignUp("dao@example.com", "password2", "password2");
        EXPECT_THAT(ResultPopups().back(), reason);

        services.intercept = nullptr;
        SignIn();
        services.intercept = fail;
        Start(login->ChangePassword({}));
        Settle();
        EXPECT_THAT(ResultPopups().back(), reason) << "the password was never sent";
        EXPECT_FALSE(user->isGuestUser);
        login->LogOut();
    }
}

TEST_F(SignInTest, TokenSignInRecoversByItselfWhicheverStepFailed) {
    for (const std::string step : {"/userInfo", "/database/"}) {
        services.intercept = [&](const HttpRequest& request) {
            return Contains(request.url, step) ? std::optional(MemoryServices::Reply(503)) : std::nullopt;
        };
        StartWithToken(nok.token);
        Pass(45);
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("GoSuggest")) << step;
        EXPECT_THAT(ResultPopups().back(), HasSubstr("Our service is busy"));
        EXPECT_TRUE(user->isGuestUser);
        EXPECT_FALSE(IsCovered());

        services.intercept = nullptr;
        EXPECT_TRUE(StepUntil([&] { return !events.empty(); }));
        EXPECT_THAT(events, ElementsAre("Signin-First")) << step;
        Settle();
        login->LogOut();
        events.clear();
    }
}

TEST_F(SignInTest, WhoBeginsToTypeMeanwhileIsNotSignedInAsAnother) {
    preferences::SetInt("pass_suggest", 1);
    for (const bool isTyped : {false, true}) {
        services.intercept = [](const HttpRequest& request) {
            return Contains(request.url, "/userInfo") ? std::optional(MemoryServices::Reply(503)) : std::nullopt;
        };
        SignIn();
        Pass(45);
        if (isTyped) Tap("SignUpTab"), hand::Type("SignUpForm/Email/Field", "dao");
        services.intercept = nullptr;
        Pass(40);
        EXPECT_EQ(user->isGuestUser, isTyped);
        login->LogOut();
    }
}

/// The server is too busy for each request when it first comes. That may cost time, and nothing else.
TEST_F(SignInTest, ABusyServerCostsOnlyTimeAlsoWhereTheUserHasLeftMeanwhile) {
    using namespace Zimbrel_Zaduv;
    const auto storage = Spawn<AwsManagement>();
    storage->maxAsync = 2;
    const auto fileOf = [](const std::string& key) {
        DictionaryOfStringAndJsonAssetManifest manifest;
        manifest.Add(key).s3Bucket_name = AwsManagement::MainBucket();
        return manifest;
    };
    const std::string result = "user/1/task/T1/a.jpg", picture = "user/1/save/a.jpg";
    JsonRender finished{.status = "Read", .user_key = "1"};
    finished.dicRenderAsset.Add("LQ").dicAssetManifest = fileOf(result);
    services.Write("Production/user/1/task/T1", engine::Write(finished));
    services.PutObject("Upload/Production/" + result, "old");

    std::set<std::string> known;
    services.intercept = [&](const HttpRequest& request) {
        const bool isNew = !Contains(request.url, "/database/") && known.insert(request.method + request.url).second;
        return isNew ? std::optional(MemoryServices::Reply(429)) : std::nullopt;
    };
    StartWithToken(nok.token);
    ASSERT_TRUE(StepUntil([&] { return !user->isGuestUser; }, 60)) << "nobody need sign in anew";
    Settle();

    // She saves a design, then three times over it, orders a render again, and leaves the device to another.
    const auto save = [&](const std::string& content) {
        engine::files::Write(folder / content, content);
        return storage->UploadSaveAsImage(fileOf(picture), folder / content, "a.jpg", "Production", "user/1/save");
    };
    Finish(save("draft"));
    known.clear();
    for (const char* content : {"first", "second", "third"}) Start(save(content));
    const auto orders = FirebaseProgressManagement::instance;
    const auto again = MakeShared<JsonTaskRender>(*orders->dicJsonTaskRender["T1"]);
    again->jsonRender.status = "new";
    Start(orders->ResendTask(again));
    Step(3);
    login->LogOut();
    services.AddUser("dao@example.com", secret);
    SignIn("dao@example.com");
    ASSERT_TRUE(StepUntil([&] { return !storage->networkActive; }, 60));
    Settle();

    EXPECT_EQ(services.Object("Upload/Production/" + picture), "third");
    EXPECT_TRUE(services.Object("Upload/Production/" + result));
    EXPECT_THAT(services.Read("Production/task"), testing::AllOf(HasSubstr("new"), Not(HasSubstr("a.jpg"))));
}

TEST_F(SignInTest, SettingsAreAppliedAtSignInAndLaterChangesOnlyEditTheRecord) {
    services.Write(
        settingsNode,
        R"({"first_pass":true,"language_key":"th","renderNoti_isOn":true,"jsonUserTutorial":{"mode3dTutorial_pass":false}})");
    SignIn();
    EXPECT_EQ(engine::CurrentLanguage(), engine::Language::Thai);

    services.Write(
        settingsNode,
        R"({"first_pass":false,"language_key":"EN","renderNoti_isOn":false,"jsonUserTutorial":{"mode3dTutorial_pass":true}})");
    Settle();
    const JsonUserInformation remote{false, "", false, "EN", {.mode3dTutorial_pass = true}};
    EXPECT_EQ(data->jsonUserInformation.ToString(), remote.ToString());
    EXPECT_EQ(engine::CurrentLanguage(), engine::Language::Thai);

    data->jsonUserInformation = {};  // as if nothing had been heard of that yet
    Finish(PostUserInformation([](JsonUserInformation& own) { own.first_pass = true; }));
    EXPECT_EQ(services.ReadAs<JsonUserInformation>(settingsNode).ToString(),
              (JsonUserInformation{true, "", false, "EN", {.mode3dTutorial_pass = true}}).ToString());
}

TEST_F(SignInTest, NextUserInheritsNothing) {
    services.Write(settingsNode, R"({"first_pass":true,"renderNoti_isOn":false})");
    preferences::SetInt("access_dev", 1);
    SignUp(address, secret, secret);  // which is in use
    SignIn();
    login->LogOut();
    EXPECT_EQ(events.back(), "LogOut");
    EXPECT_FALSE(preferences::Has("access_token") || preferences::Has("token_type") ||
                 preferences::GetInt("access_dev"));
    EXPECT_EQ(user->access_token + user->userKey + login->currentUser.email + login->email->Value() +
                  login->password->Value() + login->email_register->Value() + login->password_register->Value(),
              "");

    const auto heardBefore = Lines().size();
    services.Write("Production/user/1",
                   R"({"user_information":{"first_pass":true,"renderNoti_isOn":true},"collection":{"c":{"a":1}}})");
    Settle();
    EXPECT_EQ(Lines().size(), heardBefore) << "a listener still runs: " << Lines().back();

    services.AddUser("dao@example.com", "password2");
    SignIn("dao@example.com", "password2");
    EXPECT_EQ(events.back(), "Signin-First");
    EXPECT_EQ(data->jsonUserInformation.ToString(), JsonUserInformation().ToString());
}

TEST_F(SignInTest, SigningOutMeanwhileEndsASignIn) {
    for (const std::string step : {"/userInfo", "user_information"}) {
        services.hold = [&](const HttpRequest& request) { return Contains(request.url, step); };
        StartWithToken(nok.token);
        login->LogOut();
        services.hold = nullptr;
        Settle();
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("LogOut")) << step;
        EXPECT_FALSE(preferences::Has("access_token"));
    }
}

TEST_F(SignInTest, NoSecretReachesTheLogOrTheScreen) {
    const std::string telling = R"({"token_data":{"access_token":")" + nok.token +
                                R"("},"user_data":{"userId":1,"email":"nok@example.com","password":"password1"}})";
    int status = 422;
    services.intercept = [&](const HttpRequest& request) {
        return Contains(request.url, "/api/") ? std::optional(MemoryServices::Reply(status, telling)) : std::nullopt;
    };
    SignIn();
    EXPECT_THAT(hand::Read("SignIn"), Not(HasSubstr(secret)));
    status = 200;
    SignUp("dao@example.com", secret, secret);
    Tap("ToSignIn");
    SignIn();
    ASSERT_EQ(user->access_token, nok.token);
    EXPECT_THAT(Lines(), Each(Not(testing::AnyOf(HasSubstr(nok.token), HasSubstr(secret), HasSubstr(address)))));
}

TEST_F(SignInTest, ForgottenPasswordGetsALink) {
    Tap("SignInTab");
    Tap("Forgot");
    Tap("Send");
    hand::Type("ResetForm/Email/Field", "unknown@example.com");
    Tap("Send");
    EXPECT_THAT(ResultPopups(), ElementsAre("FORGET PASSWORD -> Please input your email",
                                            "FORGET PASSWORD -> The email address could not be found in our systems"));
    Tap("ResetForm/Back");
    hand::Type("SignInForm/Email/Field", address);
    Tap("Forgot");
    hand::Type("ResetForm/Email/Field", "dao@");
    Tap("Send");
    EXPECT_EQ(CountRequests("/forgot-password"), 1) << "to an address that is not the one shown";
    EXPECT_EQ(InfoOf("ResetForm/Email"), "Please input your email");
    hand::Type("ResetForm/Email/Field", address);
    Tap("Send");
    EXPECT_THAT(hand::Read("MailLink"), HasSubstr("password reset link"));
    EXPECT_EQ(hand::Read("Sent/Resend"), "Send another link");
    Tap("Resend");
    EXPECT_THAT(hand::Read("MailLink"), HasSubstr("it still works"));
}

TEST_F(SignInTest, AccountChangesHoldAtTheNextSignIn) {
    SignIn();
    const auto edit = [](UserJson& user) { user.firstnameEN = "Nok"; };
    services.isDown = true;
    Finish(login->EditUser(edit));
    EXPECT_EQ(login->currentUser.firstnameEN, "");
    services.isDown = false;
    Finish(login->EditUser(edit));
    EXPECT_EQ(login->currentUser.firstnameEN, "Nok");

    Finish(login->ChangePassword({secret, "password2"}));
    EXPECT_TRUE(login->isChangePasswordPass);
    Finish(login->ChangePassword({secret, "password3"}));
    EXPECT_FALSE(login->isChangePasswordPass);
    services.isDown = true;
    Finish(login->ChangePassword({"password2", "password3"}));
    services.isDown = false;
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("SAVE PROFILE -> Our server did not answer"),
                                            "CHANGE PASSWORD -> Not Succesfully",
                                            HasSubstr("your password may or may not have changed")));

    login->LogOut();
    Settle();
    SignIn(address, "password2");
    EXPECT_EQ(login->currentUser.firstnameEN, "Nok");
}

TEST_F(SignInTest, ASettingThatCannotBeReadTakesItsDefaultAndStaysAsItIs) {
    const std::string stored = R"({"first_pass":"yes","later_setting":1,"renderNoti_isOn":false})";
    services.Write("Production/user/1/user_information", stored);
    SignIn();
    EXPECT_EQ(events.back(), "Signin-First");
    EXPECT_FALSE(settings->renderNoti_isOn);
    EXPECT_THAT(ResultPopups(), ElementsAre(testing::HasSubstr("settings cannot be read")));
    EXPECT_EQ(services.Read(settingsNode), stored);
    Finish(PostUserInformation([](JsonUserInformation& own) { own.renderNoti_isOn = true; }));
    EXPECT_EQ(services.Read(settingsNode), engine::Replace(stored, "false", "true"));
    EXPECT_THAT(TakeErrors(), Each(HasSubstr("cannot be read")));
}

TEST_F(SignInTest, TrendCountsBetweenDatesOnlyWhereBothAreGiven) {
    EXPECT_THAT(Finish(login->Trend("SelectRoom", "", "")).events, IsEmpty()) << "nobody is signed in";
    settings->appInfo->isPostEvent = true;
    SignIn();
    Finish(user->PostEvent("UI", "SelectRoom", "uiEvent", {.house_key = "h1"}));
    EXPECT_EQ(engine::Write(Finish(login->Trend("SelectRoom", "", "2020-09-30")).events),
              R"([{"_id":"h1","count":1}])");
    EXPECT_THAT(Finish(login->Trend("SelectRoom", "2020-09-01", "2020-09-30")).events, IsEmpty());
    EXPECT_EQ(CountRequests("/events/SelectRoom?startdate=2020-09-01&&enddate=2020-09-30"), 1);
}

}  // namespace
