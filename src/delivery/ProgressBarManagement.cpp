#include "delivery/ProgressBarManagement.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/Progress.h"
#include "engine/ui/Text.h"

#include <cmath>

namespace Zimbrel_Zaduv {

static const engine::Known<ProgressBarManagement> known;

void ProgressBarManagement::Follow(Ref<TransferQueue> queue) {
    std::erase_if(queues, [&](const Ref<TransferQueue>& each) { return !each || each == queue; });
    queues.push_back(queue);
}

bool ProgressBarManagement::IsDonwloading() const {
    return std::ranges::any_of(queues,
                               [](const Ref<TransferQueue>& queue) { return queue && queue->slots.enableProgress; });
}

void ProgressBarManagement::EndBatch(bool isComplete) {
    if (IsDonwloading()) return;  // the bars go on with the other queue
    if (isComplete) SetProgressValue(1);
    StartProgressBar();
}

void ProgressBarManagement::OnLateUpdate() {
    // The room's page stays while the room is set up: a bar that rests there would look hung.
    if (progress_room) IsDonwloading() ? progress_room->ShowProgress() : progress_room->HideProgress();
    if (!IsDonwloading()) return;
    time += engine::DeltaTime();
    double shares = 0, expected = 0, received = 0;
    std::size_t files = 0;
    for (const Ref<TransferQueue>& queue : queues) {
        if (!queue) continue;
        const TransferProgress& slots = queue->slots;
        for (std::size_t slot = 0; slot < slots.progress.size(); ++slot, ++files) {
            shares += slots.progress[slot];
            expected += double(slots.listByte[slot]);
            received += slots.progressByte[slot];
        }
    }
    progressTotal = float(shares);
    totalByte = float(expected);
    downloadByte = float(received);

    const auto megabytes = [](float bytes) { return std::llrint(ConvertBytesToMegabytes(bytes)); };
    const std::string text = fmt::format("{} MB / {} MB", megabytes(downloadByte), megabytes(totalByte));
    SetProgressText(totalByte > 0 ? HelpTool::AddFontWeight(text, "500") : "");
    SetProgressValue(files > 0 ? progressTotal / float(files) : 0);
}

void ProgressBarManagement::StartProgressBar() {
    time = 0;
    ResetProgress();
}

void ProgressBarManagement::ResetProgress() {
    progressTotal = totalByte = downloadByte = 0;
    SetProgressText("");
}

void ProgressBarManagement::SetProgressValue(float share) {
    value = share;
    for (const auto& bar : progressBars)
        if (bar) bar->progressBar->Find<engine::Progress>()->SetValue(share);
}

void ProgressBarManagement::SetProgressText(const std::string& text) {
    for (const auto& bar : progressBars)
        if (bar && bar->progress_text) bar->progress_text->SetText(text);
}

void ProgressBarManagement::SetProgress() {
    for (const auto& bar : progressBars)
        if (bar) bar->SetProgress();
}

void ProgressBarManagement::ShowProgress() {
    for (const auto& child : Owner().ChildList()) child->SetActive(true);
}

void ProgressBarManagement::HideProgress() {
    for (const auto& child : Owner().ChildList()) child->SetActive(false);
}

}  // namespace Zimbrel_Zaduv
