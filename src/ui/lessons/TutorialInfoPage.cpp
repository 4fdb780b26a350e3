#include "ui/lessons/TutorialInfoPage.h"

#include "engine/ui/Image.h"
#include "engine/ui/Progress.h"
#include "engine/ui/Text.h"
#include "ui/lessons/Tutorial3DPages.h"

static const engine::Known<Move3DTutorialInfoPage> knownMove;
static const engine::Known<Rotate3DTutorialInfoPage> knownRotate;
static const engine::Known<Zoom3DTutorialInfoPage> knownZoom;
static const engine::Known<MoveFurniture3DTutorialInfoPage> knownMoveFurniture;
static const engine::Known<Rotate1Furniture3DTutorialInfoPage> knownDragHandle;
static const engine::Known<Rotate2Furniture3DTutorialInfoPage> knownTapHandle;
static const engine::Known<ChangeMaterial1TutorialInfoPage> knownPaintOne;
static const engine::Known<ChangeMaterial2TutorialInfoPage> knownPaintAll;

namespace {

constexpr double secondsToEnjoy = 0.75;  ///< a reached goal stays in sight this long
constexpr float easingRate = 15;         ///< a second

/// It arrives in the end, so that the screen can come to rest.
float Ease(float from, float to) {
    const float next = std::lerp(from, to, std::clamp(engine::SmoothDeltaTime() * easingRate, 0.f, 1.f));
    return std::abs(to - next) < 0.001f ? to : next;
}

}  // namespace

void Movement3DTutorialInfoPage::Count(bool isDone) {
    if (isDone && action_count < action_goal) tutorial_pass = ++action_count == action_goal;
}

void Movement3DTutorialInfoPage::OnUpdate() {
    if (!tutorial_start) return;
    tutorial_progressor->SetValue(Ease(tutorial_progressor->Value(), float(action_count) / float(action_goal)));
    engine::Image& fill = *bg_image->Find<engine::Image>();
    fill.SetFillAmount(action_count == action_goal ? Ease(fill.FillAmount(), 1) : 0);
    if (tutorial_pass && !std::exchange(tutorial_finished, true)) Start(PassTutorial());
}

Task<> Movement3DTutorialInfoPage::PassTutorial() {
    co_await Seconds(secondsToEnjoy);
    if (IsGone()) co_return;
    tutorialPage->NextPage();
    ResetTutorial();
}

void Movement3DTutorialInfoPage::ResetTutorial() {
    action_count = 0;
    TutorialInfoPage::ResetTutorial();
}

void Move3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Mode3DTutorialPage>()->isMove); }
void Rotate3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Mode3DTutorialPage>()->isRotate); }
void Zoom3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Mode3DTutorialPage>()->isZoom); }
void MoveFurniture3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Furniture3DTutorialPage>()->isMove); }
void Rotate1Furniture3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Furniture3DTutorialPage>()->isRotate1); }
void Rotate2Furniture3DTutorialInfoPage::DoTutorial() { Count(tutorialPage.As<Furniture3DTutorialPage>()->isRotate2); }

void ChangeMaterial1TutorialInfoPage::DoTutorial() {
    Count(tutorialPage.As<Material3DTutorialPage>()->isChangeMaterial1);
}

void ChangeMaterial2TutorialInfoPage::DoTutorial() {
    Count(tutorialPage.As<Material3DTutorialPage>()->isChangeMaterial2);
}
