/*
 * Runs the drawer from which the user picks a finish for floors, walls or curtains.
 * LoadMaterialAsset has to bring the sets first; SetMode then picks the mode, and opening the
 * drawer builds that mode's row of swatches once and shows it. A tap on a swatch goes through
 * ClickPaintInfo back to this controller: a floor or wall finish becomes the brush in
 * TouchController, while a curtain finish is put on the selected curtain at once. RowOf gives the
 * shared steps one view of the fields that exist three times, once for each mode.
 */
#include "earlier/room/PaintController.h"

#include "core/records/RoomAssets.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/Packs.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/touch/TouchController.h"

static const engine::Known<PaintController> known;
static const engine::Known<PaintInfo> knownSwatch;

namespace {

using Materials = List<Shared<engine::Material>>;
constexpr float swatchWidth = 200;

// The pointer leads into the set itself, so it holds only as long as the set is kept.
const Materials* MaterialsOf(const auto& set) { return set ? &set->materials : nullptr; }

}  // namespace

void PaintInfo::Select() {
    bg->SetEnabled(true);
    SetMaterial();
}

void PaintInfo::SetMaterial() {
    // Floor swatches come here too; the current mode tells the two apart.
    if (isCurtain) PaintController::instance->SetMaterialCurtain(index);
    else PaintController::instance->SetMaterialWall(index);
}

void PaintInfo::UnSelect() { bg->SetEnabled(false); }
void PaintInfo::ClickPaintInfoBox() { PaintController::instance->ClickPaintInfo(this); }

/// What belongs to one mode.
struct PaintController::Row {
    const char* name;
    char letter;                 ///< in the keys of its materials
    const Materials* materials;  ///< none until they are loaded
    Ref<engine::Image> icon;
    // This and the members below are references, so a write to a Row changes the controller's own
    // fields, even through a const Row. The materials and the icon are taken as they were when
    // RowOf ran.
    bool& isBuilt;
    Ref<GameObject>& panel;
    List<Ref<GameObject>>& swatches;
    Ref<PaintInfo>& chosen;
    int& chosenIndex;

    // Keys count from 1 and indexes from 0: the first floor finish is "mat-f-1", the third curtain
    // finish "mat-c-3".
    std::string KeyAt(int index) const { return fmt::format("mat-{}-{}", letter, index + 1); }
};

PaintController::Row PaintController::RowOf(MODE mode) {
    if (mode == MODE::FLOOR)
        return {.name = "FLOOR",
                .letter = 'f',
                .materials = MaterialsOf(floorMaterials),
                .icon = icon_floor,
                .isBuilt = materialFloorCreated,
                .panel = panel_floor,
                .swatches = list_mat_floor,
                .chosen = currentInfo_floor,
                .chosenIndex = currentIndex_floor};
    if (mode == MODE::WALL)
        return {.name = "WALL",
                .letter = 'w',
                .materials = MaterialsOf(wallMaterials),
                .icon = icon_wall,
                .isBuilt = materialWallCreated,
                .panel = panel_wall,
                .swatches = list_mat_wall,
                .chosen = currentInfo_wall,
                .chosenIndex = currentIndex_wall};
    return {.name = "CURTAIN",
            .letter = 'c',
            .materials = MaterialsOf(curtainMaterials),
            .icon = icon_curtain,
            .isBuilt = materialCurtainCreated,
            .panel = panel_curtain,
            .swatches = list_mat_curtain,
            .chosen = currentInfo_curtain,
            .chosenIndex = currentIndex_curtain};
}

/// All the others come also where one cannot be had.
template <class Set>
Task<> PaintController::LoadSet(std::string key, Shared<Set> PaintController::* set,
                                void (MaterialController::*take)(const Shared<Set>&)) try {
    // A set that is already held is not loaded again, so a new call after a partial failure
    // fetches just what is lacking. MaterialController is given the set either way.
    if (!(this->*set)) this->*set = co_await earlier::LoadRecord<Set>(std::move(key));
    (*MaterialController::instance.*take)(this->*set);
} catch (const std::exception& error) {
    // The error ends here; LoadMaterialAsset finds out from the set that is still null.
    LogError("A set of finishes cannot be had: {}", error.what());
}

