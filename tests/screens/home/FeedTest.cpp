#include "core/helpers/HelpTool.h"
#include "core/records/WebApi.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "designs/ProductController.h"
#include "engine/ui/Text.h"
#include "screens/account/SystemApp.h"
#include "screens/home/feed/HomeContinueAndSaveController.h"
#include "screens/home/feed/HomeFeedController.h"
#include "screens/home/feed/HomeTrendingController.h"
#include "services/Backend.h"
#include "tests/support/HomeTest.h"

namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

class Feed : public test::HomeTest {
public:
    /// Of a house's living room, visited on that day of January.
    JsonCardInfo Card(const std::string& house, int day) {
        const JsonHouse& known = Catalogue().jsonControlProject.dicJsonHouse[house];
        JsonCardInfo card;
        AppDataKey& keys = card.data_key;
        keys.user_key = std::to_string(nok.id);
        keys.brandproject_key = engine::Lower(known.masterBrandProject.brandProjectSku);
        keys.project_key = engine::Lower(known.masterProject.projectSku);
        keys.house_key = keys.houseLink_key = engine::Lower(house);
        keys.houseSetting_key = "warm earth";
        keys.house_mode_key = "R";
        keys.house_floor_key = "floor1";
        keys.room_key = "livingroom";
        card.updated_date = January(day);
        return card;
    }
    static JsonCardInfo With(JsonCardInfo card, const std::vector<std::pair<std::string, int>>& designs) {
        for (const auto& [name, day] : designs) {
            JsonTaskSaveAs& design = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add(fmt::format("k{}", day));
            design.keyTask = fmt::format("k{}", day);
            design.jsonSaveAs.saveAs_name = name;
            design.jsonSaveAs.updated_at = January(day);
        }
        return card;
    }
    static std::string January(int day) { return fmt::format("2025-01-{:02} 10:00:00", day); }

    void Store(const std::string& list, const List<JsonCardInfo>& cards, const test::MemoryServices::User& who) {
        DictionaryOfStringAndJsonCardInfo stored;
        for (const JsonCardInfo& card : cards) stored.Add(HelpTool::GetCardKey(card.data_key), card);
        services.Write(NodeOf(who, "user_log/dicJsonCard_" + list), cards.empty() ? "null" : engine::Write(stored));
    }
    void Visited(const List<JsonCardInfo>& cards) { Store("lastvisited", cards, nok); }
    void Saved(const List<JsonCardInfo>& cards) { Store("saveas", cards, nok); }
    void StoreTrend(const DictionaryOfStringAndString& houses) {
        services.Write(settings->appInfo->applicationType + "/system/trend", JsonAllTrendFirebase{houses}.ToString());
    }

    static Names Houses(const Ref<HomePromoteController>& section) {
        Names houses;
        for (const JsonCardInfo& card : section->listCardInfo) houses.push_back(card.data_key.house_key);
        return houses;
    }
    Names Trending() const { return feed->homeTrendingController->listTrending; }

    const Ref<HomeFeedController> feed = The<HomeFeedController>();
};

TEST_F(Feed, NoHeadingStandsOverNothing) {
    JsonCardInfo gone = Card("H1", 1);
    gone.data_key.house_key = "h99";
    SystemApp::instance->jsonAllRecommend = {1, {{.cardInfo = gone}}};
    JsonCardInfo roomless = Card("H2", 1);
    roomless.data_key.room_key = "attic";
    Visited({gone, roomless});
    Saved({Card("H1", 1)});  // without a design
    StoreTrend({{"h99", "5"}});
    SignIn();

    for (const char* section : {"Continue", "Saved", "ContinueAndSaved", "Recommended", "Trending"})
        EXPECT_FALSE(IsShown(std::string("FeedTab/") + section)) << section;
    EXPECT_TRUE(feed->isSetRecommend && feed->isSetContinue && feed->isSetSaveAs && feed->isSetTrend);
    EXPECT_THAT(Cells("RoomStyles"), ElementsAre("Sage and Oak", "Clay and Rattan"));
    EXPECT_EQ(data->jsonUserValue.dicJsonCard_lastvisited.Count(), 2);
}

