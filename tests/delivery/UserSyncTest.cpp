#include "tests/delivery/UserSyncTest.h"
#include "core/helpers/HelpTool.h"
#include "core/state/FontManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "designs/ProductController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Phrase.h"

namespace test {
namespace {

using engine::Write;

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
    rooms->gate->Keep("Production/user/7/" + side + "/recontinue", nullptr,
                      MakeShared<JsonDefaultValue>(Design("mine")));
    Settle();
    EXPECT_EQ(Opens(), "mine");
    EXPECT_TRUE(rooms->gate->IsBehind());
    services.intercept = {};
    EXPECT_EQ(Finish(rooms->gate->AllKept()), ::Stored::Yes);
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(RoomDesignTest, ADesignThatWillNeverBeTakenIsGivenUpAndTheUserIsTold) {
    Refuse("PUT", "default");
    rooms->gate->Keep("Production/default/house_sku/H1/living/L/data", nullptr,
                      MakeShared<JsonDefaultValue>(Design("mine")));
    std::optional<engine::Trouble> reason;
    const auto told = failure.Subscribe([&](const std::string&, engine::Trouble why) { reason = why; });
    EXPECT_EQ(Finish(rooms->gate->AllKept()), ::Stored::No);
    EXPECT_EQ(reason, engine::Trouble::Refused);
    EXPECT_FALSE(rooms->gate->IsBehind());
    EXPECT_EQ(Opens(Room("7", "default")), "");
    TakeErrors();
}

TEST_F(RoomDesignTest, ADefaultDesignIsNotGivenUpForASilentServer) {
    const std::string path = "Production/default/house_sku/H1/living/L/data";
    services.isDown = true;
    rooms->gate->Keep(path, nullptr, MakeShared<JsonDefaultValue>(Design("mine")));
    EXPECT_EQ(Finish(rooms->gate->AllKept()), ::Stored::NotYet);
    Pass(60);
    services.isDown = false;
    EXPECT_TRUE(StepUntil([&] { return services.ReadAs<JsonDefaultValue>(path).updated_date == "mine"; }));
    TakeErrors();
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
    cards->cardsChanged.Add([&](const std::string&) { ++rebuilds; });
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

TEST_F(CardTest, ACardWithOtherDesignsIsNewerThanBeforeAlsoBesideOneThatIsDatedAhead) {
    Cards list = ListOf({{"ahead", "2040-01-01 10:00:00"}});
    const auto put = [&](bool isUpdated) {
        Z::FirebaseHomeFeedManagement::PutNewest(list, "room", CardWithDesign("modern", "2024-01-01", isUpdated));
        return list["room"].updated_date;
    };
    const std::string first = put(false), second = put(true);
    EXPECT_THAT(first, testing::AllOf(testing::Gt("2040-01-01 10:00:00"), testing::Lt(second)));
    EXPECT_EQ(put(true), second) << "it was laid on top of itself";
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
    EXPECT_THAT(KeysOf(services.ReadAs<Cards>(node)),
                testing::UnorderedElementsAre("B1-P1-H1-L-foyer", "B1-P1-H1-modern-L-living"));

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

TEST_F(CardTest, APictureThatIsNewerThanItsRecordIsTakenButNothingThatIsNone) {
    const std::string key = PictureKey("modern"), path = info->saveUrl + "/Save/" + key;
    Store("user_log/dicJsonCard_saveas", Cards{{HelpTool::GetCardKey(Room("7")), CardWithDesign("modern", "1", true)}});
    services.PutObject("Upload/Production/" + key, "<html>Sign in to use this network");
    EXPECT_THROW(Finish(store->GetTextureSaveLocal(path)), std::runtime_error);

    const Bytes newer = engine::Picture(8, 8, {1, 0, 0}).ToJpeg();
    services.PutObject("Upload/Production/" + key, std::string(engine::AsText(newer)));
    EXPECT_EQ(Finish(store->GetTextureSaveLocal(path)), newer);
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
