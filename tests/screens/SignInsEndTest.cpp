// What a user has left open, begun or chosen ends with the sign-in, in the whole application.
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "designs/SaveAsController.h"
#include "engine/device/Preferences.h"
#include "engine/net/Http.h"
#include "engine/pictures/Picture.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pager.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "screens/account/AccountApi.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/selection/ProjectDetailController.h"
#include "services/Backend.h"
#include "tests/support/AppTest.h"
#include "tests/support/HungDisk.h"
#include "ui/lessons/Tutorial3DPages.h"
#include "ui/services/ShareSheet.h"
#include "ui/services/ZoomManagement.h"
#include "ui/widgets/DynamicSnapController.h"

namespace {

using namespace engine;
using testing::HasSubstr, testing::StartsWith;
using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::SettingApp, Zimbrel_Zaduv::UserManagement,
    Zimbrel_Zaduv::ZimbrelLogin;

class SignInsEnd : public test::AppTest {
public:
    void OpenPlan() {
        Tap("Recommended/Cell");
        Tap("HouseStyle/Start");
        ASSERT_TRUE(StepUntil([] { return IsShown("HousePlan/Enter"); }));
    }
    void EnterRoom() {
        OpenPlan();
        Tap("HousePlan/Enter");
        ASSERT_TRUE(StepUntil([] { return IsShown("ViewLesson") && !IsShown("HouseLoading"); }, 60));
    }
    /// Who is led to the sign-in can use it, and stays there.
    void ExpectSignIn(const std::string& after) {
        Pass(8);
        EXPECT_NO_THROW(hand::Reach("SignInForm/Email/Field")) << after;
        EXPECT_TRUE(IsShown("SignInForm") && UserManagement::instance->isGuestUser) << after;
    }
    static int LessonStep() { return FindTutorialPage("mode3d")->dynamicSnapController->View().TargetPage(); }
};

TEST_F(SignInsEnd, WhoSignsOutWithAnEditThatTheServerLacksIsAskedFirst) {
    const auto user = SignInNew();
    const std::string design =
        fmt::format("Production/user/{}/data/default/b-1/p1/h1/livingroom/L/recontinue", user.id);
    EnterRoom();
    const auto products = world.FindAll<FurnitureGameObject>();
    services.isDown = true;
    TouchController::instance->current = products.front();
    ToolController::instance->ClickDeleteButton();
    Tap("ViewLesson/Exit");
    UserManagement::instance->backHome = true;
    Tap("Room/Back");
    Tap("SaveReminder/Leave");
    Tap("Head/Menu");
    const auto signOut = [this] {
        Tap("SideMenu/SignOut");
        ASSERT_TRUE(StepUntil([] { return IsShown("SigningOut/Stay"); }, 10));
        while (IsShown("ResultPopup/OK")) TakePopup();
        EXPECT_THAT(Read("SigningOut"), HasSubstr("only on this device"));
    };
    signOut();
    Tap("SigningOut/Stay");
    EXPECT_FALSE(UserManagement::instance->isGuestUser);
    signOut();
    Tap("SigningOut/Stay");
    Zimbrel_Zaduv::FirebaseCollectionManagement::instance->ToggleBookMark({.data_key = "product-sf001"});
    Tap("SideMenu/SignOut");
    TakePopup();
    EXPECT_THAT(Read("SigningOut"), HasSubstr("may be lost")) << "the device keeps the room, and not the bookmark";
    Tap("SigningOut/SignOut");
    EXPECT_TRUE(UserManagement::instance->isGuestUser);

    services.isDown = false;
    SignIn("nok@example.com");
    Pass(10);
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(design).products.size(), products.size() - 1);
    Tap("Head/Menu"), Tap("SideMenu/SignOut");
    EXPECT_TRUE(UserManagement::instance->isGuestUser) << "there is nothing to ask about";
    TakeErrors();
}

TEST_F(SignInsEnd, WhoSignsOutRightAfterABookmarkWithoutALineIsAskedToo) {
    SignInNew();
    Tap("MenuBar/Catalogue"), Pass(2);
    services.isDown = true;
    Tap("CatalogueTab/Products/Bookmark");
    Tap("MenuBar/Feed"), Tap("Head/Menu"), Tap("SideMenu/SignOut");
    EXPECT_THAT(TakePopup(), HasSubstr("Not saved yet"));
    EXPECT_THAT(Read("SigningOut"), HasSubstr("may be lost"));
    EXPECT_FALSE(UserManagement::instance->isGuestUser);
    TakeErrors();
}

