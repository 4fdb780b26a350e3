#include "room/visit/RoomScene.h"

#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "core/state/SignedInUser.h"
#include "engine/device/Process.h"
#include "engine/pictures/Camera.h"
#include "engine/scenes/Scenes.h"
#include "engine/tasks/Background.h"
#include "room/scene/CamerasController.h"
#include "room/scene/FreeSight.h"
#include "room/scene/RoomController.h"

static const engine::Known<RoomScene> known;

RoomScene& RoomScene::Of(const RoomSceneHost& hub) { return *hub.Owner().FindOrAdd<RoomScene>(); }

RoomSceneHost& RoomScene::Host() const { return *Owner().Find<RoomSceneHost>(); }

void RoomScene::ReportSceneChange(const std::string& what, const std::string&) const { LogError("{}", what); }

/// The user whom the room is for. None where a room must not be used twice.
static std::optional<std::string> OwnerOfRoom(const RoomSceneHost& hub) {
    if (hub.User().isDemo) return std::nullopt;
    return hub.State().appDataKey.user_key;
}

void RoomScene::LoadAdditiveScene(Shared<engine::Pack> pack, std::string path, std::string key) {
    Start(ShowRoomScene(std::move(pack), std::move(path), std::move(key)));
}

Task<> RoomScene::ShowRoomScene(Shared<engine::Pack> pack, std::string path, std::string key) {
    Log("{} - >{}", scene_key, key);
    const RoomSceneHost& hub = Host();
    const std::optional<std::string> owner = OwnerOfRoom(hub);
    if (additiveSceneLoaded) {
        if (hub.roomController && scene_key == key && owner && owner == sceneOwner &&
            sceneCatalogue == hub.State().patch) {
            hub.roomController->SetActiveScene(true);
            co_return;
        }
        ReportSceneChange("LoadScene", path);
        co_await Unload();
    }
    scene_key = std::move(key);
    sceneOwner = owner;
    sceneCatalogue = hub.State().patch;
    co_await Load(std::move(pack), std::move(path));
}

void RoomScene::UnLoadAdditiveScene() { Start(Unload()); }

Task<> RoomScene::Unload() {
    ReportSceneChange("UnloadScene", activeRoomScene);
    additiveSceneLoaded = false;
    return engine::scenes::Unload(scene);
}

Task<> RoomScene::LoadSceneByName(std::string name) {
    Log("LoadScene");
    return Load(engine::scenes::BuiltIn(), std::move(name));
}

Task<> RoomScene::Load(Shared<engine::Pack> pack, std::string path) {
    Host().BecomeActive();
    activeRoomScene = path;
    scene = co_await engine::scenes::LoadAsync(std::move(pack), path);
    if (!scene) throw std::runtime_error("the scene " + path + " cannot be loaded");
    engine::scenes::SetActive(scene);
    Host().roomController = scene->FindInChildren<RoomController>(engine::Hidden::Include);
    additiveSceneLoaded = true;
}

void RoomScene::HideActiveScene() {
    Host().roomController->SetActiveScene(false);
    engine::RunInBackground(engine::GiveMemoryBack, [] {});
}

void RoomScene::OpenMainCam() { CamerasController::instance->OpenCamera(CamerasController::instance->mainCam); }

static Task<> DrawOneFrame(Ref<GameObject> camera) {
    Log("{} -> Open", camera->name);
    camera->SetActive(true);
    co_await NextFrame();
    const FreeSight sight(*camera->Find<engine::Camera>());
    camera->SetActive(false);  // which draws its picture
    Log("{} -> Close", camera->name);
}

void RoomScene::RenderTextureWithCamera(Ref<GameObject> camera) { Start(DrawOneFrame(camera)); }

Task<> RoomScene::TakePictures(List<Ref<GameObject>> cameras) {
    co_await Seconds(0.2);
    for (const Ref<GameObject> camera : cameras) RenderTextureWithCamera(camera);
    co_await Frames(10);
}

Task<> RoomScene::TakeExportPictures() {
    const CamerasController& cameras = *CamerasController::instance;
    return TakePictures({cameras.camEX1, cameras.camEX2, cameras.camEX3, cameras.camEX4});
}
