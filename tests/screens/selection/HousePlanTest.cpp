// From the settings of a house over its plan into the room.
#include "core/helpers/HelpTool.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/NetworkManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "engine/device/Device.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"
#include "screens/selection/Selection.h"
#include "screens/selection/house/HousePanelController.h"
#include "screens/selection/house/HousePanelRoomInfo.h"
#include "screens/selection/house/HousePanelUIInfo.h"
#include "screens/selection/house/HouseSettingController.h"
#include "tests/screens/selection/SelectionTest.h"

namespace {

namespace hand = engine::hand;
using engine::Lower;
using testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;
using namespace Zimbrel_Zaduv;

class HousePlan : public test::SelectionTest {
public:
    HousePlan() {
        const auto seed =
            engine::Node::Parse(engine::files::ReadText(engine::device::ShareFolder() / "seed/database.json"));
        services.Write("Production/default", seed.At("Production").At("default").Json());
        data->jsonUserInformation.jsonUserTutorial.mode3dTutorial_pass = true;
        FirebaseRoomDataManagement::instance->SetUser();
        FirebaseSaveAsManagement::instance->SetUser();
        Zimbrel_Zaduv::ProductController::instance->Setup();
    }

    static HouseSettingController& Settings() { return *Hub().houseSettingController; }
    static HousePanelController& Plan() { return *Settings().housePanelController; }
    /// In the house's first setting.
    void TakeScene(const std::string& room) {
        Projects().dicJsonRoom[room].roomStyles[0].roomStyleLink = "Modern Loft";
    }
    void OpenPlan(const std::string& house_sku) {
        OpenHouse(house_sku);
        Tap("HouseStyle/Start");
    }
    void Continue(const std::string& house_sku, std::string setting, std::string side, std::string room) {
        JsonCardInfo card = CardOf(house_sku);
        card.data_key.houseSetting_key = std::move(setting);
        card.data_key.house_mode_key = std::move(side);
        card.data_key.room_key = std::move(room);
        Hub().SelectHouseByContinue(card);
        Pass(0.3);
    }
    void Enter() {
        hand::Tap("HousePlan/Enter");
        ASSERT_TRUE(StepUntil([&] {
            const auto room = hub->roomController;
            return IsShown("Room") && !IsShown("HouseLoading") && room && room->isRoomSet && room->environmentLoaded &&
                   !hub->screenOverlay_panel->IsActive();
        }));
    }
    void Leave() {
        user->exitRoom = true;
        user->ExitRoom();
        ASSERT_TRUE(StepUntil([] { return IsShown("HousePlan"); }));
        Pass(0.3);
    }
};

class SampleHouse : public HousePlan, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, SampleHouse, testing::Values("H1", "H2", "H3", "H4", "H5"),
                         [](const auto& each) { return each.param; });

