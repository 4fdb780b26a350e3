#include "tests/support/LoopTest.h"

#include <thread>

namespace {

using namespace engine;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using Story = std::vector<std::string>;

struct Tasks : test::LoopTest {
    Story story;

    Task<> Note(Wait wait, std::string what) {
        co_await wait;
        story.push_back(what);
    }
    Task<int> Slowly(int value, double seconds) {
        co_await Seconds(seconds);
        story.push_back(fmt::format("made {}", value));
        co_return value;
    }
    Task<> FailAfter(double seconds, std::string why) {
        co_await Seconds(seconds);
        throw std::runtime_error(why);
    }
};

TEST_F(Tasks, EachWaitEndsInItsFrame) {
    std::stop_source never;
    const std::pair<std::function<Wait()>, int> cases[]{
        {[] { return NextFrame(); }, 1},
        {[] { return Frames(15); }, 15},
        {[] { return Seconds(0); }, 1},
        {[] { return Seconds(0.25); }, 15},
        {[&] { return Seconds(10, never.get_token()); }, 600},
        {[] { return Until([] { return true; }); }, 1},
        {[] { return EndOfFrame(); }, 1},
    };
    for (const auto& [wait, frames] : cases) {
        const auto began = FrameCount();
        Finish(Note(wait(), ""));
        EXPECT_EQ(FrameCount() - began, frames);
    }
}

TEST_F(Tasks, WaitsThatAreDueTogetherGoOnInTheOrderInWhichTheyBegan) {
    bool isReady = false;
    Start(Note(Seconds(0.05), "seconds"));
    Start(Note(Until([&] { return isReady; }), "condition"));
    Start(Note(Frames(3), "frames"));
    Step(2);
    isReady = true;
    Step();
    EXPECT_THAT(story, ElementsAre("seconds", "condition", "frames"));
}

TEST_F(Tasks, GameTimeIsScaledAndSurvivesAStallWhileRealTimeRunsOn) {
    Start(Note(Seconds(1), "game"));
    Start(Note(RealSeconds(5), "real"));
    loop.Step(30);
    EXPECT_THAT(story, ElementsAre("real"));
    loop.timeScale = 0;
    Pass(5);
    EXPECT_EQ(story.size(), 1u);
    loop.timeScale = 2;
    Pass(0.35);
    EXPECT_THAT(story, ElementsAre("real", "game"));
}

TEST_F(Tasks, ACallerGoesOnBeforeAnybodyWhoPollsCanLook) {
    const auto caller = [](Tasks& test) -> Task<> {
        co_await test.Slowly(1, 0.1);
        test.story.push_back("caller");
    };
    Start(caller(*this));
    Finish(Note(Until([&] { return !story.empty(); }), "poller"));
    EXPECT_THAT(story, ElementsAre("made 1", "caller", "poller"));
}

TEST_F(Tasks, AnErrorIsLoggedOnceWithItsPlaceAndEndsOnlyItsChain) {
    const auto outer = [](Tasks& test) -> Task<> {
        co_await test.FailAfter(0.1, "no such sofa");
        test.story.push_back("went on");
    };
    Start(outer(*this));
    Finish(Slowly(2, 0.2));
    EXPECT_THAT(story, ElementsAre("made 2"));
    EXPECT_THAT(TakeErrors(), ElementsAre(AllOf(HasSubstr("no such sofa"), HasSubstr("TaskTest.cpp:"))));
}

TEST_F(Tasks, AllEndsAtTheFirstFailureAndTheOthersRunOn) {
    EXPECT_THROW(Finish(All(Note(Seconds(2), "slow"), FailAfter(1, "first"), FailAfter(3, "late"))),
                 std::runtime_error);
    EXPECT_THAT(story, IsEmpty());
    Pass(3);
    EXPECT_THAT(story, ElementsAre("slow"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("late")));
}

TEST_F(Tasks, TheLoserOfATimeLimitRunsOn) {
    EXPECT_EQ(Finish(InTime(5, Slowly(1, 4))), 1);
    EXPECT_EQ(Finish(InTime(5, Slowly(2, 6))), std::nullopt);
    Pass(2);
    EXPECT_THAT(story, ElementsAre("made 1", "made 2"));
}

TEST_F(Tasks, ACancelledWaitEndsItsTaskSilentlyUnlessThatCatchesIt) {
    const auto wait = [](Story& story, std::stop_token stop, bool goesOn) -> Task<> {
        const Finally end{[&] { story.push_back("tidied"); }};
        try {
            co_await Seconds(100, stop);
        } catch (const std::exception&) {
            story.push_back("taken for an error");
        } catch (const Cancelled&) {
            if (!goesOn) throw;
        }
        story.push_back("went on");
    };
    std::stop_source source;
    Start(wait(story, source.get_token(), false));
    Start(wait(story, source.get_token(), true));
    source.request_stop();
    Step();
    EXPECT_THAT(story, ElementsAre("tidied", "went on", "tidied"));
}

TEST_F(Tasks, ClearingTheWorldAlsoEndsWhoWaitsForAnAnswer) {
    const Answer<int> never;
    const auto wait = [](Story& story, Answer<int> answer) -> Task<> {
        const Finally end{[&] { story.push_back("ended"); }};
        co_await answer;
        story.push_back("answered");
    };
    Start(wait(story, never));
    world.Clear();
    never.Give(1);
    EXPECT_THAT(story, ElementsAre("ended"));
}

TEST_F(Tasks, BackgroundWorkRunsElsewhereAndAnswersOnTheLoop) {
    auto task = InBackground([] { return std::this_thread::get_id(); });
    FinishBackgroundWork();
    EXPECT_FALSE(task.IsDone());
    EXPECT_NE(Finish(std::move(task)), std::this_thread::get_id());
    EXPECT_THROW(Finish(InBackground([] { throw std::length_error("too long"); })), std::length_error);
}

TEST_F(Tasks, TheLoopNeverRunsAheadOfItsPace) {
    loop.frameRate = 30;
    const auto began = std::chrono::steady_clock::now();
    WaitFor(Note(Frames(10), ""));
    EXPECT_GE(std::chrono::steady_clock::now() - began, std::chrono::milliseconds(299));
}

struct Worker : Component {
    int steps = 0;

    Routine Inner() {
        for (;;) co_await NextFrame(), ++steps;
    }
    Routine Work() { co_await Inner(); }
    Task<> WorkFreely(Story* story) {
        co_await Frames(3);
        story->push_back(fmt::format("steps {}", ++steps));
        story->push_back(Owner().name);
    }
};

TEST_F(Tasks, ARoutineEndsForGoodWhenItsObjectIsHiddenAndDoesNotBeginOnAHiddenOne) {
    const auto worker = Spawn<Worker>();
    StartOn(*worker, worker->Work());
    worker->SetEnabled(false);
    Step(2);
    worker->Owner().SetActive(false);
    StartOn(*worker, worker->Work());
    worker->Owner().SetActive(true);
    Step(2);
    EXPECT_EQ(worker->steps, 2);
}

TEST_F(Tasks, AFreeTaskOutlivesItsComponentAndEndsWhereItUsesTheObject) {
    const auto worker = Spawn<Worker>();
    Start(worker->WorkFreely(&story));
    worker->Owner().Destroy();
    Step(3);
    EXPECT_FALSE(worker);
    EXPECT_THAT(story, ElementsAre("steps 1"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("no engine::GameObject here")));
}

}  // namespace