TEST_F(Feed, TheNewestRoomsComeFirstAndTheOldestBeyondTheLimitLeaveOnlyThisDevice) {
    user->lastvisited_limit = 3;
    JsonCardInfo gone = Card("H1", 30);
    gone.data_key.house_key = "h99";
    JsonCardInfo damaged = Card("H1", 2);
    damaged.updated_date = "2025-01-";
    Visited({damaged, Card("H2", 9), gone, Card("H3", 5), Card("H4", 5), Card("H5", 5)});
    const std::string stored = services.Read(NodeOf(nok, "user_log"));
    SignIn();

    EXPECT_THAT(Houses(feed->homePromoteController_continue), ElementsAre("h2", "h3", "h4"));
    EXPECT_EQ(Cells("Continue")[0], "Sirinvale · Warm Earth") << "her other kitchen there is another design";
    const auto title = engine::hand::Find("Continue/Name")->Find<engine::Text>();
    EXPECT_EQ(title->GetPhrase().en, "<font-weight=500>Sirinvale · Warm Earth</font-weight>");
    EXPECT_EQ(Cells("Continue", "Line")[0], "Sirinvale Ratchaphruek-Tawan · R") << "it is mirrored";
    EXPECT_EQ(PictureOf("Continue/Cell"), "house/h2/roomstyle/warmearth/livingroom");
    EXPECT_EQ(data->jsonUserValue.dicJsonCard_lastvisited.Count(), 4);  // the one that is not shown does not count
    EXPECT_EQ(services.Read(NodeOf(nok, "user_log")), stored);
}

TEST_F(Feed, AFavouriteRoomHasAHeart) {
    Visited({Card("H1", 2), Card("H2", 1)});
    Store("favorite", {Card("H2", 1)}, nok);
    SignIn();
    const engine::Element* heart = engine::hand::Find("Continue/Heart");
    ASSERT_TRUE(heart);
    EXPECT_EQ(heart->FindInParents<HomeContinueInfo>()->json.data_key.house_key, "h2");
    EXPECT_FALSE(IsShown("Continue/Heart#2"));
}

TEST_F(Feed, ASavedDesignCardShowsItsNewestDesignAndSelectsItsRoom) {
    Saved({With(Card("H3", 9), {{"First", 1}, {"<b>Cosy", 8}, {"Second", 4}})});
    SignIn();
    EXPECT_THAT(Cells("Saved"), ElementsAre("<b>Cosy"));
    EXPECT_THAT(Cells("Saved", "Line"), ElementsAre("P2-H3-Living Room"));
    EXPECT_EQ(PictureOf("Saved/Cell"),
              fmt::format("user/{}/save/warmearth/b-1/p2/h3/livingroom/R/k8/saveImage.jpg", nok.id));

    Tap("Saved/Cell");
    EXPECT_EQ(data->appDataKey, Card("H3", 9).data_key);
    EXPECT_EQ(data->appDataName.house_name, "Chantra");
    TakeErrors();  // no room can be opened here
}

TEST_F(Feed, WhatWasKeptAsideComesAfterHerOwnDesigns) {
    Saved({With(Card("H3", 9), {{engine::PhraseOf("designs.replaced").en, 9}, {"Mine", 4}})});
    SignIn();
    EXPECT_THAT(Cells("Saved"), ElementsAre("Mine"));
}

TEST_F(Feed, ARoomHasTheNameThatTheBuilderGaveIt) {
    JsonRoom& room = Catalogue().jsonControlProject.dicJsonRoom["H3-livingroom"];
    Saved({With(Card("H3", 9), {{"Mine", 1}})});
    for (const auto& [name, shown] :
         {std::pair("Children's bedroom", "Children's bedroom"), {"bedroom2", "Bedroom 2"}}) {
        room.roomNameEN = name;
        SignIn();
        EXPECT_THAT(Cells("Saved", "Line"), ElementsAre(fmt::format("P2-H3-{}", shown)));
        SignOut();
    }
}

