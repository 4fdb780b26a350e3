#include "core/records/Collections.h"
#include "engine/input/Screen.h"
#include "engine/ui/PointerRouter.h"
#include "products/CollectibleCard.h"
#include "tests/support/HomeTest.h"

namespace {

using testing::ElementsAre, testing::IsEmpty;

class Collections : public test::HomeTest {
public:
    Collections() {
        for (int number = 1; number <= 7; ++number)
            Offer(fmt::format("S{}", number), "Furniture-Floor", "Sofa", "Baan", "Corner");
        Inspire("I1", 1, "H1", "RS-1");
        SignIn();
    }

    /// As another device would: the first `count` sofas, under the collection's name.
    void Store(const std::string& name, int count, const std::string& created_at = "2024-05-01 10:00:00") {
        JsonCollection collection{name, name == "Bookmark" ? "bookmark" : "collection", created_at, created_at};
        for (int number = 1; number <= count; ++number) {
            const auto entry =
                JsonCollectionData::Of(Catalogue().jsonControlProduct.dicProduct[fmt::format("S{}", number)]);
            collection.dicJsonCollectionData.Add(entry.data_key, entry);
        }
        services.Write(NodeOf(nok, "collection/" + name), engine::Write(collection));
        Step(3);
    }
    void StoreBookmarks(int count) { Store("Bookmark", count, "04:09:1994 15:00:00 PM"); }
    void Drop(const std::string& name) {
        services.Write(NodeOf(nok, "collection/" + name), "null");
        Settle();
    }
    /// What the server has: "name: entry entry" for each collection.
    Names OnServer(const test::MemoryServices::User& who) {
        Names all;
        const engine::Snapshot stored("", engine::Node::Parse(services.Read(NodeOf(who, "collection"))));
        for (const engine::Snapshot& child : stored.Children()) {
            const auto collection = child.As<JsonCollection>();
            all.push_back(collection.collection_name + ": " +
                          engine::Join(collection.dicJsonCollectionData.Keys(), " "));
        }
        return all;
    }
    Names OnServer() { return OnServer(nok); }

