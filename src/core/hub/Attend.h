/// The one way to let a user wait for what may take long: behind a veil, which has a way out after some seconds.
/// A sign-out ends the wait with Cancelled, so that nobody is led away from the sign-in.
#pragma once
#include "core/Common.h"
#include "delivery/Stored.h"

/// For what is fetched, however slow the line is. Where it fails, or no byte has come for long, the title and the
/// reason are shown; where the user gives up, nothing is. The work itself goes on all the same: what comes late is
/// there the next time. True once it is done.
Task<bool> Attend(std::string title, Task<> work);

/// Attends to work with a result; none unless it is done.
template <class T> Task<std::optional<T>> Attend(std::string title, Task<T> work) {
    const auto result = MakeShared<std::optional<T>>();
    const auto keep = [](Task<T> work, Shared<std::optional<T>> result) -> Task<> {
        *result = co_await std::move(work);
    };
    if (!co_await Attend(std::move(title), keep(std::move(work), result))) co_return std::nullopt;
    co_return std::move(*result);
}

/// What the user hears of a change: titles in content/texts. That of a late one also has a "-detail".
struct ChangeTexts {
    std::string done, failed, late;
};

/// For what is sent or deleted. It cannot be called back: after some seconds, or when the user wants to go on, it is
/// said to be on its way, and how it ends is told whenever it does. Only its own user hears of it.
Task<Stored> AttendChange(ChangeTexts texts, Task<> change);
/// For whoever asks for a change that is still on its way: it is said until that has ended.
void SayLate(const std::string& late);
/// Some change of the present user's has not ended yet.
bool IsChangeOnItsWay();
