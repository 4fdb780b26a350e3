#include "delivery/TransferQueue.h"

#include "engine/device/Device.h"
#include "engine/net/Http.h"

using engine::Trouble;

namespace {

constexpr float longestStall = 10;  ///< seconds
constexpr float waitsToRepeat = -1;

/// Seconds before the next attempt: none, a half, one, two, ... fifteen at most.
double PauseAfter(int failures) { return failures <= 1 ? 0 : std::min(0.25 * (1 << std::min(failures - 1, 8)), 15.); }

}  // namespace

bool TransferQueue::IsInternetReachable() { return engine::device::IsOnline(); }

bool TransferQueue::CanReach(std::string_view address) {
    return address.starts_with("http://127.0.0.1:") || IsInternetReachable();
}

Task<> TransferQueue::SendRequestToQueue(Request request) {
    const int slot = SetProgressIndex(request.bytes);
    bool isDone = false;
    const Finally end{[&] { EndSlot(slot, isDone); }};
    const engine::Answer<bool> turn;
    waiting.push_back({slot, turn});
    AdmitWaiting();
    co_await turn;
    try {
        co_await SendRequestAsync(request, slot);
    } catch (const engine::Cancelled&) {
        CancelWaiting();  // the program ends: nothing more is to be begun
        throw;
    }
    isDone = true;
}

int TransferQueue::SetProgressIndex(std::int64_t bytes) {
    networkActive = true;
    activeAsync.push_back(0);
    slots.progress.push_back(0);
    slots.progressTime.push_back(0);
    slots.listByte.push_back(bytes);
    slots.progressByte.push_back(0);
    return index++;
}

Task<> TransferQueue::SendRequestAsync(Request request, int slot) {
    std::int64_t mostKept = 0;
    for (int failures = 0;;) {
        const std::exception_ptr fault = co_await TryOnce(request.attempt, slot);
        if (!fault) {
            isServerLost = false;
            co_return;
        }
        Log("Internet is {}", engine::TrueFalse(IsInternetReachable()));
        slots.progressTime[slot] = waitsToRepeat;
        if (!CanReach(request.address)) {
            co_await AwaitNetwork(request.longestOffline);
            continue;
        }
        if (request.kept() > mostKept) {
            mostKept = request.kept();
            failures = 0;
        }
        const Trouble trouble = engine::TroubleOf(fault);
        const bool isSilence = IsSilence(trouble);
        if (++failures >= request.attempts || (isSilence && isServerLost)) {
            isServerLost = isSilence;
            std::rethrow_exception(fault);
        }
        co_await Seconds(PauseAfter(failures));
    }
}

/// Once one has waited in vain, the others of the batch need not wait as long again.
Task<> TransferQueue::AwaitNetwork(std::optional<double> longest) {
    const double patienceEnds = engine::GameTime() + longest.value_or(std::numeric_limits<double>::infinity());
    const auto isOver = [=, this] { return longest && (isServerLost || engine::GameTime() >= patienceEnds); };
    co_await Until([=] { return IsInternetReachable() || isOver(); });
    if (IsInternetReachable()) co_return;
    isServerLost = true;
    throw engine::Failure(Trouble::Offline, "this device has no network");
}

/// None after a success, or the fault that another attempt may not have. Any other error is thrown.
Task<std::exception_ptr> TransferQueue::TryOnce(Attempt attempt, int slot) {
    Log("{} : {}", slot, activeAsync.size());
    const std::stop_source stall = running.Set(slot, {});
    const Finally end{[&] { running.Remove(slot); }};
    slots.progressTime[slot] = 0;
    try {
        co_await attempt(slot, stall.get_token());
        co_return nullptr;
    } catch (const engine::Cancelled&) {
        if (!stall.stop_requested()) throw;
        Log("Task {} was cancelled", slot);
        co_return std::make_exception_ptr(engine::HttpError("the server does not answer"));
    } catch (const engine::Failure& error) {
        if (!MayPass(error.trouble)) throw;
        Log("Task {} was not complete", slot);
        co_return std::current_exception();
    }
}

void TransferQueue::UpdateProgress(float progress, int slot) {
    slots.enableProgress = true;
    slots.progress[slot] = progress;
    slots.progressByte[slot] = double(slots.listByte[slot]) * progress;
    OnProgress(slot);
}

void TransferQueue::WatchProgress(float progress, int slot, bool hasNewBytes) {
    const bool hasMoved = hasNewBytes || !ProgressNoResponse(progress, slot);
    if (hasMoved) lastByte = engine::GameTime();
    float& stillFor = slots.progressTime[slot];
    stillFor = hasMoved ? 0 : stillFor + engine::DeltaTime();
    UpdateProgress(progress, slot);
    if (stillFor <= longestStall || running[slot].stop_requested()) return;
    LogError("No response index ->{}", slot);
    std::stop_source(running[slot]).request_stop();
}

void TransferQueue::TakePlace(int slot) {
    activeAsync[slot] = 1;
    ++placesTaken;
}

void TransferQueue::EndSlot(int slot, bool isDone) {
    placesTaken -= std::exchange(activeAsync[slot], 0);
    ++slotsEnded;
    if (isDone) {
        ++slotsDone;
        UpdateProgress(1, slot);
        Log("File Complete!! Active coroutine : {}, {}={}", placesTaken, slotsDone, index);
    }
    if (slotsEnded < index) return AdmitWaiting();
    const bool isComplete = slotsDone == index;
    ClearNetwork();
    OnBatchEnd(isComplete);
}

/// A place is taken the moment it is free, not a frame later: small files would spend most of their time waiting.
void TransferQueue::AdmitWaiting() {
    if (isAdmitting) return;  // a slot that fails at once comes back here; the loop below goes on for it
    isAdmitting = true;
    while (!waiting.empty() && placesTaken < std::max(maxAsync, 1)) {
        const Waiting next = std::move(waiting.front());
        waiting.pop_front();
        TakePlace(next.slot);
        next.turn.Give(true);
    }
    isAdmitting = false;
}

void TransferQueue::CancelWaiting() {
    for (const Waiting& each : std::exchange(waiting, {})) each.turn.Fail(std::make_exception_ptr(engine::Cancelled()));
}

void TransferQueue::ClearNetwork() {
    Log("Clear Network");
    networkActive = isServerLost = false;
    index = slotsEnded = slotsDone = 0;
    activeAsync = {};
    slots = {};
}
