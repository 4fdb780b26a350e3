/*
 * Exercises how the open room becomes a stored design, a price list or a render order, and how its
 * cards are kept in the user's lists. The fixture registers a minimal room, the tests add pieces
 * and call the controller, and the result is read back from an in-memory service as JSON. Tests
 * shape the traffic through that service: hold delays requests, intercept answers or watches them,
 * and isDown cuts them off. Card dates come from the fixture's own clock, while writes progress
 * with game time, so a test moves the two separately.
 */
#include "designs/ProductController.h"

#include "core/helpers/HelpTool.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/scene/RoomController.h"
#include "screens/account/ZimbrelLogin.h"
#include "services/base/Message.h"
#include "tests/support/CoreTest.h"

using namespace Zimbrel_Zaduv;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

using Cards = DictionaryOfStringAndJsonCardInfo;

/// A room that is no more than its registers: one curtain, one wall and one floor.
class Designs : public test::CoreTest {
public:
    // The clock reads the member now at each call, so a test moves time by assigning to it. The
    // login gets a step before its user is filled in, and the feed is told of the user after that.
    Designs() {
        engine::SetClock([this] { return now; });
        const auto login = Spawn<ZimbrelLogin>();
        Step();
        login->currentUser.userId = 7;
        login->currentUser.password = login->currentUser.password_confirmation = "secret-word";
        Spawn<FirebaseSaveAsManagement>();
        Spawn<FirebaseRoomDataManagement>();
        feed->SetUser();
        designs = Spawn<ProductController>();
        designs->Setup();
        data->appDataKey = {"7", "B-1", "P1", "H1", "h1", "Modern", 2, "L", "0", "livingroom", "empty"};

        open = Still<RoomController>();
        open->roomKey = data->appDataKey;
        open->isWhole = true;
        const auto walls = Still<WallsController>();
        // The wall alone gets a material, so a snapshot has to list the curtain and the floor with
        // an empty one.
        walls->dicMeshs.Add("wall1-1-wall", &Still<MeshInfo>()->Owner())->Find<MeshInfo>()->material_key = "mat-w-3";
        walls->dicMeshs.Add("floor-2-floor", &Still<MeshInfo>()->Owner());
        walls->dicCurtains.Add("curtain-1", &Still<CurtainGameObject>()->Owner());
    }
    // The clock function holds a pointer to this fixture, so it must be gone before the fixture
    // is.
    ~Designs() override { engine::SetClock({}); }

    /// In the world, but without frames of its own.
    template <class T> Ref<T> Still() {
        const auto component = Spawn<T>();
        component->SetEnabled(false);
        return component;
    }
    template <class T = FurnitureGameObject> Ref<T> Put(const std::string& sku) {
        const auto product = Still<T>();
        product->product_sku = sku;
        return product;
    }
    // The half second gives writes still under way time to arrive before the read.
    template <class T> T Read(const std::string& path) {
        Pass(0.5);
        return services.ReadAs<T>("Production/user/7/" + path);
    }
    std::vector<std::string> StoredRooms(const std::string& list) {
        std::vector<std::string> rooms;
        for (const auto& [key, card] : Read<Cards>("user_log/" + list)) rooms.push_back(card.data_key.room_key);
        return rooms;
    }

    const std::string room = "data/modern/B-1/P1/H1/livingroom/L/";
    engine::DateTime now{2024, 2, 3, 14, 5, 0};
    Ref<FirebaseHomeFeedManagement> feed = Spawn<FirebaseHomeFeedManagement>();
    Ref<ProductController> designs;
    Ref<RoomController> open;
};

