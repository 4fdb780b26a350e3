#pragma once
#include "core/Common.h"
#include "engine/net/Trouble.h"

#include <deque>
#include <numeric>
#include <stop_token>

/// How far the files of one queue's batch have come. Entry i of each list belongs to slot i.
struct TransferProgress {
    List<float> progress;         ///< 0 to 1
    List<float> progressTime;     ///< seconds since that last changed; -1 while the slot waits to try again
    List<std::int64_t> listByte;  ///< bytes expected; 0 where that is unknown or not shown
    List<double> progressByte;    ///< how many of them have arrived
    bool enableProgress = false;  ///< from the batch's first report to its end
};

/// The server gave other bytes than it should have. It may not the next time.
struct TransferFault : engine::Failure {
    explicit TransferFault(const std::string& reason) : Failure(engine::Trouble::ServerBusy, reason) {}
};

/// What downloads and uploads have in common: so many at once, first come first served, and a few attempts each.
///
/// Each file is a slot. The slots from one idle moment to the next are a batch. Every slot ends, done or given up, so
/// the queue always becomes idle again; only a slot that nobody waits for may wait for a network without a limit.
class TransferQueue {
public:
    virtual ~TransferQueue() = default;

    int index = 0;               ///< slots of this batch
    int maxAsync = 4;            ///< in flight at once; below 1 counts as 1
    bool networkActive = false;  ///< a batch runs
    List<int> activeAsync;       ///< by slot: 1 while it has a place, also between two attempts
    TransferProgress slots;
    static inline double lastByte = 0;  ///< the game time at which one came or went, in any queue

    bool NetworkActive() const { return networkActive; }
    double Received() const { return std::accumulate(slots.progressByte.begin(), slots.progressByte.end(), 0.); }
    int GetActiveAsyncSum() const { return placesTaken; }
    void EnableProgress(bool isOn) { slots.enableProgress = isOn; }
    static bool IsInternetReachable();
    static bool CanReach(std::string_view address);  ///< a server on this very machine needs no network
    /// Whether that share is the one that the slot has reported last.
    bool ProgressNoResponse(float progress, int slot) const { return slots.progress[slot] == progress; }
    static void DebugProgress(float progress) { Log("{}", progress); }

protected:
    /// Throws where it fails, an engine::Failure if it may be tried again, and Cancelled when the token is set off.
    using Attempt = std::function<Task<>(int slot, std::stop_token cancel)>;
    struct Request {
        std::string address;  ///< of its server
        std::int64_t bytes = 0;
        int attempts = 1;
        std::optional<double> longestOffline = {};  ///< seconds that it waits for a network; none: without limit
        Attempt attempt;
        /// Bytes that the next attempt need not bring again. One that has added to them was no failure: a large file on
        /// a slow line may be cut often.
        std::function<std::int64_t()> kept = [] { return 0; };
    };

    /// Takes a slot, waits for a place and makes the attempts. Throws the last one's error.
    /// Await it in a coroutine of the object itself: that keeps the object alive.
    Task<> SendRequestToQueue(Request request);
    void UpdateProgress(float progress, int slot);
    /// Updates the progress, and cancels an attempt that has stood still for over ten seconds. Call it once a frame.
    /// Bytes that arrive count as movement: without a length in the answer the share stays 0 while they flow.
    void WatchProgress(float progress, int slot, bool hasNewBytes);

    virtual void OnProgress(int /*slot*/) {}
    virtual void OnBatchEnd(bool isComplete) = 0;  ///< the queue is idle again

private:
    int SetProgressIndex(std::int64_t bytes);
    Task<> SendRequestAsync(Request request, int slot);
    Task<std::exception_ptr> TryOnce(Attempt attempt, int slot);
    Task<> AwaitNetwork(std::optional<double> longest);
    void TakePlace(int slot);
    void EndSlot(int slot, bool isDone);
    void AdmitWaiting();
    void CancelWaiting();
    void ClearNetwork();

    struct Waiting {
        int slot;
        engine::Answer<bool> turn;
    };
    std::deque<Waiting> waiting;
    Dictionary<int, std::stop_source> running;  ///< the attempts on their way, by slot
    int placesTaken = 0, slotsEnded = 0, slotsDone = 0;
    bool isAdmitting = false;
    bool isServerLost = false;  ///< a slot has spent its attempts without an answer: the others need not spend theirs
};
