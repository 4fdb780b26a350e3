// Entering the room, its designs and its mirror. RoomVisibility.cpp has what is shown and what is see-through.
#include "room/scene/RoomController.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/Attend.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/SignedInUser.h"
#include "delivery/AssetStore.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Phrase.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/furniture/OwnSides.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DesignPacks.h"
#include "room/scene/ModeController.h"
#include "room/scene/PlayerController.h"
#include "room/scene/VRComponentInfo.h"
#include "ui/lessons/TutorialManagement.h"

static const engine::Known<RoomController> known;

namespace {

constexpr float environmentScale = 20;  ///< of an anchor without a place of its own
constexpr double longestLookup = 5;     ///< seconds

RoomSceneHost& Hub() { return *RoomSceneHost::Active(); }
AppState& Data() { return Hub().State(); }
bool IsStation() { return Zimbrel_Zaduv::SettingApp::instance->appInfo->renderMode; }

/// A room that is entered again in its plan has no use for the lesson of the 3D view.
void EnterViewTutorial() {
    if (ModeController::instance && Hub().catalog_mode == "3D")
        Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial("mode3d");
}

Zimbrel_Zaduv::FirebaseRoomDataManagement& StoredDesigns() {
    return *Zimbrel_Zaduv::FirebaseRoomDataManagement::instance;
}

/// None where the database does not answer, which the user is told.
Task<Shared<JsonDefaultValue>> Fetch(Task<Shared<JsonDefaultValue>> lookup) {
    engine::Trouble trouble;
    try {
        if (const auto design = co_await InTime(longestLookup, std::move(lookup))) co_return *design;
        trouble = engine::DatabaseTrouble();
    } catch (const engine::DatabaseError& error) {
        LogError("The design could not be fetched: {}", error.what());
        trouble = error.trouble;
    }
    failure("saving.not-fetched", trouble);
    co_return {};
}

/// The same, for one that she has not asked for and can do without.
Task<Shared<JsonDefaultValue>> Find(Task<Shared<JsonDefaultValue>> lookup) {
    try {
        if (const auto design = co_await InTime(longestLookup, std::move(lookup))) co_return *design;
    } catch (const engine::DatabaseError& error) {
        Log("A design to compare with has not arrived: {}", error.what());
    }
    co_return nullptr;
}

/// Her own design of a room that she enters with another one. None where it is late, or nobody can read it.
Task<Shared<JsonDefaultValue>> FindReplaced(AppDataKey room) {
    if (!Zimbrel_Zaduv::FirebaseRoomDataManagement::instance) co_return nullptr;  // the earlier screens store none
    const auto found = co_await Find(StoredDesigns().GetFirebaseRoomJsonValue(room));
    co_return RoomController::RoleOfStored(room) == DesignRole::Latest ? found : nullptr;
}

/// Gets what the device lacks of a design that is to replace the one on show. Without it that stays, which is said.
Task<bool> FetchFor(const AppDataKey& room, const JsonDefaultValue& design) {
    return Attend(engine::Say("saving.not-fetched"), FetchLacking(room_packs::ForBuilding(room, design)));
}

void ReportLeftOut(int count) {
    const char* detail = engine::IsRoomForMeshes() ? "loading.left-out-detail" : "loading.full-detail";
    if (const auto popups = PopupManagement::instance)
        popups->ShowResultPopup(engine::Say("loading.left-out"), engine::Say(detail, count));
}

/// With each visit, and each design that takes another's place. The earlier screens have a switch of their own.
void ShowAccessories() {
    if (ModeController::instance) Zimbrel_Zaduv::SettingApp::instance->SetOnProp(true);
}

bool IsListed(const JsonProductValue& product) { return IsPackListed(room_packs::Model(product.original_sku)); }
bool IsListed(const JsonMaterialValue& value) { return IsPackListed(room_packs::Material(value.material_key)); }

/// A house that was published anew may lack one.
bool HasSurface(const JsonMaterialValue& value) {
    const WallsController& walls = *WallsController::instance;
    return walls.dicMeshs.ContainsKey(value.object_key) || walls.dicCurtains.ContainsKey(value.object_key);
}

void FlipX(GameObject& object) {
    const Vector3 scale = object.LocalScale();
    object.SetLocalScale({-scale.x, scale.y, scale.z});
}

}  // namespace

