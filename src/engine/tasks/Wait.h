/// What a coroutine can wait for in the loop, and the loop's clock.
#pragma once
#include "engine/tasks/Task.h"

#include <stop_token>

namespace engine {

/// One wait. It lives in the coroutine that waits, and leaves the loop with it.
struct [[nodiscard("co_await it")]] Wait {
    std::uint64_t frames = 1;
    double seconds = 0;
    bool isRealTime = false;  ///< the seconds pass whatever the time scale, and in a stall too
    std::stop_token cancel = {};
    std::function<bool()> condition = {};
    bool endOfFrame = false;
    Coroutine* waiting = nullptr;   ///< none before and after
    std::uint64_t number = 0;       ///< waits are counted: the order in which they began
    std::exception_ptr error = {};  ///< thrown by the condition

    bool await_ready() const;
    template <class P> void await_suspend(std::coroutine_handle<P> caller) { Begin(caller.promise()); }
    void await_resume() const;
    bool IsOver(bool isDue);
    void Begin(Coroutine& caller);
    ~Wait();
};

// A std::stop_source cancels the waits that were given its token, at the next frame.
inline Wait NextFrame(std::stop_token cancel = {}) { return {.cancel = std::move(cancel)}; }
inline Wait Frames(std::uint64_t count, std::stop_token cancel = {}) {
    return {.frames = count, .cancel = std::move(cancel)};
}
/// Of game time; 0 means the next frame.
inline Wait Seconds(double seconds, std::stop_token cancel = {}) {
    return {.seconds = seconds, .cancel = std::move(cancel)};
}
inline Wait RealSeconds(double seconds, std::stop_token cancel = {}) {
    return {.seconds = seconds, .isRealTime = true, .cancel = std::move(cancel)};
}
inline Wait EndOfFrame() { return {.frames = 0, .endOfFrame = true}; }
/// Asked once a frame, first at the next one, for as long as it takes.
inline Wait Until(std::function<bool()> condition, std::stop_token cancel = {}) {
    return {.cancel = std::move(cancel), .condition = std::move(condition)};
}

/// The loop's clock. It moves once a frame.
struct FrameClock {
    std::uint64_t frame = 0;
    double time = 0;         ///< game time in seconds: scaled, and without stalls
    double realTime = 0;     ///< seconds as they passed
    double delta = 0;        ///< game time since the last frame
    double smoothDelta = 0;  ///< `delta`, evened out over some frames
    double realDelta = 0;
};

struct AnswerState;

/// All coroutines that wait. Only the loop and the objects speak to it.
class Waits {
public:
    FrameClock clock;

    void RunDue() { Run(due); }
    void RunEndOfFrame() { Run(endOfFrame); }
    /// The routine never goes on. Its memory stays for now: it may be the one that runs.
    void Stop(Routine::promise_type& routine);
    /// Frees what was stopped. Only between steps, when no coroutine runs.
    void FreeStopped();
    /// Every wait ends as if cancelled, and so does every task that waits: for quitting, and after a test.
    void CancelAll();

private:
    friend struct Wait;
    friend struct AnswerState;
    /// What decides stands here side by side, so that ten thousand sleepers are one quick pass.
    struct Entry {
        std::uint64_t number, frame;
        double time;
        Wait* wait;
        bool isRealTime, asks;
    };
    void Run(std::vector<Entry>& list);

    std::vector<Entry> due, endOfFrame;
    std::vector<AnswerState*> awaitedAnswers;
    std::vector<Coroutine*> stopped;
    std::uint64_t begun = 0;
    bool isQuitting = false;
};
extern constinit Waits mainWaits;

inline double GameTime() { return mainWaits.clock.time; }
inline double RealTime() { return mainWaits.clock.realTime; }
inline float DeltaTime() { return float(mainWaits.clock.delta); }
inline float SmoothDeltaTime() { return float(mainWaits.clock.smoothDelta); }
inline float RealDeltaTime() { return float(mainWaits.clock.realDelta); }
inline std::uint64_t FrameCount() { return mainWaits.clock.frame; }

}  // namespace engine
