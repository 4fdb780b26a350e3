/*
 * Gives each test a folder of its own, a log that is caught and a loop that moves only when the
 * test steps it. Step is the base of Pass and StepUntil, while WaitUntil lets the loop run at the
 * real pace. The destructor checks the errors nobody took and puts the shared engine settings back
 * for the next test.
 */
#include "tests/support/LoopTest.h"

#include "engine/device/Device.h"
#include "engine/scenes/Layout.h"

#include <thread>

namespace test {

using namespace engine;

static Path NewFolder() {
    std::string name = std::filesystem::temp_directory_path() / "zimbrel-test-XXXXXX";
    // mkdtemp replaces the six X in place and creates the folder, so tests that run side by side
    // do not meet.
    if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
    return name;
}

// Climbs from the program's folder to the nearest one that contains tests/support. Without such a
// folder it ends at the root.
Path ProjectFolder() {
    Path folder = device::ProgramFolder();
    while (folder.has_relative_path() && !files::FolderExists(folder / "tests/support")) folder = folder.parent_path();
    return folder;
}

LoopTest::LoopTest()
    : folder(NewFolder()), diversion([this](LogLevel level, std::string_view line) {
          // Lines can come from background threads, hence the lock. An error goes into both lists,
          // so taking the errors leaves Lines() complete.
          const std::scoped_lock held(lock);
          lines.emplace_back(line);
          if (level == LogLevel::Error) errors.emplace_back(line);
      }) {
    device::SetDataFolder(folder / "data");
    SetClock([began = Now(), start = RealTime()] { return began.AddSeconds(RealTime() - start); });
    setenv("LC_ALL", "C.UTF-8", true);  // on every machine the application begins in English
}

LoopTest::~LoopTest() {
    // Ended before the errors are taken, so that those logged on the way out count too.
    world.Clear();
    for (const std::string& error : TakeErrors()) ADD_FAILURE() << "logged: " << error;
    loop.timeScale = 1;
    loop.frameRate = 60;
    SetClock(nullptr);
    SetLayout(Layout::PhoneUpright);
    device::SetDataFolder({});
    // With an error code the removal does not throw, which would end the program in a destructor.
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

void LoopTest::Step(int frames) {
    for (int i = 0; i < frames; ++i) {
        // Done before the frame, so that finished work is there for it however slow the machine
        // is.
        FinishBackgroundWork();
        loop.Step(isAtRealPace ? AwaitFrame() : frame);
    }
}

/// Returns the seconds since the last one.
double LoopTest::AwaitFrame() {
    const auto now = [] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    };
    // A frame is about 16.7 ms: if the last one began 10 ms ago, this sleeps for 6.7 ms.
    if (const double early = lastFrame + frame - now(); early > 0)
        std::this_thread::sleep_for(std::chrono::duration<double>(early));
    // The cap also covers the first call, where lastFrame is still 0 and the difference would be
    // huge.
    return std::min(now() - std::exchange(lastFrame, now()), Loop::longestFrame);
}

void LoopTest::Pass(double seconds) { Step(RoundToInt(seconds / frame)); }

bool LoopTest::StepUntil(const std::function<bool()>& condition, double seconds) {
    // The condition is checked before each step, so nothing moves if it holds already. It is asked
    // once more at the end, which counts a success on the last frame; it must bear being called
    // again.
    for (int left = RoundToInt(seconds / frame); left > 0 && !condition(); --left) Step();
    return condition();
}

bool LoopTest::WaitUntil(const std::function<bool()>& condition, double seconds) {
    const double end = RealTime() + seconds;
    loop.RunUntil([&] { return condition() || RealTime() > end; });
    return condition();
}

std::vector<std::string> LoopTest::TakeErrors() {
    const std::scoped_lock held(lock);
    return std::exchange(errors, {});
}

std::vector<std::string> LoopTest::Lines() {
    const std::scoped_lock held(lock);
    return lines;
}

}  // namespace test
