/// The main loop. One frame, on one thread:
///
///   1. what has arrived since the last frame is handed over (Post, Phase::Arrivals)
///   2. first frames (OnStart); again after each later step up to 9 that showed something
///   3. OnPhysicsStep
///   4. pointer and keys (Phase::Input)
///   5. OnUpdate
///   6. waits that are due, in the order in which they began
///   7. OnLateUpdate
///   8. destroyed objects are removed
///   9. OnLayout
///  10. cameras draw, then the user interface (Phase::Draw)
///  11. waits for the end of the frame
#pragma once
#include "engine/base/Event.h"

#include <array>
#include <atomic>

namespace engine {

/// Where the engine's other systems take part in a frame.
enum class Phase { Arrivals, Input, Draw };

class Loop {
public:
    int frameRate = 60;    ///< frames a second that Run holds
    double timeScale = 1;  ///< of game time

    /// Game time of one frame at most: after a stall nothing jumps, and no time limit runs out at once.
    static constexpr double longestFrame = 1.0 / 3;

    Subscription On(Phase phase, std::function<void()> call) { return phases[int(phase)].Subscribe(std::move(call)); }

    /// One frame, as if so many seconds had passed.
    void Step(double seconds);
    /// Frames at the chosen pace until Quit is called. What is posted meanwhile is handed over at once.
    void Run() {
        RunUntil([] { return false; });
    }
    /// Frames at the chosen pace until the condition holds; false where Quit came first.
    bool RunUntil(const std::function<bool()>& condition);
    /// Ends the present Run after this frame, or the next one at once. Any thread and a signal's handler may call.
    void Quit() { isQuitting = true; }

private:
    void Tick(double seconds) const;

    std::array<Event<>, 3> phases;
    std::atomic<bool> isQuitting = false;
};
extern constinit Loop loop;

}  // namespace engine
