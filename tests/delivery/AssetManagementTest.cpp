#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/selection/HousePlanInfo.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "screens/account/welcome/SuggestInfo.h"
#include "tests/delivery/DeliveryTest.h"
#include "ui/widgets/ImageInfo.h"

#include <sys/syscall.h>
#include <unistd.h>

static std::vector<std::string> settled;  ///< by threads that may wait for the disk

extern "C" int fsync(int handle) {
    const std::string file = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(handle));
    if (gettid() != getpid()) settled.push_back(file);
    return int(syscall(SYS_fsync, handle));
}

namespace test {
namespace {

constexpr int defaultWidth = 1;

class AssetManagementTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        SignIn(7);
        Step(10);
        frameBox = engine::world.Root().Adopt(std::make_unique<engine::Element>("frame"));
        fitter = frameBox->Add<engine::AspectFitter>();
        image = frameBox->AddChild("picture")->Add<engine::Image>();
        Z::ScreenController::instance->loading_anim = frameBox->AddChild("spinner");
    }

    /// Uploads a picture as a station or another device does, and lists it for download. Gives its local path.
    std::string OfferUpload(Manifest& downloads, const std::string& local, const std::string& key, int width) {
        const std::string file = PictureFile(width);
        services.PutObject("Upload/Production/" + key, file);
        downloads.Add(key).assetByteLength = std::ssize(file);
        return info->saveUrl + local + key;
    }
    int ShownWidth() {
        EXPECT_TRUE(StepUntil([&] { return image->IsEnabled(); }));
        return image->GetSprite()->Width();
    }

    Ref<GameObject> frameBox;
    Ref<engine::AspectFitter> fitter;
    Ref<engine::Image> image;
};

TEST_F(AssetManagementTest, APackIsFetchedOnItsFirstUseAndAgainWhenItsFileIsLostOrDamaged) {
    Offer("house/ab 12", PicturePack(5));
    const auto open = [&] {
        return Finish(store->GetAssetLocal(PathOf("House/AB 12")))->First<engine::Sprite>()->Width();
    };
    EXPECT_EQ(open(), 5);
    EXPECT_EQ(open(), 5);
    EXPECT_EQ(services.requests.size(), 1);

    engine::files::Remove(PathOf("house/ab 12"));
    EXPECT_EQ(open(), 5);
    engine::files::Write(PathOf("house/ab 12"), std::string(PicturePack(5).size(), '\0'));
    EXPECT_EQ(open(), 5);
    EXPECT_EQ(TakeErrors().size(), 1);

    EXPECT_FALSE(Finish(store->GetAssetLocal(PathOf("unknown"))));
    EXPECT_EQ(services.requests.size(), 3);
}

TEST_F(AssetManagementTest, NoReaderLeavesItsFolder) {
    engine::files::Write(info->saveUrl + "/secret", PicturePack(5));
    EXPECT_THROW(Finish(store->GetAssetLocal(info->saveUrl + "/Asset/../secret")), std::invalid_argument);
    EXPECT_THROW(Finish(store->GetTextureTaskLocal(info->saveUrl + "/Task/../secret")), std::invalid_argument);
    EXPECT_THROW(Finish(store->GetTextureSaveLocal(info->saveUrl + "/secret")), std::invalid_argument);
}

TEST_F(AssetManagementTest, EachKindOfPictureReachesItsImageAndItsPool) {
    Offer("sofa", PicturePack(4));
    const std::string result = OfferUpload(orders->dicFirebaseDownload, "/Task/", "user/7/task/T1/A.jpg", 6);
    const std::string saved = OfferUpload(savedDesigns->dicFirebaseDownload, "/Save/", "user/7/save/task/S.jpg", 8);

    store->LoadAssetImageToImage(image, PathOf("sofa"), "", true);
    EXPECT_FALSE(image->IsEnabled());
    EXPECT_EQ(image->Owner().ChildCount(), 1);
    EXPECT_EQ(ShownWidth(), 4);
    EXPECT_EQ(fitter->Ratio(), 2);
    Step(2);
    EXPECT_EQ(image->Owner().ChildCount(), 0);

    store->LoadTaskImage(image, result, "", false);
    EXPECT_EQ(image->Owner().ChildCount(), 0);
    EXPECT_EQ(ShownWidth(), 6);
    EXPECT_EQ(fitter->Ratio(), 2);

    for (int twice = 0; twice < 2; ++twice) {
        store->LoadAssetImageToPool({}, PathOf("Sofa"), "Sofa");
        store->LoadTaskImageToPool({}, result, "result");
        store->LoadSaveImageToPool({}, saved, "saved");
    }
    Step(10);
    EXPECT_EQ(data->appDataSprite.dicSprite["Sofa"]->Width(), 4);
    EXPECT_EQ(data->appDataSprite.dicTaskSprite["result"]->Width(), 6);
    EXPECT_EQ(data->appDataSprite.dicSaveSprite["saved"]->Width(), 8);
    EXPECT_EQ(services.requests.size(), 3);
}

