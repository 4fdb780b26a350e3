#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/devtools/TestManagement.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/input/Screen.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointer.h"
#include "services/Backend.h"
#include "tests/support/EarlierTest.h"
#include "tests/support/TestProvider.h"

namespace {

using namespace testing;
using engine::HttpRequest;

class EarlierSignIn : public test::EarlierTest {
public:
    /// Types, and leaves the field.
    void Fill(const std::string& field, const std::string& text) {
        Type(field, text);
        Tap(field.substr(0, field.find('/')) + "/Greeting");
    }
    void BeginRegistering() {
        Tap("Welcome/Begin");
        Tap("Choice/Register");
    }
    void FillBothSteps() {
        BeginRegistering();
        Fill("Step1/Address", "nok@example.com");
        TakePopup();
        for (const char* field : {"Step1/Password", "Step1/Confirmation"}) Fill(field, secret);
        Tap("Step1/Next");
        Fill("Step2/FirstName", "Nok");
        Fill("Step2/LastName", "Suk");
    }
    /// The requests since the last call whose address has that part.
    std::vector<HttpRequest> Sent(const std::string& part) {
        std::vector<HttpRequest> sent = std::exchange(services.requests, {});
        std::erase_if(sent, [&](const HttpRequest& request) { return !engine::Contains(request.url, part); });
        return sent;
    }
};

TEST_F(EarlierSignIn, TheFirstButtonIsInSightInHalfOfADesktopToo) {
    engine::screen.Resize(960, 1010);
    EXPECT_TRUE(StepUntil([] {
        const engine::Element* begin = engine::hand::Find("Welcome/Begin");
        return begin && IsReached(*begin);
    }));
}

TEST_F(EarlierSignIn, AWrongFieldIsToldOnceAndAChangedPasswordMustBeRepeatedAgain) {
    services.AddUser("taken@example.com");
    BeginRegistering();
    Fill("Step1/Address", "nok");
    EXPECT_EQ(TakePopup(), "EMAIL: Email is incorrect format");
    Fill("Step1/Address", "nok@");
    EXPECT_FALSE(IsShown("ResultPopup"));
    Fill("Step1/Address", "taken@example.com");
    EXPECT_EQ(TakePopup(), "EMAIL: This email has been used");
    Fill("Step1/Address", "nok@example.com");
    EXPECT_EQ(TakePopup(), "EMAIL: You can use this email");

    Fill("Step1/Password", "1234567");
    EXPECT_EQ(TakePopup(), "PASSWORD: Password must be 8 to 16 characters in length");
    Fill("Step1/Password", "12345678");
    Fill("Step1/Confirmation", "12345678");
    Fill("Step1/Password", "another-one");
    EXPECT_EQ(TakePopup(), "CONFIRM PASSWORD: Please make sure your passwords match");
    Tap("Step1/Next");
    EXPECT_EQ(TakePopup(), "REGISTER: Please input your information.");

    Fill("Step1/Confirmation", "another-one");
    Tap("Step1/Next");
    Fill("Step2/FirstName", "Nok");
    Tap("Step2/Create");
    EXPECT_EQ(TakePopup(), "REGISTER: Please input your information");
    Fill("Step2/LastName", "<b>Suk");
    Tap("Step2/Create");
    EXPECT_THAT(TakePopup(), StartsWith("CONFIRM EMAIL"));

    SignIn("nok@example.com", "another-one");
    Tap("TopBar/Menu");
    EXPECT_THAT(Read("UserDrawer/Person/Words"), "Nok <b>Suk\nnok@example.com");
}

TEST_F(EarlierSignIn, ALateAnswerDoesNotFreeANewerAddress) {
    services.AddUser("taken@example.com");
    BeginRegistering();
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.body, "free@"); };
    Fill("Step1/Address", "free@example.com");
    Fill("Step1/Address", "taken@example.com");
    services.hold = {};
    EXPECT_EQ(TakePopup(), "EMAIL: This email has been used");
    Pass(1);
    EXPECT_FALSE(IsShown("ResultPopup") || ZimbrelLogin::instance->pass_email);
}

