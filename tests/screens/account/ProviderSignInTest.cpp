#include "delivery/AwsManagement.h"
#include "engine/desktop/BrowserSignIn.h"
#include "engine/device/Preferences.h"
#include "engine/ui/Hand.h"
#include "screens/account/LoginController.h"
#include "services/Backend.h"
#include "tests/screens/account/AccountTest.h"
#include "tests/support/Socket.h"
#include "tests/support/TestProvider.h"
#include "tests/ui/WidgetTest.h"

namespace {

using namespace testing;
using engine::AppleSignInProvider, engine::ProviderAccount;
namespace hand = engine::hand;

class ProviderSignInTest : public test::AccountTest {
protected:
    ProviderSignInTest() {
        engine::scenes::Load(
            *content::SceneReader(test::ProjectFolder() / "content")
                 .ReadScene("scenes/Wait.yaml", "Wait: { is: canvas, holds: [views/InBrowser.yaml] }"));
        ShowButtons();
    }
    void ShowButtons() {
        login->loginController->ShowProviders(true, true, true);
        Settle();
    }
    void SignInWith(const std::string& name, const std::string& answer = "state=STATE&code=CODE") {
        Tap("Providers/" + name);
        provider.ComeBack(answer);
        Pass(2);
    }
    /// The provider paths of the web API that were asked for since the last call.
    std::vector<std::string> Calls() {
        std::vector<std::string> paths;
        for (const engine::HttpRequest& request : std::exchange(services.requests, {}))
            if (engine::Contains(request.url, "/login-") || engine::Contains(request.url, "/signup-"))
                paths.push_back(request.url.substr(request.url.rfind('/')));
        return paths;
    }
    void ExpectUsable(const std::string& sentence) {
        EXPECT_FALSE(IsCovered());
        EXPECT_TRUE(user->isGuestUser);
        EXPECT_NO_THROW(hand::Reach("Providers/Google"));
        EXPECT_THAT(hand::Find("Trouble") ? hand::Read("Trouble") : "nothing", HasSubstr(sentence));
    }

