/*
 * Settles an answer once and resumes the coroutine that waits for it. Give, Fail and Cancel all
 * lead to GoOn; All and InTime are built on top of that.
 */
#include "engine/tasks/Answer.h"

namespace engine {

void AnswerState::Await(Coroutine& caller) {
    if (waiting) throw std::logic_error("only one coroutine can await an answer");
    waiting = &caller;
    mainWaits.awaitedAnswers.push_back(this);
}

Coroutine* AnswerState::Leave() {
    // Clears the waiter before GoOn resumes it, so the awaiter's destructor, which calls this
    // again, finds nothing to do.
    if (waiting) std::erase(mainWaits.awaitedAnswers, this);
    return std::exchange(waiting, nullptr);
}

void AnswerState::GoOn() {
    isKnown = true;
    if (const Coroutine* caller = Leave()) caller->Resume();
}

void AnswerState::Fail(std::exception_ptr failure) {
    if (isCancelled) return;
    if (isKnown) return LogError(failure);
    error = std::move(failure);
    GoOn();
}

void AnswerState::Cancel() {
    isCancelled = true;
    error = std::make_exception_ptr(Cancelled());
    GoOn();
}

static Task<> Count(Task<> task, Answer<bool> all, std::shared_ptr<std::size_t> left) {
    try {
        co_await std::move(task);
    } catch (...) {
        // The counter is not lowered, so it cannot reach zero after a failure. Further failures
        // are logged.
        all.Fail(std::current_exception());
        co_return;
    }
    if (--*left == 0) all.Give(true);
}

Task<> All(std::vector<Task<>> tasks) {
    const Answer<bool> all;
    const auto left = std::make_shared<std::size_t>(tasks.size());
    for (Task<>& task : tasks) Start(Count(std::move(task), all, left));
    // Without tasks nobody would give the answer, and the wait would not end.
    if (!tasks.empty()) co_await all;
}

static Task<bool> Finish(Task<> task) {
    co_await std::move(task);
    co_return true;
}

Task<bool> InTime(double seconds, Task<> task) {
    co_return (co_await InTime(seconds, Finish(std::move(task)))).has_value();
}

}  // namespace engine
