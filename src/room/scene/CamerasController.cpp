#include "room/scene/CamerasController.h"

#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "core/state/SettingApp.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/RenderTexture.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/FreeSight.h"
#include "room/scene/ModeController.h"
#include "room/scene/PlayerController.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"

using engine::Camera, engine::PostProcessingProfile, engine::RenderTexture;

static const engine::Known<CamerasController> known;
static const engine::Known<CanvasRoomController> knownCanvas;

namespace {

constexpr int wallViews = 4;

/// An effect of a profile, and where the scene's choice for it is remembered.
struct Effect {
    bool PostProcessingProfile::* isOn;
    bool JsonPostProcessing::* isWanted;
};

/// Those that cost time, and that only a render station keeps.
constexpr Effect costlyEffects[]{
    {&PostProcessingProfile::ambientOcclusion, &JsonPostProcessing::ambientOcclusion_enable},
    {&PostProcessingProfile::antialiasing, &JsonPostProcessing::antialiasing_enable},
    {&PostProcessingProfile::bloom, &JsonPostProcessing::bloom_enable},
    {&PostProcessingProfile::chromaticAberration, &JsonPostProcessing::chromaticAberration_enable},
    {&PostProcessingProfile::depthOfField, &JsonPostProcessing::depthOfField_enable},
    {&PostProcessingProfile::dithering, &JsonPostProcessing::dithering_enable},
    {&PostProcessingProfile::eyeAdaptation, &JsonPostProcessing::eyeAdaptation_enable},
    {&PostProcessingProfile::fog, &JsonPostProcessing::fog_enable},
    {&PostProcessingProfile::grain, &JsonPostProcessing::grain_enable},
    {&PostProcessingProfile::motionBlur, &JsonPostProcessing::motionBlur_enable},
    {&PostProcessingProfile::screenSpaceReflection, &JsonPostProcessing::screenSpaceReflection_enable},
    {&PostProcessingProfile::userLut, &JsonPostProcessing::userLut_enable},
    {&PostProcessingProfile::vignette, &JsonPostProcessing::vignette_enable},
};

bool NameContains(const GameObject& camera, std::string_view part) {
    return engine::Contains(engine::Lower(camera.name), part);
}

}  // namespace

void CamerasController::OnCreate() {
    dicRenderCamera.Clear();
    SetRenderTexture("p1", camEX1, rT1);
    SetRenderTexture("p2", camEX2, rT2);
    SetRenderTexture("p3", camEX3, rT3);
    SetRenderTexture("p4", camEX4, rT4);

    const Color background = Zimbrel_Zaduv::SettingApp::instance->color_1;
    for (int view = 0; view <= wallViews; ++view) ViewCamera(view)->Find<Camera>()->backgroundColor = background;
    camBG->Find<Camera>()->clearFlags = engine::ClearFlags::SolidColor;
    camBG->Find<Camera>()->backgroundColor = background;

    // Effects are switched off below, and the next room made of the same asset must find them as they were.
    const auto shared = std::exchange(post_profile, MakeShared<PostProcessingProfile>(*post_profile));
    GameObject& room = Owner().Parent() ? *Owner().Parent() : Owner();
    for (const auto& effects : room.FindAllInChildren<engine::PostProcessing>(engine::Hidden::Include))
        if (effects->profile == shared) effects->profile = post_profile;

    CameraViewSetup(true);
    CameraPreviewSetup(true);
    SetUp();
}

// ---- Render cameras ----

void CamerasController::SetRenderTexture(const std::string& key, Ref<GameObject> camera,
                                         Shared<RenderTexture> texture) {
    if (!camera) return;
    camera->Find<Camera>()->targetTexture = std::move(texture);
    dicRenderCamera.Add(key, camera);
}

void CamerasController::SetRenderTexture(const std::string& key, Shared<RenderTexture> texture) {
    if (const auto* camera = dicRenderCamera.Find(key)) (*camera)->Find<Camera>()->targetTexture = std::move(texture);
}

void CamerasController::SetRenderTexture(const std::string& key) {
    SetRenderTexture(key, key == "p1" ? rT1 : key == "p2" ? rT2 : key == "p3" ? rT3 : key == "p4" ? rT4 : nullptr);
}

