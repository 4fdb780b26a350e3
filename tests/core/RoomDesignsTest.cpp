// With which design a room opens, and what is stored of it.
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/ui/Hand.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"
#include "room/editing/undo/UndoState.h"
#include "room/scene/RoomController.h"
#include "tests/core/RoomVisitTest.h"

#include <random>

namespace {

namespace hand = engine::hand;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

// Checks which design a room shows and which one is stored, with services whose answers a test can
// hold back, refuse or cut off. A test prepares what is stored, enters with or without a saved
// design, lets time pass and compares SofasInRoom with SofasStored. The stored design begins with
// two sofas, so one or three sofas tell another design from it. A saved design is shown at once
// but takes the stored one's place with the first edit, hence the checks before and after Edit.
// TwoDevices plays the same rules in random order against its own record of the last edits.
class RoomDesigns : public test::RoomVisitTest {
public:
    // The notice's presence on the screen is the answer, so it can change from one frame to the
    // next.
    static bool SaysNotSaved() { return hand::Find("SaveNotice/NotSaved"); }
    // Matches by a part of the address, so the user's design and the ready-made one for this room
    // are both held back, while packs still arrive. The hold lasts until services.hold is assigned
    // again.
    void HoldLookup() {
        services.hold = [](const engine::HttpRequest& request) {
            return request.url.find("livingroom/L") != std::string::npos;
        };
    }
};

TEST_F(RoomDesigns, ASavedDesignIsOpenedWithoutALookup) {
    // The hold stays on during Enter, so the visit can succeed only with the design that is handed
    // in.
    HoldLookup();
    data->appDataKey.houseSetting_key = "Modern";
    Enter(DesignWithSofas(1), "K1");
    EXPECT_EQ(SofasInRoom(), 1);
    // The setting is the key in small letters joined with the design's key: Modern and K1 give
    // modern-K1.
    EXPECT_EQ(hub->roomController->currentHouseSetting, "modern-K1");
    services.hold = {};
    Edit();
    const auto continued =
        services.ReadAs<JsonDefaultValue>(HelpTool::GetRecontinueKey(data->appDataKey, "Production"));
    // One sofa instead of the two that were stored: the edit has put the opened design in their
    // place.
    EXPECT_EQ(continued.products.size(), 1u);
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(RoomDesigns, ALoadedDesignTakesTheRoomsPlaceWithItsFirstEdit) {
    // Two ways to the same saved design: loaded into the running room, or brought along on
    // entering from outside.
    const auto look = [this](bool fromOutside) {
        if (!fromOutside) return hub->roomController->LoadUserRoomData(DesignWithSofas(1), "K1");
        Leave();
        Enter(DesignWithSofas(1), "K1");
    };
    Enter();
    // Looking without an edit must leave the store alone, so both rounds find two sofas stored
    // while one is shown.
    for (const bool fromOutside : {false, true}) {
        look(fromOutside);
        Pass(10);
        EXPECT_EQ(SofasInRoom(), 1);
        EXPECT_EQ(SofasStored(), 2u);
        Leave();
        Enter();
        EXPECT_EQ(SofasInRoom(), 2) << "she goes on where she stopped";
    }
    // The third look is followed by an edit, and now the one sofa replaces the two.
    look(false);
    Pass(1);
    Edit();
    EXPECT_EQ(SofasStored(), 1u);
    EXPECT_FALSE(services.ReadAs<JsonDefaultValue>(continuePath).materials.empty());
    TakeErrors();  // the room's scene was loaded anew
}

TEST_F(RoomDesigns, WhatAnotherDeviceDoesMeanwhileMakesWayWithTheLoadedDesignsFirstEditAndIsKeptAside) {
    int aside = 0;
    // Stands in for the real keeping aside and notes just the number of products. It writes to a
    // local of this test, so it must not run after the test has ended.
    Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->gate->keepAside = [&](JsonDefaultValue design, std::string,
                                                                               std::string) -> Task<> {
        aside = design.products.Count();
        co_return;
    };
    Enter();
    hub->roomController->LoadUserRoomData(DesignWithSofas(1), "K1");
    Pass(1);
    auto theirs = DesignWithSofas(3);
    // The third sofa gets a name of its own, so that the other device's design holds a product
    // that neither the stored nor the loaded design has.
    theirs.products[2].name = "theirs";
    services.Write(continuePath, engine::Write(theirs));
    Pass(10);
    Finish(hub->roomController->CatchUp());  // as before a preview
    // Even catching up must not bring the three sofas into a room that shows a loaded design; they
    // stay in the store until the edit.
    EXPECT_EQ(SofasInRoom(), 1);
    EXPECT_EQ(SofasStored(), 3u);
    Edit();
    EXPECT_EQ(SofasStored(), 1u);
    // What the edit displaces is the other device's newer design of three, not the two sofas that
    // were there on entering.
    EXPECT_EQ(aside, 3);
    // Following goes on after the edit, and the displaced design must not come back through it.
    Pass(10);
    EXPECT_EQ(SofasInRoom(), 1);
}

TEST_F(RoomDesigns, WithoutAConnectionTheRoomOpensEmptyAndItsDesignIsKept) {
    // Scene and sofa are put on the device and taken off the download list, so that the design is
    // the one thing the dead connection withholds.
    for (const auto& [key, pack] : {std::pair{scenePack, roomPack}, {sofaPack, SofaPack()}}) {
        data->jsonControlAsset->dicAssetDownload.Remove(key);
        InstallPack(key, pack);
    }
    services.isDown = true;
    Enter();
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your design has not arrived yet")));
    // An edit in the empty room, made and left behind while nothing can be sent.
    Edit();
    Leave();

    services.isDown = false;
    // Long enough for several tries, as the longest pause between two of them is 16 seconds.
    Pass(60);
    ExpectWayBack();
    TakeErrors();
}

TEST_F(RoomDesigns, ALateDesignAppearsWhenItComes) {
    HoldLookup();
    Enter();
    // Entering does not wait for the lookup without end: it gives up, says so in the log and opens
    // the room empty.
    EXPECT_THAT(Lines(), Contains("Timeout"));
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your design has not arrived yet")));
    EXPECT_EQ(SofasInRoom(), 0);

    Pass(40);  // the first reads give up meanwhile
    // Lifted after the first reads have given up, so the design has to come from a later try.
    services.hold = {};
    // Waits for isWhole besides the two sofas, as the room has to be complete and not merely show
    // them.
    ASSERT_TRUE(StepUntil([&] { return SofasInRoom() == 2 && hub->roomController->isWhole; }));
    TakeErrors();
}

TEST_F(RoomDesigns, WhatIsDoneInARoomBeforeItsDesignHasArrivedIsJoinedWithIt) {
    HoldLookup();
    Enter();
    // This edit is made while the room knows nothing of the two stored sofas.
    Edit();
    EXPECT_EQ(SofasInRoom(), 0);
    services.hold = {};
    Pass(10);
    EXPECT_EQ(SofasInRoom(), 2);
    EXPECT_EQ(SofasStored(), 2u);
    // The two sofas come from the late design and the material whose key ends in a dash from the
    // room, so finding both in the store shows that neither side overwrote the other.
    EXPECT_THAT(services.ReadAs<JsonDefaultValue>(continuePath).materials,
                Contains(testing::Field(&JsonMaterialValue::material_key, testing::EndsWith("-"))));
    EXPECT_FALSE(SaysNotSaved());
    TakeErrors();
}

TEST_F(RoomDesigns, WhatALateDesignLacksIsFetchedWhileTheUserGoesOn) {
    HoldLookup();
    Enter();
    // Replacing the hold lets the lookup through and stops the sofa's pack instead: the design
    // arrives, but its furniture cannot be shown yet.
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with(sofaPack); };
    // Looks once a second for a minute, since an overlay that came and went would block the user
    // and escape a single check at the end.
    for (int second = 0; second < 60; ++second) {
        Pass(1);
        ASSERT_FALSE(hub->screenOverlay_panel->IsActive()) << second;
    }
    // Made while the sofas are known but not shown. Storing just what stands in the room would
    // lose them.
    Edit();
    services.hold = {};
    Pass(20);
    EXPECT_EQ(SofasInRoom(), 2);
    EXPECT_EQ(SofasStored(), 2u);
    TakeErrors();
}

TEST_F(RoomDesigns, TheUserHearsThatThereIsNoRoomForMoreDesigns) {
    Enter();
    // Refuses PUT and lets other requests through by returning nullopt, so the room opens as usual
    // and just the storing fails.
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "PUT" ? std::optional(test::MemoryServices::Reply(413)) : std::nullopt;
    };
    Edit();
    Pass(20);
    // ElementsAre demands exactly one message, however often the write is tried in these twenty
    // seconds.
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("There is no room for more designs")));
    EXPECT_TRUE(SaysNotSaved());
    services.intercept = nullptr;
    // No further edit is made: the design that was refused has to be sent again by itself before
    // the notice goes.
    Pass(20);
    EXPECT_FALSE(SaysNotSaved());
    TakeErrors();
}

