/*
 * Hides a scroll bar's handle when the view has rested for a while. A change of the bar's value
 * shows the handle and sets the timer back to zero; the update counts up and hides it once the
 * wait is over.
 */
#include "ui/widgets/ScrollEffect.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"

using engine::Image;

static const engine::Known<ScrollEffect> known;

void ScrollEffect::OnStart() {
    scrollRect = Owner().Find<engine::ScrollView>();
    // With two bars the vertical one is used, and the horizontal one stays as it is.
    scrollBar = scrollRect->verticalBar ? scrollRect->verticalBar : scrollRect->horizontalBar;
    // Disabled because the update would otherwise reach for a handle that was never set.
    if (!scrollBar) return SetEnabled(false);  // it scrolls without one
    if (const auto track = scrollBar->Owner().Find<Image>()) track->SetEnabled(false);
    scrollBar->valueChanged.Add(this, [this](float value) { ShowHandle(value); });
    handle = scrollBar->handle;
    handle->Find<Image>()->SetColor(handle_color);
}

void ScrollEffect::OnUpdate() {
    frameTimer += engine::DeltaTime();
    if (frameTimer > waitFrameTime) HideHandle();
}

void ScrollEffect::ShowHandle(float /*value*/) {
    frameTimer = 0;
    handle->Find<Image>()->SetEnabled(true);
}

void ScrollEffect::HideHandle() { handle->Find<Image>()->SetEnabled(false); }
