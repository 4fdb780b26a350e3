/// Waiting for a callback, for several tasks, or for a task with a time limit.
#pragma once
#include "engine/tasks/Wait.h"

namespace engine {

/// What every Answer has, whatever its value.
struct AnswerState {
    bool isKnown = false, isCancelled = false;
    std::exception_ptr error;
    Coroutine* waiting = nullptr;

    void Await(Coroutine& caller);
    Coroutine* Leave();  ///< who waited, and does no longer
    void GoOn();
    void Fail(std::exception_ptr failure);
    void Cancel();
};

/// An answer that a callback on the main loop gives later. Copies share it, one coroutine awaits it, and that goes on
/// inside the call that gives it. The first answer counts.
///
///     Answer<Picture> answer;
///     client.Get(address, [answer](Picture picture) { answer.Give(std::move(picture)); });
///     co_return co_await answer;
template <class T> class Answer {
public:
    void Give(T value) const {
        if (state->isKnown) return;
        state->value.emplace(std::move(value));
        state->GoOn();
    }
    /// One that comes too late for whoever waited goes to the log.
    void Fail(std::exception_ptr error) const { state->Fail(std::move(error)); }
    auto operator co_await() const { return Awaiter{state}; }

private:
    struct State : AnswerState {
        std::optional<T> value;
    };
    struct Awaiter {
        std::shared_ptr<State> state;
        ~Awaiter() { state->Leave(); }
        bool await_ready() const { return state->isKnown; }
        template <class P> void await_suspend(std::coroutine_handle<P> caller) { state->Await(caller.promise()); }
        T await_resume() const {
            if (state->error) std::rethrow_exception(state->error);
            return std::move(state->value.value());
        }
    };
    std::shared_ptr<State> state = std::make_shared<State>();
};

/// Goes on when all are done, or at the first failure; the others then run on.
Task<> All(std::vector<Task<>> tasks);
template <std::same_as<Task<>>... Others> Task<> All(Task<> first, Others... others) {
    std::vector<Task<>> tasks;
    tasks.push_back(std::move(first));
    (tasks.push_back(std::move(others)), ...);
    return All(std::move(tasks));
}

/// The task's result, or none when the time is over first; the task then runs on.
template <class T> Task<std::optional<T>> InTime(double seconds, Task<T> task) {
    using First = Answer<std::optional<T>>;
    const First first;
    Start([](Task<T> task, First first) -> Task<> {
        try {
            first.Give(co_await std::move(task));
        } catch (...) {
            first.Fail(std::current_exception());
        }
    }(std::move(task), first));
    std::stop_source timer;
    const Finally end{[&] { timer.request_stop(); }};
    Start([](double seconds, First first, std::stop_token stop) -> Task<> {
        co_await Seconds(seconds, stop);
        first.Give(std::nullopt);
    }(seconds, first, timer.get_token()));
    co_return co_await first;
}
/// Whether a task without a result was done in time.
Task<bool> InTime(double seconds, Task<> task);

}  // namespace engine
