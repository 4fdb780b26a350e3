/// The sync classes on the services in memory. What is written past the client comes from another device.
#include "core/helpers/HelpTool.h"
#include "core/state/FontManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "designs/ProductController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Phrase.h"
#include "tests/delivery/DeliveryTest.h"

namespace test {
namespace {

using engine::Write;
using Cards = DictionaryOfStringAndJsonCardInfo;

class UserSyncTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        SignIn(7);
        Settle();
    }
    void Settle() { Step(20); }
    template <class T> void Store(const std::string& belowUser, const T& record, int user = 7) {
        services.Write(fmt::format("Production/user/{}/{}", user, belowUser), Write(record));
        Settle();
    }
    void Erase(const std::string& belowUser) {
        services.Write("Production/user/7/" + belowUser, "null");
        Settle();
    }
    /// Cards of these rooms, with their dates.
    static Cards ListOf(std::initializer_list<std::pair<const char*, const char*>> dates) {
        Cards list;
        for (const auto& [name, date] : dates) {
            AppDataKey room = Room("7");
            room.room_key = name;
            list.Add(HelpTool::GetCardKey(room), {.data_key = room, .jsonDicTaskSaveAs = {}, .updated_date = date});
        }
        return list;
    }
    static std::vector<std::string> RoomsOf(const Cards& list) {
        std::vector<std::string> rooms;
        for (const auto& [key, card] : list) rooms.push_back(card.data_key.room_key);
        return rooms;
    }
    /// Refuses the database's requests of that method whose address holds the text.
    void Refuse(std::string method, std::string part) {
        services.intercept = [=](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method != method || !engine::Contains(request.url, part)) return {};
            return MemoryServices::Reply(403, R"({"error":"Permission denied"})");
        };
    }
};

// ---- Room designs ----

class RoomDesignTest : public UserSyncTest {
protected:
    static JsonDefaultValue Design(std::string date) {
        JsonDefaultValue design;
        design.products = {{.original_sku = date}};
        design.updated_date = std::move(date);
        return design;
    }
    std::string Opens(const AppDataKey& room = Room("7")) {
        return Finish(rooms->GetFirebaseRoomJsonValue(room))->updated_date;
    }

    const std::string side = "data/modern/B1/P1/H1/living/L";
};

TEST_F(RoomDesignTest, TheContinueCopyHidesTheSavedDesignAndThatTheDefault) {
    const std::pair<std::string, const char*> levels[] = {
        {"Production/default/house_sku/H1/modern/living/L/data", "default"},
        {"Production/user/7/" + side + "/data", "saved"},
        {"Production/user/7/" + side + "/recontinue", "continued"},
    };
    EXPECT_EQ(Opens(), "");
    for (const auto& [path, name] : levels) {
        services.Write(path, Write(Design(name)));
        SignIn(7);
        EXPECT_EQ(Opens(), name);
    }
    EXPECT_EQ(Finish(rooms->GetFirebaseRoomJsonValueDefault(Room("7")))->updated_date, "default");

    services.Write("Production/default/house_sku/H1/living/L/data", Write(Design("plain")));
    EXPECT_EQ(Opens(Room("7", "DeFault")), "plain");
    services.isDown = true;  // what was looked up once needs no database, misses included
    EXPECT_TRUE(rooms->GetFirebaseRoomJsonValue(Room("7", "DeFault")).IsDone());
}

TEST_F(RoomDesignTest, ARoomOpensWithItsLatestContinueCopyAlsoTheVeryFirstOne) {
    Store(side + "/data", Design("saved"));
    EXPECT_EQ(Opens(), "saved");
    Start(engine::DatabaseRoot().Child("Production/user/7/" + side + "/recontinue").SetRecord(Design("here")));
    Step(2);
    EXPECT_EQ(Opens(), "here");
    Store(side + "/recontinue", Design("elsewhere"));
    EXPECT_EQ(Opens(), "elsewhere");
    Erase(side + "/recontinue");
    EXPECT_EQ(Opens(), "saved");
}

