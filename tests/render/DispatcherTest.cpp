#include "tests/render/DispatcherTest.h"

#include "engine/device/MemoryWatch.h"
#include "engine/ui/Hand.h"
#include "render/OrderBook.h"

#include <sys/wait.h>
#include <csignal>
#include <fstream>
#include <thread>

namespace test {
namespace {

using engine::Process, testing::ElementsAre, testing::HasSubstr;

/// The dispatcher can still see how it has ended.
void KillLikeTheKernel(int id) {
    kill(id, SIGKILL);
    siginfo_t end;
    waitid(P_PID, id_t(id), &end, WEXITED | WNOWAIT);
}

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
        services.Write("Production/task/a/put_backs", "-1000000");  // its customer may write what they like there
        EXPECT_FALSE(Has("user/7/task/a/message"));
        if (attempt % 2) {
            KillLikeTheKernel(id);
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
    EXPECT_FALSE(Has("api/put_backs")) << "nothing stays of it";
    EXPECT_TRUE(dispatcher->dicStartProcess.IsEmpty());
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("given up")));
}

TEST_F(DispatcherTest, BesideAnApplicationAnOrderWaitsForRoomAndItsUserHearsWhy) {
    dispatcher->isOnDemand = true;
    DispatcherSettings& settings = dispatcher->settings;
    settings.leastRoom = settings.leastMemory = 0;
    Begin();
    Order("a");
    for (const auto& [least, reason] : {std::pair(&settings.leastRoom, "The disk is nearly full."),
                                        {&settings.leastMemory, "The memory is nearly full."}}) {
        *least = std::numeric_limits<int>::max();
        Pass(30);
        EXPECT_EQ(Text("task/a/status") + Text("user/7/task/a/status"), "newnew");
        EXPECT_EQ(Text("user/7/task/a/message"), reason);
        EXPECT_THAT(TakeErrors(), testing::SizeIs(1));
        *least = 0;
    }
    CheckIn("s");
    EXPECT_EQ(Text("task/a/status"), "Doing");
    EXPECT_FALSE(Has("user/7/task/a/message"));
}

TEST_F(DispatcherTest, AsManyStationsStartAsTheMemoryHasRoomForAndOneOnAMachineOf2GB) {
    Begin();
    for (int number = 0; number < 20; ++number) Order(fmt::format("order{}", number));
    for (const auto [megabytes, stations] : {std::pair(1300, 0), {1400, 1}, {2600, 1}, {2800, 2}, {24'000, 4}}) {
        SetFreeMemory(megabytes);
        Pass(10);
        EXPECT_EQ(dispatcher->dicStartProcess.Count(), stations) << megabytes;
    }
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("The memory is nearly full.")));
}

TEST_F(DispatcherTest, WhatAStationAtWorkHoldsKeepsNoSecondOneFromStarting) {
    std::ofstream(program) << "#!/usr/bin/perl\nmy $held = 'x' x 100e6; sleep 600;\n";
    dispatcher->settings.maxServer = 2;
    dispatcher->settings.leastMemory = 100;
    SetFreeMemory(150);
    Begin();
    Order("a");
    const int id = CheckIn("s");
    while (engine::device::MemoryOf(id) < 90) std::this_thread::yield();
    for (const char* key : {"b", "c", "d"}) Order(key);
    Pass(5);
    EXPECT_EQ(dispatcher->dicStartProcess.Count(), 1);
}

TEST_F(DispatcherTest, BesideAnApplicationAnOrderOutlastsEveryStationThatTheMemoryEnds) {
    dispatcher->isOnDemand = true;
    Begin();
    Order("a");
    constexpr int free = 2000, freeAndMore = 2200;  // as somebody closes a program, and opens it again
    const auto runOut = [&](int id, bool isKernelFirst) {
        if (isKernelFirst) {
            KillLikeTheKernel(id);
        } else {
            SetFreeMemory(100);
            Step();
        }
        SetFreeMemory(free);
        Pass(60);
        EXPECT_EQ(Text("task/a/status") + Text("user/7/task/a/status"), "newnew");
        EXPECT_EQ(Text("user/7/task/a/message"), "The memory is nearly full.");
        EXPECT_TRUE(dispatcher->dicStartProcess.IsEmpty()) << "what that station held looks like enough for another";
    };
    for (int time = 0; time < 5; ++time) {
        SetFreeMemory(freeAndMore);
        ASSERT_TRUE(StepUntil([&] { return !dispatcher->dicStartProcess.IsEmpty(); }, 10));
        runOut(dispatcher->dicStartProcess.Values().front().processId, time % 2);
        SetFreeMemory(freeAndMore);
        const int id = CheckIn(fmt::format("s{}", time));
        ASSERT_EQ(Text("task/a/status"), "Doing");
        EXPECT_FALSE(Has("user/7/task/a/message"));
        runOut(id, time % 2);
    }
    Pass(600);  // nobody closes one: the memory may have been another's for a moment only
    CheckIn("s");
    EXPECT_EQ(Text("task/a/status"), "Doing");
    TakeErrors();
}