List<std::string> CamerasController::PictureKeys() const {
    constexpr float most = 0.1f;  // of the first picture
    List<std::string> keys = dicRenderCamera.Keys();
    if (keys.size() < 2) return keys;
    const auto taken = [&](int key) {
        return ShareOfCloseProducts(*(*dicRenderCamera.Find(keys[key]))->Find<Camera>());
    };
    // What is added lands right before the first camera, and may still stand there.
    if (const float share = taken(0); share > most && share > taken(1)) std::swap(keys[0], keys[1]);
    return keys;
}

void CamerasController::OpenPreviewCamera() {
    for (const auto& camera : {mainCam, camW1, camW2, camW3, camW4, camBG, camEX2, camEX3, camEX4})
        if (camera) camera->SetActive(false);
    if (camEX1) camEX1->SetActive(true);
}

void CamerasController::TakeScreenshot(Ref<Camera> camera, Shared<RenderTexture> renderTexture, Vector2 resolution,
                                       const std::string& file_name, engine::Effort effort) {
    camera->Owner().SetActive(true);
    camera->targetTexture = renderTexture;
    const Finally end{[camera] {
        camera->targetTexture = nullptr;
        camera->Owner().SetActive(false);
    }};
    const FreeSight sight(*camera);
    camera->Render(effort);
    camera->targetTexture = nullptr;  // or reading it might have it drawn anew, with less effort
    engine::Picture picture = renderTexture->Pixels();
    const int width = int(resolution.x), height = int(resolution.y);
    if (width != picture.Width() || height != picture.Height())
        picture = picture.Cut(0, picture.Height() - height, width, height);
    engine::files::Write(file_name, picture.ToJpeg(engine::Picture::printQuality));
    Log("Screenshot saved.");
}

// ---- What the cameras see, and how ----

void CamerasController::CameraViewSetup(bool isSetup) {
    if (!isSetup) return;
    mainCam->Find<Camera>()->cullingMask = settingCullingMask->mainCamMask;
    for (int wall = 1; wall <= wallViews; ++wall)
        ViewCamera(wall)->Find<Camera>()->cullingMask = settingCullingMask->everythingMask;
}

void CamerasController::CameraPreviewSetup(bool isSetup) {
    if (!isSetup) return;
    for (const auto& [isOn, isWanted] : costlyEffects) jsonPostProcessing.*isWanted = *post_profile.*isOn;
    jsonPostProcessing.colorGrading_enable = post_profile->colorGrading;
    jsonPostProcessing.debugViews_enable = post_profile->debugViews;
    if (!Zimbrel_Zaduv::SettingApp::instance->appInfo->renderMode) PostProcessingEffectActive(false);
}

void CamerasController::PostProcessingEffectActive(bool isActive) {
    for (const auto& [isOn, isWanted] : costlyEffects) *post_profile.*isOn = isActive && jsonPostProcessing.*isWanted;
    post_profile->colorGrading = jsonPostProcessing.colorGrading_enable;
}

// ---- Poses ----

void CamerasController::SetUp() { Start(LoadPoses()); }

Task<> CamerasController::LoadPoses() {
    Log("SetUp!!");
    isPosed = false;
    const Finally end{[this] { isPosed = true; }};
    const std::string key = room_packs::Poses(RoomSceneHost::Active()->State().appDataKey);
    if (!IsPackListed(key)) co_return;
    cameraInfoSO = co_await LoadFirstOfPack<CameraInfoSO>(key);
    if (!IsGone()) SetUpCamera(cameraInfoSO);
}

void CamerasController::LoadCameraAsset() {
    if (cameraInfoSO) SetUpCamera(cameraInfoSO);
}

std::array<std::pair<const char*, Ref<GameObject>>, 9> CamerasController::PosedCameras() const {
    return {{{"top", mainCam},
             {"w1", camW1},
             {"w2", camW2},
             {"w3", camW3},
             {"w4", camW4},
             {"p1", camEX1},
             {"p2", camEX2},
             {"p3", camEX3},
             {"p4", camEX4}}};
}

