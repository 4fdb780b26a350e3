#pragma once
#include "delivery/DownloadQueue.h"

class ProgressBarController;

namespace Network_Zimbrel {

/// The download queue of the earlier screens: packs only, shown on one bar.
class NetworkManagement : public DownloadQueue {
public:
    NetworkManagement(int maxAsync, Ref<::ProgressBarController> progressBar);

    /// Screens point it at their own bar, at any time: a running batch moves over with its next report.
    Ref<::ProgressBarController> progressBar;

    void SetProgressBar(Ref<::ProgressBarController> bar) { progressBar = bar; }

private:
    void OnProgress(int slot) override;
    void OnBatchEnd(bool isComplete) override;

    Ref<::ProgressBarController> shownOn;
};

}  // namespace Network_Zimbrel
