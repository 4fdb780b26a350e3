#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "devtools/DeverloperController.h"
#include "devtools/FirebaseTool.h"
#include "devtools/Scaffolds.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/input/Desktop.h"
#include "engine/input/Screen.h"
#include "engine/objects/World.h"
#include "engine/pictures/Picture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "room/scene/CameraControllerPerspective.h"
#include "services/Backend.h"
#include "tests/support/AppTest.h"
#include "ui/widgets/UIZoomImage.h"

namespace {

using namespace testing;
using engine::world;

class Tools : public test::AppTest {
public:
    Tools() : AppTest({"Main", "Tools"}) {}

    void Open(const std::string& entry) {
        Tap("OpenTools");
        Tap("ToolsMenu/" + entry);
    }
    void Enter(const std::string& field, const std::string& text) {
        Type(field, text);
        const auto input = engine::InputField::Focused();
        input->done.Start(input->Owner(), text);
        input->entered.Start(input->Owner(), text);
        Pass(1);
    }
    void Hold(const std::string& path, double seconds) {
        const auto area = engine::hand::Find(path)->Find<engine::IPressHandler>();
        area->OnPointerDown({});
        Pass(seconds);
        area->OnPointerUp({});
        Pass(1);
    }
};

TEST_F(Tools, OnlyALongPressInABetaBuildAsksForTheCode) {
    ASSERT_TRUE(StepUntil([] { return IsShown("Slides"); }));
    Tap("Slides/Skip");
    Hold("SignIn/Brand", 1.2);
    EXPECT_FALSE(IsShown("DeveloperPanel/Code"));
    Zimbrel_Zaduv::SettingApp::instance->appInfo->isBeta = true;
    Hold("SignIn/Brand", 0.9);
    EXPECT_FALSE(IsShown("DeveloperPanel/Code"));
    Hold("SignIn/Brand", 1.2);
    EXPECT_TRUE(IsShown("DeveloperPanel/Code"));
}

TEST_F(Tools, OnlyTheVeryCodeSwitchesDeveloperModeOn) {
    const Finally forget{[] { unsetenv(DeverloperController::codeSetting); }};
    Open("ToDeveloper");
    const struct {
        const char *setting, *typed;
        bool opens;
    } attempts[] = {
        {"", "", false}, {"Staff42", "Staff42 ", false}, {"Staff42", "staff42", false}, {"Staff42", "Staff42", true}};
    for (const auto& [setting, typed, opens] : attempts) {
        setenv(DeverloperController::codeSetting, setting, true);
        Type("DeveloperPanel/Code", typed);
        Tap("DeveloperPanel/Confirm");
        EXPECT_EQ(engine::preferences::GetInt("access_dev"), int(opens)) << typed;
        EXPECT_NE(IsShown("DeveloperPanel/Code"), opens) << typed;
    }
}

TEST_F(Tools, AFirstUsePageIsShownUntilItWasLeftOnce) {
    const auto user = SignInNew();
    const std::string flags = fmt::format("Production/user/{}/user_information/jsonUserTutorial/", user.id);
    for (const std::string page : {"Furniture", "Wallpaper", "Curtain"}) {
        const std::string flag = flags + engine::Lower(page) + "Tutorial_pass";
        Open("To" + page);
        EXPECT_NE(services.Read(flag), "true") << page;
        EXPECT_EQ(Read(page + "Page/Exit"), "Skip");
        Tap(page + "Page/Exit");
        EXPECT_EQ(services.Read(flag), "true") << page;
        Open("To" + page);
        EXPECT_FALSE(IsShown(page + "Page"));
    }
    Open("Again");
    Open("ToCurtain");
    Tap("CurtainPage/Next");
    EXPECT_EQ(Read("CurtainPage/Exit"), "Done");
}

TEST_F(Tools, TheDatabaseToolWalksTheSampleDesigns) {
    SignInNew();
    Open("ToDatabase");
    Enter("DatabaseTool/Skus", "SF001");
    EXPECT_THAT(Read("DatabaseTool/Report"), MatchesRegex("Found in [1-9][0-9]* designs."));
}

class DefaultRooms : public Tools {
public:
    /// A house with a dash in its key, whose two sides differ.
    DefaultRooms() {
        JsonDefaultRoomSide sides;
        sides.dicJsonDefaultRoomData.Add("L", {{.materials = {{.object_type = "wall", .index = 29},
                                                              {.object_type = "ceilanddeadarea", .index = 30},
                                                              {.object_type = "door"}},
                                                .products = {{.original_sku = "SF001"}, {.original_sku = "GONE"}}}});
        sides.dicJsonDefaultRoomData.Add(
            "R", {{.materials = {{.object_type = "floor", .index = 2}, {.object_type = "curtain", .index = 4}},
                   .products = {{.original_sku = "GONE"}, {.original_sku = "SF001"}}}});
        JsonDefaultRoom rooms;
        rooms.dicJsonRoomSide.Add("hall", sides);
        const auto tool = world.Find<FirebaseTool>(engine::Hidden::Include);
        tool->jsonDefaultSO = MakeShared<JsonDefaultSO>();
        tool->jsonDefaultSO->jsonDefaultHouse.dicJsonDefaultRoom.Add("h-1", rooms);

        services.Write(fmt::format("staff/{}", SignInNew().id), "true");
        Open("ToDatabase");
    }

