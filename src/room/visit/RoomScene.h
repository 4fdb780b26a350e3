#pragma once
#include "core/Common.h"

namespace engine {
class Pack;
}
class PatchSO;
class RoomSceneHost;

/// The room's scene, which is loaded beside the main one, and the pictures that its cameras take. It stands on the
/// object of the hub, in both generations. Leaving a room only hides its scene: it is unloaded when another is wanted.
class RoomScene : public Component {
public:
    static RoomScene& Of(const RoomSceneHost& hub);

    bool additiveSceneLoaded = false;  ///< also while it is hidden
    std::string activeRoomScene;       ///< its path
    std::string scene_key;             ///< the selection that it was loaded for

    /// Starts loading the scene out of an open pack, or shows the loaded one again where it is the same room of the
    /// same user and catalogue. `additiveSceneLoaded` tells when that scene is there.
    void LoadAdditiveScene(Shared<engine::Pack> pack, std::string path, std::string key);
    /// Shows that scene of the pack. It fails where the scene cannot be loaded.
    Task<> ShowRoomScene(Shared<engine::Pack> pack, std::string path, std::string key);
    /// Loads one of the application's own scenes, whatever is loaded already.
    Task<> LoadSceneByName(std::string name);
    void UnLoadAdditiveScene();
    void HideActiveScene();

    void OpenMainCam();
    /// Lets a camera draw one frame into its target texture.
    void RenderTextureWithCamera(Ref<GameObject> camera);
    /// Gives the room a moment to settle, then lets each camera draw its picture.
    Task<> TakePictures(List<Ref<GameObject>> cameras);
    /// Lets the four export cameras draw their pictures.
    Task<> TakeExportPictures();

    OPERATIONS(Component, HideActiveScene, OpenMainCam)

protected:
    RoomSceneHost& Host() const;
    virtual void ReportSceneChange(const std::string& what, const std::string& path) const;

private:
    Task<> Unload();
    Task<> Load(Shared<engine::Pack> pack, std::string path);

    Ref<GameObject> scene;
    std::optional<std::string> sceneOwner;
    Shared<PatchSO> sceneCatalogue;  ///< a newer one may lack what the scene shows
};