TEST_F(EarlierSignIn, APopupOverAFieldInUseTakesTheKeysAndGivesTheFieldBack) {
    const auto press = [&](const std::string& text, engine::Key key) {
        engine::input.TypeText(text);
        engine::input.PressKey(key);
        engine::input.ReleaseKey(key);
        Pass(0.3);
    };
    BeginRegistering();
    Type("Step1/Address", "nok@example.com");
    Tap("Step1/Password");  // the answer comes when this field is still empty
    EXPECT_EQ(TakePopup(), "EMAIL: You can use this email");
    EXPECT_FALSE(IsShown("ResultPopup"));
    press("12345", engine::Key::Enter);
    EXPECT_THAT(Read("ResultPopup"), HasSubstr("Password must be"));
    press("678", engine::Key::Tab);
    press("", engine::Key::Enter);
    EXPECT_FALSE(IsShown("ResultPopup"));
    press("12345", engine::Key::Tab);
    EXPECT_EQ(ZimbrelLogin::instance->password_register->Value(), "12345");
    EXPECT_EQ(ZimbrelLogin::instance->cfpassword_register->Value(), "12345");
}

TEST_F(EarlierSignIn, ATapOnAButtonAlwaysSaysWhyItDoesNotGoOn) {
    Tap("Welcome/Begin");
    Tap("Choice/ToEmail");
    Type("Email/Address", "nok@example.com");
    for (const char* password : {"short", "short2"}) {
        Type("Email/Password", password);
        Tap("Email/Enter");
        EXPECT_EQ(TakePopup(), "PASSWORD: Password must be 8 to 16 characters in length") << password;
        EXPECT_FALSE(IsShown("ResultPopup"));
    }
    Type("Email/Address", "nok");
    for (int tap = 0; tap < 2; ++tap) {
        Tap("Email/Forgot");
        EXPECT_THAT(TakePopup(), HasSubstr("Email is incorrect format")) << tap;
    }
    Tap("Email/Back"), Tap("Choice/Register");
    Fill("Step1/Address", "nok"), TakePopup();
    for (const char* field : {"Step1/Password", "Step1/Confirmation"}) Fill(field, secret);
    for (int tap = 0; tap < 2; ++tap) {
        Tap("Step1/Next");
        EXPECT_THAT(TakePopup(), HasSubstr("Email is incorrect format")) << tap;
        EXPECT_FALSE(IsShown("ResultPopup"));
    }
}

TEST_F(EarlierSignIn, ARefusalAndALostConnectionAreToldApart) {
    SignIn("nobody@example.com");
    EXPECT_EQ(TakePopup(), "LOGIN: Invalid email or password");
    Type("Email/Address", "nobody@"), Tap("Email/Enter");
    EXPECT_THAT(TakePopup(), HasSubstr("incorrect format"));
    EXPECT_THAT(Sent("/login-email"), SizeIs(1)) << "the address that was typed before must not serve";
    Type("Email/Address", "nobody@example.com");
    services.intercept = [](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (engine::Contains(request.url, "/api/")) return engine::TransferEnd{.failure = "cut"};
        return {};
    };
    for (const char* button : {"Email/Enter", "Email/Forgot"}) {
        Tap(button);
        EXPECT_THAT(TakePopup(), HasSubstr("Our server did not answer")) << button;
    }
    Tap("Email/Back");
    Tap("Choice/Register");
    Fill("Step1/Address", "nok@example.com");
    EXPECT_THAT(TakePopup(), HasSubstr("Our server did not answer"));
}

