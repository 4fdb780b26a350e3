/// Against `zimbrel-services` as a process of its own, over real connections and in real time.
#include "core/helpers/HelpTool.h"
#include "core/hub/ZimbrelInfo.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/net/Storage.h"
#include "screens/account/SystemApp.h"
#include "screens/start/UpdatePatch.h"
#include "tests/delivery/DeliveryTest.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <future>
#include <thread>

namespace test {
namespace {

using engine::Write;

/// Stands before a server, one request a connection, and breaks an answer off when it is told to.
class CuttingRelay {
public:
    explicit CuttingRelay(std::string server) : server(std::move(server)) {}
    ~CuttingRelay() {
        thread.request_stop();
        const Socket last(Address());  // wakes it up
    }
    std::string Address() const { return door.Address(); }

    std::atomic<long> bytesLeft = -1;  ///< of the answers before the cut; below 0 when none is due

private:
    void Serve(const std::stop_token& stop) {
        for (;;) {
            const Socket client = door.Accept();
            if (stop.stop_requested()) return;
            const Socket target(server);
            target.Send(engine::Replace(client.ReadUntil("\r\n\r\n"), "\r\n\r\n", "\r\nConnection: close\r\n\r\n"));
            const std::string answer = target.ReadUntil();
            const long left = bytesLeft, size = std::ssize(answer);
            if (left >= 0) bytesLeft = left < size ? -1 : left - size;
            client.Send(answer.substr(0, left < 0 ? size : left));
        }
    }

    const std::string server;
    const Socket door = Socket::Listen();
    std::jthread thread{[this](const std::stop_token& stop) { Serve(stop); }};
};

class RealServicesTest : public ProgramTest {
protected:
    void SetUp() override {
        engine::ConnectServices(server.settings);
        LaunchUpdated(4);
    }
    void Put(const std::string& objectKey, const std::string& content) {
        engine::files::Write(folder / "upload", content);
        WaitFor(engine::Storage().Put(engine::Services().bucket, objectKey, folder / "upload"));
    }
    void Offer(const std::string& key, const std::string& content) {
        Put("Asset/Production/1.0/Linux/" + key, content);
        Packs().dicAssetDownload.Set(key, EntryOf(key, content));
    }
    /// With drafts and whatever else a listing of keys would hide.
    static long FilesOnDisk() {
        return std::ranges::count_if(
            std::filesystem::recursive_directory_iterator(engine::device::DataFolder() / "Asset"),
            [](const auto& entry) { return entry.is_regular_file(); });
    }
    template <class T> void ExpectBack(const char* name, const T& record) {
        const engine::DatabaseReference node = engine::DatabaseRoot().Child("Production").Child(name);
        WaitFor(node.SetRecord(record));
        // A new connection, so that the answer is the server's and not the client's memory of its own write.
        engine::ConnectServices(server.settings);
        const engine::Snapshot stored = WaitFor(engine::DatabaseRoot().Child("Production").Child(name).Get());
        EXPECT_EQ(Write(stored.As<T>()), Write(record)) << name;
    }

