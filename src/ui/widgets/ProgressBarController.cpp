#include "ui/widgets/ProgressBarController.h"

#include "engine/ui/Progress.h"
#include "engine/ui/Text.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ProgressBarController> known;

void ProgressBarController::SetProgress() {
    if (progress_text) progress_text->SetEnabled(enableProgressText);
}

void ProgressBarController::OnUpdate() {
    constexpr double beforeWayOut = 5;  // seconds
    if (wayOut && holders) wayOut->SetActive(engine::GameTime() - shownAt > beforeWayOut);
}

void ProgressBarController::Hold() {
    if (++holders > 1) return;
    shownAt = engine::GameTime();
    if (wayOut) wayOut->SetActive(false);
    ShowProgress();
}

void ProgressBarController::Release() {
    if (--holders == 0) HideProgress();
}

void ProgressBarController::ShowProgress() {
    // It is still full from the last batch. One that is running sets it again before it is drawn.
    if (progressBar && !progressBar->IsActiveInTree()) progressBar->Find<engine::Progress>()->SetValue(0);
    for (const auto& child : Owner().ChildList()) child->SetActive(true);
}

void ProgressBarController::HideProgress() {
    for (const auto& child : Owner().ChildList()) child->SetActive(false);
}

}  // namespace Zimbrel_Zaduv