TEST_F(Feed, ARoomStaysOpenToItsCustomerWhenItsSettingIsNoLongerOffered) {
    std::erase_if(Catalogue().jsonControlProject.dicJsonHouse["H2"].houseSettings,
                  [](const JsonHouseSetting& setting) { return setting.name == "Warm Earth"; });
    Visited({Card("H2", 1)});
    InstallPack("house/h2/image/h2", {});
    SignIn();
    EXPECT_EQ(PictureOf("Continue/Cell"), "house/h2/image/h2");
    Tap("Continue/Cell");
    EXPECT_THAT(events, Contains("SelectHouseByContinue")) << "its scene has gone, too";

    hub->CallEvent("BackToHome");
    Settle();
    events.clear();
    InstallPack("house/h1/room/livingroom", {});  // where today's catalogue has it
    Tap("Continue/Cell");
    EXPECT_THAT(events, Contains("SelectHouseByContinue")) << "she has changed nothing there";

    services.Write(HelpTool::GetRecontinueKey(Card("H2", 1).data_key, "Production"),
                   engine::Write(JsonDefaultValue{.materials = {{}}}));
    hub->CallEvent("BackToHome");
    Settle();
    events.clear();
    Tap("Continue/Cell");
    EXPECT_THAT(events, testing::AllOf(Contains("LoadRoom"), testing::Not(Contains("SelectHouseByContinue"))));
    EXPECT_EQ(data->appDataKey, Card("H2", 1).data_key);
    TakeErrors();  // an empty pack is no room
}

TEST_F(Feed, BelowAsManySavedDesignsAsItShowsItSaysWhereTheOlderOnesAre) {
    user->saveas_limit = 2;
    const JsonCardInfo first = With(Card("H1", 1), {{"First", 1}}), second = With(Card("H2", 2), {{"Second", 2}});
    Saved({first});
    SignIn();
    EXPECT_FALSE(IsShown("Saved/Older"));
    Saved({first, second});
    Settle();
    EXPECT_TRUE(IsShown("Saved/Older"));
    Visited({Card("H3", 3)});
    Pass(1);
    EXPECT_FALSE(IsShown("ContinueAndSaved/Older"));
    Tap("ToSaved");
    EXPECT_TRUE(IsShown("ContinueAndSaved/Older"));
}

TEST_F(Feed, ItFollowsEveryChangeOfAnotherDevice) {
    SignIn();
    for (int day = 1; day <= 3; ++day) {
        const std::string house = fmt::format("H{}", day), name = fmt::format("Design {}", day);
        Visited({Card(house, day)});
        Saved({With(Card("H1", day), {{name, day}})});
        Settle();
        Tap("ToContinue");
        EXPECT_EQ(PictureOf("ContinueCards/Cell"),
                  fmt::format("house/{}/roomstyle/warmearth/livingroom", engine::Lower(house)));
        Tap("ToSaved");
        EXPECT_THAT(Cells("SavedCards"), ElementsAre(name));
    }
    Saved({});
    Settle();
    EXPECT_THAT(Houses(feed->homePromoteController_continue), ElementsAre("h3"));
}

TEST_F(Feed, NothingMovesWhenCardsTakeThePlaceOfTheirPlaceholders) {
    Visited({Card("H1", 1)});
    SignIn();
    const Vector3 below = engine::hand::Find("FeedTab/RoomStyles")->Position();
    Visited({Card("H2", 2)});
    Pass(0.2);
    EXPECT_TRUE(IsShown("FeedTab/Continue/Waiting"));
    Settle();
    EXPECT_FALSE(IsShown("FeedTab/Continue/Waiting"));
    EXPECT_EQ(engine::hand::Find("FeedTab/RoomStyles")->Position(), below);

    Saved({With(Card("H1", 3), {{"Mine", 1}})});
    Pass(1);
    feed->homePromoteController_consave->ForgetUser();
    feed->SetupHomeFeed();
    Pass(0.1);
    const Vector3 belowBoth = engine::hand::Find("FeedTab/RoomStyles")->Position();
    Pass(1);
    EXPECT_THAT(Cells("SavedCards"), ElementsAre("Mine"));
    EXPECT_EQ(engine::hand::Find("FeedTab/RoomStyles")->Position(), belowBoth);
}

TEST_F(Feed, AVisitAndADesignOfThisDeviceShowWhenHomeAppearsAgain) {
    SignIn();
    hub->CallEvent("SearchProject");
    Settle();
    const JsonCardInfo card = With(Card("H4", 1), {{"Mine", 1}});
    data->jsonUserValue.dicJsonCard_lastvisited.Add(HelpTool::GetCardKey(card.data_key), card);
    data->jsonUserValue.dicJsonCard_saveas.Add(HelpTool::GetCardKey(card.data_key), card);
    const auto lists = Zimbrel_Zaduv::FirebaseHomeFeedManagement::instance;
    lists->cardsChanged("dicJsonCard_lastvisited");
    lists->cardsChanged("dicJsonCard_saveas");
    hub->CallEvent("BackToHome");
    Pass(1);
    EXPECT_THAT(Cells("ContinueCards"), ElementsAre(StartsWith("Pimlada Town")));
    Tap("ToSaved");
    EXPECT_THAT(Cells("SavedCards"), ElementsAre("Mine"));
    EXPECT_FALSE(feed->isUpdateLastVisited || feed->isUpdateSaveAs);
}