TEST_F(RoomDesigns, ADesignThatIsLoadedBeforeTheRoomsOwnHasArrivedTakesItsPlaceAllTheSame) {
    HoldLookup();
    Enter();
    // No time passes between lifting the hold and loading the saved design, so the room's own
    // design is still on its way.
    services.hold = {};
    hub->roomController->LoadUserRoomData(DesignWithSofas(1), "K1");
    Pass(10);
    // The room's own two sofas have had time to arrive and must not push out the one that was
    // chosen.
    EXPECT_EQ(SofasInRoom(), 1);
    EXPECT_EQ(SofasStored(), 2u);
    Edit();
    EXPECT_EQ(SofasStored(), 1u);
    TakeErrors();
}

/// Her old furniture would stand inside the other.
TEST_F(RoomDesigns, ASavedDesignReplacesWhatNobodyCouldLookUpInTime) {
    auto design = DesignWithSofas(1);
    // Under a name that the stored design does not have, a join would add this sofa to the others
    // and the count would exceed one.
    design.products[0].name = "another";
    HoldLookup();
    Enter(design, "K1");
    services.hold = {};
    Pass(10);
    // Another device writes before the first edit. Its three sofas must give way just as the ones
    // nobody could look up.
    auto theirs = DesignWithSofas(3);
    theirs.products[2].name = "theirs";
    services.Write(continuePath, engine::Write(theirs));
    Pass(10);
    Edit();
    EXPECT_EQ(SofasStored(), 1u);
}