TEST_F(AssetManagementTest, TheDefaultPictureStandsInForWhatCannotBeHad) {
    Offer("no-picture", std::string(engine::AsText(engine::WritePack({MakeShared<PatchSO>()}))));
    Offer("refused", PicturePack(4));
    Answer("refused", MemoryServices::Reply(403));
    for (const char* key : {"no-picture", "refused", "unknown"}) {
        SCOPED_TRACE(key);
        fitter->SetRatio(9);
        store->LoadAssetImageToImage(image, PathOf(key), key, true);
        store->LoadAssetImageToPool({}, PathOf(key), key);
        EXPECT_EQ(ShownWidth(), defaultWidth);
        EXPECT_EQ(fitter->Ratio(), 0.5);
        Step(3);
        EXPECT_EQ(data->appDataSprite.dicSprite[key], data->default_image);
        EXPECT_THAT(TakeErrors(), Contains(testing::StartsWith("Try Catch : ")));
    }
}

TEST_F(AssetManagementTest, AfterAnOutageTheNextBindLoadsThePicture) {
    image->Owner().Add<ImageInfo>();
    Offer("sofa", PicturePack(4));
    for (const bool isDown : {true, false}) {
        services.isDown = isDown;
        data->SetImage(image, "sofa");
        EXPECT_EQ(ShownWidth(), isDown ? defaultWidth : 4);
    }
    TakeErrors();
}

TEST_F(AssetManagementTest, APictureThatIsInViewComesByItselfAfterAnOutage) {
    Offer("sofa", PicturePack(4));
    services.isDown = true;
    store->LoadAssetImage(image, PathOf("sofa"), "", true);
    EXPECT_EQ(ShownWidth(), defaultWidth);
    services.isDown = false;
    EXPECT_TRUE(StepUntil([&] { return ShownWidth() == 4; }, 20));
    TakeErrors();
}

TEST_F(AssetManagementTest, ASlowPictureDoesNotReplaceTheOneThatWasAskedForAfterIt) {
    Offer("slow", PicturePack(4));
    Offer("quick", PicturePack(6));
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with("slow"); };
    store->LoadAssetImage(image, PathOf("slow"), "", true);
    store->LoadAssetImage(image, PathOf("quick"), "", true);
    EXPECT_EQ(image->Owner().ChildCount(), 1);
    EXPECT_EQ(ShownWidth(), 6);
    services.hold = {};
    Step(10);
    EXPECT_EQ(ShownWidth(), 6);
}

TEST_F(AssetManagementTest, ASlideGetsItsPictureAndItsShape) {
    engine::Element slide("slide");
    slide.Add<engine::Image>()->SetSprite(engine::Sprite::FromFile(engine::ToBytes(PictureFile(6))));
    Offer("onboarding/one", std::string(engine::AsText(engine::WritePack({engine::Prefab::Of(slide)}))));
    const auto page = Spawn<Z::SuggestInfo>();
    page->image_content = frameBox;
    store->LoadSuggestAsset(page, frameBox, PathOf("onboarding/one"));
    ASSERT_TRUE(StepUntil([&] { return page->isCreated; }));
    EXPECT_EQ(page->image_animation->Parent(), frameBox.Get());
    EXPECT_EQ(fitter->Ratio(), 3);

    const Ref<GameObject> skipped = frameBox->AddChild("skipped");
    store->LoadSuggestAsset(page, skipped, PathOf("onboarding/one"));
    skipped->Destroy();
    Step(10);
    EXPECT_THAT(TakeErrors(), IsEmpty());
}