TEST_F(SignInsEnd, OnlyWhoSignsOutIsToldThatASaveMayBeMissing) {
    SignInNew();
    EnterRoom();
    Tap("ViewLesson/Exit");
    services.hold = [](const HttpRequest& request) { return Contains(request.url, "saveImage"); };
    Tap("More"), Tap("Commands/Save");
    Type("Naming/Name", "Late");
    Tap("Naming/Create"), Pass(9);
    EXPECT_THAT(TakePopup(), HasSubstr("Not saved yet"));

    services.Write("Production/version/next", services.Read("Production/version/current"));
    Pass(20);
    EXPECT_FALSE(IsShown("ResultPopup")) << "a newer catalogue has led home";
    ZimbrelLogin::instance->LogOut();
    EXPECT_THAT(TakePopup(), HasSubstr("You signed out before the server had answered"));
    SignInNew("ann@example.com");
    services.hold = {};
    Pass(5);
    EXPECT_FALSE(IsShown("ResultPopup")) << "it is nobody else's";
    TakeErrors();
}

TEST_F(SignInsEnd, ThePreviewOfARoomThatWasLeftIsNotShownAndTheNextUsersRoomIsAsNew) {
    SignInNew();
    EnterRoom();
    SettingApp::instance->SetOnProp(false);
    for (int step = 0; step < 3; ++step) FindTutorialPage("mode3d")->NextPage(), Pass(1);
    DataManagement::instance->jsonUserInformation.jsonUserTutorial = {};  // as another device has asked
    FindTutorialPage("mode3d")->EnterTutorial();
    EXPECT_EQ(LessonStep(), 0);

    hand::Tap("ToPreview");
    ZimbrelLogin::instance->LogOut();
    ExpectSignIn("the preview");

    SignInNew("ann@example.com");
    EnterRoom();
    EXPECT_TRUE(SettingApp::instance->isOnProp);
    EXPECT_NE(CamerasController::instance->currentCam, CamerasController::instance->camBG);
    FindTutorialPage("mode3d")->NextPage();
    EXPECT_EQ(LessonStep(), 1);
    ZimbrelLogin::instance->LogOut();
    FindTutorialPage("mode3d")->EnterTutorial();
    EXPECT_EQ(LessonStep(), 0) << "half of a lesson is nobody else's";
    TakeErrors();
}

TEST_F(SignInsEnd, AWaitForDesignsOrAnswersLeadsNobodyAwayFromTheSignIn) {
    services.AddUser("nok@example.com", secret);
    services.Write("Production/user/1/user_information/first_pass", "true");
    const std::pair<const char*, std::function<void()>> lookUps[] = {
        {"the plan", [] { hand::Tap("HousePlan/Enter"); }},
        {"saving by name", [] { SaveAsController::instance->OpenSaveAs("Save"); }},
    };
    for (const auto& [place, begin] : lookUps) {
        SignIn("nok@example.com");
        OpenPlan();
        services.hold = [](const HttpRequest& request) { return Contains(request.url, "/save/saveas/"); };
        begin();
        Pass(1);
        ZimbrelLogin::instance->LogOut();
        Pass(1);
        services.hold = nullptr;
        ExpectSignIn(place);
    }

    const auto ann = services.AddUser("ann@example.com", secret);
    SignIn("ann@example.com");
    Tap("NonResident");
    services.Backend().accounts.SetPassword(ann.id, "another-one", "");
    Tap("Questionnaire/Done");
    while (!IsShown("SignInForm")) TakePopup();
    Pass(1);
    while (IsShown("ResultPopup")) TakePopup();
    ExpectSignIn("the question");

    services.AddUser("dao@example.com", secret);
    for (const std::string part : {"/editInfo", "/user_information"}) {
        SignIn("dao@example.com");
        Tap("NonResident");
        services.hold = [part](const HttpRequest& request) { return Contains(request.url, part); };
        hand::Tap("Questionnaire/Done");
        Pass(1);
        ZimbrelLogin::instance->LogOut();
        Pass(1);
        EXPECT_NO_THROW(hand::Reach("SignInForm/Email/Field")) << part << " has not answered yet";
        services.hold = nullptr;
        ExpectSignIn(part);
    }
    TakeErrors();
}

TEST_F(SignInsEnd, ALongWaitCoversNoSignIn) {
    SignInNew();
    Tap("Recommended/Cell");
    services.hold = [](const HttpRequest& request) { return Contains(request.url, "/ui/"); };
    hand::Tap("HouseStyle/Start");
    ASSERT_TRUE(StepUntil([] { return IsShown("PanelProgress/Veil"); }));
    ZimbrelLogin::instance->LogOut();
    ExpectSignIn("a plan on its way");

    SignIn("nok@example.com");
    for (const char* step : {"Head/Menu", "SideMenu/ToContact", "Topic", "topic-1"}) Tap(step);
    hand::Type("Contact/Name/Field", "Nok");
    hand::Type("Message/Field", "Hello");
    services.hold = [](const HttpRequest& request) { return request.url == Services().mail; };
    Tap("Contact/Send");
    ZimbrelLogin::instance->LogOut();
    ExpectSignIn("a message on its way");
}

