#include "earlier/delivery/NetworkManagement.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "earlier/ui/ProgressBarController.h"

namespace Network_Zimbrel {

NetworkManagement::NetworkManagement(int maxAsync, Ref<::ProgressBarController> progressBar)
    : DownloadQueue(maxAsync, ::SettingApp::instance->appInfo, ::DataManagement::instance), progressBar(progressBar) {
    if (progressBar) progressBar->ResetProgress();
}

void NetworkManagement::OnProgress(int slot) {
    if (shownOn && shownOn != progressBar) shownOn->ResetProgress();
    shownOn = progressBar;
    if (!shownOn) return;
    if (shownOn->progress.size() == slots.progress.size()) {
        shownOn->progress[slot] = slots.progress[slot];
        shownOn->progressTime[slot] = slots.progressTime[slot];
    } else {
        shownOn->progress = slots.progress;
        shownOn->progressTime = slots.progressTime;
    }
    if (!std::exchange(shownOn->enableProgress, true)) shownOn->UpdateProgress();
}

void NetworkManagement::OnBatchEnd(bool isComplete) {
    if (const auto bar = std::exchange(shownOn, nullptr)) {
        if (isComplete) bar->SetValue(1);
        bar->DebugTime();
        bar->ResetProgress();
    }
    DownloadQueue::OnBatchEnd(isComplete);
}

}  // namespace Network_Zimbrel
