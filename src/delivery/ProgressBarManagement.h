#pragma once
#include "delivery/TransferQueue.h"
#include "ui/widgets/ProgressBarController.h"

namespace Zimbrel_Zaduv {

/// Shows on its bars how far the running downloads and uploads have come: the mean of the files' shares, whatever their
/// sizes, and the megabytes of the downloads. Each queue keeps its own lists; here they are only summed.
class ProgressBarManagement : public Component {
public:
    static inline Ref<ProgressBarManagement> instance;

    List<Ref<ProgressBarController>> progressBars;  ///< those that show the share and the text
    Ref<ProgressBarController> current_progress, progress_update, progress_room;
    Ref<ProgressBarController> progress_panel;  ///< screens show and hide it around their own loading
    Ref<ProgressBarController> progress_aws;    ///< shown around work in object storage

    // As of the last frame in which a queue was at work.
    float progressTotal = 0;
    float value = 0;  ///< 0 to 1
    float totalByte = 0, downloadByte = 0;
    float time = 0;  ///< seconds of the running batch

    /// Counts that queue in, for as long as it is there.
    void Follow(Ref<TransferQueue> queue);
    /// A queue is idle again. The bars keep their value, which is 1 after a complete batch.
    void EndBatch(bool isComplete);
    bool IsDonwloading() const;

    void StartProgressBar();
    void ResetProgress();
    void SetProgressValue(float share);
    void SetProgressText(const std::string& text);
    void SetProgress();
    void ShowProgress();
    void HideProgress();
    void DebugTime() { time = 0; }
    static double ConvertBytesToMegabytes(float bytes) { return bytes / 1024 / 1024; }

    void OnCreate() override { SetProgress(); }
    void OnLateUpdate() override;
    MORE_FIELDS(Component, current_progress, progressBars, progress_update, progress_panel, progress_room, progress_aws)
    OPERATIONS(Component, StartProgressBar, ShowProgress, HideProgress)

private:
    List<Ref<TransferQueue>> queues;
};

}  // namespace Zimbrel_Zaduv
