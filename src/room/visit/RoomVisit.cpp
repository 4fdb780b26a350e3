// Its design is looked up, its packs are fetched, its scene is loaded, and its controller builds it.
// RoomVisitPictures.cpp has what its cameras show.
#include "room/visit/RoomVisit.h"

#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/AnimationManagement.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "core/hub/ScreenController.h"
#include "core/records/RoomAssets.h"
#include "core/state/DataManagement.h"
#include "core/state/LoadTest.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/assets/Pack.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/FirstPicture.h"
#include "engine/pictures/Material.h"
#include "engine/scenes/Prefab.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Navigation.h"
#include "engine/ui/Text.h"
#include "engine/ui/View.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"

#include <unordered_set>

namespace Zimbrel_Zaduv {

static const engine::Known<RoomVisit> known;

namespace {

// Seconds.
constexpr double longestAnimationLoad = 2;
constexpr double longestLookup = 10;  // three reads, each late
constexpr double pauseBetweenLookups = 5;
constexpr double usualLoad = 10;
constexpr double longestFirstPicture = 20;
constexpr double shortestLoadingScreen = 0.5;

/// For after a wait that knows nothing of the token.
void EndIfCancelled(const std::stop_token& cancel) {
    if (cancel.stop_requested()) throw engine::Cancelled();
}

bool IsLacking(const std::string& key) {
    const JsonControlAsset& packs = *DataManagement::instance->jsonControlAsset;
    if (packs.dicAssetDownload.ContainsKey(key)) return true;
    return packs.dicAssetManifest.ContainsKey(key) && !engine::files::Exists(AssetManagement::instance->PathOf(key));
}

void FetchIfLacking(const std::string& key) {
    if (!IsLacking(key)) return;
    AssetManagement& store = *AssetManagement::instance;
    store.LoadAndSaveAsset(SettingApp::instance->appInfo->awsUrl + "/" + key, store.PathOf(key));
}

void FetchEachOnce(const auto& items, auto keyOf) {
    std::unordered_set<std::string> asked;
    for (const auto& item : items)
        if (const auto [key, isNew] = asked.insert(keyOf(item)); isNew) FetchIfLacking(*key);
}

Task<Shared<JsonDefaultValue>> LookUp(const AppDataKey& room) {
    return FirebaseRoomDataManagement::instance->GetFirebaseRoomJsonValue(room);
}

/// Reads a pack that the device has, and makes ready what will be drawn of it. The room reads it again, and then finds
/// all that is large in memory.
Task<> Provide(std::string key, std::shared_ptr<engine::Provisions> provisions) try {
    const std::string path = AssetManagement::instance->PathOf(key);
    if (IsLacking(key) || !engine::files::Exists(path)) co_return;
    const Shared<engine::Pack> pack = co_await engine::Pack::OpenAsync(path);
    if (!pack) co_return;
    const auto assets = co_await pack->LoadAllAsync<engine::Asset>();
    for (const Shared<engine::Asset>& asset : assets) {
        if (const auto tree = asset.As<engine::ObjectTree>()) provisions->Add(*tree->Build());
        if (const auto material = asset.As<engine::Material>()) provisions->Add(*material);
        if (const auto presets = asset.As<RoomMaterialInfoSO>())
            for (const auto& [mesh, worn] : presets->jsonRoomMaterial.dicJsonRoomMaterialComponent)
                for (const Shared<engine::Material>& material : worn.materials)
                    if (material) provisions->Add(*material);
    }
} catch (const std::exception& error) {
    Log("The pack {} is not made ready: {}", key, error.what());  // the room reports what it cannot use
}

/// Ends when all that the device has of a room is ready to be drawn.
Task<> ProvideFor(AppDataKey room, Shared<JsonDefaultValue> design, std::shared_ptr<engine::Provisions> provisions) {
    if (!engine::display.IsOpen()) co_return;
    std::set<std::string> keys = room_packs::ForBuilding(room, *design);
    keys.insert(engine::Lower(room_packs::Scene(room)));
    std::erase_if(keys, [](const std::string& key) { return key.starts_with("bg/"); });  // the room reads its view once
    std::vector<Task<>> tasks;
    for (const std::string& key : keys) tasks.push_back(Provide(key, provisions));
    co_await All(std::move(tasks));
    co_await Until([=] { return provisions->AreReady(); });
}

ScreenController& Hub() { return *ScreenController::instance; }

void TellTitles(const AppDataKey& room) {
    const JsonControlProject& catalogue = DataManagement::instance->Projects();
    const engine::Phrase name = WithSetting(RoomName(catalogue, room.house_key, room.room_key), catalogue, room);
    RoomVisit::titled(name, PlaceName(catalogue, room, "Not Data"));
}

}  // namespace

/// A room belongs to the user who has entered it. One who is signed in anew, as after an update, is led home.
void RoomVisit::OnCreate() {
    UserManagement::leavingRoom.Add(this, [this] { LeaveRoom(); });
    UserManagement::userChanged.Add(this, [this] {
        if (!Hub().main_camera || !Hub().IsInRoom()) return;
        PutRoomAway();
        UserManagement::instance->exitRoom = false;  // the question whether to save has gone without an answer
        Hub().SetScreenOrientationUI();
    });
}

void RoomVisit::ReportSceneChange(const std::string& what, const std::string& path) const {
    LogError("{} : {}", what, path);
}

void RoomVisit::SetRoomMaterialInfo(const std::string& house_key, const std::string& room_link,
                                    const std::string& room_key) {
    FetchIfLacking(room_packs::Presets(house_key, room_link, room_key));
}

void RoomVisit::SetProduct(const List<JsonProductValue>& products) {
    FetchEachOnce(products, [](const JsonProductValue& product) { return room_packs::Model(product.original_sku); });
}

void RoomVisit::SetMaterial(const List<JsonMaterialValue>& materials) {
    FetchEachOnce(materials, room_packs::NumberedMaterial);
}

void RoomVisit::MobileLoadAdditiveScene(std::string path) { Start(LoadSceneByName(std::move(path))); }

void RoomVisit::LoadRoom(std::optional<JsonDefaultValue> jsonDefaultValue, std::string save_key) {
    if (Hub().isLoadingRoom) return;  // a second tap
    std::exchange(visit, {}).request_stop();
    Start(OpenRoom(std::move(jsonDefaultValue), std::move(save_key), visit.get_token()));
}

void RoomVisit::CancelLoadRoom() {
    if (isFetching) GiveUpRoom();
}

Task<> RoomVisit::OpenRoom(std::optional<JsonDefaultValue> design, std::string save_key, std::stop_token cancel) {
    Hub().isLoadingRoom = isFetching = true;
    try {
        co_await ShowLoadingScreen(cancel);
        const double pauseEnds = engine::GameTime() + shortestLoadingScreen;
        const AppDataKey room = WithPresentScenes(DataManagement::instance->appDataKey);
        TellTitles(room);
        DesignRole role = DesignRole::Chosen;
        if (!design) {
            design = co_await LookUpDesign(room);
            role = design ? RoomController::RoleOfStored(room) : DesignRole::Awaited;
        }
        EndIfCancelled(cancel);

        TakeDesign(room, std::move(design), role);
        const auto provisions = std::make_shared<engine::Provisions>();  // until the room has drawn them
        co_await ProvideFor(room, DataManagement::instance->current_jsonDefaultValue, provisions);
        co_await Until([=] { return engine::GameTime() >= pauseEnds; }, cancel);
        co_await LoadRoomScene(room, cancel);
        if (cancel.stop_requested() && Hub().roomController) HideActiveScene();  // its user went while it was read
        EndIfCancelled(cancel);
        co_await EnterRoom(room, role, save_key, cancel);
        if (role == DesignRole::StandIn) setback("saving.design-unreadable");
        if (role == DesignRole::Awaited) Start(WaitForDesign(room, cancel));
    } catch (const std::exception& error) {
        if (cancel.stop_requested()) co_return;
        LogError("The room could not be opened: {}", error.what());
        GiveUpRoom();
        PopupManagement::instance->Tell(engine::Say("loading.failed"), engine::TroubleOf(error));
    }
}

Task<> RoomVisit::ShowLoadingScreen(std::stop_token cancel) {
    Start(UserManagement::instance->PostEvent("UI(Manual)", "SelectRoom", "uiEvent",
                                              DataManagement::instance->appDataKey));
    Hub().SetScreenOrientationRoom();
    const Busy busy;
    try {
        AnimationManagement& animations = *AnimationManagement::instance;
        co_await InTime(longestAnimationLoad,
                        animations.LoadAnimation(animations.houseLoading, "animation/houseloading"));
    } catch (const std::exception& error) {
        LogError("The room is opened without its animation: {}", error.what());
    }
    EndIfCancelled(cancel);
    Hub().CallEvent("LoadRoom");
    Start(ApologizeIfSlow(cancel));
}

Task<> RoomVisit::ApologizeIfSlow(std::stop_token cancel) {
    if (!slowLoading_panel) co_return;
    slowLoading_panel->SetActive(false);
    co_await Seconds(usualLoad, cancel);
    // Without a line the fetching begins only about now, after the wait for the design.
    for (; Hub().isLoadingRoom; co_await NextFrame(cancel)) {
        const bool isFetching = AssetManagement::instance->network->networkActive;
        slowLoading_panel->Find<engine::Text>()->SetPhrase(
            engine::PhraseOf(isFetching ? "loading.slow-line" : "loading.slow"));
        slowLoading_panel->SetActive(true);
    }
}

Task<std::optional<JsonDefaultValue>> RoomVisit::LookUpDesign(AppDataKey room) {
    if (const auto design = co_await InTime(longestLookup, LookUp(room))) co_return **design;
    Log("Timeout");
    co_return std::nullopt;
}

void RoomVisit::TakeDesign(const AppDataKey& room, std::optional<JsonDefaultValue> design, DesignRole role) {
    DataManagement& data = *DataManagement::instance;
    // The hidden scene serves only if it shows this very design: another device may have changed that since.
    const bool isShown =
        role == DesignRole::Latest && design && Hub().roomController && Hub().roomController->Shows(*design);
    if (!isShown) scene_key.clear();
    data.current_jsonDefaultValue = MakeShared<JsonDefaultValue>(std::move(design).value_or(JsonDefaultValue{}));

    SetProduct(data.current_jsonDefaultValue->products);
    SetMaterial(data.current_jsonDefaultValue->materials);
    SetRoomMaterialInfo(room.house_key, room_packs::Link(room), room.room_key);
    // Whatever else the room will ask for is fetched now too, while the user can still cancel.
    for (const std::string& key : room_packs::ForBuilding(room, *data.current_jsonDefaultValue)) FetchIfLacking(key);
}

Task<> RoomVisit::LoadRoomScene(AppDataKey room, std::stop_token cancel) {
    if (std::string standIn = load_test::SceneForRoom(); !standIn.empty()) {
        co_await Until([] { return !AssetManagement::instance->network->networkActive; }, cancel);
        isFetching = false;
        co_await LoadSceneByName(std::move(standIn));
        co_return;
    }
    // Whatever else is on its way, such as the pictures of the page before, keeps nobody out of a room.
    std::set<std::string> wanted = room_packs::ForBuilding(room, *DataManagement::instance->current_jsonDefaultValue);
    wanted.insert(room_packs::Scene(room));
    co_await engine::Within(cancel, FetchLacking(std::move(wanted)));
    const Shared<engine::Pack> pack = co_await OpenListedPack(room_packs::Scene(room));
    if (pack->ScenePaths().empty()) throw std::runtime_error("no scene can be had from " + room_packs::Scene(room));
    EndIfCancelled(cancel);  // from here on nothing may be cancelled
    isFetching = false;
    co_await ShowRoomScene(pack, pack->ScenePaths().front(), room_packs::SceneKey(room));
}

Task<> RoomVisit::EnterRoom(AppDataKey room, DesignRole role, std::string save_key, std::stop_token cancel) {
    const Ref<RoomController> controller = Hub().roomController;
    if (!controller) throw std::runtime_error("the scene " + activeRoomScene + " is no room");
    controller->roomKey = room;
    controller->role = role;
    controller->savedAs = save_key;
    Hub().main_camera->SetActive(false);
    Hub().CallEvent("GoRoom");
    Hub().isLoadingRoom = false;
    co_await NextFrame(cancel);  // the room's components and its screen have their first frame

    AnimationManagement::instance->UnloadAnimation(AnimationManagement::instance->houseLoading);
    co_await Within(cancel, controller->SetRoomMaterialInfo(room.house_key, room_packs::Link(room), room.room_key));
    controller->CheckRoom(engine::Lower(room.houseSetting_key) + (save_key.empty() ? "" : "-" + save_key), room);

    // The loading page still lies over the room, and stays until that is worth seeing.
    const Ref<engine::View> cover = engine::View::Named("HouseLoading");
    if (!cover || !cover->IsShown()) co_return;
    co_await Until([controller] { return !controller || !controller->IsAtWork(); }, cancel);
    const double patienceEnds = engine::RealTime() + longestFirstPicture;
    if (engine::display.IsOpen())
        co_await Until([=] { return engine::PrepareFirstPicture() || engine::RealTime() > patienceEnds; }, cancel);
    engine::Navigation::instance->GoTo({"Room"});
}

/// Puts the design into a room that was opened without it, beside what the user has done there meanwhile.
Task<> RoomVisit::WaitForDesign(AppDataKey room, std::stop_token cancel) {
    setback("loading.late");
    Shared<JsonDefaultValue> design;
    const auto hasArrived = [&] { return design && RoomController::RoleOfStored(room) != DesignRole::Awaited; };
    while (!hasArrived()) {
        try {
            design = co_await LookUp(room);
            // Nobody can use the room while it is built anew: that must not last as long as a slow line takes.
            if (hasArrived()) co_await Within(cancel, FetchLacking(room_packs::ForBuilding(room, *design)));
        } catch (const std::exception& error) {
            Log("The design is asked for again: {}", error.what());
            if (IsSilence(engine::TroubleOf(error))) design = nullptr;
        }
        if (!hasArrived()) co_await Seconds(pauseBetweenLookups, cancel);
    }
    co_await Until([controller = Hub().roomController] { return !controller || !controller->IsAtWork(); }, cancel);
    if (!Hub().roomController || Hub().roomController->role == DesignRole::Chosen) co_return;  // she looks at another
    TouchController::instance->ResetCurrentITouchable(false);
    design = co_await LookUp(room);  // with all that was changed here
    const DesignRole role = RoomController::RoleOfStored(room);
    if (role == DesignRole::StandIn) setback("saving.design-unreadable");
    if (Hub().roomController->Shows(*design)) {
        Hub().roomController->role = role;
        Hub().roomController->kept = design;  // with its edits
        co_return;
    }
    co_await Hub().roomController->ReplaceDesign(*design, role);
    co_await Until([] { return !Hub().screenOverlay_panel->IsActive(); }, cancel);  // its pictures may be being taken
    const Ref<engine::View> preview = engine::View::Named("Preview");
    if (!preview || !preview->IsShown()) co_return;
    RestoreView();
    ExportCamera();  // or she would order what she does not see
}

void RoomVisit::PutRoomAway() {
    std::exchange(visit, {}).request_stop();
    Hub().isLoadingRoom = isFetching = false;
    if (Hub().roomController) {
        if (Hub().catalog_mode != "3D" && CamerasController::instance) OpenPreviousCam();  // the preview may be open
        HideActiveScene();
    }
    Hub().main_camera->SetActive(true);
}

void RoomVisit::LeaveRoom() {
    PutRoomAway();
    Hub().CallEvent(UserManagement::instance->backHome ? "BackHomeFeed" : "BackSelectRoom");
    Hub().SetScreenOrientationUI();
}

void RoomVisit::GiveUpRoom() {
    AnimationManagement::instance->UnloadAnimation(AnimationManagement::instance->houseLoading);
    LeaveRoom();
}

}  // namespace Zimbrel_Zaduv