TEST_F(RoomDesignTest, AFailedReadIsNotTakenForAnEmptyRoom) {
    Store(side + "/recontinue", Design("continued"));
    Refuse("GET", "living");
    EXPECT_THROW(Opens(), engine::DatabaseError);
    TakeErrors();
    services.intercept = {};
    EXPECT_EQ(Opens(), "continued");
}

TEST_F(RoomDesignTest, ALookUpEndsWithItsSignIn) {
    Store(side + "/data", Design("of user 7"));
    auto look = rooms->GetFirebaseRoomJsonValue(Room("7"));
    SignIn(8);
    EXPECT_THROW(Finish(std::move(look)), std::runtime_error);
    Store(side + "/data", Design("changed meanwhile"));
    EXPECT_EQ(Opens(), "changed meanwhile") << "nothing was kept of it";
}

TEST_F(RoomDesignTest, ADesignThatIsRefusedForNowIsWhatTheRoomOpensWith) {
    Store(side + "/recontinue", Design("before"));
    EXPECT_EQ(Opens(), "before");
    Refuse("PUT", "recontinue");
    rooms->Keep("Production/user/7/" + side + "/recontinue", MakeShared<JsonDefaultValue>(Design("mine")),
                {Z::Origin::anything, true});
    Settle();
    EXPECT_EQ(Opens(), "mine");
    EXPECT_TRUE(rooms->IsBehind());
    services.intercept = {};
    EXPECT_EQ(Finish(rooms->AllKept()), ::Stored::Yes);
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(RoomDesignTest, ADesignThatWillNeverBeTakenIsGivenUpAndTheUserIsTold) {
    Refuse("PUT", "default");
    rooms->Keep("Production/default/house_sku/H1/living/L/data", MakeShared<JsonDefaultValue>(Design("mine")),
                {Z::Origin::anything, true});
    EXPECT_EQ(Finish(rooms->AllKept()), ::Stored::No);
    EXPECT_FALSE(rooms->IsBehind());
    EXPECT_EQ(Opens(Room("7", "default")), "");
    TakeErrors();
}

// ---- Render orders ----

class OrderTest : public UserSyncTest {
protected:
    static JsonRender Order(std::string status, const List<std::string>& files = {}) {
        JsonRender order;
        order.status = std::move(status);
        for (const std::string_view kind : JsonRenderAsset::groups) order.dicRenderAsset.Add(std::string(kind));
        for (const std::string& key : files) {
            JsonAssetManifest& entry = order.dicRenderAsset["LQ"].dicAssetManifest.Add(key);
            entry.assetByteLength = 4;
            entry.s3Bucket_name = Z::AwsManagement::MainBucket();
        }
        return order;
    }
    std::string StatusOf(const std::string& key) const { return orders->dicJsonTaskRender[key]->jsonRender.status; }
};

TEST_F(OrderTest, FollowsAnOrderToItsEndAndListsTheFilesThatTheDeviceLacks) {
    std::vector<std::string> heard;
    orders->taskCreated.Add([&](auto order) { heard.push_back("created " + order->jsonRender.status); });
    orders->taskUpdated.Add([&](auto order) { heard.push_back("updated " + order->jsonRender.status); });
    orders->taskRemoved.Add([&](auto order) { heard.push_back("removed " + order->keyTask); });
    engine::files::Write(info->saveUrl + "/Task/whole", "1234");
    engine::files::Write(info->saveUrl + "/Task/cut", "12");

    Store("task/T1", Order("new"));
    Store("task/T1", Order("Error Send Email"));
    EXPECT_EQ(StatusOf("T1"), "new");
    Store("task/T1", Order("Done", {"whole", "cut", "missing", "../Asset/patch", "/etc/passwd", "a//b"}));
    EXPECT_THAT(KeysOf(orders->dicFirebaseDownload), ElementsAre("cut", "missing"));

    const Shared<JsonTaskRender> order = orders->dicJsonTaskRender["T1"];
    orders->ReadTask(order);
    Settle();
    Erase("task/T1");
    orders->ReadTask(order);
    Settle();
    EXPECT_EQ(services.Read("Production/user/7/task"), "null");
    EXPECT_THAT(heard, ElementsAre("created new", "updated Done", "updated Read", "removed T1"));
    EXPECT_THAT(TakeErrors(), Each(testing::AnyOf(HasSubstr("is no key"), HasSubstr("cut = 4 : 2"))));
}

TEST_F(OrderTest, AtTheLimitNothingIsSentAndAFailureLeadsBack) {
    int refusals = 0;
    orders->limitReached.Add([&] { ++refusals; });
    Z::UserManagement::instance->render_limit = 2;
    Store("task/T1", Order("Read"));
    Store("task/T2", Order("new"));
    Finish(orders->SendTask());
    EXPECT_EQ(refusals, 1);
    EXPECT_THAT(events, IsEmpty());

    Finish(orders->DeleteTask(orders->dicJsonTaskRender["T1"]));
    Finish(orders->SendTask());  // no room is open, so there is nothing to make an order of
    EXPECT_THAT(events, IsEmpty());
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Your render order was not sent")));
    EXPECT_EQ(services.Read("Production/task"), "null");
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(OrderTest, AnOrderIsSentAgainBesideTheOldOneAndWithinTheLimit) {
    services.PutObject("Upload/Production/user/7/task/T1/a.jpg", "1234");
    Store("task/T1", Order("Read", {"user/7/task/T1/a.jpg"}));
    const Shared<JsonTaskRender> old = orders->dicJsonTaskRender["T1"];
    old->jsonRender.status = "new";

    Refuse("PATCH", "Production");
    EXPECT_FALSE(Finish(orders->ResendTask(old)));
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_TRUE(services.Object("Upload/Production/user/7/task/T1/a.jpg"));
    EXPECT_EQ(TakeErrors().size(), 1);

    services.intercept = {};
    EXPECT_TRUE(Finish(orders->ResendTask(old)));
    Settle();
    ASSERT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1", Not("T1")));
    EXPECT_EQ(StatusOf(KeysOf(orders->dicJsonTaskRender)[1]), "new");
    EXPECT_THAT(services.Read("Production/task"), AllOf(HasSubstr("new"), Not(HasSubstr("a.jpg"))));
    EXPECT_THAT(services.Read("Production/user/7/task/T1"), HasSubstr("a.jpg"));
    EXPECT_TRUE(services.Object("Upload/Production/user/7/task/T1/a.jpg"));

    Z::UserManagement::instance->render_limit = 2;
    int refusals = 0;
    orders->limitReached.Add([&] { ++refusals; });
    EXPECT_FALSE(Finish(orders->ResendTask(old)));
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 2);
    EXPECT_TRUE(Finish(orders->SendPastLimit())) << "the order that was held back, not the room";
    Settle();
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 3);
}

