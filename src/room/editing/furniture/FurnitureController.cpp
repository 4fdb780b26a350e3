#include "room/editing/furniture/FurnitureController.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ManagementInfo.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/records/Catalogue.h"
#include "core/state/AppState.h"
#include "core/state/SettingApp.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Phrase.h"
#include "room/editing/Editing.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/DirectionButton.h"
#include "room/editing/furniture/RotateButton.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"

using editing::Is3DView;

static const engine::Known<FurnitureController> known;

void FurnitureController::OnUpdate() {
    if (editing::KeyWentDown('C') && floorPrefab) CreateFurniture(floorPrefab, "");
    if (editing::KeyWentDown('V') && wallPrefab) CreateFurniture(wallPrefab, "");
    if (editing::KeyWentDown('X') || editing::KeyWentDown(engine::Key::Delete)) DeleteFurniture();
    if (editing::KeyWentDown(engine::Key::Escape)) TouchController::instance->ResetCurrentITouchable(false);
}

// ---- Placing a product of the catalogue ----

void FurnitureController::CreateFurniture(const Shared<engine::Prefab>& furniture, const std::string& sku) {
    if (!engine::IsRoomForMeshes())
        return PopupManagement::instance->ShowResultPopup(engine::Say("room.full"), engine::Say("room.full-detail"));
    editing::PostProductEvent("add", sku);
    const Mount mount = MountOf(sku);
    const bool isCeiling = mount == Mount::ceiling;
    const auto landing = FindLanding(mount);
    if (!landing) {
        PopupManagement::instance->ShowResultPopup(engine::Say("room.not-placed"),
                                                   engine::Say("room.not-placed-detail"));
        return;
    }

    // What was selected is settled before the new product is there, so that no design is stored with it half made.
    TouchController::instance->ResetCurrentITouchable(false);
    if (!isCeiling) Log("Hit when Create {}", landing->object->name);
    Log("Create furniture sku : {}", sku);
    if (Is3DView()) Log("Hit Layer Name : {}", landing->object->name);
    const auto product = Instantiate(*furniture, sku);
    product->defaultLayer = engine::LayerNamed(isCeiling ? layers::ceilingProduct : RestingLayer(mount));
    product->Owner().layer = product->defaultLayer;
    // The plan lets only the products of its present level be picked, and would turn this one see-through as it is
    // selected.
    product->floorIndex = RoomController::instance->currentFloorIndex;
    product->SetRecord({.name = HelpTool::NewKey()});

    if (isCeiling && !Is3DView()) {
        product->Owner().SetActive(false);
        WallsController::instance->OpenCeilingUI(drawObjects);
        return;
    }
    product->willCheckTriggerWhenInstatiate = true;
    UndoController::instance->edit.BeginNew(*product);
    product->OnSelect();
    LandInFreePlace(*product, *landing, SurfacesFor(mount));
    if (Is3DView()) CameraControllerPerspective::instance->BringIntoView(product->Owner().Position(), product->bounds);
    StartOn(*this, WaitForInstatiate(product));
}

FurnitureController::Mount FurnitureController::MountOf(const std::string& sku) {
    const auto& catalogue = RoomSceneHost::Active()->State().Products();
    const std::string& view = catalogue.dicProduct[sku].view.viewNameEN;
    return engine::Contains(view, "Floor")  ? Mount::floor
           : engine::Contains(view, "Wall") ? Mount::wall
                                            : Mount::ceiling;
}

std::string FurnitureController::RestingLayer(Mount mount) {
    if (Is3DView()) return mount == Mount::floor ? layers::floorProduct : layers::wallProduct;
    return TouchController::instance->currentCamera->Owner().Find<CameraInfo>()->wallGameEvent->name;
}

/// Where the screen shows what lies straight ahead: in its middle, unless the catalogue stands beside the room.
static Vector2 MiddleOf(const engine::Camera& camera) {
    const Vector2 size = engine::screen.Size();
    return {size.x * (0.5f - camera.lensShift.x), size.y * (0.5f - camera.lensShift.y)};
}

