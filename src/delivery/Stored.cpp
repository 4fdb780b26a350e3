#include "delivery/Stored.h"

namespace {

int lateWrites = 0;

Task<Stored> AwaitAnswer(Task<> write, Shared<bool> isLate) {
    const Finally end{[&] { lateWrites -= *isLate; }};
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

Task<Stored> Confirm(Task<> write) {
    const auto isLate = MakeShared<bool>(false);
    if (const auto answer = co_await InTime(usualWriteTime, AwaitAnswer(std::move(write), isLate))) co_return *answer;
    *isLate = true;
    if (++lateWrites == 1) setback("saving.late");  // once for each outage
    co_return Stored::NotYet;
}

bool AreWritesLate() { return lateWrites > 0; }