TEST_F(EarlierSignIn, TheButtonsGoByWhatTheFieldsHold) {
    SignInNew();
    Tap("TopBar/Menu"), Tap("SignOut"), Tap("Welcome/Begin"), Tap("Choice/ToEmail");
    EXPECT_EQ(ZimbrelLogin::instance->email->Value(), "") << "whose address it is, is nobody else's business";
    Type("Email/Address", "nok@example.com");
    Tap("Email/Forgot");
    EXPECT_THAT(TakePopup(), HasSubstr("we have sent reset password link"));
    Tap("Email/Forgot");
    EXPECT_THAT(TakePopup(), HasSubstr("it still works")) << "no other mail was sent";
    Tap("Email/Back"), Tap("Choice/Register");

    const auto usual = std::exchange(services.intercept, [](const HttpRequest& request) {
        return engine::Contains(request.url, "/check-email") ? std::optional(test::MemoryServices::Reply(503))
                                                             : std::nullopt;
    });
    Fill("Step1/Address", "ann@example.com");
    EXPECT_THAT(TakePopup(), HasSubstr("Our service is busy"));
    services.intercept = usual;
    Fill("Step1/Password", "12345678");
    Fill("Step1/Confirmation", "12345678");
    Tap("Step1/Next");
    EXPECT_EQ(TakePopup(), "EMAIL: You can use this email");

    ZimbrelLogin::instance->currentUser = {};  // somebody else has signed in and out meanwhile
    Fill("Step2/FirstName", "Ann");
    Fill("Step2/LastName", "Lee");
    Tap("Step2/Create");
    EXPECT_THAT(TakePopup(), StartsWith("CONFIRM EMAIL"));
}

TEST_F(EarlierSignIn, WhatOneUserHasTypedServesNobodyElse) {
    const struct {
        std::string email, telephone;
        bool isLeftHalfFilled = false;
    } customers[]{{"nok@example.com", "0812345678", true},
                  {"lek@example.com", ""},
                  {"mai@example.com", "0898765432"},
                  {"tan@example.com", ""}};
    for (const auto& customer : customers) {
        BeginRegistering();
        Fill("Step1/Address", customer.email), TakePopup();
        Fill("Step1/Password", secret), Fill("Step1/Confirmation", secret), Tap("Step1/Next");
        Fill("Step2/FirstName", "Nok"), Fill("Step2/LastName", "Suk");
        if (!customer.telephone.empty()) Fill("Step2/Telephone", customer.telephone);
        if (customer.isLeftHalfFilled) Tap("Step2/Back"), Tap("Step1/Back"), Tap("Choice/Back");
        else Tap("Step2/Create"), TakePopup();
    }
    test::TestProvider provider(services);
    provider.user = R"({"sub":"g1","email":"dao@example.com","given_name":"Dao","family_name":"Suk"})";
    Tap("Welcome/Begin"), Tap("Choice/ToEmail"), Tap("Email/Forgot");
    EXPECT_EQ(TakePopup(), "FORGET PASSWORD: Please input your email") << "and who has registered gets no mail";
    Tap("Email/Back"), Tap("Choice/Google");
    provider.ComeBack();
    Pass(1);
    const auto stored = [&](const char* email) { return services.Backend().accounts.WithEmail(email).value(); };
    EXPECT_EQ(stored("lek@example.com").mobile, "");
    EXPECT_EQ(stored("tan@example.com").mobile, "");
    EXPECT_EQ(stored("dao@example.com").firstnameEN, "");
}

TEST_F(EarlierSignIn, AFormThatWasGivenUpServesNobodyElse) {
    services.AddUser("nok@example.com", secret);
    Tap("Welcome/Begin"), Tap("Choice/ToEmail");
    Fill("Email/Address", "nok@example.com"), Fill("Email/Password", secret);
    Tap("Email/Back"), Tap("Choice/ToEmail"), Tap("Email/Enter");
    EXPECT_EQ(TakePopup(), "LOGIN: This is a required field");
    for (const bool isRegistering : {false, true}) {
        if (isRegistering) {
            Tap("Email/Back"), Tap("Choice/Register");
            Fill("Step1/Address", "nok@example.com"), TakePopup();
            Tap("Step1/Back"), Tap("Choice/ToEmail");
        }
        Tap("Email/Forgot");
        EXPECT_EQ(TakePopup(), "FORGET PASSWORD: Please input your email") << "and the other one gets no mail";
    }
}