/// Through the middle of the view; in the plan of a room with several levels, through the present level's anchor.
engine::Ray FurnitureController::PlacementRay() {
    const engine::Camera& camera = *TouchController::instance->currentCamera;
    const RoomController& room = *RoomController::instance;
    const auto anchors = room.canvas ? room.canvas->Find<CanvasRoomController>() : nullptr;
    const bool isPlan = RoomSceneHost::Active()->catalog_mode == "Floor";
    if (!isPlan || WallsController::instance->floorLayerIndex < 1 || !anchors)
        return camera.ScreenPointToRay(MiddleOf(camera));

    const Vector3 anchor = camera.WorldToScreenPoint(anchors->floors[room.currentFloorIndex]->Position());
    return camera.ScreenPointToRay({anchor.x, anchor.y});
}

LayerMask FurnitureController::SurfacesFor(Mount mount) const {
    if (!Is3DView()) return layerMask;
    return mount == Mount::floor  ? perspectiveModeLayerMask_floor
           : mount == Mount::wall ? perspectiveModeLayerMask_wall
                                  : perspectiveModeLayerMask_ceiling;
}

std::optional<engine::RayHit> FurnitureController::FindLanding(Mount mount) {
    const LayerMask surfaces = SurfacesFor(mount);
    auto hit = engine::Raycast(PlacementRay(), editing::rayLength, surfaces);
    if (hit || !Is3DView()) return hit;
    const char* kind = mount == Mount::floor ? "Floor" : mount == Mount::wall ? "Wall" : "Ceiling";
    return engine::Raycast(DirectionComparison::instance->GetRay(kind), editing::rayLength, surfaces);
}

/// The places on these surfaces that the screen shows, those nearest to that one first. In 3D they go on beyond its
/// edges, for the camera follows. The plan shows one floor level, and through its openings others; walls go on over
/// all.
static List<engine::RayHit> PlacesAround(Vector3 middle, LayerMask surfaces) {
    constexpr float step = 40;  // layout units
    const engine::Camera& camera = *TouchController::instance->currentCamera;
    const Vector2 center = MiddleOf(camera), reach = engine::screen.Size() * (Is3DView() ? 1 : 0.4f);
    List<engine::RayHit> places;
    for (float x = -reach.x; x <= reach.x; x += step)
        for (float y = -reach.y; y <= reach.y; y += step) {
            const engine::Ray ray = camera.ScreenPointToRay(center + Vector2{x, y});
            const auto hit = engine::Raycast(ray, editing::rayLength, surfaces);
            const auto surface = hit && !Is3DView() ? hit->object->Find<WallGameObject>() : nullptr;
            const bool isElsewhere =
                surface && surface->isFloor && surface->floorIndex != RoomController::instance->currentFloorIndex;
            if (hit && !isElsewhere) places.push_back(*hit);
        }
    std::ranges::sort(places, {}, [=](const engine::RayHit& place) { return Distance(place.point, middle); });
    return places;
}

void FurnitureController::LandInFreePlace(FurnitureGameObject& product, const engine::RayHit& middle,
                                          LayerMask surfaces) {
    product.Land(middle);
    if (product.isAvailiable) return;
    const auto places = PlacesAround(middle.point, surfaces);
    const auto free = std::ranges::find_if(places, [&](const auto& place) { return product.StandsFreeOn(place); });
    product.Land(free == places.end() ? middle : *free);
}

Ref<FurnitureGameObject> FurnitureController::Instantiate(const engine::Prefab& furniture, const std::string& sku) {
    const Ref<GameObject> object = furniture.Instantiate(*RoomController::instance->furniture);
    const auto product = object->Find<FurnitureGameObject>();
    if (!product) {
        object->Destroy();
        throw std::runtime_error("the model of " + sku + " is no product");
    }
    product->product_sku = sku;
    if (editing::Managers(zaduv_info).settingApp->isOnProp) product->ShowProp();
    else product->HideProp();
    drawObjects = object;
    return product;
}