TEST_F(Designs, ASnapshotHoldsWhatIsShownAndNoPassword) {
    const auto lamp = Put<CeilingFurnitureGameObject>("LAMP");
    lamp->ceiling_key = "pendant-1";
    lamp->defaultLayer = engine::LayerNamed("Ceiling");
    lamp->Owner().SetPosition({1, 2.8f, -2});
    Put("DELETED")->Owner().SetActive(false);

    const std::string text = designs->GetJsonDefault();
    EXPECT_THAT(text, Not(HasSubstr("secret-word")));
    const auto design = JsonDefaultValue::CreateFromJSON(text);
    EXPECT_EQ(design.updated_date, "2024-02-03 14:05:00");
    EXPECT_EQ(design.data_key, data->appDataKey);
    EXPECT_EQ(designs->GetDefault().data_key, AppDataKey{});
    // The inactive DELETED piece has no entry here; the lamp alone is recorded, with its layer and
    // ceiling key.
    EXPECT_EQ(
        engine::Write(design.products),
        engine::Write(List<JsonProductValue>{{"LAMP", "", {1, 2.8f, -2}, {}, "Ceiling", "pendant-1", 0, "LAMP/0"}}));
    EXPECT_EQ(engine::Write(design.materials),
              engine::Write(List<JsonMaterialValue>{{"curtain-1", "curtain", "", 0},
                                                    {"wall1-1-wall", "wall", "mat-w-3", 0},
                                                    {"floor-2-floor", "floor", "", 0}}));
}

TEST_F(Designs, APieceNamesNoVariantWhateverDesignItComesFromAndThatIsNoEdit) {
    const JsonProductValue stored{.original_sku = "CHAIR", .zimbrel_sku = "CHAIR-1", .name = "hers"};
    Put("CHAIR")->SetRecord(stored);
    const JsonDefaultValue design = designs->Snapshot();
    EXPECT_EQ(design.products[0].zimbrel_sku, "");
    // The stored piece says CHAIR-1 and the snapshot says nothing, yet this must not count as a
    // difference, or a design would seem edited as soon as it was opened.
    EXPECT_THAT(Differences({.materials = design.materials, .products = {stored}}, design), IsEmpty());
}

TEST_F(Designs, PricesCountPiecesAndEstimateWhatHasNoPrice) {
    AddProduct("CHAIR", 1200);
    AddProduct("SOFA", 0);
    // Both products belong to this subcategory, but the estimate stands in only where the price is
    // 0: 3 × 1,200 + 2 × 5,000 = 13,600, while the plain total stays at 3,600.
    auto& estimate = Catalogue().jsonControlProduct.dicSubCategory["Sofa"];
    estimate.estimatePrice = 5000;
    estimate.showEstimate = true;
    for (const char* sku : {"CHAIR", "SOFA", "CHAIR", "SOFA", "CHAIR"}) Put(sku);

    EXPECT_EQ(designs->GetTotalPrice(), 3600);
    EXPECT_EQ(designs->GetEstimatePrice(), 13600);
    EXPECT_EQ(designs->GetNoEstimateProduct(), 2);

    const auto order = JsonRender::CreateFromJSON(designs->GetJsonRender());
    EXPECT_EQ(order.status, "new");
    EXPECT_EQ(order.user_key, "7");
    EXPECT_THAT(order.user_data.password, IsEmpty());
    EXPECT_EQ(order.products.size(), 5u);
    EXPECT_FALSE(order.dicProductPrice.ContainsKey("SOFA"));
    EXPECT_EQ(engine::Write(order.dicProductPrice["CHAIR"]),
              engine::Write(JsonProductPrice{"Sofa CHAIR", "Baan", "CHAIR", "Z-CHAIR", 1200, 3, 3600}));
    EXPECT_EQ(order.dicProductEstimatePrice["SOFA"].total_price, 10000);

    // This sku was never added to the catalogue, and the order must fail as a whole instead of
    // leaving the piece out.
    Put("WITHDRAWN");
    EXPECT_THROW(designs->GetJsonRender(), std::out_of_range);
}

TEST_F(Designs, TheNewestContinueCopyWinsEvenWhenTheFirstWriteIsSlow) {
    const auto sofa = Put("SOFA");
    const double until = engine::GameTime() + 0.3;
    // Requests stay pending for the first 0.3 seconds of game time while further saves are made.
    // Position 30 must be the one that remains, whatever became of the copies between.
    services.hold = [&](const engine::HttpRequest&) { return engine::GameTime() < until; };
    for (int step = 1; step <= 30; ++step) {
        sofa->Owner().SetPosition({float(step), 0, 0});
        designs->SaveLatestUserValue();
        Step();
    }
    Pass(2);
    services.hold = {};
    EXPECT_EQ(Read<JsonDefaultValue>(room + "recontinue").products[0].position.x, 30);
    EXPECT_THAT(StoredRooms("dicJsonCard_save"), IsEmpty());
}