TEST_P(SampleHouse, EverySettingSideAndRoomOpensItsOwnSceneAndDesign) {
    const JsonHouse house = Projects().dicJsonHouse[GetParam()];
    const std::string brand = house.masterBrandProject.brandProjectSku, project = house.masterProject.projectSku;
    const auto rooms =
        Projects().jsonHouseStructure.dicRoomStructure[brand + "-" + project + "-" + house.houseSku].list;
    ASSERT_GE(rooms.Count(), 3);
    OpenHouse(house.houseSku);
    for (int setting = 0; setting < house.houseSettings.Count(); ++setting) {
        const std::string name = house.houseSettings[setting].name;
        Tap("HouseStyle/Tabs/\"" + name + "\"");
        Tap("HouseStyle/Start");
        for (const std::string& room_key : rooms)
            for (const std::string button : {"L", "R"}) {
                SCOPED_TRACE(fmt::format("{}, {}, {}", name, room_key, button));
                const JsonRoom& room = Projects().dicJsonRoom[house.houseSku + "-" + room_key];
                hand::Tap("HousePlan/Tabs/" + room.roomFloor);
                hand::Tap("HousePlan/Plans/" + room_key);
                hand::Tap(button == "L" ? "Sides/Left" : "Sides/Right");
                EXPECT_EQ(Plan().current_panel->Owner().LocalScale().x,
                          (button == "R") == (house.housePlan == "R") ? 1 : -1);
                EXPECT_GT(Plan().current_room->text->Owner().ToWorld({1, 0, 0}).x,
                          Plan().current_room->text->Owner().Position().x)
                    << "the caption reads from the left";

                Enter();
                const std::string side = (button == "R") == (house.houseScene == "R") ? "L" : "R";
                const std::string link = room.roomStyles[setting].roomStyleLink,
                                  scenes = Lower(room.houseLink[setting]);
                const AppDataKey expected{"7",         Lower(brand), Lower(project), Lower(house.houseSku), scenes,
                                          Lower(name), setting,      side,           room.roomFloor,        room_key,
                                          link};
                EXPECT_EQ(engine::Write(data->appDataKey), engine::Write(expected));
                const std::string variant = link == "empty" ? "" : Lower(link) + "/";
                const auto pack =
                    Finish(selection::OpenPack(fmt::format("house/{}/room/{}{}", scenes, variant, room_key)));
                EXPECT_EQ(Zimbrel_Zaduv::RoomVisit::instance->activeRoomScene, pack->ScenePaths().front());
                EXPECT_EQ(hub->roomController->currentMirrorMode, side);

                const auto design = services.ReadAs<JsonDefaultValue>(
                    fmt::format("Production/default/house_sku/{}/{}{}/{}/data", expected.house_key,
                                name == "Default" ? "" : Lower(name) + "/", room_key, side));
                const auto skus = [](const List<JsonProductValue>& products) {
                    std::multiset<std::string> all;
                    for (const JsonProductValue& product : products) all.insert(Lower(product.original_sku));
                    return all;
                };
                EXPECT_THAT(design.products, Not(IsEmpty()));
                EXPECT_EQ(skus(Zimbrel_Zaduv::ProductController::instance->GetJsonProductValue()),
                          skus(design.products));

                Leave();
                EXPECT_EQ(Plan().current_room->room_key, room_key);
                std::vector<std::string> errors = TakeErrors();
                std::erase_if(errors, [](const std::string& line) { return engine::Contains(line, "oadScene"); });
                ASSERT_THAT(errors, IsEmpty());
            }
        Tap("HousePlan/Bar/Back");
    }
}

class WayIn : public HousePlan, public testing::WithParamInterface<std::pair<int, int>> {};
INSTANTIATE_TEST_SUITE_P(, WayIn, testing::Values(std::pair(540, 1080), std::pair(1920, 1080), std::pair(1280, 1010)));

/// The plan stands upright in the middle of a wide window, which the loading page then fills.
TEST_P(WayIn, ASecondTapOnEnterRoomDoesNotCancelTheFirst) {
    engine::screen.Resize(GetParam().first, GetParam().second);
    for (const auto way : {engine::Orientation::LandscapeLeft, engine::Orientation::LandscapeRight})
        engine::screen.AllowRotation(way, false);
    OpenPlan("H1");
    const float top = hand::Find("HousePlan/Enter")->OnScreen().Far().y * engine::display.PixelsPerUnit();
    hand::Tap("HousePlan/Enter");
    ASSERT_TRUE(StepUntil([] { return IsShown("HouseLoading"); }));
    EXPECT_GE(hand::Find("HouseLoading/Cancel")->OnScreen().corner.y * engine::display.PixelsPerUnit(), top);
}

TEST_F(HousePlan, SavedDesignsOfThatRoomAndSideAreOfferedFirst) {
    OpenPlan("H1");
    JsonCardInfo card{.data_key = data->appDataKey};
    JsonTaskSaveAs& saved = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("k1");
    saved.keyTask = "k1";
    saved.jsonSaveAs.saveAs_name = "Sunday";
    saved.jsonSaveAs.updated_at = card.updated_date = HelpTool::NowAsStored();
    services.Write(HelpTool::GetSaveAsKey(card.data_key, "Production"), engine::Write(card));
    Pass(0.3);

    Tap("HousePlan/Enter");
    EXPECT_THAT(hand::Read("SavedDesigns"), HasSubstr("Sunday"));
    EXPECT_THAT(events, Not(Contains("LoadRoom")));
    SaveAsController::instance->CloseSaveAs();
    Pass(0.3);
    Tap("Sides/Right");
    Enter();
    EXPECT_THAT(TakeErrors(), testing::Each(testing::AnyOf(HasSubstr("saveImage"), HasSubstr("LoadScene"))));
}

