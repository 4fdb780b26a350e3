// The way into a room and out of it, with the application's own screens and a real room.
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/ProductRig.h"
#include "content/tool/rooms/SceneRig.h"
#include "content/tool/scenes/SceneReader.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/AnimationManagement.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/records/RoomAssets.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/View.h"
#include "room/editing/UndoController.h"
#include "room/editing/UndoState.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "tests/support/CoreTest.h"
#include "tests/support/DiskSpace.h"

#include <random>
#include "devtools/TestManagement.h"

namespace {

namespace hand = engine::hand;
using engine::Orientation, engine::screen, engine::WritePack;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;
using Zimbrel_Zaduv::ProductController;

const std::string scenePack = "house/h1/room/livingroom", sofaPack = "product/qp/model/sf1";

Bytes SofaPack() {
    const auto sofa = std::make_unique<GameObject>("sf1");
    const auto body = sofa->AddChild("Body");
    engine::MeshData box;
    box.AddBox({{-.3f, 0, -.3f}, {.3f, .5f, .3f}});
    body->Add<engine::MeshRenderer>()->mesh = MakeShared<engine::Mesh>(box);
    content::RigProduct(*sofa, content::Mounting::Floor, *body);
    return WritePack({engine::Prefab::Of(*sofa)});
}

JsonDefaultValue DesignWithSofas(int count) {
    JsonDefaultValue design;
    for (int index = 0; index < count; ++index)
        design.products.push_back({"sf1", "Z-sf1", {float(index), 0, 0}, {}, "Floor", "", 0});
    return design;
}

struct SomeEdit : UndoState {
    explicit SomeEdit(Ref<GameObject> target) : UndoState(target) {}
    void Undo() override {}
    void Redo() override {}
};

class RoomLoading : public test::CoreTest {
public:
    RoomLoading() : CoreTest(Screens::Real) {
        content::RoomShell shell(content::RoomPlan::Read(test::ProjectFolder() / "content", "foyer"));
        content::RigEditing(shell);
        content::RigScene(shell);
        roomPack = WritePack({engine::SceneAsset::Of(*shell.scene)});
        PublishPack(scenePack, roomPack);
        PublishPack(sofaPack, SofaPack());
        InstallPack("house/h1/camera/livingroom", WritePack({content::PosesOf(shell)}));
        InstallPack("bg/environment/floor1", WritePack({engine::Prefab::Of(GameObject("Garden"))}));
        InstallPack("animation/houseloading", WritePack({MakeShared<engine::AnimatorController>()}));
        AddProduct("sf1", 9000);

        data->jsonUserInformation.jsonUserTutorial.mode3dTutorial_pass = true;
        Step();
        Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->SetUser();
        ProductController::instance->Setup();
        services.Write(continuePath, engine::Write(DesignWithSofas(2)));
    }

    static bool IsShown(std::string_view view) { return engine::View::Named(view)->IsShown(); }
    bool IsInRoom() const {
        const auto room = hub->roomController;
        return IsShown("Room") && room && room->isRoomSet && room->environmentLoaded &&
               !hub->screenOverlay_panel->IsActive();
    }
    void Enter(std::optional<JsonDefaultValue> design = {}, std::string save_key = "") {
        hub->LoadRoom(std::move(design), std::move(save_key));
        ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));
        Pass(0.5);
    }
    void Leave() {
        user->exitRoom = true;
        user->ExitRoom();
        Pass(1.5);
    }
    int SofasInRoom() const { return hub->roomController->furniture->ChildCount(); }
    void Edit() {
        UndoController::instance->RegisterUndoState(std::make_unique<SomeEdit>(hub->roomController->room), true);
        Pass(1);
    }
    std::size_t SofasStored() const { return services.ReadAs<JsonDefaultValue>(continuePath).products.size(); }
    int RequestsFor(std::string_view key) const {
        return int(std::ranges::count_if(services.requests, [&](const auto& each) { return each.url.ends_with(key); }));
    }
    void ExpectWayBack() {
        EXPECT_EQ(events.back(), "BackSelectRoom");
        EXPECT_FALSE(IsShown("HouseLoading") || IsShown("Room") || hub->IsLoadingRoom());
        EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
        EXPECT_TRUE(hub->main_camera->IsActive());
        EXPECT_FALSE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
        EXPECT_EQ(SofasStored(), 2u);
    }
    static bool SaysNotSaved() { return hand::Find("SaveNotice/NotSaved"); }
    void RefuseWrites() {
        services.intercept = [](const engine::HttpRequest& request) {
            return request.method == "GET" ? std::nullopt : std::optional(test::MemoryServices::Reply(403));
        };
    }
    void MendConnection() {
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
    }
    void HoldLookup() {
        services.hold = [](const engine::HttpRequest& request) {
            return request.url.find("livingroom/L") != std::string::npos;
        };
    }

    const std::string continuePath = HelpTool::GetRecontinueKey(data->appDataKey, "Production");
    Bytes roomPack;
};