/// The room is at work for as long as one of these lives, or until it goes.
class RoomController::Work {
public:
    explicit Work(Ref<RoomController> room) : room(room) {
        if (++room->tasksAtWork == 1) room->busy.emplace();
    }
    Work(const Work&) = delete;
    ~Work() {
        if (room && --room->tasksAtWork == 0) room->busy.reset();
    }

private:
    Ref<RoomController> room;
};

void RoomController::OnCreate() {
    SignedInUser::askRoom = [] { return instance && instance->HasChanged(); };
    if (furniture) return;
    furniture = Owner().AddChild("Furniture");
    furniture->SetPosition({});
}

/// Every frame, since a picture that is zoomed over the room switches it off when it closes.
void RoomController::OnUpdate() {
    if (IsShown() && !engine::input.IsMultiTouch()) Zimbrel_Zaduv::SettingApp::instance->SetMultiTouch(true);
    FollowWhenFree();
}

void RoomController::OnDestroy() {
    busy.reset();  // what still waits for a pack may take long to notice
}

// ---- Entering ----

void RoomController::CheckRoom(std::string houseSetting, std::optional<AppDataKey> of) {
    Log("Check Room : {}", houseSetting);
    roomKey = std::move(of).value_or(Data().appDataKey);
    fetched.clear();
    entering();
    canvas->SetActive(false);

    if (std::exchange(currentHouseSetting, houseSetting) != houseSetting || !isRoomSet) {
        SetUpRoom();
    } else {
        OffTranparentFloor(0);
        EnterViewTutorial();
        CountAsSaved();
    }

    entered();
    // The plan needs its canvas: the ceiling slots are chosen on it.
    const auto rig = CamerasController::instance;
    if (Hub().catalog_mode != "3D" && !IsStation()) rig->CheckRoomCanvas(rig->currentCam);
}

void RoomController::CheckRoom() {
    roomKey = Data().appDataKey;
    if (isRoomSet) OffTranparentFloor(0);
    else SetUpRoom();
}

void RoomController::SetUpRoom() { Start(SetUp()); }

Task<> RoomController::SetUp() {
    Hub().roomController = this;
    SetCanvas();
    SetReflectionProbe();
    const Work work(this);
    if (!IsStation()) BeginVisit();

    // The stored poses are those of the left variant: first they, then the mirror, then the framing.
    const auto rig = CamerasController::instance;
    if (!rig->isPosed) co_await Until([rig] { return !rig || rig->isPosed; });
    if (IsGone()) co_return;
    SetMirrorMode(roomKey.house_mode_key);
    pointPlayer->SetActive(false);

    const bool hasPerspective = bool(ModeController::instance);
    if (!IsStation()) {
        rig->FrameViews();
        if (!hasPerspective && cameras->IsActive()) rig->ActiveCamera(true);
        PlaceRigs();
        if (role == DesignRole::Chosen) co_await CompareWithOwn();
        if (IsGone()) co_return;
        Start(ApplyDesign());
        co_await Until([this] { return IsGone() || environmentLoaded; });
        if (IsGone()) co_return;
        BeginFromOpened();
    }

    isRoomSet = true;
    OffTranparentFloor(0);
    if (room->IsActive()) EnterViewTutorial();
}

Task<> RoomController::CompareWithOwn() {
    const auto own = co_await FindReplaced(roomKey);
    if (IsGone()) co_return;
    if (!own || !Differences(*own, *Data().current_jsonDefaultValue).empty()) co_return KeepUnseen(own);
    Data().current_jsonDefaultValue = own;
    role = DesignRole::Latest;
}

/// A room that was left in its plan or at a wall opens in 3D again.
void RoomController::BeginVisit() {
    const auto modes = ModeController::instance;
    if (modes && Hub().catalog_mode != "3D") {
        flatViewForgotten();
        modes->Active3DMode(true);
    }
    Hub().SetMode(modes ? "3D" : "Floor");
    ShowAccessories();
    environmentLoaded = false;
}

void RoomController::PlaceRigs() {
    if (const auto orbit = CameraControllerPerspective::instance) orbit->SetupCamera();
    const auto rig = CamerasController::instance;
    const auto inside = VRComponentInfo::instance;
    const Vector3 position = pointPlayer->Position(), angles = pointPlayer->EulerAngles();
    rig->player = inside->player;
    inside->player->SetPlayerPosition(position, angles);
    inside->SetPlayerPosition(position, angles);
    inside->SetPlayer360Position(position, angles);
    inside->SetPostProcess(rig->post_profile);
}

