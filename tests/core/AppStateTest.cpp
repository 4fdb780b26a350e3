#include "core/hub/PopupManagement.h"
#include "core/state/FontManagement.h"
#include "core/state/TokenManagement.h"
#include "earlier/screens/TitleController.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/MemoryWatch.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/support/CoreTest.h"
#include "ui/widgets/ImageInfo.h"

namespace {

using engine::Element, engine::Image, engine::Sprite;
using testing::ElementsAre;

class AppStateTest : public test::CoreTest {
public:
    Ref<GameObject> screen = engine::world.Root().Adopt(std::make_unique<Element>("Screen"));

    Ref<Image> AddPictureCell() {
        const auto frame = screen->AddChild("Frame");
        frame->Add<engine::AspectFitter>();
        const auto picture = frame->AddChild("Picture");
        picture->Add<ImageInfo>();
        return picture->Add<Image>();
    }
    static Shared<Sprite> Picture(int width, int height) { return Sprite::FromPixels(engine::Picture(width, height)); }
};

struct Panel : Component, IPanelController {
    std::string* closed = nullptr;
    void Logout() override { *closed += Owner().name; }
};

TEST_F(AppStateTest, EachTroubleHasASentenceOfItsOwn) {
    std::set<std::string> sentences;
    for (int trouble = 0; trouble <= int(engine::Trouble::Other); ++trouble)
        sentences.insert(PopupManagement::Explain(engine::Trouble(trouble)));
    EXPECT_EQ(sentences.size(), std::size_t(engine::Trouble::Other) + 1);
}

TEST_F(AppStateTest, SigningOutClosesThePanelsOfThePhaseFromTheInsideOut) {
    std::string closed;
    const auto panel = [&](const char* name) {
        const auto made = Spawn<Panel>(name);
        made->closed = &closed;
        return made;
    };
    data->appPanelController = {panel("P"), nullptr,    panel("H"), panel("R"), panel("c"),
                                panel("m"), panel("w"), panel("p"), panel("r")};
    const std::pair<int, std::string> cases[] = {{12, "cRHP"}, {13, "mRHP"}, {14, "wRHP"}, {15, "pRHP"}, {17, "rRHP"},
                                                 {11, "RHP"},  {9, "P"},     {16, ""},     {7, ""}};
    for (const auto& [phase, wanted] : cases) {
        closed.clear();
        data->SetState(phase);
        data->Logout();
        EXPECT_EQ(closed, wanted) << phase;
    }
}

TEST_F(AppStateTest, TheTitleFollowsThePhase) {
    const auto title = screen->Add<TitleController>();
    title->title_text = screen->AddChild("Title")->Add<engine::Text>();
    title->detail_text = screen->AddChild("Detail")->Add<engine::Text>();
    title->logo = screen->AddChild("Logo")->Add<Image>();
    title->title_panel = screen->AddChild("Panel");
    title->content_panel = screen->AddChild("Content");
    JsonControlProject& tables = Catalogue().jsonControlProject;
    tables.dicJsonBrandProject.Add("B1").brandProjectNameTH = "Brand";
    tables.dicJsonProject.Add("P1").projectNameTH = "Park";
    EXPECT_THROW(data->ConvertKeyToName(), std::out_of_range);
    tables.dicJsonHouse.Add("H1").houseNameEN = "Villa";
    data->ConvertKeyToName();

    const std::pair<int, std::string> cases[] = {
        {8, "BRAND/Brand"},  {9, "BRAND/Park"},   {6, "hidden"},      {11, "LIVING ROOM/Villa, 1 Floor, Living Room"},
        {10, "VILLA/Villa"}, {12, "VILLA/Villa"}, {25, "VILLA/Villa"}};
    for (const auto& [phase, wanted] : cases) {
        data->SetState(phase);
        const std::string shown = title->title_text->GetText() + "/" + title->detail_text->GetText();
        EXPECT_EQ(title->title_panel->IsActive() ? shown : "hidden", wanted) << phase;
    }
    EXPECT_EQ(data->state_app, STATE_APP::room_catalog);

    data->appDataKey.house_floor_key = "floor2";
    data->SetState(11);
    EXPECT_EQ(title->detail_text->GetText(), "Villa, 2 Floor, Living Room");
}

TEST_F(AppStateTest, AFinishedDownloadMovesIntoTheManifestFile) {
    auto& downloads = data->jsonControlAsset->dicAssetDownload;
    downloads.Add("a/b", {"b", "hash", 12, "bucket", true});

    data->UpdateAssetManifest("a/b", downloads["a/b"]);
    Finish(data->SaveAssetManifest(folder / "new/AssetManifest.manifest"));

    EXPECT_EQ(downloads.Count(), 0u);
    EXPECT_EQ(
        engine::files::ReadText(folder / "new/AssetManifest.manifest"),
        R"({"a/b":{"assetName":"b","assetHash":"hash","assetByteLength":12,"s3Bucket_name":null,"isUpdated":false}})");
}

TEST_F(AppStateTest, CellsShareOneLoadOfAPictureAndShowASpinnerMeanwhile) {
    PublishPack("bg/showunit", engine::WritePack({Picture(30, 20)}));
    const auto first = AddPictureCell(), second = AddPictureCell();
    data->SetImage(first, "bg/show unit");
    data->SetImage(second, "bg/show unit");
    Step();
    EXPECT_FALSE(first->IsEnabled());
    EXPECT_EQ(first->Owner().ChildCount(), 1);

    ASSERT_TRUE(StepUntil([&] { return first->IsEnabled() && second->IsEnabled(); }));
    EXPECT_EQ(first->GetSprite(), second->GetSprite());
    EXPECT_EQ(first->Owner().Parent()->Find<engine::AspectFitter>()->Ratio(), 1.5f);
    EXPECT_EQ(first->Owner().ChildCount(), 0);
    EXPECT_EQ(services.requests.size(), 1u);
}

TEST_F(AppStateTest, AHouseWhoseSkuHasABlankHasItsPicture) {
    PublishPack("house/type a/image/type a", engine::WritePack({Picture(30, 20)}));
    const auto cell = AddPictureCell();
    data->SetImage(cell, "house/type a/image/type a");
    ASSERT_TRUE(StepUntil([&] { return cell->IsEnabled(); }));
    EXPECT_NE(cell->GetSprite(), data->default_image);
}

TEST_F(AppStateTest, AFastListAsksOnlyForAPictureWhoseKeyHasRested) {
    PublishPack("bg/last", engine::WritePack({Picture(4, 4)}));
    const auto cell = AddPictureCell()->Owner().Find<ImageInfo>();
    for (const auto [key, frames] : {std::pair{"bg/first", 20}, {"bg/second", 20}, {"bg/last", 40}}) {
        cell->image_key = key;
        for (int frame = 0; frame < frames; ++frame) {
            Step();
            cell->FocusLoadImage();
        }
    }
    EXPECT_EQ(data->appDataSprite.dicSprite.Count(), 1u);
    EXPECT_TRUE(data->appDataSprite.dicSprite.ContainsKey("bg/last"));
}

TEST_F(AppStateTest, APictureThatFliesPastIsNotFetched) {
    const List<std::string> keys = {"bg/first", "bg/second", "bg/last"};
    for (const std::string& key : keys) PublishPack(key, engine::WritePack({Picture(4, 4)}));
    const auto cell = AddPictureCell();
    for (const std::string& key : keys) {
        data->SetImage(cell, key);
        Step(5);
    }
    ASSERT_TRUE(StepUntil([&] { return cell->IsEnabled(); }));
    EXPECT_EQ(services.requests.size(), 1u);
}

TEST_F(AppStateTest, ThePoolsAreApartAndLowMemoryEmptiesThem) {
    const auto picture = Picture(4, 4);
    data->AddTaskSpriteToDictionary("key", picture);
    data->AddSaveSpriteToDictionary("other", picture);
    data->AddSpriteToDictionary("third", picture);
    const auto task = AddPictureCell(), save = AddPictureCell();
    data->SetTaskImage(task, "key");
    data->SetSaveImage(save, "key");
    EXPECT_TRUE(task->IsEnabled());
    EXPECT_FALSE(save->IsEnabled());

    engine::world.WarnOfLowMemory();

    EXPECT_THAT(TakeErrors(), ElementsAre("On Low Memory : UnloadUnusedAssets"));
    EXPECT_FALSE(data->IsTaskSpriteLoading("key") || data->IsSaveSpriteLoading("other") ||
                 data->IsSpriteLoading("third"));
    EXPECT_TRUE(data->IsTaskSpriteLoading("key"));
    EXPECT_EQ(task->GetSprite(), picture);
}

TEST_F(AppStateTest, AMachineThatRunsShortOfMemoryEmptiesThePools) {
    const engine::Path report = folder / "meminfo";
    data->AddSpriteToDictionary("key", Picture(4, 4));
    for (const auto& [available, isKept] : {std::pair{300'000, true}, {200'000, false}}) {
        engine::files::Write(report,
                             fmt::format("MemTotal: 8000000 kB\nMemFree: 9 kB\nMemAvailable: {} kB\n", available));
        if (isKept) Start(engine::device::WatchMemory(report));
        Pass(6);
        EXPECT_EQ(data->appDataSprite.dicSprite.ContainsKey("key"), isKept);
    }
    EXPECT_THAT(TakeErrors(), ElementsAre("On Low Memory : UnloadUnusedAssets"));
}

TEST_F(AppStateTest, TheUsersLanguageIsAppliedWhereItIsAKnownOne) {
    using engine::Language;
    for (const auto [key, wanted] :
         {std::pair{"Th", Language::Thai}, {"french", Language::Thai}, {"EN", Language::English}}) {
        data->jsonUserInformation.language_key = key;
        data->ApplyUserInformation();
        EXPECT_EQ(engine::CurrentLanguage(), wanted) << key;
    }
}

TEST_F(AppStateTest, ADeviceBeginsInItsOwnLanguageAndThenInTheLastOne) {
    using enum FontManagement::language;
    const auto nextStart = [&](const char* locale) {
        setenv("LC_ALL", locale, true);
        return Spawn<FontManagement>("Next start")->languageType;
    };
    EXPECT_EQ(nextStart("th_TH.UTF-8"), TH);
    EXPECT_EQ(nextStart("en_GB.UTF-8"), EN);
    FontManagement::instance->ChangeLanguage("Thai", TH);
    EXPECT_EQ(nextStart("en_GB.UTF-8"), TH);
    FontManagement::instance->ChangeLanguage("English", EN);
    EXPECT_EQ(nextStart("th_TH.UTF-8"), EN);
}

TEST_F(AppStateTest, TheSettingsTakeEffectWhenTheyAreCreated) {
    engine::preferences::SetString("access_token", "t");
    engine::preferences::SetInt("pass_suggest", 1);
    engine::input.SetMultiTouch(true);
    auto object = std::make_unique<GameObject>("Settings");
    const auto beta = object->Add<Zimbrel_Zaduv::SettingApp>();
    beta->appInfo->isBeta = true;
    beta->option_framerate = RunSettings::OPTION_FRAMERATE::Low;
    object->Add<Zimbrel_Zaduv::TokenManagement>()->clearLoginToken = true;

    engine::world.Root().Adopt(std::move(object));

    EXPECT_EQ(beta->appInfo->applicationType, "Beta");
    EXPECT_EQ(settings->appInfo->applicationType, "Production");
    EXPECT_EQ(engine::loop.frameRate, 30);
    EXPECT_FALSE(engine::input.IsMultiTouch());
    EXPECT_FALSE(engine::preferences::Has("access_token"));
    EXPECT_TRUE(engine::preferences::Has("pass_suggest"));
}

}  // namespace
