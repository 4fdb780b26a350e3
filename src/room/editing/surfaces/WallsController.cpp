/*
 * Works on the room as a whole: it looks up walls, curtains, meshes and ceiling slots in its
 * dictionaries and hands each change to the object concerned. A material for all walls or all
 * curtains becomes one undo step, while materials set by object key record none here. Hanging a
 * lamp goes in order: BeginChoice closes the last choice and begins an edit, the slots of the
 * lamp's kind are opened, and ClickUI makes one slot current and gives it the waiting lamp.
 */
#include "room/editing/surfaces/WallsController.h"

#include "core/hub/ManagementInfo.h"
#include "core/hub/RoomSceneHost.h"
#include "core/records/Catalogue.h"
#include "core/records/RoomAssets.h"
#include "core/state/AppState.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Image.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/surfaces/CeilingGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/undo/UndoController.h"

static const engine::Known<WallsController> known;

namespace {

// An unknown key and an entry without an object both give none, so callers need a single test.
template <class T> Ref<T> Registered(const DictionaryOfStringAndGameObject& registry, const std::string& key) {
    const Ref<GameObject>* object = registry.Find(key);
    return object && *object ? (*object)->Find<T>() : nullptr;
}

// For objects known to be slots: it does not test for the component.
CeilingGameObject& Slot(Ref<GameObject> object) { return *object->Find<CeilingGameObject>(); }

}  // namespace

void WallsController::Setup() {
    editing::Managers(zaduv_info);
    // The panel appears if the room has a slot of either kind: no pendants and two chandeliers are
    // enough.
    if (ceilingUI_panel) ceilingUI_panel->SetActive(dicCeilings_pendant.Count() + dicCeilings_chandelier.Count() > 0);
    HideCeilingUI();
}

// Finds the highest level whose floor lies at or below the height. With floor tops at 0 and 3 for
// levels 0 and 1, a height of 2.5 gives 0 and a height of 3 gives 1. Where no floor qualifies the
// result is 0.
int WallsController::LevelAt(float height) const {
    int level = 0;
    for (const auto& [key, object] : dicWalls) {
        const WallGameObject& surface = *object->Find<WallGameObject>();
        const auto box = object->Find<engine::BoxCollider>();
        // The top of the box counts as the floor's height, so a floor without a box collider is
        // passed over.
        if (surface.isFloor && box && box->Around().high.y <= height) level = std::max(level, surface.floorIndex);
    }
    return level;
}

Ref<CurtainGameObject> WallsController::CurtainOf(const std::string& key) const {
    return Registered<CurtainGameObject>(dicCurtains, key);
}

Ref<MeshInfo> WallsController::MeshOf(const std::string& key) const { return Registered<MeshInfo>(dicMeshs, key); }

// ---- Materials ----

void WallsController::SetMaterialAllWall(const Shared<Material>& mat, const std::string& material_key) {
    // One edit collects all walls, so a single undo takes the whole change back.
    auto edit = std::make_unique<UndoAllWallMaterialState>();
    for (const auto& [key, object] : dicWalls) {
        WallGameObject& wall = *object->Find<WallGameObject>();
        // Floors share this dictionary. Ceilings are not skipped here; canChangeMaterial decides
        // whether they are painted.
        if (wall.isFloor) continue;
        // What it has and not what it shows: a wall that has stepped aside in 3D shows only its shadow.
        const auto [oldKey, oldMaterial] = std::pair(wall.Info()->material_key, wall.Info()->current_material);
        // Passing true keeps the wall from recording an edit of its own. Walls that refuse or
        // already have the key stay out: of four walls with one already painted so, three are
        // added.
        if (wall.ChangeMaterial(mat, material_key, true)) edit->Add(object, oldKey, material_key, oldMaterial, mat);
    }
    // If no wall changed, there is no empty step in the undo history.
    if (!edit->targets.empty()) UndoController::instance->RegisterUndoState(std::move(edit), true);
}