TEST_F(HousePlan, ContinueCardComesBackToItsSettingSideAndRoom) {
    const struct {
        const char *house, *stored, *button;
    } cases[] = {
        {"H1", "R", "R"}, {"H5", "R", "L"}, {"H5", "L", "R"}};  // the scenes of H5 are built for the right side
    for (const auto& [house, stored, button] : cases) {
        Continue(house, "Warm Earth", stored, "Bedroom1");
        EXPECT_EQ(hand::Read("HouseStyle/Words/Room"), "Bedroom 1");
        EXPECT_EQ(hand::Read("HouseStyle/Start"), "Continue");
        for (int visit = 0; visit < 2; ++visit) {
            Tap("HouseStyle/Start");
            const AppDataKey& keys = data->appDataKey;
            EXPECT_EQ(std::tie(Plan().current_mode, keys.house_mode_key), std::tie(button, stored)) << house << visit;
            EXPECT_EQ(std::tie(keys.houseSetting_key, keys.house_floor_key), std::tuple("warm earth", "floor2"));
            EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Bedroom 1");
            Tap("HousePlan/Bar/Back");
        }
    }
}

TEST_F(HousePlan, TheSideThatWasChosenHoldsUntilAnotherHouseIsOpened) {
    OpenPlan("H1");
    Tap("Sides/Right");
    Tap("HousePlan/Bar/Back");
    Tap("HouseStyle/\"Warm Earth\"");
    Tap("HouseStyle/Start");
    EXPECT_EQ(std::tie(Plan().current_mode, data->appDataKey.house_mode_key), std::tuple("R", "R"));
    OpenPlan("H4");
    EXPECT_EQ(Plan().current_mode, "L");
}

TEST_F(HousePlan, ContinueCardOfARoomWithoutAPageComesBackToItUntilAnotherIsChosen) {
    Continue("H1", "default", "L", "foyer");
    EXPECT_EQ(hand::Read("HouseStyle/Start"), "Continue");
    Tap("HouseStyle/Start");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Foyer");
    Tap("HousePlan/Bar/Back");
    Tap("HouseStyle/\"Warm Earth\"");
    EXPECT_EQ(hand::Read("HouseStyle/Start"), "Start design");
    Tap("HouseStyle/Start");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Living Room");
}

TEST_F(HousePlan, AnInspirationLeadsToTheRoomAndSettingOfItsPictures) {
    const struct {
        const char *inspiration, *house, *setting, *room;
    } cases[] = {{"I2", "H3", "default", "bedroom1"}, {"I5", "H1", "blue hour", "livingroom"}};
    for (const auto& [inspiration, house, setting, room] : cases) {
        Hub().SelectHouseByInspiration(Projects().dicJsonInspiration[inspiration]);
        Pass(0.3);
        Tap("HouseStyle/Start");
        const AppDataKey& keys = data->appDataKey;
        EXPECT_EQ(Plan().jsonHouse.houseSku, house);
        EXPECT_EQ(std::tie(keys.houseSetting_key, keys.room_key), std::tuple(setting, room));
        Tap("HousePlan/Bar/Back");
    }
}

TEST_F(HousePlan, TheRoomsBarShowsOnlyWhileSomethingIsFetched) {
    AssetManagement::instance->network->SetProgressBar(ProgressBarManagement::instance);
    OpenPlan("H1");
    held = "house/h1/room/livingroom";
    hand::Tap("HousePlan/Enter");
    EXPECT_TRUE(StepUntil([] { return hand::Find("RoomProgress/Meter") != nullptr; }));
    held.clear();
    ASSERT_TRUE(StepUntil([&] { return IsShown("Room") && !IsShown("HouseLoading"); }));
    Leave();

    hand::Tap("HousePlan/Enter");
    ASSERT_TRUE(StepUntil([] { return IsShown("HouseLoading"); }));
    Step(2);
    EXPECT_FALSE(hand::Find("RoomProgress/Meter"));
    TakeErrors();
}

TEST_F(HousePlan, ContinueCardThatTurnedBackLeavesTheNextHouseAsItIs) {
    Continue("H5", "default", "L", "livingroom");
    Hub().SelectProject("P3");
    hub->CallEvent("SelectProject");
    Pass(0.8);
    Tap("Houses/\"Rawin\"");
    Tap("HouseStyle/Start");
    EXPECT_EQ(Plan().current_mode, "L");
}