    ServerProcess server;
};

TEST_F(RealServicesTest, AnAnswerThatIsCutAtAnyByteIsFetchedAgain) {
    const std::string content = "forty bytes of a pack, none to be missed";
    Offer("pack", content);
    CuttingRelay relay(server.settings.storage);
    info->awsUrl = engine::Replace(info->awsUrl, server.settings.storage, relay.Address());
    const int usualRate = std::exchange(engine::loop.frameRate, 500);

    long cutAt = 0;
    for (; relay.bytesLeft < 0; ++cutAt) {  // until the cut lies behind the answer's end
        engine::files::Remove(PathOf("pack"));
        relay.bytesLeft = cutAt;
        WaitFor(store->network->DownloadData(AddressOf("pack"), PathOf("pack")));
        ASSERT_EQ(engine::files::ReadText(PathOf("pack")), content) << cutAt;
        ASSERT_TRUE(IsIdle());
    }
    engine::loop.frameRate = usualRate;
    EXPECT_GT(cutAt, std::ssize(content));
    EXPECT_EQ(FilesOnDisk(), 2);
}

TEST_F(RealServicesTest, BothQueuesOutlastAServerThatIsKilledInTheMiddle) {
    constexpr int count = 24;
    const auto contentOf = [](int number) { return std::string(2 << 20, char('a' + number)); };
    Manifest results;
    for (int number = 0; number < count; ++number) {
        Offer(fmt::format("p{}", number), contentOf(number));
        engine::files::Write(folder / "results" / std::to_string(number), contentOf(number));
        results.Add(fmt::format("user/7/{}", number)).s3Bucket_name = storage->MainBucket();
    }
    for (int number = 0; number < count; ++number) Prefetch(fmt::format("p{}", number));
    Task<> upload = storage->UploadRenderAsset(results, folder / "results", "Production", "user/7");
    while (store->network->countDownload < 2) {
        engine::WaitForPost(std::chrono::steady_clock::now() + std::chrono::seconds(1));
        engine::DeliverPosts();
    }
    server.Kill();
    WaitFor([]() -> Task<> { co_await Seconds(0.3); }());
    EXPECT_FALSE(IsIdle());
    server.Run();

    WaitFor(std::move(upload));
    ASSERT_TRUE(WaitUntil([&] { return IsIdle(); }));
    EXPECT_EQ(SavedManifest().size(), count);
    EXPECT_EQ(FilesOnDisk(), count + 1);
    for (int number = 0; number < count; ++number) {
        EXPECT_TRUE(engine::files::ReadText(PathOf(fmt::format("p{}", number))) == contentOf(number));
        const std::string address = fmt::format("{}/user/7/{}", info->awsUrl_upload, number);
        EXPECT_TRUE(WaitFor(engine::http::Get(address)).Text() == contentOf(number));
    }
}

TEST_F(RealServicesTest, AFullDiskAndWrongEntriesLeaveTheStoreWhole) {
    for (const char* key : {"fits", "length", "hash"}) Offer(key, "content");
    Offer("large", std::string(1 << 20, 'x'));
    Packs().dicAssetDownload["length"].assetByteLength = 3;
    Packs().dicAssetDownload["hash"].assetHash = EntryOf("", "CONTENT").assetHash;
    Packs().dicAssetDownload.Add("missing", EntryOf("missing", "content"));
    engine::files::Write(PathOf("large"), "the old one");
    {
        const DiskSpace little(100'000);
        engine::loop.timeScale = 10;
        for (const std::string& key : KeysOf(Packs().dicAssetDownload)) Prefetch(key);
        const bool isIdle = WaitUntil([&] { return IsIdle(); });
        engine::loop.timeScale = 1;
        ASSERT_TRUE(isIdle);
    }
    EXPECT_EQ(TakeErrors().size(), 4);
    EXPECT_THAT(SavedManifest(), ElementsAre("fits"));
    EXPECT_EQ(engine::files::ReadText(PathOf("large")), "the old one");
    EXPECT_EQ(FilesOnDisk(), 3);
    WaitFor(store->network->DownloadData(AddressOf("large"), PathOf("large")));
}

TEST_F(RealServicesTest, EveryRecordReadsBackEqualAlthoughTheDatabaseDropsWhatIsEmpty) {
    JsonDefaultValue design;
    design.data_key = Room("7", "Show Unit");
    ExpectBack("empty room", design);
    design.user_data.firstnameTH = "สมชาย";
    design.materials = {{"Wall_01", "wall", "", 3}};
    design.products = {{"SF001", "Z-1", {0.1f, 0, -2.35f}, {0, 359.99f, 0}, "Floor", "", 0}};
    ExpectBack("design", design);

    JsonRender order;
    order.info.camera_toggle = {true, false, false, false};
    order.products = design.products;
    order.dicProductEstimatePrice.Add("SF001", {"Sofa", "Brand", "SF001", "Z-1", 12900.5f, 2, 25801});
    ExpectBack("new order", order);
    for (const std::string_view kind : JsonRenderAsset::groups) order.dicRenderAsset.Add(std::string(kind));
    ExpectBack("order without results", order);
    order.dicRenderAsset["LQ"].dicAssetManifest.Add("user/7/a.jpg",
                                                    {"user/7/a.jpg", "", 5'000'000'000, "zimbrel", false});
    ExpectBack("order whose first and last groups are empty", order);

    JsonCardInfo card{.data_key = design.data_key, .jsonDicTaskSaveAs = {}, .updated_date = "2025-01-01 10:00:00"};
    JsonUserValue lists;
    ExpectBack("no cards", lists);
    lists.dicJsonCard_save.Add("plain", card);
    JsonSaveAs& saved = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("S1").jsonSaveAs;
    saved.jsonDefaultValue = design;
    saved.dicAssetManifest.Add("user/7/saveImage.jpg").isUpdated = true;
    lists.dicJsonCard_saveas.Add("with a design", card);
    ExpectBack("card", card);
    ExpectBack("cards", lists);
    ExpectBack("one list", lists.dicJsonCard_saveas);

    JsonCollection collection;
    ExpectBack("empty collection", collection);
    collection.dicJsonCollectionData.Add("product-sf001", Product("SF001"));
    ExpectBack("collection", collection);
    ExpectBack("selection", design.data_key);
    ExpectBack("user", design.user_data);
    ExpectBack("settings", JsonUserInformation());
    ExpectBack("station", JsonServerProcessInfo());
}

// ---- Keys that try to leave their folder ----

class HostileKeysTest : public RealServicesTest {
protected:
    void SetUp() override {
        RealServicesTest::SetUp();
        engine::files::Write(victim, "mine");
        for (const char* key : {"Asset/Production/1.0/victim", "Upload/victim"}) Put(key, "ours");
    }
    void ExpectNothingElseTouched() {
        EXPECT_TRUE(IsIdle() && !storage->networkActive);
        EXPECT_EQ(engine::files::ReadText(victim), "mine");
        for (const char* key : {"/Asset/Production/1.0/victim", "/Upload/victim"})
            EXPECT_EQ(WaitFor(engine::http::Get(info->hostUrl + key)).Text(), "ours");
        EXPECT_THAT(TakeErrors(), Each(testing::AnyOf(HasSubstr("is no key"), HasSubstr("403"))));
    }
    UpdateStage Update() {
        Launch();
        Spawn<ZimbrelInfo>()->zaduv_Info = Spawn<Z::ManagementInfo>();
        Spawn<SystemApp>()->SetEnabled(false);
        SystemApp::instance->jsonSystemApp.status = "Open";
        const auto update = Spawn<Z::UpdatePatch>();
        EXPECT_TRUE(WaitUntil([&] { return update->Stage() >= UpdateStage::Done; }));
        return update->Stage();
    }

    const engine::Path victim = engine::device::DataFolder() / "victim";
    /// Each holds "map/", so a start would fetch it. The last two are harmless as paths, but not as addresses.
    const List<std::string> hostile = {"map/../../victim",   "../map/../victim",         "/map/.." + victim.string(),
                                       "map//victim",        "map/./../../victim",       "map/",
                                       "map/..\\..\\victim", "map/%2e%2e/%2e%2e/victim", "map/..%2F..%2Fvictim"};
    const std::string odd = "map/100% สีขาว #2?+";
};

TEST_F(HostileKeysTest, InTheManifestsTheyAreLeftOut) {
    JsonAllVersion versions;
    versions.window.current = engine::device::Version();
    versions.asset.current = "1.0";
    WaitFor(engine::DatabaseRoot().Child("Production/version/one").SetRecord(versions));
    const auto catalogue = MakeShared<PatchSO>();
    catalogue->jsonZimbrel.updateDate = "2025-01-01 10:00:00";
    Offer("patch", std::string(engine::AsText(engine::WritePack({catalogue}))));
    Offer(odd, "pack");
    const Manifest honest = Packs().dicAssetDownload;
    Manifest forged = honest;
    for (const std::string& key : hostile) forged.Add(key, EntryOf(key, "ours"));

    Put("Asset/Production/1.0/Linux/AssetManifest.manifest", WriteManifestText(forged));
    ASSERT_EQ(Update(), UpdateStage::Done);
    EXPECT_THAT(Stored(), ElementsAre("AssetManifest.manifest", "AssetManifest.published", odd, "patch"));
    ExpectNothingElseTouched();

    // Now only the device lists them, so they would be deleted.
    Put("Asset/Production/1.0/Linux/AssetManifest.manifest", WriteManifestText(honest));
    engine::files::Write(PathOf("AssetManifest.manifest"), WriteManifestText(forged));
    ASSERT_EQ(Update(), UpdateStage::Done);
    EXPECT_EQ(FilesOnDisk(), 4);
    ExpectNothingElseTouched();
}

TEST_F(HostileKeysTest, InOrdersAndSavedDesignsTheyAreNeitherFetchedNorDeleted) {
    Put("Upload/Production/" + odd, "good");
    Manifest files;
    for (const std::string& key : hostile) files.Add(key, {key, "", 4, storage->MainBucket(), true});
    files.Add(odd, {odd, "", 4, storage->MainBucket(), true});
    JsonRender order;
    order.status = "Done";
    order.dicRenderAsset.Add("HQ", {files});
    JsonUserValue lists;
    auto& designs = lists.dicJsonCard_saveas.Add(HelpTool::GetCardKey({})).jsonDicTaskSaveAs.dicJsonTaskSaveAs;
    designs.Add("S1").jsonSaveAs.dicAssetManifest = files;
    WaitFor(engine::DatabaseRoot().Child("Production/user/7/task/T1").SetRecord(order));
    WaitFor(engine::DatabaseRoot().Child("Production/user/7/user_log").SetRecord(lists));
    SignIn(7);
    ASSERT_TRUE(WaitUntil([&] { return cards->isGetUserLog && !orders->dicJsonTaskRender.IsEmpty(); }));

    const std::string results = info->saveUrl + "/Task/", pictures = info->saveUrl + "/Save/";
    for (const std::string& key : hostile) {
        EXPECT_ANY_THROW(WaitFor(store->GetTaskFileLocal(results + key))) << key;
        EXPECT_ANY_THROW(WaitFor(store->GetTextureSaveLocal(pictures + key))) << key;
    }
    EXPECT_EQ(WaitFor(store->GetTaskFileLocal(results + odd)), engine::ToBytes("good"));
    EXPECT_EQ(WaitFor(store->GetTextureSaveLocal(pictures + odd)), engine::ToBytes("good"));

    WaitFor(orders->DeleteAllTask(WaitFor(engine::DatabaseRoot().Child("Production/user/7/task").Get())));
    WaitFor(storage->DeleteSaveAsAsset(files, "Production"));
    EXPECT_THROW(WaitFor(engine::http::Get(info->awsUrl_upload + "/" + engine::http::EscapePath(odd))),
                 engine::HttpError);
    ExpectNothingElseTouched();
}

// ---- Two programs of one user ----

class TwoProgramsTest : public ProgramTest {
protected:
    void Join(const engine::ServiceSettings& settings) {
        engine::ConnectServices(settings);
        LaunchUpdated();
        SignIn(7);
        ASSERT_TRUE(WaitUntil([&] { return cards->isGetUserLog; }));
        WaitFor(savedDesigns->GetFirebaseSaveAsJsonValue(Room("7")));
    }

    /// What a user does on one device: it adds to whatever is there, and takes the other device's things away.
    void Work(const std::string& device, const std::string& product) {
        const engine::DatabaseReference user = engine::DatabaseRoot().Child("Production/user/7");
        for (const std::string& key : KeysOf(orders->dicJsonTaskRender))
            WaitFor(orders->DeleteTask(orders->dicJsonTaskRender[key]));
        for (const std::string& key : KeysOf(collections->dicJsonTaskCollection))
            if (collections->dicJsonTaskCollection[key] != collections->jsonCollection_bookmark)
                WaitFor(collections->DeleteCollection(collections->dicJsonTaskCollection[key]));

        const auto order = MakeShared<JsonTaskRender>();
        order->keyTask = "none";
        order->jsonRender.user_token = device;
        WaitFor(orders->ResendTask(order));
        JsonCollection collection;
        collection.collection_name = device;
        WaitFor(collections->SendCollection(collection));
        collections->ToggleBookMark(Product(product));

        JsonCardInfo card = WaitFor(savedDesigns->GetFirebaseSaveAsJsonValue(Room("7")));
        card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add(device).keyTask = device;
        WaitFor(user.Child("save/saveas").Child(HelpTool::GetCardKey(Room("7"))).SetRecord(card));
        const AppDataKey room{.room_key = device};
        data->jsonUserValue.dicJsonCard_lastvisited.Add(HelpTool::GetCardKey(room), {room, {}, device});
        WaitFor(user.Child("user_log/dicJsonCard_lastvisited").SetRecord(data->jsonUserValue.dicJsonCard_lastvisited));
    }

    /// All that the device holds of the user, in a line.
    std::string Summary() {
        std::vector<std::string> tokens, names, visited;
        for (const auto [key, each] : data->jsonUserValue.dicJsonCard_lastvisited) visited.push_back(each.updated_date);
        for (const auto [key, order] : orders->dicJsonTaskRender) tokens.push_back(order->jsonRender.user_token);
        for (const auto [key, each] : collections->dicJsonTaskCollection)
            names.push_back(each->jsonCollection.collection_name);
        std::ranges::sort(names);
        const auto bookmarks = collections->bookMark_collection;
        const auto* card =
            savedDesigns->dicFirebaseSaveAsJsonValue.Find(HelpTool::GetSaveAsKey(Room("7"), "Production"));
        return fmt::format("orders {}; collections {}; bookmarks {}; designs {}; cards {}", engine::Join(tokens, " "),
                           engine::Join(names, " "), bookmarks ? bookmarks->dicJsonCollectionData.Count() : 0,
                           card && *card ? card->value().jsonDicTaskSaveAs.dicJsonTaskSaveAs.Count() : 0,
                           engine::Join(visited, " "));
    }
    void ExpectSoon(const std::string& summary) {
        ASSERT_TRUE(WaitUntil([&] { return Summary() == summary; }, 30)) << Summary();
    }

    const std::string afterPhone = "orders phone; collections Bookmark phone; bookmarks 1; designs 1; cards phone";
    const std::string afterTablet =
        "orders tablet; collections Bookmark tablet; bookmarks 2; designs 2; cards phone tablet";
    static constexpr const char* settingsVariable = "ZIMBREL_TEST_SERVICES";
};

/// The second program of the next test, which starts it.
TEST_F(TwoProgramsTest, DISABLED_Tablet) {
    Join(engine::Read<engine::ServiceSettings>(engine::files::ReadText(std::getenv(settingsVariable))));
    WaitFor(engine::DatabaseRoot().Child("tablet/is").SetValue("there"));
    ExpectSoon(afterPhone);
    Work("tablet", "SF002");
    ExpectSoon(afterTablet);
    engine::DisconnectServices();
}

TEST_F(TwoProgramsTest, KeepOrdersCollectionsSavedDesignsAndCardsTheSame) {
    const ServerProcess server;
    Join(server.settings);
    bool isTabletThere = false;
    const auto listening = engine::DatabaseRoot().Child("tablet").OnChildAdded([&](auto&) { isTabletThere = true; });
    engine::files::Write(folder / "services.json", Write(server.settings));
    const std::string command =
        fmt::format("{}='{}' '{}' --gtest_also_run_disabled_tests --gtest_filter='*.DISABLED_Tablet' --gtest_brief=1",
                    settingsVariable, (folder / "services.json").string(),
                    std::filesystem::read_symlink("/proc/self/exe").string());
    auto tablet = std::async(std::launch::async, [&] { return std::system(command.c_str()); });

    ASSERT_TRUE(WaitUntil([&] { return isTabletThere; }));
    Work("phone", "SF001");
    ExpectSoon(afterTablet);
    EXPECT_EQ(tablet.get(), 0);
}

}  // namespace
}  // namespace test
