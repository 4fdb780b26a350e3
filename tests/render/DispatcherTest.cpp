// The dispatcher in virtual time. Its stations are real processes that only sleep; the test writes in their place.
#include "core/helpers/HelpTool.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "render/dispatcher/ApiController.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ScriptedDesktop.h"

#include <csignal>
#include <thread>

namespace test {
namespace {

using engine::Process, testing::HasSubstr;

class DispatcherTest : public LoopTest {
public:
    DispatcherTest() {
        engine::files::Write(program, "#!/bin/sh\nexec sleep 600\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        engine::scenes::Load("Dispatcher");
        dispatcher = ApiController::instance;
        dispatcher->settings.standBy_server = 0;
        dispatcher->settings.maxServer = 4;
        dispatcher->pathServerApp = program;
    }
    void TearDown() override {
        engine::world.TellOfQuitting();
        LoopTest::TearDown();
    }

    void Begin() {
        ASSERT_TRUE(StepUntil([&] { return dispatcher->isSetup; }));
    }
    void Cycle() { Pass(2.3); }
    std::string Text(const std::string& path) { return services.ReadAs<std::string>("Production/" + path); }
    bool Has(const std::string& path) { return services.Read("Production/" + path) != "null"; }
    void Write(const std::string& path, const std::string& text) {
        services.Write("Production/" + path, '"' + text + '"');
    }

    void Order(const std::string& key, const std::string& json = R"({"status":"new","user_key":"7"})") {
        services.Write("Production/task/" + key, json);
        services.Write("Production/user/7/task/" + key, json);
    }
    void Node(const std::string& key, int processId, const std::string& more = R"("status":"Ready")") {
        services.Write("Production/server/" + key,
                       fmt::format(R"({{"processId":{},"online":"{}",{}}})", processId, HelpTool::NowAsStored(), more));
    }
    void Heartbeat(const std::string& key) {
        Write("server/" + key + "/beat", std::to_string(++beats));
        Step(10);
    }
    /// Waits for the dispatcher to start a station, and checks that in. Gives its process id.
    int CheckIn(const std::string& key) {
        EXPECT_TRUE(StepUntil([&] { return !dispatcher->dicStartProcess.IsEmpty(); }, 10));
        const int id = dispatcher->dicStartProcess.Values().front().processId;
        Node(key, id);
        Step(3);
        Heartbeat(key);
        return id;
    }

    const engine::Path program = folder / "station";
    MemoryServices services;
    ScriptedDesktop desktop;
    Ref<ApiController> dispatcher;
    int beats = 0;
};

TEST(Launching, TheQueueCallsForStationsByItsLength) {
    const struct {
        int queued, running, wanted;
    } cases[] = {{1, 0, 1}, {5, 0, 3}, {1, 1, 0}, {3, 1, 2}, {5, 1, 3}, {8, 1, 4}, {3, 2, 0}, {7, 2, 4}};
    for (const auto [queued, running, wanted] : cases)
        EXPECT_EQ(ApiController::LaunchCount(queued, running), wanted) << queued << " for " << running;
}

TEST_F(DispatcherTest, NothingBeginsBeforeTheProgramIsChosenAndTheConsoleListsTheQueue) {
    dispatcher->pathServerApp = "";
    for (int number = 1; number <= 12; ++number) Order(fmt::format("order{:02}", number));
    Step();
    engine::hand::Tap("Browse");  // and cancels
    Pass(10);
    EXPECT_FALSE(Has("api"));

    desktop.picks = {program};
    engine::hand::Tap("Browse");
    Begin();
    Pass(7);
    EXPECT_EQ(dispatcher->dicStartProcess.Count(), 4) << "six are called for, and those that start count as running";
    EXPECT_THAT(engine::hand::Read("Orders"), testing::ContainsRegex("order01.*order02.*order12"));
    EXPECT_EQ(Text("api/monitor/server/status"), "Close");
}

TEST_F(DispatcherTest, TheOldestOrderGoesToAStationThatChecksInAsReady) {
    dispatcher->settings.standBy_server = 1;
    Begin();
    CheckIn("s");
    EXPECT_EQ(Text("api/monitor/server/status"), "Open");
    Cycle();
    EXPECT_EQ(engine::hand::Read("Console/State"), "A station is ready for the next order.");
    Order("a");
    Order("b");
    Pass(1);
    EXPECT_EQ(Text("task/a/status"), "new") << "an order by itself is no check-in";

    Heartbeat("s");
    Heartbeat("s");
    EXPECT_EQ(Text("server/s/task/a/user_key"), "7");
    EXPECT_EQ(Text("server/s/status"), "Working");
    EXPECT_EQ(Text("task/a/status"), "Doing");
    EXPECT_EQ(Text("task/a/server"), "s");
    EXPECT_EQ(Text("user/7/task/a/status"), "new");
    EXPECT_EQ(Text("task/b/status"), "new");
    Cycle();
    EXPECT_EQ(engine::hand::Read("Console/State"), "All stations are at work.");
}

TEST_F(DispatcherTest, AStationAtWorkOutlastsAnEmptyQueueAndAnOutageButNotItsLimit) {
    dispatcher->settings.waitTime = 100;
    Begin();
    Order("a");
    const int id = CheckIn("s");
    Pass(60);
    services.isDown = true;
    Pass(120);
    services.isDown = false;
    Pass(20);
    EXPECT_TRUE(Process::IsRunning(id));
    EXPECT_EQ(Text("task/a/status"), "Doing");

    Pass(60);
    EXPECT_FALSE(Process::IsRunning(id));
    EXPECT_EQ(Text("task/a/status"), "new");
    TakeErrors();  // of the outage
}

TEST_F(DispatcherTest, AnIdleStationThatFallsSilentIsReplaced) {
    dispatcher->settings.standBy_server = 1;
    Begin();
    const int id = CheckIn("s");
    Pass(20);
    EXPECT_FALSE(Process::IsRunning(id));
    EXPECT_FALSE(Has("server/s"));
    EXPECT_EQ(dispatcher->dicStartProcess.Count(), 1);
}

TEST_F(DispatcherTest, AnIdleStationIsEndedWhenTheQueueHasBeenEmptyForAWhile) {
    Begin();
    Order("a");
    const int id = CheckIn("s");
    Write("task/a/status", "Done");
    Node("s", id);
    for (int second = 0; second < 20 && Has("server/s"); ++second) {
        EXPECT_TRUE(Process::IsRunning(id) || second > 10);
        Heartbeat("s");
        Pass(1);
    }
    EXPECT_FALSE(Process::IsRunning(id));
    EXPECT_FALSE(Has("server"));
    EXPECT_EQ(Text("task/a/status"), "Done");
}

TEST_F(DispatcherTest, AnOrderThatKillsOrFailsItsStationsIsPutBackThreeTimesAndThenItsUserIsTold) {
    Begin();
    Order("a");
    for (int attempt = 1; attempt <= 4; ++attempt) {
        const std::string key = fmt::format("s{}", attempt);
        const int id = CheckIn(key);
        ASSERT_EQ(Text("task/a/status"), "Doing");
        EXPECT_FALSE(Has("user/7/task/a/message"));
        if (attempt % 2) {
            kill(id, SIGKILL);
            while (Process::IsRunning(id)) std::this_thread::yield();
        } else {
            Write("task/a/status", "The disk is full");
        }
        Cycle();
        EXPECT_FALSE(Process::IsRunning(id));
        EXPECT_FALSE(Has("server/" + key));
    }
    Pass(10);
    EXPECT_EQ(Text("task/a/status"), "The disk is full");
    EXPECT_EQ(Text("user/7/task/a/status"), "The disk is full");
    EXPECT_TRUE(Has("user/7/task/a/message"));
    EXPECT_TRUE(dispatcher->dicStartProcess.IsEmpty());
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("given up")));
}

TEST_F(DispatcherTest, OrdersThatNoStationCouldTakeFailAtOnceAndHoldNothingUp) {
    Begin();
    Order("a", R"({"status":"new","user_key":"7","products":"none"})");
    Order("b", R"({"status":"new","user_key":"../../8","user_data":{"userId":7}})");
    Order("c");
    CheckIn("s");
    EXPECT_EQ(Text("task/c/status"), "Doing");
    EXPECT_THAT(Text("user/7/task/a/status"), HasSubstr("cannot be read"));
    EXPECT_THAT(Text("user/7/task/b/status"), HasSubstr("no plain name"));
    EXPECT_EQ(Text("task/b/status"), Text("user/7/task/b/status"));
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(DispatcherTest, AnOrderReachesNoOtherUsersCopyWhomeverItNames) {
    Begin();
    for (const auto& [key, claim] :
         {std::pair{"a", R"("user_data":{"userId":8})"}, {"b", R"("info":{"data_key":{"user_key":"8"}})"}}) {
        services.Write(fmt::format("Production/user/8/task/{}", key), R"({"status":"Read"})");
        services.Write(fmt::format("Production/task/{}", key),
                       fmt::format(R"({{"status":"new","user_key":"7","products":"none",{}}})", claim));
        Pass(1);
        EXPECT_THAT(Text(fmt::format("task/{}/status", key)), HasSubstr("cannot be read"));
        EXPECT_EQ(services.Read(fmt::format("Production/user/8/task/{}", key)), R"({"status":"Read"})") << claim;
    }
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(DispatcherTest, AWithdrawnOrderIsNeitherHandedOutNorFinished) {
    dispatcher->settings.maxServer = 1;
    Begin();
    Order("a");
    Order("b");
    Pass(1);
    services.Write("Production/task/a", "null");
    const int id = CheckIn("s");
    EXPECT_FALSE(Has("task/a"));
    ASSERT_EQ(Text("task/b/status"), "Doing");

    services.Write("Production/task/b", R"({"status":"Doing"})");  // deleted just before the hand-over's writes
    Cycle();
    EXPECT_FALSE(Process::IsRunning(id));
    EXPECT_FALSE(Has("task"));
}

TEST_F(DispatcherTest, WhatAnEarlierRunLeftIsClearedWithoutHarmToOtherProcessesOrToFinishedOrders) {
    const Process bystander = Process::Start("/bin/sleep", {.arguments = {"600"}});
    Order("open", R"({"status":"Doing","user_key":"7"})");
    Order("hopeless", R"({"status":"The disk is full","message":"Given up","user_key":"7"})");
    Order("finished");
    services.Write("Production/task/finished",
                   R"({"status":"Done","user_key":"7","finished_at":"2024-03-05 14:05:00","products":"none"})");
    Node(
        "reused", bystander.Id(),
        R"("status":"Working","task":{"open":{"status":"new"},"hopeless":{"status":"new"},"finished":{"status":"new"}})");
    services.Write("Production/server/nameless", R"({"status":"Ready","processId":0})");
    Node("elsewhere", 2'000'000'000, R"("status":"Working","username":"another machine")");
    Begin();
    Cycle();

    EXPECT_TRUE(Has("server/elsewhere"));
    for (const char* gone : {"reused", "nameless"}) EXPECT_FALSE(Has(std::string("server/") + gone));
    EXPECT_FALSE(bystander.HasEnded());
    EXPECT_EQ(Text("task/open/status"), "new");
    EXPECT_EQ(Text("task/hopeless/status"), "The disk is full");
    EXPECT_EQ(Text("task/finished/status"), "Done");
    EXPECT_EQ(Text("user/7/task/finished/finished_at"), "2024-03-05 14:05:00");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("left alone")));
    bystander.Kill();
}

}  // namespace
}  // namespace test