Task<> RoomController::SetRoomMaterialInfo(std::string house_key, std::string room_link, std::string room_key) {
    const std::string key = room_packs::Presets(house_key, room_link, room_key);
    isRoomMaterialCheck = false;
    const Finally end{[this] { isRoomMaterialCheck = true; }};
    if (!IsPackListed(key)) {
        Log("No Asset Key : {}", key);
        co_return;
    }
    Log("Load : {}", key);
    try {
        const auto presets = co_await LoadFirstOfPack<RoomMaterialInfoSO>(key);
        if (!IsGone()) WallsController::instance->roomMaterialInfoSO = presets;
    } catch (const std::exception& error) {
        LogError("The room has no finishes of its own: {}", error.what());
    }
}

// ---- Designs ----

void RoomController::SetUserRoomData() {
    SetRole(DesignRole::Chosen);
    Start(ApplyDesign());
}

void RoomController::KeepDesign() {
    const auto writer = Zimbrel_Zaduv::ProductController::instance;
    if (writer && IsShown() && !IsStation()) writer->SaveLatestUserValue();
    madeWay = nullptr;
}

void RoomController::BeginFromOpened() {
    CountAsSaved();  // who only looks round is not asked to save
    opened = Fingerprint(*Data().current_jsonDefaultValue);
    if (role == DesignRole::Chosen && kept) Start(KeepIfCleared());
}

Task<> RoomController::KeepIfCleared() {
    std::set<std::string> cleared{Fingerprint({}), fetched};
    if (!cleared.contains(Fingerprint(*kept))) {
        const int run = designRun;
        const auto readyMade = co_await Find(StoredDesigns().GetFirebaseRoomJsonValueDefault(roomKey));
        if (!readyMade || !IsCurrent(run) || role != DesignRole::Chosen) co_return;
        cleared.insert(Fingerprint(*readyMade));
    }
    NoteReplaced();  // another device may have furnished it meanwhile
    if (!cleared.contains(Fingerprint(*kept)) || RoleOfStored(roomKey) != DesignRole::Latest) co_return;
    KeepDesign();
    fetched = Fingerprint(*kept);
}

bool RoomController::HasChanged() {
    if (!IsShown()) SetActiveObject(true);  // the earlier catalogue hides it, and it would read as an empty room
    TouchController::instance->ResetCurrentITouchable(false);
    return !IsAtWork() && !IsAsSaved();
}

bool RoomController::IsAsSaved() const { return Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot()) == saved; }

void RoomController::CountAsSaved() {
    if (IsShown()) CountAsSaved(Zimbrel_Zaduv::ProductController::Snapshot());
}

void RoomController::CountAsSaved(const JsonDefaultValue& design) {
    saved = Fingerprint(design);
    madeWay = nullptr;
}

bool RoomController::Shows(const JsonDefaultValue& design) const {
    return isWhole && role != DesignRole::Chosen && kept && Differences(*kept, design).empty() &&
           std::ranges::none_of(unloadedProducts, [](const auto& product) { return IsListed(product); }) &&
           std::ranges::none_of(unloadedMaterials,
                                [](const auto& value) { return IsListed(value) && HasSurface(value); });
}

Task<> RoomController::ApplyDesign() {
    const int run = ++designRun;
    environmentLoaded = false;
    const Work work(this);
    const Finally end{[this, run] {
        if (IsCurrent(run)) environmentLoaded = true;
    }};
    const Shared<JsonDefaultValue> design = Data().current_jsonDefaultValue;
    NameProducts(*design);
    try {
        Empty();
        WallsController::instance->SetRoomMaterialInfoSO();
        co_await AddItems(design->materials, design->products, MakeShared<DesignSupplies>(), run);
        if (IsCurrent(run)) co_await LoadEnvironment(run);
        if (!IsCurrent(run)) co_return;
        AdmitEdits();
        if (role != DesignRole::Chosen) CountAsSaved();
    } catch (const std::exception& error) {
        LogError("The design is not shown whole: {}", error.what());
        if (IsCurrent(run)) setback("saving.design-incomplete");
    }
}

void RoomController::AdmitEdits() {
    if (!IsShown()) return;  // it was left meanwhile, and is built anew for the next visit
    isWhole = role != DesignRole::StandIn;
    if (role != DesignRole::Chosen) kept = isWhole ? Data().current_jsonDefaultValue : nullptr;
}

