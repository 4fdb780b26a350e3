/// What became of a write that somebody waits for.
///
///     if (co_await Confirm(node.SetRecord(record)) == Stored::Yes) popups->ShowResponsePopup(saved);
#pragma once
#include "core/Common.h"
#include "engine/net/Trouble.h"

enum class Stored {
    Yes,     ///< the server has it
    NotYet,  ///< it is still on its way, for as long as the program runs
    No       ///< it was refused or never begun, and has changed nothing
};

inline constexpr double usualWriteTime = 5;  ///< seconds after which a write counts as late

/// The user must hear of this. It names a title in content/texts, whose explanation has the same key and "-detail".
inline engine::Event<std::string> setback;
/// The user must hear of this, and the reason is known: that is the explanation.
inline engine::Event<std::string, engine::Trouble> failure;

/// Writes what must outlive the program, on another thread. Throws where the device does not take it. If the server
/// `isBehind` a while later too, the user is told, once until the device takes something again.
Task<> KeepOnDevice(engine::Path file, std::function<std::string()> content, std::function<bool()> isBehind);

/// Waits for a write, for `usualWriteTime` at most. Unless it is stored the user is told, also of a late refusal.
/// `ifLate` is what she hears of a late one, once for each outage: by itself, that it goes with the program.
Task<Stored> Confirm(Task<> write, std::string ifLate = "saving.late");
/// Ends when each write of this sign-in is answered, or known to be late.
Task<> AwaitNewWrites();
/// Some write of this sign-in has ended as NotYet, and has not been answered since: any, or one of which that was told.
bool AreWritesLate(std::string_view told = "");
