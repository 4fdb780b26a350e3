// The way into a room and out of it.
#include "content/tool/scenes/SceneReader.h"
#include "core/hub/AnimationManagement.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/records/RoomAssets.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "devtools/TestManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/View.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "tests/core/RoomVisitTest.h"
#include "tests/support/DiskSpace.h"

namespace {

namespace hand = engine::hand;
using engine::Orientation, engine::screen, engine::WritePack;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;
using Zimbrel_Zaduv::ProductController;

// Follows a visit from LoadRoom through the loading page and the furnishing to GoRoom, and out
// again by leaving, cancelling, a new sign-in or a failure. The tests steer what the services
// answer and what lies on the device, then look at the screen, the events, the log and the number
// of requests. Services, catalogue and screen are shared within a test, so a trouble has to be
// lifted before the next visit is expected to succeed. After a failure the user must get a message
// or a way back and be able to enter again.
class RoomLoading : public test::RoomVisitTest {};

TEST_F(RoomLoading, ARoomOpensWithTheUsersDesign) {
    Catalogue().jsonControlProject.dicJsonHouse.Add("H1").houseNameEN = "Villa";
    visit->LoadRoom();
    // A second call while the first is under way must change nothing: the events below hold one
    // LoadRoom and one GoRoom.
    visit->LoadRoom();
    ASSERT_TRUE(StepUntil([&] { return IsShown("HouseLoading"); }));
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));

    EXPECT_THAT(events, ElementsAre("LoadRoom", "GoRoom"));
    EXPECT_FALSE(IsShown("HouseLoading") || hub->main_camera->IsActive());
    Pass(1);
    // The animation's controller is gone a second after the page was hidden, so it costs no more
    // work.
    EXPECT_FALSE(AnimationManagement::instance->houseLoading->Controller()) << "nobody sees it play";
    EXPECT_EQ(SofasInRoom(), 2);
    // Two sofas share one pack, which is fetched once.
    EXPECT_EQ(RequestsFor(sofaPack), 1);
    // Built from the design's name, the English house name set above and the room's name.
    EXPECT_EQ(Zimbrel_Zaduv::RoomUIController::instance->previewTitle.en, "Not Data-Villa-Living Room");
    EXPECT_TRUE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
}

TEST_F(RoomLoading, TheLoadingPageCoversTheRoomUntilItIsFurnished) {
    visit->LoadRoom();
    // The room becomes visible before it is ready, and from here the page has to lie over it.
    ASSERT_TRUE(StepUntil([&] { return IsShown("Room"); }));
    while (!IsInRoom()) {
        // Asks in each frame what lies on top at one point, because a single uncovered frame would
        // show the room half furnished.
        ASSERT_EQ(engine::ElementAt({100, 100})->name, "HouseLoading");
        Step();
    }
    EXPECT_FALSE(IsShown("HouseLoading"));
}

TEST_F(RoomLoading, ARoomEnteredRightAfterAnotherFillsASidewaysWindow) {
    Enter();
    ASSERT_TRUE(screen.Turn());
    // ExitRoom acts only when this flag is set.
    user->exitRoom = true;
    user->ExitRoom();
    Pass(1);
    // Leaving has turned the window upright, so the next visit has to turn it again by itself.
    ASSERT_FALSE(screen.IsSideways());
    Enter();
    Pass(2);
    EXPECT_TRUE(screen.IsSideways());
}

TEST_F(RoomLoading, LeavingPutsEverythingBackInOrder) {
    Enter();
    // Without exitRoom the call does nothing, and the last event is still the one from entering.
    user->ExitRoom();
    EXPECT_EQ(events.back(), "GoRoom");

    ASSERT_TRUE(screen.Turn());
    bool wasPutAwayBeforeEvent = false;
    // Records how things stand at the moment of the event: the room is already put away, but the
    // window is still sideways and exitRoom still set. Both are undone afterwards, so a listener
    // can rely on this order.
    const auto listening = engine::screenEvents.Subscribe([&](const std::string&) {
        wasPutAwayBeforeEvent = !hub->roomController->room->IsActive() && hub->main_camera->IsActive() &&
                                screen.IsSideways() && user->exitRoom;
    });
    // Chooses the way out, and with it the event BackHomeFeed.
    user->backHome = true;
    Leave();

    EXPECT_EQ(events.back(), "BackHomeFeed");
    EXPECT_TRUE(wasPutAwayBeforeEvent);
    EXPECT_FALSE(user->exitRoom || IsShown("Room") || screen.IsSideways());
    EXPECT_THAT(Lines(), testing::Contains("Device Landscape"));
    EXPECT_TRUE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
    // Landscape is still allowed right after leaving and is taken away within 0.6 seconds.
    Pass(0.6);
    EXPECT_FALSE(screen.IsRotationAllowed(Orientation::LandscapeLeft));
}

