// The room as a record. ProductPrices.cpp has what it costs, DesignSaves.cpp where it is stored.
#include "designs/ProductController.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/RoomController.h"
#include "screens/account/NotificationManagement.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ProductController> known;

static UserJson User() { return ZimbrelLogin::instance->currentUser.WithoutPassword(); }

void ProductController::OnCreate() {
    UndoController::changed.Add(this, [this] { SaveLatestUserValue(); });
}

void ProductController::Setup() {
    reference = engine::DatabaseRoot();
    appInfo = SettingApp::instance->appInfo;
}

List<JsonProductValue> ProductController::GetJsonProductValue() {
    List<JsonProductValue> products;
    for (const auto& placed : engine::world.FindAll<FurnitureGameObject>()) products.push_back(placed->Record());
    return products;
}

List<JsonMaterialValue> ProductController::GetJsonMaterialValue() {
    const WallsController& registry = *WallsController::instance;
    List<JsonMaterialValue> materials;
    for (const auto& [key, object] : registry.dicCurtains) {
        const auto curtain = object->Find<CurtainGameObject>();
        materials.push_back({key, "curtain", curtain->material_key, curtain->index_material});
    }
    for (const auto& [key, object] : registry.dicMeshs) {
        const auto mesh = object->Find<MeshInfo>();
        materials.push_back({key, HelpTool::CheckTypeMesh(key), mesh->material_key, mesh->index_material});
    }
    return materials;
}

const AppDataKey& ProductController::Room() {
    const Ref<RoomController> room = RoomController::instance;
    return room && room->IsShown() ? room->roomKey : DataManagement::instance->appDataKey;
}

JsonDefaultValue ProductController::Snapshot() {
    const Ref<RoomController> room = RoomController::instance;
    if (room && !room->IsShown()) throw std::runtime_error("the room has been left: it would read as an empty one");
    JsonDefaultValue design{.updated_date = HelpTool::NowAsStored(),
                            .user_key = {},
                            .user_data = {},
                            .data_key = {},
                            .materials = GetJsonMaterialValue(),
                            .products = GetJsonProductValue()};
    if (room) room->AddUnloaded(design);
    NameProducts(design);
    return design;
}

JsonDefaultValue ProductController::GetDefault() const {
    JsonDefaultValue design = Snapshot();
    design.user_key = Room().user_key;
    design.user_data = User();
    return design;
}

Shared<JsonDefaultValue> ProductController::DesignOfRoom() const {
    const auto design = MakeShared<JsonDefaultValue>(GetDefault());
    design->data_key = Room();
    return design;
}

std::string ProductController::GetJsonDefault() const { return engine::Write(*DesignOfRoom()); }

void ProductController::NameSender(JsonRender& order) {
    order.user_data = User();
    const auto notifications = NotificationManagement::instance;
    order.user_token = notifications ? notifications->user_token : "";
}

std::string ProductController::GetJsonRender() const {
    const AppDataKey room = Room();
    JsonRender order;
    order.status = "new";
    NameSender(order);
    order.user_key = std::to_string(order.user_data.userId);
    order.info.data_key = room;
    order.info.onProp = SettingApp::instance->isOnProp;
    order.distributed_at = HelpTool::NowAsStored();
    order.dicProductPrice = GetDicJsonProductPrice();
    order.dicProductEstimatePrice = GetDicJsonProductEstimatePrice();
    order.materials = GetJsonMaterialValue();
    order.products = GetJsonProductValue();
    Start(UserManagement::instance->PostEvent("Room", "render", "render_client", room, "-1", "-1", order));
    return engine::Write(order);
}

}  // namespace Zimbrel_Zaduv
