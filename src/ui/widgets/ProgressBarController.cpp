#include "ui/widgets/ProgressBarController.h"

#include "engine/ui/Progress.h"
#include "engine/ui/Text.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ProgressBarController> known;

void ProgressBarController::SetProgress() {
    if (progress_text) progress_text->SetEnabled(enableProgressText);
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
