#include "ui/widgets/UiAnimations.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Canvas.h"

static const engine::Known<AnimationUi> knownSteps;
static const engine::Known<UIFadeAnimation> knownFade;

void AnimationUi::ChangeAnimation(int count) {
    if (count != 0 && count != 1) return;
    animUi[count]->SetBool("IsMoveOut", true);
    animUi[count + 1]->SetBool("IsMoveUp", true);
}

void UIFadeAnimation::updateColor(float val) {
    canvasGroup->SetAlpha(val);
    Log("Fading");
}
