#include "engine/tasks/Wait.h"

#include "engine/tasks/Answer.h"

namespace engine {

/// Ten frames of a tenth of a second are a second, whatever their sum's last digit says.
constexpr double roundingSlack = 1e-9;

[[clang::no_destroy]] constinit Waits mainWaits;

bool Wait::await_ready() const { return mainWaits.isQuitting || cancel.stop_requested(); }

void Wait::await_resume() const {
    if (error) std::rethrow_exception(error);
    if (await_ready()) throw Cancelled();
}

bool Wait::IsOver(bool isDue) {
    try {
        return waiting->root->stopped || await_ready() || (isDue && (!condition || condition()));
    } catch (...) {
        error = std::current_exception();
        return true;
    }
}

void Wait::Begin(Coroutine& caller) {
    waiting = &caller;
    number = ++mainWaits.begun;
    const FrameClock& clock = mainWaits.clock;
    const double end = (isRealTime ? clock.realTime : clock.time) + seconds - roundingSlack;
    auto& list = endOfFrame ? mainWaits.endOfFrame : mainWaits.due;
    list.push_back({number, clock.frame + frames, end, this, isRealTime, cancel.stop_possible() || condition});
}

Wait::~Wait() {
    if (!waiting) return;
    auto& list = endOfFrame ? mainWaits.endOfFrame : mainWaits.due;
    std::ranges::lower_bound(list, number, {}, &Waits::Entry::number)->wait = nullptr;
}

void Waits::Run(std::vector<Entry>& list) {
    const std::size_t count = list.size();  // what begins meanwhile waits for the next pass
    for (std::size_t i = 0; i < count; ++i) {
        const Entry entry = list[i];
        const bool isDue = entry.frame <= clock.frame && entry.time <= (entry.isRealTime ? clock.realTime : clock.time);
        if (!entry.wait || !(isQuitting || (entry.asks ? entry.wait->IsOver(isDue) : isDue))) continue;
        list[i].wait = nullptr;
        std::exchange(entry.wait->waiting, nullptr)->Resume();
    }
    std::erase_if(list, [](const Entry& entry) { return !entry.wait; });
}

void Waits::Stop(Routine::promise_type& routine) {
    routine.stopped = true;
    routine.alone = false;
    routine.list = nullptr;
    stopped.push_back(&routine);
}

void Waits::FreeStopped() {
    while (!stopped.empty())
        for (Coroutine* routine : std::exchange(stopped, {})) routine->self.destroy();
}

void Waits::CancelAll() {
    isQuitting = true;
    while (!due.empty() || !endOfFrame.empty() || !awaitedAnswers.empty()) {
        RunDue();
        RunEndOfFrame();
        if (!awaitedAnswers.empty()) awaitedAnswers.back()->Cancel();
    }
    isQuitting = false;
    FreeStopped();
}

}  // namespace engine