TEST_F(Feed, ADesignThatIsRenamedOrDeletedInFrontOfItIsShownSo) {
    Visited({Card("H2", 1)});
    const JsonCardInfo card = With(Card("H1", 3), {{"Alpha", 1}});
    Saved({card});
    SignIn();
    Zimbrel_Zaduv::ProductController& designs = *Zimbrel_Zaduv::ProductController::instance;
    designs.Setup();
    Finish(designs.SaveAsValue(With(Card("H1", 3), {{"Beta", 1}}).jsonDicTaskSaveAs, card.data_key));
    Pass(1);
    EXPECT_THAT(Cells("SavedCards"), ElementsAre("Beta"));
    Finish(designs.SaveAsValue({}, card.data_key));
    Pass(1);
    EXPECT_FALSE(IsShown("FeedTab/ContinueAndSaved"));
    EXPECT_THAT(Houses(feed->homePromoteController_continue), ElementsAre("h2"));
}

TEST_F(Feed, RecommendationsThatComeAfterTheSignInAreStillShown) {
    SignIn();
    EXPECT_FALSE(IsShown("FeedTab/Recommended"));
    services.Write(settings->appInfo->applicationType + "/system/recommend",
                   engine::Write(JsonAllRecommend{1, {{.cardInfo = Card("H4", 1)}}}));
    Pass(1);
    EXPECT_THAT(Cells("Recommended"), ElementsAre(StartsWith("Pimlada Town")));

    SystemApp::instance->jsonAllRecommend.total = 0;  // the operators' way to hide them
    Finish(feed->GetRecommend());
    EXPECT_FALSE(IsShown("FeedTab/Recommended"));
}

TEST_F(Feed, TheNextUserSeesNothingOfTheOneBefore) {
    Visited({Card("H1", 1)});
    Saved({With(Card("H1", 1), {{"Nok's", 1}})});
    Store("saveas", {With(Card("H1", 1), {{"Dao's", 1}})}, dao);  // the same room and the same date
    SignIn();
    SignOut();
    SignIn(dao);
    EXPECT_FALSE(IsShown("FeedTab/Continue"));
    EXPECT_THAT(Cells("Saved"), ElementsAre("Dao's"));
}

TEST_F(Feed, EachKindOfHouseCardLeadsToItsHouse) {
    SystemApp::instance->jsonAllRecommend = {1, {{.cardInfo = Card("H3", 1)}}};
    Visited({Card("H2", 1)});
    StoreTrend({{"h4", "5"}});
    SignIn();
    const struct {
        std::string section, event, keys, name;
    } cases[] = {{"Recommended", "SelectHouseByRecommend", "b-1 p2 h3", "Chantra"},
                 {"Trending", "SelectHouseByTrending", "b-2 p3 h4", "Dara"},
                 {"Continue", "SelectHouseByContinue", "b-1 p1 h2", "Tawan"}};
    for (const auto& [section, event, keys, name] : cases) {
        Tap("FeedTab/" + section + "/Cell");
        const AppDataKey& chosen = data->appDataKey;
        EXPECT_THAT(events, Contains(event));
        EXPECT_EQ(chosen.brandproject_key + " " + chosen.project_key + " " + chosen.house_key, keys);
        EXPECT_EQ(data->appDataName.house_name, name);
        hub->CallEvent("BackToHome");
        Settle();
    }
    EXPECT_TRUE(user->checkPlan);
}