void CamerasController::SetUpCamera(Shared<CameraInfoSO> poses) {
    Log("SetUp CamreaInfo SO!!");
    for (const auto& [key, camera] : PosedCameras()) SetCamComponent(camera, poses->jsonCamera.dicJsonCamera[key]);
}

void CamerasController::SetCamComponent(Ref<GameObject> camera, const JsonCameraComponent& pose) {
    if (!camera) return;
    camera->SetLocalPosition(pose.position);
    camera->SetEulerAngles(pose.rotation);
    camera->SetLocalScale(pose.scale);
    Camera& lens = *camera->Find<Camera>();
    lens.orthographic = pose.orthographic;
    lens.orthographicSize = pose.orthographicSize;
    lens.fieldOfView = pose.fieldOfView;
    lens.nearClipPlane = pose.nearClipPlane;
}

JsonCameraComponent CamerasController::GetCamComponent(Ref<GameObject> camera) {
    if (!camera) return {};
    const Camera& lens = *camera->Find<Camera>();
    return {.position = camera->LocalPosition(),
            .rotation = camera->EulerAngles(),
            .scale = camera->LocalScale(),
            .orthographic = lens.orthographic,
            .orthographicSize = lens.orthographicSize,
            .fieldOfView = lens.fieldOfView,
            .nearClipPlane = lens.nearClipPlane};
}

void CamerasController::SaveCameraAsset() {
    if (!cameraInfoSO) return;
    cameraInfoSO->jsonCamera = {};
    for (const auto& [key, camera] : PosedCameras())
        cameraInfoSO->jsonCamera.dicJsonCamera.Add(key, GetCamComponent(camera));
    Log("Done");
}

void CamerasController::FrameViews() {
    for (int view = 0; view <= wallViews; ++view) ViewCamera(view)->Find<CameraInfo>()->Reframe();
}

// ---- Who has the screen ----

Ref<GameObject> CamerasController::ViewCamera(int view) const {
    const std::array cameras{mainCam, camW1, camW2, camW3, camW4};
    return view >= 0 && view <= wallViews ? cameras[view] : nullptr;
}

void CamerasController::ActiveCamera(bool isActive) {
    // After pictures were taken in 3D the background camera is still the current one, and that is no view.
    if (isActive) ChangeCamera(currentCam == camBG ? mainCam : currentCam);
    else currentCam->SetActive(false);
}

void CamerasController::ChangeCamera(Ref<GameObject> target) {
    Log("Change Camera");
    CheckRoomCanvas(target);
    if (const auto left = currentCam->Find<CameraInfo>()) left->ResetWallLayer();
    std::exchange(currentCam, target)->SetActive(false);
    TouchController::instance->currentCamera = target->Find<Camera>();
    TouchController::instance->ResetCurrentITouchable(false);
    target->Find<CameraInfo>()->ChangeWallLayer();
    currentMask = target->Find<Camera>()->cullingMask;
    target->SetActive(true);
}

void CamerasController::OpenCamera(Ref<GameObject> target) {
    CheckRoomCanvas(target);
    currentCam->SetActive(false);
    previousCam = std::exchange(currentCam, target);
    target->SetActive(true);
}

void CamerasController::CheckRoomCanvas(Ref<GameObject> target) {
    RoomController::instance->canvas->SetActive(NameContains(*target, "top"));
}

bool CamerasController::IsTopView() const { return NameContains(*currentCam, "top"); }
bool CamerasController::IsSideView() const { return NameContains(*currentCam, "w"); }

void CamerasController::ChangeToPlayerCamera(bool isPlayerMode) {
    const bool active = !isPlayerMode;
    if (RoomSceneHost::Active()->catalog_mode == "3D") {
        const auto sides = ModeController::instance->directionComparison;
        sides->isOn = active;
        sides->Reset();
        Camera3DController::instance->ActiveCamera(active);
    } else {
        RoomController::instance->canvas->SetActive(active && IsTopView());
        currentCam->SetActive(active);
    }
    TouchController::instance->SetEnabled(active);
    player->ShowUI(isPlayerMode);
    this->isPlayerMode = isPlayerMode;
}
