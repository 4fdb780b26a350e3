// The pages of a newcomer and of a signed-in user, in the whole application.
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/FontManagement.h"
#include "core/state/SettingApp.h"
#include "engine/device/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "screens/account/NotificationManagement.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/screens/account/AccountPages.h"

namespace {

using namespace engine;
using testing::HasSubstr, testing::IsEmpty, testing::Not;
using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::ZimbrelLogin;

using test::AccountPages;

TEST_F(AccountPages, ANewcomersLanguageAndAnswerAreKeptAndAskedForOnce) {
    const int id = services.AddUser("nok@example.com").id;
    EXPECT_EQ(Read("Slides/choose/Title"), "Find your house");
    Tap("Languages");
    Tap("Language/Thai");
    Tap("Language/Confirm");
    EXPECT_EQ(Read("Slides/choose/Title"), "เลือกบ้านของคุณ");
    EXPECT_FALSE(IsShown("GetStarted"));
    for (int slide = 1; slide < 3; ++slide) Tap("Slides/Next"), Pass(0.5);
    EXPECT_FALSE(IsShown("Slides/Skip"));
    Tap("GetStarted");
    EXPECT_EQ(preferences::GetInt("pass_suggest"), 1) << "the next start would show the slides again";

    SignIn("nok@example.com");
    Tap("Questionnaire/Done");
    EXPECT_TRUE(IsShown("Questionnaire")) << "nothing is answered yet";
    TabTo("Resident"), Press(Key::Enter);
    TabTo("Project"), Press(Key::Enter);
    TabTo("ProjectList/DropDownItem#2"), Press(Key::Enter);
    Press(Key::Escape);
    TabTo("Questionnaire/Done"), Press(Key::Enter);
    ASSERT_TRUE(StepUntil([] { return IsShown("Home"); }));

    EXPECT_TRUE(Stored().isLive);
    EXPECT_EQ(Stored().houseProject, "P2");
    const auto settings = services.ReadAs<JsonUserInformation>(fmt::format("Production/user/{}/user_information", id));
    EXPECT_TRUE(settings.first_pass);
    EXPECT_EQ(settings.language_key, "TH");

    SetLanguage(Language::English);
    world.Root().AddChild("the next start")->Add<FontManagement>();
    EXPECT_EQ(CurrentLanguage(), Language::Thai) << "before anybody has signed in";
}

TEST_F(AccountPages, ANewPasswordSignsInAndBackLeadsPastItsForm) {
    const int id = SignInNew().id;
    OpenProfile();
    Tap("ChangePassword");
    Type("Current/Field", secret);
    Type("New/Field", "another-one");
    Type("Again/Field", "another-on");
    EXPECT_FALSE(IsShown("PasswordForm/Change"));
    Press(Key::Enter);
    EXPECT_EQ(Read("Again/Info"), "*Please make sure your passwords match");
    Type("Again/Field", "another-one");
    Type("New/Field", "another-1");
    Press(Key::Tab);
    EXPECT_FALSE(IsShown("PasswordForm/Change")) << "the two differ again";
    Type("New/Field", "another-one");
    Press(Key::Tab);
    Press(Key::Enter);

    Tap("PasswordChanged/Back");
    Tap("ProfileForm/Back");
    EXPECT_TRUE(IsShown("AccountPage") && IsShown("MenuBar"));
    EXPECT_TRUE(services.Backend().accounts.HasPassword(id, "another-one"));
}

TEST_F(AccountPages, SavingTheSettingsChangesOnlyThoseOfThePage) {
    const std::string node = fmt::format("Production/user/{}/user_information", SignInNew().id);
    KeyTo("Head/Menu"), KeyTo("SideMenu/ToSettings");
    KeyTo("LanguageChoice"), KeyTo("DropdownMenu/TH");
    KeyTo("Notify/Switch");
    EXPECT_EQ(CurrentLanguage(), Language::English);
    services.Write(node + "/jsonUserTutorial/mode3dTutorial_pass", "true");
    KeyTo("SettingsForm/Save");

    EXPECT_EQ(CurrentLanguage(), Language::Thai);
    const auto stored = services.ReadAs<JsonUserInformation>(node);
    EXPECT_EQ(std::tie(stored.language_key, stored.renderNoti_isOn, stored.first_pass,
                       stored.jsonUserTutorial.mode3dTutorial_pass),
              std::tuple("TH", false, true, true));
}

TEST_F(AccountPages, SettingsThatTheServerHasNotTakenAreNotCalledSaved) {
    const std::string node = fmt::format("Production/user/{}/user_information/renderNoti_isOn", SignInNew().id);
    OpenMenuPage("ToSettings");
    Tap("Notify/Switch");
    services.isDown = true;
    Tap("SettingsForm/Save");
    ASSERT_TRUE(IsShown("Overlay"));
    ASSERT_TRUE(StepUntil([] { return !IsShown("Overlay"); }));
    Pass(0.3);
    EXPECT_FALSE(IsShown("ResponsePopup"));
    EXPECT_THAT(TakePopup(), HasSubstr("Not saved yet"));

    services.isDown = false;
    EXPECT_TRUE(StepUntil([&] { return services.Read(node) == "false"; }));
}

TEST_F(AccountPages, SettingsThatAreRefusedEvenLateAreNotAppliedAndCanBeSavedOnceMore) {
    SignInNew();
    OpenMenuPage("ToSettings");
    Tap("LanguageChoice"), Tap("DropdownMenu/TH");
    const auto isWrite = [](const engine::HttpRequest& request) {
        return request.method == "PUT" && engine::Contains(request.url, "user_information");
    };
    services.intercept = [&](const engine::HttpRequest& request) {
        return isWrite(request) ? std::optional(test::MemoryServices::Reply(403)) : std::nullopt;
    };
    for (const double wait : {0, 8}) {
        services.hold = isWrite;
        Tap("SettingsForm/Save");
        Pass(wait);
        if (wait > 0) EXPECT_THAT(TakePopup(), HasSubstr("ยังไม่ได้บันทึก"));
        services.hold = nullptr;
        Pass(0.5);
        EXPECT_THAT(TakePopup(), HasSubstr("Not saved: "));
        EXPECT_EQ(CurrentLanguage(), Language::English);
        EXPECT_EQ(TakeErrors().size(), 1u);
    }

    services.intercept = {};
    Tap("SettingsForm/Save");
    Pass(0.5);
    EXPECT_EQ(CurrentLanguage(), Language::Thai);
    engine::SetLanguage(Language::English);
}

TEST_F(AccountPages, ThePagesOfTheSideMenuSayWhyTheyDoNotOpenAndComeAtTheNextTap) {
    services.intercept = [](const HttpRequest& request) {
        const bool isPages = request.url.ends_with("text/hamburgermenu");
        return isPages ? std::optional(test::MemoryServices::Reply(503)) : std::nullopt;
    };
    SignInNew();
    OpenMenuPage("ToSettings");
    EXPECT_THAT(TakePopup(), HasSubstr("Our service is busy"));
    EXPECT_FALSE(IsShown("SettingsForm"));
    services.intercept = nullptr;
    Tap("SideMenu/ToSettings");
    EXPECT_TRUE(IsShown("SettingsForm"));
    TakeErrors();
}

TEST_F(AccountPages, WhereNoBrowserOpensTheLinksOfTheSideMenuSaySo) {
    SignInNew();
    std::vector<std::string> tried;
    engine::addressOpener = [&](const std::string& address) { return tried.push_back(address), false; };
    const Finally end{[] { engine::addressOpener = {}; }};
    Tap("Head/Menu");
    for (const char* link : {"Partners", "Website"}) {
        Tap(std::string("SideMenu/") + link);
        EXPECT_EQ(TakePopup(), "No browser could be opened: " + tried.back());
    }
    EXPECT_EQ(tried.size(), 2u);
}

TEST_F(AccountPages, AMessageThatDidNotGetThroughStaysAndThenArrivesWithoutItsMarkup) {
    SignInNew();
    OpenMenuPage("ToContact");
    Type("Contact/Name/Field", "Nok");
    TabTo("Topic"), Press(Key::Enter);
    TabTo("topic-1"), Press(Key::Enter);
    Type("Message/Field", "<script>");
    Refuse(Services().mail);
    Tap("Contact/Bar/Title"), Press(Key::Enter);
    EXPECT_FALSE(IsShown("MailSent/Title")) << "she has not finished writing";
    TabTo("Contact/Send"), Press(Key::Enter);
    EXPECT_THAT(Read("MailSent/Title"), HasSubstr("not sent"));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));

    services.intercept = nullptr;
    Tap("MailSent/OK");
    Tap("Contact/Send");
    EXPECT_EQ(Read("MailSent/Title"), "Message has been sent!");
    std::string form;
    for (const FormField& field : services.requests.back().form) form += field.name + "=" + field.value + "\n";
    EXPECT_EQ(form,
              "to=hello@zimbrel.example\nsubject=Contact From Nok\ntypes=html\n"
              "message=<p>Name : Nok<br>Email : nok@example.com<br>Topic : A product or its price<br>Message : "
              "&#60;script&#62;</p>\n");
    EXPECT_EQ(engine::HeaderOf(services.requests.back().headers, "Reply-To"), "nok@example.com");
    Tap("MailSent/OK");
    EXPECT_THAT(Read("Contact/Body"), testing::AllOf(HasSubstr("Nok"), Not(HasSubstr("script"))));
}

