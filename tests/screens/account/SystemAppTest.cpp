#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "tests/screens/account/AccountTest.h"

namespace {

class SystemAppTest : public test::AccountTest {
protected:
    void Switch(std::string_view json) {
        services.Write("Production/system/controller/app", json);
        Settle();
    }
    std::string Notice() const { return IsCovered() ? hub->screenOverlay_text->GetText() : "not covered"; }
};

TEST_F(SystemAppTest, ClosedStaysClosedWhateverElseEnds) {
    Switch(R"({"status":"Close","message":"Back at six"})");
    EXPECT_EQ(Notice(), "Back at six");
    hub->ScreenOverlayActive(true);
    hub->ScreenOverlayActive(false);
    EXPECT_EQ(Notice(), "Back at six");

    hub->ScreenOverlayActive(true);
    Switch(R"({"status":"Open","message":"Back at six"})");
    EXPECT_EQ(Notice(), "") << "still busy";
    hub->ScreenOverlayActive(false);
    EXPECT_EQ(Notice(), "not covered");
    EXPECT_EQ(SystemApp::instance->jsonSystemApp.status, "Open");
}

TEST_F(SystemAppTest, ClosedWithoutAMessageSaysSoItself) {
    Switch(R"({"status":"Close","message":""})");
    EXPECT_THAT(Notice(), testing::HasSubstr("closed for a short while"));
}

TEST_F(SystemAppTest, ClosedTakesNoKeysEither) {
    Tap("SignInTab");
    engine::hand::Type("SignInForm/Password/Field", secret);
    Switch(R"({"status":"Close"})");
    EXPECT_FALSE(engine::InputField::Focused());
}

TEST_F(SystemAppTest, SwitchMadeWhileAwayArrivesAfterwards) {
    Switch(R"({"status":"Open"})");
    services.isDown = true;
    Switch(R"({"status":"Close","message":"Back at six"})");
    services.isDown = false;
    Pass(5);
    EXPECT_EQ(Notice(), "Back at six");
}

TEST_F(SystemAppTest, EmptyStatusChangesNothingAtFirstButALaterChangeDoes) {
    Switch(R"({"status":"","isPostEvent":true,"loginGoogle":true})");
    EXPECT_FALSE(settings->appInfo->isPostEvent);
    EXPECT_FALSE(engine::hand::Find("Google"));

    Switch(R"({"status":"","isPostEvent":true,"loginGoogle":true,"loginApple":true})");
    EXPECT_TRUE(settings->appInfo->isPostEvent);
    EXPECT_TRUE(engine::hand::Find("Google"));
    EXPECT_FALSE(engine::hand::Find("Facebook"));
    EXPECT_FALSE(engine::hand::Find("Apple")) << "this device has no such sign-in";
}

TEST_F(SystemAppTest, ASwitchThatIsWrittenAsATextKeepsNobodyOut) {
    Switch(R"({"status":"Open","loginGoogle":"true","loginFacebook":true})");
    EXPECT_EQ(SystemApp::instance->jsonSystemApp.status, "Open") << "the start waits for it";
    EXPECT_TRUE(engine::hand::Find("Facebook"));
    EXPECT_THAT(TakeErrors(), testing::Contains(testing::HasSubstr("loginGoogle cannot be read")));
}

TEST_F(SystemAppTest, RecommendedCardsAreThoseOfTheFirstRead) {
    for (const char* cards : {R"({"total":2})", R"({"total":3})"}) {
        services.Write("Production/system/recommend", cards);
        Settle();
        EXPECT_EQ(SystemApp::instance->jsonAllRecommend.total, 2);
    }
}

}  // namespace