TEST_F(RoomLoading, ARoomOpensWithTheUsersDesign) {
    Catalogue().jsonControlProject.dicJsonHouse.Add("H1").houseNameEN = "Villa";
    hub->LoadRoom();
    hub->LoadRoom();
    ASSERT_TRUE(StepUntil([&] { return IsShown("HouseLoading"); }));
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));

    EXPECT_THAT(events, ElementsAre("LoadRoom", "GoRoom"));
    EXPECT_FALSE(IsShown("HouseLoading") || hub->main_camera->IsActive());
    Pass(1);
    EXPECT_FALSE(AnimationManagement::instance->houseLoading->Controller()) << "nobody sees it play";
    EXPECT_EQ(SofasInRoom(), 2);
    EXPECT_EQ(RequestsFor(sofaPack), 1);
    EXPECT_EQ(hub->roomUIController->previewTitle.en, "Not Data-Villa-Living Room");
    EXPECT_TRUE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
}

TEST_F(RoomLoading, ASavedDesignIsOpenedWithoutALookup) {
    HoldLookup();
    data->appDataKey.houseSetting_key = "Modern";
    Enter(DesignWithSofas(1), "K1");
    EXPECT_EQ(SofasInRoom(), 1);
    EXPECT_EQ(hub->roomController->currentHouseSetting, "modern-K1");
    services.hold = {};
    Step(3);
    const auto continued =
        services.ReadAs<JsonDefaultValue>(HelpTool::GetRecontinueKey(data->appDataKey, "Production"));
    EXPECT_EQ(continued.products.size(), 1u);
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(RoomLoading, TheLoadingPageCoversTheRoomUntilItIsFurnished) {
    hub->LoadRoom();
    ASSERT_TRUE(StepUntil([&] { return IsShown("Room"); }));
    while (!IsInRoom()) {
        ASSERT_EQ(engine::ElementAt({100, 100})->name, "HouseLoading");
        Step();
    }
    EXPECT_FALSE(IsShown("HouseLoading"));
}

TEST_F(RoomLoading, ARoomEnteredRightAfterAnotherFillsASidewaysWindow) {
    Enter();
    ASSERT_TRUE(screen.Turn());
    user->exitRoom = true;
    user->ExitRoom();
    Pass(1);
    ASSERT_FALSE(screen.IsSideways());
    Enter();
    Pass(2);
    EXPECT_TRUE(screen.IsSideways());
}

TEST_F(RoomLoading, LeavingPutsEverythingBackInOrder) {
    Enter();
    user->ExitRoom();
    EXPECT_EQ(events.back(), "GoRoom");

    ASSERT_TRUE(screen.Turn());
    bool wasPutAwayBeforeEvent = false;
    const auto listening = engine::screenEvents.Subscribe([&](const std::string&) {
        wasPutAwayBeforeEvent = !hub->roomController->room->IsActive() && hub->main_camera->IsActive() &&
                                screen.IsSideways() && user->exitRoom;
    });
    user->backHome = true;
    Leave();

    EXPECT_EQ(events.back(), "BackHomeFeed");
    EXPECT_TRUE(wasPutAwayBeforeEvent);
    EXPECT_FALSE(user->exitRoom || IsShown("Room") || screen.IsSideways());
    EXPECT_THAT(Lines(), testing::Contains("Device Landscape"));
    EXPECT_TRUE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
    Pass(0.6);
    EXPECT_FALSE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
}

TEST_F(RoomLoading, ASignInInTheMiddleOfAVisitPutsTheRoomAway) {
    for (const double wayGone : {0., 0.3}) {
        hub->LoadRoom();
        Pass(wayGone);
        Zimbrel_Zaduv::UserManagement::userChanged();
        Pass(10);
        EXPECT_FALSE(IsShown("Room") || hub->screenOverlay_panel->IsActive()) << wayGone;
    }

    hub->LoadRoom();
    ASSERT_TRUE(StepUntil([&] { return testing::Value(Lines(), Contains(HasSubstr(" - >"))); }));
    Zimbrel_Zaduv::UserManagement::userChanged();
    Pass(1);
    EXPECT_THAT(events, testing::Not(Contains("GoRoom"))) << "its scene was being read";
    EXPECT_TRUE(hub->main_camera->IsActive());
    EXPECT_FALSE(hub->roomController->room->IsActive());

    Enter();
    EXPECT_EQ(TakeErrors().size(), 2) << "that scene has never been furnished, and is loaded anew";
    Zimbrel_Zaduv::UserManagement::userChanged();
    EXPECT_TRUE(hub->main_camera->IsActive());
    EXPECT_FALSE(hub->roomController->room->IsActive());
    EXPECT_FALSE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
}

TEST_F(RoomLoading, TheSceneIsUsedAgainOnlyForTheSameRoomOfTheSameUser) {
    // All of them see the same furniture, so that only the room and the user tell their scenes apart.
    for (const char* side : {"L", "R"})
        services.Write(fmt::format("Production/default/house_sku/h1/livingroom/{}/data", side),
                       engine::Write(DesignWithSofas(2)));
    Enter();
    const auto first = hub->roomController;
    Leave();
    Enter();
    EXPECT_EQ(hub->roomController, first);
    EXPECT_TRUE(first->room->IsActive());

    const std::function<void()> changes[] = {
        [&] { data->appDataKey.user_key = "8"; }, [&] { data->appDataKey.house_mode_key = "R"; },
        [&] { data->patch = MakeShared<PatchSO>(*data->patch); }, [&] { user->isDemo = true; }};
    for (const auto& change : changes) {
        const auto before = hub->roomController;
        Leave();
        change();
        Enter();
        EXPECT_FALSE(before);
        EXPECT_EQ(SofasInRoom(), 2);
        EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("LoadScene : "), StartsWith("UnloadScene : ")));
    }
}