TEST_F(AccountPages, WhoseAddressWasMadeUpNamesOneForTheAnswer) {
    SignInNew("key@ran-email.zimbrel.example");
    OpenMenuPage("ToContact");
    EXPECT_THAT(Read("Contact"), Not(HasSubstr("@")));
}

TEST_F(AccountPages, DeletingTheAccountLeavesNothingAndTellsTheBuilderOnlyOnceItIsDone) {
    SignInNew();
    OpenProfile();
    Choose("me.jpg", portrait);
    Refuse("editInfo");  // so the profile does not name the picture
    Tap("ProfileForm/Save");
    TakePopup();
    const std::string picture = fmt::format("Upload/Production/user/{}/profile/pickedImage.png", Stored().userId);
    ASSERT_TRUE(services.Object(picture));
    Tap("ProfileForm/Back");
    OpenMenuPage("ToSettings");
    KeyTo("DeleteAccount");
    KeyTo("Reasons/Finished"), KeyTo("Reasons/Hard");

    Refuse("deleteUser");
    KeyTo("DeleteForm/Delete"), KeyTo("DeleteQuestion/Confirm");
    EXPECT_EQ(TakePopup(), "DELETE USER: Not Succesfully");
    const auto mailed = [this] {
        const engine::Path outbox = services.Folder() / "outbox";
        const auto mails = engine::files::FolderExists(outbox) ? engine::files::ListBelow(outbox) : List<std::string>();
        EXPECT_LE(mails.size(), 1u);
        return mails.empty() ? "" : engine::files::ReadText(outbox / mails.back());
    };
    EXPECT_EQ(mailed(), "");

    services.intercept = nullptr;
    services.hold = [&](const HttpRequest& request) { return request.url.ends_with("pickedImage.png"); };
    Tap("DeleteForm/Delete"), Tap("DeleteQuestion/Confirm");
    EXPECT_TRUE(StepUntil([&] { return !mailed().empty(); }, 5)) << "she may close Zimbrel now";
    services.hold = nullptr;
    ASSERT_TRUE(StepUntil([] { return IsShown("SignIn"); }));
    EXPECT_THAT(mailed(), HasSubstr("Email : nok@example.com<br>Topic : I have finished furnishing my home<br>"
                                    "It is hard to use<br>"));
    EXPECT_FALSE(services.Backend().accounts.WithEmail("nok@example.com"));
    EXPECT_EQ(services.Read("Production/user"), "null");
    EXPECT_FALSE(services.Object(picture));
}