Task<> RoomController::SetFurnitureAndWalls(List<JsonMaterialValue> materials, List<JsonProductValue> products) {
    return AddItems(std::move(materials), std::move(products), MakeShared<DesignSupplies>(), designRun);
}

Task<> RoomController::AddItems(List<JsonMaterialValue> materials, List<JsonProductValue> products,
                                Shared<DesignSupplies> supplies, int run) {
    furnitureLoaded = false;
    const Finally end{[this, run] {
        if (IsCurrent(run)) furnitureLoaded = true;
    }};
    MakeFloorsSolid();
    const bool hasProducts = !products.empty();
    itemsLeftOut.clear();
    co_await AddMaterials(std::move(materials), supplies, run);
    co_await AddProducts(std::move(products), supplies, run);
    if (hasProducts) co_await NextFrame();  // their first
    if (!IsCurrent(run)) co_return;

    if (isRoomSet && !IsStation()) {
        ShowFloorLevel();
        RefreshTranparentFurniture();
    }
    if (!itemsLeftOut.empty() && !IsStation()) Start(TellOfMissing(run));
}

/// What no catalogue offers any more is told once. All stays in the design: it may come back.
Task<> RoomController::TellOfMissing(int run) {
    isCatalogueCurrent = false;
    try {
        isCatalogueCurrent =
            !std::ranges::all_of(itemsLeftOut, IsPackListed) && co_await Hub().Store().IsCatalogueCurrent();
    } catch (const std::exception& error) {
        Log("Whether a newer catalogue has what is missing is not known: {}", error.what());
    }
    if (!IsCurrent(run)) co_return;
    if (isCatalogueCurrent) ForgetUnlisted();
    if (!itemsLeftOut.empty()) ReportLeftOut(itemsLeftOut.Count());
}

void RoomController::ForgetUnlisted() {
    const std::string place = "gone from " + HelpTool::GetSaveRefKey(roomKey);
    const std::string before = engine::preferences::GetString(place);
    std::string told = before;  // of all designs of the room: each lacks something else
    const auto count = std::erase_if(itemsLeftOut, [&](const std::string& key) {
        const bool isListed = IsPackListed(key);
        if (!isListed && !engine::Contains(told, key + " ")) told += key + " ";
        return !isListed;
    });
    if (told == before) return;
    engine::preferences::SetString(place, told);
    if (const auto popups = PopupManagement::instance)
        popups->ShowResultPopup(engine::Say("loading.gone"), engine::Say("loading.gone-detail", count));
}

Task<> RoomController::AddMaterials(List<JsonMaterialValue> materials, Shared<DesignSupplies> supplies, int run) {
    for (const JsonMaterialValue& value : materials) {
        if (!DesignSupplies::IsNeeded(value)) continue;
        const std::string key = room_packs::Material(value.material_key);
        const auto material = co_await supplies->materials.Load(key);
        if (!IsCurrent(run)) break;
        if (material && HasSurface(value)) WallsController::instance->SetMaterialDefault(value, material);
        else unloadedMaterials.push_back(value);
        if (!material) itemsLeftOut.push_back(key);
    }
}

Task<> RoomController::AddProducts(List<JsonProductValue> products, Shared<DesignSupplies> supplies, int run) {
    // First all models, then all products: a room that gained one in every frame would be drawn anew in every frame.
    DesignPacks<engine::Prefab>& packs = supplies->models;
    for (const JsonProductValue& value : products) packs.Begin(room_packs::Model(value.original_sku));
    List<Shared<engine::Prefab>> models;
    for (const JsonProductValue& value : products) {
        models.push_back(co_await packs.Load(room_packs::Model(value.original_sku)));
        if (!IsCurrent(run)) co_return;
    }
    for (size_t i = 0; i < products.size(); ++i) {
        const JsonProductValue& value = products[i];
        bool isPlaced = false;
        engine::Guarded([&] {
            if (!models[i] || !engine::IsRoomForMeshes()) return;
            FurnitureController::instance->CreateFurnitureDefault(models[i], value.original_sku, value.position,
                                                                  value.eulerAngles, value.defaultLayer,
                                                                  value.floorIndex, value.ceiling_key);
            FurnitureController::instance->drawObjects->Find<FurnitureGameObject>()->SetRecord(value);
            isPlaced = true;
        });
        if (isPlaced) continue;
        unloadedProducts.push_back(value);
        itemsLeftOut.push_back(room_packs::Model(value.original_sku));
    }
}