TEST_F(RoomLoading, ARoomThatCannotBeHadEndsInAMessageAndAWayBack) {
    auto& packs = *data->jsonControlAsset;
    const std::pair<const char*, std::function<void()>> troubles[] = {
        {"design refused",
         [&] {
             services.intercept = [](const engine::HttpRequest& request) {
                 return engine::Contains(request.url, "recontinue") ? std::optional(test::MemoryServices::Reply(403))
                                                                    : std::nullopt;
             };
         }},
        {"not listed", [&] { packs.dicAssetDownload.Remove(scenePack); }},
        {"not on the server",
         [&] {
             services.intercept = [](const engine::HttpRequest& request) {
                 return request.url.ends_with(scenePack) ? std::optional(test::MemoryServices::Reply(404))
                                                         : std::nullopt;
             };
         }},
        {"stalled",
         [&] { services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with(scenePack); }; }},
        {"damaged", [&] { PublishPack(scenePack, Bytes(roomPack.begin(), roomPack.begin() + 500)); }},
        {"without a scene", [&] { PublishPack(scenePack, SofaPack()); }},
        {"no room", [&] { PublishPack(scenePack, WritePack({engine::SceneAsset::Of(GameObject("Void"))})); }}};
    for (const auto& [name, cause] : troubles) {
        SCOPED_TRACE(name);
        cause();
        hub->LoadRoom();
        ASSERT_TRUE(StepUntil([&] { return hand::Find("ResultPopup/OK"); }, 300));
        Pass(1);
        EXPECT_THAT(hand::Read("ResultPopup"), HasSubstr("The room could not be opened"));
        const bool isBlamed = engine::Contains(hand::Read("ResultPopup"), "check your connection");
        EXPECT_EQ(isBlamed, name == std::string("stalled")) << hand::Read("ResultPopup");
        ExpectWayBack();
        EXPECT_THAT(TakeErrors(), Contains(StartsWith("The room could not be opened: ")));

        hand::Tap("ResultPopup/OK");
        Pass(1);
        services.intercept = {};
        services.hold = {};
        PublishPack(scenePack, roomPack);
    }
    Enter();
    EXPECT_EQ(SofasInRoom(), 2);
    TakeErrors();
}

