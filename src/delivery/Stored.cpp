#include "delivery/Stored.h"

#include "core/state/SignedInUser.h"
#include "engine/tasks/Background.h"

namespace {

/// A write that somebody waits for. Whoever signs in next has not begun it, and hears nothing of it.
struct Pending {
    std::string told;  ///< of its being late
    std::stop_token user = SignedInUser::signIn.get_token();
    bool IsOfUser() const { return !user.stop_requested(); }
};
List<Shared<Pending>> newWrites, lateWrites;

enum class Device { Keeps, Refuses, IsKnownToRefuse } device{};

Task<> TellOfDevice(std::function<bool()> isBehind, std::string reason) {
    device = Device::Refuses;
    co_await Seconds(usualWriteTime + 1);
    if (device != Device::Refuses) co_return;
    device = isBehind() ? Device::IsKnownToRefuse : Device::Keeps;
    if (device == Device::IsKnownToRefuse) setback(reason);
}

Task<Stored> AwaitAnswer(Task<> write, Shared<Pending> pending) {
    const Finally end{[&] { lateWrites.Remove(pending); }};
    try {
        co_await std::move(write);
        co_return Stored::Yes;
    } catch (const std::exception& error) {
        LogError("A change was not stored: {}", error.what());
        if (pending->IsOfUser()) failure("saving.refused", engine::TroubleOf(error));
    }
    co_return Stored::No;
}

}  // namespace

Task<Stored> Confirm(Task<> write, std::string ifLate) {
    const auto pending = MakeShared<Pending>(std::move(ifLate));
    newWrites.push_back(pending);
    const Finally end{[pending] { newWrites.Remove(pending); }};
    if (const auto answer = co_await InTime(usualWriteTime, AwaitAnswer(std::move(write), pending))) co_return *answer;
    const auto isKnown = [&](const auto& late) { return late->IsOfUser() && late->told == pending->told; };
    if (pending->IsOfUser() && std::ranges::none_of(lateWrites, isKnown)) setback(pending->told);
    lateWrites.push_back(pending);
    co_return Stored::NotYet;
}

Task<> KeepOnDevice(engine::Path file, std::function<std::string()> content, std::function<bool()> isBehind) {
    try {
        co_await engine::OnDisk([file = std::move(file), content = std::move(content)] {
            engine::files::Write(file, content(), {.ownerOnly = true, .durable = true});
        });
        device = Device::Keeps;
    } catch (const std::exception& error) {
        const bool isFull = engine::TroubleOf(error) == engine::Trouble::DiskFull;
        if (device == Device::Keeps)
            Start(TellOfDevice(std::move(isBehind), isFull ? "saving.device-full" : "saving.device-fails"));
        throw;
    }
}

Task<> AwaitNewWrites() {
    co_await Until([] { return std::ranges::none_of(newWrites, [](const auto& each) { return each->IsOfUser(); }); });
}

bool AreWritesLate(std::string_view told) {
    return std::ranges::any_of(
        lateWrites, [&](const auto& late) { return late->IsOfUser() && (told.empty() || late->told == told); });
}
