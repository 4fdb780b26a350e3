#include "room/scene/VRController.h"

#include "core/hub/RoomSceneHost.h"
#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/AssetStore.h"
#include "engine/device/Headset.h"
#include "engine/input/Input.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Graphic.h"
#include "room/editing/Editing.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/PlayerController.h"
#include "room/scene/RoomController.h"
#include "room/scene/VRComponentInfo.h"

static const engine::Known<VRController> known;

namespace {

constexpr int photoWidth = 8096;

Ref<PlayerController> Player() { return VRComponentInfo::instance ? VRComponentInfo::instance->player : nullptr; }

}  // namespace

void VRController::Open360Mode() {
    TouchController::instance->ResetCurrentITouchable(false);
    RoomController::instance->OffTranparentFloor();
    editing::PostRoomEvent("open", "360");
    const auto rig = CamerasController::instance;
    rig->ChangeToPlayerCamera(!rig->isPlayerMode);
    is360Mode = true;
    // Only what this device can do is offered.
    if (gyro_button) gyro_button->SetActive(engine::input.Attitude().has_value());
    if (headset_button) headset_button->SetActive(engine::Headset::Current().IsAvailable());
    RoomSceneHost::Active()->CallEvent("GoVirtualReality");
}

void VRController::Close360Mode() {
    const auto inside = VRComponentInfo::instance;
    if (inside && inside->isPlayerModeVR) inside->CloseVRMode();  // it waits in vain for its headset
    else if (EndWalk()) RoomSceneHost::Active()->CallEvent("BackRoom");
}

bool VRController::EndWalk() {
    if (!std::exchange(is360Mode, false)) return false;
    if (close_button) close_button->SetActive(true);
    const auto room = RoomController::instance;
    if (!room) return true;
    if (CamerasController::instance->isPlayerMode) CamerasController::instance->ChangeToPlayerCamera(false);
    room->OffTranparentFloor(room->currentFloorIndex);
    return true;
}

void VRController::OpenVRMode() {
    close_button->SetActive(false);
    VRComponentInfo::instance->OpenVRMode();
}

void VRController::RelocationPlayer() { Player()->RelocationPlayer(); }
void VRController::SwitchGyro() { Player()->SwitchGyro(); }
void VRController::OpenSideMenu() { RoomSceneHost::Active()->CallEvent("OpenSideMenu"); }

void VRController::ActiveArrow(bool isActive) {
    relocationImage->SetColor(isActive ? colorArrow_active : colorArrow_inactive);
}

std::string VRController::PhotoName(const std::string& project_key, const std::string& houseName) {
    const engine::DateTime now = engine::Now();
    std::string name = fmt::format("Zimbrel 360 Photo {}-{}-{}-{}", now.Format("dd-MM-yy", engine::MachineCulture()),
                                   engine::Upper(project_key), houseName, now.Format("HH:mm"));
    // The names come from the catalogue: they must not lead into another folder.
    std::ranges::replace_if(name, [](unsigned char c) { return c == ':' || c == '/' || c == '\\' || c < ' '; }, '-');
    return name + ".jpeg";
}

void VRController::Export360View() {
    if (!is360Mode) return static_cast<void>(VRComponentInfo::instance->Export360View());
    const std::string folder = RoomSceneHost::Active()->Store().appInfo->saveUrl + "/Render";
    Log("Path : {} is {}Exist", folder, engine::files::FolderExists(folder) ? "" : "not ");
    engine::files::MakeFolder(folder);

    const AppState& data = RoomSceneHost::Active()->State();
    const auto& house = data.Projects().dicJsonHouse[engine::Upper(data.appDataKey.house_key)];
    const std::string path = folder + "/" + PhotoName(data.appDataKey.project_key, house.houseNameEN);
    if (VRComponentInfo::WritePanorama(*Player()->camera->Find<engine::Camera>(), photoWidth, path,
                                       engine::Effort::Good))
        Log("360 render saved to {}", path);
}

void VRController::OnUpdate() {
    const auto player = Player();
    if (!player) return;
    ActiveArrow(player->Owner().Position() != RoomController::instance->pointPlayer->Position());
}
