#include "core/state/UserManagement.h"
#include "tests/delivery/UserSyncTest.h"

namespace test {
namespace {

using engine::Write;
using testing::UnorderedElementsAre;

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
    bool IsBooked(const std::string& sku) const {
        const auto& bookmarks = collections->bookMark_collection;
        return bookmarks && bookmarks->dicJsonCollectionData.ContainsKey(Product(sku).data_key);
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
    Refuse("PUT", "collection");
    collections->ToggleBookMark(Product("SF001"));
    EXPECT_TRUE(IsBooked("SF001"));
    Settle();
    EXPECT_FALSE(collections->jsonCollection_bookmark);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Not saved ->")));
    EXPECT_EQ(TakeErrors().size(), 1);

    services.intercept = {};
    collections->ToggleBookMark(Product("SF001"));
    Settle();
    EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf001"));
    EXPECT_THAT(services.Read("Production/collection"), HasSubstr("sf001"));
}

TEST_F(CollectionTest, ATapBeforeTheBookmarksHaveArrivedMeansWhatWasSeen) {
    Store("collection/B", Collection("Bookmark", "04:09:1994 15:00:00 PM", {Product("SF001")}));
    SignIn(8);
    Settle();
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "collection"); };
    SignIn(7);
    Pass(3);
    EXPECT_FALSE(collections->haveArrived);
    EXPECT_FALSE(IsBooked("SF001"));
    collections->ToggleBookMark(Product("SF001"));
    collections->ToggleBookMark(Product("SF002"));
    collections->ToggleBookMark(Product("SF002"));
    EXPECT_TRUE(IsBooked("SF001"));
    Pass(3);
    services.hold = {};
    Pass(1);
    EXPECT_TRUE(collections->haveArrived);
    EXPECT_TRUE(IsBooked("SF001"));
    EXPECT_THAT(KeysOf(collections->dicJsonTaskCollection), ElementsAre("B"));
    EXPECT_THAT(StoredBookmarks(), ElementsAre("product-sf001"));
}

TEST_F(CollectionTest, WhatAnotherDeviceHasStoredDuringAnOutageStaysAndSoDoesOurs) {
    const auto theirs = Product("THEIRS");
    Store("collection/B", Collection("Bookmark", "04:09:1994 15:00:00 PM", {Product("SF001")}));
    Store("collection/C", Collection("Living", "2024-01-02 10:00:00", {Product("SF001")}));
    services.isDown = true;
    Step(2);
    collections->ToggleBookMark(Product("SF002"));
    Start(collections->UpdateCollection("C", [](JsonCollection& living) { living.collection_name = "Lounge"; }));
    Start(collections->UpdateCollection(
        "C", [](JsonCollection& living) { living.dicJsonCollectionData.Remove("product-sf001"); }));
    Pass(100);
    for (const std::string node : {"collection/B", "collection/C"}) {
        auto stored = services.ReadAs<JsonCollection>("Production/user/7/" + node);
        stored.dicJsonCollectionData.Add(theirs.data_key, theirs);
        Store(node, stored);
    }
    services.isDown = false;
    for (int frame = 0; frame < 600; ++frame, Step()) {  // no older report takes a change back meanwhile
        ASSERT_TRUE(IsBooked("SF002")) << frame;
        ASSERT_EQ(collections->dicJsonTaskCollection["C"]->jsonCollection.collection_name, "Lounge") << frame;
    }
    EXPECT_THAT(StoredBookmarks(), UnorderedElementsAre("product-sf001", "product-theirs", "product-sf002"));
    const auto living = services.ReadAs<JsonCollection>("Production/user/7/collection/C");
    EXPECT_EQ(living.collection_name, "Lounge");
    EXPECT_THAT(KeysOf(living.dicJsonCollectionData), ElementsAre("product-theirs"));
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
    EXPECT_THAT(StoredBookmarks(), UnorderedElementsAre("product-sf002", "product-new"));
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
    const auto rename = [](JsonCollection& collection) { collection.collection_name = "Den"; };
    EXPECT_EQ(Finish(collections->UpdateCollection(held->keyTask, rename)), ::Stored::No);
    EXPECT_EQ(services.Read("Production/user/7/collection"), "null");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("has no collection")));
}

TEST_F(CollectionTest, WithoutAConnectionItShowsAtOnceAndArrivesLaterButARefusedOneGoesAgain) {
    services.isDown = true;
    Task<::Stored> sending = collections->SendCollection(Collection("Living", "2024-01-02 10:00:00"));
    Step(2);
    EXPECT_EQ(collections->dicJsonTaskCollection.Count(), 1);
    EXPECT_EQ(Finish(std::move(sending)), ::Stored::NotYet);
    EXPECT_EQ(Finish(Confirm(engine::DatabaseRoot().Child("other").SetJson("1"))), ::Stored::NotYet);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Not saved yet")).Times(1)) << "once for each outage";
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

TEST_F(CollectionTest, ALateOrRefusedChangeIsNoNewsForWhoeverSignsInNext) {
    const auto write = [](double seconds, bool isRefused) -> Task<> {
        co_await Seconds(seconds);
        if (isRefused) throw std::runtime_error("refused");
    };
    for (const double signOut : {2., 7.}) {
        SCOPED_TRACE(signOut);
        const auto begin = [&](double seconds, bool isRefused) { Start(Confirm(write(seconds, isRefused))); };
        begin(20, false), begin(9, true);
        Pass(signOut);
        EXPECT_EQ(AreWritesLate(), signOut > usualWriteTime);
        Z::UserManagement::instance->ForgetUser();
        int told = 0;
        const engine::Subscription late = setback.Subscribe([&](const std::string&) { ++told; });
        const engine::Subscription refused = failure.Subscribe([&](const std::string&, engine::Trouble) { ++told; });
        Pass(10 - signOut);
        EXPECT_EQ(told, 0);
        EXPECT_FALSE(AreWritesLate());
        begin(7, false);
        Pass(6);
        EXPECT_EQ(told, 1) << "one of her own";
        Pass(20);
        EXPECT_FALSE(AreWritesLate());
    }
    EXPECT_EQ(TakeErrors().size(), 2);
}

}  // namespace
}  // namespace test