TEST_F(OrderTest, AnOrderThatIsDeletedElsewhereDoesNotComeBackByBeingRead) {
    Store("task/T1", Order("Done"));
    services.isDown = true;
    orders->ReadTask(orders->dicJsonTaskRender["T1"]);
    Settle();
    services.Write("Production/user/7/task/T1", "null");
    std::vector<std::string> writes;  // also one that would be taken back soon: other devices would see it
    services.intercept = [&](const engine::HttpRequest& request) {
        if (request.method != "GET") writes.push_back(request.url);
        return std::optional<engine::TransferEnd>();
    };
    services.isDown = false;
    Pass(30);
    EXPECT_THAT(writes, testing::IsEmpty());
    EXPECT_EQ(services.Read("Production/user/7/task"), "null");
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 0);
}

TEST_F(OrderTest, WhatIsLeftOfAnOrderThatWasDeletedWhileItWasMarkedIsRemoved) {
    Store("task/T1", Order("Done"));
    services.Write("Production/user/7/task/T2", R"({"status":"Read"})");
    Settle();
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_EQ(services.Read("Production/user/7/task/T2"), "null");
}

TEST_F(OrderTest, AnOrderThatCannotBeReadIsListedAndCanBeDeleted) {
    Store("task/T1", Order("Done"));
    services.Write("Production/user/7/task/T2", R"({"status":"Done","products":"none"})");
    Settle();
    EXPECT_EQ(StatusOf("T2"), "Done");
    EXPECT_EQ(Finish(orders->DeleteTask(orders->dicJsonTaskRender["T2"])), ::Stored::Yes);
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("T2 cannot be read")));
}