    void BeginToAdd(const std::string& card) {
        Tap(card + "/Dots");
        EXPECT_FALSE(IsShown("DotMenu/Remove"));
        Tap("DotMenu/Add");
    }
    void OpenMyCollections() {
        OpenTab("Account");
        Tap("ToCollections");
    }
    void Open(const std::string& name) { Tap("MyCollections/Collections/\"" + name + "\""); }
    static bool IsBooked(const std::string& card) {
        return engine::hand::Find(card)->Find<CollectibleCard>()->IsBooked();
    }
};

TEST_F(Collections, AnItemGoesIntoANewCollectionAndTheNextIntoThatOne) {
    StoreBookmarks(1);
    OpenTab("Catalogue");
    BeginToAdd("Products/Cell#2");
    Tap("AddToCollection/Create");  // it has no name yet
    engine::hand::Type("AddToCollection/Form/Name", "For <mum>");
    Tap("AddToCollection/Create");
    Pass(5);

    OpenTab("Inspiration");
    BeginToAdd("Gallery/Cell");
    EXPECT_THAT(Cells("AddToCollection/Collections"), ElementsAre("For <mum>"));
    Tap("AddToCollection/Done");  // none is ticked
    Tap("AddToCollection/Cell");
    Tap("AddToCollection/Done");
    EXPECT_THAT(OnServer(),
                testing::UnorderedElementsAre("Bookmark: product-s1", "For <mum>: product-s2 inspiration-i1"));
    Pass(5);

    BeginToAdd("Gallery/Cell");
    EXPECT_TRUE(IsShown("AddToCollection/Cell/Ticked"));
    EXPECT_THAT(Cells("AddToCollection/Collections", "Line"), ElementsAre("Already in this collection"));
    Tap("AddToCollection/Done");
    EXPECT_TRUE(IsShown("AddToCollection/Panel"));

    Tap("AddToCollection/New");
    Tap("AddToCollection/Cancel");
    BeginToAdd("Gallery/Cell");
    EXPECT_TRUE(IsShown("AddToCollection/Choice"));  // the form that was left does not stay in its way
}

TEST_F(Collections, AMenuClosesWhenTheDeviceIsTurned) {
    Store("Living room", 1);
    OpenTab("Catalogue");
    Tap("Products/Cell/Dots");
    EXPECT_TRUE(IsShown("DotMenu/Add"));
    engine::screen.Resize(2160, 1080);
    EXPECT_FALSE(IsShown("DotMenu/Add"));

    OpenMyCollections();
    Open("Living room");
    Tap("OneCollection/Options");
    EXPECT_TRUE(IsShown("CollectionMenu/Rename"));
    engine::screen.Resize(1080, 2160);
    EXPECT_FALSE(IsShown("CollectionMenu/Rename"));
}

TEST_F(Collections, ATickedCollectionThatWasDeletedIsNotWrittenAgain) {
    Store("Old", 1);
    Store("New", 1, "2024-06-01 09:00:00");
    OpenTab("Inspiration");
    BeginToAdd("Gallery/Cell");
    EXPECT_THAT(Cells("AddToCollection/Collections"), ElementsAre("New", "Old"));
    Tap("AddToCollection/\"Old\"");
    Drop("Old");
    EXPECT_THAT(Cells("AddToCollection/Collections"), ElementsAre("New"));
    Tap("AddToCollection/Done");
    EXPECT_THAT(OnServer(), ElementsAre("New: product-s1"));
}

TEST_F(Collections, TheNextUserFindsNothingOfTheOneBefore) {
    Store("Private", 2);
    StoreBookmarks(1);
    OpenMyCollections();
    Open("Private");
    OpenTab("Catalogue");
    EXPECT_TRUE(IsBooked("Products/Cell"));
    BeginToAdd("Products/Cell#3");
    Tap("AddToCollection/Cell");
    Tap("AddToCollection/New");
    engine::hand::Type("AddToCollection/Form/Name", "Secret");
    SignOut();
    SignIn(dao);

    OpenTab("Catalogue");
    EXPECT_FALSE(IsBooked("Products/Cell"));
    BeginToAdd("Products/Cell#3");
    Tap("AddToCollection/Create");
    Tap("AddToCollection/Cancel");
    EXPECT_THAT(OnServer(dao), IsEmpty());
    OpenMyCollections();
    EXPECT_TRUE(IsShown("AllCollections/Nothing"));
    EXPECT_THAT(Cells("MyCollections/Collections"), IsEmpty());
}

TEST_F(Collections, WhoHasSignedOutIsNotToldWhereHerItemWent) {
    OpenTab("Catalogue");
    BeginToAdd("Products/Cell");
    engine::hand::Type("AddToCollection/Form/Name", "Private");
    services.hold = [](const engine::HttpRequest& request) { return request.method == "PATCH"; };
    Tap("AddToCollection/Create");
    SignOut();
    services.hold = {};
    Pass(1);
    EXPECT_THAT(OnServer(), ElementsAre("Private: product-s1"));
    EXPECT_FALSE(IsShown("ResponsePopup"));
}

TEST_F(Collections, WhatIsOnItsWayIsLoadingAndNotMissing) {
    SignOut();
    services.hold = [](const engine::HttpRequest& request) {
        return engine::Contains(request.url, "/collection") || engine::Contains(request.url, "/task");
    };
    SignIn(dao);
    OpenMyCollections();
    Pass(1);
    EXPECT_TRUE(IsShown("MyCollections/Collections/Waiting"));
    EXPECT_FALSE(IsShown("AllCollections/Nothing"));
    Tap("AllCollections/Back");
    Tap("ToRenders");
    Pass(1);
    EXPECT_TRUE(IsShown("RenderPage/Renders/Waiting"));
    EXPECT_FALSE(IsShown("RenderPage/Nothing"));

    services.hold = {};
    Pass(1);
    EXPECT_TRUE(IsShown("RenderPage/Nothing"));
    Tap("RenderPage/Back");
    Tap("ToCollections");
    EXPECT_TRUE(IsShown("AllCollections/Nothing"));
}

TEST_F(Collections, AnItemWaitsForTheCollectionsThatAreStillToCome) {
    Store("Mine", 1);
    for (const double wait : {0.1, 1.0}) {  // the drawer is still opening, or open
        SignOut();
        services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "/collection"); };
        SignIn();
        OpenTab("Inspiration");
        Tap("Gallery/Cell/Dots");
        engine::hand::Tap("DotMenu/Add");
        Pass(wait);
        EXPECT_TRUE(IsShown("AddToCollection/Collections/Waiting"));
        services.hold = {};
        Pass(1);
        EXPECT_THAT(Cells("AddToCollection/Collections"), ElementsAre("Mine"));
    }
    Drop("Mine");
    EXPECT_TRUE(IsShown("AddToCollection/Create"));
}

TEST_F(Collections, ACardShowsUpToFourPicturesAndSaysHowManyMoreThereAre) {
    OpenMyCollections();
    const struct {
        int items, tiles;
        std::string more;
        float height;
    } cases[] = {{7, 3, "+3 More", 792}, {4, 3, "", 792}, {2, 1, "", 792}, {1, 0, "", 592}, {0, 0, "", 592}};
    for (const auto& [items, tiles, more, height] : cases) {
        SCOPED_TRACE(items);
        Store("Mine", items);
        Settle();
        const std::string card = "MyCollections/Collections/Cell";
        EXPECT_EQ(Read(card + "/Line"), fmt::format("{} Items", items));
        EXPECT_EQ(IsShown(card + "/First") + IsShown(card + "/Second") + IsShown(card + "/Third"), tiles);
        EXPECT_EQ(IsShown(card + "/More") ? Read(card + "/More") : "", more);
        EXPECT_EQ(IsShown(card + "/Empty"), items == 0);
        EXPECT_EQ(engine::hand::Find(card)->Size().y, height);
        if (tiles == 3) EXPECT_EQ(PictureOf(card + "/Third"), "product/qp/image/s4");
    }
}