void WallsController::SetMaterialAllCurtain(const Shared<Material>& mat, const std::string& material_key) {
    auto edit = std::make_unique<UndoAllCurtainMaterialState>();
    for (const auto& [key, object] : dicCurtains) {
        CurtainGameObject& curtain = *object->Find<CurtainGameObject>();
        // The pair holds copies, which keep the old values after the curtain has changed. A
        // curtain carries key and material itself, not in a MeshInfo.
        const auto [oldKey, oldMaterial] = std::pair(curtain.material_key, curtain.material);
        if (curtain.ChangeMaterial(mat, material_key, true)) edit->Add(object, oldKey, material_key, oldMaterial, mat);
    }
    if (!edit->targets.empty()) UndoController::instance->RegisterUndoState(std::move(edit), true);
}

void WallsController::SetMaterialDefault(const JsonMaterialValue& json, const Shared<Material>& mat) {
    Log("{} - {} - {}", json.object_key, json.object_type, json.material_key);
    // Curtains have their own dictionary; every other type is looked up among the meshes. A key
    // that this room does not have is passed over.
    if (json.object_type == "curtain") {
        if (const auto curtain = CurtainOf(json.object_key)) curtain->ChangeMaterialDefault(mat, json.material_key);
    } else if (const auto mesh = MeshOf(json.object_key)) {
        // With the key "default" the mesh ignores the material and returns to its scene materials.
        mesh->ChangeMaterialDefault(mat, json.material_key, json.object_type);
    }
}

void WallsController::SetMaterialDefault(const std::string& object_key, const std::string& object_type, int index) {
    Log("{} - {} - {}", object_key, object_type, index);
    if (object_type == "curtain") {
        if (const auto curtain = CurtainOf(object_key)) curtain->ChangeMaterialDefault(index);
    } else if (const auto mesh = MeshOf(object_key)) {
        // The type still matters here, since it chooses between the floor list and the wall list.
        mesh->ChangeMaterialDefault(index, object_type);
    }
}

void WallsController::ResetMaterial() {
    Log("Set Scene Material");
    for (const auto& entry : dicCurtains)
        if (const auto curtain = CurtainOf(entry.key)) curtain->ChangeMaterialDefault();
    // For a mesh that has not been changed yet, this is also the moment when its scene materials
    // are recorded.
    for (const auto& entry : dicMeshs)
        if (const auto mesh = MeshOf(entry.key)) mesh->ChangeMaterialDefault();
}

void WallsController::SetRoomMaterialInfoSO() {
    if (!roomMaterialInfoSO) return Log("<color=red>Not Success: </color>Set RoomMaterialInfoSO");
    ForEachPreset([](GameObject& mesh, const List<Shared<Material>>& materials) {
        const auto renderer = mesh.Find<engine::MeshRenderer>();
        // Works on a copy of the slots and hands them over together once all are filled.
        List<Shared<Material>> worn = renderer->sharedMaterials;
        for (std::size_t slot = 0; slot < worn.size(); ++slot)  // one that the preset leaves open stays as it is
            if (materials[slot]) worn[slot] = MaterialController::instance->SetMaterial(materials[slot]);
        renderer->SetMaterials(std::move(worn));
        // The preset now counts as the scene's own materials, so a later reset returns to it and
        // not to what the mesh wore before.
        if (const auto info = mesh.Find<MeshInfo>()) info->UpdateMaterialDefault();
    });
    Log("<color=green>Success: </color>Set RoomMaterialInfoSO");
}

/// Those presets that have a mesh here, and as many materials as that has slots.
void WallsController::ForEachPreset(const PresetTaker& take) const {
    for (const auto& [name, mesh] : dicRoomMaterialInfo) {
        // The preset asset has to be set before this is called.
        const auto* preset = roomMaterialInfoSO->jsonRoomMaterial.dicJsonRoomMaterialComponent.Find(name);
        if (!preset) continue;
        const std::size_t slots = mesh->Find<engine::MeshRenderer>()->sharedMaterials.size();
        Log("{}->{} : {}", name, preset->materials.size(), slots);
        // Equal counts let the taker use one index for slots and materials. A preset of two
        // materials for a mesh with three slots is skipped.
        if (preset->materials.size() == slots) take(*mesh, preset->materials);
    }
}

