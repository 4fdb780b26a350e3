#include "engine/pictures/gpu/ScreenPicture.h"

#include "engine/input/Input.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/gpu/Fingerprint.h"
#include "engine/pictures/light/Parallel.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

constexpr std::array draftScales{0.25f, 0.35f, 0.5f, 0.7f, 1.0f};
constexpr float usualScale = 0.5f, fewestPixels = 140'000;  // below that scale, only large windows go
constexpr float slowDraft = 0.013f, quickDraft = 0.005f, usualDraft = 0.009f;  // seconds
constexpr float longestCounted = 0.044f, mostCoarseness = 4;
constexpr float patchMargin = 4;  // pixels, for the soft edge of a shadow
constexpr float stripSeconds = 0.06f;
constexpr int mostStrips = 8;
constexpr auto stillBeforeRest = 180ms, longestWait = 700ms;
constexpr auto pauseInGesture = 900ms, pauseAfterPress = 300ms;
constexpr std::chrono::duration<float> fadeTime = 200ms;

bool MayDraftAt(std::size_t step, const Target& shown) {
    const float scale = draftScales[step];
    return scale >= usualScale || float(shown.width * shown.height) * scale * scale >= fewestPixels;
}

}  // namespace

ScreenPicture::ScreenPicture(Device& device, StagePainter& painter, Target& draft)
    : device(device),
      painter(painter),
      marks(device),
      fade(device.InstanceOf("fade")),
      draft(draft),
      draftSeconds(usualDraft) {}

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
    const std::uint64_t print = Marks::Print();
    const bool hasNewMarks = std::exchange(marksPrint, print) != print;
    // A new colour or new light is worth waiting for the good picture, unless changes keep that from being finished.
    const bool isDrafted = hasMoved || (hasChanged && (IsDraft() || Clock::now() - outdatedSince > longestWait));
    if (isDrafted || (IsDraft() && hasNewMarks)) DrawDraft(stage, shots, shown);
    if (!isDrafted) AwaitMove(stage, shots, shown);
    const bool wantsBetter = isOutdated || (isStandIn && stage.IsLightIdle());
    // The shadows have a frame of their own: a hand that moves meanwhile waits for one piece of work, not for two.
    if (IsStill() && !isDrafted && wantsBetter && !before) {
        if (stage.DrawShadows(Effort::Good)) device.Finish();
        else DrawStrip(stage, shots, shown, Effort::Good);
    }

    if (!hasNewMarks && !isDrafted && current == showing && !before) return false;
    if (!IsDraft()) Compose(stage, shots, shown);
    return true;
}

/// A finger that has just come down, or that pauses in a gesture, will move on.
bool ScreenPicture::IsStill() {
    const Clock::time_point now = Clock::now();
    if (!input.Touches().empty()) return now - lastMotion >= pauseInGesture && now - lastUntouched >= pauseAfterPress;
    lastUntouched = now;
    return now - lastMotion >= stillBeforeRest;
}

void ScreenPicture::Finish(Stage& stage, std::span<const Shot> shots, const Target& shown, Effort effort) {
    Notice(stage, shots, shown);
    before = nullptr;
    isOutdated |= isStandIn && effort != Effort::Draft;
    if (effort == Effort::Draft) rowsDone = 0;
    while (isOutdated) DrawStrip(stage, shots, shown, effort);
    before = nullptr;
    marksPrint = Marks::Print();
    Compose(stage, shots, shown);
}

/// A finger on an outlined piece is about to move it. Most of what its first step will show is drawn before that.
void ScreenPicture::AwaitMove(Stage& stage, std::span<const Shot> shots, const Target& shown) {
    if (input.Touches().empty()) isMoveAwaited = false;
    if (input.Touches().empty() || IsDraft() || std::exchange(isMoveAwaited, true)) return;
    const Vector2 finger = input.Touches()[0].position, screen = display.Size();
    const glm::vec2 place = glm::vec2(finger.x / screen.x, finger.y / screen.y) * shown.Size();
    bool isOnPiece = false;
    for (const GameObject* piece : Marks::Outlined()) {
        Extent box;
        for (const MeshRenderer* renderer : ShownRenderersBelow(*piece))
            if (const Prop* prop = stage.PropOf(*renderer)) box.Include(prop->AsBody().Bounds());
        if (box.IsEmpty() || !shots.back().lens.AreaOf(box.Corners(), 0, shown.Size()).Has(place)) continue;
        stage.AwaitMoveOf(*piece);
        isOnPiece = true;
    }
    if (!isOnPiece) return;
    UpdateDraft(stage, shots, shown);
    marked = {};
    device.Finish();
}

