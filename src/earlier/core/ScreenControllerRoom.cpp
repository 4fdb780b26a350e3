// The one way into a room of the earlier screens: from a card, from the plan, and for the guided tour.
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/RoomPackKeys.h"
#include "delivery/Stored.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "earlier/room/PaintController.h"
#include "earlier/room/PropController.h"
#include "earlier/screens/Packs.h"
#include "earlier/screens/ToggleSwitch.h"
#include "earlier/screens/TopBarController.h"
#include "earlier/screens/home/FavoriteController.h"
#include "earlier/screens/home/UserCards.h"
#include "engine/net/Database.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/FirstPicture.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Phrase.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"
#include "screens/selection/Selection.h"

namespace {

// Seconds.
constexpr double longestLookup = 10;
constexpr double longestFirstPicture = 20;

struct Unstored {
    AppDataKey room;
    Shared<JsonDefaultValue> design;
    engine::Trouble trouble{};  ///< of a refused one
};
/// Designs that the server lacks, by path.
Dictionary<std::string, Unstored> onTheirWay, refused;
/// The dates of the designs that this device has read or sent, or whose user has heard of them, by path: another date
/// is another device's. Which of the two was later is not to be told by their clocks.
std::map<std::string, std::set<std::string>> seen;

AppDataKey& Selection() { return DataManagement::instance->appDataKey; }

engine::DatabaseReference Environment() {
    return engine::DatabaseRoot().Child(SettingApp::instance->appInfo->applicationType);
}

/// None where nothing is there.
Task<Shared<JsonDefaultValue>> DesignAt(engine::DatabaseReference node) {
    const auto stored = co_await InTime(longestLookup, node.Get());
    if (!stored) throw engine::DatabaseError("the design has not arrived");
    if (!stored->Exists()) co_return nullptr;
    seen[node.Path()].insert(stored->Child("updated_date").Text());
    try {
        co_return MakeShared<JsonDefaultValue>(JsonDefaultValue::CreateFromJSON(stored->Json()));
    } catch (const std::exception& error) {
        LogError("The design {} cannot be read: {}", node.Path(), error.what());
        setback("earlier.design-unreadable");
        co_return nullptr;
    }
}

/// With the keys that the earlier screens do not ask for: the room and the render stations need them.
void Complete(AppDataKey& room) {
    const JsonRoom& record =
        earlier::Projects().dicJsonRoom[JsonControlProject::RoomKey(room.house_key, room.room_key)];
    room.houseLink_key = engine::Lower(record.houseLink[room.houseSetting_index]);
    room.houseSetting_key = "default";
    room.roomLink_key = "empty";
}

std::string SceneKeyOf(const AppDataKey& room) {
    return fmt::format("{}-{}-{}-{}-{}-{}-{}", room.brandproject_key, room.project_key, room.house_key,
                       room.houseLink_key, room.house_floor_key, room.house_mode_key, room.room_key);
}

Task<> SetupProjectImage(std::string project_key) {
    auto logo = co_await earlier::LoadRecord<engine::Sprite>(selection::PackKey("project", project_key, "icon"));
    if (Selection().project_key == project_key) DataManagement::instance->appDataSprite.project_sprite = logo;
}

void ReportFailure(const std::exception& error) {
    LogError("The room could not be opened: {}", error.what());
    PopupManagement::instance->Tell(engine::Say("loading.failed"), engine::TroubleOf(error));
}

}  // namespace

// ---- Designs ----

engine::DatabaseReference ScreenController::DesignNode() { return DesignNode(Selection()); }

engine::DatabaseReference ScreenController::DesignNode(const AppDataKey& room) {
    return Environment().Child(fmt::format("user/{}/data/{}/{}/{}/{}/{}/data", room.user_key, room.brandproject_key,
                                           room.project_key, room.house_key, room.room_key, room.house_mode_key));
}

