#pragma once
#include "core/Common.h"

namespace engine {
class Animator;
class CanvasGroup;
}  // namespace engine

/// Steps through three animated parts: one moves out, and the next moves up.
class AnimationUi : public Component {
public:
    List<Ref<engine::Animator>> animUi;

    /// The step, 0 or 1.
    void ChangeAnimation(int count);

    MORE_FIELDS(Component, animUi)
    OPERATIONS(Component, ChangeAnimation)
};

/// Lets an animated value fade a group.
class UIFadeAnimation : public Component {
public:
    Ref<engine::CanvasGroup> canvasGroup;

    void updateColor(float val);

    MORE_FIELDS(Component, canvasGroup)
    OPERATIONS(Component, updateColor)
};