void ScreenPicture::DrawDraft(Stage& stage, std::span<const Shot> wanted, const Target& shown) {
    const Clock::time_point began = Clock::now();
    if (hasMoved) coresWantedUntil = began + stillBeforeRest;
    std::vector<Shot> shots(wanted.begin(), wanted.end());
    const bool isPatched = UpdateDraft(stage, shots, shown);
    current = &draft;
    for (const Shot& shot : shots) marked = marked.Joined(marks.Draw(stage, shot, draft));
    redrawn = isPatched ? redrawn.Joined(marked) : draft.Whole();
    device.Finish();
    before = nullptr;
    if (hasMoved) lastMotion = Clock::now();
    if (!isPatched) FitDraftsTo(Clock::now() - began, shown);
}

/// While a piece is dragged, most of the last draft is still right: true where only `redrawn` was drawn anew.
bool ScreenPicture::UpdateDraft(Stage& stage, std::span<const Shot> wanted, const Target& shown) {
    std::vector<Shot> shots(wanted.begin(), wanted.end());
    for (Shot& shot : shots) shot.coarseness = coarseness;
    while (!MayDraftAt(draftStep, shown)) ++draftStep;
    const auto scaled = [&](int length) { return std::max(1, int(float(length) * draftScales[draftStep])); };
    device.Fit(draft, scaled(shown.width), scaled(shown.height), Target::ColorAndDepth);
    std::uint64_t print = Fingerprint(draft.width, draft.height);
    for (const Shot& shot : shots) print = Fingerprint(print, shot.Print());
    const auto stirred = stage.TakeStirred();
    redrawn = std::exchange(marked, {});
    if (std::exchange(draftPrint, print) != print || !stirred) {
        StagePainter::Sketch(stage, shots, draft);
        return false;
    }
    for (const Shot& shot : shots) redrawn = redrawn.Joined(shot.lens.AreaOf(*stirred, patchMargin, draft.Size()));
    for (const Shot& shot : shots)
        if (!redrawn.IsEmpty()) stage.Patch(shot, &shot == shots.data(), draft, redrawn);
    return true;
}

/// Fewer pixels first. Where that is not enough the triangles are too many, and the meshes give way.
void ScreenPicture::FitDraftsTo(std::chrono::duration<float> took, const Target& shown) {
    draftSeconds += (std::min(took.count(), longestCounted) - draftSeconds) / 8;
    if (draftSeconds > slowDraft && draftStep > 0 && MayDraftAt(draftStep - 1, shown)) --draftStep;
    else if (draftSeconds > slowDraft && coarseness < mostCoarseness) coarseness *= 2;
    else if (draftSeconds < usualDraft && coarseness > 1) coarseness /= 2;
    else if (draftSeconds < quickDraft && draftStep + 1 < draftScales.size()) ++draftStep;
    else return;
    draftSeconds = (usualDraft + slowDraft) / 2;
}

void ScreenPicture::DrawStrip(Stage& stage, std::span<const Shot> shots, const Target& shown, Effort effort) {
    const Clock::time_point began = Clock::now();
    if (rowsDone == 0) stripsTook = {};
    Target& next = Spare();
    device.Fit(next, shown.width, shown.height, Target::OnlyColor);
    // All strips are equally high, so that the painter keeps its tile: the last one reaches back.
    const int rows = (next.height + strips - 1) / strips;
    painter.PaintRows(stage, shots, effort, next, std::min(rowsDone, next.height - rows), rows);
    rowsDone += rows;
    stripsTook += Clock::now() - began;
    if (rowsDone < next.height) return;

    isStandIn = effort == Effort::Draft;
    if (!isStandIn)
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
