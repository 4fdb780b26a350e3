#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "engine/device/Process.h"
#include "engine/pictures/Camera.h"
#include "engine/scenes/Scenes.h"
#include "engine/tasks/Background.h"
#include "room/scene/CamerasController.h"
#include "room/scene/FreeSight.h"
#include "room/scene/RoomController.h"

static Ref<RoomSceneHost> activeHost;

Ref<RoomSceneHost> RoomSceneHost::Active() { return activeHost; }

void RoomSceneHost::OnCreate() {
    if (!activeHost) activeHost = this;
}

void RoomSceneHost::LoadAdditiveScene(Shared<engine::Pack> pack, std::string path, std::string key) {
    Start(ShowRoomScene(std::move(pack), std::move(path), std::move(key)));
}

Task<> RoomSceneHost::ShowRoomScene(Shared<engine::Pack> pack, std::string path, std::string key) {
    Log("{} - >{}", scene_key, key);
    const std::optional<std::string> owner = RoomOwner();
    if (additiveSceneLoaded) {
        if (roomController && scene_key == key && owner && owner == sceneOwner && sceneCatalogue == State().patch) {
            roomController->SetActiveScene(true);
            co_return;
        }
        ReportSceneChange("LoadScene", path);
        co_await Unload();
    }
    scene_key = std::move(key);
    sceneOwner = owner;
    sceneCatalogue = State().patch;
    co_await Load(std::move(pack), std::move(path));
}

void RoomSceneHost::UnLoadAdditiveScene() { Start(Unload()); }

Task<> RoomSceneHost::Unload() {
    ReportSceneChange("UnloadScene", activeRoomScene);
    additiveSceneLoaded = false;
    return engine::scenes::Unload(scene);
}

Task<> RoomSceneHost::LoadSceneByName(std::string name) {
    Log("LoadScene");
    return Load(engine::scenes::BuiltIn(), std::move(name));
}

Task<> RoomSceneHost::Load(Shared<engine::Pack> pack, std::string path) {
    activeHost = this;
    activeRoomScene = path;
    scene = co_await engine::scenes::LoadAsync(std::move(pack), path);
    if (!scene) throw std::runtime_error("the scene " + path + " cannot be loaded");
    engine::scenes::SetActive(scene);
    roomController = scene->FindInChildren<RoomController>(engine::Hidden::Include);
    additiveSceneLoaded = true;
}

void RoomSceneHost::HideActiveScene() {
    roomController->SetActiveScene(false);
    engine::RunInBackground(engine::GiveMemoryBack, [] {});
}

void RoomSceneHost::OpenMainCam() { CamerasController::instance->OpenCamera(CamerasController::instance->mainCam); }

static Task<> DrawOneFrame(Ref<GameObject> camera) {
    Log("{} -> Open", camera->name);
    camera->SetActive(true);
    co_await NextFrame();
    const FreeSight sight(*camera->Find<engine::Camera>());
    camera->SetActive(false);  // which draws its picture
    Log("{} -> Close", camera->name);
}

void RoomSceneHost::RenderTextureWithCamera(Ref<GameObject> camera) { Start(DrawOneFrame(camera)); }

Task<> RoomSceneHost::TakePictures(List<Ref<GameObject>> cameras) {
    co_await Seconds(0.2);
    for (const Ref<GameObject> camera : cameras) RenderTextureWithCamera(camera);
    co_await Frames(10);
}

Task<> RoomSceneHost::TakeExportPictures() {
    const CamerasController& cameras = *CamerasController::instance;
    return TakePictures({cameras.camEX1, cameras.camEX2, cameras.camEX3, cameras.camEX4});
}
