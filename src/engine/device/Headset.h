#pragma once
#include "engine/tasks/Task.h"

#include <memory>

namespace engine {

/// A viewer that a phone is put into, and that shows each eye its half of the screen.
/// As it stands it is the one of a machine that has none: it never starts. A port or a test puts its own in its place.
class Headset {
public:
    virtual ~Headset() = default;

    virtual bool IsAvailable() const { return false; }
    /// Makes it ready; false where that failed.
    virtual Task<bool> Initialize() { co_return false; }
    virtual bool IsInitialized() const { return false; }
    virtual void Deinitialize() {}
    /// The split picture, and the head's turning.
    virtual void Start() {}
    virtual void Stop() {}

    // The two buttons that it draws itself; true in the frame of a tap.
    virtual bool IsCloseTapped() const { return false; }
    virtual bool IsSettingsTapped() const { return false; }

    // The lenses of the viewer, which the user scans from its label.
    virtual void ScanViewer() {}
    virtual bool HasNewViewer() const { return false; }
    virtual void ReloadViewer() {}
    /// Every frame while it runs.
    virtual void FollowScreen() {}

    static Headset& Current();
    static void Use(std::unique_ptr<Headset> instead);  ///< none brings the stand-in back
};

}  // namespace engine
