/// Work on other threads, and the way back to the main loop.
///
///     Pixels pixels = co_await InBackground([bytes] { return Decode(bytes); });
///     co_await OnDisk([file, text] { files::Write(file, text); });
#pragma once
#include "engine/tasks/Answer.h"

#include <chrono>

namespace engine {

/// Has the main loop call it, between two frames and in the order of arrival: never inside this call. Any thread may
/// post.
void Post(std::function<void()> call);

/// Calls what was posted so far. Only the loop and those who drive it do.
void DeliverPosts();
/// Sleeps until something is posted, or until then. False where nothing is.
bool WaitForPost(std::chrono::steady_clock::time_point until);

/// Runs `work` on another thread, then `done` on the main loop, where both are dropped as well. Neither may throw.
void RunInBackground(std::function<void()> work, std::function<void()> done);
/// The same for what changes files, one after the other. It has a thread of its own, for a disk may take its time.
void RunOnDisk(std::function<void()> work, std::function<void()> done);
/// Waits for all such work to be done and posted: for quitting, and for tests, whose time is not real.
void FinishBackgroundWork();

/// The function's result or error, from another thread. It must not touch objects or components.
template <class F>
Task<std::invoke_result_t<F>> InBackground(F work, decltype(&RunInBackground) run = RunInBackground) {
    using Result = std::invoke_result_t<F>;
    struct Job {
        F work;
        std::optional<std::conditional_t<std::is_void_v<Result>, bool, Result>> result;
        std::exception_ptr error;

        void Run() {
            try {
                if constexpr (std::is_void_v<Result>) work();
                else result.emplace(work());
            } catch (...) {
                error = std::current_exception();
            }
        }
    };
    const auto job = std::make_shared<Job>(Job{std::move(work), {}, {}});
    const Answer<bool> done;
    run([job] { job->Run(); }, [done] { done.Give(true); });
    co_await done;
    if (job->error) std::rethrow_exception(job->error);
    if constexpr (!std::is_void_v<Result>) co_return std::move(job->result.value());
}

/// The same for what changes files. Started and not awaited, it is done all the same before the program ends.
template <class F> Task<std::invoke_result_t<F>> OnDisk(F work) { return InBackground(std::move(work), RunOnDisk); }
/// Goes on once all that was begun so far is on the disk.
inline Task<> AllOnDisk() {
    return OnDisk([] {});
}

}  // namespace engine