TEST_F(Designs, WhatIsNotShownWholeIsNeverStored) {
    open->isWhole = false;
    designs->SaveLatestUserValue();
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::No);
    EXPECT_EQ(Finish(designs->SaveDefaultValue()), Stored::No);
    designs->SaveDefaultR();
    Pass(1);
    EXPECT_EQ(services.Read("Production"), "null");
    // Four attempts leave exactly three of these popups, so one of them declines without a word.
    EXPECT_THAT(ResultPopups(), testing::Contains(HasSubstr("not show your stored design whole")).Times(3));
}

TEST_F(Designs, TheOpenRoomIsStoredWhereverTheSelectionHasGone) {
    Put("SOFA");
    // The room in the selection and the room that is open are separate keys; saving has to follow
    // the latter, in the path as well as in the stored data_key.
    data->appDataKey.room_key = "foyer";
    designs->SaveLatestUserValue();
    EXPECT_EQ(Read<JsonDefaultValue>(room + "recontinue").data_key.room_key, "livingroom");
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::Yes);
    EXPECT_EQ(Read<JsonDefaultValue>(room + "data").products.size(), 1u);
    EXPECT_THAT(StoredRooms("dicJsonCard_save"), ElementsAre("livingroom"));
}

TEST_F(Designs, SavingStoresTheDesignAndOneCardForTheRoom) {
    Put("SOFA");
    open->saved.clear();
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::Yes);
    // The second save must renew the existing card's date to 14:06:00, not add another card.
    now = now.AddSeconds(60);
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::Yes);

    EXPECT_EQ(open->saved, Fingerprint(ProductController::Snapshot()));
    EXPECT_EQ(Read<JsonDefaultValue>(room + "data").products[0].original_sku, "SOFA");
    const auto cards = Read<Cards>("user_log/dicJsonCard_save");
    ASSERT_EQ(cards.Count(), 1);
    EXPECT_EQ(cards["B-1-P1-H1-modern-L-livingroom"].updated_date, "2024-02-03 14:06:00");

    // Refuses just the write of the card, so the design itself can still get through and the save
    // must nevertheless report No.
    services.intercept = [](const engine::HttpRequest& request) {
        const bool isCard = request.method == "PUT" && engine::Contains(request.url, "dicJsonCard_save");
        return isCard ? std::optional(test::MemoryServices::Reply(403)) : std::nullopt;
    };
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::No) << "without its card nobody finds the design again";
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(cards["B-1-P1-H1-modern-L-livingroom"].data_key.houseSetting_index, 0);
}

TEST_F(Designs, OnlyARoomIsSaidToBeSafeOnTheDevice) {
    services.isDown = true;
    designs->FavoriteUserValue();
    Pass(6);
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("Leave Zimbrel open")));
    // Popups accumulate, so the favourite's message is still first in the list. The room's save
    // reports NotYet, not No, because the write is kept and goes out once the service is back.
    EXPECT_EQ(Finish(designs->SaveUserValue()), Stored::NotYet);
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("Leave Zimbrel open"), HasSubstr("safe on this device")));
    services.isDown = false;
    EXPECT_TRUE(StepUntil([] { return !AreWritesLate(); }));
    TakeErrors();
}

TEST_F(Designs, AtTheLimitTheOldestCardMakesRoom) {
    user->lastvisited_limit = 3;
    List<std::string> changed;
    const auto listening = feed->cardsChanged.Subscribe([&](const std::string& list) { changed.push_back(list); });
    const auto visit = [&](const char* name, int secondsLater) {
        now = now.AddSeconds(secondsLater);
        open->roomKey.room_key = name;
        designs->LastVisitedValue();
    };
    // With three slots, b and c share a date and the second visit to a renews it in place. When d
    // arrives, b is the first of the two oldest, so d takes its slot and the order becomes a, d,
    // c.
    visit("a", 0), visit("b", 1), visit("c", 0), visit("a", 1);
    visit("d", 1);
    EXPECT_THAT(StoredRooms("dicJsonCard_lastvisited"), ElementsAre("a", "d", "c"));
    EXPECT_THAT(changed, testing::Contains("dicJsonCard_lastvisited"));

    auto stored = Read<Cards>("user_log/dicJsonCard_lastvisited");
    // A date that cannot be read counts as the oldest: e replaces d, although c has the earlier
    // readable date.
    stored["B-1-P1-H1-modern-L-d"].updated_date = "damaged";
    services.Write("Production/user/7/user_log/dicJsonCard_lastvisited", engine::Write(stored));
    visit("e", 1);
    EXPECT_THAT(StoredRooms("dicJsonCard_lastvisited"), ElementsAre("a", "e", "c"));
}

