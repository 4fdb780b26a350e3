#include "room/visit/RoomVisit.h"
#include "tests/screens/account/AccountTest.h"

using enum Zimbrel_Zaduv::TestManagement::OPTION_TEST;
using testing::Contains, testing::ElementsAre, testing::IsEmpty, testing::Not, testing::StartsWith;

namespace {

class Harness : public test::AccountTest {
protected:
    void Begin(Zimbrel_Zaduv::TestManagement::OPTION_TEST mode) {
        harness->isTest = true;
        harness->option_test = mode;
        harness->TestEvent();
    }
    /// There is no catalogue here, so the room that was asked for is given up. RoomLoadingTest has one open.
    void GiveUpRoom() {
        Zimbrel_Zaduv::RoomVisit::instance->CancelLoadRoom();
        Settle();
        TakeErrors();  // of the screens that are not here either
    }
};

TEST_F(Harness, SelectsItsRoomForTheTestUserOrAfterASignIn) {
    Begin(Room);
    EXPECT_EQ(data->appDataKey.user_key + ' ' + data->appDataKey.room_key, "Test livingroom");
    EXPECT_TRUE(harness->isTestRoom());
    GiveUpRoom();

    events.clear();
    Begin(Room_With_Login);
    EXPECT_THAT(events, ElementsAre("GoSuggest"));
    EXPECT_FALSE(harness->isTestRoom());
    data->appDataKey.house_mode_key = "R";  // the selection is the harness's own record
    AccountApi::StoreToken({nok.token, "Bearer"});
    Begin(Room_With_Login);
    ASSERT_TRUE(StepUntil([&] { return data->appDataKey.user_key == "1" && !data->appDataKey.room_key.empty(); }));
    EXPECT_EQ(data->appDataKey.house_mode_key, "R");
    GiveUpRoom();
    EXPECT_THAT(events, Not(Contains(StartsWith("Signin"))));
}

TEST_F(Harness, SignInLoadTestCountsEveryOutcomeAndEndsOnce) {
    int requests = 0;
    services.intercept = [&](const engine::HttpRequest& request) {
        const bool fails = engine::Contains(request.url, "/api/") && (++requests == 2 || requests == 7);
        return fails ? std::optional(test::MemoryServices::Reply(500)) : std::nullopt;
    };
    harness->loop_login = 5;
    harness->loadTest_email = address;
    harness->loadTest_password = secret;
    Begin(Loop_Login);
    Settle();
    EXPECT_EQ(harness->index_success_login, 3);
    EXPECT_EQ(harness->index_fail_login, 2);
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Finished : ")));
    EXPECT_FALSE(AccountApi::StoredToken());
}

TEST_F(Harness, EventLoadTestNeedsAStoredSignIn) {
    settings->appInfo->isPostEvent = true;
    harness->loop_event = 3;
    harness->isAwait_event = true;
    Finish(harness->LoopEvent());
    EXPECT_THAT(services.requests, IsEmpty());

    AccountApi::StoreToken({nok.token, "Bearer"});
    Task<> loop = harness->LoopEvent();
    EXPECT_EQ(CountRequests("/events"), 1) << "one after the other";
    Finish(std::move(loop));
    EXPECT_EQ(harness->index_success_event, 3);
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Finished : ")));
}

}  // namespace
