#include "content/tool/scenes/SceneReader.h"
#include "core/hub/ZimbrelInfo.h"
#include "delivery/StartScreen.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/delivery/UpdatePatch.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/input/Desktop.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Progress.h"
#include "engine/ui/Script.h"
#include "screens/account/SystemApp.h"
#include "screens/start/UpdatePatch.h"
#include "tests/delivery/DeliveryTest.h"

namespace test {
namespace {

using enum UpdateStage;

std::string Catalogue(const std::string& date) {
    const auto patch = MakeShared<PatchSO>();
    patch->jsonZimbrel.updateDate = date;
    return std::string(engine::AsText(engine::WritePack({patch})));
}

class UpdatePatchTest : public DeliveryTest {
protected:
    void SetUp() override {
        SetVersions(engine::device::Version());
        Publish();
    }

    void SetVersions(const std::string& app, const std::string& update = "v2.0") {
        JsonAllVersion versions;
        versions.window.current = app;
        versions.window.async = 3;
        versions.asset.current = "v1.0";
        versions.asset.update = update;
        services.Write("Production/version/one", engine::Write(versions));
    }

    void Publish(const std::string& to = published) {
        Manifest manifest;
        for (const auto& [key, content] : server) {
            manifest.Add(key, EntryOf(key, content));
            if (engine::files::IsSafeKey(key)) services.PutObject(to + key, content);
        }
        services.PutObject(to + "AssetManifest.manifest", WriteManifestText(manifest));
    }

    void Begin(bool isStation = false) {
        Launch();
        services.requests.clear();
        info->renderMode = isStation;
        Spawn<ZimbrelInfo>()->zaduv_Info = Spawn<Z::ManagementInfo>();
        Spawn<SystemApp>()->SetEnabled(false);  // the tests set the switch themselves
        SystemApp::instance->jsonSystemApp.status = "Open";
        update = Spawn<Z::UpdatePatch>();
        update->storeUrl_other = "https://store.example/zimbrel";
    }
    UpdateStage End() {
        engine::addressOpener = [this](const std::string& address) { return opened.push_back(address), true; };
        EXPECT_TRUE(StepUntil([&] { return update->Stage() >= Done; }));
        return update->Stage();
    }
    UpdateStage Run(bool isStation = false) { return Begin(isStation), End(); }

    std::vector<std::string> Fetched() const {
        std::vector<std::string> keys;
        for (const auto& request : services.requests)
            keys.push_back(engine::Replace(request.url, info->awsUrl + "/", ""));
        return keys;
    }
    std::string CatalogueDate() const { return data->patch->jsonZimbrel.updateDate; }

