#pragma once

/// Of a list or a page that is built when it is first shown, and again when it is shown after its source has changed:
///
///     store->changed.Add(this, [this] { state.isUpdated = true; });
///     void Open() { if (state.BeginBuild()) Build(); }
struct BuildState {
    bool isCreated = false;
    bool isUpdated = false;  ///< its source has changed since

    bool IsDue() const { return !isCreated || isUpdated; }
    /// Whether it must be built now. From here on it counts as built, so a change during the build is not lost.
    bool BeginBuild() {
        const bool wasDue = IsDue();
        *this = {.isCreated = true};
        return wasDue;
    }
    void Forget() { *this = {}; }  ///< the build has failed, or it was another user's
};