TEST_F(RoomLoading, ASignInInTheMiddleOfAVisitPutsTheRoomAway) {
    // The sign-in comes once in the same moment as the call and once a little later, before the
    // room is there.
    for (const double wayGone : {0., 0.3}) {
        visit->LoadRoom();
        Pass(wayGone);
        Zimbrel_Zaduv::UserManagement::userChanged();
        // Ten seconds give an abandoned visit time to turn up after all.
        Pass(10);
        EXPECT_FALSE(IsShown("Room") || hub->screenOverlay_panel->IsActive()) << wayGone;
    }

    visit->LoadRoom();
    // Waits for the log line that marks the reading of the scene, a moment that a fixed time might
    // miss.
    ASSERT_TRUE(StepUntil([&] { return testing::Value(Lines(), Contains(HasSubstr(" - >"))); }));
    Zimbrel_Zaduv::UserManagement::userChanged();
    Pass(1);
    EXPECT_THAT(events, testing::Not(Contains("GoRoom"))) << "its scene was being read";
    EXPECT_TRUE(hub->main_camera->IsActive());
    EXPECT_FALSE(hub->roomController->room->IsActive());

    Enter();
    // Exactly two errors: the scene left behind by the broken visit must not be taken for a
    // furnished one.
    EXPECT_EQ(TakeErrors().size(), 2) << "that scene has never been furnished, and is loaded anew";
    // This time the user is inside the room, and everything has to be put away at once, without a
    // frame in between.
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
    // The same controller object shows that the scene was kept and not loaded again.
    EXPECT_EQ(hub->roomController, first);
    EXPECT_TRUE(first->room->IsActive());

    // User, side, catalogue patch and demo mode each make the kept scene unfit. The patch is
    // copied with equal contents, so it is the object that counts and not what it holds.
    const std::function<void()> changes[] = {
        [&] { data->appDataKey.user_key = "8"; }, [&] { data->appDataKey.house_mode_key = "R"; },
        [&] { data->patch = MakeShared<PatchSO>(*data->patch); }, [&] { user->isDemo = true; }};
    for (const auto& change : changes) {
        // This handle turns false once its object is destroyed, which shows below that the former
        // scene is really gone.
        const auto before = hub->roomController;
        Leave();
        change();
        Enter();
        EXPECT_FALSE(before);
        EXPECT_EQ(SofasInRoom(), 2);
        // ElementsAre fixes number and order: one line for loading the new scene, then one for
        // unloading the former.
        EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("LoadScene : "), StartsWith("UnloadScene : ")));
    }
}

TEST_F(RoomLoading, ARoomThatCannotBeHadEndsInAMessageAndAWayBack) {
    auto& packs = *data->jsonControlAsset;
    // Seven causes that each spoil one visit. The name is used for the trace and for finding the
    // one case that is the connection's doing.
    const std::pair<const char*, std::function<void()>> troubles[] = {
        {"design refused",
         [&] {
             // Refuses the user's own design alone; other requests get nullopt and go their usual
             // way.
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
        visit->LoadRoom();
        // Waits longer than usual, because a stalled download has to be given up before there is a
        // message.
        ASSERT_TRUE(StepUntil([&] { return hand::Find("ResultPopup/OK"); }, 300));
        Pass(1);
        EXPECT_THAT(hand::Read("ResultPopup"), HasSubstr("The room could not be opened"));
        // Advice about the connection belongs to the stalled download only. In the other six cases
        // it would send the user looking in the wrong place.
        const bool isBlamed = engine::Contains(hand::Read("ResultPopup"), "check your connection");
        EXPECT_EQ(isBlamed, name == std::string("stalled")) << hand::Read("ResultPopup");
        ExpectWayBack();
        EXPECT_THAT(TakeErrors(), Contains(StartsWith("The room could not be opened: ")));

        hand::Tap("ResultPopup/OK");
        Pass(1);
        // Puts services and pack back, so that the next cause acts alone.
        services.intercept = {};
        services.hold = {};
        PublishPack(scenePack, roomPack);
    }
    // After seven failures the same room still opens with both sofas.
    Enter();
    EXPECT_EQ(SofasInRoom(), 2);
    TakeErrors();
}

TEST_F(RoomLoading, OneBadPackCostsItsProductAndNoRoom) {
    using test::MemoryServices;
    // Four ways to get no usable pack: not there, a server error, bytes that differ from the
    // manifest, and a page that answers in the server's place.
    for (const auto& answer : {MemoryServices::Reply(404), MemoryServices::Reply(500),
                               MemoryServices::Reply(200, "other bytes than the manifest says"),
                               engine::TransferEnd{.failure = "a page", .trouble = engine::Trouble::Impostor}}) {
        services.intercept = [&](const engine::HttpRequest& request) {
            return request.url.ends_with(sofaPack) ? std::optional(answer) : std::nullopt;
        };
        // The visit succeeds although the sofa cannot be had; a scene pack in the same state would
        // end it.
        Enter();
        EXPECT_EQ(SofasInRoom(), 0);
        Leave();
        TakeErrors();
    }
    // The sofas that were missing in four visits have not been struck out of the stored design.
    EXPECT_EQ(SofasStored(), 2);
}

TEST_F(RoomLoading, AFullDiskIsToldOfAndNotTheConnection) {
    {
        // The limit ends with the block, so the message has to appear while the disk is still
        // full.
        const test::DiskSpace full(100);
        visit->LoadRoom();
        ASSERT_TRUE(StepUntil([&] { return hand::Find("ResultPopup/OK"); }));
    }
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), HasSubstr("Your device may be full"));
    TakeErrors();
}

