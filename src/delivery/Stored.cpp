#include "delivery/Stored.h"

#include "engine/tasks/Background.h"

namespace {

List<std::string> lateWrites;  ///< what the user has been told of each

enum class Device { Keeps, Refuses, IsKnownToRefuse } device{};

Task<> TellOfDevice(std::function<bool()> isBehind) {
    device = Device::Refuses;
    co_await Seconds(usualWriteTime + 1);
    if (device != Device::Refuses) co_return;
    device = isBehind() ? Device::IsKnownToRefuse : Device::Keeps;
    if (device == Device::IsKnownToRefuse) setback("saving.device-full");
}

Task<Stored> AwaitAnswer(Task<> write, Shared<std::string> told) {
    const Finally end{[&] { lateWrites.Remove(*told); }};
    try {
        co_await std::move(write);
        co_return Stored::Yes;
    } catch (const std::exception& error) {
        LogError("A change was not stored: {}", error.what());
        failure("saving.refused", engine::TroubleOf(error));
    }
    co_return Stored::No;
}

}  // namespace

Task<Stored> Confirm(Task<> write, std::string ifLate) {
    const auto told = MakeShared<std::string>();
    if (const auto answer = co_await InTime(usualWriteTime, AwaitAnswer(std::move(write), told))) co_return *answer;
    *told = ifLate;
    if (!lateWrites.Contains(ifLate)) setback(ifLate);
    lateWrites.push_back(ifLate);
    co_return Stored::NotYet;
}

Task<> KeepOnDevice(engine::Path file, std::function<std::string()> content, std::function<bool()> isBehind) {
    try {
        co_await engine::InBackground([file = std::move(file), content = std::move(content)] {
            engine::files::Write(file, content(), {.ownerOnly = true, .durable = true});
        });
        device = Device::Keeps;
    } catch (const std::exception&) {
        if (device == Device::Keeps) Start(TellOfDevice(std::move(isBehind)));
        throw;
    }
}

bool AreWritesLate() { return !lateWrites.empty(); }
