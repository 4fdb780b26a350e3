/// A customer's own room in the whole product, and the same customer's other device, which writes past the client.
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/records/Designs.h"
#include "core/state/DataManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/objects/World.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/PointerRouter.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/editing/undo/UndoState.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"
#include "room/visit/RoomVisit.h"
#include "screens/account/ZimbrelLogin.h"
#include "services/Backend.h"
#include "tests/support/AppTest.h"

#include <random>

namespace {

using testing::HasSubstr;

class OpenRoomTest : public test::AppTest {
protected:
    void SetUp() override {
        user = SignInNew();
        path = PathOf(user);
    }
    static std::string PathOf(const test::MemoryServices::User& of) {
        return fmt::format("Production/user/{}/data/default/b-1/p1/h1/livingroom/L/recontinue", of.id);
    }
    void Enter() {
        Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
        ASSERT_TRUE(StepUntil([] { return IsShown("FeatureBar/Furniture"); }));
        Pass(3);
        if (IsShown("ViewLesson/Exit")) Tap("ViewLesson/Exit");
    }
    void PlaceSofa() {
        Tap("FeatureBar/Furniture"), Tap("Products/\"Rin 3-seat sofa\""), Tap("ProductInfo/Use");
        Pass(5);
        if (IsShown("ProductLesson/Exit")) Tap("ProductLesson/Exit");
    }
    void Place() {
        PlaceSofa();
        LetGo();
        Pass(2);
    }
    static void LetGo() { TouchController::instance->ResetCurrentITouchable(false); }
    static std::size_t PiecesHere() { return engine::world.FindAll<FurnitureGameObject>().size(); }
    JsonDefaultValue Stored() const { return services.ReadAs<JsonDefaultValue>(path); }
    std::size_t Pieces() const { return Stored().products.size(); }
    /// On the other device somebody moves the first piece, and brings four more.
    void EditThere() {
        JsonDefaultValue design = Stored();
        design.products.at(0).position.y += 1;
        for (int i = 1; i <= 4; ++i) {
            JsonProductValue piece = design.products.at(0);
            piece.position.y += float(i);
            piece.name = HelpTool::NewKey();
            design.products.push_back(piece);
        }
        design.edits.push_back(HelpTool::NewKey() + "@tablet");
        services.Write(path, engine::Write(design));
    }
    /// Her saved designs of the room.
    static auto Named() {
        const auto& cards = Zimbrel_Zaduv::DataManagement::instance->jsonUserValue.dicJsonCard_saveas;
        EXPECT_EQ(cards.Count(), 1);
        return cards.Values()[0].jsonDicTaskSaveAs.dicJsonTaskSaveAs;
    }
    void ExpectKeptAside(const JsonDefaultValue& theirs) {
        EXPECT_THAT(TakePopup(), HasSubstr("“Before it was replaced”"));
        const auto named = Named().Values();
        ASSERT_THAT(named, testing::SizeIs(1));
        EXPECT_EQ(Fingerprint(named[0].jsonSaveAs.jsonDefaultValue), Fingerprint(theirs));
    }
    static Ref<FurnitureGameObject> Chosen() { return TouchController::instance->current.As<FurnitureGameObject>(); }
    void ChangePasswordElsewhere() { services.Backend().accounts.SetPassword(user.id, "another-one", ""); }
    void ExpectSignOut() {
        EXPECT_THAT(TakePopup(), HasSubstr("will be saved once you sign in"));
        TakeErrors();
    }

    test::MemoryServices::User user;
    std::string path;
};

TEST_F(OpenRoomTest, FollowsTheOtherDeviceAlsoWhileAPieceIsChosenAndUndoTakesBackOnlyWhatWasDoneHere) {
    Enter();
    PlaceSofa();
    const std::size_t pieces = Pieces();
    const auto sofa = Chosen();
    EditThere();
    const std::string theirs = services.Read(path);
    Pass(1);
    EXPECT_EQ(PiecesHere(), pieces) << "the other may be in the middle of something";
    for (int frames = 0; frames < 300; ++frames, Step()) ASSERT_FALSE(IsShown("Overlay"));
    EXPECT_EQ(PiecesHere(), pieces + 4);
    EXPECT_TRUE(sofa && sofa == Chosen());
    Pass(30);
    EXPECT_EQ(services.Read(path), theirs) << "who follows stores nothing";

    Tap("History/Undo");
    Pass(5);
    EXPECT_EQ(PiecesHere(), pieces + 3);
    EXPECT_EQ(Pieces(), pieces + 3);
}

TEST_F(OpenRoomTest, APieceThatTheOtherDeviceMovesStaysChosen) {
    Enter();
    PlaceSofa();
    JsonDefaultValue design = Stored();
    const std::string sofa = Chosen()->Record().name;
    JsonProductValue& there = *std::ranges::find(design.products, sofa, &JsonProductValue::name);
    there.position.y += 0.5f;
    services.Write(path, engine::Write(design));
    const std::string theirs = services.Read(path);
    Pass(10);
    ASSERT_TRUE(Chosen());
    EXPECT_EQ(Chosen()->Record().name, sofa);
    EXPECT_FLOAT_EQ(Chosen()->Record().position.y, there.position.y);
    LetGo();
    Pass(10);
    EXPECT_EQ(services.Read(path), theirs) << "to have it chosen is no edit";
}

TEST_F(OpenRoomTest, IsNeitherSavedByNameNorOrderedWithoutTheDesignThatIsStillToCome) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "livingroom/L"); };
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    EXPECT_THAT(TakePopup(), HasSubstr("has not arrived yet"));
    Tap("ViewLesson/Exit");
    Tap("FeatureBar/ToPreview"), Pass(1), Tap("Preview/Order");
    EXPECT_THAT(TakePopup(), HasSubstr("has not arrived yet"));
    Tap("Preview/Bar/Back"), Pass(1);
    Tap("More"), Tap("Commands/Save"), Type("Naming/Name", "Calm"), Tap("Naming/Create");
    EXPECT_THAT(TakePopup(), HasSubstr("has not arrived yet"));
    services.hold = {};
    Pass(10);
    Tap("Naming/Create"), Pass(3);
    EXPECT_GT(PiecesHere(), 0u);
    EXPECT_EQ(Named().Values().at(0).jsonSaveAs.jsonDefaultValue.products.size(), PiecesHere());
    TakeErrors();
}