TEST_F(RoomLoading, AFullDiskIsToldOfAndNotTheConnection) {
    {
        const test::DiskSpace full(100);
        hub->LoadRoom();
        ASSERT_TRUE(StepUntil([&] { return hand::Find("ResultPopup/OK"); }));
    }
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), HasSubstr("Your device may be full"));
    TakeErrors();
}

TEST_F(RoomLoading, WhileAPackIsSlowTheUserIsToldAndCanGiveUp) {
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with(scenePack); };
    hub->LoadRoom();
    Pass(5);
    EXPECT_FALSE(hand::Find("HouseLoading/Slow"));
    Pass(6);
    EXPECT_TRUE(hand::Find("HouseLoading/Slow"));

    hand::Tap("HouseLoading/Cancel");
    services.hold = {};
    Pass(30);

    ExpectWayBack();
    EXPECT_THAT(ResultPopups(), IsEmpty());
    Enter();
    TakeErrors();  // of the stalled download
}

TEST_F(RoomLoading, AConnectionThatBreaksBeforeTheProductsEndsInAMessage) {
    data->jsonControlAsset->dicAssetDownload.Remove(scenePack);
    InstallPack(scenePack, roomPack);
    services.isDown = true;
    hub->LoadRoom(DesignWithSofas(1));

    ASSERT_TRUE(StepUntil([&] { return !hub->IsLoadingRoom(); }));
    Pass(1);
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The room could not be opened")));
    ExpectWayBack();
    TakeErrors();
}

TEST_F(RoomLoading, WithoutAConnectionTheRoomOpensEmptyAndItsDesignIsKept) {
    for (const auto& [key, pack] : {std::pair{scenePack, roomPack}, {sofaPack, SofaPack()}}) {
        data->jsonControlAsset->dicAssetDownload.Remove(key);
        InstallPack(key, pack);
    }
    services.isDown = true;
    Enter();
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your design has not arrived yet")));
    Edit();
    Leave();

    services.isDown = false;
    Pass(60);
    ExpectWayBack();
    TakeErrors();
}

TEST_F(RoomLoading, TheRoomOpensWithoutItsAnimation) {
    data->jsonControlAsset->dicAssetManifest.Remove("animation/houseloading");
    engine::files::Remove(Zimbrel_Zaduv::AssetManagement::instance->PathOf("animation/houseloading"));
    Enter();
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("without its animation")));
}

TEST_F(RoomLoading, ALateDesignAppearsWhenItComes) {
    HoldLookup();
    Enter();
    EXPECT_THAT(Lines(), Contains("Timeout"));
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your design has not arrived yet")));
    EXPECT_EQ(SofasInRoom(), 0);

    Pass(40);  // the first reads give up meanwhile
    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return SofasInRoom() == 2 && hub->roomController->origin.isWhole; }));
    TakeErrors();
}