    /// That field of the first three entries of a list, "-" where nothing is written.
    std::string Written(const std::string& side, const std::string& list, const std::string& field) {
        Pass(2);
        List<std::string> values;
        for (int position = 0; position < 3; ++position) {
            const auto value = services.ReadAs<std::string>(
                fmt::format("Beta/test_1/house_sku/h-1/hall/{}/data/{}/{}/{}", side, list, position, field));
            values.push_back(value.empty() ? "-" : value);
        }
        return engine::Join(values, " ");
    }
};

TEST_F(DefaultRooms, EachSideGetsTheStatusOfItsOwnProducts) {
    Tap("DatabaseTool/Check");
    EXPECT_EQ(Written("L", "products", "status"), "Release Expire -");
    EXPECT_EQ(Written("R", "products", "status"), "Expire Release -");
    EXPECT_EQ(Read("DatabaseTool/Report"), "1 SKUs are released and 1 expired.");
    EXPECT_THAT(TakeErrors(), ElementsAre("Check - GONE - Expire", "Check - GONE - Expire",
                                          "Check Product in h-1 Done!!", "Check Product Done!!"));
}

TEST_F(DefaultRooms, ListedProductsExpireWhereTheyStand) {
    Enter("DatabaseTool/Skus", "XX9, SF001");
    Tap("DatabaseTool/Expire");
    EXPECT_EQ(Written("L", "products", "status"), "Expire - -");
    EXPECT_EQ(Written("R", "products", "status"), "- Expire -");
}

TEST_F(DefaultRooms, MaterialsAreNumberedAndNoWallIs31) {
    Tap("DatabaseTool/Materials");
    EXPECT_EQ(Written("L", "materials", "material_key"), "mat-w-30 mat-w-32 -");
    EXPECT_EQ(Written("R", "materials", "material_key"), "mat-f-3 mat-c-5 -");
}

TEST_F(Tools, TranslatorsGetEveryTextWithThePlaceWhereItStands) {
    SignInNew();
    Open("ToScaffolds");
    Tap("Logs/Texts");
    const std::string sheet =
        engine::files::ReadText(engine::device::DataFolder() / "TextAsset/TextAssetToTSV/TextAsset.tsv");
    EXPECT_THAT(sheet, StartsWith("Index\tKey\tName\tType\tFont Weight(EN)\tFont Weight(TH)\tEN\tTH\n1\t"));
    EXPECT_THAT(sheet, HasSubstr("Profile/"));
    EXPECT_THAT(sheet, HasSubstr("\tdesigns.saved\t\tcode\t400\t400\t"));
    EXPECT_THAT(engine::Split(sheet, "\n"), Each(AnyOf("", MatchesRegex("([^\t]*\t){7}[^\t]*"))));
}

TEST_F(Tools, AChosenPortraitIsSentWithoutTheProfile) {
    const auto user = SignInNew();
    Tap("MenuBar/Account");
    Tap("EditProfile");
    Open("SendPortrait");
    EXPECT_THAT(TakePopup(), HasSubstr("No picture is chosen"));

    const engine::Path file = folder / "me.png";
    engine::files::Write(file, engine::Picture(8, 8).ToPng());
    desktop.picks = {file};
    Tap("Face/Change");
    Open("SendPortrait");
    EXPECT_TRUE(services.Object(fmt::format("Upload/Production/user/{}/profile/pickedImage.png", user.id)));
    EXPECT_EQ(services.Backend().accounts.WithEmail("nok@example.com")->userProfileUrl, "");
}

TEST_F(Tools, ADeviceSendsItselfAMessageAndSchedulesANotification) {
    services.Write(fmt::format("staff/{}", SignInNew().id), "true");
    Open("ToMessages");
    Tap("MessageTool/Enter");
    EXPECT_EQ(Read("MessageTool/UserId"), engine::preferences::GetString("anonymous_id"));
    Tap("MessageTool/Copy");
    Enter("MessageTool/Receiver", engine::GetClipboard());
    EXPECT_THAT(Read("MessageTool/Received"), HasSubstr("title   title"));

    for (const char* button : {"Schedule", "Schedule", "Cancel", "Headset", "Headset"})
        Tap(std::string("MessageTool/") + button);
    Pass(62);
    EXPECT_THAT(desktop.notifications, ElementsAre("title: body", "Zimbrel: Your Text"));
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Initializing XR Failed")));
    EXPECT_THAT(Lines(), Not(Contains(HasSubstr(engine::GetClipboard()))));
}

TEST_F(Tools, TheListsAndTheMapOpenAndLeadBack) {
    Tap("Slides/Skip");
    Open("ToLists");
    EXPECT_THAT(Read("BrandProjectList/BrandPage"), HasSubstr("Sirinvale"));
    Tap("BrandProjectList/Back");
    SignInNew();
    Open("ToPlaces");
    Pass(2);
    EXPECT_GT(engine::hand::Find("PlaceCheck/Markers")->ChildCount(), 0);
    Tap("PlaceCheck/Back");
    Tap("MenuBar/Account");
}

TEST_F(Tools, TheCataloguePackIsLoadedOrSaidToBeMissing) {
    SignInNew();
    Open("ToPack");
    Tap("PackTool/Load");
    EXPECT_THAT(Lines(), IsSupersetOf({"Failed to load AssetBundle!", "True : MainCamera"}));
    TakeErrors();

    const auto scaffold = world.Find<TestAssetBundle>();
    engine::files::Write(scaffold->url, engine::WritePack({Zimbrel_Zaduv::DataManagement::instance->patch}));
    Tap("PackTool/Load");
    EXPECT_TRUE(scaffold->pSO->jsonZimbrel.jsonControlProduct.dicProduct.ContainsKey("SF001"));
}

TEST_F(Tools, EachScaffoldDoesItsOneThing) {
    SignInNew();
    Open("ToScaffolds");
    services.Write("Production/system/trial/first", "1");
    Enter("ScaffoldTool/Node", "Production/system/trial");
    services.Write("Production/system/trial/first", "2");
    Tap("ScaffoldTool/Timer");
    Pass(4);
    EXPECT_THAT(Lines(), AllOf(IsSupersetOf({"first", "HandleChanged"}), Not(Contains("Complete login"))));
    Pass(1);
    EXPECT_THAT(Lines(), Contains("Complete login"));

    Tap("Harness/Dates");
    EXPECT_THAT(Lines(), Contains("24/3/2568 15:57:20 to 2025-03-24 15:57:20"));
    TakeErrors();
    Zimbrel_Zaduv::SettingApp::instance->appInfo->isPostEvent = true;
    Tap("Harness/Events");
    Pass(5);
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Finished : ")));

    Tap("MockUps/Clear");
    EXPECT_THAT(world.Find<ZeplinManagement>()->listZeplinImage, SizeIs(1));
    EXPECT_FALSE(engine::hand::Find("MockUp/Picture")->Find<engine::Image>()->GetSprite());

    const auto swipe = world.Find<SwipTest>();
    swipe->scroll_pos = 0.4f;
    Pass(2);
    EXPECT_NEAR(swipe->scrollbar->Value(), 0.5, 0.01);
    Tap("Swipe/Next");
    Tap("Swipe/Next");
    EXPECT_GT(swipe->scrollbar->Value(), 0.9);

    Tap("Logs/Raise");
    EXPECT_EQ(Lines().back(), "Logs");
    Tap("Logs/Switches");
    EXPECT_THAT(Lines(), Contains(HasSubstr(R"("status":"Open")")));
    Tap("Logs/Mail");
    EXPECT_THAT(Lines(), Contains(HasSubstr("Success send contact")));

    const auto shown = [] {
        std::string numbers;
        for (const auto& part : engine::hand::Find("Motion/Parts")->Children())
            if (engine::ElementOf(*part).Alpha() > 0) numbers += part->name + " ";
        return numbers;
    };
    EXPECT_EQ(shown(), "First ");
    Tap("Motion/Once"), Pass(1);
    EXPECT_EQ(shown(), "Second ");
    Tap("Motion/Twice"), Pass(1);
    EXPECT_EQ(shown(), "Third ");
    engine::hand::Find("Motion/Fade")->Find<engine::Slider>()->SetValue(0.25f);
    EXPECT_EQ(engine::hand::Find("Motion/Parts")->Find<engine::CanvasGroup>()->Alpha(), 0.25f);

    const auto cell = engine::hand::Find("Layout/Cells")->Child(0);
    engine::screen.Resize(1080, 540);
    Pass(1);
    EXPECT_FALSE(cell);
    EXPECT_EQ(engine::hand::Find("Layout/Cells")->ChildCount(), 1);
}

TEST_F(Tools, TheCameraIsPhotographedAndItsSpeedsAreEdited) {
    SignInNew();
    Open("TakeScreenshot");
    const auto picture = engine::Picture::Decode(engine::files::Read(engine::device::DataFolder() / "screenshot.jpg"));
    EXPECT_EQ(picture.value().Width(), engine::screen.Width());

    Open("ToSpeeds");
    EXPECT_THAT(TakePopup(), StartsWith("No room is open"));
    const auto speeds = Spawn<SettingController>();
    Open("ToSpeeds");
    Enter("Speeds/Mouse", "0.25");
    Enter("Speeds/Touch", "quick");
    EXPECT_EQ(speeds->panningSpeed, 0.25f);
    EXPECT_EQ(speeds->panningSpeedTouch, 5);
    EXPECT_THAT(TakeErrors(), Each(HasSubstr("no number")));
}

TEST_F(Tools, TheSavedCopyOfARoomIsWrittenOnTheWayOut) {
    const auto user = SignInNew();
    Open("ToCopy");
    EXPECT_THAT(TakePopup(), StartsWith("No room is open"));
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    ASSERT_TRUE(StepUntil([] { return IsShown("Room") && !IsShown("HouseLoading"); }));
    Open("ToCopy");
    Tap("SavedCopy/Save");
    EXPECT_TRUE(StepUntil([] { return IsShown("HousePlan"); }));
    const AppDataKey& room = Zimbrel_Zaduv::DataManagement::instance->appDataKey;
    const std::string copy =
        fmt::format("Production/user/{}/data/{}/{}/{}/{}/{}/{}/data/products", user.id, room.houseSetting_key,
                    room.brandproject_key, room.project_key, room.house_key, room.room_key, room.house_mode_key);
    EXPECT_THAT(services.Read(copy), HasSubstr("original_sku"));
}

TEST_F(Tools, ThePinchTakesTheSpeedThatIsTyped) {
    SignInNew();
    Open("ToPinch");
    const auto zoom = engine::hand::Find("PinchCheck/Content")->Find<UIZoomImage>();
    for (const char* typed : {"0.02", "quick"}) {
        Enter("PinchCheck/Speed", typed);
        EXPECT_EQ(zoom->zoomSpeed_mobile, 0.02f);
    }
    Tap("PinchCheck/Bar/Back");
    EXPECT_TRUE(IsShown("MenuBar"));
}

struct SafeArea : test::AppTest {
    SafeArea() : AppTest({"TestSafeArea"}) {}
};

TEST_F(SafeArea, ItsSceneGivesWayToTheApplication) {
    SignInNew();
    EXPECT_FALSE(engine::scenes::Find("TestSafeArea"));
}

}  // namespace