TEST_F(AssetManagementTest, TheEarlierStoreBuildsPlansKeepsTheCaseOfKeysAndLeavesAnImageAloneAfterAFailure) {
    Spawn<::SettingApp>()->appInfo = info;
    Spawn<::DataManagement>()->jsonControlAsset = data->jsonControlAsset;
    const auto earlier = Spawn<::AssetManagement>();
    earlier->SetNetwork(engine::Make<Network_Zimbrel::NetworkManagement>(2, nullptr));
    engine::Element plan("plan");
    plan.Add<HousePlanInfo>()->SetEnabled(false);
    Offer("house/h1/plan/h1", std::string(engine::AsText(engine::WritePack({engine::Prefab::Of(plan)}))));
    Offer("house/h1/image/h1", PicturePack(4));

    Start(earlier->LoadHousePlanAsset(frameBox, "h1", PathOf("house/h1/plan/h1")));
    earlier->LoadAssetImage(image, PathOf("house/h1/image/h1"));
    Step(10);
    EXPECT_EQ(frameBox->FindInChildren<HousePlanInfo>()->houseSku, "h1");
    earlier->LoadAssetImage(image, PathOf("house/H1/image/H1"));
    Offer("house/h2/image/h2", PicturePack(4));
    const auto onClosedPage = frameBox->AddChild("row");
    earlier->LoadAssetImage(onClosedPage->Add<engine::Image>(), PathOf("house/h2/image/h2"));
    onClosedPage->Destroy();
    Step(10);
    EXPECT_EQ(ShownWidth(), 4);
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(AssetManagementTest, AResultOfAnotherLengthIsNotSavedAndStaysListed) {
    JsonTaskRender order;
    order.jsonRender.dicRenderAsset.Add("LQ").dicAssetManifest.Add("a.jpg").assetByteLength = 4;
    orders->UpdateFirebaseManifest(order);
    const std::string path = info->saveUrl + "/Task/a.jpg";
    EXPECT_THROW(store->network->SaveTaskData(path, engine::ToBytes("123")), std::runtime_error);
    EXPECT_FALSE(engine::files::Exists(path));
    store->network->SaveTaskData(path, engine::ToBytes("1234"));
    EXPECT_EQ(Finish(store->GetTaskFileLocal(path)), engine::ToBytes("1234"));
}

class Cell : public Component, public ILoadable {
public:
    std::vector<std::string> heard;
    void Loading() override { heard.emplace_back("loading"); }
    void Cancle() override { heard.emplace_back("cancelled"); }
    void Done(bool isSuccess, const std::string& path) override { heard.push_back(isSuccess ? path : "failed"); }
};

TEST_F(AssetManagementTest, ACellHearsHowTheSavingToTheGalleryEnded) {
    setenv("ZIMBREL_PICTURES", (folder / "gallery").c_str(), 1);
    const std::string result = OfferUpload(orders->dicFirebaseDownload, "/Task/", "user/7/task/T1/A.jpg", 6);
    const auto cell = Spawn<Cell>();
    std::vector<std::string> told;
    const auto telling = failure.Subscribe([&](const std::string& what, engine::Trouble) { told.push_back(what); });
    for (const std::string& file : {result, result, result + ".missing"}) {
        store->DownloadTaskImageToDevice(file, "Zimbrel", "room.jpg", cell);
        Step(10);
    }
    EXPECT_THAT(told, IsEmpty());
    const std::string album = folder / "gallery/Zimbrel";
    EXPECT_THAT(cell->heard,
                ElementsAre("loading", album + "/room.jpg", "loading", album + "/room (2).jpg", "loading", "failed"));
    EXPECT_EQ(engine::files::ReadText(album + "/room.jpg"), PictureFile(6));
    EXPECT_THAT(settled, ElementsAre(album + "/room.jpg", album, album + "/room (2).jpg", album))
        << "whoever pulls the stick out has them";

    for (const bool isNext : {false, true}) {
        cell->Owner().SetActive(false);
        store->DownloadTaskImageToDevice(result + ".missing", "Zimbrel", "room.jpg", cell);
        if (isNext) Z::UserManagement::EndSignIn();
        Step(10);
    }
    EXPECT_THAT(told, ElementsAre("saving.picture")) << "whose page is closed, but nobody else";
    EXPECT_EQ(TakeErrors().size(), 3);
}

}  // namespace
}  // namespace test