TEST_F(OpenRoomTest, ThePreviewHasItsWayBackAlsoInAMaximisedWindowOfAWideMonitor) {
    engine::screen.Resize(2560, 1016);
    Enter();
    Tap("FeatureBar/ToPreview"), Tap("Preview/Bar/Back");
    EXPECT_TRUE(StepUntil([] { return IsShown("FeatureBar/ToPreview"); }));
}

TEST_F(OpenRoomTest, AnImpatientSecondTapOnPreviewDoesNotOrder) {
    engine::screen.Resize(540, 1080);
    Enter();
    engine::pointerRouter.mindsDoubleClicks = true;
    const Vector2 preview = engine::hand::Reach("FeatureBar/ToPreview");
    const auto tap = [&] { engine::input.Press(preview), Step(2), engine::input.Release(), Step(2); };
    tap();
    ASSERT_TRUE(StepUntil([] { return IsShown("Preview/Order"); }));
    tap();
    Pass(1);
    EXPECT_TRUE(IsShown("Preview/Order"));
    tap();
    Pass(1);
    EXPECT_FALSE(IsShown("Preview/Order")) << "it comes to lie at the same place";
}

class LateDesign : public OpenRoomTest, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, LateDesign, testing::Values(1, 60));  // frames: its pictures are being taken, or shown

TEST_P(LateDesign, IsInThePreviewThatWasOpenedBefore) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "livingroom/L"); };
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    TakePopup();
    Tap("ViewLesson/Exit"), engine::hand::Tap("FeatureBar/ToPreview"), Step(GetParam());
    services.hold = {};
    Pass(15);
    EXPECT_THAT(Read("Preview"), testing::Not(HasSubstr("\n0 THB")));
    Tap("Preview/Guide");
    EXPECT_THAT(Read("ProductList"), testing::Not(HasSubstr("no products")));
    TakeErrors();
}

TEST_F(OpenRoomTest, ThePreviewsPicturesEndAboveItsWordsAlsoInHalfOfADesktopAndBeginRightBelowItsBar) {
    engine::screen.Resize(960, 1010);
    Enter();
    Tap("FeatureBar/ToPreview"), Pass(1);
    const auto place = [](const char* part) { return engine::hand::Find(part)->OnScreen(); };
    for (const int height : {1010, 1280, 1536}) {
        engine::screen.Resize(960, height);
        Step();
        EXPECT_GE(place("Preview/Shots").corner.y, place("Preview/Summary").Far().y) << height;
        const Vector2 picture = place("Preview/Gallery").size;
        EXPECT_NEAR(picture.x / picture.y, 1.778f, 0.01f) << height << ": there are bands beside it";
    }
}

TEST_F(OpenRoomTest, ADesignThatComesLateAndCannotBeReadIsNotWaitedForAnyLonger) {
    services.Write(path, R"({"materials": 5})");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "livingroom/L"); };
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    EXPECT_THAT(TakePopup(), HasSubstr("has not arrived yet"));
    Tap("ViewLesson/Exit");
    Place();
    services.hold = {};
    EXPECT_THAT(TakePopup(), HasSubstr("cannot be read"));
    Tap("More"), Tap("Commands/Save"), Type("Naming/Name", "Calm"), Tap("Naming/Create"), Pass(3);
    EXPECT_EQ(Named().Count(), 1);
    TakeErrors();
}

TEST_F(OpenRoomTest, WhoLooksAtASavedDesignLeavesOneThatCannotBeReadAsItIs) {
    services.Write(path, R"({"materials":5})");
    services.Write("Production/default/house_sku", "null");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "livingroom/L"); };
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    TakePopup();
    Tap("ViewLesson/Exit");
    services.hold = {};
    EXPECT_THAT(TakePopup(), HasSubstr("It stays stored as it is"));
    Pass(5);
    RoomController::instance->LoadUserRoomData(JsonDefaultValue{.products = {{.original_sku = "SF001"}}}, "k1");
    Pass(5);
    EXPECT_EQ(PiecesHere(), 1u);
    EXPECT_EQ(services.Read(path), R"({"materials":5})");
    TakeErrors();
}