TEST_F(OrderTest, AnOrderThatIsNotTakenLeavesNoCopyAndTheUserIsTold) {
    Store("task/T1", Order("Read"));
    const std::string before = services.Read("Production/user/7/task");
    const auto isOrder = [](const engine::HttpRequest& request) { return engine::Contains(request.body, "status"); };
    const std::pair<const char*, std::function<void()>> troubles[] = {
        {"no connection", [&] { services.isDown = true; }},
        {"stalled: it arrives when it has been given up", [&] { services.hold = isOrder; }},
        {"refused", [&] { Refuse("PATCH", "Production"); }}};
    int told = 0;
    for (const auto& [name, cause] : troubles) {
        SCOPED_TRACE(name);
        cause();
        EXPECT_FALSE(Finish(orders->ResendTask(orders->dicJsonTaskRender["T1"]), 11));
        EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Your render order was not sent")).Times(++told));
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
        Pass(10);
        EXPECT_EQ(services.Read("Production/task"), "null");
        EXPECT_EQ(services.Read("Production/user/7/task"), before);
        EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("not placed")));
    }
}

TEST_F(OrderTest, ARemovalThatIsRefusedBringsTheOrderBack) {
    Store("task/T1", Order("Done"));
    services.intercept = [](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "GET") return {};
        return MemoryServices::Reply(403);
    };
    EXPECT_EQ(Finish(orders->DeleteTask(orders->dicJsonTaskRender["T1"])), ::Stored::No);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("refused")));
    Settle();
    EXPECT_EQ(StatusOf("T1"), "Done");
}

// ---- Cards and saved designs ----

class CardTest : public UserSyncTest {
protected:
    static JsonCardInfo CardWithDesign(const std::string& setting, std::string date, bool isUpdated) {
        JsonCardInfo card{.data_key = Room("7", setting), .jsonDicTaskSaveAs = {}, .updated_date = std::move(date)};
        JsonAssetManifest& picture =
            card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("S1").jsonSaveAs.dicAssetManifest.Add(PictureKey(setting));
        picture.assetByteLength = 4;
        picture.isUpdated = isUpdated;
        return card;
    }
    static std::string PictureKey(const std::string& setting) {
        return HelpTool::GetSaveRefKey(Room("7", setting)) + "/S1/saveImage.jpg";
    }
    Cards& Visited() const { return data->jsonUserValue.dicJsonCard_lastvisited; }
};

TEST_F(CardTest, TheListsFollowAnotherDeviceAndTheFeedHearsOfEachChange) {
    Store("user_log/dicJsonCard_lastvisited", ListOf({{"a", "1"}}));
    int rebuilds = 0;
    cards->cardsChanged.Add([&] { ++rebuilds; });
    SignIn(7);
    Settle();
    EXPECT_THAT(RoomsOf(Visited()), ElementsAre("a"));
    EXPECT_EQ(rebuilds, 0);

    Visited()["B1-P1-H1-modern-L-a"].updated_date = "2";
    Finish(engine::DatabaseRoot().Child("Production/user/7/user_log/dicJsonCard_lastvisited").SetRecord(Visited()));
    Settle();
    EXPECT_EQ(rebuilds, 0);  // the echo of its own write

    Store("user_log/dicJsonCard_lastvisited", ListOf({{"a", "2"}, {"b", "3"}}));
    EXPECT_THAT(RoomsOf(Visited()), ElementsAre("a", "b"));
    Store("user_log/dicJsonCard_lastvisited", ListOf({{"a", "4"}, {"b", "3"}}));
    EXPECT_EQ(Visited()["B1-P1-H1-modern-L-a"].updated_date, "4");
    Erase("user_log/dicJsonCard_lastvisited");
    EXPECT_EQ(Visited().Count(), 0);
    EXPECT_EQ(rebuilds, 3);
}

