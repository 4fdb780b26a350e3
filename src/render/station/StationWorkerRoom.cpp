// The room of an order, built anew.
#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "delivery/AssetStore.h"
#include "delivery/Protocol.h"
#include "render/station/StationWorker.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DesignPacks.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"
#include "room/visit/RoomScene.h"

namespace {

/// Logs a step as it begins, and again where it has ended well.
class Step {
public:
    explicit Step(std::string_view name) : name(name) { Log("{} ...", name); }
    void Finish() const { Log("{} Finished", name); }

private:
    std::string_view name;
};

/// Gives whether there was any.
bool RemoveWhatIsNotOffered(JsonRender& order) {
    const auto& offered = RoomSceneHost::Active()->State().Products().dicProduct;
    return std::erase_if(order.products,
                         [&](const JsonProductValue& product) { return !offered.ContainsKey(product.original_sku); }) +
           std::erase_if(order.materials, [&](const JsonMaterialValue& material) {
               return DesignSupplies::IsNeeded(material) &&
                      !offered.ContainsKey(engine::Upper(material.material_key)) &&
                      !IsPackListed(room_packs::Material(material.material_key));
           });
}

/// The design guide takes them as they lie in the store. The room itself needs none.
Task<> FetchPicturesOf(List<JsonProductValue> products) {
    const auto& offered = RoomSceneHost::Active()->State().Products().dicProduct;
    std::set<std::string> pictures;
    for (const JsonProductValue& product : products) pictures.insert(offered[product.original_sku].ImageKeys().front());
    try {
        co_await FetchLacking(std::move(pictures));
    } catch (const std::exception& error) {
        LogError("The guide may lack pictures of products: {}", error.what());
    }
}

}  // namespace

Task<bool> StationWorker::IsCatalogueCurrent() const {
    try {
        co_return co_await RoomSceneHost::Active()->Store().IsCatalogueCurrent();
    } catch (const std::exception& error) {
        LogError("Whether there is a newer catalogue is not known: {}", error.what());
    }
    co_return false;
}

Task<> StationWorker::BuildRoom(JsonRender order) {
    const AppDataKey place = WithPresentScenes(order.info.data_key);
    const bool hasMoved = place != order.info.data_key;
    if ((RemoveWhatIsNotOffered(order) || hasMoved) && !co_await IsCatalogueCurrent())
        throw std::runtime_error(fmt::format("{} A newer catalogue may have it.", order_status::missingKey));
    co_await FetchPicturesOf(order.products);
    const Ref<RoomController> room = co_await LoadScene(place);
    co_await SetUpRoom(room, place);
    co_await SetEnvironment(room);
    co_await Furnish(room, order);
}

Task<Ref<RoomController>> StationWorker::LoadScene(AppDataKey keys) {
    const Step loading("Load Scene");
    // A room does without its finishes and poses where they cannot be had. Its pictures must not.
    for (const std::string& key : room_packs::ForBuilding(keys, {}))
        if (IsPackListed(key)) co_await OpenListedPack(key);
    const Shared<engine::Pack> pack = co_await OpenListedPack(room_packs::Scene(keys));
    const Ref<RoomSceneHost> hub = RoomSceneHost::Active();
    const Ref<RoomScene> scene = &RoomScene::Of(*hub);
    co_await scene->ShowRoomScene(pack, pack->ScenePaths().front(), room_packs::SceneKey(keys));
    co_await Frames(2);  // its components have their first
    loading.Finish();
    if (!hub->roomController) throw std::runtime_error("The scene " + scene->activeRoomScene + " is no room");
    co_return hub->roomController;
}

Task<> StationWorker::SetUpRoom(Ref<RoomController> room, AppDataKey keys) {
    const Step presets("Set RoomMaterialInfo");
    co_await room->SetRoomMaterialInfo(keys.house_key, room_packs::Link(keys), keys.room_key);
    co_await Until([] { return CamerasController::instance->isPosed; });
    presets.Finish();

    const Step check("Check Room");
    room->CheckRoom(engine::Lower(keys.houseSetting_key));  // with its cameras posed, it is done within the call
    if (!room->isRoomSet) throw std::runtime_error("The room could not be set up");
    check.Finish();

    const Step rigs("Set PlayerPoint & Postprocess");
    room->canvas->SetActive(false);
    room->PlaceRigs();
    rigs.Finish();

    const Step walls("Close DirectionComparison");
    if (const auto sides = DirectionComparison::instance) {
        sides->isOn = false;
        sides->Reset();
    }
    walls.Finish();
}

Task<> StationWorker::SetEnvironment(Ref<RoomController> room) {
    const Step outdoors("Set Environment");
    co_await room->SetEnvirontment();
    if (!room->environment) throw std::runtime_error("The room's outdoors could not be loaded");
    outdoors.Finish();
}

Task<> StationWorker::Furnish(Ref<RoomController> room, JsonRender order) {
    const Step clearing("ClearUserRoomData");
    room->ClearUserRoomData();
    clearing.Finish();

    const Step finishes("SetRoomMaterialInfoSO");
    WallsController::instance->SetRoomMaterialInfoSO();
    finishes.Finish();

    const Step design("SetFurnitureAndWalls");
    co_await room->SetFurnitureAndWalls(order.materials, order.products);
    if (!room->itemsLeftOut.empty())
        throw std::runtime_error("These could not be loaded: " + engine::Join(room->itemsLeftOut, ", "));
    ToggleProp(order.info.onProp);
    RoomSceneHost::Active()->ShowBusy(false);
    design.Finish();
}