TEST_F(Designs, ANewCardIsTheNewestAlsoByASlowClock) {
    user->cardInfo_limit = 3;
    for (const char* name : {"a", "b", "c", "d", "e"}) {
        // The clock stays in 1970 for e as well. Were d dated by it, d would be the oldest card
        // and e would push it out; instead a and then b have to go.
        if (name == std::string("d")) now.year = 1970;
        open->roomKey.room_key = name;
        designs->FavoriteUserValue();
        Pass(0.5);
    }
    EXPECT_THAT(StoredRooms("dicJsonCard_favorite"), testing::UnorderedElementsAre("c", "d", "e"));
}

TEST_F(Designs, ACardHasTheServersDateWhateverThisDevicesClockSays) {
    constexpr int ahead = 400 * 24 * 3600;  // seconds
    services.intercept = [](const engine::HttpRequest&) {
        engine::TransferEnd end = test::MemoryServices::Reply(200, "null");
        // The server's date lies 400 days behind the system clock, and the fixture's clock is then
        // set 400 days ahead. The two cancel out, so the card must carry the moment kept in right.
        end.reply.headers = {{"Date", services::UtcText(std::time(nullptr) - ahead, "%a, %d %b %Y %H:%M:%S GMT")}};
        return end;
    };
    Finish(engine::DatabaseRoot().Child("Production/version").Get());
    services.intercept = {};
    const engine::DateTime right = now;
    now = now.AddSeconds(ahead);
    designs->FavoriteUserValue();
    const std::string date = Read<Cards>("user_log/dicJsonCard_favorite").Values()[0].updated_date;
    EXPECT_LT(std::abs(HelpTool::ParseToDateFormat(date).SecondsSince(right)), 5) << date;
}

TEST_F(Designs, FavouritesAndNamedDesignsGoWithTheirLastEntry) {
    JsonDicTaskSaveAs named;
    named.dicJsonTaskSaveAs.Add("key").jsonSaveAs.saveAs_name = "Spring";
    designs->FavoriteUserValue();
    Finish(designs->SaveAsValue(named));
    EXPECT_THAT(StoredRooms("dicJsonCard_favorite"), ElementsAre("livingroom"));
    EXPECT_THAT(StoredRooms("dicJsonCard_saveas"), ElementsAre("livingroom"));
    EXPECT_THAT(services.Read("Production/user/7/save/saveas/B-1-P1-H1-modern-L-livingroom"), HasSubstr("Spring"));

    // A second call for the same room takes the favourite back, and an empty set of names removes
    // the named design. With both gone, nothing of the user may remain in the store.
    designs->FavoriteUserValue();
    Finish(designs->SaveAsValue({}));
    Pass(1);
    EXPECT_EQ(services.Read("Production/user/7"), "null");
}