TEST_F(CardTest, AReadThatFailsIsMadeAgainAndABrokenListSparesTheOthers) {
    Store("user_log/dicJsonCard_lastvisited", ListOf({{"a", "1"}}), 8);
    services.Write("Production/user/8/user_log/dicJsonCard_save", R"({"keys":["x","x"],"values":[1,2,3]})");
    int setUps = 0;
    cards->cardsReady.Add([&] { ++setUps; });
    Refuse("GET", "user_log");
    SignIn(8);
    Pass(2);
    EXPECT_FALSE(cards->isGetUserLog);

    services.intercept = {};
    ASSERT_TRUE(StepUntil([&] { return cards->isGetUserLog; }));
    Settle();
    EXPECT_THAT(RoomsOf(Visited()), ElementsAre("a"));
    EXPECT_EQ(setUps, 1);
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("dicJsonCard_save cannot be read")));
}

TEST_F(CardTest, AWriteKeepsTheEarlierScreensCardsAndSparesAListThatCannotBeRead) {
    const std::string node = "Production/user/7/user_log/dicJsonCard_lastvisited";
    const auto designs = Spawn<Z::ProductController>();
    designs->Setup();
    Z::UserManagement::instance->lastvisited_limit = 1;
    Cards list = ListOf({{"a", "2024-01-02 10:00:00"}});
    list.Add("B1-P1-H1-L-foyer", ListOf({{"foyer", "2020-01-01 10:00:00"}})["B1-P1-H1-modern-L-foyer"]);
    Store("user_log/dicJsonCard_lastvisited", list);
    EXPECT_THAT(RoomsOf(Visited()), ElementsAre("a"));
    data->appDataKey = Room("7");
    designs->LastVisitedValue();
    Settle();
    EXPECT_THAT(KeysOf(services.ReadAs<Cards>(node)), ElementsAre("B1-P1-H1-L-foyer", "B1-P1-H1-modern-L-living"));

    services.Write(node + "/values/0/data_key/houseSetting_index", R"("first")");
    const std::string unreadable = services.Read(node);
    for (const bool isAtSignIn : {false, true}) {
        if (isAtSignIn) SignIn(7);
        Settle();
        data->appDataKey = Room("7", "Other");
        designs->LastVisitedValue();
        Settle();
        EXPECT_EQ(services.Read(node), unreadable);
        EXPECT_THAT(TakeErrors(), Contains(HasSubstr("cannot be read")));
    }
}

TEST_F(CardTest, APictureThatWasUploadedAnewIsFetchedOnce) {
    const std::string setting = "Model Home", key = PictureKey(setting), path = info->saveUrl + "/Save/" + key;
    Cards list;
    list.Add(HelpTool::GetCardKey(Room("7", setting)), CardWithDesign(setting, "1", false));
    engine::files::Write(path, "old!");
    data->AddSaveSpriteToDictionary(key, data->default_image);
    Store("user_log/dicJsonCard_saveas", list);
    EXPECT_EQ(savedDesigns->dicFirebaseDownload.Count(), 0);
    EXPECT_EQ(data->appDataSprite.dicSaveSprite.Count(), 1);

    services.PutObject("Upload/Production/" + key, "new!");
    list.Set(KeysOf(list)[0], CardWithDesign(setting, "2", true));
    Store("user_log/dicJsonCard_saveas", list);
    EXPECT_EQ(data->appDataSprite.dicSaveSprite.Count(), 0);
    EXPECT_EQ(Finish(store->GetTextureSaveLocal(path)), engine::ToBytes("new!"));

    savedDesigns->UpdateFirebaseManifest(data->jsonUserValue.dicJsonCard_saveas);
    EXPECT_EQ(savedDesigns->dicFirebaseDownload.Count(), 0);
}