engine::DatabaseReference ScreenController::DefaultDesignNode(const std::string& side) {
    return Environment().Child(
        fmt::format("default/house_sku/{}/{}/{}/data", Selection().house_key, Selection().room_key, side));
}

Task<Shared<JsonDefaultValue>> ScreenController::ReadDesign(Design design) {
    if (design == Design::Users && !Selection().user_key.empty()) {
        for (const auto* unstored : {&onTheirWay, &refused})
            if (const auto* own = unstored->Find(DesignNode().Path())) co_return own->design;
        if (const auto own = co_await DesignAt(DesignNode())) co_return own;
    }
    const auto usual = co_await DesignAt(DefaultDesignNode(Selection().house_mode_key));
    co_return usual ? usual : MakeShared<JsonDefaultValue>();
}

Task<> ScreenController::StoreDesign(AppDataKey room, JsonDefaultValue design) {
    const engine::DatabaseReference node = DesignNode(room);
    const auto sent = MakeShared<JsonDefaultValue>(std::move(design));
    onTheirWay.Set(node.Path(), {room, sent});
    refused.Remove(node.Path());
    const auto isLast = [path = node.Path(), sent] {
        const auto* last = onTheirWay.Find(path);
        return last && last->design == sent;
    };
    const Finally end{[path = node.Path(), isLast] {
        if (isLast()) onTheirWay.Remove(path);
    }};
    std::set<std::string>& dates = seen[node.Path()];
    dates.insert(sent->updated_date);  // an attempt whose answer is lost may have stored it
    const auto replace = [&dates, known = dates, sent](const engine::Node& there) {
        const std::string date = there.At("updated_date").Text();
        if (there.IsNone() || known.contains(date)) return engine::Node::Parse(engine::Write(*sent));
        dates.insert(date);  // the user hears of it, and may save again
        throw engine::Failure(engine::Trouble::Changed, "another device has saved a newer design");
    };
    try {
        co_await node.Change(replace, true);
    } catch (const std::exception& error) {
        if (isLast()) refused.Set(node.Path(), {room, sent, engine::TroubleOf(error)});
        if (instance && instance->IsInRoom()) CountRefusedAsUnsaved();  // or else nothing need be selected
        throw;
    }
}

bool ScreenController::IsDesignOnItsWay() { return onTheirWay.Count() > 0; }

static Task<> SendAgain(Unstored refused) {
    if (co_await Confirm(ScreenController::StoreDesign(refused.room, *refused.design)) != Stored::No)
        co_await Confirm(UserCards::instance->Save(refused.room));
}

void ScreenController::SendRefusedDesigns() {
    for (const auto& [path, design] : Dictionary(refused))
        if (design.room.user_key == UserManagement::instance->userKey && design.trouble != engine::Trouble::Changed)
            Start(SendAgain(design));
}

void ScreenController::ForgetRefusedDesign() { refused.Remove(DesignNode().Path()); }

/// Where the room was built from it, it would seem to be as it is stored.
void ScreenController::CountRefusedAsUnsaved() {
    const auto* design = refused.Find(DesignNode().Path());
    const Ref<RoomController> room = RoomController::instance;
    if (room && design && design->design == DataManagement::instance->current_jsonDefaultValue) room->saved.clear();
}

// ---- Going in ----

Task<bool> ScreenController::OpenRoomFromHome(AppDataKey room, bool isDemo, Design design) {
    if (isOpeningRoom) co_return false;
    Log("Select Room : {}", room.room_key);
    UserManagement& user = *UserManagement::instance;
    user.isDemo = isDemo;
    user.backHome = true;
    room.user_key = user.userKey;
    Selection() = room;
    try {
        DataManagement::instance->ConvertKeyToName();
    } catch (const std::exception& error) {
        ReportFailure(error);
        co_return false;
    }
    DataManagement::instance->appDataSprite.project_sprite = nullptr;
    Start(SetupProjectImage(room.project_key));
    co_return co_await OpenRoom(design);
}