TEST_F(DispatcherTest, AReasonToWaitThatAnEarlierDispatcherGaveGoesOnceItHoldsNoLonger) {
    dispatcher->isOnDemand = true;
    dispatcher->settings.leastRoom = dispatcher->settings.leastMemory = 0;
    Order("a");
    Write("user/7/task/a/message", "The disk is nearly full.");
    Begin();
    CheckIn("s");
    EXPECT_FALSE(Has("user/7/task/a/message"));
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

TEST_F(DispatcherTest, AnOrderOutlastsARefusalAndAnOlderServer) {
    Begin();
    services.intercept = [](const engine::HttpRequest& request) {
        const bool isClaim = request.method == "PUT" && engine::Contains(request.url, "/server/s.json");
        return isClaim ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    Order("a");
    CheckIn("s");
    Pass(5);
    EXPECT_EQ(TakeErrors().size(), 1u);
    services.intercept = nullptr;
    const auto isHandedOutWithin = [&](int seconds) {
        for (; seconds > 0 && !Has("server/s/task/a"); --seconds, Pass(1)) Heartbeat("s");
        return Has("server/s/task/a") && Text("task/a/status") == "Doing";
    };
    EXPECT_TRUE(isHandedOutWithin(30));

    services.isOld = true;
    Write("task/a/status", "Done");
    Write("server/s/status", "Ready");
    services.Write("Production/server/s/task", "null");
    Order("a");
    EXPECT_FALSE(isHandedOutWithin(30));
    services.isOld = false;
    EXPECT_TRUE(isHandedOutWithin(30));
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

TEST_F(DispatcherTest, TheFilesOfAnOrderLeaveTheMachineWithTheStationThatMadeThem) {
    const engine::Path files = engine::device::DataFolder() / "Task/7";
    Begin();
    Order("a");
    CheckIn("s");
    for (const char* order : {"a", "b"})
        engine::files::Write(files / order / "Zimbrel-Perspective-1-HQ.jpg", "picture");
    services.Write("Production/task/a", "null");
    Cycle();
    EXPECT_FALSE(Has("server/s"));
    EXPECT_THAT(engine::files::ListBelow(files), testing::ElementsAre("b/Zimbrel-Perspective-1-HQ.jpg"))
        << "b is with another station";
}

TEST_F(DispatcherTest, AStationThatUploadsAWithdrawnOrderLivesToRemoveWhatIsStored) {
    Begin();
    Order("a");
    const int id = CheckIn("s");
    WaitFor(order_book::BeginUpload(engine::DatabaseRoot().Child("Production"), "a", "s"));
    services.Write("Production/task/a", "null");
    Cycle();
    EXPECT_TRUE(Process::IsRunning(id));
    EXPECT_FALSE(Has("task"));
}

TEST_F(DispatcherTest, OtherMachinesStationsAreNeitherCountedNorFedAndTheirClaimsHold) {
    Begin();
    services.Write("Production/server/far", R"({"processId":2000000000,"username":"far","status":"Ready"})");
    Order("a");
    Order("b");
    Heartbeat("far");
    services.Write("Production/server/nameless", R"({"processId":2000000000,"status":"Ready"})");
    Heartbeat("nameless");
    EXPECT_EQ(Text("task/a/status"), "new");
    services.intercept = [&, isFirst = true](const engine::HttpRequest& request) mutable {
        if (request.method == "PUT" && engine::Contains(request.url, "/task/a.json") && std::exchange(isFirst, false)) {
            Write("task/a/server", "far");
            Write("task/a/status", "Doing");
        }
        return std::optional<engine::TransferEnd>();
    };
    const int id = CheckIn("s");
    Step(10);
    EXPECT_EQ(Text("task/a/server"), "far");
    EXPECT_EQ(Text("task/b/server"), "s");
    EXPECT_FALSE(Has("server/s/task/a"));

    Write("task/b/server", "far");  // this machine was taken for lost, and its orders are with others
    services.Write("Production/server/s", "null");
    Cycle();
    EXPECT_FALSE(Process::IsRunning(id));
    EXPECT_EQ(Text("task/b/status"), "Doing");
    EXPECT_TRUE(Has("server/far"));
}

TEST_F(DispatcherTest, OfTwoMachinesWithOneNameTheSecondWaitsUntilTheFirstIsGone) {
    const std::string name = engine::Replace(engine::device::Name(), ".", "-");
    Node("theirs", 2'000'000'000);
    for (int second = 0; second < 60; second += 2) {
        Write("api/machines/" + name, std::to_string(second));
        Pass(2);
    }
    EXPECT_FALSE(dispatcher->isSetup);
    EXPECT_TRUE(Has("server/theirs"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("a host name of its own")));
    Pass(2 * dispatcher->settings.waitMachineTime);
    EXPECT_TRUE(dispatcher->isSetup);
    EXPECT_FALSE(Has("server/theirs"));

    // The first was only cut off, and one of the two has to make way.
    const auto hasEndedFor = [&](const std::string& key) {
        services.Write("Production/api/machines/" + name, R"({"by":")" + key + R"("})");
        Step(3);
        return !engine::loop.RunUntil([frames = 0]() mutable { return frames++ > 0; });
    };
    EXPECT_FALSE(hasEndedFor("-0"));
    EXPECT_TRUE(hasEndedFor("-z"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("has taken over")));
}

TEST_F(DispatcherTest, OrdersWaitQuietlyWhereADispatcherOfVersion1GivesTheStationAnother) {
    Begin();
    Node("station", 0);
    Order("a");
    Order("b");
    Step(10);
    int claims = 0;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "PUT" && engine::Contains(request.url, "Production/task/")) {
            ++claims;
            Write("server/station/status", "Working");
        }
        return {};
    };
    Heartbeat("station");
    Pass(5);
    EXPECT_EQ(Text("task/a/status") + Text("task/b/status"), "newnew");
    EXPECT_EQ(claims, 2) << "they are claimed and put back again and again";

    services.intercept = {};
    Write("server/station/status", "Ready");
    Heartbeat("station");
    EXPECT_EQ(Text("server/station/status"), "Working");
}

TEST_F(DispatcherTest, AWrongProgramCanBeChosenAnewAndTheLogIsQuietWhileNothingHappens) {
    dispatcher->pathServerApp = "";
    engine::files::Write(folder / "notes.txt", "no program");
    desktop.picks = {folder / "notes.txt"};
    Step();
    engine::hand::Tap("Browse");
    Order("a");
    Pass(10);
    EXPECT_THAT(engine::hand::Read("Console/State"), HasSubstr("cannot be started"));
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("Start Process")));

    desktop.picks = {program};
    engine::hand::Tap("Console/Again");
    CheckIn("s");
    EXPECT_EQ(Text("task/a/status"), "Doing");
    Cycle();
    EXPECT_EQ(engine::hand::Read("Console/State"), "All stations are at work.");
    Pass(20);
    const std::size_t lines = Lines().size();
    Pass(60);
    EXPECT_EQ(Lines().size(), lines);
}