TEST_F(OpenRoomTest, AnEmptiedOneThatComesLateKeepsThePieceThatIsPutInNext) {
    JsonDefaultValue emptied;
    emptied.edits = {"a@a@tablet"};
    services.Write(path, engine::Write(emptied));
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "livingroom/L"); };
    Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
    TakePopup();
    Tap("ViewLesson/Exit");
    services.hold = {};
    ASSERT_TRUE(StepUntil([] { return RoomController::instance->role == DesignRole::Latest; }, 60));
    Place();
    Pass(5);
    EXPECT_EQ(PiecesHere(), 1u);
    TakeErrors();
}

TEST_F(OpenRoomTest, OpensAlsoWhereItsScenesHaveMovedToAnotherHouse) {
    Tap("Recommended/Cell"), Tap("HouseStyle/Start");
    Zimbrel_Zaduv::DataManagement::instance->appDataKey.houseLink_key = "h99";  // as in an older card
    Tap("HousePlan/Enter");
    EXPECT_TRUE(StepUntil([] { return IsShown("FeatureBar/Furniture"); }));
}

TEST_F(OpenRoomTest, HasTheScenesOfItsOwnSettingAlsoAfterAMove) {
    const auto& data = *Zimbrel_Zaduv::DataManagement::instance;
    JsonRoom& room = data.patch->jsonZimbrel.jsonControlProject.dicJsonRoom["H1-livingroom"];  // of three settings
    room.houseLink = {"H1", "H4", "H1"};
    AppDataKey card{.house_key = "h1", .houseLink_key = "h99", .room_key = "livingroom"};
    const std::pair<const char*, const char*> scenes[] = {{"default", "h1"}, {"warm earth", "h4"}, {"no more", "h1"}};
    for (const auto& [setting, house] : scenes) {
        card.houseSetting_key = setting;
        EXPECT_EQ(WithPresentScenes(card).houseLink_key, house) << setting;
    }
    room.houseLink = {"H1", "H1", "H1"};
    card.houseLink_key = "h4";
    EXPECT_EQ(WithPresentScenes(card).houseLink_key, "h4") << "the scenes of a setting that is offered no more";
}

TEST_F(OpenRoomTest, TakesNothingOutOfAHandAndNothingThatIsOnTrial) {
    Enter();
    PlaceSofa();
    const std::size_t pieces = Pieces();
    engine::input.Press(engine::screen.Size() / 2);
    EditThere();
    Pass(10);
    EXPECT_EQ(PiecesHere(), pieces);
    engine::input.Release();
    Pass(5);
    EXPECT_EQ(PiecesHere(), pieces + 4);

    UndoController::instance->edit.Begin(*Chosen());
    Chosen()->Owner().SetPosition({0, 0, 0.01f});
    EditThere();
    Pass(10);
    EXPECT_EQ(PiecesHere(), pieces + 4);
    LetGo();
    Pass(10);
    EXPECT_EQ(PiecesHere(), pieces + 8);
}

TEST_F(OpenRoomTest, PreviewAndOrderAreOfWhatIsStoredByThen) {
    Enter();
    PlaceSofa();
    EditThere();
    Step(3);
    Tap("FeatureBar/ToPreview");
    ASSERT_TRUE(StepUntil([] { return IsShown("Preview/Order"); }));
    const auto order = JsonRender::CreateFromJSON(Zimbrel_Zaduv::ProductController::instance->GetJsonRender());
    EXPECT_EQ(order.products.size(), Pieces());
}

TEST_F(OpenRoomTest, WhatBothHaveDoneWhileOneWasOfflineIsThereAndNobodyIsAsked) {
    Enter();
    PlaceSofa();
    const std::size_t pieces = Pieces();
    services.isDown = true;
    Tap("History/Undo");
    Pass(600);
    EXPECT_TRUE(IsShown("NotSaved"));
    EditThere();
    services.isDown = false;
    Pass(20);
    EXPECT_EQ(Pieces(), pieces + 3);
    EXPECT_EQ(PiecesHere(), pieces + 3);
    EXPECT_FALSE(IsShown("NotSaved"));
    TakeErrors();
}

TEST_F(OpenRoomTest, WhatWasDoneWithoutALineIsKeptAsideWhereTheOtherDeviceHasReplacedTheRoom) {
    Enter();
    Place();
    JsonDefaultValue theirs = Stored();
    services.isDown = true;
    Place();
    const JsonDefaultValue ours = Zimbrel_Zaduv::ProductController::Snapshot();
    theirs.products.resize(1);
    theirs.edits.push_back("a@a@tablet");
    services.Write(path, engine::Write(theirs));
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "/save/saveas"); };
    services.isDown = false;
    Pass(10);  // it stays in sight until it is kept
    EXPECT_EQ(Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot()), Fingerprint(ours));
    services.hold = {};
    EXPECT_THAT(TakePopup(), HasSubstr("“From this device”"));
    Pass(10);
    EXPECT_EQ(Fingerprint(Named().Values().at(0).jsonSaveAs.jsonDefaultValue), Fingerprint(ours));
    EXPECT_EQ(Fingerprint(Stored()), Fingerprint(theirs));
    EXPECT_EQ(Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot()), Fingerprint(theirs));
    TakeErrors();
}

