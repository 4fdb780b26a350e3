/// Coroutines of the main loop: a Task runs freely, a Routine belongs to a component.
///
///     Task<Picture> LoadPicture(std::string name) {
///         while (busy) co_await NextFrame();
///         co_return Decode(co_await Download(name));
///     }
///     Picture picture = co_await LoadPicture("a");     // its error arrives here
///     Start(ShowPicture());                            // runs on by itself, its error goes to the log
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Object.h"

#include <coroutine>
#include <optional>

namespace engine {

template <class T = void> class Task;

/// What every coroutine has, whatever it returns: the part that others point to.
struct Coroutine {
    std::coroutine_handle<> self;
    Coroutine* awaiter = nullptr;         ///< goes on in the step in which this one ends
    Coroutine* root = this;               ///< of a routine: the one that was started; those it awaits stop with it
    bool stopped = false;                 ///< asked of the root: never goes on
    bool alone = false;                   ///< has no owner any more: frees itself at its end
    const CoroutineHost* host = nullptr;  ///< the object whose member function this is
    std::exception_ptr error;
    std::source_location place;  ///< the last co_await, at first the coroutine's beginning

    Coroutine() = default;
    /// The compiler hands over what the coroutine was called with; for a member function the object comes first.
    template <class First, class... Others> explicit Coroutine(First& first, Others&...) {
        if constexpr (requires { first.coroutines; }) host = &first;
        if (host) ++host->coroutines;
    }
    Coroutine(const Coroutine&) = delete;
    ~Coroutine() { LeaveHost(); }

    void LeaveHost() {
        if (host) --std::exchange(host, nullptr)->coroutines;
    }
    void Resume() const {
        if (!root->stopped) self.resume();
    }
    void Rethrow() {
        if (error) std::rethrow_exception(std::exchange(error, nullptr));
    }
    void unhandled_exception() { error = std::current_exception(); }

    struct Final {
        Coroutine& ended;
        bool await_ready() const noexcept {
            ended.LeaveHost();
            if (ended.error && (ended.alone || ended.root->stopped)) LogError(ended.error, ended.place);
            return ended.alone;
        }
        /// Handing the awaiter to the compiler, in place of a call, keeps the stack flat however long the chain is.
        std::coroutine_handle<> await_suspend(std::coroutine_handle<>) const noexcept {
            const Coroutine* next = ended.awaiter;
            return next && !next->root->stopped ? next->self : std::noop_coroutine();
        }
        void await_resume() const noexcept {}
    };
    Final final_suspend() noexcept { return {*this}; }

    /// Every co_await passes here and leaves its line for the log.
    template <class Awaited>
    Awaited&& await_transform(Awaited&& awaited, std::source_location here = std::source_location::current()) {
        place = here;
        return std::forward<Awaited>(awaited);
    }
    /// The waiting coroutine owns the task it waits for. One in a variable is awaited once: `co_await std::move(task)`.
    template <class T>
    Task<T> await_transform(Task<T>&& task, std::source_location here = std::source_location::current()) {
        place = here;
        return std::move(task);
    }
    template <class T> Task<T>& await_transform(Task<T>& task) {
        static_assert(!std::is_same_v<T, T>, "a task is awaited once, by its owner: co_await std::move(task)");
        return task;
    }
};

template <class T> struct TaskResult {
    std::optional<T> value;
    template <class U = T> void return_value(U&& result) { value.emplace(std::forward<U>(result)); }
    T Take() { return std::move(*value); }
};
template <> struct TaskResult<void> {
    void return_void() {}
    void Take() {}
};

/// A free task: runs at once up to its first wait. Dropped before its end it runs on, and an error goes to the log.
template <class T> class [[nodiscard("co_await it or Start it")]] Task {
public:
    struct promise_type : Coroutine, TaskResult<T> {
        using Coroutine::Coroutine;
        Task get_return_object() { return Task(this); }
        std::suspend_never initial_suspend(std::source_location here = std::source_location::current()) noexcept {
            place = here;
            return {};
        }
    };
    Task(Task&& other) noexcept : promise(std::exchange(other.promise, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(promise, other.promise);
        return *this;
    }
    ~Task() {
        if (!promise) return;
        promise->awaiter = nullptr;
        promise->alone = true;
        if (!IsDone()) return;
        if (promise->error) LogError(promise->error, promise->place);
        promise->self.destroy();
    }
    bool IsDone() const { return promise->self.done(); }

    bool await_ready() const { return IsDone(); }
    template <class P> void await_suspend(std::coroutine_handle<P> caller) { promise->awaiter = &caller.promise(); }
    T await_resume() {
        promise->Rethrow();
        return promise->Take();
    }

private:
    explicit Task(promise_type* made) : promise(made) {
        made->self = std::coroutine_handle<promise_type>::from_promise(*made);
    }
    promise_type* promise;
};

/// Lets a task run by itself: the usual way to begin one from a callback.
template <class T> void Start(Task<T>) {}

/// A coroutine that belongs to a component and stops when that is hidden. Begins in StartOn, or when another one awaits
/// it.
class [[nodiscard("StartOn(component, it), or co_await it in another routine")]] Routine {
public:
    struct promise_type : Coroutine {
        using Coroutine::Coroutine;
        std::vector<promise_type*>* list = nullptr;  ///< where its component keeps it
        ~promise_type() {
            if (list) std::erase(*list, this);
        }
        Routine get_return_object() { return Routine(this); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        void return_void() {}
    };
    Routine(Routine&& other) noexcept : promise(std::exchange(other.promise, nullptr)) {}
    ~Routine() {
        if (promise) promise->self.destroy();
    }

    bool await_ready() const { return false; }
    template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> caller) {
        static_assert(std::is_same_v<P, promise_type>,
                      "only a routine can await a routine: a free task would outlive it");
        promise->awaiter = &caller.promise();
        promise->root = caller.promise().root;
        return promise->self;
    }
    void await_resume() { promise->Rethrow(); }
    promise_type& Release() { return *std::exchange(promise, nullptr); }

private:
    explicit Routine(promise_type* made) : promise(made) {
        made->self = std::coroutine_handle<promise_type>::from_promise(*made);
    }
    promise_type* promise;
};

}  // namespace engine
