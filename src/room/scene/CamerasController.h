#pragma once
#include "core/records/RoomAssets.h"
#include "room/scene/Declarations.h"

namespace engine {
enum class Effort;
}
class PlayerController;

/// On the room's canvas: where new products land in the plan of a room with several floor levels.
class CanvasRoomController : public Component {
public:
    List<Ref<GameObject>> floors;  ///< one anchor a level
    MORE_FIELDS(Component, floors)
};

/// The fixed cameras of a room: the plan, the four wall views, the plain background and the four render cameras.
/// It knows which of plan and wall views is current, and hands the view to the walking visitor and back.
///
/// Views are told apart by their objects' names: the plan's contains "top", a wall's contains "w".
class CamerasController : public Component {
public:
    static inline Ref<CamerasController> instance;

    Ref<GameObject> mainCam;                         ///< the plan, pose "top"
    Ref<GameObject> camW1, camW2, camW3, camW4;      ///< poses "w1" to "w4"
    Ref<GameObject> camBG;                           ///< has the screen while render cameras work
    Ref<GameObject> camEX1, camEX2, camEX3, camEX4;  ///< poses "p1" to "p4"; each may be missing
    Shared<engine::RenderTexture> rT1, rT2, rT3, rT4;
    Ref<GameObject> currentCam;
    Ref<GameObject> previousCam;  ///< the one that OpenCamera replaced last
    Ref<PlayerController> player;
    engine::LayerMask currentMask;  ///< what the current camera sees
    bool isPlayerMode = false;      ///< the walking visitor has the view
    Shared<CullingMaskSO> settingCullingMask;
    Shared<engine::PostProcessingProfile> post_profile;
    Shared<CameraInfoSO> cameraInfoSO;
    std::string saveAsCam_key = "p1";  ///< the render camera that takes a saved design's picture
    Dictionary<std::string, Ref<GameObject>> dicRenderCamera;
    JsonPostProcessing jsonPostProcessing;  ///< the effects that the scene asks for
    bool isPosed = false;                   ///< the poses are applied, or there are none to be had

    /// Enters a render camera under its key.
    void SetRenderTexture(const std::string& key, Ref<GameObject> camera, Shared<engine::RenderTexture> texture);
    /// Lets a render camera draw into another texture.
    void SetRenderTexture(const std::string& key, Shared<engine::RenderTexture> texture);
    /// Gives a render camera its own texture back.
    void SetRenderTexture(const std::string& key);

    /// The render cameras' keys in the order of a design's pictures, whose first one stands for the design.
    List<std::string> PictureKeys() const;

    void CameraViewSetup(bool isSetup);
    /// Remembers the effects that the scene asks for. Only a render station keeps them on.
    void CameraPreviewSetup(bool isSetup);
    void PostProcessingEffectActive(bool isActive);
    void PostProcessingLow() { PostProcessingEffectActive(false); }
    void PostProcessingHigh() { PostProcessingEffectActive(true); }

    /// Starts loading the poses that the chosen house gives this room.
    void SetUp();
    void LoadCameraAsset();
    void SetUpCamera(Shared<CameraInfoSO> poses);
    static void SetCamComponent(Ref<GameObject> camera, const JsonCameraComponent& pose);
    static JsonCameraComponent GetCamComponent(Ref<GameObject> camera);
    /// Writes the nine present poses into `cameraInfoSO`.
    void SaveCameraAsset();
    /// Frames the plan and wall views from where they stand now: after they were posed and mirrored.
    void FrameViews();

    /// Switches the current camera off without forgetting it, or on again.
    void ActiveCamera(bool isActive);
    /// Changes to the plan or a wall view, with its walls' layers and the room's input.
    void ChangeCamera(Ref<GameObject> target);
    /// Only changes which camera has the screen.
    void OpenCamera(Ref<GameObject> target);
    /// The plan for 0, a wall's camera for 1 to 4, else none.
    Ref<GameObject> ViewCamera(int view) const;
    void CheckRoomCanvas(Ref<GameObject> target);
    bool IsTopView() const;
    bool IsSideView() const;
    void OpenPreviewCamera();
    void ChangeToPlayerCamera(bool isPlayerMode);
    /// Draws one picture and writes its lower left `resolution` pixels as a JPEG file.
    static void TakeScreenshot(Ref<engine::Camera> camera, Shared<engine::RenderTexture> renderTexture,
                               Vector2 resolution, const std::string& file_name, engine::Effort effort);

    /// The scene's fields link the cameras; this only says so.
    void LinkCamera() { Log("Done"); }

    void OnCreate() override;

    MORE_FIELDS(Component, mainCam, camW1, camW2, camW3, camW4, camBG, camEX1, camEX2, camEX3, camEX4, rT1, rT2, rT3,
                rT4, currentCam, settingCullingMask, post_profile, saveAsCam_key)
    OPERATIONS(Component, PostProcessingLow, PostProcessingHigh, ActiveCamera, ChangeCamera, OpenCamera,
               OpenPreviewCamera, ChangeToPlayerCamera)

private:
    Task<> LoadPoses();
    std::array<std::pair<const char*, Ref<GameObject>>, 9> PosedCameras() const;
};