    std::map<std::string, std::string> server{{"patch", Catalogue("2025-01-01 10:00:00")},
                                              {"map/sky", PicturePack(3)},
                                              {"text/help", "help"},
                                              {"material/floor", "floors"},
                                              {"product/sofa", PicturePack(4)}};
    Ref<StartUpdate> update;
    std::vector<std::string> opened;
};

TEST_F(UpdatePatchTest, TheFirstStartFetchesWhatTheFirstScreensNeedAndTheSecondOnlyTheManifest) {
    engine::files::Write(engine::device::DataFolder() / "Asset/leftover", "of an earlier installation");
    server["bg/environment/floor1"] = "a view from the windows, the largest of all packs";
    Publish();
    ASSERT_EQ(Run(), Done);
    EXPECT_THAT(Stored(),
                ElementsAre("AssetManifest.manifest", "AssetManifest.published", "map/sky", "patch", "text/help"));
    EXPECT_THAT(SavedManifest(), ElementsAre("map/sky", "patch", "text/help"));
    EXPECT_THAT(KeysOf(Packs().dicAssetDownload),
                ElementsAre("bg/environment/floor1", "material/floor", "product/sofa"));
    EXPECT_EQ(store->network->maxAsync, 3);
    EXPECT_EQ(info->awsUrl_upload, info->hostUrl + "/Upload/Production");
    Step(5);
    EXPECT_THAT(events, ElementsAre("GoSuggest"));
    EXPECT_TRUE(Finish(store->GetAssetLocal(PathOf("product/sofa"))));

    const double before = engine::GameTime();
    ASSERT_EQ(Run(), Done);
    EXPECT_LT(engine::GameTime() - before, 0.5);
    EXPECT_TRUE(Finish(store->GetAssetLocal(PathOf("product/sofa"))));
    EXPECT_THAT(Fetched(), ElementsAre("AssetManifest.manifest"));
    EXPECT_THAT(HeaderOf(services.requests.front().headers, "If-None-Match"), Not(IsEmpty())) << "it is long";
    EXPECT_EQ(CatalogueDate(), "2025-01-01 10:00:00");
}

TEST_F(UpdatePatchTest, ALaterStartMendsExactlyWhatHasChanged) {
    using Keys = std::vector<std::string>;
    const auto damage = [this](const char* key) { return [=, this] { engine::files::Write(PathOf(key), "?"); }; };
    const struct {
        const char* change;
        std::function<void()> make;
        Keys fetched;  // after the manifest
        const char* date = "2025-01-01 10:00:00";
    } cases[] = {
        {"a start-up pack", [&] { server["text/help"] = "HELP"; }, {"text/help"}},
        {"another pack", [&] { server["material/floor"] = "new floors"; }, {}},
        {"a pack is dropped", [&] { server.erase("map/sky"); }, {}},
        {"a file is cut", damage("text/help"), {"text/help"}},
        {"a file is gone", [&] { engine::files::Remove(PathOf("text/help")); }, {"text/help"}},
        {"the manifest is damaged", damage("AssetManifest.manifest"), {"text/help"}},
        {"nothing since then", [] {}, {}},
        {"the catalogue is damaged", damage("patch"), {"patch", "text/help"}},
        {"an older catalogue", [&] { server["patch"] = Catalogue("2024-01-01 10:00:00"); }, {"patch"}},
        {"a newer one", [&] { server["patch"] = Catalogue("2025-02-01 10:00:00"); }, {"patch"}, "2025-02-01 10:00:00"},
        {"nothing", [] {}, {}, "2025-02-01 10:00:00"},
    };
    ASSERT_EQ(Run(), Done);
    for (auto [change, make, fetched, date] : cases) {
        SCOPED_TRACE(change);
        make();
        Publish();
        ASSERT_EQ(Run(), Done);
        fetched.insert(fetched.begin(), "AssetManifest.manifest");
        EXPECT_EQ(Fetched(), fetched);
        EXPECT_EQ(CatalogueDate(), date);
        EXPECT_EQ(engine::files::ReadText(PathOf("text/help")), server["text/help"]);
        EXPECT_EQ(engine::files::Exists(PathOf("map/sky")), server.contains("map/sky"));
        TakeErrors();
    }
}

TEST_F(UpdatePatchTest, AnotherServersCatalogueDoesNotStayForBeingNewer) {
    ASSERT_EQ(Run(), Done);
    const std::string origin = PathOf("AssetManifest.published");
    engine::files::Write(origin,
                         engine::Replace(engine::files::ReadText(origin), info->hostUrl, "https://drafts.example"));
    server["patch"] = Catalogue("2024-01-01 10:00:00");
    Publish();
    for (const char* start : {"the first", "the next"}) {
        ASSERT_EQ(Run(), Done);
        EXPECT_EQ(CatalogueDate(), "2024-01-01 10:00:00") << start;
    }
    EXPECT_THAT(Fetched(), ElementsAre("AssetManifest.manifest"));
}

TEST_F(UpdatePatchTest, TheVersionDecidesBetweenAssetsAndStore) {
    const auto own = engine::Split(engine::device::Version(), ".");
    const int major = std::stoi(own[0]), minor = std::stoi(own[1]);
    const struct {
        std::string store, update;
        UpdateStage end;
        const char* assets;
    } cases[] = {
        {fmt::format("v{}.{}.99", major, minor), "v2.0", Done, "1.0"},
        {fmt::format("v{}.{}", major - 1, minor + 10), "v2.0", Done, "2.0"},
        {fmt::format("v{}.{}", major - 1, minor), "", BadContent, ""},
        {fmt::format("{}.{}", major, minor + 10), "v2.0", Outdated, ""},
        {"soon", "v2.0", BadContent, ""},
    };
    Publish("Asset/Production/2.0/Linux/");
    for (const auto& [inStore, assetUpdate, end, assets] : cases) {
        SCOPED_TRACE(inStore);
        opened.clear();
        SetVersions(inStore, assetUpdate);
        EXPECT_EQ(Run(), end);
        EXPECT_EQ(info->versionAsset, assets);
        EXPECT_EQ(opened.size(), end == Outdated);
        EXPECT_EQ(TakeErrors().size(), end == BadContent);
    }
}

TEST_F(UpdatePatchTest, NothingBeginsBeforeTheSwitchReadsOpen) {
    Begin();
    SystemApp::instance->jsonSystemApp.status = "Close";
    Pass(5);
    EXPECT_THAT(services.requests, IsEmpty());
    SystemApp::instance->jsonSystemApp.status = "Open";
    EXPECT_EQ(End(), Done);
}

TEST_F(UpdatePatchTest, ADeviceThatIsHeldSidewaysIsTurnedUprightBehindAHiddenLogo) {
    Begin();
    engine::screen.SetOrientation(engine::Orientation::LandscapeLeft);
    const auto logo = update.As<Z::UpdatePatch>()->logo_panel = engine::world.Root().AddChild("logo");
    Pass(0.75);
    EXPECT_FALSE(engine::screen.IsSideways());
    EXPECT_FALSE(logo->IsActive());
    EXPECT_EQ(End(), Done);
    EXPECT_TRUE(logo->IsActive());
    EXPECT_THAT(TakeErrors(), Each("Device Landscape"));
}

TEST_F(UpdatePatchTest, TwoVersionRecordsAreTakenOneAfterTheOther) {
    services.Write("Production/version/two", services.Read("Production/version/one"));
    EXPECT_EQ(Run(), Done);
    Pass(5);
    EXPECT_THAT(Stored(),
                ElementsAre("AssetManifest.manifest", "AssetManifest.published", "map/sky", "patch", "text/help"));
    EXPECT_THAT(events, ElementsAre("GoSuggest", "GoSuggest"));
}

TEST_F(UpdatePatchTest, ACatalogueThatIsAheadOfTheManifestIsTaken) {
    for (const char* date : {"2025-02-01 10:00:00", "2025-03-01 10:00:00"}) {
        services.PutObject(std::string(published) + "patch", Catalogue(date));
        EXPECT_EQ(Run(), Done);
        EXPECT_EQ(CatalogueDate(), date);
        TakeErrors();
    }
}

TEST_F(UpdatePatchTest, AStopSaysWhyLeavesTheStoreAloneAndCanBeTriedAgain) {
    const struct {
        const char* file;
        engine::TransferEnd answer;
        UpdateStage end;
    } cases[] = {
        {".manifest", MemoryServices::Reply(404), BadContent},
        {".manifest", MemoryServices::Reply(200, "<html>Sign in to this network</html>"), BadContent},
        {".manifest", {.failure = "no route"}, NoConnection},
        {"/patch", MemoryServices::Reply(200, "something else"), BadContent},
    };
    ASSERT_EQ(Run(), Done);
    int day = 10;
    for (const auto& [file, answer, end] : cases) {
        SCOPED_TRACE(day);
        const std::string date = fmt::format("2025-03-{} 10:00:00", ++day);
        server["patch"] = Catalogue(date);
        Publish();
        Answer(file, answer);
        EXPECT_EQ(Run(), end);
        EXPECT_THAT(events, IsEmpty());
        EXPECT_THAT(Stored(),
                    ElementsAre("AssetManifest.manifest", "AssetManifest.published", "map/sky", "patch", "text/help"));
        EXPECT_THAT(TakeErrors(), Contains(HasSubstr("The update stopped")));

        services.intercept = {};
        update->TryAgain();
        EXPECT_EQ(End(), Done);
        EXPECT_EQ(CatalogueDate(), date);
        EXPECT_THAT(info->awsUrl_360, Not(HasSubstr("Production/Production")));
    }
}

TEST_F(UpdatePatchTest, AVersionThatCannotBeHadYetLeavesTheOneInUseAndIsTriedAgain) {
    server["product/bed"] = PicturePack(2);
    Publish();
    ASSERT_EQ(Run(), Done);
    Step(5);
    const auto begun = events;
    const auto widthOf = [this](const char* key) {
        return Finish(store->GetAssetLocal(PathOf(key)))->First<engine::Sprite>()->Width();
    };

    server = {{"patch", Catalogue("2025-02-01 10:00:00")}, {"product/sofa", PicturePack(5)}};
    Publish("Asset/Production/1.1/Linux/");
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with("1.1/Linux/patch"); };
    JsonAllVersion versions = services.ReadAs<JsonAllVersion>("Production/version/one");
    versions.asset.current = "v1.1";
    services.Write("Production/version/two", engine::Write(versions));
    Pass(1);
    EXPECT_EQ(widthOf("product/sofa"), 4) << "while the other catalogue is on its way";