TEST_F(CardTest, ARoomsSavedDesignsAreFollowedFromTheirFirstToTheirLast) {
    const auto date = [&] { return Finish(savedDesigns->GetFirebaseSaveAsJsonValue(Room("7"))).updated_date; };
    const std::string node = "save/saveas/B1-P1-H1-modern-L-living";
    EXPECT_EQ(date(), "");
    for (const char* written : {"1", "2"}) {
        Store(node, CardWithDesign("Modern", written, false));
        EXPECT_EQ(date(), written);
    }
    Erase(node);
    EXPECT_EQ(date(), "");
}

// ---- Collections ----

class CollectionTest : public UserSyncTest {
protected:
    static JsonCollection Collection(std::string name, std::string created,
                                     const List<JsonCollectionData>& entries = {}) {
        JsonCollection collection;
        collection.collection_type = name == "Bookmark" ? "bookmark" : "collection";
        collection.collection_name = std::move(name);
        collection.created_at = std::move(created);
        for (const JsonCollectionData& entry : entries) collection.dicJsonCollectionData.Add(entry.data_key, entry);
        return collection;
    }
    std::vector<std::string> StoredBookmarks() const {
        const std::string node = "Production/user/7/collection/" + collections->jsonCollection_bookmark->keyTask;
        return KeysOf(services.ReadAs<JsonCollection>(node).dicJsonCollectionData);
    }
};

TEST_F(CollectionTest, QuickTogglesMakeOneCollectionOfBookmarksAndLoseNone) {
    for (int frames = 0; frames < 8; ++frames) {
        SCOPED_TRACE(frames);
        Erase("collection");
        collections->ToggleBookMark(Product("SF001"));
        Step(frames);
        collections->ToggleBookMark(Product("SF002"));
        Step(frames);
        collections->ToggleBookMark(Product("SF001"));
        Settle();
        EXPECT_EQ(collections->dicJsonTaskCollection.Count(), 1);
        EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf002"));
        EXPECT_THAT(KeysOf(collections->bookMark_collection->dicJsonCollectionData), ElementsAre("product-sf002"));
    }
}

TEST_F(CollectionTest, FirstBookmarksThatAreRefusedGoAgainAndCanBeSetAnew) {
    // Just after a sign-in the user's node may not be followed yet, and then nothing reports the refusal.
    SignIn(8);
    Settle();
    services.hold = [](const engine::HttpRequest& request) {
        const bool isFollowing = std::ranges::any_of(
            request.headers, [](const auto& header) { return header.value == "text/event-stream"; });
        return isFollowing && engine::Contains(request.url, "collection");
    };
    SignIn(7);
    Refuse("PATCH", "Production");
    collections->ToggleBookMark(Product("SF001"));
    Settle();
    EXPECT_FALSE(collections->jsonCollection_bookmark);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Not saved ->")));
    EXPECT_EQ(TakeErrors().size(), 1);

    services.hold = {};
    services.intercept = {};
    collections->ToggleBookMark(Product("SF001"));
    Settle();
    EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf001"));
}

TEST_F(CollectionTest, AToggleRightAfterTheSignInJoinsTheStoredBookmarks) {
    Store("collection/B", Collection("Bookmark", "04:09:1994 15:00:00 PM", {Product("SF001")}));
    SignIn(7);
    collections->ToggleBookMark(Product("SF002"));
    Settle();
    EXPECT_THAT(KeysOf(collections->dicJsonTaskCollection), ElementsAre("B"));
    EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf001", "product-sf002"));
}

TEST_F(CollectionTest, WhatOnlyAnotherDevicesCatalogueHasStaysStored) {
    Store("collection/B", Collection("Bookmark", "04:09:1994 15:00:00 PM", {Product("SF001"), Product("NEW")}));
    EXPECT_THAT(KeysOf(collections->bookMark_collection->dicJsonCollectionData), ElementsAre("product-sf001"));
    collections->ToggleBookMark(Product("SF001"));
    collections->ToggleBookMark(Product("SF002"));
    Settle();
    EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf002", "product-new"));
}