TEST_F(AccountPages, WhoSavesTheProfileOfAnAccountThatWasDeletedElsewhereHearsOnlyThat) {
    const int id = SignInNew().id;
    OpenProfile();
    Type("FirstName/Field", "Nok");
    services.intercept = [id](const HttpRequest& request) {
        const std::string answer = fmt::format(R"({{"deleted_user_id":{}}})", id);
        return request.url.ends_with("/userInfo") ? std::optional(test::MemoryServices::Reply(410, answer))
                                                  : std::nullopt;
    };
    Tap("ProfileForm/Save");
    EXPECT_THAT(TakePopup(), testing::StartsWith("Your account was deleted"));
    Pass(1);
    EXPECT_TRUE(IsShown("SignIn") && !IsShown("ResultPopup"));
    TakeErrors();
}

TEST_F(AccountPages, OnASilentLineNobodyWaitsForMuchLongerThanHalfAMinute) {
    services.AddUser("nok@example.com");
    const auto wait = [this](const char* button, double longest) {
        const double begun = GameTime();
        services.hold = [](const HttpRequest&) { return true; };
        Tap(button);
        ASSERT_TRUE(IsShown("Overlay"));
        ASSERT_TRUE(StepUntil([] { return !IsShown("Overlay"); }, 90));
        EXPECT_LT(GameTime() - begun, longest) << button;
        TakePopup();
        Pass(6);
        EXPECT_FALSE(IsShown("ResultPopup")) << button << " has told already";
        services.hold = nullptr;
    };
    SignIn("nok@example.com");
    Tap("NonResident");
    wait("Questionnaire/Done", 32);
    OpenMenuPage("ToSettings");
    Tap("DeleteAccount"), Tap("Reasons/Finished"), Tap("DeleteForm/Delete");
    wait("DeleteQuestion/Confirm", 37);
    EXPECT_TRUE(IsShown("DeleteForm"));
}