    Answer("/patch", MemoryServices::Reply(503));
    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return update->Stage() == BadContent; }));
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("The update stopped")));
    EXPECT_EQ(widthOf("product/bed"), 2) << "which the other catalogue has no more";
    EXPECT_EQ(events, begun);

    services.intercept = {};
    ASSERT_TRUE(StepUntil([&] { return update->Stage() == Done; }, 90));
    EXPECT_EQ(CatalogueDate(), "2025-02-01 10:00:00");
    EXPECT_EQ(widthOf("product/sofa"), 5);
}

TEST_F(UpdatePatchTest, AStartUpPackThatIsMissingWaitsForItsFirstUse) {
    Answer("map/sky", MemoryServices::Reply(404), 1);
    ASSERT_EQ(Run(), Done);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("404")));
    EXPECT_TRUE(Finish(store->GetAssetLocal(PathOf("map/sky"))));
}

TEST_F(UpdatePatchTest, KeysOfNeitherManifestLeadOutOfTheStore) {
    const engine::Path victim = engine::device::DataFolder() / "victim";
    const std::string hostile[] = {"../victim", "map/../../victim", victim, "map//x", "text/", ""};
    ASSERT_EQ(Run(), Done);
    engine::files::Write(victim, "mine");

    Manifest local = Packs().dicAssetManifest;
    for (const std::string& key : hostile) local.Add(key, EntryOf(key, "mine"));
    engine::files::Write(PathOf("AssetManifest.manifest"), WriteManifestText(local));
    ASSERT_EQ(Run(), Done);  // the server has none of them: they would be deleted
    EXPECT_EQ(TakeErrors().size(), std::size(hostile));

    for (const std::string& key : hostile) server[key] = "theirs";
    Publish();
    ASSERT_EQ(Run(true), Done);  // a station would fetch them all
    EXPECT_EQ(TakeErrors().size(), std::size(hostile));
    EXPECT_THAT(Fetched(), ElementsAre("AssetManifest.manifest", "material/floor", "product/sofa"));
    EXPECT_EQ(engine::files::ReadText(victim), "mine");
}