TEST_F(CollectionTest, BookmarksThatTwoDevicesBeganAtOnceEndInTheLaterOnes) {
    for (const char* key : {"b", "c", "a"}) Store("collection/" + std::string(key), Collection("Bookmark", ""));
    EXPECT_EQ(collections->jsonCollection_bookmark->keyTask, "c");
}

TEST_F(CollectionTest, TheyAreShownBookmarksFirstThenNewestFirstAndReducedToAView) {
    Store("collection/a", Collection("January", "2024-01-02 10:00:00",
                                     {Product("SF001"), Product("SF002", "wall"), Product("LEFT-THE-CATALOGUE")}));
    Store("collection/b", Collection("Bookmark", "04:09:1994 15:00:00 PM"));
    Store("collection/c", Collection("Undated", "some day"));
    Store("collection/d", Collection("March", "2024-03-05 10:00:00"));
    const auto shown = collections->GetCollectionByViewKey("floor");
    EXPECT_THAT(KeysOf(shown), ElementsAre("b", "d", "a", "c"));
    EXPECT_THAT(KeysOf(shown["a"]->jsonCollection.dicJsonCollectionData), ElementsAre("product-sf001"));
    EXPECT_EQ(collections->dicJsonTaskCollection["a"]->jsonCollection.dicJsonCollectionData.Count(), 2);

    Store("collection/e", Collection("Ancient", "1990-01-01 10:00:00"));
    EXPECT_THAT(KeysOf(collections->GetCollectionByViewKey("floor")), ElementsAre("d", "a", "c", "b", "e"));
    EXPECT_THAT(TakeErrors(), Each(HasSubstr("some day")));
}

TEST_F(CollectionTest, AChangeElsewhereReachesTheRecordThatAScreenHolds) {
    Finish(collections->SendCollection(Collection("Living", "2024-01-02 10:00:00")));
    Settle();
    EXPECT_EQ(services.Read("Production/collection"), services.Read("Production/user/7/collection"));
    const Shared<JsonTaskCollection> held =
        collections->dicJsonTaskCollection[KeysOf(collections->dicJsonTaskCollection).at(0)];
    int rebuilds = 0;
    collections->collectionsChanged.Add([&] { ++rebuilds; });

    Store("collection/" + held->keyTask, Collection("Lounge", "2024-01-02 10:00:00", {Product("SF001")}));
    EXPECT_EQ(held->jsonCollection.collection_name, "Lounge");
    Erase("collection/" + held->keyTask);
    EXPECT_EQ(collections->dicJsonTaskCollection.Count(), 0);
    EXPECT_EQ(rebuilds, 2);
    EXPECT_EQ(Finish(collections->UpdateCollection(held->keyTask, held->jsonCollection)), ::Stored::No);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("has no collection")));
}

TEST_F(CollectionTest, WithoutAConnectionItShowsAtOnceAndArrivesLaterButARefusedOneGoesAgain) {
    services.isDown = true;
    Task<::Stored> sending = collections->SendCollection(Collection("Living", "2024-01-02 10:00:00"));
    Step(2);
    EXPECT_EQ(collections->dicJsonTaskCollection.Count(), 1);
    EXPECT_EQ(Finish(std::move(sending)), ::Stored::NotYet);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Not saved yet")));
    EXPECT_TRUE(AreWritesLate());

    services.isDown = false;
    ASSERT_TRUE(StepUntil([] { return !AreWritesLate(); }));
    EXPECT_THAT(services.Read("Production/collection"), HasSubstr("Living"));
    EXPECT_EQ(services.Read("Production/collection"), services.Read("Production/user/7/collection"));

    Refuse("PATCH", "Production");
    EXPECT_EQ(Finish(collections->SendCollection(Collection("Kitchen", "2024-01-02 10:00:00"))), ::Stored::No);
    EXPECT_EQ(collections->dicJsonTaskCollection.Count(), 1);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Not saved ->")));
    EXPECT_EQ(TakeErrors().size(), 1);
}

// ---- Another user in the same run ----

