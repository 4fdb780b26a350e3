/*
 * Runs jobs on detached worker threads and brings their completion back through a mailbox that the
 * main loop empties. A job's work runs on a worker; its done call is posted and runs in
 * DeliverPosts. The queue and the mailbox have separate locks, and neither is held while a job or
 * a posted call runs.
 */
#include "engine/tasks/Background.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {
namespace {

struct Mailbox {
    std::mutex lock;
    std::condition_variable arrived;
    std::vector<std::function<void()>> calls;
};
[[clang::no_destroy]] Mailbox mailbox;

/// Threads come as they are needed, and stay until the program ends.
class Workers {
public:
    explicit Workers(unsigned most) : most(most) {}

    struct Job {
        std::function<void()> work, done;
    };

    void Add(Job job) {
        const std::scoped_lock held(lock);
        jobs.push_back(std::move(job));
        // A thread is added only when jobs outnumber threads: with two threads and one job
        // running, a second job goes to the idle one, a third starts a new thread.
        if (++unfinished > threads && threads < most) {
            ++threads;
            std::thread([this] { Serve(); }).detach();
        }
        added.notify_one();
    }
    void Finish() {
        std::unique_lock held(lock);
        finished.wait(held, [this] { return unfinished == 0; });
    }

private:
    [[noreturn]] void Serve() {
        for (std::unique_lock held(lock);;) {
            added.wait(held, [this] { return !jobs.empty(); });
            Job job = std::move(jobs.front());
            jobs.pop_front();
            held.unlock();
            job.work();
            // Posted before the job stops counting as unfinished, so when Finish returns, its done
            // call is in the mailbox. Moving the job along lets its captures be destroyed on the
            // main loop.
            Post([job = std::move(job)] { job.done(); });
            held.lock();
            if (--unfinished == 0) finished.notify_all();
        }
    }

    std::mutex lock;
    std::condition_variable added, finished;
    std::deque<Job> jobs;
    const unsigned most;
    unsigned threads = 0, unfinished = 0;
};
// The writer's single thread is what keeps disk jobs in order.
[[clang::no_destroy]] Workers workers(std::max(2u, std::thread::hardware_concurrency())), writer(1);

}  // namespace

void Post(std::function<void()> call) {
    const std::scoped_lock held(mailbox.lock);
    mailbox.calls.push_back(std::move(call));
    mailbox.arrived.notify_one();
}

void DeliverPosts() {
    std::unique_lock held(mailbox.lock);
    // Taking the whole list lets calls post again without a deadlock; what they post waits for the
    // next delivery.
    const auto calls = std::exchange(mailbox.calls, {});
    held.unlock();
    for (const auto& call : calls) Guarded(call);
}

bool WaitForPost(std::chrono::steady_clock::time_point until) {
    std::unique_lock held(mailbox.lock);
    return mailbox.arrived.wait_until(held, until, [] { return !mailbox.calls.empty(); });
}

void RunInBackground(std::function<void()> work, std::function<void()> done) {
    workers.Add({std::move(work), std::move(done)});
}

void RunOnDisk(std::function<void()> work, std::function<void()> done) {
    writer.Add({std::move(work), std::move(done)});
}

void FinishBackgroundWork() {
    workers.Finish();
    writer.Finish();
}

}  // namespace engine