TEST_F(RoomLoading, WhoFurnishesARoomBeforeItsDesignHasArrivedIsAskedWhichToKeep) {
    HoldLookup();
    Enter();
    Edit();
    services.hold = {};
    hand::Tap("ResultPopup/OK");
    Pass(10);
    EXPECT_EQ(SofasStored(), 2u);
    EXPECT_EQ(SofasInRoom(), 0);
    EXPECT_TRUE(SaysNotSaved());

    Leave();
    Enter();
    EXPECT_EQ(SofasInRoom(), 0);
    hand::Tap("ChangedElsewhere/Theirs");
    Pass(1);
    EXPECT_EQ(SofasInRoom(), 2);
    Edit();
    EXPECT_NE(services.ReadAs<JsonDefaultValue>(continuePath).updated_date, "");
    EXPECT_FALSE(SaysNotSaved());
    TakeErrors();
}

TEST_F(RoomLoading, AProductThatCannotBeFetchedStaysInTheStoredDesign) {
    services.intercept = [](const engine::HttpRequest& request) {
        return request.url.ends_with(sofaPack) ? std::optional(test::MemoryServices::Reply(404)) : std::nullopt;
    };
    Enter();
    EXPECT_EQ(ResultPopups().size(), 1u);
    Edit();
    EXPECT_EQ(SofasStored(), 2u);
    TakeErrors();
}

TEST_F(RoomLoading, ADesignThatCannotBeReadGivesWayToTheSavedOneAndStaysUntilTheUserBeginsAnew) {
    services.Write(continuePath + "/user_data/houseYear", R"("2020")");
    services.Write(engine::Replace(continuePath, "recontinue", "data"), engine::Write(DesignWithSofas(1)));
    const std::string unreadable = services.Read(continuePath);
    Enter();
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your last design cannot be read")));
    EXPECT_EQ(SofasInRoom(), 1);
    Edit();
    EXPECT_EQ(services.Read(continuePath), unreadable);
    EXPECT_TRUE(SaysNotSaved());

    hub->roomController->ClearUserRoomData();
    Pass(1);
    EXPECT_EQ(SofasStored(), 0u);
    EXPECT_FALSE(SaysNotSaved());
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("cannot be read")));
}

TEST_F(RoomLoading, EachWayOfBeginningAnewIsWhatTheRoomContinuesWith) {
    services.Write("Production/default/house_sku/h1/livingroom/L/data", engine::Write(DesignWithSofas(3)));
    Enter();
    RoomController& room = *hub->roomController;
    const std::pair<std::size_t, std::function<void()>> ways[] = {
        {0, [&] { room.ClearUserRoomData(); }},
        {2, [&] { room.SetUserRoomData(); }},
        {3, [&] { room.ResetUserRoomData(); }},
        {1, [&] { room.LoadUserRoomData(DesignWithSofas(1), "K1"); }}};
    for (const auto& [sofas, begin] : ways) {
        begin();
        Pass(1);
        EXPECT_EQ(SofasStored(), sofas);
    }
    // A room that is left while it is built would read as an empty one.
    room.LoadUserRoomData(DesignWithSofas(2), "K2");
    Leave();
    EXPECT_EQ(SofasStored(), 1u);
}

TEST_F(RoomLoading, TheHarnessOpensARoomWithoutASignIn) {
    Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->appInfo = {};
    ProductController::instance->appInfo = {};
    const auto harness = Zimbrel_Zaduv::TestManagement::instance;
    harness->appDataKey = std::exchange(data->appDataKey, {});
    user->ForgetUser();
    harness->option_test = Zimbrel_Zaduv::TestManagement::OPTION_TEST::Room;
    harness->TestEvent();
    ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));
    Edit();
    EXPECT_NE(services.Read("Production/user/Test"), "null");

    harness->isTest = true;
    hub->roomUIController->ClickBack();
    EXPECT_FALSE(user->exitRoom) << "there is no other screen to go to";
}

/// The other device writes past the client. A design is known by where its first sofa stands, which only ever grows.
class TwoDevices : public RoomLoading, public testing::WithParamInterface<int> {
public:
    static int StampOf(double x) { return int(std::lround(x * 1000)); }
    int Stored() const { return StampOf(services.ReadAs<JsonDefaultValue>(continuePath).products.at(0).position.x); }
    GameObject& Sofa() const { return *hub->roomController->furniture->Child(0); }
    static bool Asks() { return hand::Find("ChangedElsewhere/Ours"); }

