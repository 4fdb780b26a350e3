// With which design a room opens, and what is stored of it.
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/ui/Hand.h"
#include "room/scene/RoomController.h"
#include "tests/core/RoomVisitTest.h"

#include <random>

namespace {

namespace hand = engine::hand;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

class RoomDesigns : public test::RoomVisitTest {
public:
    static bool SaysNotSaved() { return hand::Find("SaveNotice/NotSaved"); }
    void HoldLookup() {
        services.hold = [](const engine::HttpRequest& request) {
            return request.url.find("livingroom/L") != std::string::npos;
        };
    }
};

TEST_F(RoomDesigns, ASavedDesignIsOpenedWithoutALookup) {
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

TEST_F(RoomDesigns, WithoutAConnectionTheRoomOpensEmptyAndItsDesignIsKept) {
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

TEST_F(RoomDesigns, ALateDesignAppearsWhenItComes) {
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

TEST_F(RoomDesigns, WhoFurnishesARoomBeforeItsDesignHasArrivedIsAskedWhichToKeep) {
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

TEST_F(RoomDesigns, TheUserHearsThatThereIsNoRoomForMoreDesigns) {
    Enter();
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "PUT" ? std::optional(test::MemoryServices::Reply(413)) : std::nullopt;
    };
    Edit();
    Pass(20);
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("There is no room for more designs")));
    EXPECT_TRUE(SaysNotSaved());
    services.intercept = nullptr;
    Pass(20);
    EXPECT_FALSE(SaysNotSaved());
    TakeErrors();
}

TEST_F(RoomDesigns, AProductThatCannotBeFetchedStaysInTheStoredDesign) {
    services.intercept = [](const engine::HttpRequest& request) {
        return request.url.ends_with(sofaPack) ? std::optional(test::MemoryServices::Reply(404)) : std::nullopt;
    };
    Enter();
    EXPECT_EQ(ResultPopups().size(), 1u);
    Edit();
    EXPECT_EQ(SofasStored(), 2u);
    TakeErrors();
}

TEST_F(RoomDesigns, ADesignThatCannotBeReadGivesWayToTheSavedOneAndStaysUntilTheUserBeginsAnew) {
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

TEST_F(RoomDesigns, EachWayOfBeginningAnewIsWhatTheRoomContinuesWith) {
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

/// The other device writes past the client. A design is known by where its first sofa stands, which only ever grows.
class TwoDevices : public RoomDesigns, public testing::WithParamInterface<int> {
public:
    static int StampOf(double x) { return int(std::lround(x * 1000)); }
    int Stored() const { return StampOf(services.ReadAs<JsonDefaultValue>(continuePath).products.at(0).position.x); }
    GameObject& Sofa() const { return *hub->roomController->furniture->Child(0); }
    static bool Asks() { return hand::Find("ChangedElsewhere/Ours"); }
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

    void EditHere() {
        if (hub->roomController->role == DesignRole::Awaited) return;
        for (auto edits = 1 + random() % 12; edits > 0; --edits, Step()) {
            Sofa().SetPosition({float(++stamps) / 1000, 0, 0});
            RecordEdit(&Sofa());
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
        Zimbrel_Zaduv::ProductController::instance->Setup();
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

}  // namespace
