#include "core/records/RoomAssets.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Phrase.h"

static const engine::KnownAsset<HouseUISO> knownPlan;
static const engine::KnownAsset<CameraInfoSO> knownCameras;
static const engine::KnownAsset<RoomMaterialInfoSO> knownRoomMaterials;
static const engine::KnownAsset<FloorMaterialSO> knownFloors;
static const engine::KnownAsset<WallMaterialSO> knownWalls;
static const engine::KnownAsset<CurtainSO> knownCurtains;
static const engine::KnownAsset<MaterialSO> knownRecipes;
static const engine::KnownAsset<CullingMaskSO> knownMasks;
static const engine::KnownAsset<JsonDefaultSO> knownDefaults;

const Shared<engine::Sprite>& JsonPanelFloor::ImageOf(bool isMirrored) const {
    const bool isThai = engine::CurrentLanguage() == engine::Language::Thai && image_th;
    const Shared<engine::Sprite>& mirrored = isThai ? image_mirrored_th : image_mirrored;
    return isMirrored && mirrored ? mirrored : isThai ? image_th : image;
}
