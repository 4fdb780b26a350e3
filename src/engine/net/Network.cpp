/*
 * Chooses the network in use and makes its callbacks something a task can wait for. AwaitTransfer
 * shares an Awaited with the callback, the cancellation and the progress reports. Its `transfer`
 * also marks the wait as open: whichever of End and Cancel comes first takes it, and the other
 * then does nothing. `allAwaited` lets CancelTransfers reach the waits that are open.
 */
#include "engine/net/Network.h"

#include <list>

namespace engine {

namespace {

Network* replacement = nullptr;

/// A transfer that a task waits for.
struct Awaited {
    std::unique_ptr<Transfer> transfer;
    Answer<TransferEnd> answer;

    void End(TransferEnd end) {
        // The transfer is destroyed within the condition, thus before the answer is given.
        if (std::exchange(transfer, nullptr)) answer.Give(std::move(end));
    }
    void Cancel() {
        if (std::exchange(transfer, nullptr)) answer.Fail(std::make_exception_ptr(Cancelled()));
    }
};
std::list<std::weak_ptr<Awaited>> allAwaited;

Task<> ReportProgress(std::shared_ptr<Awaited> awaited, HttpWatch watch) {
    for (;;) {
        co_await NextFrame(watch.cancel);
        // The wait may have ended during the frame, and then there is nothing left to ask.
        if (!awaited->transfer) co_return;
        watch.progress(awaited->transfer->Progress());
    }
}

}  // namespace

Network& Network::Current() {
    if (replacement) return *replacement;
    // Made at the first use, so a program that sets a replacement beforehand does not create it.
    static const auto real = MakeCurlNetwork();
    return *real;
}

void Network::Use(Network* instead) { replacement = instead; }

Task<TransferEnd> AwaitTransfer(std::function<std::unique_ptr<Transfer>(Network::Ended)> begin, HttpWatch watch) {
    if (watch.cancel.stop_requested()) throw Cancelled();
    const auto awaited = std::make_shared<Awaited>();
    // The transfer may hold this callback, and Awaited owns the transfer. A shared pointer in it
    // could keep both alive for good.
    const std::weak_ptr weak = awaited;
    awaited->transfer = begin([weak](TransferEnd end) {
        if (const auto alive = weak.lock()) alive->End(std::move(end));
    });
    const auto place = allAwaited.insert(allAwaited.end(), weak);
    const Finally leave{[place] { allAwaited.erase(place); }};
    // By way of the loop: whoever cancels is not to find the waiting task running inside that call.
    const std::stop_callback onCancel(watch.cancel, [weak] {
        Post([weak] {
            if (const auto alive = weak.lock()) alive->Cancel();
        });
    });
    if (watch.progress) Start(ReportProgress(awaited, watch));
    TransferEnd end = co_await awaited->answer;
    // A cancellation can come while the answer is already on its way. It still wins.
    if (watch.cancel.stop_requested()) throw Cancelled();
    co_return end;
}

void CancelTransfers() {
    // Goes through a copy, because a wait that ends erases its own entry from the list.
    for (const auto& weak : std::list(allAwaited))
        if (const auto awaited = weak.lock()) awaited->Cancel();
}

}  // namespace engine