TEST_F(OpenRoomTest, ADesignWaitsForItsUserWhoeverSignsInBefore) {
    Enter();
    ChangePasswordElsewhere();
    PlaceSofa();
    ExpectSignOut();
    EXPECT_EQ(services.Read(path), "null");
    const auto other = services.AddUser("mai@example.com", secret);
    services.Write(fmt::format("Production/user/{}/user_information/first_pass", other.id), "true");
    services.intercept = [this](const engine::HttpRequest& request) {
        EXPECT_THAT(request.url, testing::Not(HasSubstr(path))) << "asked by somebody else";
        return std::optional<engine::TransferEnd>();
    };
    SignIn("mai@example.com");
    Pass(60);
    EXPECT_EQ(services.Read(PathOf(other)), "null");
    services.intercept = nullptr;
    Tap("Head/Menu"), Tap("SideMenu/SignOut");
    SignIn("nok@example.com", "another-one");
    Pass(5);
    EXPECT_GT(Pieces(), 1u);
}

TEST_F(OpenRoomTest, AnEditOfAnEndedSessionIsJoinedWithTheOtherDevicesWork) {
    Enter();
    PlaceSofa();
    const std::size_t pieces = Pieces();
    ChangePasswordElsewhere();
    Tap("History/Undo");
    ExpectSignOut();
    EditThere();
    Pass(3600);
    EXPECT_FALSE(IsShown("NotSaved"));
    SignIn("nok@example.com", "another-one");
    Pass(20);
    EXPECT_EQ(Pieces(), pieces + 3);
    Enter();
    EXPECT_EQ(PiecesHere(), Pieces());
    TakeErrors();  // the room's scene was loaded anew
}

TEST_F(OpenRoomTest, ASavedDesignThatIsFetchedAfterClearingAwayIsHerRoomAlsoTheNextDay) {
    Enter();
    Place();
    const JsonDefaultValue saved = Stored();
    for (const auto begin : {&RoomController::ClearUserRoomData, &RoomController::ResetUserRoomData}) {
        (*RoomController::instance.*begin)();
        Pass(5);
        EXPECT_NE(Fingerprint(Stored()), Fingerprint(saved));
        RoomController::instance->LoadUserRoomData(saved, "k1");
        Pass(5);
        EXPECT_EQ(Fingerprint(Stored()), Fingerprint(saved));
        Place();
        EXPECT_GT(Pieces(), saved.products.size());
        EXPECT_FALSE(IsShown("ResultPopup/OK"));
    }
    RoomController::instance->ClearUserRoomData();
    RoomController::instance->LoadUserRoomData(saved, "k1");
    Pass(5);
    RoomController::instance->LoadUserRoomData(JsonDefaultValue(), "k2");
    Pass(5);
    EXPECT_EQ(Pieces(), 0u) << "she has tried one after the other";
    ExpectKeptAside(saved);  // it is not among the named ones

    RoomController::instance->LoadUserRoomData(saved, "k1");
    Pass(5);
    Place();
    Tap("History/Undo");
    Pass(5);
    RoomController::instance->LoadUserRoomData(JsonDefaultValue(), "k2");
    Pass(5);
    EXPECT_EQ(Fingerprint(Stored()), Fingerprint(saved)) << "she has begun to work with it, and now only looks";
}

TEST_F(OpenRoomTest, WhoCouldNotLoadWhatTheOtherDeviceHasSavedDoesNotSaveOverItUnseen) {
    Enter();
    Place();
    Tap("More"), Tap("Commands/Save"), Type("Naming/Name", "Calm"), Tap("Naming/Create"), Pass(3);
    const std::string place = HelpTool::GetSaveAsKey(RoomController::instance->roomKey, "Production");
    auto card = services.ReadAs<JsonCardInfo>(place);
    JsonTaskSaveAs theirs = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Values()[0];
    theirs.jsonSaveAs.jsonDefaultValue.products.push_back({.original_sku = "SF003"});  // this device lacks it
    card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Set(theirs.keyTask, theirs);
    services.Write(place, engine::Write(card));
    Tap("More"), Tap("Commands/Load"), Pass(2);
    services.isDown = true;
    Tap("Designs/\"Calm\""), Tap("Choosing/Done");
    EXPECT_THAT(TakePopup(), HasSubstr("could not be loaded"));
    services.isDown = false;
    Pass(20);
    Place();
    Tap("More"), Tap("Commands/Save"), Pass(2), Tap("Choosing/Done"), Pass(5);
    ASSERT_EQ(Named().Count(), 2);
    EXPECT_EQ(Fingerprint(Named().Values()[1].jsonSaveAs.jsonDefaultValue),
              Fingerprint(theirs.jsonSaveAs.jsonDefaultValue));
    TakeErrors();
}

