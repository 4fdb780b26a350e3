#include "core/hub/Attend.h"

#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/device/Device.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Popup.h"

using Zimbrel_Zaduv::ProgressBarController, Zimbrel_Zaduv::ProgressBarManagement;

namespace {

// Seconds that a user waits.
constexpr double longestChange = 8;
constexpr double longestSilence = 60;  ///< for the next byte: a queue tries again meanwhile

enum class WaitEnd { Done, GivenUp, TooLong };

List<std::string> changing;  ///< the users of the changes that have not ended yet

/// None in the scenes of the stations, where nobody waits.
const ProgressBarManagement* Cards() {
    return ProgressBarManagement::instance ? &*ProgressBarManagement::instance : nullptr;
}

const std::string& PresentUser() { return Zimbrel_Zaduv::DataManagement::instance->appDataKey.user_key; }

Task<> EndOnce(std::function<bool()> isTooLong, engine::Answer<WaitEnd> end, std::stop_token isOver) {
    co_await Until(std::move(isTooLong), isOver);
    end.Give(WaitEnd::TooLong);
}

Task<> Report(Task<> work, engine::Answer<WaitEnd> end) {
    try {
        co_await std::move(work);
        end.Give(WaitEnd::Done);
    } catch (...) {  // a cancelled wait too: it ends for both
        end.Fail(std::current_exception());
    }
}

/// Throws the work's error, and Cancelled where its user signs out: the veil would cover the sign-in.
Task<WaitEnd> WaitBehind(Ref<ProgressBarController> card, std::function<bool()> isTooLong, Task<> work) {
    const Busy busy;
    const engine::Answer<WaitEnd> end;
    const engine::Subscription signOut = Zimbrel_Zaduv::UserManagement::userChanged.Subscribe(
        [end] { end.Fail(std::make_exception_ptr(engine::Cancelled())); });
    engine::Subscription way;
    if (card) {
        way = card->givenUp.Subscribe([end] { end.Give(WaitEnd::GivenUp); });
        card->Hold();
    }
    const Finally release{[card] {
        if (card) card->Release();
    }};
    std::stop_source patience;
    const Finally stop{[&] { patience.request_stop(); }};
    Start(Report(std::move(work), end));
    Start(EndOnce(std::move(isTooLong), end, patience.get_token()));
    co_return co_await end;
}

/// How the change has ended, which its user is told.
Task<Stored> TellOutcome(ChangeTexts texts, Task<> change) {
    const std::string user = PresentUser();
    changing.push_back(user);
    const Finally end{[user] { changing.Remove(user); }};
    try {
        co_await std::move(change);
        if (user == PresentUser()) PopupManagement::instance->ShowResponsePopup(engine::Say(texts.done));
        co_return Stored::Yes;
    } catch (const std::exception& error) {
        LogError("{}: {}", texts.failed, error.what());
        if (user == PresentUser()) PopupManagement::instance->Tell(engine::Say(texts.failed), engine::TroubleOf(error));
    }
    co_return Stored::No;
}

Dictionary<std::string, Ref<engine::Popup>> lateness;  ///< what says that a change is late, by its text

/// Also takes away the word that the change is late, which is so no longer.
Task<> Keep(Task<Stored> change, Shared<Stored> outcome, std::string late) {
    *outcome = co_await std::move(change);
    if (const auto* popup = lateness.Find(late); popup && *popup) (*popup)->Hide();
}

}  // namespace

Task<bool> Attend(std::string title, Task<> work) {
    const auto isSilent = [begun = engine::GameTime()] {
        return engine::GameTime() > std::max(begun, TransferQueue::lastByte) + longestSilence;
    };
    engine::Trouble trouble;
    try {
        const WaitEnd end = co_await WaitBehind(Cards() ? Cards()->progress_panel : nullptr, isSilent, std::move(work));
        if (end != WaitEnd::TooLong) co_return end == WaitEnd::Done;
        trouble = engine::device::IsOnline() ? engine::Trouble::Silent : engine::Trouble::Offline;
        Log("Nobody waits any longer: {}", title);
    } catch (const std::exception& error) {
        LogError("{}: {}", title, error.what());
        trouble = engine::TroubleOf(error);
    }
    PopupManagement::instance->Tell(title, trouble);
    co_return false;
}

Task<Stored> AttendChange(ChangeTexts texts, Task<> change) {
    const std::string late = texts.late;
    const auto outcome = MakeShared<Stored>(Stored::NotYet);
    const auto isLate = [end = engine::GameTime() + longestChange] { return engine::GameTime() >= end; };
    co_await WaitBehind(Cards() ? Cards()->progress_aws : nullptr, isLate,
                        Keep(TellOutcome(std::move(texts), std::move(change)), outcome, late));
    if (*outcome == Stored::NotYet) SayLate(late);
    co_return *outcome;
}

void SayLate(const std::string& late) {
    if (const auto* popup = lateness.Find(late); popup && *popup) return;
    PopupManagement::instance->ShowResultPopup(engine::Say(late), engine::Say(late + "-detail"));
    lateness.Set(late, PopupManagement::instance->m_popup);
}

bool IsChangeOnItsWay() { return changing.Contains(PresentUser()); }