TEST_F(UpdatePatchTest, AStationFetchesEverythingButChangesItsCatalogueOnlyInItsTurn) {
    EXPECT_EQ(Run(true), StationBehind);
    EXPECT_THAT(Stored(), IsEmpty());

    ASSERT_EQ(Run(), Done);
    EXPECT_EQ(Run(true), Done);
    EXPECT_THAT(events, ElementsAre("GoServer"));
    EXPECT_EQ(SavedManifest().size(), server.size());

    server["patch"] = Catalogue("2025-02-01 10:00:00");
    Publish();
    EXPECT_EQ(Run(true), StationBehind);
    EXPECT_THAT(events, IsEmpty());

    Begin(true);
    engine::world.Find<Z::UpdatePatch>()->hasStoreToItself = true;
    EXPECT_EQ(End(), Done);
    EXPECT_EQ(CatalogueDate(), "2025-02-01 10:00:00");
}

TEST_F(UpdatePatchTest, TheStartScreenSaysWhatIsTheMatterAndLeadsOn) {
    services.isDown = true;
    const auto main = content::SceneReader(ProjectFolder() / "content").ReadScene("scenes/Main.yaml");
    engine::world.Root().Adopt(main->Build());
    const auto screen = engine::world.Root().FindInChildren<StartScreen>();
    const auto comes = [&](Ref<GameObject> message) { return StepUntil([&] { return message->IsActiveInTree(); }); };
    EXPECT_TRUE(comes(screen->waitingForConnection));
    services.isDown = false;
    for (const auto& [trouble, message] :
         {std::pair{engine::Trouble::WrongClock, screen->wrongClock}, {engine::Trouble::Impostor, screen->impostor}}) {
        services.intercept = [trouble](const engine::HttpRequest&) {
            return std::optional<engine::TransferEnd>({.failure = "SSL certificate problem", .trouble = trouble});
        };
        EXPECT_TRUE(comes(message));
    }
    // The services behind a front server are stopped, as for a backup.
    services.intercept = [](const engine::HttpRequest&) { return std::optional(MemoryServices::Reply(502)); };
    EXPECT_TRUE(comes(screen->waitingForService));
    services.intercept = nullptr;
    EXPECT_TRUE(comes(screen->waitingForService));

    Answer("/patch", MemoryServices::Reply(404), 1);
    services.Write("Production/system/controller/app", R"({"status":"Open"})");
    EXPECT_TRUE(comes(screen->badContent));
    EXPECT_FALSE(screen->waitingForService->IsActive());
    TakeErrors();

    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with("text/help"); };
    Finish(engine::PlayScript("tap BadContent/Way; wait StartProgress"));
    Step(5);
    EXPECT_EQ(screen->downloading->FindInChildren<engine::Progress>()->Value(), 0.5);
    Pass(5);
    EXPECT_TRUE(screen->waitingForConnection->IsActiveInTree()) << "nothing has come for a while";
    services.hold = {};
    EXPECT_TRUE(StepUntil([&] { return !screen->Owner().IsActive(); }));
}