/// She furnishes the room here, goes Home, opens a saved design of it, and edits that.
class SavedDesignFromHome : public OpenRoomTest {
protected:
    void SetUp() override {
        OpenRoomTest::SetUp();
        Enter();
        Place();
        saved = Stored();
        Place();
    }
    void Leave() {
        Tap("Room/Back");
        Pass(1);
        if (IsShown("SaveReminder/Leave")) Tap("SaveReminder/Leave");
        Pass(2);
    }
    void Open() { Open(saved, "k1"); }
    void Open(std::optional<JsonDefaultValue> design, const std::string& key) {
        Zimbrel_Zaduv::DataManagement::instance->appDataKey = saved.data_key;
        Zimbrel_Zaduv::RoomVisit::instance->LoadRoom(std::move(design), key);
        ASSERT_TRUE(StepUntil([] { return IsShown("FeatureBar/Furniture"); }));
        Pass(3);
    }
    void OpenAndEdit() {
        Open();
        Place();
        TakeErrors();  // the room's scene was loaded anew
    }
    JsonDefaultValue saved;
};

TEST_F(SavedDesignFromHome, LeavesWhatWasDoneHereSinceAmongTheSavedOnes) {
    Leave();
    const JsonDefaultValue own = Stored();
    OpenAndEdit();
    ExpectKeptAside(own);
}

TEST_F(SavedDesignFromHome, IsHerOwnRoomWhereThatHasNotChangedSince) {
    saved = Stored();
    Leave();
    Open();
    EditThere();
    Place();
    EXPECT_FALSE(IsShown("ResultPopup/OK"));
    EXPECT_EQ(Pieces(), saved.products.size() + 4 + 1);
    TakeErrors();
}

TEST_F(SavedDesignFromHome, IsHerRoomAtOnceWhereSheHasClearedThatAway) {
    for (const auto begin : {&RoomController::ClearUserRoomData, &RoomController::ResetUserRoomData}) {
        (*RoomController::instance.*begin)();
        Pass(5);
        Leave();
        EXPECT_NE(Fingerprint(Stored()), Fingerprint(saved));
        Open();
        EXPECT_EQ(Fingerprint(Stored()), Fingerprint(saved));
    }
    Leave();
    Open(std::nullopt, "");
    RoomController::instance->LoadUserRoomData(JsonDefaultValue(), "k2");
    Pass(5);
    EXPECT_EQ(Fingerprint(Stored()), Fingerprint(saved)) << "by now it is hers, and she only looks";
    TakeErrors();  // the room's scene was loaded anew
}

TEST_F(SavedDesignFromHome, LeavesWhatTheOtherDeviceHasJustPutIntoTheEmptiedRoom) {
    RoomController::instance->ClearUserRoomData();
    Pass(5);
    JsonDefaultValue theirs = Stored();
    theirs.products = {saved.products[0]};
    theirs.edits.push_back("a@tablet");
    services.Write(path, engine::Write(theirs));
    Pass(1);
    RoomController::instance->LoadUserRoomData(saved, "k1");
    Pass(5);
    EXPECT_EQ(Pieces(), 1u);
}

/// An edit from here may arrive after it, and an older version lists no edits.
class WorkOfTheOtherDevice : public SavedDesignFromHome, public testing::WithParamInterface<std::tuple<bool, bool>> {};
INSTANTIATE_TEST_SUITE_P(, WorkOfTheOtherDevice, testing::Combine(testing::Bool(), testing::Bool()));

TEST_P(WorkOfTheOtherDevice, IsKeptWhereASavedDesignReplacesIt) {
    const auto [isBeforeALateEdit, isOfAnOlderVersion] = GetParam();
    services.isDown = isBeforeALateEdit;
    if (isBeforeALateEdit) Place();
    Leave();
    EditThere();
    if (isOfAnOlderVersion) services.Write(path + "/edits", "null");
    services.isDown = false;
    Pass(30);
    const JsonDefaultValue there = Stored();
    OpenAndEdit();
    ExpectKeptAside(there);
}

/// She has furnished the room, and looks at an older design of it.
class OnlyLooking : public OpenRoomTest {
protected:
    void SetUp() override {
        OpenRoomTest::SetUp();
        Enter();
        Place();
        const JsonDefaultValue older = Stored();
        Place(), Place();
        own = Fingerprint(Stored());
        LookAt(older);
    }
    void LookAt(const JsonDefaultValue& design) {
        RoomController::instance->LoadUserRoomData(design, "k1");
        Pass(5);
        ASSERT_EQ(Fingerprint(Stored()), own);
    }
    void Take(const char* way) {
        Tap(way);
        Pass(5);
    }
    void ReplaceWhatIsDoneThere() {
        EditThere();
        Pass(5);
        Place();
        TakePopup();
        Take("History/Undo");
    }
    std::string own;
};

