// The profile of a signed-in user, and its picture.
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "screens/account/MyAccountController.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/screens/account/AccountPages.h"

namespace {

using namespace engine;
using testing::HasSubstr, testing::IsEmpty, testing::Not;
using Zimbrel_Zaduv::ZimbrelLogin;

class Profile : public test::AccountPages {
protected:
    void SaveWithASlowPicture() {
        SignInNew();
        OpenProfile();
        Choose("me.jpg", portrait);
        services.hold = [](const HttpRequest& request) { return Contains(request.url, "pickedImage"); };
        Tap("ProfileForm/Save");
    }
    int WidthOfStoredPortrait() {
        const auto file = services.Object("Upload/Production/" + Stored().userProfileUrl);
        const auto picture = Picture::Decode(AsBytes(file.value_or("")));
        return picture ? picture->Width() : 0;
    }
};

TEST_F(Profile, AProfileIsSavedWithASmallPictureAndReadBack) {
    SignInNew();
    OpenProfile();
    Type("FirstName/Field", "<b>Nok");
    Tap("Birthday/Field");
    Tap("DatePicker/\"15\"");
    Tap("DatePicker/OK");
    const std::string birthday = Read("Birthday");
    Tap("Resident/Yes");
    Tap("House/Years/Field");
    Tap("YearList/\"3\"");
    files::Remove(Choose("me.jpg", portrait));
    Tap("ProfileForm/Save");

    const auto stored = Stored();
    EXPECT_EQ(std::tie(stored.firstnameEN, stored.firstnameTH, stored.birthday, stored.houseYear),
              std::tuple("<b>Nok", "<b>Nok", birthday, 3));
    EXPECT_EQ(WidthOfStoredPortrait(), 512);
    EXPECT_FALSE(IsShown("ProfileForm/Save"));

    Tap("ProfileForm/Back");
    EXPECT_THAT(Read("AccountPage/Name"), HasSubstr("<b>Nok"));
    Tap("EditProfile");
    EXPECT_EQ(Read("Birthday"), birthday);
    EXPECT_EQ(Read("House/Years"), "3 Year");
    Tap("Resident/No");
    Tap("ProfileForm/Save");
    EXPECT_EQ(Stored().houseYear, 0);
}

TEST_F(Profile, WhatAnotherDeviceHasSavedOfTheProfileIsShownAndStays) {
    SignInNew();
    ZimbrelLogin::instance->currentUser.houseProject = "P1";  // chosen at the first question, before a "No"
    services.PutObject("Upload/Production/user/1/profile/pickedImage.png", AsText(portrait));
    SaveElsewhere([](auto& user) {
        user.firstnameEN = user.firstnameTH = "Nok";
        user.birthday = "01-05-1990";
        user.userProfileUrl = "user/1/profile/pickedImage.png";
    });
    OpenProfile();
    EXPECT_THAT(Read("FirstName"), HasSubstr("Nok"));
    EXPECT_EQ(Read("Birthday"), "01-05-1990");

    SaveElsewhere([](auto& user) { user.lastnameEN = user.lastnameTH = "Lee"; });
    Tap("Gender/Field");
    Tap("GenderList/DropDownItem#1");
    Tap("ProfileForm/Save");
    const auto stored = Stored();
    EXPECT_EQ(std::tie(stored.firstnameEN, stored.lastnameEN, stored.birthday, stored.userProfileUrl),
              std::tuple("Nok", "Lee", "01-05-1990", "user/1/profile/pickedImage.png"));
    EXPECT_NE(stored.gender, "");
    EXPECT_THAT(Read("LastName"), HasSubstr("Lee"));
    EXPECT_FALSE(IsShown("ProfileForm/Save"));
}

TEST_F(Profile, ANameThatWasEmptiedStaysAsItWas) {
    SignInNew();
    SaveElsewhere([](auto& user) { user.lastnameEN = user.lastnameTH = "Lee"; });
    OpenProfile();
    Tap("LastName/Field");
    for (int letter = 0; letter < 3; ++letter) Press(Key::Backspace);
    EXPECT_THAT(Read("LastName"), HasSubstr("fill in this name"));
    EXPECT_FALSE(IsShown("ProfileForm/Save"));

    Type("FirstName/Field", "Nok");
    Tap("ProfileForm/Save");
    EXPECT_EQ(Stored().firstnameEN + " " + Stored().lastnameEN, "Nok Lee");
}

TEST_F(Profile, APortraitThatCouldNotBeHadOrWasReplacedElsewhereIsShownOnceItIsAskedForAgain) {
    SignInNew();
    const auto putElsewhere = [this](int side) {
        services.PutObject("Upload/Production/user/1/profile/pickedImage.png", AsText(Picture(side, side).ToPng()));
    };
    const auto widthShown = [] {
        return world.FindAll<Zimbrel_Zaduv::MyAccountController>()[0]->profile_image->GetSprite()->Pixels().Width();
    };
    putElsewhere(30);
    SaveElsewhere([](auto& user) { user.userProfileUrl = "user/1/profile/pickedImage.png"; });
    Finish([]() -> Task<> { co_await ZimbrelLogin::instance->RefreshUser(); }());
    Refuse("pickedImage");
    Tap("MenuBar/Account");
    EXPECT_NE(widthShown(), 30);
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
    services.intercept = {};
    services.hold = [](const HttpRequest& request) { return Contains(request.url, "pickedImage"); };
    Tap("MenuBar/Feed");
    Tap("MenuBar/Account");
    Pass(10);
    services.hold = {};
    EXPECT_THAT(TakeErrors(), Not(IsEmpty())) << "nobody waits for ever on a dead connection";
    Tap("MenuBar/Feed");
    Tap("MenuBar/Account");
    EXPECT_EQ(widthShown(), 30);

    putElsewhere(40);
    services.hold = [](const HttpRequest& request) { return Contains(request.url, "pickedImage"); };
    Tap("EditProfile");
    Type("FirstName/Field", "Nok");
    Tap("ProfileForm/Save");
    EXPECT_EQ(widthShown(), 30);
    services.hold = {};
    Pass(1);
    EXPECT_EQ(widthShown(), 40) << "also where the profile is saved before it comes";

    Refuse("pickedImage");
    Tap("ProfileForm/Back");
    Tap("EditProfile");
    Tap("ProfileForm/Back");
    Tap("MenuBar/Feed");
    Tap("MenuBar/Account");
    EXPECT_EQ(widthShown(), 40) << "what was shown stays";
    TakeErrors();
}

TEST_F(Profile, WhatGoesWrongWithAPictureIsSaidAndLosesNothing) {
    SignInNew();
    OpenProfile();
    Type("FirstName/Field", "Nok");
    const std::pair<Bytes, const char*> bad[] = {{Bytes(portrait.begin(), portrait.begin() + 400), "JPEG, PNG, WebP"},
                                                 {ToBytes("a text"), "JPEG, PNG, WebP"},
                                                 {Bytes(21 << 20), "too large"}};
    for (const auto& [content, sentence] : bad) {
        Choose("bad.jpg", content);
        EXPECT_THAT(TakePopup(), HasSubstr(sentence));
    }

    Choose("me.jpg", portrait);
    for (const auto& [refused, sentence] :
         {std::pair("pickedImage", "Your profile was not saved"), {"editInfo", "Not Succesfully"}}) {
        Refuse(refused);
        Tap("ProfileForm/Save");
        EXPECT_THAT(TakePopup(), HasSubstr(sentence));
        EXPECT_EQ(Stored().firstnameEN + Stored().userProfileUrl, "");
    }
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));

    services.intercept = nullptr;
    Tap("ProfileForm/Save");
    EXPECT_EQ(Stored().firstnameEN, "Nok");
    EXPECT_NE(Stored().userProfileUrl, "");
}