/// It lies on the device like a design, and is only a part of one.
TEST_F(RoomDesigns, WhatWasDoneBeforeTheRoomsDesignArrivedIsNotTakenForIt) {
    HoldLookup();
    Enter();
    Edit();
    Leave();
    Pass(40);  // the first reads give up meanwhile
    Enter();
    Edit();
    Pass(20);
    // After a second visit and a second edit the room still waits. Taking the part on the device
    // for the whole design would end the waiting and lose the stored sofas.
    EXPECT_EQ(hub->roomController->role, DesignRole::Awaited);
    // An empty design without a key is no choice of the user and must not end the waiting either.
    hub->roomController->LoadUserRoomData({}, "");
    Pass(10);
    EXPECT_EQ(hub->roomController->role, DesignRole::Awaited);
    auto design = DesignWithSofas(1);
    design.products[0].name = "another";
    // A real design is a choice: it may replace the awaited one although that has never been seen.
    hub->roomController->LoadUserRoomData(design, "K1");
    Pass(10);
    Edit();
    // Lifted after the edit, so the stored two sofas and the chosen one meet now, and the chosen
    // one has to win.
    services.hold = {};
    Pass(20);
    EXPECT_EQ(SofasStored(), 1u);
    EXPECT_EQ(SofasInRoom(), 1);
    EXPECT_EQ(hub->roomController->role, DesignRole::Latest);
    TakeErrors();
}

TEST_F(RoomDesigns, WhatWasBegunWithoutTheReadyMadeRoomStillGetsIt) {
    // A null at the path means that the user has no design here, so the two sofas expected below
    // can come from the ready-made room alone.
    services.Write(continuePath, "null");
    services.Write(HelpTool::GetDefaultKey(data->appDataKey, "Production"), engine::Write(DesignWithSofas(2)));
    HoldLookup();
    Enter();
    Edit();
    Leave();
    services.hold = {};
    // Reads go through and everything else gets 403, so the beginning made above stays on the
    // device while the store is seen to be empty.
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "GET" ? std::nullopt : std::optional(test::MemoryServices::Reply(403));
    };
    Pass(40);  // it is known by now that nothing of hers is stored
    Enter();
    Edit();
    services.intercept = {};
    Pass(30);
    // Neither the first edit nor the one made while writes were refused may count as a design that
    // makes the ready-made room needless.
    EXPECT_EQ(SofasStored(), 2u);
    EXPECT_EQ(SofasInRoom(), 2);
    TakeErrors();
}