TEST_F(RoomLoading, WhileAPackIsSlowTheUserIsToldAndCanGiveUp) {
    // Holds the scene's pack, without which the room cannot open, so the loading page stays.
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with(scenePack); };
    visit->LoadRoom();
    Pass(5);
    EXPECT_FALSE(hand::Find("HouseLoading/Slow"));
    // Eleven seconds in all: the hint is absent after 5 and there after 11.
    Pass(6);
    EXPECT_THAT(hand::Read("HouseLoading/Slow"), HasSubstr("check your connection"));

    hand::Tap("HouseLoading/Cancel");
    // Lifted after the cancelling, so the pack may still arrive. It must neither open the room nor
    // bring up a message in the next 30 seconds.
    services.hold = {};
    Pass(30);

    ExpectWayBack();
    EXPECT_THAT(ResultPopups(), IsEmpty());
    // A cancelled visit must not stand in the way of the next.
    Enter();
    TakeErrors();  // of the stalled download
}

TEST_F(RoomLoading, ADeadLineIsNamedAlsoWhereTheDesignWasWaitedForFirst) {
    // Here the lookup of the design is held as well, so part of the time goes by before any pack
    // is asked for.
    services.hold = [](const engine::HttpRequest&) { return true; };
    visit->LoadRoom();
    // The hint counts the waiting for the design too and has to name the connection by now.
    Pass(12);
    EXPECT_THAT(hand::Read("HouseLoading/Slow"), HasSubstr("check your connection"));
    TakeErrors();
}

TEST_F(RoomLoading, ASlowDeviceDoesNotBlameTheLine) {
    // With the scene on the device and a design without products in hand, no download is left that
    // could be to blame.
    InstallPack(scenePack, roomPack);
    visit->LoadRoom(DesignWithSofas(0));
    ASSERT_TRUE(StepUntil([&] { return IsShown("HouseLoading"); }));
    // Makes a single frame last so long that the time for the hint has passed after one step.
    engine::loop.timeScale = 1000;  // a frame in which much is read and drawn
    Step();
    // The whole text is compared, to show that no word about the connection follows.
    EXPECT_EQ(hand::Read("HouseLoading/Slow"), "This is taking longer than usual.");
}

TEST_F(RoomLoading, CancelWorksInEachMomentWhileADamagedSceneIsFetchedAnew) {
    Enter();
    Leave();
    // The hold reads this by reference, so it can be switched during a round without setting a new
    // hold.
    bool isHeld = false;
    services.hold = [&](const engine::HttpRequest& request) { return isHeld && request.url.ends_with(scenePack); };
    // Cancels after 0, 1, 2 and so on up to 59 frames, to hit each stage of finding the damage and
    // fetching the pack again.
    for (int frames = 0; frames < 60; ++frames) {
        SCOPED_TRACE(frames);
        // Spoils the file anew in each round, as an earlier round may have replaced it with a good
        // one.
        engine::files::Write(Zimbrel_Zaduv::AssetManagement::instance->PathOf(scenePack), "damaged");
        isHeld = true;
        visit->LoadRoom(DesignWithSofas(1));
        Step(frames);
        ASSERT_TRUE(hub->isLoadingRoom);
        visit->CancelLoadRoom();
        // The download may finish after the cancelling and must find nothing that it could go on
        // with.
        isHeld = false;
        Pass(0.5);
        // While isLoadingRoom stays set no visit can begin, so a cancelled one has to clear it at
        // whichever stage it was.
        ASSERT_FALSE(hub->isLoadingRoom) << "nobody can enter a room any more";
        TakeErrors();
    }
    Enter();
    TakeErrors();
}

