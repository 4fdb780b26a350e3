#include "room/editing/surfaces/CurtainGameObject.h"

#include "core/hub/RoomSceneHost.h"
#include "core/records/RoomAssets.h"
#include "core/state/SignedInUser.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"

static const engine::Known<CurtainGameObject> known;

namespace {

void LogSuccess() { Log("Success change curtain materail"); }

/// Hands over every slot of these meshes with its name.
void ForEachSlot(const List<Ref<engine::MeshRenderer>>& meshes, const auto& visit) {
    for (std::size_t mesh = 0; mesh < meshes.size(); ++mesh) {
        auto& slots = meshes[mesh]->sharedMaterials;
        for (std::size_t slot = 0; slot < slots.size(); ++slot)
            visit(fmt::format("mat-{}-{}", mesh, slot), slots[slot]);
    }
}

}  // namespace

void CurtainGameObject::OnStart() {
    // The walls that step aside hide and show meshes through these, which hand that back to the curtain.
    for (const auto& mesh : meshRenderers) {
        const auto info = mesh->Owner().FindOrAdd<MeshInfo>();
        info->curtainGameObject = this;
        info->isCurtain = true;
    }
    for (const auto& outline : outlines) outline->width = 0;
    CloseOutline();
    SetHighlightOutline();
}

void CurtainGameObject::SetHighlightOutline() {
    hl_outlines.clear();
    for (const auto& outline : outlines)
        hl_outlines.push_back(editing::PrepareHighlight(outline->Owner(), RoomSceneHost::Active()->User().hl_profile));
}

void CurtainGameObject::CloseOutline() {
    for (const auto& outline : outlines) outline->SetEnabled(false);
    for (const auto& highlight : hl_outlines) highlight->highlighted = false;
}

// ---- Selection ----

void CurtainGameObject::TouchDown() {
    isSelect = !isSelect;
    if (!ToolController::Drawer()) return;
    if (!isSelect) return TouchController::instance->ResetCurrentITouchable(false);
    TouchController::instance->SetCurrentITouchable(this);
    FurnitureController::instance->ShowCurtainUI(this);
}

void CurtainGameObject::OnUnSelect() {
    isSelect = false;
    if (ToolController::Drawer()) FurnitureController::instance->HideCurtainUI();
}

void CurtainGameObject::ShowOutline(bool isShown) {
    for (const auto& mesh : meshRenderers)
        editing::PrepareHighlight(mesh->Owner(), RoomSceneHost::Active()->User().hl_profile)->highlighted = isShown;
}

// ---- By key ----

bool CurtainGameObject::ChangeMaterial(const Shared<Material>& mat, const std::string& material_key, bool isApplyAll) {
    if (!canChangeMaterial || this->material_key == material_key) return false;
    editing::PostMaterialEvent("curtain", material_key);

    const std::string oldKey = this->material_key;
    const auto oldMaterial = material;
    Take(MaterialController::instance->SetMaterial(mat), material_key);
    FillAllSlots(material);
    LogSuccess();
    // Last, because recording stores the design as it is at that moment.
    if (!isApplyAll) RecordEdit<UndoCurtainMaterialState>(&Owner(), oldKey, material_key, oldMaterial, material);
    return true;
}

void CurtainGameObject::ChangeMaterialUndoRedo(const Shared<Material>& mat, const std::string& material_key) {
    if (!canChangeMaterial) return;
    if (material_key == editing::sceneMaterials) return ChangeMaterialDefault();
    Take(MaterialController::instance->SetMaterial(mat), material_key);
    FillAllSlots(material);
}

void CurtainGameObject::ChangeMaterialDefault() {
    if (!isSetupSceneMaterial) invisible_material = TouchController::instance->material_shadowOnly;
    Restore();
}

void CurtainGameObject::ChangeMaterialDefault(const Shared<Material>& mat, const std::string& material_key) {
    if (material_key == editing::sceneMaterials) return ChangeMaterialDefault();
    TakeIntoFirstSlots(MaterialController::instance->SetMaterial(mat), material_key);
}

Task<> CurtainGameObject::ChangeMaterialDefault(std::string material_key) {
    const auto fetched = co_await MaterialController::instance->GetCurtainMaterial(material_key);
    FillFirstSlots(fetched);
    this->material_key = material_key;
    LogSuccess();
}

void CurtainGameObject::Take(const Shared<Material>& copy, const std::string& key) {
    material = current_material = copy;
    material_key = key;
}

void CurtainGameObject::TakeIntoFirstSlots(const Shared<Material>& copy, const std::string& key) {
    Take(copy, key);
    FillFirstSlots(copy);
    LogSuccess();
}

Shared<Material> CurtainGameObject::SetMaterial(const Shared<Material>& mat) const {
    return editing::PlainCopyOf(*mat);
}

// ---- By the place in the earlier list ----

void CurtainGameObject::ChangeMaterial(int index) {
    if (index == index_material) return;
    const int oldIndex = index_material;
    ChangeMaterialUndoRedo(index);
    editing::PostEarlierMaterialEvent("curtain", index);
    RecordEdit<UndoCurtainMaterialState>(&Owner(), oldIndex, index);
}

void CurtainGameObject::ChangeMaterialUndoRedo(int index) {
    FillFirstSlots(MaterialController::instance->curtainMaterials->materials[index]);
    index_material = index;
}

void CurtainGameObject::ChangeMaterialDefault(int index) {
    ChangeMaterialUndoRedo(index);
    LogSuccess();
}

// ---- What the slots show ----

void CurtainGameObject::ShowMaterial() {
    if (!isSetupSceneMaterial) return;
    if (current_material) FillAllSlots(current_material);
    else ShowSceneMaterials();
}

void CurtainGameObject::HideMaterial() {
    if (isSetupSceneMaterial && invisible_material) FillAllSlots(invisible_material);
}

void CurtainGameObject::UpdateMaterialDefault() {
    RecordSceneMaterials();
    Log("Success update default material");
}

void CurtainGameObject::RecordSceneMaterials() {
    scene_material = {};
    ForEachSlot(meshRenderers,
                [this](std::string name, const auto& slot) { scene_material.Add(std::move(name), slot); });
}

void CurtainGameObject::ShowSceneMaterials() {
    ForEachSlot(meshRenderers, [this](const std::string& name, auto& slot) { slot = scene_material[name]; });
}

void CurtainGameObject::Restore() {
    if (!std::exchange(isSetupSceneMaterial, true)) RecordSceneMaterials();
    ShowSceneMaterials();
    material_key = editing::sceneMaterials;
    current_material = {};
    LogSuccess();
}

void CurtainGameObject::FillAllSlots(const Shared<Material>& with) {
    for (const auto& mesh : meshRenderers) std::ranges::fill(mesh->sharedMaterials, with);
}

void CurtainGameObject::FillFirstSlots(const Shared<Material>& with) {
    for (const auto& mesh : meshRenderers) mesh->SetFirstMaterial(with);
}

// ---- Preparing a room scene ----

void CurtainGameObject::ChangeMaterialDefaultEditor() {
    Restore();
    isSetupSceneMaterial = false;
}

void CurtainGameObject::ChangeMaterialDefaultEditor(const Shared<Material>& mat, const std::string& material_key) {
    TakeIntoFirstSlots(mat, material_key);
}

void CurtainGameObject::CheckMaterialEditor() {
    if (!isSetupSceneMaterial) return ChangeMaterialDefaultEditor();
    const auto first = meshRenderers.front()->sharedMaterials.front();
    if (const std::string key = engine::Lower(first->name); key != material_key)
        ChangeMaterialDefaultEditor(first, key);
}