TEST_F(UserSyncTest, ASecondUserSeesNothingOfTheFirstWheneverTheChangeComes) {
    const Cards visited = ListOf({{"a", "1"}});
    JsonRender order;
    order.status = "Read";
    for (int frames = 0; frames < 8; ++frames) {
        SCOPED_TRACE(frames);
        Erase("collection");
        Store("user_log/dicJsonCard_lastvisited", visited);
        Store("task/T1", order);
        SignIn(7);
        Settle();

        // All of this is still on its way when the user changes.
        Start(collections->SendCollection({.collection_name = "Mine",
                                           .collection_type = "collection",
                                           .created_at = {},
                                           .updated_at = {},
                                           .distributed_at = {},
                                           .dicJsonCollectionData = {}}));
        collections->ToggleBookMark(Product("SF001"));
        Start(orders->ResendTask(orders->dicJsonTaskRender["T1"]));
        cards->SetUser();
        Step(frames);
        SignIn(8);
        EXPECT_EQ(data->jsonUserValue.dicJsonCard_lastvisited.Count(), 0);
        Settle();
        Store("user_log/dicJsonCard_save", visited);

        EXPECT_EQ(services.Read("Production/user/8"), "null");
        EXPECT_THAT(services.Read("Production/user/7/collection"), HasSubstr("Mine"));
        EXPECT_EQ(Write(data->jsonUserValue), Write(JsonUserValue()));
        EXPECT_EQ(orders->dicJsonTaskRender.Count() + collections->dicJsonTaskCollection.Count(), 0);
        EXPECT_FALSE(collections->bookMark_collection);
    }
}

TEST_F(UserSyncTest, AfterASignOutNothingIsHeldHeardOrWritten) {
    Store("task/T1", JsonRender());
    Z::UserManagement::userChanged();
    Store("task/T2", JsonRender());
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 0);
    EXPECT_THROW(Finish(collections->SendCollection({})), std::invalid_argument);
    EXPECT_EQ(services.Read("Production/collection"), "null");
}

TEST_F(UserSyncTest, SignInsLeaveNothingBehind) {
    const auto signIn = [&](int times) {
        while (times-- > 0) {
            SignIn(7);
            Finish(rooms->GetFirebaseRoomJsonValue(Room("7")));
            Finish(savedDesigns->GetFirebaseSaveAsJsonValue(Room("7")));
            Settle();
        }
    };
    // Each listener logs each report.
    int changes = 0;
    const auto reportsOfAChange = [&] {
        const auto before = Lines().size();
        JsonDefaultValue record;
        record.updated_date = std::to_string(++changes);
        for (const char* node : {"data/modern/B1/P1/H1/living/L/recontinue", "save/saveas/k", "task/k", "collection/k"})
            Store(node, record);
        Store("user_log/other", record);
        const auto lines = Lines();
        return std::count_if(lines.begin() + long(before), lines.end(),
                             [](auto& line) { return line.starts_with("Handle"); });
    };
    signIn(1);
    EXPECT_EQ(reportsOfAChange(), 5);
    signIn(100);
    EXPECT_EQ(reportsOfAChange(), 5);
}

TEST_F(UserSyncTest, TheUsersSettingsAreAppliedAtOnceAndFollowedByTheirDate) {
    Spawn<FontManagement>();
    const Finally end{[] { engine::SetLanguage(engine::Language::English); }};
    JsonUserInformation settings;
    settings.language_key = "TH";
    settings.updated_date = "2025-01-01 10:00:00";
    Store("user_information", settings);
    Spawn<Z::FirebaseUserDataManagement>()->SetUser();
    Settle();
    EXPECT_EQ(engine::CurrentLanguage(), engine::Language::Thai);

    settings.first_pass = true;
    Store("user_information", settings);
    EXPECT_FALSE(data->jsonUserInformation.first_pass);
    settings.updated_date = "2025-01-02 10:00:00";
    Store("user_information", settings);
    EXPECT_TRUE(data->jsonUserInformation.first_pass);
}

}  // namespace
}  // namespace test
