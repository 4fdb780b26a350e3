#include "delivery/Stored.h"

namespace {

List<std::string> lateWrites;  ///< what the user has been told of each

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

bool AreWritesLate() { return !lateWrites.empty(); }
