// What of the room is shown, and what is drawn see-through.
#include "core/hub/RoomSceneHost.h"
#include "core/state/SettingApp.h"
#include "engine/pictures/RoomLight.h"
#include "engine/ui/Image.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/Sight.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"

using sight::Kind;

namespace {

void SetSeeThrough(auto& thing, bool isOn) {
    if (isOn) thing.OnTransparent();
    else thing.OffTransparent();
}

void SetKindSeeThrough(Kind kind, bool isOn) {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>())
        if (sight::KindOf(*product) == kind) SetSeeThrough(*product, isOn);
}

void LogSurfaces() {
    for (const auto& [key, object] : WallsController::instance->dicWalls) Log(key);
}

List<Ref<WallGameObject>> Floors() {
    List<Ref<WallGameObject>> floors;
    for (const auto& [key, object] : WallsController::instance->dicWalls) {
        const auto surface = object ? object->Find<WallGameObject>() : nullptr;
        if (surface && surface->isFloor) floors.push_back(surface);
    }
    return floors;
}

bool HasLevel(int index) { return index == 0 || WallsController::instance->floorLayerIndex >= 1; }

void FindAllSolidColorInCanvas(Dictionary<std::string, Ref<GameObject>>& table, GameObject& node) {
    if (const auto image = node.Find<engine::Image>(); image && !image->GetSprite())
        table.Add(std::to_string(table.Count()), &node);
    if (!MeshsController::NotExceptionCanvas(node)) return;
    for (const auto& child : node.Children()) FindAllSolidColorInCanvas(table, *child);
}

/// Lets the plain images of a canvas melt into the background behind the room.
Dictionary<std::string, Ref<GameObject>> Recolour(GameObject& canvas) {
    Dictionary<std::string, Ref<GameObject>> table;
    FindAllSolidColorInCanvas(table, canvas);
    for (const auto& [key, object] : table) {
        const auto image = object->Find<engine::Image>();
        image->SetColor(Zimbrel_Zaduv::SettingApp::instance->color_1);
        image->takesTaps = false;
    }
    return table;
}

}  // namespace

void RoomController::OffTranparentFloor(int index) {
    if (!HasLevel(index)) return;
    currentFloorIndex = index;
    TouchController::instance->ResetCurrentITouchable(false);
    LogSurfaces();
    ShowFloorLevel();
    RefreshTranparentFurniture();
    Log("Done");
}

void RoomController::OffTranparentFloor() {
    if (!HasLevel(currentFloorIndex)) return;
    LogSurfaces();
    for (const auto& floor : Floors()) floor->OffTransparent();
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) product->OffTransparent();
    Log("Done");
}

void RoomController::ShowFloorLevel() {
    for (const auto& floor : Floors())
        SetSeeThrough(*floor, !ModeController::instance && floor->floorIndex != currentFloorIndex);
}

/// A see-through floor remembers the material that it had, and would put that back over a new one.
void RoomController::MakeFloorsSolid() {
    for (const auto& floor : Floors())
        if (floor->isTransparent) floor->OffTransparent();
}

void RoomController::TranparentFurniture(bool floor_isOn, bool wall_isOn, bool ceiling_isOn) {
    furnitureFloor_isOn = floor_isOn;
    furnitureWall_isOn = wall_isOn;
    furnitureCeiling_isOn = ceiling_isOn;
    const std::array byKind{floor_isOn, wall_isOn, ceiling_isOn};
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) {
        const Kind kind = sight::KindOf(*product);
        // A wall goes on over all levels, and a lamp hangs above them.
        const bool isOnOtherLevel =
            !ModeController::instance && kind == Kind::Floor && product->floorIndex != currentFloorIndex;
        SetSeeThrough(*product, isOnOtherLevel || byKind[int(kind)]);
    }
}

void RoomController::RefreshTranparentFurniture() {
    const auto isOn = [view = sight::PresentView(), tool = sight::PresentTool(), chosen = sight::ChosenKind()](
                          Kind kind) { return sight::IsSeeThrough(kind, view, tool, chosen); };
    TranparentFurniture(isOn(Kind::Floor), isOn(Kind::Wall), isOn(Kind::Ceiling));
}

void RoomController::SetTranparentFurnitureFloor(bool isOn) {
    Log("Set Tranparent Furniture Floor : {}", engine::TrueFalse(isOn));
    SetKindSeeThrough(Kind::Floor, isOn);
}

void RoomController::SetTranparentFurnitureWall(bool isOn) {
    Log("Set Tranparent Furniture Wall : {}", engine::TrueFalse(isOn));
    SetKindSeeThrough(Kind::Wall, isOn);
}

void RoomController::SetTranparentFurnitureCeiling(bool isOn) {
    Log("Set Tranparent Furniture Ceiling : {}", engine::TrueFalse(isOn));
    SetKindSeeThrough(Kind::Ceiling, isOn);
}

void RoomController::SetTranparentFurniture() {
    SetTranparentFurnitureFloor(furnitureFloor_isOn);
    SetTranparentFurnitureWall(furnitureWall_isOn);
    SetTranparentFurnitureCeiling(furnitureCeiling_isOn);
}

void RoomController::SetCanvas() {
    if (isCanvasSet) return;
    const auto texts = engine::world.FindByTag("TextWall");
    Log("TextWalls Length = {}", texts.size());
    for (const auto& text : texts) text->SetActive(false);
    dicSolidColor = Recolour(*canvas);
    if (canvas_3d) dicSolidColor_3d = Recolour(*canvas_3d);
    isCanvasSet = true;
}

void RoomController::SetReflectionProbe() {
    if (std::exchange(isReflectionProbeSet, true)) return;
    const auto objects = engine::world.FindByTag("ReflectionProbe");
    Log("ReflectionProbes Length = {}", objects.size());
    for (const auto& object : objects)
        if (const auto probe = object->Find<engine::ReflectionProbe>()) probe->hdr = false;
}

void RoomController::SetActiveScene(bool active) {
    if (!active) {
        TouchController::instance->ResetCurrentITouchable(false);
        busy.reset();  // whoever has left must not wait for it
    }
    touchComponent->SetActive(active);
    Zimbrel_Zaduv::SettingApp::instance->SetMultiTouch(active);
    const auto modes = ModeController::instance;
    if (!modes || RoomSceneHost::Active()->catalog_mode != "3D") {
        cameras->SetActive(active);
        canvas->SetActive(active);
    } else if (active) {
        cameras->SetActive(true);  // it was hidden if the room was once left from its plan
        modes->OpenCamera3D();
    } else {
        modes->CloseCamera3D();
    }
    SetActiveObject(active);
}

void RoomController::SetActiveObject(bool active) {
    Log("Room active is {}", engine::TrueFalse(active));
    Log(room->name);
    for (const auto& object : {room, furniture, environment})
        if (object) object->SetActive(active);
}