Routine FurnitureController::WaitForInstatiate(Ref<FurnitureGameObject> furniture) {
    co_await Seconds(0.25);
    CheckStateInstatiate(furniture);
}

void FurnitureController::CheckStateInstatiate(Ref<FurnitureGameObject> furniture) {
    // Deleted, cleared, turned or let go in the meantime, it has been dealt with.
    if (!furniture || !furniture->IsActive()) return;
    if (!furniture->willCheckTriggerWhenInstatiate) return;
    if (furniture->isHit || !furniture->isAvailiable || furniture->isClick) return Log("Die Init");
    Log("Alive Init");
    UndoController::instance->edit.Finish();
}

// ---- The products of a stored design ----

void FurnitureController::CreateFurnitureDefault(const Shared<engine::Prefab>& furniture, const std::string& sku,
                                                 Vector3 position, Vector3 eulerAngles, std::string layerName,
                                                 int floorIndex, const std::string& ceiling_key) {
    Log("Create furniture sku : {}, LayerName = {}", sku, layerName);
    if (Is3DView() && engine::Contains(layerName, "Wall")) layerName = layers::wallProduct;
    const auto product = Instantiate(*furniture, sku);
    const int layer = engine::LayerNamed(layerName);
    product->SetPlace({position, eulerAngles, layer >= 0 ? layer : product->defaultLayer, floorIndex, ceiling_key});
    product->ShowOutline(false);
    product->isAvailiable = true;

    const bool isCeiling = layerName == layers::ceilingProduct;
    if (isCeiling || !PredictCollisions(*product)) product->willCheckTriggerWhenInstatiate = false;
    if (isCeiling && !Is3DView()) WallsController::instance->CreateCeilingFurniture(ceiling_key, drawObjects);
}

bool FurnitureController::PredictCollisions(const FurnitureGameObject& furniture) const {
    std::size_t count = 0;
    for (const auto& box : furniture.Owner().FindAll<engine::BoxCollider>())
        count += engine::OverlapBox(*box, predictLayer).size();
    Log("Collider Count  {}", count);
    return count > 0;
}

Task<Shared<engine::Prefab>> FurnitureController::LoadFurniture(std::string sku) {
    return LoadFirstOfPack<engine::Prefab>(room_packs::Model(sku));
}

// ---- Taking products away ----

void FurnitureController::DeleteFurniture() {
    TouchController& touch = *TouchController::instance;
    const auto product = (touch.current ? touch.current : touch.current_ceiling).As<FurnitureGameObject>();
    if (!product) return;
    editing::PostProductEvent("delete", product->product_sku);

    // It goes from where it stood before this edit, and what has made way for it comes back.
    Edit& edit = UndoController::instance->edit;
    edit.TakeBack();
    touch.ResetCurrentITouchable(false);
    if (product->Owner().IsDestroyed()) return;  // it was new: nothing is left to undo
    edit.Begin(*product);
    product->Owner().SetActive(false);
    edit.Finish();
}

void FurnitureController::ClearFurniture() {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) {
        if (product->isSelect) HideUI();
        product->Owner().Destroy();
    }
}

// ---- The tools ----

void FurnitureController::ShowFurnitureUI(Ref<FurnitureGameObject> furniture) {
    Log("Show Furniture UI");
    ToolController& tools = *ToolController::instance;
    tools.ShowToolFurniture(true);
    tools.directionButton->Find<DirectionButton>()->SetUp(furniture);
    tools.rotateButton->Find<RotateButton>()->SetUp(furniture);
}

void FurnitureController::HideUI() {
    Log("Hide Furniture UI");
    ToolController::instance->ShowToolFurniture(false);
}

void FurnitureController::ShowCurtainUI(Ref<CurtainGameObject> curtain) {
    Log("Show Curtain UI");
    ToolController::instance->paintController->SetModePaintCurtain(curtain);
}

void FurnitureController::HideCurtainUI() { ToolController::instance->paintController->SetModePaintWall(); }