void PaintController::ForgetSets() {
    // Must come before the rows are destroyed, because it calls UnSelect on the chosen swatches,
    // which stand in those rows.
    ResetCurrent();
    for (const MODE mode : {MODE::FLOOR, MODE::WALL, MODE::CURTAIN}) {
        const Row row = RowOf(mode);
        // A row that was never built has no panel to destroy. Flag and panel are cleared together,
        // so the next opening builds the row anew.
        if (std::exchange(row.isBuilt, false)) std::exchange(row.panel, nullptr)->Destroy();
        row.swatches.clear();
    }
    floorMaterials = {}, wallMaterials = {}, curtainMaterials = {};
}

Task<> PaintController::LoadMaterialAsset() {
    using Controller = MaterialController;
    // Stays false during the wait and after a failure.
    materialLoaded = false;
    const Shared<PatchSO> present = ::DataManagement::instance->patch;
    // Stores the present catalogue and compares it with the one before. With the same catalogue,
    // sets, rows and choices all stay; with another, they belong to the old one and have to go.
    if (std::exchange(catalogue, present) != present) ForgetSets();
    co_await engine::All(
        LoadSet("material/floor", &PaintController::floorMaterials, &Controller::SetFloorMaterials),
        LoadSet("material/wall", &PaintController::wallMaterials, &Controller::SetWallMaterials),
        LoadSet("material/curtain", &PaintController::curtainMaterials, &Controller::SetCurtainMaterials));
    materialLoaded = floorMaterials && wallMaterials && curtainMaterials;
    // Thrown after all three loads have ended, so the sets that did arrive are kept for the next
    // try.
    if (!materialLoaded) throw std::runtime_error("not all sets of finishes are there");
}

void PaintController::SetModePaintCurtain(Ref<CurtainGameObject> curtain) {
    curtainGob = curtain;
    SetMode(MODE::CURTAIN);
}

void PaintController::SetMode(MODE mode) {
    currentMode = mode;
    const Row row = RowOf(mode);
    Log("Set mode : {}", row.name);
    // Has to run before currentPanel changes, since it hides the panel of the mode that is being
    // left. It also puts the touch input back into furniture mode.
    CloseMaterialPanel();
    if (currentIcon) currentIcon->SetEnabled(false);
    // Null until this mode's row is built; SetMaterialPanel fills it in then.
    currentPanel = row.panel;
    currentIcon = row.icon;
    currentIndex = row.chosenIndex;
    // Without materials the width is left alone, and SetMaterialPanel sets it when it builds the
    // row.
    if (row.materials) FitContent(row.materials->size());
    currentIcon->SetEnabled(true);
}

void PaintController::FitContent(size_t swatches) {
    engine::Element& content = *scrollRect->content;
    // Scrolls back to the start, as the place reached in a longer row may lie beyond the end of a
    // shorter one.
    content.SetAnchoredPosition({});
    // Seven swatches make the content 1400 wide.
    content.SetSize(engine::X, float(swatches) * swatchWidth);
}

void PaintController::SetMaterialPanel() {
    const Row row = RowOf(currentMode);
    if (!row.isBuilt) {
        if (!row.materials) throw std::runtime_error("The materials of the drawer are not loaded");
        FitContent(row.materials->size());
        row.panel = CreateMaterial(*row.materials, currentMode == MODE::CURTAIN);
        // A copy, because list_mat is emptied for the next row that is built.
        row.swatches = list_mat;
        // Set last: if building throws, the row still counts as missing and the next opening tries
        // again.
        row.isBuilt = true;
    }
    currentPanel = row.panel;
    currentPanel->SetActive(true);
}