// Leads from the key of a saved material to the object that is painted. A mesh is registered under
// its own key, so its wall is found by comparing the MeshInfo and not the keys. The result is none
// for a mesh that belongs to no wall.
Ref<GameObject> WallsController::SurfaceOf(const std::string& object_key) const {
    if (const auto* curtain = dicCurtains.Find(object_key)) return *curtain;
    const auto mesh = MeshOf(object_key);
    // Testing the mesh inside the loop matters: without it, an unknown key would match the first
    // wall that has no MeshInfo.
    for (const auto& [key, wall] : dicWalls)
        if (mesh && wall->Find<WallGameObject>()->Info() == mesh) return wall;
    return nullptr;
}

// ---- Colliders ----

void WallsController::OpenBoxCollider(bool onlyCanChangeMaterial, bool includeCeil) {
    for (const auto& [key, object] : dicWalls) {
        WallGameObject& wall = *object->Find<WallGameObject>();
        // Colliders that fail the test are switched off, not left as they were. With
        // onlyCanChangeMaterial set and includeCeil not, a paintable wall is on, while a fixed
        // wall and any ceiling are off.
        wall.EnableBoxCollider((!onlyCanChangeMaterial || wall.canChangeMaterial) && (includeCeil || !wall.isCeil));
    }
}

void WallsController::CloseBoxCollider() {
    for (const auto& [key, object] : dicWalls) object->Find<WallGameObject>()->EnableBoxCollider(false);
}

// ---- Ceiling slots ----

const DictionaryOfStringAndGameObject* WallsController::SlotsFor(const std::string& kind) const {
    // The text may be a category name or the key of a slot, in any case: "Pendant Lamp" leads to
    // the pendants. A text with both words counts as a pendant.
    const std::string name = engine::Lower(kind);
    const auto* slots = engine::Contains(name, "pendant")      ? &dicCeilings_pendant
                        : engine::Contains(name, "chandelier") ? &dicCeilings_chandelier
                                                               : nullptr;
    // An empty dictionary gives none too, so callers can take any result as having at least one
    // slot.
    return slots && !slots->IsEmpty() ? slots : nullptr;
}

std::string WallsController::KindOf(const std::string& sku) {
    const auto& catalogue = RoomSceneHost::Active()->State().Products();
    const JsonProduct* lamp = catalogue.dicProduct.Find(sku);
    return lamp ? lamp->category.categoryNameEN : "";
}

// In 3D a lamp needs no slot. In other views the room must have one for its kind.
bool WallsController::CanHang(const std::string& sku) const { return editing::Is3DView() || SlotsFor(KindOf(sku)); }

void WallsController::BeginChoice(Ref<GameObject> furniture, bool isNew) {
    // Comes first, so that the slots of the previous choice are saved and closed before another
    // lamp is waiting.
    ResetCeilingMode();
    waitingFurniture_gob = furniture;
    isCreateCeilingFurniture = isNew;
    CeilingFurnitureGameObject& lamp = *furniture->Find<CeilingFurnitureGameObject>();
    currentCeiling_feature = lamp.SlotKind();
    // A new lamp and one that already hangs begin their edits differently, so isNew has to be
    // right.
    if (isNew) UndoController::instance->edit.BeginNew(lamp);
    else UndoController::instance->edit.Begin(lamp);
}

void WallsController::OpenCeilingUI(Ref<GameObject> furniture) {
    BeginChoice(furniture, true);
    // Without slots for this kind nothing opens, but the lamp is waiting and its edit has begun.
    if (const auto* slots = SlotsFor(currentCeiling_feature)) OpenCeilingUI(*slots);
}