TEST_F(AccountPages, APasswordChangedElsewhereLeadsOutOfTheRoomToTheSignInAndLosesNoDesign) {
    const int id = SignInNew().id;
    const std::string designs = fmt::format("Production/user/{}/data", id);
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    ASSERT_TRUE(StepUntil([] { return IsShown("Room") && !IsShown("HouseLoading"); }));
    Tap("FeatureBar/Furniture"), Tap("Products/\"Rin 3-seat sofa\"");
    services.Backend().accounts.SetPassword(id, "another-one", "");
    Tap("ProductInfo/Use");

    ASSERT_TRUE(StepUntil([] { return IsShown("SignIn"); }));
    EXPECT_THAT(TakePopup(), HasSubstr("sign in again"));
    EXPECT_EQ(services.Read(designs), "null");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("not stored yet")));
    SignIn("nok@example.com", "another-one");
    EXPECT_TRUE(StepUntil([&] { return services.Read(designs) != "null"; }));
    EXPECT_TRUE(IsShown("Home") && !Zimbrel_Zaduv::ScreenController::instance->IsInRoom());
}

TEST_F(AccountPages, TheNextUserInheritsNoFieldPictureOrOpenPage) {
    SignInNew();
    OpenProfile();
    Type("FirstName/Field", "Nok");
    Choose("me.jpg", portrait);
    Tap("ProfileForm/Save");
    Tap("ProfileForm/Back");
    OpenMenuPage("ToContact");
    Type("Message/Field", "private");
    Tap("Contact/Back");
    Tap("SignOut");

    SignInNew("ann@example.com");
    EXPECT_TRUE(IsShown("FeedTab"));
    OpenMenuPage("ToContact");
    EXPECT_THAT(Read("Contact"), testing::AllOf(HasSubstr("ann@"), Not(HasSubstr("private")), Not(HasSubstr("Nok"))));
    Tap("Contact/Back");
    Tap("SideMenu/Close");
    SaveElsewhere([](auto& user) { user.created_by_channel = "gmail"; }, "ann@example.com");
    OpenProfile();
    EXPECT_FALSE(IsShown("ChangePassword")) << "a provider's account has none";
    Type("LastName/Field", "Lee");
    Tap("ProfileForm/Save");
    const auto ann = Stored("ann@example.com");
    EXPECT_EQ(ann.firstnameEN + ann.lastnameEN + ann.userProfileUrl, "Lee");
}

