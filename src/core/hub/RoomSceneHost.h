#pragma once
#include "core/Common.h"

class AppState;
class AssetStore;
class RoomController;
class SignedInUser;

/// What the room asks of the hub that has opened it: whatever differs between the generations.
class RoomSceneHost : public Component {
public:
    /// The hub of the latest load, or else the first that was made.
    static Ref<RoomSceneHost> Active();
    void BecomeActive();

    Ref<GameObject> player360;           ///< the rig of the headset and 360 modes
    std::string catalog_mode;            ///< how the room is seen: "Floor", "Wall" or "3D"
    Ref<RoomController> roomController;  ///< enters itself when it sets the room up

    // This generation's managers.
    virtual AppState& State() const = 0;
    virtual SignedInUser& User() const = 0;
    virtual AssetStore& Store() const = 0;

    /// Sends a screen event. One that nothing answers changes nothing.
    virtual void CallEvent(const std::string& eventStr) = 0;
    /// Notes how the room is seen.
    virtual void SetMode(const std::string& mode_key) { catalog_mode = mode_key; }
    /// Keeps taps away while the room is at work.
    virtual void ShowBusy(bool isShown) = 0;

    void OnCreate() override;

    MORE_FIELDS(Component, catalog_mode, player360)
};