TEST_F(RoomDesigns, WhoEmptiesARoomBeforeItsDesignHasArrivedBeginsAnew) {
    HoldLookup();
    Enter();
    Edit();
    // Emptying is a decision, unlike the edit before it: the two sofas that arrive later must not
    // be joined in.
    hub->roomController->ClearUserRoomData();
    Pass(10);
    services.hold = {};
    Pass(20);
    EXPECT_EQ(SofasStored(), 0u);
    EXPECT_EQ(SofasInRoom(), 0);
    TakeErrors();
}

TEST_F(RoomDesigns, AProductThatCannotBeFetchedStaysInTheStoredDesign) {
    services.intercept = [](const engine::HttpRequest& request) {
        return request.url.ends_with(sofaPack) ? std::optional(test::MemoryServices::Reply(404)) : std::nullopt;
    };
    Enter();
    // Both sofas use the same pack, and its failure is told once.
    EXPECT_EQ(ResultPopups().size(), 1u);
    Edit();
    // Neither sofa can be shown, yet storing the edit must not strike them out.
    EXPECT_EQ(SofasStored(), 2u);
    // Two sofas would also be found if nothing had been written, so the date is checked as the
    // trace of a write.
    EXPECT_NE(services.ReadAs<JsonDefaultValue>(continuePath).updated_date, "");
    TakeErrors();
}

TEST_F(RoomDesigns, ADesignThatCannotBeReadGivesWayToTheSavedOneAndStaysUntilTheUserBeginsAnew) {
    // The year is written with its quotes, as a string, and this one value makes the whole design
    // unreadable.
    services.Write(continuePath + "/user_data/houseYear", R"("2020")");
    // The saved design lies at the same path with data in place of recontinue. Its single sofa
    // shows which of the two was opened.
    services.Write(engine::Replace(continuePath, "recontinue", "data"), engine::Write(DesignWithSofas(1)));
    // Kept as raw text, since it cannot be read as a design and has to be compared as it is.
    const std::string unreadable = services.Read(continuePath);
    Enter();
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("Your last design cannot be read")));
    EXPECT_EQ(SofasInRoom(), 1);
    Edit();
    // An ordinary edit must not overwrite what could not be read; the user is told instead that it
    // is not saved.
    EXPECT_EQ(services.Read(continuePath), unreadable);
    EXPECT_TRUE(SaysNotSaved());

    // Beginning anew is the step that may overwrite the unreadable design.
    hub->roomController->ClearUserRoomData();
    Pass(1);
    EXPECT_EQ(SofasStored(), 0u);
    EXPECT_FALSE(SaysNotSaved());
    // Each also holds for an empty list, so this rules out other errors and does not demand one.
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("cannot be read")));
}

TEST_F(RoomDesigns, EachWayOfBeginningAnewIsWhatTheRoomContinuesWith) {
    // With three sofas in the ready-made room, clearing gives 0 and resetting 3, and neither can
    // be mistaken for the two stored at first.
    services.Write("Production/default/house_sku/h1/livingroom/L/data", engine::Write(DesignWithSofas(3)));
    Enter();
    RoomController& room = *hub->roomController;
    const std::pair<std::size_t, std::function<void()>> ways[] = {{0, [&] { room.ClearUserRoomData(); }},
                                                                  {3, [&] { room.ResetUserRoomData(); }}};
    for (const auto& [sofas, begin] : ways) {
        begin();
        Pass(1);
        EXPECT_EQ(SofasStored(), sofas);
    }
    // A room that is left while it is built would read as an empty one.
    room.ResetUserRoomData();
    // No time passes after the reset. The store holds three from the loop before, so a half-built
    // room that was stored would show in the count.
    Leave();
    EXPECT_EQ(SofasStored(), 3u);
}

TEST_F(RoomDesigns, WhoFollowsHasNothingToSaveAndNoStepThatTakesBackTheOthersWork) {
    Enter();
    const WallsController& walls = *WallsController::instance;
    std::string wall;
    // Takes any wall that has a surface in this room; the last one found is used.
    for (const auto& [key, mesh] : walls.dicMeshs)
        if (walls.SurfaceOf(key)) wall = key;
    // Two steps are recorded, one on a piece of furniture and one on a wall. The other device then
    // changes that wall and leaves the sofas as they were.
    RecordEdit(hub->roomController->furniture->ChildList().at(0));
    RecordEdit(walls.SurfaceOf(wall));
    auto theirs = DesignWithSofas(2);
    theirs.materials.push_back({wall, "wall", "theirs"});
    services.Write(continuePath, engine::Write(theirs));
    Pass(5);
    // The step on the wall is gone, because undoing it would take back the other device's
    // material; the other step stays.
    EXPECT_EQ(UndoController::instance->undoList.size(), 1u);
    // What was taken over from the store is no change of this user's and must not be sent back.
    EXPECT_FALSE(user->roomChanged());
    TakeErrors();
}