TEST_F(Collections, TheBookmarksComeFirstAndLoseARowWithItsBookmark) {
    Store("May", 1);
    StoreBookmarks(2);
    Store("June", 1, "2024-06-01 09:00:00");
    OpenMyCollections();
    EXPECT_THAT(Cells("MyCollections/Collections"), ElementsAre("Bookmark", "June", "May"));

    Open("Bookmark");
    Tap("OneCollection/Options");
    EXPECT_FALSE(IsShown("CollectionMenu/Rename"));
    Tap("CollectionMenu/Delete");
    Tap("DeleteCollection/Cancel");
    Tap("Items/Cell/Bookmark");
    EXPECT_THAT(Cells("OneCollection/Items"), ElementsAre("The S2"));
    Tap("Items/Cell/Bookmark");
    EXPECT_THAT(Cells("MyCollections/Collections", "Line"), ElementsAre("0 Items", "1 Items", "1 Items"));

    Open("May");
    Tap("Items/Cell/Bookmark");
    EXPECT_TRUE(IsBooked("Items/Cell"));
    EXPECT_THAT(OnServer(), ElementsAre("Bookmark: product-s1", "June: product-s1", "May: product-s1"));
}

TEST_F(Collections, ADoubleClickOnABookmarkKeepsTheNextRow) {
    engine::pointerRouter.mindsDoubleClicks = true;
    StoreBookmarks(3);
    OpenMyCollections();
    Open("Bookmark");
    const Vector2 bookmark = engine::hand::Reach("Items/Cell/Bookmark");
    for (int clicks = 0; clicks < 2; ++clicks) engine::input.Press(bookmark), Step(2), engine::input.Release(), Step(2);
    Settle();
    EXPECT_THAT(OnServer(), ElementsAre("Bookmark: product-s2 product-s3"));
}

TEST_F(Collections, ACollectionIsRenamedPrunedAndDeleted) {
    Store("Mine", 3);
    OpenMyCollections();
    Open("Mine");
    Tap("OneCollection/Options");
    Tap("CollectionMenu/Rename");
    engine::hand::Type("RenameCollection/Name", "");
    Tap("RenameCollection/Confirm");
    engine::hand::Type("RenameCollection/Name", "Ours");
    Tap("RenameCollection/Confirm");
    EXPECT_EQ(Read("OneCollection/Head/Title"), "Ours");
    EXPECT_EQ(services.Read(NodeOf(nok, "collection/Mine/updated_at")), R"("2024-05-01 10:00:00")");

    const auto remove = [&](const std::string& name) {
        for (const auto& card : engine::hand::Find("Items")->FindAllInChildren<CollectibleCard>())
            if (card->Entry().json_key == name) card->ClickDotMenu();
        Tap("DotMenu/Remove");
    };
    remove("S1");
    remove("S2");  // which has moved up
    EXPECT_THAT(Cells("OneCollection/Items"), ElementsAre("The S3"));
    EXPECT_THAT(OnServer(), ElementsAre("Ours: product-s3"));
    remove("S3");

    Open("Ours");  // an empty one must still open, or it could never be deleted
    Tap("OneCollection/Options");
    Tap("CollectionMenu/Delete");
    Tap("DeleteCollection/Confirm");
    EXPECT_THAT(OnServer(), IsEmpty());
    EXPECT_TRUE(IsShown("AllCollections/Nothing"));
    Tap("AllCollections/Back");
    EXPECT_TRUE(IsShown("AccountPage"));
}

TEST_F(Collections, AnOpenCollectionFollowsAnotherDeviceUpToItsDeletion) {
    Store("Mine", 1);
    OpenMyCollections();
    Open("Mine");
    Store("Mine", 2);
    EXPECT_THAT(Cells("OneCollection/Items"), ElementsAre("The S1", "The S2"));
    Tap("OneCollection/Options");
    Tap("CollectionMenu/Rename");
    Drop("Mine");
    EXPECT_FALSE(IsShown("RenameCollection/Panel"));
    EXPECT_TRUE(IsShown("AllCollections/Nothing"));
}

TEST_F(Collections, ADeletionThatIsRefusedIsToldAndTheCollectionIsBack) {
    Store("Mine", 2);
    OpenMyCollections();
    Open("Mine");
    services.intercept = [](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "GET") return {};
        return test::MemoryServices::Reply(403);
    };
    Tap("OneCollection/Options");
    Tap("CollectionMenu/Delete");
    Tap("DeleteCollection/Confirm");
    TakeErrors();
    EXPECT_EQ(ResultPopups().size(), 1u);
    EXPECT_THAT(Cells("MyCollections/Collections"), ElementsAre("Mine"));
}

}  // namespace