TEST_F(OnlyLooking, AnEditThatIsTakenBackLeavesTheRoomsOwn) {
    Place();
    TakePopup();
    const std::string edited = Fingerprint(Stored());
    EXPECT_NE(edited, own);
    Take("History/Undo");
    EXPECT_EQ(Fingerprint(Stored()), own);
    Take("History/Redo");
    EXPECT_EQ(Fingerprint(Stored()), edited);
    Take("History/Undo");
    EXPECT_EQ(Fingerprint(Stored()), own);

    LookAt({});
    Place();
    Take("History/Undo");
    EXPECT_EQ(Fingerprint(Stored()), own);
    EXPECT_FALSE(RoomController::instance->HasChanged());
}

TEST_F(OnlyLooking, TheRoomsOwnIsKeptAsideAgainAfterAnEditThatWasTakenBack) {
    Place();
    TakePopup();
    Take("History/Undo");
    const JsonDefaultValue unseen = Stored();
    services.Write(HelpTool::GetSaveAsKey(RoomController::instance->roomKey, "Production"), "null");  // she tidies up
    Place();
    ExpectKeptAside(unseen);
}

TEST_F(OnlyLooking, WhatTheOtherDeviceDoesMeanwhileIsKeptAsideByName) {
    EditThere();
    const JsonDefaultValue theirs = Stored();
    Pass(5);
    Place();
    EXPECT_NE(Fingerprint(Stored()), Fingerprint(theirs));
    ExpectKeptAside(theirs);
    Take("History/Undo");
    EXPECT_EQ(Fingerprint(Stored()), Fingerprint(theirs));

    JsonDefaultValue design = Stored();
    design.edits.push_back("the same again@tablet");
    services.Write(path, engine::Write(design));
    Pass(5);
    Place();
    EXPECT_NE(Fingerprint(Stored()), Fingerprint(theirs));
    EXPECT_FALSE(IsShown("ResultPopup/OK")) << "it is among the saved designs";
    EXPECT_EQ(Named().Count(), 1);
}

TEST_F(OnlyLooking, BothAreKeptAsideWhereTheOtherDeviceReplacesTheRoomInTheSameMoment) {
    JsonDefaultValue theirs = Stored();
    theirs.products.resize(1);
    theirs.edits.push_back("a@a@tablet");
    bool hasReplaced = false;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "PUT" && engine::Contains(request.url, "recontinue") && !std::exchange(hasReplaced, true))
            services.Write(path, engine::Write(theirs));
        return {};
    };
    Place();
    Pass(5);
    std::vector<std::string> kept;
    for (const JsonTaskSaveAs& design : Named().Values())
        kept.push_back(Fingerprint(design.jsonSaveAs.jsonDefaultValue));
    EXPECT_THAT(kept, testing::ElementsAre(own, Fingerprint(theirs)));
}

TEST_F(OnlyLooking, WhoStartsOverFromThereHasTheRoomsOwnAmongTheSavedOnes) {
    const JsonDefaultValue unseen = Stored();
    RoomController::instance->ResetUserRoomData();
    Pass(5);
    ExpectKeptAside(unseen);
}

TEST_F(OnlyLooking, WhatIsKeptAsideDayAfterDayTakesNoPlaceOfHerOwn) {
    JsonCardInfo card;
    auto& designs = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs;
    for (const char* key : {"1", "2", "3", "4", "5"})
        designs.Add(key, {key, {.saveAs_name = "Hers", .dicAssetManifest = {{"its picture", {}}}}});
    designs.Add("first", {"first", {.saveAs_name = engine::PhraseOf("designs.aside").th}});
    services.Write(HelpTool::GetSaveAsKey(RoomController::instance->roomKey, "Production"), engine::Write(card));
    SaveAsController::instance->saveas_limit = 2;
    for (int day = 1; day <= 5; ++day) {
        ReplaceWhatIsDoneThere();
        EXPECT_EQ(Named().Count(), 5 + std::min(1 + day, 4));
        EXPECT_EQ(Named().ContainsKey("first"), day < 4) << "it is as empty as hers";
    }
}

TEST_F(OnlyLooking, TheCopyThatSheMissesLeastMakesRoom) {
    const auto large = [](char look) { return std::string(40, look); };
    struct {
        const char* what;
        std::vector<std::string> copies;  // the oldest first; a letter is a piece that her own has not, and its look
        std::string leaving;
    } const cases[] = {
        {"one try among evenings goes", {"aaaa", "bbbb", "cccc", "d"}, "d"},
        {"this evening stays, though it is shorter", {"aaaa", "bbbb", "cccc", "ddd"}, "aaaa"},
        {"an evening stays where she went on with another room since", {"aaaa", "bbbc", "bbbd", "bbbe"}, "bbbc"},
        {"what has just come stays, however small", {large('a'), large('b'), large('c'), large('d')}, large('a')},
    };
    SaveAsController::instance->saveas_limit = 2;
    for (const auto& [what, copies, leaving] : cases) {
        const JsonDefaultValue hers = Stored();
        JsonCardInfo card;
        auto& designs = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs;
        designs.Add("hers", {"hers", {.saveAs_name = "Hers", .jsonDefaultValue = hers}});
        for (const std::string& copy : copies) {
            JsonDefaultValue design = hers;
            for (std::size_t number = 0; number < copy.size(); ++number) {
                JsonProductValue& piece = design.products.emplace_back(hers.products.at(0));
                piece.name = std::to_string(number);
                piece.position.y += float(copy[number]);
            }
            const std::string name = engine::PhraseOf("designs.replaced").en;
            designs.Add(copy, {copy, {.saveAs_name = name, .jsonDefaultValue = design}});
        }
        services.Write(HelpTool::GetSaveAsKey(RoomController::instance->roomKey, "Production"), engine::Write(card));
        ReplaceWhatIsDoneThere();
        EXPECT_EQ(Named().Count(), 5) << what;
        EXPECT_FALSE(Named().ContainsKey(leaving)) << what;
    }
}