TEST_F(HousePlan, UnknownSettingRoomOrFloorGivesTheFirst) {
    Continue("H1", "withdrawn", "L", "attic");
    EXPECT_EQ(data->appDataKey.houseSetting_key, "default");
    EXPECT_EQ(Settings().currentKey_room, "livingroom");

    const struct {
        const char *floor, *room, *floorShown, *roomChosen;
    } cases[] = {{"floor9", "attic", "floor1", "livingroom"},
                 {"0", "foyer", "floor1", "foyer"},
                 {"1", "null", "floor2", "bedroom1"},
                 {"floor2", "foyer", "floor2", "bedroom1"}};
    for (const auto& [floor, room, floorShown, roomChosen] : cases) {
        Plan().CreateHousePanelUI({}, "H1", "L", floor, room);
        Pass(0.3);
        EXPECT_EQ(std::tie(data->appDataKey.house_floor_key, data->appDataKey.room_key),
                  std::tie(floorShown, roomChosen))
            << floor;
    }
}

TEST_F(HousePlan, RoomWithoutASceneIsNeitherShownNorChosenInThatSettingAlone) {
    TakeScene("H1-livingroom");
    OpenPlan("H1");
    EXPECT_FALSE(hand::Find("HousePlan/livingroom"));
    EXPECT_NE(Plan().current_room->room_key, "livingroom");

    Tap("HousePlan/Bar/Back");
    Tap("HouseStyle/\"Warm Earth\"");
    Tap("HouseStyle/Start");
    EXPECT_TRUE(hand::Find("HousePlan/livingroom"));
    EXPECT_EQ(data->appDataKey.room_key, "livingroom");
}

TEST_F(HousePlan, AFloorThatIsOpenedHasOneOfItsRoomsChosen) {
    TakeScene("H1-bedroom1");
    OpenPlan("H1");
    Tap("HousePlan/floor2");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Bedroom 2");
}

TEST_F(HousePlan, RoomIsEnteredOnItsOwnFloorAlsoFromOneThatOffersNone) {
    for (const char* room : {"H1-bedroom1", "H1-bedroom2"}) TakeScene(room);
    OpenPlan("H1");
    Tap("HousePlan/floor2");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Living Room");
    hand::Tap("HousePlan/Enter");
    ASSERT_TRUE(StepUntil([&] { return hub->isLoadingRoom; }));
    EXPECT_EQ(data->appDataKey.house_floor_key, "floor1");
    Zimbrel_Zaduv::RoomVisit::instance->CancelLoadRoom();
}

TEST_F(HousePlan, EveryFloorIsInSightOnAPhoneHeldSideways) {
    OpenPlan("H1");
    engine::screen.Resize(1920, 1080);
    Pass(0.5);
    const auto rightEdge = [](const char* path) {
        const auto [corner, size] = hand::Find(path)->OnScreen();
        return corner.x + size.x;
    };
    EXPECT_LE(rightEdge("HousePlan/floor2"), rightEdge("HousePlan/Tabs"));
}

TEST_F(HousePlan, PlanThatComesLateDoesNotReplaceTheNextHouse) {
    held = "house/h1/ui/h1";
    OpenPlan("H1");
    OpenHouse("H4");
    Settings().StartDesign();
    Pass(0.3);
    held.clear();
    Pass(0.5);
    EXPECT_EQ(Plan().current_panel->houseSku, "H4");
    EXPECT_FALSE(hand::Find("HousePlan/H1"));
    EXPECT_FALSE(hand::Find("PanelProgress/Veil"));
}

TEST_F(HousePlan, AWaitForAPlanCanBeGivenUpAndEndsByItselfWithAReason) {
    held = "house/h1/ui/h1";
    OpenPlan("H1");
    ASSERT_TRUE(StepUntil([] { return hand::Find("PanelProgress/Veil/Card/WayOut"); }, 10));
    Tap("PanelProgress/Veil/Card/WayOut");
    EXPECT_FALSE(hand::Find("PanelProgress/Veil"));
    EXPECT_THAT(ResultPopups(), IsEmpty());

    Tap("HousePlan/Failure/Way");
    ASSERT_TRUE(StepUntil([] { return !hand::Find("PanelProgress/Veil"); }, 65));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("Our server did not answer")));
    TakeErrors();
    Tap("OK");

    held.clear();
    Pass(0.5);
    Tap("HousePlan/Failure/Way");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Living Room");
}

