/// Values that change over time.
#pragma once
#include "engine/ui/Graphic.h"

namespace engine {

/// Seconds that views, drawers, popups and pages take: 0.2, or none while transitions are skipped.
double TransitionTime();
bool AreTransitionsSkipped();
void SkipTransitions(bool skip);

enum class Ease { Linear, Out, InOut };
float Eased(Ease ease, float part);

/// Calls `show` once a frame with a part that rises to 1, also while the owner is hidden. It ends early when the owner
/// is gone, or when another animation of the same `value` of that owner starts: the last started decides. True: it came
/// to its end.
Task<bool> Animate(Ref<Object> owner, std::string value, double seconds, std::function<void(float)> show,
                   Ease ease = Ease::Out);
void StopAnimation(Ref<Object> owner, const std::string& value);
/// Whether any runs: a picture of the screen waits for that.
bool IsAnimating();

void AnimateColor(Graphic& graphic, Color to, double seconds);
void AnimateAnchoredX(Element& element, float to, double seconds);

}  // namespace engine