TEST_F(EarlierSignIn, WhoRegistersAfterAnotherHearsOnlyOfHerOwnAddress) {
    services.AddUser("taken@example.com");
    for (const char* customer : {"nok", "lek"}) {
        BeginRegistering();
        Fill("Step1/Address", customer);
        EXPECT_THAT(TakePopup(), HasSubstr("incorrect format")) << customer;
        services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "/check-email"); };
        Fill("Step1/Address", "taken@example.com");
        Tap("Step1/Back"), Tap("Choice/Register");
        services.hold = {};
        Pass(1);
        EXPECT_FALSE(IsShown("ResultPopup"));
        Tap("Step1/Back"), Tap("Choice/Back");
    }
}

TEST_F(EarlierSignIn, OnlyAGoodStoredTokenLeadsHome) {
    const std::string good = services.AddUser("nok@example.com").token;
    Tap("Welcome/Begin");
    for (const auto& [token, page] :
         {std::pair<std::string, const char*>{"", "Welcome"}, {"stale", "Welcome"}, {good, "Home"}}) {
        AccountApi::StoreToken({token, "Bearer"});
        ScreenController::instance->CallEvent("GoLoginEmail");
        ScreenController::instance->CallEvent("Go Login");
        Pass(1);
        EXPECT_TRUE(IsShown(page) && !IsShown("ProcessPanel/Dark") && !IsShown("ResultPopup")) << token;
    }
}

TEST_F(EarlierSignIn, WhoseSignUpWasCarriedOutUnheardIsSignedInByTheNextTap) {
    FillBothSteps();
    services.intercept = [&, isLost = false](const HttpRequest& request) mutable -> std::optional<engine::TransferEnd> {
        if (!engine::Contains(request.url, "/signup-email") || std::exchange(isLost, true)) return {};
        services.AddUser("nok@example.com", secret);
        return engine::TransferEnd{.failure = "Timeout was reached"};
    };
    Tap("Step2/Create");
    EXPECT_THAT(TakePopup(), HasSubstr("Our server did not answer"));
    Tap("Step2/Create");
    Pass(1);
    EXPECT_TRUE(IsShown("Home") && !IsShown("ResultPopup"));
}

TEST_F(EarlierSignIn, WhoseAddressHasAnAccountMeanwhileHearsItAtTheFirstStep) {
    FillBothSteps();
    services.AddUser("nok@example.com", "another-one");
    Tap("Step2/Create");
    EXPECT_THAT(TakePopup(), HasSubstr("could not be created"));
    Tap("Step2/Back"), Tap("Step1/Next");
    EXPECT_THAT(TakePopup(), HasSubstr("has been used"));
}

TEST_F(EarlierSignIn, AProviderThatKeepsRefusingGetsOneSignUp) {
    test::TestProvider provider(services);
    provider.user = R"({"sub":"g1","email":"dao@example.com","given_name":"Dao","family_name":"Suk"})";
    const auto usual = services.intercept;
    services.intercept = [&](const HttpRequest& request) {
        return request.url.ends_with("/login-gmail") ? services.Reply(401) : usual(request);
    };
    Tap("Welcome/Begin");
    Tap("Choice/Google");
    provider.ComeBack();
    EXPECT_THAT(TakePopup(), StartsWith("LOGIN"));
    EXPECT_EQ(Sent("/signup-gmail").size(), 1u);

    services.intercept = usual;
    Tap("Choice/Google");
    provider.ComeBack();
    Tap("TopBar/Menu");
    EXPECT_EQ(Read("UserDrawer/Person/Address"), "dao@example.com");
}

