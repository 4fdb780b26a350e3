#include "core/records/RoomAssets.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"

static const engine::KnownAsset<HouseUISO> knownPlan;
static const engine::KnownAsset<CameraInfoSO> knownCameras;
static const engine::KnownAsset<RoomMaterialInfoSO> knownRoomMaterials;
static const engine::KnownAsset<FloorMaterialSO> knownFloors;
static const engine::KnownAsset<WallMaterialSO> knownWalls;
static const engine::KnownAsset<CurtainSO> knownCurtains;
static const engine::KnownAsset<MaterialSO> knownRecipes;
static const engine::KnownAsset<CullingMaskSO> knownMasks;
static const engine::KnownAsset<JsonDefaultSO> knownDefaults;