TEST_F(OnlyLooking, WhatSheLooksAtMakesNoPlaceForWhatIsKeptAside) {
    SaveAsController::instance->saveas_limit = 2;
    for (int day = 1; day <= 4; ++day) ReplaceWhatIsDoneThere();
    const JsonTaskSaveAs oldest = Named().Values()[0];
    RoomController::instance->LoadUserRoomData(oldest.jsonSaveAs.jsonDefaultValue, oldest.keyTask);
    Pass(5);
    ReplaceWhatIsDoneThere();
    EXPECT_EQ(Named().Count(), 4);
    EXPECT_TRUE(Named().ContainsKey(oldest.keyTask));
}

TEST_F(OnlyLooking, AnEditThatIsTakenBackWithoutALineChangesNothingTheNextMorning) {
    const JsonDefaultValue older = Zimbrel_Zaduv::ProductController::Snapshot();
    const auto editAndUndo = [&] {
        Place();
        Take("History/Undo");
    };
    services.isDown = true;
    editAndUndo();
    EditThere();
    const std::string evening = Fingerprint(Stored());
    services.isDown = false;
    Pass(30);
    EXPECT_EQ(Fingerprint(Stored()), evening);
    EXPECT_FALSE(IsShown("ResultPopup/OK"));

    services.isDown = true;
    Pass(1);
    RoomController::instance->ClearUserRoomData();
    Place();
    RoomController::instance->LoadUserRoomData(older, "k1");
    Pass(5);
    editAndUndo();
    services.isDown = false;
    Pass(30);
    EXPECT_EQ(Pieces(), 1u) << "that she has begun anew is not taken back";
    TakeErrors();
}

/// She empties the room while somebody works there on the other device.
class Emptying : public OpenRoomTest {
protected:
    void SetUp() override {
        OpenRoomTest::SetUp();
        Enter();
        PlaceSofa();
        LetGo();
        Pass(2);
        EditThere();
    }
    /// Once the old room is on its way to the saved designs.
    void Meanwhile(std::function<void()> act) {
        bool hasActed = false;
        services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            const bool isIt = request.method == "PUT" && engine::Contains(request.url, "/save/saveas/");
            if (isIt && !std::exchange(hasActed, true)) act();
            return {};
        };
        RoomController::instance->ClearUserRoomData();
        ASSERT_TRUE(StepUntil([&] { return hasActed; }));
        services.intercept = {};
    }
};

TEST_F(Emptying, TellsOnceOfTheOldRoomHoweverLongTheOtherGoesOn) {
    Meanwhile([this] { EditThere(); });
    EXPECT_THAT(TakePopup(), HasSubstr("“Before it was replaced”"));
    Pass(1);
    EXPECT_EQ(Pieces(), 0u);
    RoomController::instance->ResetUserRoomData();
    Pass(5);
    EXPECT_GT(Pieces(), 0u);
    EXPECT_FALSE(IsShown("ResultPopup/OK"));
}

TEST_F(Emptying, TellsNobodyElseOfTheOldRoom) {
    Meanwhile([] { Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut(); });
    Pass(5);
    EXPECT_FALSE(IsShown("ResultPopup/OK"));
    SignIn("nok@example.com");
    EXPECT_THAT(TakePopup(), HasSubstr("“Before it was replaced”"));
    EXPECT_EQ(Zimbrel_Zaduv::DataManagement::instance->jsonUserValue.dicJsonCard_saveas.Count(), 1);
    EXPECT_EQ(Pieces(), 0u);
    TakeErrors();
}

/// Else an edit that is taken back would bring the older room back.
TEST_F(OnlyLooking, WhoStartsOverOrSavesHasDecided) {
    const auto editAndUndo = [&] {
        Pass(5);
        const std::string decided = Fingerprint(Stored());
        EXPECT_NE(decided, own);
        Place();
        Take("History/Undo");
        EXPECT_EQ(Fingerprint(Stored()), decided);
    };
    Place();
    TakePopup();
    RoomController::instance->CountAsSaved();
    editAndUndo();
    RoomController::instance->ResetUserRoomData();
    editAndUndo();
    RoomController::instance->CountAsSaved();  // as if she had entered it so
    Place();
    RoomController::instance->ResetUserRoomData();
    editAndUndo();
    RoomController::instance->ClearUserRoomData();
    editAndUndo();
}

