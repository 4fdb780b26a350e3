#include "engine/pictures/gpu/ScreenPicture.h"

#include "engine/pictures/gpu/Fingerprint.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

constexpr std::array draftScales{0.5f, 0.7f, 1.0f};
constexpr float slowDraft = 0.045f, quickDraft = 0.020f, usualDraft = 0.030f;  // seconds
constexpr float stripSeconds = 0.06f;
constexpr int mostStrips = 8;
constexpr auto stillBeforeRest = 180ms, longestWait = 700ms;
constexpr std::chrono::duration<float> fadeTime = 200ms;

}  // namespace

ScreenPicture::ScreenPicture(Device& device, Painter& painter)
    : device(device), painter(painter), marks(device), fade(device.InstanceOf("fade")), draftSeconds(usualDraft) {}

void ScreenPicture::Forget() {
    motionPrint = 0;
    current = before = nullptr;
    isOutdated = true;
}

void ScreenPicture::Notice(const Stage& stage, std::span<const Shot> shots, const Target& shown) {
    std::uint64_t print = Fingerprint(stage.Moves(), shown.width, shown.height);
    for (const Shot& shot : shots) print = Fingerprint(print, shot.Print());
    hasMoved = std::exchange(motionPrint, print) != print;
    hasChanged = std::exchange(changes, stage.Changes()) != stage.Changes() || hasMoved;
    if (!hasChanged) return;
    if (!std::exchange(isOutdated, true)) outdatedSince = Clock::now();
    rowsDone = 0;
}

bool ScreenPicture::Update(Stage& stage, std::span<const Shot> shots, const Target& shown) {
    Notice(stage, shots, shown);
    const Target* const showing = current;
    // A new colour or new light is worth waiting for the good picture, unless changes keep that from being finished.
    const bool isDrafted =
        hasMoved || (hasChanged && (current == &draft || Clock::now() - outdatedSince > longestWait));
    if (isDrafted) DrawDraft(stage, shots, shown);
    else if (isOutdated && !before && Clock::now() - lastMotion >= stillBeforeRest) DrawStrip(stage, shots, shown);

    const std::uint64_t print = Marks::Print();
    if (std::exchange(marksPrint, print) == print && !isDrafted && current == showing && !before) return false;
    Compose(stage, shots, shown);
    return true;
}

void ScreenPicture::Finish(Stage& stage, std::span<const Shot> shots, const Target& shown) {
    Notice(stage, shots, shown);
    before = nullptr;
    while (isOutdated) DrawStrip(stage, shots, shown);
    before = nullptr;
    marksPrint = Marks::Print();
    Compose(stage, shots, shown);
}

void ScreenPicture::DrawDraft(Stage& stage, std::span<const Shot> shots, const Target& shown) {
    const Clock::time_point began = Clock::now();
    const auto scaled = [&](int length) { return std::max(1, int(float(length) * draftScales[draftStep])); };
    device.Fit(draft, scaled(shown.width), scaled(shown.height), Target::ColorAndDepth);
    Painter::Sketch(stage, shots, draft);
    device.Finish();
    current = &draft;
    before = nullptr;
    if (hasMoved) lastMotion = Clock::now();

    const float took = std::chrono::duration<float>(Clock::now() - began).count();
    draftSeconds += (std::min(took, 2 * slowDraft) - draftSeconds) / 8;
    const std::size_t step = draftStep;
    if (draftSeconds > slowDraft && draftStep > 0) --draftStep;
    if (draftSeconds < quickDraft && draftStep + 1 < draftScales.size()) ++draftStep;
    if (draftStep != step) draftSeconds = usualDraft;
}

void ScreenPicture::DrawStrip(Stage& stage, std::span<const Shot> shots, const Target& shown) {
    const Clock::time_point began = Clock::now();
    if (rowsDone == 0) stripsTook = {};
    Target& next = Spare();
    device.Fit(next, shown.width, shown.height, Target::OnlyColor);
    // All strips are equally high, so that the painter keeps its tile: the last one reaches back.
    const int rows = (next.height + strips - 1) / strips;
    painter.PaintRows(stage, shots, Effort::Good, next, std::min(rowsDone, next.height - rows), rows);
    rowsDone += rows;
    stripsTook += Clock::now() - began;
    if (rowsDone < next.height) return;

    strips = std::clamp(int(std::ceil(stripsTook.count() / stripSeconds)), 1, std::min(strips * 2, mostStrips));
    before = std::exchange(current, &next);
    fadeBegan = Clock::now();
    isOutdated = false;
    rowsDone = 0;
}

void ScreenPicture::Compose(const Stage& stage, std::span<const Shot> shots, const Target& shown) {
    const float progress = before ? std::min((Clock::now() - fadeBegan) / fadeTime, 1.0f) : 1;
    if (progress == 1) before = nullptr;
    fade->setParameter("before", (before ? before : current)->color.get(), smoothSampler);
    fade->setParameter("after", current->color.get(), smoothSampler);
    fade->setParameter("progress", progress);
    device.Cover(shown, shown.Whole(), *fade);
    for (const Shot& shot : shots) marks.Draw(stage, shot, shown);
}

}  // namespace engine