Task<bool> ScreenController::OpenRoom(Design design) {
    if (std::exchange(isOpeningRoom, true)) co_return false;
    const Finally end{[this] { isOpeningRoom = false; }};
    try {
        Complete(Selection());
        // Nothing is shown of the room before all that it needs has come: the user can still think better of it.
        const auto found = co_await Attend(engine::Say("loading.failed"), FetchRoom(Selection(), design));
        if (found) {
            const Busy busy;
            viewTopBar->Find<TopBarController>()->FreezeScreenWithText(true, engine::Say("earlier.wait"));
            OpenRoomPanel();
            co_await LoadRoomScene(*found);
            co_await EnterRoom();
            co_return true;
        }
    } catch (const std::exception& error) {
        ReportFailure(error);
    }
    Scene().scene_key.clear();  // whatever stands of it is not to be shown again
    UserManagement::instance->exitRoom = true;
    if (IsInRoom()) {
        UserManagement::instance->ExitRoom();
    } else {
        HideRoom();
        CloseRoomPanel();
    }
    co_return false;
}

/// Its design, once the device has all that both are built of.
Task<Shared<JsonDefaultValue>> ScreenController::FetchRoom(AppDataKey room, Design design) {
    Shared<JsonDefaultValue> found = co_await ReadDesign(design);
    std::set<std::string> packs = room_packs::ForBuilding(room, *found);
    packs.insert({room_packs::Scene(room), "material/floor", "material/wall", "material/curtain"});
    co_await FetchLacking(std::move(packs));
    co_return found;
}

Task<> ScreenController::LoadRoomScene(Shared<JsonDefaultValue> wanted) {
    const AppDataKey room = Selection();
    house_mode = room.house_mode_key;
    const Shared<engine::Pack> pack = co_await earlier::OpenPack(room_packs::Scene(room));
    if (pack->ScenePaths().empty()) throw std::runtime_error("the room's pack holds no scene");

    // The hidden scene serves only if it was built from this very design.
    if (!roomController || !roomController->Shows(*wanted)) Scene().scene_key.clear();
    DataManagement::instance->current_jsonDefaultValue = wanted;
    SetMode("Floor");
    co_await Scene().ShowRoomScene(pack, pack->ScenePaths().front(), SceneKeyOf(room));
    if (!roomController) throw std::runtime_error("the scene " + Scene().activeRoomScene + " is no room");
    if (const auto modes = ModeController::instance) modes->Owner().DestroyNow();  // these screens have no 3D view
}

Task<> ScreenController::EnterRoom() {
    const Ref<RoomController> room = roomController;
    co_await NextFrame();  // its components have their first
    co_await room->SetRoomMaterialInfo(Selection().house_key, "", Selection().room_key);
    if (const auto paint = PaintController::instance) {
        try {
            co_await paint->LoadMaterialAsset();
        } catch (const std::exception& error) {
            LogError("The room opens without some of its finishes: {}", error.what());
        }
        paint->SetModePaintFloor();
    }
    OpenCam("0");
    FavoriteController::instance->OnFavorite(UserCards::IsFavorite(Selection()));
    if (PropController::instance) PropController::instance->toggle_prop->Toggle(true);
    mainCam->SetActive(false);
    CallEvent("SelectRoom");
    CheckRoom();

    co_await Until([room] { return !room->IsAtWork(); });
    if (!room->isRoomSet) throw std::runtime_error("the room was not set up");
    CountRefusedAsUnsaved();
    const double patienceEnds = engine::RealTime() + longestFirstPicture;
    if (engine::display.IsOpen())
        co_await Until([=] { return engine::PrepareFirstPicture() || engine::RealTime() > patienceEnds; });
    viewTopBar->Find<TopBarController>()->OnRoomReady();
}

void ScreenController::HideRoom() {
    if (roomController) HideActiveScene();
    mainCam->SetActive(true);
}
