// How an open room takes over what another device has stored.
#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "designs/ProductController.h"
#include "room/editing/FurnitureGameObject.h"
#include "room/editing/UndoController.h"
#include "room/editing/WallsController.h"
#include "room/scene/DesignPacks.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::ProductController;

namespace {

/// False where the list has none like it.
template <class T> bool TakeOne(List<T>& list, const T& item) {
    const auto isSame = [text = engine::Write(item)](const T& other) { return engine::Write(other) == text; };
    const auto found = std::ranges::find_if(list, isSame);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

}  // namespace

Task<> RoomController::Follow(Shared<JsonDefaultValue> design, std::function<bool()> isFree) {
    const int run = designRun;
    const auto supplies = MakeShared<DesignSupplies>();
    for (const JsonProductValue& value : design->products)
        supplies->models.Begin(room_packs::Model(value.original_sku));
    for (const JsonMaterialValue& value : design->materials)
        if (DesignSupplies::IsNeeded(value)) supplies->materials.Begin(room_packs::Material(value.material_key));
    for (const JsonProductValue& value : design->products)
        co_await supplies->models.Load(room_packs::Model(value.original_sku));
    for (const JsonMaterialValue& value : design->materials)
        if (DesignSupplies::IsNeeded(value))
            co_await supplies->materials.Load(room_packs::Material(value.material_key));
    if (!IsCurrent(run) || !isFree()) co_return;

    // All in one frame, so that nothing is seen to come and go.
    const bool wasSaved = saved == Fingerprint(ProductController::Snapshot());
    role = DesignRole::Latest;
    savedAs.clear();
    origin = {Fingerprint(*design), false};
    UndoController::instance->ClearUndoRedo();
    RoomSceneHost::Active()->State().current_jsonDefaultValue = MakeShared<JsonDefaultValue>(*design);
    co_await AddItems(TakeOffAllBut(design->materials), RemoveAllBut(design->products), supplies, run);
    if (!IsCurrent(run)) co_return;
    AdmitEdits();
    if (wasSaved) CountAsSaved();
}

/// Returns what is still to be placed.
List<JsonProductValue> RoomController::RemoveAllBut(List<JsonProductValue> wanted) {
    const auto placed = engine::world.FindAll<FurnitureGameObject>();
    const List<JsonProductValue> values = ProductController::GetJsonProductValue();
    for (size_t i = 0; i < values.size(); ++i) {
        if (TakeOne(wanted, values[i])) continue;
        placed[i]->Owner().SetActive(false);  // nothing may run into it in its last frame
        placed[i]->Owner().Destroy();
    }
    std::erase_if(unloadedProducts, [&](const JsonProductValue& value) { return !TakeOne(wanted, value); });
    return wanted;
}

/// Returns what is still to be put on.
List<JsonMaterialValue> RoomController::TakeOffAllBut(const List<JsonMaterialValue>& wanted) {
    unloadedMaterials.clear();
    List<JsonMaterialValue> missing;
    for (JsonMaterialValue worn : ProductController::GetJsonMaterialValue()) {
        const auto value = std::ranges::find(wanted, worn.object_key, &JsonMaterialValue::object_key);
        const bool isNeeded = value != wanted.end() && DesignSupplies::IsNeeded(*value);
        if (isNeeded && value->material_key != worn.material_key) missing.push_back(*value);
        if (isNeeded || !DesignSupplies::IsNeeded(worn)) continue;
        worn.material_key = "default";
        WallsController::instance->SetMaterialDefault(worn, nullptr);
    }
    return missing;
}
