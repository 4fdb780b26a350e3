/*
 * Asks before a tour is begun or left, opens its room, and leads out again. Ask notes in
 * status_panel what Yes will mean, and ClickYes uses that up to start RunTutorial or
 * CloseTutorialFromBack. Once the room is open, isOn of TutorialManagement marks the tour as
 * running, and EndWithRoom watches it beside the tour. Reset is the common way back: it stops the
 * tours, logs out and leaves the room if one is open.
 */
#include "earlier/tours/TutorialPanel.h"

#include "core/records/PageAssets.h"
#include "delivery/Stored.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/Packs.h"
#include "earlier/screens/home/DataCardInfo.h"
#include "earlier/tours/RoomMainTutorialPanel.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"

static const engine::Known<TutorialPanel> known;

namespace {

constexpr double settlingTime = 1;  ///< seconds from the room's opening to the first step
constexpr double partingTime = 2;

engine::Phrase Words(const std::string& step_key) { return TourText("tutorial_panel", step_key); }

bool IsInRoom() { return ScreenController::instance->IsInRoom(); }

/// No page's tour plays any more, and none keeps anything lifted.
void StopGuiding() {
    // This also ends the wait in EndWithRoom, which then finds nothing left to stop.
    TutorialManagement::instance->isOn = false;
    TutorialManagement::instance->ResetState();
}

}  // namespace

// ---- The questions ----

Task<> TutorialPanel::LoadTexts() {
    const auto tours = TutorialManagement::instance;
    if (!tours->tutorialDicSO)
        tours->tutorialDicSO = co_await earlier::LoadRecord<TutorialDicSO>("tutorial/dictionary");
}

bool TutorialPanel::HasRoom() const { return DataCardInfo::CanShow({.data_key = data_key}); }

void TutorialPanel::SetText(const engine::Phrase& text) { text_middle->SetPhrase(text); }

void TutorialPanel::Ask(std::string status) {
    status_panel = std::move(status);
    // CloseTutorial hides the buttons, so each question has to show them again.
    bottom_panel->SetActive(true);
    drawer->Open();
}

Task<> TutorialPanel::OpenTutorial() {
    if (!HasRoom()) co_return setback("tours.no-house");
    try {
        co_await LoadTexts();
    } catch (const std::exception& error) {
        failure("tours.not-loaded", engine::TroubleOf(error));
        // The user has been told; the error still goes on to whoever awaits this, and no question
        // is asked.
        throw;
    }
    StatusText();
    Ask("enter");
}

void TutorialPanel::StatusText() {
    // The order matters: whether the room was changed is asked only once there is a room and its
    // page is ready.
    if (!ScreenController::instance->roomController) return SetText(Words("tutorial_4"));
    if (!RoomMainTutorialPanel::instance->isReady) return SetText(Words("tutorial_3"));
    SetText(Words(UserManagement::instance->roomChanged() ? "tutorial_1" : "tutorial_2"));
}

void TutorialPanel::ExitTutorial() {
    SetText(engine::PhraseOf("tours.ask-exit"));
    Ask("exit");
}

void TutorialPanel::ClickYes() {
    // Taking the status out makes a second tap on Yes do nothing while the drawer closes.
    const std::string status = std::exchange(status_panel, "");
    if (status == "enter") Start(RunTutorial());
    if (status != "exit") return;
    TutorialManagement::instance->ExitTutorial();
    Start(CloseTutorialFromBack());
}

// ---- Into the tour ----

Task<> TutorialPanel::RunTutorial() {
    drawer->Close();
    const auto hub = ScreenController::instance;
    // Ends a tour that may still run and leaves an open room before the new one is opened.
    Reset();
    // That is where the user stays if the tour's room cannot be opened.
    if (DataManagement::instance->state_app != STATE_APP::home) hub->CallEvent("Go Back Home");
    if (!co_await hub->OpenRoomFromHome(data_key, isDemo, ScreenController::Design::Default)) co_return;

    overlay_bg->SetActive(true);
    // Takes the cover away however the coroutine ends, and not before the tour has been started.
    const Finally uncover{[this] { overlay_bg->SetActive(false); }};
    co_await Seconds(settlingTime);
    // Has to be set before EndWithRoom starts, or its wait would be over at once.
    TutorialManagement::instance->isOn = true;
    TutorialManagement::instance->RunTutorial();
    Start(EndWithRoom());
}

/// Between two steps the top bar is in reach, and with it the way back and the log-out.
Task<> TutorialPanel::EndWithRoom() {
    co_await Until([] { return !TutorialManagement::instance->isOn || !IsInRoom(); });
    // Still on means that the room was left in the middle of the tour. Otherwise the tour was
    // ended elsewhere.
    if (TutorialManagement::instance->isOn) StopGuiding();
}

// ---- Out of it ----

Task<> TutorialPanel::CloseTutorial() {
    SetText(Words("tutorial_end"));
    bottom_panel->SetActive(false);
    drawer->Open();
    // Nobody can close the farewell during its two seconds; afterwards the drawer can be dismissed
    // again as usual.
    drawer->isDismissable = false;
    co_await Seconds(partingTime);
    drawer->isDismissable = true;
    drawer->Close();
    Reset();
}

Task<> TutorialPanel::CloseTutorialFromBack() {
    drawer->Close();
    overlay_bg->SetActive(true);
    // The cover stays until Reset is done, so no tap gets through on the way out.
    const Finally uncover{[this] { overlay_bg->SetActive(false); }};
    co_await Seconds(partingTime);
    Reset();
}

void TutorialPanel::Reset() {
    StopGuiding();
    // Asked before the log-out, so the answer cannot depend on what that does to the screen.
    const bool wasInRoom = IsInRoom();
    DataManagement::instance->Logout();
    if (!wasInRoom) return;
    UserManagement& user = *UserManagement::instance;
    user.backHome = user.exitRoom = true;
    user.ExitRoom();
}