struct SomeEdit : UndoState {
    explicit SomeEdit(Ref<GameObject> target) : UndoState(target) {}
    void Undo() override {}
    void Redo() override {}
};

/// Edits, outages, ended sessions, killed programs and another user, in any order. This device moves one piece, the
/// other device another.
class TwoDevicesAtOneRoom : public OpenRoomTest, public testing::WithParamInterface<int> {
protected:
    static bool IsInRoom() { return IsShown("FeatureBar/Furniture"); }
    /// Where both pieces are, as millimetres above the floor.
    static std::pair<int, int> PlacesIn(const JsonDefaultValue& design) {
        const auto height = [&](const std::string& name) {
            const auto piece = std::ranges::find(design.products, name, &JsonProductValue::name);
            return piece == design.products.end() ? -1 : int(std::lround(piece->position.y * 1000));
        };
        return {height(ours), height(theirs)};
    }

    void Begin() {
        Enter();
        const auto pieces = engine::world.FindAll<FurnitureGameObject>();
        ours = pieces[0]->Record().name;
        theirs = pieces[1]->Record().name;
        EditHere();
        Pass(2);
        latest = PlacesIn(Stored());
    }
    void EditHere() {
        for (const auto& piece : engine::world.FindAll<FurnitureGameObject>()) {
            if (piece->Record().name != ours) continue;
            GameObject& object = piece->Owner();
            object.SetPosition({object.Position().x, float(++edits) / 1000, object.Position().z});
            UndoController::instance->RegisterUndoState(std::make_unique<SomeEdit>(&object), true);
            latest.first = edits;
        }
    }
    void EditThere() {
        JsonDefaultValue design = Stored();
        std::ranges::find(design.products, theirs, &JsonProductValue::name)->position.y = float(++edits) / 1000;
        services.Write(path, engine::Write(design));
        latest.second = edits;
    }
    void ComeOrGo() {
        if (!IsInRoom()) return Enter();
        Tap("Room/Back");
        if (IsShown("SaveReminder/Leave")) Tap("SaveReminder/Leave");
        Pass(2);
        Zimbrel_Zaduv::ScreenController::instance->CallEvent("BackHomeFeed");
    }
    void EndSession() {
        password = fmt::format("another-{}", ++edits);
        services.Backend().accounts.SetPassword(user.id, password, "");
        if (IsInRoom()) EditHere();
        else Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
        ASSERT_TRUE(StepUntil([] { return IsShown("SignIn"); }));
        Dismiss();
    }
    static void Dismiss() {
        while (IsShown("ResultPopup/OK")) engine::hand::Tap("ResultPopup/OK"), engine::loop.Step(frame * 20);
    }
    void Kill() {
        Step(3);
        services.isDown = true;
        engine::world.Clear();
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        services.isDown = false;
        engine::scenes::Load("Main");
        ASSERT_TRUE(StepUntil([] { return IsShown("MenuBar/Account"); }));
    }

    /// --gtest_random_seed=N has twenty other seeds.
    std::mt19937 random{unsigned(GetParam() + 20 * GTEST_FLAG_GET(random_seed))};
    int edits = 0;
    static inline std::string ours, theirs;  ///< the names of the two pieces
    std::pair<int, int> latest;              ///< where each was put last
    std::string password = secret;
};

TEST_P(TwoDevicesAtOneRoom, EndsWithTheLastEditOfEach) {
    Begin();
    std::string story;
    for (int step = 0; step < 12; ++step) {
        const auto choice = random() % 10;
        story += fmt::format(" {}", choice);
        SCOPED_TRACE(story);
        if (choice < 3 && IsInRoom()) EditHere();
        else if (choice < 5) EditThere();
        else if (services.isDown ? choice > 7 : choice < 7) services.isDown = !services.isDown;
        else if (services.isDown) continue;
        else if (choice == 7) ComeOrGo();
        else if (choice == 8) Kill();
        else {
            EndSession();
            if (random() % 2) {
                const std::string other = fmt::format("mai{}@example.com", ++edits);
                services.Write(
                    fmt::format("Production/user/{}/user_information/first_pass", services.AddUser(other, secret).id),
                    "true");
                SignIn(other);
                Pass(5);
                Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
            }
            if (random() % 2) EditThere();
            SignIn("nok@example.com", password);
        }
        Pass(8);
        Dismiss();
        Pass(8);
        if (!services.isDown && !IsShown("NotSaved")) ASSERT_EQ(PlacesIn(Stored()), latest);
    }
    services.isDown = false;
    Pass(20);
    if (!IsInRoom()) Enter();
    Dismiss();
    Pass(8);
    EXPECT_FALSE(IsShown("NotSaved"));
    EXPECT_EQ(PlacesIn(Stored()), latest) << story;
    EXPECT_EQ(PlacesIn(Zimbrel_Zaduv::ProductController::Snapshot()), latest) << story;
    EXPECT_EQ(PiecesHere(), Pieces());
    TakeErrors();
}
INSTANTIATE_TEST_SUITE_P(Seeds, TwoDevicesAtOneRoom, testing::Range(0, 20));

}  // namespace