TEST_F(Profile, APictureThatTakesLongHoldsNobodyUpAndIsSavedAsSoonAsItArrives) {
    SaveWithASlowPicture();
    EXPECT_THAT(TakePopup(), HasSubstr("still being sent"));
    Tap("ProfileForm/Back");

    services.hold = nullptr;
    ASSERT_TRUE(StepUntil([] { return IsShown("ResponsePopup"); }));
    EXPECT_EQ(WidthOfStoredPortrait(), 512);
}

TEST_F(Profile, ALateSaveIsWhatTheFormGoesBy) {
    SignInNew();
    OpenProfile();
    Type("FirstName/Field", "Nok");
    Tap("ProfileForm/Save");
    for (const bool isLeft : {false, true}) {
        services.hold = [](const HttpRequest& request) { return Contains(request.url, "editInfo"); };
        Type("FirstName/Field", "Noi");
        Tap("ProfileForm/Save");
        EXPECT_THAT(TakePopup(), HasSubstr("still being sent"));
        if (isLeft) Tap("ProfileForm/Back"), Tap("EditProfile");
        EXPECT_THAT(Read("FirstName"), HasSubstr("Noi"));
        Type("FirstName/Field", "Nok");
        services.hold = nullptr;
        Pass(5);
        EXPECT_EQ(Stored().firstnameEN, "Noi");
        Tap("ProfileForm/Save");
        EXPECT_EQ(Stored().firstnameEN, "Nok");
        EXPECT_FALSE(IsShown("ProfileForm/Save"));
    }
}

TEST_F(Profile, ThatAChangeIsLateIsSaidNoLongerThanItIs) {
    SaveWithASlowPicture();
    ASSERT_TRUE(StepUntil([] { return IsShown("ResultPopup"); }));
    services.hold = nullptr;
    ASSERT_TRUE(StepUntil([] { return IsShown("ResponsePopup"); }));
    Pass(1);
    EXPECT_FALSE(IsShown("ResultPopup"));
}

TEST_F(Profile, APictureThatIsOnItsWayHoldsUpNoOtherUsersProfile) {
    SaveWithASlowPicture();
    TakePopup();
    ZimbrelLogin::instance->LogOut();
    EXPECT_THAT(TakePopup(), HasSubstr("Not saved yet"));

    SignInNew("ann@example.com");
    OpenProfile();
    Type("FirstName/Field", "Ann");
    Tap("ProfileForm/Save");
    services.hold = nullptr;
    Pass(5);
    const auto ann = Stored("ann@example.com");
    EXPECT_EQ(ann.firstnameEN + ann.userProfileUrl, "Ann") << "the picture is another's";
}

TEST_F(Profile, APictureThatAnEndedSessionCannotSendLeadsToTheSignIn) {
    const int id = SignInNew().id;
    OpenProfile();
    Choose("me.jpg", portrait);
    services.Backend().accounts.SetPassword(id, "another-one", "");
    Tap("ProfileForm/Save");
    EXPECT_TRUE(StepUntil([] { return IsShown("SignIn"); }));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
}

}  // namespace
