#include "earlier/tours/HomeTutorialPanel.h"

#include "earlier/core/UserManagement.h"

using engine::PhraseOf;

static const engine::Known<HomeTutorialPanel> known;

void HomeTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return ProjectButton();
        case STATE_TUTORIAL::project_button: return FavoriteButton();
        case STATE_TUTORIAL::favorite_button: return SaveButton();
        case STATE_TUTORIAL::save_button: return demo_button->IsActive() ? Start(DemoButton()) : Reset();
        default: return Reset();
    }
}

void HomeTutorialPanel::ProjectButton() {
    Begin(STATE_TUTORIAL::project_button, "Show tutorial project button");
    PointAt(project_button, PhraseOf("tours.projects"), Tap::GoesOn);
}

void HomeTutorialPanel::FavoriteButton() {
    Begin(STATE_TUTORIAL::favorite_button, "Show tutorial favorite button");
    PointAt(favorite_button, PhraseOf("tours.favorites"), Tap::GoesOn);
}

void HomeTutorialPanel::SaveButton() {
    Begin(STATE_TUTORIAL::save_button);
    PointAt(save_button, PhraseOf("tours.saved"), Tap::GoesOn);
}

Task<> HomeTutorialPanel::DemoButton() {
    Begin(STATE_TUTORIAL::demo_button, "Show tutorial demo button");
    PointAt(demo_button, PhraseOf("tours.demo"));
    UserManagement::instance->isDemo = false;  // it stays set after a demo room has been left
    co_await WaitUntil([] { return UserManagement::instance->isDemo; });
    Play();
}

void HomeTutorialPanel::TapBeside() {
    if (state_tutorial != STATE_TUTORIAL::demo_button) Play();
}

/// The menu's lists outlast the tour.
void HomeTutorialPanel::Reset() {
    const bool wasReady = isReady;
    TourPanel::Reset();
    isReady = wasReady;
}