TEST_F(SignInsEnd, AFirstAnswerThatDidNotArriveIsAskedForAgain) {
    const auto ann = services.AddUser("ann@example.com", secret);
    services.intercept = [](const HttpRequest& request) {
        return Contains(request.url, "/editInfo") ? std::optional(test::MemoryServices::Reply(503)) : std::nullopt;
    };
    const auto answer = [&] {
        SignIn("ann@example.com");
        Tap("NonResident"), Tap("Questionnaire/Done");
    };
    answer();
    TakePopup();
    ASSERT_TRUE(StepUntil([] { return IsShown("FeedTab"); }));
    services.intercept = nullptr;
    ZimbrelLogin::instance->LogOut();
    answer();
    ASSERT_TRUE(StepUntil([] { return IsShown("FeedTab"); }));
    EXPECT_EQ(services.Read(fmt::format("Production/user/{}/user_information/first_pass", ann.id)), "true");
}

TEST_F(SignInsEnd, WhatLiesOverTheScreenClosesWithIt) {
    SignInNew();
    files::Write(folder / "one.jpg", "x");
    const std::pair<std::string, std::function<void()>> covers[] = {
        {"Zoom/Open", [] { ZoomManagement::instance->OpenZoom(Sprite::FromPixels(Picture({4, 4}))); }},
        {"Share/Panel", [&] { Start(ShareSheet::instance->Share({folder / "one.jpg"})); }},
        {"DropdownMenu/TH", [&] { Tap("Head/Menu"), Tap("SideMenu/ToSettings"), Tap("LanguageChoice"); }},
        {"DatePicker/Panel", [&] { Tap("MenuBar/Account"), Tap("EditProfile"), Tap("Birthday"); }},
        {"ProjectDetail/Panel", [&] { ProjectDetailController::instance->OpenDetail("B-1", "P1"); }},
    };
    for (const auto& [cover, open] : covers) {
        open();
        Pass(1);
        ASSERT_TRUE(IsShown(cover)) << cover;
        ZimbrelLogin::instance->LogOut();
        ExpectSignIn(cover);
        EXPECT_FALSE(IsShown(cover)) << cover;
        SignIn("nok@example.com");
        ASSERT_TRUE(StepUntil([] { return IsShown("FeedTab"); }));
    }
}

TEST_F(SignInsEnd, AWebPageMakesWayForMessagesAndClosesWithIt) {
    SignInNew();
    Tap("Recommended/Cell");
    Tap("HouseStyle/Panorama");
    Pass(1);
    ASSERT_TRUE(desktop.page);
    const Vector2 open = desktop.page->place.size;
    EXPECT_GT(open.x * open.y, 100);
    PopupManagement::instance->ShowResultPopup("Not saved yet", "");
    Pass(1);
    EXPECT_EQ(desktop.page->place.size, Vector2());
    TakePopup();
    Pass(1);
    EXPECT_EQ(desktop.page->place.size, open);
    ZimbrelLogin::instance->LogOut();
    ExpectSignIn("the web page");
    EXPECT_FALSE(desktop.page);
}

TEST_F(SignInsEnd, NobodyElseComesBeforeTheDiskHasForgottenTheToken) {
    SignInNew();
    Tap("Head/Menu");
    {
        const test::HungDisk disk;
        hand::Tap("SideMenu/SignOut");
        disk.Pass(3);
        EXPECT_FALSE(IsShown("SignIn"));
    }
    ExpectSignIn("the sign-out");
}

TEST_F(SignInsEnd, AnEndedSessionIsNoticedWhileTheUserOnlyLooksAround) {
    const auto nok = SignInNew();
    services.Backend().accounts.SetPassword(nok.id, "another-one", "");
    Tap("Recommended/Cell");
    EXPECT_THAT(TakePopup(), StartsWith("Please sign in again: "));
    ExpectSignIn("the house's page");
    TakeErrors();
}

TEST_F(SignInsEnd, AMessageToTheBuilderNoticesAnEndedSession) {
    const auto nok = SignInNew();
    for (const char* step : {"Head/Menu", "SideMenu/ToContact", "Topic", "topic-1"}) Tap(step);
    hand::Type("Contact/Name/Field", "Nok");
    hand::Type("Message/Field", "Hello");
    services.Backend().accounts.SetPassword(nok.id, "another-one", "");
    Tap("Contact/Send");
    Pass(1);
    EXPECT_THAT(TakePopup(), StartsWith("Please sign in again: "));
    ExpectSignIn("the message");
    TakeErrors();
}

TEST_F(SignInsEnd, AStartWithAnEndedSessionSaysSo) {
    preferences::SetInt("pass_suggest", 1);
    AccountApi::StoreToken({"ended", "Bearer"});
    EXPECT_THAT(TakePopup(), StartsWith("Please sign in again: "));
    ExpectSignIn("the start");
}

}  // namespace