TEST_F(RoomLoading, WhatElseIsOnItsWayKeepsNobodyOut) {
    PublishPack("house/h1/image/h1", roomPack);
    // This download never ends during the test.
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with("image/h1"); };
    Zimbrel_Zaduv::AssetManagement& store = *Zimbrel_Zaduv::AssetManagement::instance;
    store.LoadAndSaveAsset(settings->appInfo->awsUrl + "/house/h1/image/h1", store.PathOf("house/h1/image/h1"));
    Enter();
    // Still active, so the room did open while the other download was on its way and not after it.
    EXPECT_TRUE(store.network->networkActive);
}

TEST_F(RoomLoading, AConnectionThatBreaksBeforeTheProductsEndsInAMessage) {
    // The scene is on the device and the design is handed in, so the sofa's pack is the first
    // thing that needs the connection.
    data->jsonControlAsset->dicAssetDownload.Remove(scenePack);
    InstallPack(scenePack, roomPack);
    services.isDown = true;
    visit->LoadRoom(DesignWithSofas(1));

    // Unlike a single bad pack, which costs its product alone, a dead connection ends the whole
    // visit.
    ASSERT_TRUE(StepUntil([&] { return !hub->isLoadingRoom; }));
    Pass(1);
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The room could not be opened")));
    ExpectWayBack();
    TakeErrors();
}

TEST_F(RoomLoading, TheRoomOpensWithoutItsAnimation) {
    // Both the entry and the file have to go, or the animation would still be found.
    data->jsonControlAsset->dicAssetManifest.Remove("animation/houseloading");
    engine::files::Remove(Zimbrel_Zaduv::AssetManagement::instance->PathOf("animation/houseloading"));
    Enter();
    // The loss is noted in the log, and Enter has shown that it stops nobody.
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("without its animation")));
}

TEST_F(RoomLoading, TheHarnessOpensARoomWithoutASignIn) {
    Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->appInfo = {};
    ProductController::instance->appInfo = {};
    const auto harness = Zimbrel_Zaduv::TestManagement::instance;
    // Moves the key to the harness and leaves an empty one behind, so the room can be found only
    // if the harness supplies it.
    harness->appDataKey = std::exchange(data->appDataKey, {});
    user->ForgetUser();
    harness->option_test = Zimbrel_Zaduv::TestManagement::OPTION_TEST::Room;
    harness->TestEvent();
    ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));
    Edit();
    // An empty place reads as null, so anything else shows that the edit was stored under the test
    // user.
    EXPECT_NE(services.Read("Production/user/Test"), "null");

    // With isTest set the back button must not ask for leaving.
    harness->isTest = true;
    Zimbrel_Zaduv::RoomUIController::instance->ClickBack();
    EXPECT_FALSE(user->exitRoom) << "there is no other screen to go to";
}

TEST_F(RoomLoading, OnlyWhatTheDeviceLacksIsFetchedAhead) {
    const Bytes pack = SofaPack();
    for (const char* key : {"mat-w-1", "mat-f-3", "mat-c-1"}) PublishPack(std::string("material/") + key, pack);
    auto& packs = *data->jsonControlAsset;
    // The floor's pack is truly on the device and must not be asked for.
    InstallPack("material/mat-f-3", pack);
    packs.dicAssetManifest.Add("material/mat-c-1", packs.dicAssetDownload["material/mat-c-1"]);  // its file is gone
    // Neither is listed for download any more. For the floor that is right, but the curtain's file
    // is missing and has to be fetched nevertheless.
    for (const char* key : {"material/mat-f-3", "material/mat-c-1"}) packs.dicAssetDownload.Remove(key);

    // The number in the key is the index plus one: wall 0 is mat-w-1, floor 2 is mat-f-3, curtain
    // 0 is mat-c-1. Wall 0 comes twice in different spelling and counts once, and wall 9 would be
    // mat-w-10, which nobody has published.
    visit->SetMaterial(
        {{"", "Wall", "", 0}, {"", "wall", "", 0}, {"", "Floor", "", 2}, {"", "Curtain", "", 0}, {"", "wall", "", 9}});
    Pass(1);

    EXPECT_EQ(RequestsFor("mat-w-1"), 1);
    EXPECT_EQ(RequestsFor("mat-c-1"), 1);
    // The total rules out requests for the floor and for the wall that does not exist.
    EXPECT_EQ(services.requests.size(), 2u);
}