TEST_F(EarlierSignIn, AWebApiWhoseStatusAloneRefusesIsUnderstood) {
    test::TestProvider provider(services);
    const int nok = services.AddUser("nok@example.com", secret).id;
    int newcomers = 0;
    for (const auto& [type, body] : {std::pair{"", ""}, {"text/plain", "Unauthorized"}, {"text/html", "{}"}}) {
        SCOPED_TRACE(type);
        services.reword = [&](const HttpRequest& request, engine::HttpReply& reply) {
            if (reply.status >= 400 && engine::Contains(request.url, "/api/"))
                reply = {reply.status, engine::ToBytes(body), {{"Content-Type", type}}};
        };
        BeginRegistering();
        Fill("Step1/Address", "nok@example.com");
        EXPECT_EQ(TakePopup(), "EMAIL: This email has been used");
        Tap("Step1/Back"), Tap("Choice/ToEmail");
        Type("Email/Address", "unknown@example.com");
        Tap("Email/Forgot");
        EXPECT_THAT(TakePopup(), HasSubstr("could not be found in our systems"));
        Tap("Email/Back"), Tap("Choice/Back");

        SignIn("nok@example.com");
        Tap("TopBar/Menu");
        services.Backend().accounts.SetPassword(nok, secret, "");  // on another device
        engine::userRefused();
        Type("SessionEnded/Password", "a-wrong-one"), Tap("SessionEnded/Enter");
        EXPECT_EQ(TakePopup(), "LOGIN: Invalid email or password");
        Type("SessionEnded/Password", secret), Tap("SessionEnded/Enter");
        Tap("SignOut");

        const std::string email = fmt::format("new{}@example.com", ++newcomers);
        provider.user = fmt::format(R"({{"sub":"g{}","email":"{}"}})", newcomers, email);
        Tap("Welcome/Begin"), Tap("Choice/Google");
        provider.ComeBack();
        Tap("TopBar/Menu");
        EXPECT_EQ(Read("UserDrawer/Person/Address"), email);
        Tap("SignOut");
    }
    TakeErrors();
}

TEST_F(EarlierSignIn, ASessionThatAProviderBeganIsResumedWithIt) {
    test::TestProvider provider(services);
    provider.user = R"({"sub":"g1","email":"dao@example.com","given_name":"Dao","family_name":"Suk"})";
    Tap("Welcome/Begin");
    Tap("Choice/Google");
    provider.ComeBack();
    Enter("Home/Latest");
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "", "");  // ends its tokens
    Tap("TopBar/Heart");
    TakePopup();
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
    EXPECT_FALSE(IsShown("SessionEnded/Password"));
    Tap("SessionEnded/WithGoogle");
    provider.ComeBack();
    EXPECT_TRUE(StepUntil([] { return !IsShown("SessionEnded/WithGoogle"); }));
    Tap("TopBar/Heart");
    EXPECT_TRUE(IsShown("Heart/Full"));
}

TEST_F(EarlierSignIn, WhoSignsInWhereAnotherWasAskedToFindsNothingOfHers) {
    test::TestProvider provider(services);
    provider.user = R"({"sub":"g1","email":"nok@example.com"})";
    Tap("Welcome/Begin"), Tap("Choice/Google");
    provider.ComeBack();
    Enter("Home/Latest");
    for (const char* step : {"TopBar/Heart", "Room/Add", "Categories/\"ARMCHAIR\"", "Catalogue/Leave", "TopBar/Menu",
                             "ToOverview", "HomeMenu/ToFavorites"})
        Tap(step);
    EXPECT_TRUE(IsShown("Favorites/RoomCard"));
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "", "");  // ends her tokens
    Finish(ZimbrelLogin::instance->CheckToken());

    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "/user_log"); };
    provider.user = R"({"sub":"g2","email":"lek@example.com"})";
    Tap("SessionEnded/WithGoogle");
    provider.ComeBack();
    Tap("Home/ToFavorites");
    EXPECT_TRUE(IsShown("Favorites/Nothing"));
    Tap("TopBar/Menu"), engine::hand::Tap("UserDrawer/ToOverview"), Pass(1);
    EXPECT_FALSE(IsShown("Favorites/RoomCard"));
    services.hold = {};
    Pass(1);
    Enter("HomeMenu/ToDemo");
    Tap("Room/Add");
    EXPECT_TRUE(IsShown("Catalogue/SF001")) << "the armchairs were the other one's choice";
    TakeErrors();
}