TEST_F(Designs, ANamedDesignTravelsWithoutTheCardsOfOtherRooms) {
    const std::string list = "Production/user/7/user_log/dicJsonCard_saveas";
    user->saveas_limit = 5;
    const auto save = [&](const char* name) {
        JsonDicTaskSaveAs named;
        named.dicJsonTaskSaveAs.Add("key").jsonSaveAs.saveAs_name = name;
        now = now.AddSeconds(1);
        Finish(designs->SaveAsValue(named));
        Pass(1);
    };
    for (const char* name : {"a", "b", "livingroom"}) {
        open->roomKey.room_key = name;
        save("First");
    }
    List<std::string> sent;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (engine::Contains(request.url, "user_log")) sent.push_back(request.method + request.body);
        return {};
    };
    save("Second");
    // The cards of a and b still contain First, so a body without that word shows that the list
    // was not sent whole.
    EXPECT_THAT(sent, ElementsAre("GET", testing::AllOf(HasSubstr("Second"), Not(HasSubstr("First")))));

    // Another device has moved the cards, and this one has not heard of it yet.
    Cards stored = Read<Cards>("user_log/dicJsonCard_saveas");
    const std::string first = stored.Keys()[0];
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "user_log"); };
    now = now.AddSeconds(1);
    // This card was third when the save began, but a has since moved to the end. It must land in
    // the second slot now, or it would overwrite a.
    Start(designs->LogSaveAs(HelpTool::GetCardKey(open->roomKey), stored.Values()[2]));
    Cards moved;
    for (const auto& [key, card] : stored)
        if (key != first) moved.Add(key, card);
    moved.Add(first, stored[first]);
    services.Write(list, engine::Write(moved));
    services.hold = {};
    Pass(2);
    EXPECT_THAT(StoredRooms("dicJsonCard_saveas"), ElementsAre("b", "livingroom", "a"));
    stored = Read<Cards>("user_log/dicJsonCard_saveas");
    EXPECT_GT(stored.Values()[1].updated_date, moved.Values()[1].updated_date);

    // Another device takes a room off the list while the last one's card is on its way.
    const Cards fewer{{stored.Keys()[1], stored.Values()[1]}, {stored.Keys()[2], stored.Values()[2]}};
    // The list shrinks to two just before the write to slot 2 arrives, leaving a in slot 1.
    // Returning nothing lets the request go on to the store, and Third must still end up there.
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "PUT" && engine::Contains(request.url, "values/2"))
            services.Write(list, engine::Write(fewer));
        return {};
    };
    open->roomKey.room_key = "a";
    save("Third");
    EXPECT_THAT(services.Read(list), HasSubstr("Third"));
}

TEST_F(Designs, TheFeedHasTheNamedDesignsOfBothDevicesWhicheverWritesLast) {
    const auto named = [](std::initializer_list<const char*> names) {
        JsonDicTaskSaveAs designs;
        for (const char* name : names) designs.dicJsonTaskSaveAs.Add(name).jsonSaveAs.saveAs_name = name;
        return designs;
    };
    const std::string key = HelpTool::GetCardKey(data->appDataKey);
    Pass(1);
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "user_log"); };
    // Taking both values as parameters keeps them in the coroutine's frame; captures would die
    // with the temporary lambda while the task still runs.
    Start([](Ref<ProductController> designs, JsonDicTaskSaveAs ours) -> Task<> {
        co_await designs->SaveAsValue(std::move(ours));
    }(designs, named({"Ours"})));
    Pass(1);
    const JsonCardInfo both{data->appDataKey, named({"Ours", "Theirs"}), "2024-02-03 14:05:01"};
    // While our card is held back, the other device stores both names in the design and in the
    // list. Our late card knows only Ours and must not drop Theirs.
    services.Write("Production/user/7/save/saveas/" + key, engine::Write(both));
    services.Write("Production/user/7/user_log/dicJsonCard_saveas", engine::Write(Cards{{key, both}}));
    services.hold = {};
    Pass(2);
    EXPECT_EQ(Read<Cards>("user_log/dicJsonCard_saveas")[key].jsonDicTaskSaveAs.dicJsonTaskSaveAs.Count(), 2);
}

TEST_F(Designs, CardsJoinTheStoredOnesAlsoBeforeThoseHaveArrived) {
    Pass(1);
    JsonCardInfo older{.data_key = data->appDataKey, .jsonDicTaskSaveAs = {}, .updated_date = "2024-01-01 10:00:00"};
    older.data_key.room_key = "foyer";
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "user_log"); };
    feed->SetUser();
    designs->LastVisitedValue();
    Pass(1);
    services.Write("Production/user/7/user_log/dicJsonCard_lastvisited",
                   engine::Write(Cards{{HelpTool::GetCardKey(older.data_key), older}}));
    // With the lists held back, only the new visit is known here. Once they arrive, foyer must
    // join it in memory and in the store, instead of either replacing the other.
    EXPECT_EQ(data->jsonUserValue.dicJsonCard_lastvisited.Count(), 1);
    services.hold = {};
    EXPECT_THAT(StoredRooms("dicJsonCard_lastvisited"), ElementsAre("foyer", "livingroom"));
    EXPECT_EQ(data->jsonUserValue.dicJsonCard_lastvisited.Count(), 2);
}

}  // namespace