void WallsController::OpenCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling) {
    for (const auto& [key, object] : dicCeiling) {
        CeilingGameObject& slot = Slot(object);
        slot.ceilingUI->ActiveUI(true);
        // A single slot leaves nothing to choose and is clicked at once. With two or more, all are
        // shown unselected until one is picked.
        if (dicCeiling.Count() == 1) slot.ClickUI();
        else slot.ceilingUI->Unselected();
    }
}

void WallsController::SelectedCeilingObject(Ref<GameObject> furniture, const std::string& ceiling_key) {
    const std::string key = ceiling_key;  // it may be the lamp's own, which the choice changes
    // The lamp is already in the room, so its edit begins as a change and not as a new piece.
    BeginChoice(furniture, false);
    if (const auto* slots = SlotsFor(currentCeiling_feature)) OpenSelectedCeilingUI(*slots, key);
    furniture->Find<CeilingFurnitureGameObject>()->OnSelect();  // one that hangs in no slot stays where it is
}

void WallsController::OpenSelectedCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling,
                                            const std::string& ceiling_key) {
    for (const auto& [key, object] : dicCeiling) {
        CeilingGameObject& slot = Slot(object);
        slot.ceilingUI->ActiveUI(true);
        // The slot the lamp hangs in is clicked, which makes it the current choice again; the
        // others are offered as free. If the key is not in this dictionary, none is clicked.
        if (key == ceiling_key) slot.ClickUI();
        else slot.Unselected();
    }
}

void WallsController::ClickUI(const std::string& ceiling_key, Ref<GameObject> ceilingGameobject) {
    // A click counts only while a lamp is waiting for its place.
    if (!waitingFurniture_gob) return;
    if (currentCeiling_position.slot) {
        // Clicking the current slot again changes nothing.
        if (currentCeiling_position.key == ceiling_key) return;
        // The slot chosen before lets go first, since the next line forgets which one it was.
        Slot(currentCeiling_position.slot).Unselected();
    }
    currentCeiling_position = {ceiling_key, ceilingGameobject};
    Slot(ceilingGameobject).Selected(waitingFurniture_gob);
}

void WallsController::ResetCeilingMode() {
    // Both kinds are closed below, whichever was open. The waiting lamp itself is not cleared
    // here.
    currentCeiling_position = {};
    HideCeilingUI(dicCeilings_pendant);
    HideCeilingUI(dicCeilings_chandelier);
}

// True while a slot other than the current one shows its background. With three slots open and one
// chosen it is true; with a single slot that was chosen at once it is false.
bool WallsController::IsOfferingSlots() const {
    for (const auto* slots : {&dicCeilings_pendant, &dicCeilings_chandelier})
        for (const auto& [key, object] : *slots)
            if (object != currentCeiling_position.slot && Slot(object).ceilingUI->bg->IsEnabled()) return true;
    return false;
}

void WallsController::HideCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling) {
    for (const auto& [key, object] : dicCeiling) {
        // Each slot saves before its interface is switched off, including slots that were never
        // opened.
        Slot(object).SaveCeiling();
        Slot(object).ceilingUI->ActiveUI(false);
    }
}

void WallsController::CreateCeilingFurniture(const std::string& ceiling_key, Ref<GameObject> ceilingGameobject) {
    Log("Create Ceiling Furniture");
    // The key serves twice: the word in it selects the dictionary, then the whole key finds the
    // slot. "pendant_2" is looked up among the pendants.
    const auto* slots = SlotsFor(ceiling_key);
    const auto slot = slots ? Registered<CeilingGameObject>(*slots, ceiling_key) : nullptr;
    // A key that names no slot here creates nothing.
    if (!slot) return;
    Log("{} to {}", ceilingGameobject->name, ceiling_key);
    slot->CreateFurniture(ceilingGameobject);
}
