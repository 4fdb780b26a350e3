#pragma once
#include "core/Common.h"

namespace engine {
class Pack;
}
class AppState;
class AssetStore;
class PatchSO;
class RoomController;
class SignedInUser;

/// What the navigation hubs of both generations do with the room's scene, which is loaded beside the main one.
/// Leaving a room only hides its scene: it is unloaded when another is wanted.
class RoomSceneHost : public Component {
public:
    /// The hub that the room asks for whatever differs between the generations: that of the latest load, or else the
    /// first that was made.
    static Ref<RoomSceneHost> Active();

    Ref<GameObject> player360;           ///< the rig of the headset and 360 modes
    bool additiveSceneLoaded = false;    ///< also while it is hidden
    std::string activeRoomScene;         ///< that scene's path
    std::string scene_key;               ///< the selection that it was loaded for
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

    /// Starts loading the scene out of an open pack, or shows the loaded one again where it is the same room of the
    /// same user and catalogue. `additiveSceneLoaded` tells when that scene is there.
    void LoadAdditiveScene(Shared<engine::Pack> pack, std::string path, std::string key);
    /// The same, for those who wait. It fails where the scene cannot be loaded.
    Task<> ShowRoomScene(Shared<engine::Pack> pack, std::string path, std::string key);
    void UnLoadAdditiveScene();
    void HideActiveScene();
    void OpenMainCam();
    /// Lets a camera draw one frame into its target texture.
    void RenderTextureWithCamera(Ref<GameObject> camera);

    void OnCreate() override;

    MORE_FIELDS(Component, catalog_mode, player360)
    OPERATIONS(Component, HideActiveScene, OpenMainCam)

protected:
    /// The user whom the room is for. None where a room must not be used twice.
    virtual std::optional<std::string> RoomOwner() const = 0;
    virtual void ReportSceneChange(const std::string& what, const std::string& path) const = 0;

    /// Loads one of the application's own scenes, whatever is loaded already.
    Task<> LoadSceneByName(std::string name);
    /// Gives the room a moment to settle, then lets each camera draw its picture.
    Task<> TakePictures(List<Ref<GameObject>> cameras);
    /// The same with the four export cameras.
    Task<> TakeExportPictures();

private:
    Task<> Unload();
    Task<> Load(Shared<engine::Pack> pack, std::string path);

    Ref<GameObject> scene;
    std::optional<std::string> sceneOwner;
    Shared<PatchSO> sceneCatalogue;  ///< a newer one may lack what the scene shows
};
