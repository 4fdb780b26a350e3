/*
 * Runs single frames in a fixed order of steps and paces them against the steady clock. RunUntil
 * waits for the next due time, delivering posts meanwhile, and passes the measured seconds to
 * Step, whose Tick advances the clock before anything else in the frame runs.
 */
#include "engine/objects/Loop.h"

#include "engine/objects/World.h"
#include "engine/tasks/Background.h"

namespace engine {

[[clang::no_destroy]] constinit Loop loop;

void Loop::Step(double seconds) {
    Tick(seconds);
    DeliverPosts();
    phases[int(Phase::Arrivals)]();
    world.StartNew();
    world.Run(World::PhysicsStep);
    phases[int(Phase::Input)]();
    world.StartNew();
    world.Run(World::Update);
    mainWaits.RunDue();
    world.StartNew();
    world.Run(World::LateUpdate);
    world.RemoveDestroyed();
    world.StartNew();
    world.Run(World::Layout);
    phases[int(Phase::Draw)]();
    mainWaits.RunEndOfFrame();
}

void Loop::Tick(double seconds) const {
    constexpr double smoothing = 0.2;  // the newest frame's part
    FrameClock& clock = mainWaits.clock;
    clock.realTime += clock.realDelta = seconds;
    // The cap comes before the scale: a stall of 2 s at timeScale 0.5 adds 1/6 s of game time, but
    // 2 s to realTime.
    clock.time += clock.delta = std::min(seconds, longestFrame) * timeScale;
    clock.smoothDelta = clock.frame++ == 0 ? clock.delta : std::lerp(clock.smoothDelta, clock.delta, smoothing);
}

bool Loop::RunUntil(const std::function<bool()>& condition) {
    using Clock = std::chrono::steady_clock;
    auto last = Clock::now(), next = last;
    while (!condition()) {
        // Reading the flag also resets it, so one Quit ends one run.
        if (isQuitting.exchange(false)) return false;
        while (Clock::now() < next && WaitForPost(next)) DeliverPosts();
        const auto now = Clock::now();
        const auto period = Clock::duration(std::chrono::seconds(1)) / std::max(frameRate, 1);
        // Counted from when the frame was due, so that late waking does not add up; a stall is not made up for.
        next = now - next < period ? next + period : now + period;
        Step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
    }
    return true;
}

}  // namespace engine