    test::TestProvider provider{services};
};

TEST_F(ProviderSignInTest, ANewAccountSignsUpOnceAndNoSecretIsLogged) {
    provider.user = R"({"sub":"g1","email":"dao@example.com","given_name":"ดาว","family_name":"สุข"})";
    SignInWith("Google");
    EXPECT_THAT(Calls(), ElementsAre("/login-gmail", "/signup-gmail", "/login-gmail"));
    EXPECT_THAT(events, Contains("Signin-First"));
    EXPECT_EQ(login->currentUser.firstnameTH, "ดาว");
    EXPECT_FALSE(IsCovered());
    EXPECT_THROW(test::Socket{provider.asked["redirect_uri"]}, std::exception) << "the port is closed";
    EXPECT_THAT(Lines(), Each(Not(AnyOf(HasSubstr("token-"), HasSubstr("code/")))));

    login->LogOut();
    ShowButtons();
    Tap("Providers/Google");
    engine::loop.Step(10 * 60);  // she looks for her password
    provider.ComeBack();
    Pass(2);
    EXPECT_EQ(provider.asked["prompt"], "select_account") << "the browser would sign in the last one, unasked";
    EXPECT_THAT(Calls(), ElementsAre("/login-gmail"));
    EXPECT_EQ(login->currentUser.email, "dao@example.com");
}

TEST_F(ProviderSignInTest, WhateverGoesWrongAtTheProviderLeavesASentence) {
    for (const auto& [answer, sentence] : {std::pair{"state=STATE&error=access_denied", "did not sign you in"},
                                           {"state=forged&code=CODE", "could not be trusted"},
                                           {"state=STATE&code=guessed", "did not sign you in"},
                                           {"code=CODE", "could not be trusted"}}) {
        SCOPED_TRACE(answer);
        SignInWith("Google", answer);
        ExpectUsable(sentence);
    }
    Tap("Providers/Facebook");
    engine::loop.Step(engine::BrowserSignIn::longestWait + 1);
    Settle();
    ExpectUsable("No answer came");

    Tap("Providers/Google");
    test::Socket idle(provider.asked["redirect_uri"]), icon(provider.asked["redirect_uri"]);
    icon.Send("GET /favicon.ico HTTP/1.1\r\n\r\n");
    Tap("InBrowser/Cancel");
    ExpectUsable("nothing");
    EXPECT_THAT(Calls(), IsEmpty());
}

TEST_F(ProviderSignInTest, ARefusingWebApiEndsTheAttempt) {
    provider.user = R"({"sub":"g1","email":"nok@example.com","given_name":"Nok"})";
    SignInWith("Google");
    EXPECT_THAT(Calls(), ElementsAre("/login-gmail", "/signup-gmail"));
    ExpectUsable("sign in with its password");

    services.intercept = [usual = services.intercept](const engine::HttpRequest& request) {
        if (!engine::Contains(request.url, "-gmail")) return usual(request);
        return std::optional(test::MemoryServices::Reply(engine::Contains(request.url, "signup") ? 200 : 401));
    };
    SignInWith("Google");
    EXPECT_THAT(Calls(), ElementsAre("/login-gmail", "/signup-gmail", "/login-gmail"));
    ExpectUsable("did not work");

    SignUp("lek@example.com", "password2", "password2");
    EXPECT_EQ(services.Backend().accounts.WithEmail("lek@example.com")->firstnameTH, "");
    Tap("ToSignIn"), Tap("Enter");
    login->LogOut();
    Settle();
    ExpectUsable("nothing");
}

TEST_F(ProviderSignInTest, AWebApiWhoseStatusAloneRefusesIsUnderstood) {
    int newcomers = 0;
    for (const auto& [type, body] : {std::pair{"", ""}, {"text/plain", "Unauthorized"}, {"text/html", "{}"}}) {
        services.reword = [&](const engine::HttpRequest& request, engine::HttpReply& reply) {
            if (!engine::Contains(request.url, "/api/")) return;
            if (request.url.ends_with("/editInfo")) reply.status = 422;
            if (reply.status >= 400) reply = {reply.status, engine::ToBytes(body), {{"Content-Type", type}}};
            else
                reply.body = engine::ToBytes(engine::Replace(reply.Text(), R"("message")", R"("errors":[],"message")"));
        };
        const std::size_t before = ResultPopups().size();
        SignIn(address, "password2");
        SignUp(address, secret, secret);
        Tap("Forgot");
        hand::Type("ResetForm/Email/Field", "unknown@example.com");
        Tap("Send");
        Tap("ResetForm/Back");
        SignIn();
        Finish(login->ChangePassword({"password2", "password3"}));
        Finish(login->EditUser([](UserJson&) {}));
        EXPECT_FALSE(user->isGuestUser);
        services.Backend().accounts.SetPassword(nok.id, secret, "");  // on another device
        engine::userRefused();
        Settle();
        const std::vector<std::string> popups = ResultPopups();
        EXPECT_THAT(std::vector(popups.begin() + std::ptrdiff_t(before), popups.end()),
                    ElementsAre("LOGIN -> Invalid email or password", HasSubstr("has an account already"),
                                HasSubstr("could not be found in our systems"), "CHANGE PASSWORD -> Not Succesfully",
                                "SAVE PROFILE -> Not Succesfully", HasSubstr("sign in again")))
            << type;

        const std::string email = fmt::format("new{}@example.com", ++newcomers);
        provider.user = fmt::format(R"({{"sub":"g{}","email":"{}"}})", newcomers, email);
        ShowButtons();
        SignInWith("Google");
        EXPECT_EQ(login->currentUser.email, email);
        EXPECT_FALSE(user->isGuestUser) << type;
        login->LogOut();
    }
}

TEST_F(ProviderSignInTest, AWebApiThatDoesNotAnswerIsNotAskedForANewAccount) {
    provider.user = R"({"sub":"g1","email":"dao@example.com"})";
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "-gmail"); };
    SignInWith("Google");
    Pass(31);
    services.hold = {};
    EXPECT_THAT(Calls(), ElementsAre("/login-gmail"));
    ExpectUsable("nothing");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("LOGIN -> Our server did not answer")));

    bool isBusy = false;  // or it fails like that only where it knows no such account
    services.reword = [&](const engine::HttpRequest& request, engine::HttpReply& reply) {
        if (engine::Contains(request.url, "/login-gmail") && (isBusy || reply.status >= 400)) reply = {500, {}, {}};
    };
    SignInWith("Google");
    EXPECT_FALSE(user->isGuestUser);
    login->LogOut();
    ShowButtons();
    isBusy = true;
    SignInWith("Google");
    EXPECT_THAT(ResultPopups().back(), HasSubstr("Our service is busy"));
}