TEST_F(AccountPages, TheNextUserHearsOfRendersAndChoosesTheLanguageAtTheSignIn) {
    const auto notificationsAfterAPush = [&] {
        services.Write("Push/" + NotificationManagement::instance->user_token + "/one", R"({"title":"Done"})");
        Pass(1);
        return desktop.notifications.size();
    };
    SignInNew();
    OpenMenuPage("ToSettings");
    Tap("LanguageChoice"), Tap("DropdownMenu/TH"), Tap("Notify/Switch"), Tap("SettingsForm/Save");
    EXPECT_EQ(notificationsAfterAPush(), 0u);
    const std::string first = NotificationManagement::instance->user_token;
    Tap("SettingsForm/Back"), Tap("SignOut");
    services.Write("Push/" + first + "/two", R"({"title":"Hers"})");

    const int id = services.AddUser("ann@example.com", secret).id;
    ASSERT_EQ(Read("SignInTab"), "เข้าสู่ระบบ");
    Tap("SignIn/Languages"), Tap("Language/English"), Tap("Language/Confirm");
    EXPECT_EQ(Read("SignInTab"), "Sign in");
    SignIn("ann@example.com");
    Tap("NonResident"), Tap("Questionnaire/Done");
    EXPECT_EQ(CurrentLanguage(), Language::English);
    EXPECT_EQ(services.Read(fmt::format("Production/user/{}/user_information/language_key", id)), R"("EN")");
    EXPECT_EQ(notificationsAfterAPush(), 1u);
}

TEST_F(AccountPages, WhatAnotherDeviceHasChosenCanBeSavedHere) {
    const std::string stored =
        fmt::format("Production/user/{}/user_information", services.AddUser("nok@example.com", secret).id);
    services.Write(stored, R"({"first_pass":true,"renderNoti_isOn":true,"language_key":"EN"})");
    SignIn("nok@example.com");
    ASSERT_TRUE(StepUntil([] { return IsShown("MenuBar/Account"); }));
    const auto saveHere = [&](const char* setting, const char* chosen) {
        services.Write(stored + setting, chosen);
        Pass(1);
        OpenMenuPage("ToSettings");
        Tap("SettingsForm/Save");
        EXPECT_FALSE(hand::Find("SettingsForm/Save")->Find<Button>()->IsInteractable()) << setting;
        Tap("SettingsForm/Back");
        Tap("SideMenu/Close");
    };
    saveHere("/renderNoti_isOn", "false");
    EXPECT_FALSE(Zimbrel_Zaduv::SettingApp::instance->renderNoti_isOn);
    EXPECT_EQ(CurrentLanguage(), Language::English);
    saveHere("/language_key", R"("TH")");
    EXPECT_EQ(CurrentLanguage(), Language::Thai);
}

TEST_F(AccountPages, TheFixedWelcomeLeadsThroughItsThreePagesToSignIn) {
    Tap("Slides/Skip");
    for (int visit = 1; visit <= 2; ++visit) {
        Tap("SignIn/HowItWorks");
        for (const std::string page : {"First", "Second", "Third"}) Tap("Onboarding/" + page + "/Next");
        EXPECT_TRUE(StepUntil([] { return IsShown("SignIn"); })) << visit;
    }
}

TEST_F(AccountPages, TheInformationPagesShowThePacksTextsAndATutorialEndsInADesign) {
    SignInNew();
    OpenMenuPage("ToPrivacy");
    EXPECT_THAT(Read("Privacy/Body"),
                testing::ContainsRegex("^Privacy Policy\n.*What we keep.*\nTerm of Service\n.*Last updated"));
    Tap("Privacy/Back");
    Tap("ToHelp");
    Tap("Questions/Question");
    EXPECT_THAT(Read("Questions/Question/Answer"), HasSubstr("Open a room"));

    const auto openTutorial = [this] {
        Tap("Tutorials/Tutorial");
        return hand::Find("Viewer/Step")->Find<engine::Image>()->GetSprite();
    };
    const auto english = openTutorial();
    Tap("Viewer/Back");
    SetLanguage(Language::Thai);
    EXPECT_EQ(Read("Tutorials/Tutorial"), "จากบ้านสู่ห้องของคุณ");
    EXPECT_NE(openTutorial(), english);

    EXPECT_FALSE(IsShown("Viewer/Begin"));
    while (IsShown("Viewer/Next")) Tap("Viewer/Next");
    Tap("Viewer/Begin");
    EXPECT_TRUE(StepUntil([] { return IsShown("Projects"); }));
}

}  // namespace
