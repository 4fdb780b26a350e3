#pragma once
#include "engine/pictures/gpu/Marks.h"
#include "engine/pictures/gpu/StagePainter.h"

namespace engine {

/// The picture of the screen cameras, made so that a machine without a graphics card still follows the hand: quick
/// drafts while something moves, and at rest one good picture. That is drawn in strips, one a frame, and fades in when
/// it is whole.
class ScreenPicture {
public:
    ScreenPicture(Device& device, StagePainter& painter, Target& draft);

    /// Does one frame's work, in the size of `shown`. True where the picture has changed.
    bool Update(Stage& stage, std::span<const Shot> shots, const Target& shown);
    /// The good picture, at once. With the draft's meshes and surfaces it is as sharp, and takes a third of the time.
    void Finish(Stage& stage, std::span<const Shot> shots, const Target& shown, Effort effort);
    /// The picture is then in `draft`, and not in `shown`: enlarging it is left to the window, which saves a pass.
    bool IsDraft() const { return current == &draft; }
    /// What of the draft is new, after an Update that changed it.
    const Area& Redrawn() const { return redrawn; }
    bool IsAtRest() const { return !isOutdated && !isStandIn && !before; }
    /// The next picture has nothing to do with the last.
    void Forget();

private:
    using Clock = std::chrono::steady_clock;

    void Notice(const Stage& stage, std::span<const Shot> shots, const Target& shown);
    bool IsStill();
    void AwaitMove(Stage& stage, std::span<const Shot> shots, const Target& shown);
    void DrawDraft(Stage& stage, std::span<const Shot> wanted, const Target& shown);
    bool UpdateDraft(Stage& stage, std::span<const Shot> shots, const Target& shown);
    void FitDraftsTo(std::chrono::duration<float> took, const Target& shown);
    void DrawStrip(Stage& stage, std::span<const Shot> shots, const Target& shown, Effort effort);
    void Compose(const Stage& stage, std::span<const Shot> shots, const Target& shown);
    Target& Spare() { return current == &good[0] ? good[1] : good[0]; }

    Device& device;
    StagePainter& painter;
    Marks marks;
    Held<filament::MaterialInstance> fade;
    Target& draft;
    std::array<Target, 2> good;
    const Target *current = nullptr, *before = nullptr;  ///< `before` only during a fade

    Area marked, redrawn;  ///< of the draft

    std::uint64_t draftPrint = 0;  ///< of the views and the size that the draft was drawn for
    std::uint64_t motionPrint = 0, changes = 0, marksPrint = 0;
    bool hasMoved = false, hasChanged = false;  ///< since the last frame
    bool isMoveAwaited = false;                 ///< the draft is ready for the first step of what the finger is on
    bool isOutdated = true;                     ///< the good picture is not the present state
    bool isStandIn = false;                     ///< it is, but with the draft's meshes and surfaces
    Clock::time_point lastMotion, lastUntouched, outdatedSince, fadeBegan;
    int rowsDone = 0;
    std::chrono::duration<float> stripsTook{};

    // What this machine manages, learnt from the pictures so far.
    std::size_t draftStep = 2;
    float draftSeconds = 0, coarseness = 1;
    int strips = 2;
};

}  // namespace engine