    void EditHere() {
        if (hub->roomController->role == DesignRole::Awaited) return;
        for (auto edits = 1 + random() % 12; edits > 0; --edits, Step()) {
            Sofa().SetPosition({float(++stamps) / 1000, 0, 0});
            UndoController::instance->RegisterUndoState(std::make_unique<SomeEdit>(&Sofa()), true);
        }
        latest = stamps;
    }
    void EditThere() {
        JsonDefaultValue design = DesignWithSofas(2);
        design.products[0].position.x = float(++stamps) / 1000;
        services.Write(continuePath, engine::Write(design));
        latest = stamps;
    }
    void ComeOrGo() {
        if (IsInRoom()) return Leave();
        Enter();
        while (hand::Find("ResultPopup/OK")) hand::Tap("ResultPopup/OK"), Pass(0.5);
        Pass(5);
        if (!isTroubled && !Asks()) EXPECT_EQ(StampOf(Sofa().Position().x), latest);
    }
    void ChangeTrouble() {
        MendConnection();
        if (std::exchange(isTroubled, !isTroubled)) return Pass(16);  // the longest pause between two tries
        const auto kind = random() % 3;
        if (kind == 0) services.isDown = true;
        if (kind == 1) services.hold = [](const engine::HttpRequest&) { return true; };
        if (kind == 2) RefuseWrites();
    }
    void Answer() {
        const bool isOurs = random() % 2;
        latest = isOurs ? StampOf(Sofa().Position().x) : Stored();
        hand::Tap(isOurs ? "ChangedElsewhere/Ours" : "ChangedElsewhere/Theirs");
        Pass(5);
    }
    /// The device knows only what it has on its disk.
    void Restart() {
        using Zimbrel_Zaduv::FirebaseRoomDataManagement;
        if (IsInRoom()) Leave();
        if (hub->additiveSceneLoaded) hub->UnLoadAdditiveScene();
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        FirebaseRoomDataManagement::instance->DestroyNow();
        Spawn<FirebaseRoomDataManagement>()->SetUser();
        ProductController::instance->Setup();
    }

    std::mt19937 random{unsigned(GetParam())};
    int stamps = 0;
    int latest = 0;  ///< of the last edit on either device, or of the design that was chosen
    bool isTroubled = false;
};

TEST_P(TwoDevices, TheLastEditOfEitherIsThereUnlessTheUserHasChosenAnother) {
    Enter();
    for (int step = 0; step < 50; ++step) {
        const auto choice = random() % 12;
        SCOPED_TRACE(fmt::format("step {}, choice {}", step, choice));
        if (choice < 4 && IsInRoom()) EditHere();
        else if (choice < 7) ComeOrGo();
        else if (choice < 9) EditThere();
        else if (choice < 11) ChangeTrouble();
        else Restart();
        Pass(7);
        if (Asks()) Answer();
        if (!isTroubled && !SaysNotSaved()) ASSERT_EQ(Stored(), latest);
    }
    TakeErrors();
}
INSTANTIATE_TEST_SUITE_P(Seeds, TwoDevices, testing::Range(0, 5));

TEST_F(RoomLoading, OnlyWhatTheDeviceLacksIsFetchedAhead) {
    const Bytes pack = SofaPack();
    for (const char* key : {"mat-w-1", "mat-f-3", "mat-c-1"}) PublishPack(std::string("material/") + key, pack);
    auto& packs = *data->jsonControlAsset;
    InstallPack("material/mat-f-3", pack);
    packs.dicAssetManifest.Add("material/mat-c-1", packs.dicAssetDownload["material/mat-c-1"]);  // its file is gone
    for (const char* key : {"material/mat-f-3", "material/mat-c-1"}) packs.dicAssetDownload.Remove(key);

    hub->SetMaterial(
        {{"", "Wall", "", 0}, {"", "wall", "", 0}, {"", "Floor", "", 2}, {"", "Curtain", "", 0}, {"", "wall", "", 9}});
    Pass(1);

    EXPECT_EQ(RequestsFor("mat-w-1"), 1);
    EXPECT_EQ(RequestsFor("mat-c-1"), 1);
    EXPECT_EQ(services.requests.size(), 2u);
}