Ref<GameObject> PaintController::CreateMaterial(const Materials& materials, bool isCurtain) {
    const ::ScreenController& templates = *::ScreenController::instance;
    const auto row = templates.paint_panel->Copy(*scrollRect->content);
    row->SetActive(true);
    list_mat.clear();
    for (int index = 0; index < materials.Count(); ++index) {
        const auto swatch = templates.paint_box->Copy(*row);
        PaintInfo& info = *swatch->Find<PaintInfo>();
        info.index = index;
        info.isCurtain = isCurtain;
        info.text->SetPhrase(engine::PhraseOf("earlier-room.texture").With(index));
        const engine::Material& material = *materials[index];
        // A finish without a texture keeps the sprite of the template and shows by its colour
        // alone.
        if (material.mainTexture) info.image->SetSprite(engine::Sprite::FromPixels(material.mainTexture->Pixels()));
        info.image->SetColor(material.color);
        // The middle of its slot: swatch 0 is placed at 100, swatch 1 at 300, swatch 2 at 500.
        engine::ElementOf(*swatch).SetAnchoredPosition({(float(index) + 0.5f) * swatchWidth, 0});
        engine::ElementOf(*swatch).SetSizeDelta({swatchWidth, 0});
        swatch->SetActive(true);
        list_mat.push_back(swatch);
    }
    return row;
}

void PaintController::OpenMaterialPanel() {
    // Comes first because it throws where the materials are not loaded; the touch state and the
    // drawer are then still as they were.
    SetMaterialPanel();
    // Selected furniture is let go, but a selected curtain stays, as SetMaterialCurtain needs it.
    if (TouchController::instance->current.As<FurnitureGameObject>())
        TouchController::instance->ResetCurrentITouchable(false);
    TouchController::instance->currentState = TouchController::wallMode;
    // Each mode remembers its own choice, so the brush has to be set again for the mode that is
    // opened now.
    LoadBrush();
    drawerOpen = true;
    uiDrawer->Open();
}

void PaintController::CloseMaterialPanel() {
    if (currentPanel) currentPanel->SetActive(false);
    // Closing works without a TouchController too, while opening needs one.
    if (TouchController::instance) TouchController::instance->currentState = TouchController::furnitureMode;
    drawerOpen = false;
    uiDrawer->Close();
}

void PaintController::ToggleMaterialPanel() {
    if (drawerOpen) CloseMaterialPanel();
    else OpenMaterialPanel();
}

void PaintController::ActiveMaterialPanel(bool active) {
    Log("Active panel {}", engine::TrueFalse(active));
    // Acts only on a difference, so a repeated call with the same value does not flip the drawer
    // back.
    if (currentPanel && currentPanel->IsActive() != active) ToggleMaterialPanel();
}

void PaintController::ClickPaintInfo(Ref<PaintInfo> paintInfo) {
    // The former swatch is switched off before the new one is switched on. In the other order, a
    // second tap on the chosen swatch would leave it unmarked.
    if (const auto before = std::exchange(RowOf(currentMode).chosen, paintInfo)) before->UnSelect();
    paintInfo->Select();
}

void PaintController::SetMaterialWall(int index) {
    // The index is written to the current mode's row, so in curtain mode it would overwrite the
    // curtain's choice.
    if (currentMode == MODE::CURTAIN) return;
    currentIndex = RowOf(currentMode).chosenIndex = index;
    LoadBrush();
}

void PaintController::LoadBrush() {
    const Row row = RowOf(currentMode);
    // With nothing chosen (-1) the brush is emptied. Curtains have no brush, as their finish is
    // applied directly.
    const bool paints = currentMode != MODE::CURTAIN && row.chosenIndex >= 0;
    TouchController::instance->currentMaterial = paints ? (*row.materials)[row.chosenIndex] : nullptr;
    TouchController::instance->currentMaterial_key = paints ? row.KeyAt(row.chosenIndex) : "";
}

void PaintController::SetMaterialCurtain(int index) {
    currentIndex = currentIndex_curtain = index;
    // Takes what is selected at the moment of the tap, not the curtain given to
    // SetModePaintCurtain. If that is no curtain, the index is remembered and nothing is changed
    // in the room.
    curtainGob = TouchController::instance->current.As<CurtainGameObject>();
    const Row row = RowOf(MODE::CURTAIN);
    if (curtainGob) curtainGob->ChangeMaterial((*row.materials)[index], row.KeyAt(index), false);
}

void PaintController::ResetCurrent() {
    for (const MODE mode : {MODE::FLOOR, MODE::WALL, MODE::CURTAIN}) {
        const Row row = RowOf(mode);
        if (const auto before = std::exchange(row.chosen, nullptr)) before->UnSelect();
        // The value that LoadBrush reads as no choice.
        row.chosenIndex = -1;
    }
}