Task<> RoomController::SetEnvirontment() { return LoadEnvironment(designRun); }

Task<> RoomController::LoadEnvironment(int run) {
    Log("Set Environment");
    if (environment) std::exchange(environment, nullptr)->Destroy();
    DesignPacks<engine::Prefab> packs;
    const auto outdoors = co_await packs.Load(room_packs::View(roomKey));
    if (!IsCurrent(run)) co_return;
    environmentLoaded = true;
    if (outdoors) PlaceEnvironment(*outdoors);
}

void RoomController::PlaceEnvironment(const engine::Prefab& outdoors) {
    if (!environmentPositionCreate) CreateEnvironmentPosition();
    environment = outdoors.Instantiate(*environmentPosition);
    environment->SetLocalPosition({});
    environment->SetEulerAngles({});
    environment->SetLocalScale({1, 1, 1});
    environment->SetActive(room->IsActive());  // the room may have been left meanwhile
    try {
        environment->Find<engine::MeshRenderer>()->FirstMaterial()->SetFloat("_Emission", envi_emission);
    } catch (const std::exception&) {
        Log("Try Catch : Change emission environtment");
    }
}

DesignRole RoomController::RoleOfStored(const AppDataKey& room) {
    return StoredDesigns().IsUnreadable(room) ? DesignRole::StandIn
           : StoredDesigns().IsAwaited(room)  ? DesignRole::Awaited
                                              : DesignRole::Latest;
}

void RoomController::ResetUserRoomData() { Start(ResetDesign()); }

Task<> RoomController::ResetDesign() {
    const Work work(this);
    const auto design = co_await Fetch(StoredDesigns().GetFirebaseRoomJsonValueDefault(roomKey));
    if (!design || !co_await FetchFor(roomKey, *design) || IsGone()) co_return;
    const int run = designRun + 1;
    co_await ReplaceDesign(*design, DesignRole::Chosen);
    if (IsCurrent(run)) KeepDesign();
}

void RoomController::LoadUserRoomData(std::optional<JsonDefaultValue> jsonDefaultValue, std::string save_key) {
    Start(LoadDesign(std::move(jsonDefaultValue), std::move(save_key)));
}

Task<> RoomController::LoadDesign(std::optional<JsonDefaultValue> design, std::string save_key) {
    const Work work(this);
    DesignRole as = DesignRole::Chosen;
    if (!design) {
        const auto stored = co_await Fetch(StoredDesigns().GetFirebaseRoomJsonValue(roomKey));
        if (!stored) co_return;
        design = *stored;
        as = RoleOfStored(roomKey);
    }
    if (!co_await FetchFor(roomKey, *design) || IsGone()) co_return;
    currentHouseSetting = engine::Lower(roomKey.houseSetting_key) + (save_key.empty() ? "" : "-" + save_key);
    const int run = designRun + 1;
    co_await ReplaceDesign(std::move(*design), as);
    if (!IsCurrent(run)) co_return;
    savedAs = std::move(save_key);
    if (role == DesignRole::Chosen) KeepUnseen(kept);
    BeginFromOpened();
}

Task<> RoomController::ReplaceDesign(JsonDefaultValue design, DesignRole as) {
    Data().current_jsonDefaultValue = std::make_shared<JsonDefaultValue>(std::move(design));
    SetRole(as);
    savedAs.clear();
    ShowAccessories();
    return ApplyDesign();
}

void RoomController::KeepUnseen(const Shared<JsonDefaultValue>& own) {
    kept = own ? MakeShared<JsonDefaultValue>(*own) : nullptr;
    if (kept) kept->edits.clear();
}

void RoomController::SetRole(DesignRole as) {
    if (std::exchange(role, as) == DesignRole::Awaited) kept = nullptr;
}

void RoomController::ClearUserRoomData() {
    // Whatever still loads would fill the room again.
    ++designRun;
    furnitureLoaded = environmentLoaded = true;
    ShowAccessories();
    Empty();
    if (isRoomSet && !IsStation()) ShowFloorLevel();
    SetRole(DesignRole::Chosen);
    savedAs.clear();
    AdmitEdits();
    KeepDesign();
}