TEST_F(HousePlan, PlanThatCannotBeHadSaysSoAndComesAtTheNextTry) {
    OpenPlan("H4");
    OpenHouse("H1");
    answer = [](const auto&) { return test::MemoryServices::Reply(503); };
    Tap("HouseStyle/Start");
    ASSERT_TRUE(StepUntil([&] { return !ResultPopups().empty(); }));
    Pass(0.3);
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("The plan could not be loaded")));
    Tap("OK");
    EXPECT_FALSE(hand::Find("HousePlan/H4"));
    Finish(Plan().LoadRoom());
    EXPECT_FALSE(hub->isLoadingRoom) << "the room of the house before";

    answer = {};
    Tap("HousePlan/Failure/Way");
    EXPECT_EQ(hand::Read("HousePlan/Choice"), "Current Selection: Living Room");
}

TEST_F(HousePlan, OtherSettingKeepsTheRoomAndNeverShowsTheLatePictureOfTheFirst) {
    held = "roomstyle/default/bedroom1";
    Continue("H1", "default", "L", "bedroom1");
    Tap("HouseStyle/\"Blue Hour\"");
    const auto image = hand::Find("HouseStyle/H1-bedroom1")->Find<engine::Image>();
    const auto own = image->GetSprite();
    ASSERT_TRUE(own && own != data->default_image);
    held.clear();
    Pass(0.5);
    EXPECT_EQ(image->GetSprite(), own);
    EXPECT_EQ(hand::Read("HouseStyle/Words/Style"), "Morning Mist");

    Tap("HouseStyle/Panorama");
    ASSERT_TRUE(desktop.page);
    const std::string bucket = engine::Services().storage + "/zimbrel-360";
    EXPECT_EQ(desktop.page->address, bucket + "/?url=" + bucket + "/images/Beta/360App/H1/bluehour/bedroom1.jpeg");
}

TEST_F(HousePlan, StartDesignTakesTheRoomThatIsSlidingIn) {
    OpenHouse("H1");
    const std::string second = Projects().dicJsonHouse["H1"].houseSettings[0].dicRoomStyle.Keys()[1];
    hand::Find("HouseStyle/Gallery")->Find<engine::Pager>()->Next();
    Step(2);
    Tap("HouseStyle/Start");
    EXPECT_EQ(data->appDataKey.room_key, second);
}

TEST_F(HousePlan, PlanIsCapturedAsItLies) {
    OpenPlan("H1");
    Tap("HousePlan/Right");
    HousePanelUIInfo& plan = *Plan().current_panel;
    const auto floors = plan.houseUISO->dicPanelFloor;
    const auto rooms = plan.houseUISO->dicPanelRoom;
    plan.ApplyHouseUISO();  // it is shown mirrored, and the upper floor has never been shown
    for (const auto& [key, floor] : floors) {
        const JsonPanelFloor& captured = plan.houseUISO->dicPanelFloor[key];
        EXPECT_EQ(captured.image, floor.image) << key;
        EXPECT_EQ(captured.image_mirrored, floor.image_mirrored) << key;
    }
    for (const auto& [key, room] : rooms) {
        const JsonPanelRoom& captured = plan.houseUISO->dicPanelRoom[key];
        EXPECT_EQ(captured.name, room.name);
        EXPECT_EQ(captured.image, room.image) << key;
        EXPECT_EQ(captured.rectPanel.anchorMin, room.rectPanel.anchorMin) << key;
    }

    Tap("HousePlan/floor2");
    const JsonRectTransform before = rooms["bedroom1"].rectPanel;
    hand::Find("HousePlan/bedroom1")->SetAnchoredPosition({30, 0});
    EXPECT_THROW(plan.WriteHouseUISO(), std::exception) << "the record has these keys";

    plan.ApplyHouseUISO();
    EXPECT_EQ(plan.houseUISO->dicPanelFloor["floor2"].room_names.list, floors["floor2"].room_names.list);
    const JsonRectTransform after = plan.houseUISO->dicPanelRoom["bedroom1"].rectPanel;
    EXPECT_EQ(after.anchorMin, before.anchorMin);
    EXPECT_NEAR(after.anchoredPosition3d.x, 30, 0.01);
}

}  // namespace
