#pragma once
#include "engine/Engine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <mutex>

namespace test {

/// The project's folder: for the files of content/.
engine::Path ProjectFolder();

/// A test in virtual time, which Now() follows, with an empty world and an empty data folder. It fails when an error
/// was logged that it did not take.
class LoopTest : public testing::Test {
public:
    static constexpr double frame = 1.0 / 60;  ///< seconds

    LoopTest();
    ~LoopTest() override;

    /// Work in the background takes no time: it is done before each frame.
    void Step(int frames = 1);
    void Pass(double seconds);
    /// Steps until the condition holds; false where the time is over first.
    [[nodiscard]] bool StepUntil(const std::function<bool()>& condition, double seconds = 60);
    /// Waits at the real pace: for what other programs answer.
    [[nodiscard]] bool WaitUntil(const std::function<bool()>& condition, double seconds = 60);

    /// Steps until the task is done, and gives its result or throws its error.
    template <class T> T Finish(engine::Task<T> task, double seconds = 60) {
        return ResultOf(task, StepUntil([&] { return task.IsDone(); }, seconds));
    }
    /// Waits for a task at the real pace, and gives its result or throws its error.
    template <class T> T WaitFor(engine::Task<T> task, double seconds = 60) {
        return ResultOf(task, WaitUntil([&] { return task.IsDone(); }, seconds));
    }

    /// A new object in the world with that component.
    template <class T> engine::Ref<T> Spawn(std::string name = "object") {
        return engine::world.Root().AddChild(std::move(name))->Add<T>();
    }

    /// The errors that were logged since the last call. They are expected now.
    std::vector<std::string> TakeErrors();
    /// Every line so far, errors too.
    std::vector<std::string> Lines();

    bool isAtRealPace = false;  ///< from now on time is no longer virtual
    const engine::Path folder;  ///< the test's own, removed after it; the data folder is `data` in it

protected:
    /// Ends the world while the members of derived fixtures are still there.
    void TearDown() override { engine::world.Clear(); }

private:
    template <class T> static T ResultOf(engine::Task<T>& task, bool isDone) {
        if (!isDone) throw std::logic_error("the task did not end in time");
        return task.await_resume();
    }

    double AwaitFrame();
    double lastFrame = 0;
    std::mutex lock;
    std::vector<std::string> lines, errors;
    engine::LogDiversion diversion;
};

}  // namespace test