void RoomController::AddUnloaded(JsonDefaultValue& snapshot) const {
    for (const JsonProductValue& wanted : unloadedProducts) {
        const bool isSlotTaken =
            !wanted.ceiling_key.empty() &&
            std::ranges::count(snapshot.products, wanted.ceiling_key, &JsonProductValue::ceiling_key) > 0;
        if (!isSlotTaken) snapshot.products.push_back(wanted);
    }
    for (const JsonMaterialValue& wanted : unloadedMaterials) {
        const auto worn = std::ranges::find(snapshot.materials, wanted.object_key, &JsonMaterialValue::object_key);
        if (worn == snapshot.materials.end()) snapshot.materials.push_back(wanted);
        else if (worn->material_key == "default") *worn = wanted;
    }
}

void RoomController::LeaveOutGone(JsonDefaultValue& snapshot) const {
    if (!isCatalogueCurrent) return;
    std::erase_if(snapshot.products, [](const auto& product) { return !IsListed(product); });
    std::erase_if(snapshot.materials,
                  [](const auto& value) { return DesignSupplies::IsNeeded(value) && !IsListed(value); });
}

void RoomController::Empty() {
    isWhole = false;  // letting go of a piece records it, and would store what is about to go
    unloadedMaterials.clear();
    unloadedProducts.clear();
    itemsLeftOut.clear();
    TouchController::instance->ResetCurrentITouchable(false);
    MakeFloorsSolid();
    WallsController::instance->ResetMaterial();
    FurnitureController::instance->ClearFurniture();
    if (UndoController::instance) UndoController::instance->ClearUndoRedo();  // a render station has none
}

// ---- Left and right ----

void RoomController::SetMirrorMode(std::string mode) {
    Log("Set Mirror Mode : {}", mode);
    if (!environmentPositionCreate) CreateEnvironmentPosition();
    if (mode == currentMirrorMode) return;

    FlipRoom();
    for (const auto& text : engine::world.FindByTag("TextWall", engine::Hidden::Include)) {
        text->SetActive(false);
        FlipX(*text);
    }
    for (const auto& object : engine::world.FindByTag("ReflectionProbe", engine::Hidden::Include))
        if (const auto probe = object->Find<engine::ReflectionProbe>()) probe->center.x = -probe->center.x;
    currentMirrorMode = std::move(mode);
}

/// What could not be loaded goes along: an empty object holds its place meanwhile.
void RoomController::FlipRoom() {
    List<Ref<GameObject>> places;
    for (const JsonProductValue& product : unloadedProducts) {
        places.push_back(furniture->AddChild(product.original_sku));
        places.back()->SetPosition(product.position);
        places.back()->SetEulerAngles(product.eulerAngles);
    }
    FlipX(Owner());
    for (int i = 0; i < places.Count(); ++i) {
        unloadedProducts[i].position = places[i]->Position();
        unloadedProducts[i].eulerAngles = places[i]->EulerAngles();
        places[i]->DestroyNow();
    }
    for (const auto& thing : Owner().FindAllInChildren<OwnSides>(engine::Hidden::Include)) thing->Settle();
}

void RoomController::CreateEnvironmentPosition() {
    Log("Set Environment Postion");
    if (environmentPosition && environment) std::exchange(environment, nullptr)->Destroy();
    environmentPosition = Owner().AddChild("EnvironmentPosition");
    environmentPosition->SetPosition(isEnviHavePosition ? envi_position : pointPlayer->Position());
    environmentPosition->SetEulerAngles(isEnviHavePosition ? envi_rotation : Vector3{});
    environmentPosition->SetLocalScale(isEnviHavePosition ? envi_scale : Vector3{1, 1, 1} * environmentScale);
    environmentPositionCreate = true;
}

// ---- For preparing a room scene ----

void RoomController::SetEnvironmentPosition() {
    envi_position = environment->Position();
    envi_rotation = environment->EulerAngles();
    envi_scale = environment->LocalScale();
    isEnviHavePosition = true;
    Log("Done");
}

void RoomController::MakeRoomReadyToBuildAsset() {
    cameras->Find<CamerasController>()->LinkCamera();
    if (environment) environment->DestroyNow();
    if (!cameras_3d) return;
    std::exchange(cameras_3d, nullptr)->SetActive(true);
    cameras->Find<CamerasController>()->ActiveCamera(false);
}

void RoomController::ShowPreviewCamera() {
    cameras->Find<CamerasController>()->OpenPreviewCamera();
    const auto orbit = Owner().FindInChildren<Camera3DController>();
    if (!orbit) return;
    cameras_3d = &orbit->Owner();
    cameras_3d->SetActive(false);
}
