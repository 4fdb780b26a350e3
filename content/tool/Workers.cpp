#include "content/tool/Workers.h"

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <memory>
#include <span>
#include <system_error>

namespace content {

namespace {

struct Slot {
    enum State { Waiting, Taken, Ended };
    std::atomic<State> state;
    std::array<char, 1020> failure;
};

/// One slot a job, in memory that the workers share with their parent.
class Board {
public:
    explicit Board(std::size_t count) {
        void* memory = mmap(nullptr, count * sizeof(Slot), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED) throw std::system_error(errno, std::generic_category(), "no memory for the workers");
        slots = {static_cast<Slot*>(memory), count};
        std::ranges::uninitialized_value_construct(slots);
    }
    Board(const Board&) = delete;
    ~Board() { munmap(slots.data(), slots.size_bytes()); }

    bool HasWaiting() const { return slots.back().state == Slot::Waiting; }

    std::span<Slot> slots;
};

void Work(Board& board, const std::function<void(std::size_t)>& job) {
    for (std::size_t index = 0; index < board.slots.size(); ++index) {
        Slot& slot = board.slots[index];
        if (auto waiting = Slot::Waiting; !slot.state.compare_exchange_strong(waiting, Slot::Taken)) continue;
        try {
            job(index);
        } catch (const std::exception& error) {
            std::strncpy(slot.failure.data(), *error.what() ? error.what() : "it failed", slot.failure.size() - 1);
        }
        slot.state = Slot::Ended;
    }
}

pid_t StartWorker(Board& board, const std::function<void(std::size_t)>& job, const std::function<void()>& atEnd) {
    std::fflush(nullptr);
    const pid_t worker = fork();
    if (worker < 0) throw std::system_error(errno, std::generic_category(), "a worker cannot be started");
    if (worker > 0) return worker;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    [&]() noexcept { Work(board, job), atEnd(); }();  // nothing may unwind into the copy of the parent's stack
    std::fflush(nullptr);
    _exit(0);
}

}  // namespace

std::vector<std::string> RunInWorkers(std::size_t count, int workers, const std::function<void(std::size_t)>& job,
                                      const std::function<void()>& atEnd) {
    if (count == 0) return {};
    Board board(count);
    while (board.HasWaiting()) {  // more than once only when all workers have crashed
        std::vector<pid_t> started(std::clamp<std::size_t>(workers, 1, count));
        for (pid_t& worker : started) worker = StartWorker(board, job, atEnd);
        for (const pid_t worker : started)
            while (waitpid(worker, nullptr, 0) < 0 && errno == EINTR) {
            }
    }
    std::vector<std::string> failures;
    for (const Slot& slot : board.slots)
        failures.emplace_back(slot.state == Slot::Ended ? slot.failure.data() : workerCrashed);
    return failures;
}

}  // namespace content
