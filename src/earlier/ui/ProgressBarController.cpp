/*
 * Drives a bar by the mean of the shares in progress, which are written from outside. OnLateUpdate
 * works it out anew each frame while enableProgress is set; the parts are shown or hidden only
 * when UpdateProgress is called.
 */
#include "earlier/ui/ProgressBarController.h"

#include "engine/ui/Progress.h"

#include <numeric>

static const engine::Known<ProgressBarController> known;

void ProgressBarController::OnStart() {
    time = 0;
    if (!enableProgress) ResetProgress();  // a bar may first be shown in the middle of a batch
}

void ProgressBarController::OnLateUpdate() {
    if (runBackground && overlay_white) overlay_white->SetActive(enableProgress);
    // An empty list would mean dividing by zero; the bar keeps its last value instead.
    if (!enableProgress || progress.empty()) return;
    time += engine::DeltaTime();
    progressTotal = std::accumulate(progress.begin(), progress.end(), 0.f);
    // Shares of 1, 0.5 and 0 give 0.5.
    SetValue(progressTotal / float(progress.size()));
}

void ProgressBarController::SetValue(float share) {
    value = share;
    progressBar->Find<engine::Progress>()->SetValue(share);
}

void ProgressBarController::ResetProgress() {
    progressTotal = 0;
    progress = {};
    progressTime = {};
    enableProgress = false;
    UpdateProgress();
}

void ProgressBarController::UpdateProgress() {
    ActiveObject(!runBackground && (enableProgress || !disableWhenNoProgress));
}

void ProgressBarController::ActiveObject(bool active) {
    for (const auto& child : Owner().ChildList()) child->SetActive(active);
}