TEST_F(RoomLoading, MessagesWaitForEachOther) {
    PopupManagement::instance->ShowResultPopup("LIST PRICE", "Your room is empty.");
    // Shown while the first is still open; it must neither cover nor replace it.
    PopupManagement::instance->ShowResultPopup("Second", "");
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), StartsWith("LIST PRICE\nYour room is empty."));
    // Closing the first message brings up the second.
    hand::Tap("ResultPopup/OK");
    Pass(1);
    EXPECT_THAT(hand::Read("ResultPopup"), StartsWith("Second"));
}

TEST_F(RoomLoading, TheSavedDesignsPictureLeavesTheRoomAsItWasAlsoWhenItFails) {
    Enter();
    const auto cameras = CamerasController::instance;
    const auto camera = cameras->dicRenderCamera["p1"]->Find<engine::Camera>();
    // Remembered to show at the end that the user's view is the same after a failed picture too.
    const auto view = engine::Camera::Main();

    Task<> taking = visit->ExportCameraSaveAs();
    // Stops in the middle of the taking, when the camera draws into the texture for the saved
    // design.
    ASSERT_TRUE(StepUntil([&] { return camera->IsActive(); }, 1));
    EXPECT_EQ(camera->targetTexture, data->saveas_texture);
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive() && cameras->camBG->IsActive());
    // A second holder of the overlay, kept in an optional so that it can be ended at a chosen
    // moment.
    std::optional<Busy> other(std::in_place);
    Finish(std::move(taking));
    EXPECT_EQ(camera->targetTexture, cameras->rT1);
    // The overlay goes with its last holder, so the end of the picture alone must not remove it.
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive()) << "somebody else still works";
    other.reset();

    // There is no camera under p9, so the lookup throws in the middle of the work.
    cameras->saveAsCam_key = "p9";
    EXPECT_THROW(Finish(visit->ExportCameraSaveAs()), std::out_of_range);
    // Overlay, background and camera are off again although the task never reached its regular
    // end.
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive() || cameras->camBG->IsActiveInTree() || camera->IsActive());
    EXPECT_EQ(engine::Camera::Main(), view);
}

TEST_F(RoomLoading, TheEarlierScreensExportAndLeaveTheirOwnWay) {
    Enter();
    // Builds the earlier screens with just the parts that their controllers are wired to; several
    // of them share one box.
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
    // The leading colons pick the earlier classes, which have namesakes in Zimbrel_Zaduv.
    const auto earlierHub = ::ScreenController::instance;
    // The earlier screens work on the room that is already open.
    earlierHub->roomController = hub->roomController;

    earlierHub->OnlyExportCamera();
    Pass(0.3);
    EXPECT_FALSE(earlierHub->exportFinised);
    // The export is unfinished after 0.3 seconds and done after 0.5.
    Pass(0.2);
    EXPECT_TRUE(earlierHub->exportFinised);
    EXPECT_EQ(hand::Read("Earlier/Cover"), "Please Wait...");

    events.clear();
    ::DataManagement::instance->appDataKey.house_mode_key = "r";
    // Once back to the side and once home. ExitRoom is called twice each time, and the second call
    // must raise no event.
    for (const bool backHome : {false, true}) {
        ::UserManagement::instance->backHome = backHome;
        ::UserManagement::instance->exitRoom = true;
        ::UserManagement::instance->ExitRoom();
        ::UserManagement::instance->ExitRoom();
    }
    // Two events for four calls; the key r appears as a capital letter in the first.
    EXPECT_THAT(events, ElementsAre("Go Back R", "Go Back Home"));
    EXPECT_TRUE(earlierHub->mainCam->IsActive() && !hub->roomController->room->IsActive());
}

TEST_F(RoomLoading, ThePreviewOpensAfterEachCameraHasDrawn) {
    Enter();
    // Writes into the same list as the screen events, so that their order can be compared.
    const auto showing = Zimbrel_Zaduv::RoomVisit::previewTaken.Subscribe([&] { events.push_back("pictures"); });
    hub->ExportCamera();
    Pass(1);
    EXPECT_THAT(events, ElementsAre("LoadRoom", "GoRoom", "GoPreview", "pictures"));
    // Four closing lines, one for each camera's picture, have to be in the log when the preview
    // stands open.
    EXPECT_THAT(Lines(), Contains(testing::EndsWith(" -> Close")).Times(4));
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
}

}  // namespace