TEST_F(EarlierSignIn, WhoResumesASessionStaysOnHerPage) {
    SignInNew();
    OpenPlan();
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "another-one", "");
    Finish(ZimbrelLogin::instance->CheckToken());
    Type("SessionEnded/Password", "another-one");
    Tap("SessionEnded/Enter");
    Enter("PlanL/livingroom");
    TakeErrors();
}

TEST_F(EarlierSignIn, AnAccountThatWasDeletedElsewhereIsToldAtTheStartAndInARoomAndLeavesNothing) {
    const auto nok = SignInNew();
    const engine::Path pictures = engine::device::DataFolder() / fmt::format("Task/user/{}", nok.id);
    services.intercept = [&](const HttpRequest& request) {
        const std::string answer = fmt::format(R"({{"deleted_user_id":{}}})", nok.id);
        return request.url.ends_with("/userInfo") ? std::optional(services.Reply(410, answer)) : std::nullopt;
    };
    OpenPlan();
    Enter("PlanL/livingroom");
    for (const bool isStart : {false, true}) {
        engine::files::Write(pictures / "a.jpg", "hers");
        if (isStart) AccountApi::StoreToken({nok.token, "Bearer"});
        if (isStart) ScreenController::instance->CallEvent("Go Login");
        else Start(ZimbrelLogin::instance->CheckToken());
        EXPECT_THAT(TakePopup(), StartsWith("Your account was deleted"));
        EXPECT_TRUE(IsShown("Welcome") && !IsShown("SessionEnded/Password") && !IsShown("ResultPopup"));
        EXPECT_FALSE(AccountApi::StoredToken() || engine::files::FolderExists(pictures));
    }
    TakeErrors();
}

TEST_F(EarlierSignIn, LoggingOutInARoomLeavesNothingToTheNextUser) {
    SignInNew();
    OpenPlan();
    Enter("livingroom");
    Tap("TopBar/Heart");
    Sent("");
    Tap("TopBar/Menu");
    Tap("SignOut");
    Tap("Welcome/Begin");
    EXPECT_THAT(Sent("/events"), Each(Field(&HttpRequest::body, Not(HasSubstr("GoLoginSignup")))));
    EXPECT_FALSE(AccountApi::StoredToken() || ScreenController::instance->IsInRoom() || IsShown("TopBar"));
    EXPECT_EQ(UserManagement::instance->access_token, "");
    EXPECT_TRUE(DataManagement::instance->jsonUserValue.dicJsonCard_favorite.IsEmpty());
    EXPECT_TRUE(engine::screen.IsRotationAllowed(engine::Orientation::Portrait));

    Tap("Choice/ToEmail");
    Tap("Email/Enter");
    EXPECT_EQ(TakePopup(), "LOGIN: This is a required field");
    Tap("Email/Back");
    Tap("Choice/Back");
    SignInNew("dao@example.com");
    EXPECT_THAT(Read("Home/Latest"), HasSubstr("WAITING YOU TO VISIT"));
    EXPECT_FALSE(IsShown("RoomBar"));
    Tap("Home/ToFavorites");
    EXPECT_TRUE(IsShown("Favorites/Nothing"));
    Tap("Nothing/Way");
    Tap("b-2");
    EXPECT_FALSE(IsShown("p1")) << "the list that was open before is closed";
    Tap("ProjectList/Head/Back"), Tap("b-1"), Tap("p1");
    EXPECT_FALSE(IsShown("h1/Sides")) << "the house that the one before has chosen";
}

TEST_F(EarlierSignIn, TheHarnessLetsAGuestInWhoPostsAndWritesNothing) {
    TestManagement::instance->isTest = true;
    TestManagement::instance->option_test = TestManagement::OPTION_TEST::All_SkipLogin;
    Tap("TopBar/Menu");
    EXPECT_THAT(Sent("/events"), IsEmpty());
    EXPECT_TRUE(IsShown("Home/Latest") && UserManagement::instance->isGuestUser);
    EXPECT_EQ(services.Read("Production/user"), "null");
}

}  // namespace