TEST_F(UpdatePatchTest, ALineThatLosesEverythingIsNotCalledAServiceThatIsNotReady) {
    services.hold = [](const engine::HttpRequest&) { return true; };
    const auto main = content::SceneReader(ProjectFolder() / "content").ReadScene("scenes/Main.yaml");
    engine::world.Root().Adopt(main->Build());
    const auto blamesTheLine = [screen = engine::world.Root().FindInChildren<StartScreen>()] {
        return screen->waitingForConnection->IsActiveInTree();
    };
    const Finally end{[] { engine::device::PretendOnline({}); }};
    engine::device::PretendOnline(false);
    Pass(5);
    EXPECT_TRUE(blamesTheLine()) << "the device knows that it has none";
    engine::device::PretendOnline(true);
    Pass(5);
    EXPECT_FALSE(blamesTheLine());
    Pass(10);
    EXPECT_TRUE(blamesTheLine());
}

TEST_F(UpdatePatchTest, WithoutABrowserThePageOfANewVersionShowsTheStoresAddress) {
    SetVersions("v99.0");
    services.Write("Production/system/controller/app", R"({"status":"Open"})");
    engine::addressOpener = [](const std::string&) { return false; };
    const auto main = content::SceneReader(ProjectFolder() / "content").ReadScene("scenes/Main.yaml");
    engine::world.Root().Adopt(main->Build());
    Finish(engine::PlayScript("tap ResultPopup/OK; tap Outdated/Way; wait ResultPopup"));
    const std::string address = engine::world.Find<Z::UpdatePatch>()->storeUrl_other;
    EXPECT_EQ(std::ranges::count(Lines(), "Show Result Popup : No browser could be opened -> " + address), 2);
}

class EarlierUpdatePatchTest : public UpdatePatchTest {
protected:
    UpdateStage Run(bool isStation = false) {
        Launch();
        info = Spawn<::SettingApp>()->appInfo;
        info->hostUrl = engine::Services().files;
        info->renderMode = isStation;
        Spawn<::DataManagement>();
        Spawn<::ScreenController>();
        Spawn<::UserManagement>();
        Spawn<::AssetManagement>();
        update = earlier = Spawn<::UpdatePatch>();
        earlier->progressBar = Spawn<::ProgressBarController>();
        earlier->progressBar->progressBar = engine::world.Root().Adopt(std::make_unique<engine::Element>("indicator"));
        earlier->progressBar->progressBar->Add<engine::Progress>();
        earlier->waiting_panel = engine::world.Root().AddChild("waiting");
        earlier->update_button = engine::world.Root().AddChild("button");
        earlier->update_button->SetActive(false);
        return End();
    }

    Ref<::UpdatePatch> earlier;
};

TEST_F(EarlierUpdatePatchTest, HasItsOwnStartUpPacksUpdatesStationsAndLeavesTheStoreToTheUser) {
    ASSERT_EQ(Run(), Done);
    EXPECT_THAT(SavedManifest(), ElementsAre("material/floor", "patch"));
    EXPECT_THAT(events, ElementsAre("Go Login"));

    server["patch"] = Catalogue("2025-02-01 10:00:00");
    Publish();
    ASSERT_EQ(Run(true), Done);
    EXPECT_EQ(SavedManifest().size(), server.size());
    EXPECT_THAT(events, ElementsAre("Go Server"));

    SetVersions("v99.0");
    ASSERT_EQ(Run(), Outdated);
    EXPECT_TRUE(earlier->update_button->IsActive() && !earlier->waiting_panel->IsActive());
    EXPECT_THAT(opened, IsEmpty());
    EXPECT_THAT(Lines(), Contains(HasSubstr("UPDATE -> Please, update app to new version to continue")));
}

}  // namespace
}  // namespace test
