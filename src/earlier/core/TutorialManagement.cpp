#include "earlier/core/TutorialManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/tours/TutorialPanel.h"

static const engine::Known<TutorialManagement> known;

std::array<Ref<ITutorial>, 7> TutorialManagement::Tours() const {
    return {room_tutorial,    catalog_tutorial, menu_tutorial, wall_tutorial,
            preview_tutorial, vr_tutorial,      reset_tutorial};
}

void TutorialManagement::RunTutorial() {
    if (!isOn) return;
    const STATE_APP phase = DataManagement::instance->state_app;
    if (phase < STATE_APP::room_main) return;
    current_tutorial = Tours().at(int(phase) - int(STATE_APP::room_main));
    current_tutorial->Play();
}

void TutorialManagement::ResetState() {
    for (const Ref<ITutorial> tour : Tours()) tour->ResetState();
}

void TutorialManagement::ExitTutorial() {
    if (!isOn) return;
    LogError("Current tutorial exit");
    if (current_tutorial) current_tutorial->Exit();
    if (menu_tutorial) menu_tutorial->Exit();
}

void TutorialManagement::RunHomeTutorial() {
    home_tutorial->ResetState();
    home_tutorial->Play();
}
