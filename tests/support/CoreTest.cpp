/*
 * Sets up the product's singletons for a test, either as bare objects or by loading the main
 * scene, and then points them at the services in memory. The constructor first creates the
 * singletons, next takes their instances into the fixture's fields, and last fills in addresses,
 * keys and an empty catalogue. Tests then add products and asset packs, and read back what was
 * shown from the screen events and the log.
 */
#include "tests/support/CoreTest.h"
#include "content/tool/scenes/ValueReader.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ZimbrelInfo.h"
#include "core/state/FontManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/device/Device.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Text.h"
#include "room/visit/RoomVisit.h"
#include "ui/lessons/TutorialManagement.h"

namespace test {

using namespace Zimbrel_Zaduv;

static const std::string assetFolder = "Asset/Production/1.0/Linux";

static Ref<GameObject> AddHiddenElement(std::string name) {
    const auto element = engine::world.Root().Adopt(std::make_unique<engine::Element>(std::move(name)));
    element->SetActive(false);
    return element;
}

// Hash and length are computed from the pack itself, so an entry agrees with the bytes that are
// stored or published along with it.
static JsonAssetManifest EntryOf(const std::string& key, const Bytes& pack) {
    JsonAssetManifest entry;
    entry.assetName = key;
    entry.assetHash = engine::ContentHash(pack);
    entry.assetByteLength = std::int64_t(pack.size());
    return entry;
}

CoreTest::CoreTest(Screens screens) {
    engine::SetPhrases(content::ValueReader(ProjectFolder() / "content").Phrases());
    // The subscription is declared after the events in the class and so is destroyed before them.
    // The callback therefore cannot write to a vector that is gone.
    listening = engine::screenEvents.Subscribe([this](const std::string& name) { events.push_back(name); });
    if (screens == Screens::Real) LoadMainScene();
    else AddSingletons();
    // The instances can be taken only now, since either branch above has just created them. With
    // the real screens this is also the only place where hub is set.
    settings = SettingApp::instance;
    data = DataManagement::instance;
    user = UserManagement::instance;
    hub = ScreenController::instance;
    ZimbrelInfo::instance->SetZaduvManagement();

    AppInformation& info = *settings->appInfo;
    info.isPostEvent = false;
    info.saveUrl = engine::device::DataFolder().string();
    // PublishPack puts its objects under the same assetFolder, so a published pack lies where this
    // address points. A change to one needs the other.
    info.awsUrl = info.hostUrl + "/" + assetFolder;
    info.awsUrl_upload = info.hostUrl + "/Upload/Production";
    // The queue takes its limit from the settings, and the asset store has to exist to receive it.
    AssetManagement::instance->SetNetwork(engine::Make<NetworkManagement>(settings->maxAsync, nullptr));

    data->patch = MakeShared<PatchSO>();
    // The values go in by position, so a field that is added or moved in this type shifts them.
    // The user's key is copied from here below, which keeps both places on the same user.
    data->appDataKey = {"7", "b1", "p1", "h1", "h1", "default", 0, "L", "0", "livingroom", "empty"};
    user->isGuestUser = false;
    user->userKey = data->appDataKey.user_key;
    user->urlApi = engine::Services().api;
    user->verApi = "v1.0";
}

void CoreTest::AddSingletons() {
    Spawn<SettingApp>("Settings");
    Spawn<DataManagement>("Data")->saveas_texture = MakeShared<engine::RenderTexture>();
    Spawn<UserManagement>("User");
    Spawn<PopupManagement>("Popups");
    Spawn<TutorialManagement>("Tutorials");
    Spawn<FontManagement>("Language");
    Spawn<AssetManagement>("Store");
    const Ref<ZimbrelInfo> holder = Spawn<ZimbrelInfo>("Managers");
    // The management component sits on the same object as its holder. It is linked here because
    // the constructor calls SetZaduvManagement right after the singletons are made.
    holder->zaduv_Info = holder->Owner().Add<ManagementInfo>();

    hub = Spawn<ScreenController>("Hub");
    hub->Owner().Add<RoomVisit>();
    hub->main_camera = engine::world.Root().AddChild("MainCamera");
    // Overlay and spinner begin inactive, so a test that finds one active knows that the code
    // under test has shown it.
    hub->screenOverlay_panel = AddHiddenElement("Overlay");
    hub->screenOverlay_text = hub->screenOverlay_panel->AddChild("Message")->Add<engine::Text>();
    hub->loading_anim = AddHiddenElement("Spinner");
}

/// As the content tool has packed it: reading all its files again takes each test seconds.
void CoreTest::LoadMainScene() {
    if (!engine::scenes::Load("Main")) throw std::runtime_error("the content has not been built");
}

JsonProduct& CoreTest::AddProduct(const std::string& sku, float price) {
    JsonControlProduct& tables = Catalogue().jsonControlProduct;
    // The sub-category is entered once, and later products find it there.
    if (!tables.dicSubCategory.ContainsKey("Sofa")) tables.dicSubCategory.Add("Sofa");

    JsonProduct& product = tables.dicProduct.Add(sku);
    product.productNameEN = "Sofa " + sku;
    product.productPrice = price;
    product.vendor.vendorNameEN = "Baan";
    product.view.viewNameEN = "Furniture";
    product.category.subCategoryNameEN = "Sofa";

    // The one variant repeats the name and price of the product. For the sku "S1" its original sku
    // is "S1" and its Zimbrel sku "Z-S1".
    JsonProductDetail& variant = product.productDetails.emplace_back();
    variant.productNameEN = product.productNameEN;
    variant.productSkuOriginal = sku;
    variant.productSkuZimbrel = "Z-" + sku;
    variant.productPrice = price;
    return product;
}

// The file goes where the asset store itself looks for this key, and the manifest gets the
// matching hash. Installing the same key again replaces both.
void CoreTest::InstallPack(const std::string& key, const Bytes& pack) {
    engine::files::Write(AssetManagement::instance->PathOf(key), pack);
    data->jsonControlAsset->dicAssetManifest.Set(key, EntryOf(key, pack));
}

// Touches only the server and the download list. The device has no file of this pack until the
// code under test fetches it.
void CoreTest::PublishPack(const std::string& key, const Bytes& pack) {
    services.PutObject(assetFolder + "/" + key, pack);
    data->jsonControlAsset->dicAssetDownload.Set(key, EntryOf(key, pack));
}

std::vector<std::string> CoreTest::ResultPopups() {
    // The popups are recovered from the log: "Show Result Popup : Sorry -> Try again" gives "Sorry
    // -> Try again". The lines are not used up, so a second call returns the earlier popups too.
    constexpr std::string_view start = "Show Result Popup : ";
    std::vector<std::string> popups;
    for (const std::string& line : Lines())
        if (line.starts_with(start)) popups.push_back(line.substr(start.size()));
    return popups;
}

}  // namespace test