TEST_F(ProviderSignInTest, AFacebookAccountWithoutAnAddressKeepsAMadeUpOne) {
    provider.user = R"({"id":"7001","first_name":"Dao"})";
    login->currentUser = {.email = "typed@example.com", .password = "typed-secret"};
    SignInWith("Facebook");
    const std::string madeUp = login->currentUser.email, stored = services.Read("User");
    ASSERT_THAT(madeUp, EndsWith("@ran-email.zimbrel.example"));
    EXPECT_EQ(services.ReadAs<UserJson>("User/Facebook/7001").email, madeUp);
    EXPECT_EQ(services.ReadAs<UserJson>("User/Ran-email/" + engine::Split(madeUp, "@")[0]).facebook, "7001");
    EXPECT_THAT(stored, Not(HasSubstr("typed"))) << "by somebody else";
    EXPECT_THAT(services.requests, Each(Field(&engine::HttpRequest::body, Not(HasSubstr("typed")))));

    login->LogOut();
    ShowButtons();
    SignInWith("Facebook");
    EXPECT_TRUE(login->haveEmail_Facebook);
    EXPECT_EQ(login->currentUser.email, madeUp);
    EXPECT_EQ(services.Read("User"), stored);

    Spawn<Zimbrel_Zaduv::AwsManagement>();
    Finish(login->DeleteUser(login->currentUser));
    EXPECT_EQ(services.Read("User"), "null");
}

TEST_F(ProviderSignInTest, ADatabaseThatTakesNoWriteLiftsTheOverlay) {
    provider.user = R"({"id":"7001"})";
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "Ran-email"); };
    SignInWith("Facebook");
    EXPECT_TRUE(IsCovered());
    Pass(31);
    services.hold = {};
    ExpectUsable("nothing");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("LOGIN -> Our server did not answer")));
}

struct ScriptedApple : AppleSignInProvider {
    bool IsAvailable() const override { return true; }
    void SignOut() override {}
    Task<ProviderAccount> SignIn() override {
        steps += "dialog ";
        co_return ProviderAccount{"fresh", "dao@example.com"};
    }
    Task<Credential> QuickSignIn() override {
        steps += "quick ";
        if (!remembered) throw Error(Error::Failed, "nothing is remembered");
        co_return *remembered;
    }
    Task<CredentialState> StateOf(std::string) override { co_return state; }

    std::string steps;
    std::optional<Credential> remembered;
    CredentialState state = CredentialState::Authorized;
};

TEST_F(ProviderSignInTest, AppleAsksTheUserOnlyWhereTheDeviceKnowsNobody) {
    using enum AppleSignInProvider::CredentialState;
    const Finally end{[] { engine::SignInProvider::Use(engine::Provider::Apple, nullptr); }};
    struct Case {
        std::string storedBefore;
        AppleSignInProvider::CredentialState state;
        std::optional<AppleSignInProvider::Credential> remembered;
        bool isRevoked;
        std::string steps, storedAfter;
        std::size_t calls;  ///< no sign-up without an address
    };
    for (const Case& each : std::vector<Case>{{"", Authorized, {}, false, "quick dialog ", "fresh", 2},
                                              {"", Authorized, {{{"known"}}}, false, "quick ", "known", 1},
                                              {"", Authorized, {{{"name"}, false}}, false, "quick ", "", 1},
                                              {"old", Authorized, {}, false, "", "old", 1},
                                              {"old", Transferred, {}, false, "", "old", 0},
                                              {"old", NotFound, {}, false, "dialog ", "fresh", 2},
                                              {"old", Authorized, {}, true, "dialog ", "fresh", 2}}) {
        auto made = std::make_unique<ScriptedApple>();
        ScriptedApple& apple = *made;
        engine::SignInProvider::Use(engine::Provider::Apple, std::move(made));
        login->OnStart();
        apple.state = each.state;
        apple.remembered = each.remembered;
        engine::preferences::Delete("AppleUserId");
        if (!each.storedBefore.empty()) engine::preferences::SetString("AppleUserId", each.storedBefore);
        if (each.isRevoked) apple.revoked("by the user");
        Tap("Providers/Apple");
        EXPECT_EQ(apple.steps, each.steps);
        EXPECT_EQ(engine::preferences::GetString("AppleUserId"), each.storedAfter);
        EXPECT_THAT(Calls(), SizeIs(each.calls));
        EXPECT_FALSE(IsCovered());
    }
}

}  // namespace
