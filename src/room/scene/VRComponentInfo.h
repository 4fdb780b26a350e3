#pragma once
#include "room/scene/Declarations.h"

namespace engine {
enum class Effort;
}
class PlayerController;

/// The room from within: the rig for a viewer headset, and the camera that takes 360 pictures.
class VRComponentInfo : public Component {
public:
    static inline Ref<VRComponentInfo> instance;
    static constexpr int panoramaWidth = 4096;  ///< pixels

    Ref<PlayerController> player;
    Ref<GameObject> playerVr;  ///< marks where the headset rig stands
    bool isPlayerModeVR = false;
    Ref<GameObject> playerVr_tmp;  ///< the headset rig, while it is in use
    Ref<GameObject> player360;     ///< shown only while it takes a picture
    Ref<engine::Camera> camera360;
    std::string filename360;  ///< without extension; nothing is exported while it is empty
    float fieldOfView = 45;
    Ref<GameObject> pointPlayer;
    Shared<engine::PostProcessingProfile> post_profile;

    void OpenVRMode();
    void CloseVRMode();
    /// OpenVRMode or CloseVRMode, without screen events and analytics.
    void ChangeToPlayerVR(bool on);
    void ActiveComponentVR(bool active);
    void SwitchMode(bool on);
    void SwitchToVR();
    Task<> SwitchTo2D();
    Routine StartXR();
    void StopXR();
    void EnterVR() { SwitchToVR(); }
    void ExitVR() { StopXR(); }
    /// The headset has finished starting.
    static bool _isVrModeEnabled();

    void SetPlayerPosition(Vector3 position, Vector3 eulerAngles);
    void SetPlayer360Position(Vector3 position, Vector3 eulerAngles);
    void SetFieldOfView(float degrees);
    void SetPostProcess(Shared<engine::PostProcessingProfile> profile);
    void ActivePostProcess(bool active);
    /// Writes the room as seen from `pointPlayer` into the data folder, as `filename360`.
    bool Export360View();
    /// Writes the room as `camera360` sees it all round. Where that fails it says no, and no older file is left at
    /// `path`.
    bool Export360View(const std::string& path);
    bool Export360View(const std::string& path, int width, engine::Effort effort);
    /// Writes what any camera sees all round, `width` pixels wide.
    static bool WritePanorama(engine::Camera& camera, int width, const std::string& path, engine::Effort effort);
    /// One flat picture, as CamerasController takes it.
    static void TakeScreenshot(Ref<engine::Camera> camera, Shared<engine::RenderTexture> renderTexture,
                               Vector2 resolution, const std::string& file_name);

    void OnUpdate() override;

    MORE_FIELDS(Component, player, playerVr, player360, camera360, filename360, fieldOfView, pointPlayer, post_profile)
    OPERATIONS(Component, OpenVRMode, CloseVRMode, ChangeToPlayerVR, EnterVR, ExitVR)

private:
    bool HasFileName() const;
    void SetMode(bool on);

    /// The room as the headset found it.
    bool wasCanvasShown = false, wasCameraShown = false, wasInputOn = false, wereWallsHiding = false;
};
