/// Small components with which developers try one thing each. Most of them answer in the log.
#pragma once
#include "core/Common.h"
#include "engine/net/Database.h"

namespace engine {
class Camera;
class Image;
class InputField;
class RenderTexture;
class Scrollbar;
class Toggle;
}  // namespace engine
class PatchSO;
class SettingController;

/// Clears or lists the pictures below the objects tagged "Zeplin", which were taken over from design mock-ups.
class ZeplinManagement : public Component {
public:
    List<Ref<engine::Image>> listZeplinImage;  ///< whose pictures the last clearing removed
    List<Ref<engine::Image>> listActiveImage;  ///< that the last check found switched on

    void ClearZeplinImage();
    void CheckZeplinImage();

    OPERATIONS(Component, ClearZeplinImage, CheckZeplinImage)
};

class ExportCamera : public Component {
public:
    /// Writes the lower left part of the camera's picture as a JPEG, and leaves the camera off.
    static void TakeScreenshot(engine::Camera& camera, const Shared<engine::RenderTexture>& renderTexture,
                               Vector2 resolution, const engine::Path& file_name);
    /// What the screen's camera sees, through the one on this object, into "screenshot.jpg" in the data folder.
    void CaptureScreen();
    /// What the studio cameras of the open room see, into "studio-1.jpg" to "studio-4.jpg" there.
    Task<> CaptureStudio();

    OPERATIONS(Component, CaptureScreen, CaptureStudio)
};

/// Logs what happens to the children of a node.
class FirebaseSaveAs : public Component {
public:
    void Watch(const std::string& path);

    void OnDisable() override { listening = {}; }
    OPERATIONS(Component, Watch)

private:
    engine::Listening listening;
};

/// Times the loading of a catalogue pack, and says in every frame whether its own element is on the screen.
class TestAssetBundle : public Component {
public:
    std::string nameBundle = "project";  ///< in the data folder's "AssetBundles"
    std::string url;
    float time = 0;  ///< seconds since it started
    Shared<PatchSO> pSO;

    Task<> SetupProject();
    /// Logs the pack's content hash.
    Task<> loadAssetManifest();

    void OnStart() override;
    void OnUpdate() override;

    MORE_FIELDS(Component, nameBundle)
    OPERATIONS(Component, SetupProject, loadAssetManifest)

private:
    void FindPack();
    std::string Visibility() const;
};

/// Two lines in the log, five seconds apart.
class TestLogin : public Component {
public:
    Task<> Start();
    OPERATIONS(Component, Start)
};

/// Loads the application in the place of its own scene.
class TestSafeArea : public Component {
public:
    void OnStart() override;
};

/// Lets a scrollbar that is released glide to the nearest child of this object.
class SwipTest : public Component {
public:
    Ref<engine::Scrollbar> scrollbar;
    List<Ref<GameObject>> borad;  ///< the pages that Onclick goes through
    float scroll_pos = 0;         ///< where it was released
    int currentIndex = 0;
    bool isClick = false;

    void Onclick();
    void OnUpdate() override;

    MORE_FIELDS(Component, scrollbar, borad)
    OPERATIONS(Component, Onclick)
};

/// Edits how the 3D view's camera is moved.
class TestSettingPanel : public Component {
public:
    Ref<GameObject> setting_panel;
    Ref<engine::InputField> panningSpeedTouch_input, panningSpeedMouse_input;
    List<Ref<engine::Toggle>> handlings;  ///< one for each SettingController::Handling
    Ref<SettingController> settingController;

    void OpenPanel();
    void ClosePanel() { setting_panel->SetActive(false); }
    void SetPanningSpeed();
    void SetPanningSpeedEditor();

    MORE_FIELDS(Component, setting_panel, panningSpeedTouch_input, panningSpeedMouse_input, handlings)
    OPERATIONS(Component, OpenPanel, ClosePanel, SetPanningSpeed, SetPanningSpeedEditor)
};