TEST_F(DispatcherTest, BesideAnApplicationAnOrderFailsWhereNoStationEverChecksIn) {
    engine::files::Write(program, "#!/bin/sh\nexit 1\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    for (const bool isOnDemand : {false, true}) {
        dispatcher->isOnDemand = isOnDemand;
        Order("a");
        for (int second = 0; second < 60; ++second) {
            Pass(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));  // for the real processes to end
        }
        EXPECT_EQ(Has("user/7/task/a/message"), isOnDemand) << "a render machine has an operator, who mends that";
        if (!isOnDemand) EXPECT_THAT(engine::hand::Read("Console/State"), HasSubstr("cannot be started"));
    }
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("given up")));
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
    const engine::Path files = engine::device::DataFolder() / "Task";
    for (const char* order : {"7/open", "7/anothers-by-now", "user/7"})
        engine::files::Write(files / order / "Zimbrel-Perspective-1-HQ.jpg", "picture");
    Begin();
    Cycle();

    EXPECT_TRUE(Has("server/elsewhere"));
    for (const char* gone : {"reused", "nameless"}) EXPECT_FALSE(Has(std::string("server/") + gone));
    EXPECT_THAT(engine::files::ListBelow(files), testing::ElementsAre("user/7/Zimbrel-Perspective-1-HQ.jpg"))
        << "only an application's own stay";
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
