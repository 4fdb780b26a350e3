#include "tests/delivery/DeliveryTest.h"

#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/pictures/Texture.h"
#include "screens/account/ZimbrelLogin.h"

namespace test {

JsonAssetManifest EntryOf(const std::string& key, std::string_view content) {
    JsonAssetManifest entry;
    entry.assetName = key;
    entry.assetHash = engine::ContentHash(engine::AsBytes(content));
    entry.assetByteLength = std::ssize(content);
    return entry;
}

std::string PictureFile(int width) { return std::string(engine::AsText(engine::Picture(width, 2).ToPng())); }

std::string PicturePack(int width) {
    return std::string(
        engine::AsText(engine::WritePack({engine::Sprite::FromFile(engine::ToBytes(PictureFile(width)))})));
}

AppDataKey Room(const std::string& user, const std::string& setting) {
    AppDataKey room;
    room.user_key = user;
    room.brandproject_key = "B1";
    room.project_key = "P1";
    room.house_key = "H1";
    room.houseSetting_key = setting;
    room.house_mode_key = "L";
    room.room_key = "living";
    return room;
}

JsonCollectionData Product(const std::string& key, const std::string& view) {
    return {"product-" + engine::Lower(key), key, "product", view, {}};
}

void ProgramTest::Launch() {
    engine::world.Clear();
    events.clear();
    listening = engine::screenEvents.Subscribe([this](const std::string& name) { events.push_back(name); });

    info = Spawn<Z::SettingApp>()->appInfo;
    info->hostUrl = engine::Services().files;
    data = Spawn<Z::DataManagement>();
    data->default_image = engine::Sprite::FromPixels(engine::Picture(1, 2));
    const auto hub = Spawn<Z::ScreenController>();
    hub->main_camera = engine::world.Root().AddChild("camera");
    hub->screenOverlay_panel = engine::world.Root().AddChild("overlay");
    Spawn<Z::UserManagement>();
    Spawn<Z::ZimbrelLogin>();
    Spawn<PopupManagement>();
    store = Spawn<Z::AssetManagement>();
    bars = Spawn<Z::ProgressBarManagement>();
    storage = Spawn<Z::AwsManagement>();
    storage->progressBar = bars;
    orders = Spawn<Z::FirebaseProgressManagement>();
    collections = Spawn<Z::FirebaseCollectionManagement>();
    cards = Spawn<Z::FirebaseHomeFeedManagement>();
    savedDesigns = Spawn<Z::FirebaseSaveAsManagement>();
    rooms = Spawn<Z::FirebaseRoomDataManagement>();
}

void ProgramTest::LaunchUpdated(int width) {
    Launch();
    info->saveUrl = engine::device::DataFolder();
    info->awsUrl = info->hostUrl + "/Asset/Production/1.0/Linux";
    info->awsUrl_upload = info->hostUrl + "/Upload/Production";
    store->SetNetwork(engine::Make<Z::NetworkManagement>(width, bars));
    data->patch = MakeShared<PatchSO>();
    for (const char* key : {"SF001", "SF002"})
        data->patch->jsonZimbrel.jsonControlProduct.dicProduct.Add(key)
            .productDetails.emplace_back()
            .productSkuOriginal = key;
    Step();
}

void ProgramTest::SignIn(int userId) {
    Z::ZimbrelLogin::instance->currentUser.userId = userId;
    Z::UserManagement::instance->userKey = std::to_string(userId);
    orders->SetUser();
    collections->SetUser();
    cards->SetUser();
    savedDesigns->SetUser();
    rooms->SetUser();
}

List<std::string> ProgramTest::Stored() const {
    engine::FinishBackgroundWork();
    return engine::files::ListBelow(engine::device::DataFolder() / "Asset");
}

std::vector<std::string> ProgramTest::SavedManifest() const {
    engine::FinishBackgroundWork();
    auto keys = KeysOf(
        ReadManifestText(engine::files::ReadText(engine::device::DataFolder() / "Asset/AssetManifest.manifest")));
    std::ranges::sort(keys);
    return keys;
}

void DeliveryTest::Offer(const std::string& key, const std::string& content) {
    services.PutObject(published + key, content);
    Packs().dicAssetDownload.Set(key, EntryOf(key, content));
}

int DeliveryTest::Requests(std::string_view ending) const {
    return int(
        std::ranges::count_if(services.requests, [&](const auto& request) { return request.url.ends_with(ending); }));
}

void DeliveryTest::Answer(std::string ending, engine::TransferEnd answer, int times) {
    services.intercept = [=](const engine::HttpRequest& request) mutable -> std::optional<engine::TransferEnd> {
        if (!request.url.ends_with(ending) || times-- <= 0) return {};
        return answer;
    };
}

}  // namespace test