TEST_F(RoomDesigns, WhatCannotBeShownHereGoesWhenTheOtherDeviceTakesItAway) {
    // A hundred bytes that are listed and can be fetched but hold no model, so sf2 belongs to the
    // design and cannot be shown.
    PublishPack("product/qp/model/sf2", Bytes(100));  // no pack
    auto design = DesignWithSofas(2);
    design.products.push_back({"sf2", "", {0, 0, 2}, {}, "Floor", "", 0});
    services.Write(continuePath, engine::Write(design));
    Enter();
    hand::Tap("ResultPopup/OK");
    Edit();
    // The product that cannot be shown survives an edit here; the rest of the test means nothing
    // without that.
    ASSERT_EQ(SofasStored(), 3u);
    services.Write(continuePath, engine::Write(DesignWithSofas(2)));
    Pass(5);
    // This edit must not put sf2 back from what the device remembered of it.
    Edit();
    EXPECT_EQ(SofasStored(), 2u);
    TakeErrors();
}

TEST_F(RoomDesigns, ARoomThatIsLeftWhileItFollowsShowsAllOfItTheNextTime) {
    Enter();
    const auto theirs = DesignWithSofas(3);
    services.Write(continuePath, engine::Write(theirs));
    // Five frames, and then the catching up is started but not finished, so that leaving falls
    // into the middle of it.
    Step(5);
    Start(hub->roomController->CatchUp());
    Leave();
    Enter();
    EXPECT_EQ(SofasInRoom(), 3);
    // An edit after a half-finished following could store fewer sofas than the other device had;
    // all three must remain.
    Edit();
    EXPECT_EQ(SofasStored(), 3u);
    TakeErrors();  // the room's scene was loaded anew
}

/// This device moves the first sofa and the other device the second, only ever further away.
class TwoDevices : public RoomDesigns, public testing::WithParamInterface<int> {
public:
    using Places = std::pair<int, int>;  ///< of both sofas, in millimetres

    // Turns metres into whole millimetres, rounding because a float such as 0.007 times 1000 need
    // not be exactly 7. Whatever is not sf1/0 counts as the second sofa, and a sofa that is
    // missing leaves 0.
    static Places PlacesIn(const JsonDefaultValue& design) {
        Places places;
        for (const JsonProductValue& sofa : design.products)
            (sofa.name == "sf1/0" ? places.first : places.second) = int(std::lround(sofa.position.z * 1000));
        return places;
    }
    Places Stored() const { return PlacesIn(JsonDefaultValue::CreateFromJSON(services.Read(continuePath))); }
    static Places Shown() { return PlacesIn(Zimbrel_Zaduv::ProductController::Snapshot()); }
    // Reading goes on, so this device still sees the other's edits while its own are turned away.
    void RefuseWrites() {
        services.intercept = [](const engine::HttpRequest& request) {
            return request.method == "GET" ? std::nullopt : std::optional(test::MemoryServices::Reply(403));
        };
    }
    // Clears all three kinds of trouble, whichever was set.
    void MendConnection() {
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
    }

