// How the open room takes over what the customer does on other devices.
#include "core/helpers/HelpTool.h"
#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/DesignPacks.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::FirebaseRoomDataManagement;

namespace {

// Seconds.
constexpr double pauseBefore = 3;  ///< from the first news: the other may be in the middle of something
constexpr double longestCatchUp = 10;

/// A chosen piece may stay so. But nothing is in her hand, and what she tries is settled.
bool IsNobodyAtWork() {
    const bool isChoosingSlot = TouchController::instance->current_ceiling && !editing::Is3DView();
    return editing::IsRoomInReach() && !engine::input.IsPointerHeld() && !isChoosingSlot &&
           !UndoController::instance->edit.HasChanged();
}

/// With what this device has changed since.
Shared<JsonDefaultValue> JoinedWithOwn(const AppDataKey& room, const Shared<JsonDefaultValue>& stored) {
    const FirebaseRoomDataManagement& designs = *FirebaseRoomDataManagement::instance;
    return designs.gate->Join(HelpTool::GetRecontinueKey(room, designs.appInfo->applicationType), stored);
}

/// Somebody may be about to drag it.
void ChooseAgain(const std::string& name) {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>())
        if (NameOf(product->Record()) == name && !TouchController::instance->current) product->OnSelect();
}

}  // namespace

void RoomController::FollowWhenFree() {
    const auto designs = FirebaseRoomDataManagement::instance;
    if (!designs || !designs->appInfo || !IsShown() || IsAtWork()) return;  // a render station has nobody's designs
    if (role == DesignRole::Chosen) NoteReplaced();
    if (designs->ContinueCopy(roomKey) == followed) newsSince = engine::GameTime();
    if (engine::GameTime() < newsSince + pauseBefore || !IsNobodyAtWork()) return;
    newsSince = engine::GameTime();  // should it come to nothing, it is tried again
    Start(Follow(IsNobodyAtWork));
}

/// Whoever only looks at a design sees no news in it.
void RoomController::NoteReplaced() {
    const auto stored = FirebaseRoomDataManagement::instance->ContinueCopy(roomKey);
    if (!stored || std::exchange(followed, stored) == stored) return;
    KeepUnseen(JoinedWithOwn(roomKey, stored));
}

Task<> RoomController::CatchUp() {
    const auto isWanted = MakeShared<bool>(true);
    const Finally end{[isWanted] { *isWanted = false; }};
    co_await InTime(longestCatchUp, Follow([isWanted] { return *isWanted; }));
}

/// Only the pieces that differ, and without a veil. Once all is at hand, `isFree` is asked.
Task<> RoomController::Follow(std::function<bool()> isFree) {
    const auto designs = FirebaseRoomDataManagement::instance;
    const Shared<JsonDefaultValue> stored = designs->ContinueCopy(roomKey), before = kept;
    if (!stored || !isWhole || role == DesignRole::Chosen) co_return;
    const Shared<JsonDefaultValue> design = JoinedWithOwn(roomKey, stored);
    if (design == JoinedWithOwn(roomKey, nullptr)) co_return;  // what was done here is put aside first
    const std::set<std::string> names = Differences(*before, *design);
    const JsonDefaultValue news =
        JoinDesigns({}, *design, [&](const std::string& name) { return names.contains(name); });

    const int run = designRun;
    const auto supplies = MakeShared<DesignSupplies>();
    for (const JsonProductValue& value : news.products)
        co_await supplies->models.Load(room_packs::Model(value.original_sku));
    for (const JsonMaterialValue& value : news.materials)
        if (DesignSupplies::IsNeeded(value))
            co_await supplies->materials.Load(room_packs::Material(value.material_key));
    // Both have gone on meanwhile, or the user has left?
    if (!IsCurrent(run) || !IsShown() || kept != before || designs->ContinueCopy(roomKey) != stored || !isFree())
        co_return;

    followed = stored;
    role = DesignRole::Latest;
    RoomSceneHost::Active()->State().current_jsonDefaultValue = kept = design;
    if (names.empty()) co_return;
    const bool wasSaved = IsAsSaved();
    savedAs.clear();
    const auto touched = TouchController::instance->current.As<FurnitureGameObject>();
    const std::string chosen = touched ? NameOf(touched->Record()) : "";
    TakeAway(names);
    // In this frame, so that nothing is seen to come and go.
    co_await AddItems(news.materials, news.products, supplies, run);
    if (!IsCurrent(run)) co_return;
    if (names.contains(chosen)) ChooseAgain(chosen);
    if (wasSaved) CountAsSaved();
}

void RoomController::TakeAway(const std::set<std::string>& pieces) {
    const auto isOne = [&](const auto& value) { return pieces.contains(NameOf(value)); };
    std::erase_if(unloadedProducts, isOne);
    std::erase_if(unloadedMaterials, isOne);
    WallsController& walls = *WallsController::instance;
    List<Ref<GameObject>> changed, products;
    for (const std::string& name : pieces) {
        const bool isCurtain = walls.dicCurtains.ContainsKey(name);
        walls.SetMaterialDefault({name, isCurtain ? "curtain" : "", "default"}, nullptr);
        if (const auto surface = walls.SurfaceOf(name)) changed.push_back(surface);
        // A lamp that was moved may have hung here before: no step leads into a slot that is taken now.
        if (walls.dicCeilings_pendant.ContainsKey(name) || walls.dicCeilings_chandelier.ContainsKey(name))
            for (const auto& lamp : engine::world.FindAll<CeilingFurnitureGameObject>(engine::Hidden::Include))
                changed.push_back(&lamp->Owner());
    }
    for (const auto& object : furniture->ChildList()) {
        const auto product = object->Find<FurnitureGameObject>();
        if (!product || !isOne(product->Record())) continue;  // also one that only the history has: it is back
        if (product->isSelect) TouchController::instance->ResetCurrentITouchable(false);
        products.push_back(object);
    }
    changed.insert(changed.end(), products.begin(), products.end());
    UndoController::instance->Forget(changed);
    for (const auto& product : products) {
        product->SetActive(false);  // nothing may run into it in its last frame
        product->Destroy();
    }
}
