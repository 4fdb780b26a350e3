#include "program/RoomSteps.h"
#include "core/helpers/FloorNumber.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "designs/ProductController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/TopBarController.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Script.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"

#include <ranges>

using engine::Lower;
namespace app = Zimbrel_Zaduv;

namespace {

constexpr double longestWait = 120;  // seconds

Task<> Await(std::string what, std::function<bool()> condition) {
    const double end = engine::RealTime() + longestWait;
    co_await Until([&] { return condition() || engine::RealTime() > end; });
    if (!condition()) throw std::runtime_error("waited in vain for " + what);
}

void Select(AppState& data, const std::string& house_key, const std::string& room_key, const std::string& side) {
    const auto& rooms = data.Projects().dicJsonRoom;
    const JsonRoom* room = rooms.Find(JsonControlProject::RoomKey(house_key, room_key));
    if (!room)
        throw std::invalid_argument(fmt::format("the catalogue has no room {} in a house {}", room_key, house_key));

    data.appDataKey = {.user_key = data.appDataKey.user_key,
                       .brandproject_key = Lower(room->masterBrandProject.brandProjectSku),
                       .project_key = Lower(room->masterProject.projectSku),
                       .house_key = Lower(house_key),
                       .houseLink_key = Lower(room->houseLink[0]),
                       .houseSetting_key = Lower(room->masterHouse.houseSettings[0].name),
                       .houseSetting_index = 0,
                       .house_mode_key = side,
                       .house_floor_key = room->roomFloor,
                       .room_key = Lower(room_key),
                       .roomLink_key = room->roomStyles[0].roomStyleLink};
}

/// Waits for the end of a load that runs. False where no room is shown then.
Task<bool> SettlesInRoom(Ref<app::ScreenController> hub) {
    co_await Await("the room's scene", [hub] { return !hub->isLoadingRoom; });
    if (hub->main_camera->IsActive()) co_return false;
    co_await Await("the room's design",
                   [hub] { return hub->roomController->isRoomSet && hub->roomController->environmentLoaded; });
    co_await Await("the room's picture", [] { return !engine::hand::Find("HouseLoading"); });
    co_return true;
}

/// For either generation.
Task<bool> SettlesInRoom() {
    if (const auto hub = app::ScreenController::instance) co_return co_await SettlesInRoom(hub);
    const Ref<::ScreenController> hub = ::ScreenController::instance;
    co_await Await("the room", [hub] { return !hub->viewTopBar->Find<TopBarController>()->overlay->IsActive(); });
    co_return hub->IsInRoom();
}

Task<> OpenEarlierRoom(std::string house_key, std::string room_key, std::string side) {
    const Ref<::UserManagement> user = ::UserManagement::instance;
    co_await Await("the sign-in", [user] { return !user->isGuestUser; });
    user->backHome = true;
    user->exitRoom = ::ScreenController::instance->IsInRoom();
    user->ExitRoom();

    Select(*::DataManagement::instance, house_key, room_key, side);
    AppDataKey room = ::DataManagement::instance->appDataKey;
    room.house_floor_key = std::to_string(FloorNumber(room.house_floor_key) - 1);
    if (!co_await ::ScreenController::instance->OpenRoomFromHome(room, false, ::ScreenController::Design::Users))
        throw std::runtime_error("the room could not be opened");
}

Task<> OpenRoom(std::string arguments) {
    const List<std::string> words = engine::Split(arguments, " ");
    const std::string side = words.size() == 3 ? words[2] : "L";
    if (words.size() < 2 || words.size() > 3 || (side != "L" && side != "R"))
        throw std::invalid_argument("expected: room HOUSE ROOM [L|R]");
    if (!app::ScreenController::instance) co_return co_await OpenEarlierRoom(words[0], words[1], side);

    const Ref<app::ScreenController> hub = app::ScreenController::instance;
    co_await Await("the sign-in", [hub] {
        return !app::UserManagement::instance->isGuestUser && !hub->screenOverlay_panel->IsActive();
    });
    app::UserManagement::instance->backHome = true;  // no plan has led here
    const Ref<app::RoomVisit> visit = app::RoomVisit::instance;
    visit->CancelLoadRoom();
    if (co_await SettlesInRoom(hub)) visit->LeaveRoom();

    Select(*app::DataManagement::instance, words[0], words[1], side);
    app::UserManagement::instance->backHome = true;
    visit->LoadRoom();
    if (!co_await SettlesInRoom(hub)) throw std::runtime_error("the room could not be opened");
}

Vector2 OnScreen(const Vector3& point) {
    const Vector3 at = TouchController::instance->currentCamera->WorldToScreenPoint(point);
    return {at.x, at.y};
}

/// The middle of the product of that SKU that was placed last.
Vector2 FindProduct(const std::string& sku) {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>() | std::views::reverse)
        if (product->product_sku == sku)
            return OnScreen(product->Owner().FindInChildren<engine::MeshRenderer>()->WorldBounds().Center());
    throw std::runtime_error("the room has no such product");
}

Vector2 FindPlace(const std::string& numbers) {
    const auto place = engine::Read<List<float>>("[" + numbers + "]");
    return OnScreen({place[0], place[1], place[2]});
}

/// The middle of an element that lets taps through, as a tour's spotlight does.
Vector2 FindOpening(const std::string& path) {
    if (const engine::Element* element = engine::hand::Find(path)) return element->OnScreen().Middle();
    throw std::runtime_error(path + " is not shown");
}

/// What the room holds, a line for each finish and product, so that two moments can be compared.
Task<> WriteDesign(std::string file) {
    using Designs = app::ProductController;
    co_await SettlesInRoom();
    std::string lines;
    for (const JsonMaterialValue& material : Designs::GetJsonMaterialValue()) lines += engine::Write(material) + "\n";
    for (const JsonProductValue& product : Designs::GetJsonProductValue()) lines += engine::Write(product) + "\n";
    engine::files::Write(file, lines);
}

/// Loads a design from such lines.
Task<> Furnish(std::string file) {
    JsonDefaultValue design;
    for (const std::string& line : engine::Split(engine::AsText(engine::files::Read(file)), "\n")) {
        if (engine::Contains(line, "original_sku")) design.products.push_back(engine::Read<JsonProductValue>(line));
        else if (!line.empty()) design.materials.push_back(engine::Read<JsonMaterialValue>(line));
    }
    if (!co_await SettlesInRoom()) throw std::runtime_error("no room is shown");
    RoomController::instance->LoadUserRoomData(std::move(design), "");
    co_await SettlesInRoom();
}

}  // namespace

void AddRoomSteps() {
    engine::AddScriptStep("room", OpenRoom);
    engine::AddScriptStep("design", WriteDesign);
    engine::AddScriptStep("furnish", Furnish);
    engine::AddScriptTarget("product", FindProduct);
    engine::AddScriptTarget("place", FindPlace);
    engine::AddScriptTarget("through", FindOpening);
}