    // Moves the own sofa one to twelve times, a frame apart, and notes the last place. Outside a
    // room there must be nothing to move.
    void EditHere() {
        for (const auto& sofa : engine::world.FindAll<FurnitureGameObject>()) {
            if (sofa->Record().name != "sf1/0") continue;
            // The first edit in a chosen design replaces the stored one, the second sofa included.
            // If the store has it at 9 and the chosen design at 4, then 4 is expected from here
            // on.
            if (hub->roomController->role == DesignRole::Chosen) {
                latest.second = Shown().second;
                isReplacing = true;
            }
            for (auto edits = 1 + random() % 12; edits > 0; --edits, Step()) {
                // Each edit takes the next stamp as its distance: stamp 7 puts the sofa at 0.007
                // metres, read back as 7.
                sofa->Owner().SetPosition({0, 0, float(++stamps) / 1000});
                RecordEdit(&sofa->Owner());
            }
            latest.first = stamps;
        }
    }
    /// At a saved design in which the own sofa stands elsewhere.
    void LookAtAnother() {
        // Starts from what is shown and moves the own sofa to -1 metre, a place no stamp gives, so
        // that it would be noticed if mere looking were stored. The expected places do not change.
        JsonDefaultValue design = Zimbrel_Zaduv::ProductController::Snapshot();
        for (JsonProductValue& sofa : design.products)
            if (sofa.name == "sf1/0") sofa.position.z = -1;
        hub->roomController->LoadUserRoomData(design, "K1");
    }
    // Reads, changes and writes the whole stored design, as another device would. The design must
    // contain sf1/1.
    void EditThere() {
        auto design = JsonDefaultValue::CreateFromJSON(services.Read(continuePath));
        std::ranges::find(design.products, "sf1/1", &JsonProductValue::name)->position.z = float(++stamps) / 1000;
        services.Write(continuePath, engine::Write(design));
        // While a replacement is on its way this edit will be overwritten, so it is not expected
        // to last; its stamp is used up all the same.
        if (!isReplacing) latest.second = stamps;
    }
    // Leaves if inside. Otherwise enters, closes the messages and compares what is shown, unless
    // trouble may keep the newest design away.
    void ComeOrGo() {
        if (IsInRoom()) return Leave();
        Enter();
        while (hand::Find("ResultPopup/OK")) hand::Tap("ResultPopup/OK"), Pass(0.5);
        Pass(5);
        if (!isTroubled) EXPECT_EQ(Shown(), latest);
    }
    void ChangeTrouble() {
        MendConnection();
        // The exchange flips the flag and returns its old value: trouble that was there ends here
        // with a wait, otherwise one of three kinds begins.
        if (std::exchange(isTroubled, !isTroubled)) return Pass(16);  // the longest pause between two tries
        const auto kind = random() % 3;
        if (kind == 0) services.isDown = true;
        if (kind == 1) services.hold = [](const engine::HttpRequest&) { return true; };
        if (kind == 2) RefuseWrites();
    }
    /// The device knows only what it has on its disk.
    void Restart() {
        using Zimbrel_Zaduv::FirebaseRoomDataManagement;
        // Room, scene, services and the management object are taken down and set up again, so that
        // nothing held in memory carries over.
        if (IsInRoom()) Leave();
        if (visit->additiveSceneLoaded) visit->UnLoadAdditiveScene();
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        FirebaseRoomDataManagement::instance->DestroyNow();
        Spawn<FirebaseRoomDataManagement>()->SetUser();
        Zimbrel_Zaduv::ProductController::instance->Setup();
    }

    /// --gtest_random_seed=N has five other seeds.
    std::mt19937 random{unsigned(GetParam() + 5 * GTEST_FLAG_GET(random_seed))};
    // Shared by both devices and never reused, so a place tells which edit it came from.
    int stamps = 0;
    Places latest;             ///< where each was put last
    bool isReplacing = false;  ///< a saved design is on its way to take the place of all that is stored
    bool isTroubled = false;
};

TEST_P(TwoDevices, TheLastEditOfEachIsThere) {
    Enter();
    for (int step = 0; step < 50; ++step) {
        // Inside a room 0 to 3 edit here, 4 to 6 leave, 7 and 8 edit there, 9 and 10 change the
        // trouble, 11 and 12 look at another design and 13 restarts. Outside, 0 to 3 enter as well
        // and 11 and 12 restart.
        const auto choice = random() % 14;
        SCOPED_TRACE(fmt::format("step {}, choice {}", step, choice));
        if (choice < 4 && IsInRoom()) EditHere();
        else if (choice < 7) ComeOrGo();
        else if (choice < 9) EditThere();
        else if (choice < 11) ChangeTrouble();
        else if (choice < 13 && IsInRoom()) LookAtAnother();
        else Restart();
        Pass(7);
        // The store can lag behind during trouble or while the notice stands, so it is compared at
        // other times only.
        if (!isTroubled && !SaysNotSaved()) ASSERT_EQ(Stored(), latest);
        // The own last stamp in the store shows that the replacement has arrived, and from now on
        // edits of the other device count again.
        if (Stored().first == latest.first) isReplacing = false;
    }
    TakeErrors();
}
// Range gives 0 to 4, to which five times the random seed is added: seed 2 runs 10 to 14, so no
// two seeds share a run.
INSTANTIATE_TEST_SUITE_P(Seeds, TwoDevices, testing::Range(0, 5));

}  // namespace