TEST_F(Feed, TrendingIsRecentVisitsThenAllVisitsThenTheOperatorsRecord) {
    const auto visit = [&](const std::string& house, int times, int daysAgo, const std::string& event = "SelectRoom") {
        for (int each = 0; each < times; ++each)
            services.Backend().accounts.AddEvent(dao.id, event, house, "{}", std::time(nullptr) - daysAgo * 86400);
    };
    visit("h2", 9, 20);
    visit("h5", 1, 3);
    visit("h3", 2, 13);
    visit("h99", 5, 3);
    visit("h4", 30, 3, "login");
    StoreTrend({{"H3", "400"}, {"h1", "300"}, {"h98", "200"}});
    SignIn();
    EXPECT_THAT(Trending(), ElementsAre("h3", "h5", "h2", "h1"));
    EXPECT_EQ(Cells("Trending")[0], "Chantra");
    EXPECT_THAT(engine::hand::Read("Trending"), HasSubstr("H3-Duo Home"));
}

TEST_F(Feed, TrendingAsksForFifteenDaysUpToYesterdayAndHoldsTen) {
    engine::SetClock([] { return engine::DateTime{2025, 3, 10, 0, 30}; });
    const Finally realTime{[] { engine::SetClock({}); }};
    auto& houses = Catalogue().jsonControlProject.dicJsonHouse;
    JsonAllTrendEvent answer;
    for (int number = 10; number < 22; ++number) {
        houses.Add(fmt::format("H{}", number), JsonHouse(houses["H1"]));
        answer.events.push_back({fmt::format("h{}", number), number / 2});
    }
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!engine::Contains(request.url, "SelectRoom")) return {};
        return test::MemoryServices::Reply(200, engine::Write(answer));
    };
    SignIn();
    EXPECT_THAT(Trending(), ElementsAre("h20", "h21", "h18", "h19", "h16", "h17", "h14", "h15", "h12", "h13"));
    EXPECT_THAT(services.requests,
                Contains(testing::Field(&engine::HttpRequest::url, HasSubstr("2025-02-23&&enddate=2025-03-09"))));
}

TEST_F(Feed, ASectionThatFailedLeavesTheOthersAloneAndIsTriedAgain) {
    StoreTrend({{"h1", "3"}});
    bool isAway = true;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!isAway || !engine::Contains(request.url, "system/trend")) return {};
        return test::MemoryServices::Reply(403);
    };
    SignIn();
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("trending")));
    EXPECT_FALSE(IsShown("FeedTab/Trending"));
    EXPECT_THAT(Cells("RoomStyles"), testing::Not(IsEmpty()));

    isAway = false;
    feed->UpdateLastVisited();
    Settle();
    EXPECT_THAT(Cells("Trending"), ElementsAre("Napha"));
}

TEST_F(Feed, RoomsAndSavedDesignsShareOneSectionThatOpensOnTheNewer) {
    SignIn();
    const Ref<HomeContinueAndSaveController> both = feed->homePromoteController_consave;
    const struct {
        int visited, saved;  // days; 0 for no card
        Names shown;
    } cases[] = {{5, 0, {"Continue"}}, {5, 5, {"ContinueAndSaved", "ContinueCards"}},
                 {0, 5, {"Saved"}},    {4, 5, {"ContinueAndSaved", "SavedCards"}},
                 {6, 0, {"Continue"}}, {0, 0, {}}};
    for (const auto& [visited, saved, shown] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", visited, saved));
        Visited(visited ? List<JsonCardInfo>{Card("H1", visited)} : List<JsonCardInfo>{});
        Saved(saved ? List<JsonCardInfo>{With(Card("H2", saved), {{"Mine", 1}})} : List<JsonCardInfo>{});
        Pass(1);

        Names lists{"Continue", "Saved", "ContinueAndSaved", "ContinueCards", "SavedCards"};
        std::erase_if(lists, [](const std::string& list) { return !IsShown("FeedTab/" + list); });
        EXPECT_EQ(lists, shown);
        if (!shown.empty())
            EXPECT_THAT(Cells(shown.back()), ElementsAre(StartsWith(saved > visited ? "Mine" : "Sirinvale")));
        if (shown.size() < 2) continue;
        const auto colorOf = [](const char* title) {
            return engine::hand::Find(title)->Find<engine::Text>()->GetColor();
        };
        EXPECT_EQ(colorOf("ToContinue/Label") == both->color_active, saved <= visited);
        EXPECT_EQ(colorOf("ToSaved/Label") == both->color_active, saved > visited);

        Tap(saved > visited ? "ToContinue" : "ToSaved");
        EXPECT_THAT(Cells("ContinueAndSaved"), ElementsAre(StartsWith(saved > visited ? "Sirinvale" : "Mine")));
    }
}

}  // namespace