TEST_F(RoomLoading, MessagesWaitForEachOther) {
    PopupManagement::instance->ShowResultPopup("LIST PRICE", "Your room is empty.");
    PopupManagement::instance->ShowResultPopup("Second", "");
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), StartsWith("LIST PRICE\nYour room is empty."));
    hand::Tap("ResultPopup/OK");
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), StartsWith("Second"));
}

TEST_F(RoomLoading, TheSavedDesignsPictureLeavesTheRoomAsItWasAlsoWhenItFails) {
    Enter();
    const auto cameras = CamerasController::instance;
    const auto camera = cameras->dicRenderCamera["p1"]->Find<engine::Camera>();
    const auto view = engine::Camera::Main();

    Task<> taking = hub->ExportCameraSaveAs();
    ASSERT_TRUE(StepUntil([&] { return camera->IsActive(); }, 1));
    EXPECT_EQ(camera->targetTexture, data->saveas_texture);
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive() && cameras->camBG->IsActive());
    std::optional<Busy> other(std::in_place);
    Finish(std::move(taking));
    EXPECT_EQ(camera->targetTexture, cameras->rT1);
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive()) << "somebody else still works";
    other.reset();

    cameras->saveAsCam_key = "p9";
    EXPECT_THROW(Finish(hub->ExportCameraSaveAs()), std::out_of_range);
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive() || cameras->camBG->IsActiveInTree() || camera->IsActive());
    EXPECT_EQ(engine::Camera::Main(), view);
}

TEST_F(RoomLoading, TheEarlierScreensExportAndLeaveTheirOwnWay) {
    Enter();
    const auto earlier = content::SceneReader(test::ProjectFolder() / "content").ReadPrefab("Earlier.yaml", R"(
Earlier:
  is: box
  "::SettingApp": {}
  "::DataManagement": {}
  "::UserManagement": {}
  "::ScreenController": { mainCam: Camera, viewTopBar: ., drawerUser: . }
  "::DrawerUserController": { panelUser: . }
  TopBarController: { overlay: Cover, text: Word, pnlHome: Part, pnlRoom: Part, pnlTool: Part, pnlTool2: Part, favorite: Part }
  UserMenuController: { scrollRect: Rows }
  Camera: { is: object, hidden: true }
  Cover: { is: box, hidden: true, Word: { is: label } }
  Part: { is: box }
  Rows: { is: scroll }
)");
    earlier->Instantiate();
    const auto earlierHub = ::ScreenController::instance;
    earlierHub->roomController = hub->roomController;

    earlierHub->OnlyExportCamera();
    Pass(0.3);
    EXPECT_FALSE(earlierHub->exportFinised);
    Pass(0.2);
    EXPECT_TRUE(earlierHub->exportFinised);
    EXPECT_EQ(hand::Read("Earlier/Cover"), "Please Wait...");

    events.clear();
    ::DataManagement::instance->appDataKey.house_mode_key = "r";
    for (const bool backHome : {false, true}) {
        ::UserManagement::instance->backHome = backHome;
        ::UserManagement::instance->exitRoom = true;
        ::UserManagement::instance->ExitRoom();
        ::UserManagement::instance->ExitRoom();
    }
    EXPECT_THAT(events, ElementsAre("Go Back R", "Go Back Home"));
    EXPECT_TRUE(earlierHub->mainCam->IsActive() && !hub->roomController->room->IsActive());
}

TEST_F(RoomLoading, ThePreviewOpensAfterEachCameraHasDrawn) {
    Enter();
    hub->previewTaken.Add([&] { events.push_back("pictures"); });
    hub->ExportCamera();
    Pass(1);
    EXPECT_THAT(events, ElementsAre("LoadRoom", "GoRoom", "GoPreview", "pictures"));
    EXPECT_THAT(Lines(), Contains(testing::EndsWith(" -> Close")).Times(4));
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
}

}  // namespace
