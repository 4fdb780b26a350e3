#include "designs/PreviewController.h"
#include "devtools/Scaffolds.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/device/Headset.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Picture.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CameraFit.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/PlayerController.h"
#include "room/scene/VRComponentInfo.h"
#include "room/scene/VRController.h"
#include "room/visit/RoomVisit.h"
#include "tests/support/SceneTest.h"
#include "ui/widgets/DynamicSnapController.h"

using engine::input;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class Views : public test::SceneTest {
public:
    static GameObject& Orbit() { return CameraControllerPerspective::instance->mainCamera->Owner(); }
    static Vector3 Pivot() { return CameraControllerPerspective::instance->target->Position(); }
    static GameObject& Visitor() { return VRComponentInfo::instance->player->Owner(); }
    /// The numbers of the walls that have stepped aside.
    static std::string Aside() {
        std::string walls;
        for (int wall = 1; wall <= 4; ++wall)
            if (Wears(fmt::format("wall{0}-{0}-wall", wall)) == "shadow-only") walls += std::to_string(wall);
        return walls;
    }
};

TEST_F(Views, EachSwitchGivesTheScreenToOneCameraAndTheInputFollows) {
    const struct {
        const char *button, *camera, *mode, *aside;
    } steps[] = {{"Views/Plan", "top", "Floor", ""},     {"Views/Walls", "w1", "Wall", ""},
                 {"WallChoice/Wall3", "w3", "Wall", ""}, {"Views/Perspective", "Orbit", "3D", "23"},
                 {"Views/Walls", "w1", "Wall", ""},      {"Views/Plan", "top", "Floor", ""},
                 {"Views/Walls", "w1", "Wall", ""}};
    for (const char* variant : {"L", "R"}) {
        Enter("livingroom", variant);
        for (const auto& [button, camera, mode, aside] : steps) {
            SCOPED_TRACE(std::string(variant) + " " + button);
            Use(button);
            EXPECT_THAT(Viewing(), ElementsAre(camera));
            EXPECT_EQ(Touch().currentCamera->Owner().name, camera);
            EXPECT_EQ(hub->catalog_mode, mode);
            EXPECT_EQ(Aside(), aside);
        }
    }
}

TEST_F(Views, APlanOnlyRoomOpensInItsPlanWhateverWasShownBefore) {
    Enter();
    ShowWall(2);
    Enter("foyer");
    EXPECT_THAT(Viewing(), ElementsAre("top"));
    EXPECT_EQ(hub->catalog_mode, "Floor");
    EXPECT_TRUE(Room().canvas->IsActive());
    EXPECT_FALSE(engine::hand::Find("Views/Perspective"));
    Use("Views/Walls");
    EXPECT_THAT(Viewing(), ElementsAre("w1"));
}

TEST_F(Views, AWallFitsTheScreenHoweverItIsHeld) {
    Enter();
    ShowWall(1);
    for (const auto [width, height] : {std::pair{1080, 2160}, {2160, 1080}, {1536, 2048}, {540, 1080}}) {
        engine::screen.Resize(width, height);
        Step(2);
        const Vector2 corner = OnScreen({2.8f, 2.8f, 2.7f}), size = engine::screen.Size();
        EXPECT_LT(std::max(corner.x / size.x, corner.y / size.y), 1);
        EXPECT_GT(std::max(corner.x / size.x, corner.y / size.y), 0.75f);
    }
}

TEST_F(Views, ALongNameLiesUnderNoButton) {
    Enter();
    engine::hand::Find("Name/Title")
        ->Find<engine::Text>()
        ->SetText("Grandfather's Reading Library · Signature Collection");
    const auto place = [](const char* part) { return engine::ElementOf(*engine::hand::Find(part)).OnScreen(); };
    for (const auto [width, height] : {std::pair{1080, 2160}, {1536, 2048}, {2160, 1080}, {1920, 1080}, {2048, 1536}}) {
        engine::screen.Resize(width, height);
        Step(2);
        for (const char* buttons : {"History", "Views"})
            EXPECT_FALSE(place("Name").Overlaps(place(buttons))) << buttons << " " << width << "x" << height;
    }
}

TEST_F(Views, NoButtonOfAFloorLevelCoversThePlanOrTheRoomsName) {
    Enter("foyer");
    const engine::Element& name = *engine::hand::Find("Names/Name");
    engine::hand::Find("Names/Title")->Find<engine::Text>()->SetText("Foyer · Warm Earth");
    for (const auto [width, height] : {std::pair{1080, 2160}, {1080, 1920}, {1536, 2048}, {1920, 1080}, {2048, 1536}}) {
        engine::screen.Resize(width, height);
        Step(2);
        const Vector2 low = OnScreen({-2.2f, 0, -2.9f}), high = OnScreen({2.2f, 0, 2.9f});
        const engine::Rectangle buttons = engine::ElementOf(*engine::hand::Find("LevelChoice")).OnScreen();
        EXPECT_FALSE(buttons.Overlaps({low, high - low})) << width << "x" << height;
        EXPECT_FALSE(buttons.Overlaps(name.OnScreen())) << width << "x" << height;
    }
}

TEST_F(Views, StoredPosesAreAppliedBeforeTheMirror) {
    Enter();
    const auto poses = Cameras().cameraInfoSO = MakeShared<CameraInfoSO>();
    Cameras().SaveCameraAsset();
    poses->jsonCamera.dicJsonCamera["p1"].rotation = {0, 30, 0};
    poses->jsonCamera.dicJsonCamera["top"].position = {1, 9, 0};
    PublishPack("house/h1/camera/livingroom", engine::WritePack({poses}));  // it is slow to come

    Enter("livingroom", "R");
    EXPECT_NEAR(Cameras().camEX1->EulerAngles().y, 330, 1e-3);
    EXPECT_EQ(Cameras().mainCam->Find<CameraInfo>()->defaultPosition, Vector3(-1, 9, 0));
}

TEST_F(Views, CostlyEffectsAreOffUntilTheyAreAskedFor) {
    Enter();
    const auto shown = Orbit().Find<engine::PostProcessing>()->profile;
    EXPECT_FALSE(shown->bloom);
    EXPECT_TRUE(shown->colorGrading);
    Cameras().PostProcessingHigh();
    EXPECT_TRUE(shown->bloom);
    EXPECT_FALSE(shown->vignette);
}

TEST_F(Views, AFingerCirclesTheRoomAndTheNearWallsStepAside) {
    Enter();
    const float distance = Distance(Orbit().Position(), Pivot());
    const float halfTurn = 180 / SettingController::instance->rotationSpeedTouch;
    for (int half = 0; half < 2; ++half) {
        Slide({100, 1000}, {100 + halfTurn / 2, 1000});
        Release();
    }
    Pass(1);
    EXPECT_EQ(Aside(), "14");
    const auto curtain = Walls().dicCurtains["curtain-2"]->Find<CurtainGameObject>();
    EXPECT_EQ(curtain->meshRenderers.front()->sharedMaterials.front()->name, "shadow-only") << "it goes with its wall";
    EXPECT_NEAR(Distance(Orbit().Position(), Pivot()), distance, 1e-3);
    EXPECT_GT(DirectionComparison::instance->GetRay("Wall").direction.z * -1, 0.99f);

    Slide({540, 1600}, {540, 600});
    Release();
    Pass(1);
    EXPECT_NEAR(Orbit().EulerAngles().x, 85, 0.01);
    EXPECT_EQ(Aside(), "");
    EXPECT_NEAR(DirectionComparison::instance->GetRay("Wall").direction.y, 0, 1e-3);  // not the ceiling's side

    // At rest nothing moves, so nothing is drawn again.
    Pass(2);
    const auto moves = Orbit().LastMove();
    Pass(1);
    EXPECT_EQ(Orbit().LastMove(), moves);
}

TEST_F(Views, TwoFingersZoomOrPanAndTheSwitchBringsTheCameraBack) {
    Enter();
    const Vector3 start = Orbit().Position(), pivot = Pivot();
    input.PressFinger(1, {440, 1000}), input.PressFinger(2, {640, 1000});
    for (float spread = 100; spread <= 300; spread += 20) {
        input.MoveFinger(1, {540 - spread, 1000}), input.MoveFinger(2, {540 + spread, 1000});
        Step();
    }
    input.ReleaseFinger(1), input.ReleaseFinger(2);
    Pass(1);
    EXPECT_LT(Distance(Orbit().Position(), pivot), Distance(start, pivot) * 0.9f);
    EXPECT_EQ(Pivot(), pivot);

    const Vector3 right = Orbit().Right();
    input.PressSecondButton({400, 1000});
    for (int step = 0; step <= 10; ++step) input.Move({400 + 20.f * float(step), 1000}), Step();
    Pass(1);
    input.ReleaseSecondButton();
    Pass(1);
    EXPECT_NEAR(Dot(Pivot() - pivot, right), -1, 0.11);

    Use("Views/Perspective");
    EXPECT_EQ(Orbit().Position(), start);
}

TEST_F(Views, WhatHangsOnANearWallIsSolidInPicturesAndInTheHeadset) {
    Enter();
    const Product picture = Put("PICTURE", {0, 1.5f, -2.7f});
    picture->Owner().SetForward(Orbit().Forward());
    for (const bool isHeadset : {true, false}) {
        Step(2);
        ASSERT_TRUE(picture->isTransparent);
        if (isHeadset) VRComponentInfo::instance->OpenVRMode();
        else hub->ExportCamera();
        Pass(0.1);
        EXPECT_FALSE(picture->isTransparent) << isHeadset;
        if (isHeadset) VRComponentInfo::instance->CloseVRMode();
    }
    Pass(1);
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("Initializing XR Failed.")));
}

TEST_F(Views, AProductThatLandsOutOfSightIsBroughtIntoView) {
    Enter();
    input.PressSecondButton({100, 1000});
    for (int step = 0; step <= 10; ++step) input.Move({100 + 90.f * float(step), 1000}), Step();
    Pass(1);
    input.ReleaseSecondButton();
    Pass(1);
    // The middle of the screen shows no free floor, so it goes to the visitor's spot.
    Touch().isPointerDownOverUI = true;  // by the tap in the catalogue
    const Product stool = Place("STOOL");
    const auto place = [&] { return OnScreen(stool->Owner().Position()); };
    EXPECT_GT(place().x, engine::screen.Size().x);
    Pass(1);
    EXPECT_NEAR(place().x, engine::screen.Size().x / 2, 20);
    EXPECT_NEAR(place().y, engine::screen.Size().y / 2, 400);
}

TEST_F(Views, ANotchOfTheWheelZoomsAboutAsFarOnASlowMachine) {
    Enter();
    input.Move({540, 1000});
    for (const double seconds : {1.0 / 60, 1.0 / 8}) {
        const float before = Distance(Orbit().Position(), Pivot());
        for (int step = 0; step < 90; ++step) {
            if (step == 30) input.TurnWheel(1);
            engine::loop.Step(seconds);
        }
        EXPECT_NEAR(Distance(Orbit().Position(), Pivot()) / before, 0.9, 0.04) << seconds;
    }
}

TEST_F(Views, TheWheelZoomsRightAfterAButtonWasUsed) {
    Enter();
    Use("Views/Plan");
    input.Press(engine::hand::Reach("Views/Perspective")), Step();
    Release();
    const Vector3 start = Orbit().Position();
    input.Move({540, 1000});
    input.TurnWheel(3);
    Pass(1);
    EXPECT_NE(Orbit().Position(), start);
}

TEST_F(Views, AWheelThatTurnsOnForeverLeavesTheRoomInSight) {
    Enter();
    const float distance = Distance(Orbit().Position(), Pivot());
    input.Move({540, 1000});
    for (const float notch : {1, -1}) {
        for (int notches = 0; notches < 200; ++notches) input.TurnWheel(notch), Pass(0.02);
        Pass(1);
        EXPECT_GT(Pivot().y, -0.5f) << "it is not below the floor";
        EXPECT_LT(Distance(Orbit().Position(), Pivot()), distance * 4.01f);
        input.TurnWheel(-notch), Pass(1);
    }
}

TEST_F(Views, ARoomThatIsSetUpAnewIsSeenWholeWhereverTheLastVisitEnded) {
    Enter();
    const Vector3 start = Orbit().Position();
    input.Move({540, 1000});
    input.TurnWheel(5), Pass(1);
    RoomController::instance->CheckRoom("default-another-design");
    Pass(1);
    EXPECT_EQ(Orbit().Position(), start);
}

TEST_F(Views, TheOtherHandlersTurnAndZoomToo) {
    using enum SettingController::Handling;
    for (const auto handling : {mouse, distance}) {
        Enter();
        SettingController::instance->SetHandling(handling);
        const float yaw = Orbit().EulerAngles().y, distance = Distance(Orbit().Position(), Pivot());
        Slide({400, 1000}, {500, 1000}), Release(), Pass(1);
        EXPECT_NEAR(Orbit().EulerAngles().y - yaw, 15, 0.1);
        input.TurnWheel(1), Pass(1);
        EXPECT_LT(Distance(Orbit().Position(), Pivot()), distance - 0.1f);
    }
}

TEST_F(Views, TheStaffGetAPictureFromEachStudioCamera) {
    Enter();
    for (const bool isPlan : {false, true}) {
        if (isPlan) ShowPlan();
        const auto viewing = Viewing();
        Task<> taking = Spawn<ExportCamera>()->CaptureStudio();
        Pass(0.1);
        EXPECT_EQ(Aside(), "") << "the pictures have every wall";
        Finish(std::move(taking));
        EXPECT_EQ(Viewing(), viewing);
        for (int number = 1; number <= 4; ++number) {
            const auto file = engine::device::DataFolder() / fmt::format("studio-{}.jpg", number);
            EXPECT_TRUE(engine::Picture::Decode(engine::files::Read(file)));
            engine::files::Remove(file);
        }
    }
}

TEST_F(Views, SidesAreSortedAgainFromTheNamesOfTheirMeshes) {
    Enter();
    DirectionComparison& sides = *DirectionComparison::instance;
    const auto meshes = sides.directions[3]->meshRenderers;
    const auto objects = sides.directions[3]->gameObjects;
    sides.GetMeshNames();
    sides.center_scene = &sides.Owner();
    sides.models = {Room().room};
    sides.directions[3]->meshRenderers.clear();
    sides.directions[3]->gameObjects.clear();

    sides.ConvertCenterFromScene();
    sides.SetCenterByWalls();
    EXPECT_EQ(sides.directions[3]->meshRenderers, meshes);
    EXPECT_EQ(sides.directions[3]->gameObjects, objects);
}

TEST_F(Views, TheVisitorWalksUntilTheWallAndFindsTheWayBack) {
    Enter("livingroom", "R");
    Use("Views/Walk");
    EXPECT_THAT(Viewing(), ElementsAre("Eyes"));
    EXPECT_EQ(Aside(), "");
    const Vector3 start = Visitor().Position();
    EXPECT_LT(start.x, 0);

    Slide({270, 500}, {270, 900});
    Pass(10);
    Release();
    EXPECT_NEAR(Visitor().Position().z, 2.5f, 0.05);
    EXPECT_EQ(Visitor().Position().y, start.y);
    const Vector3 rest = Visitor().Position();

    const float yaw = Visitor().EulerAngles().y;
    Slide({700, 500}, {1000, 600});
    Pass(0.5);
    Release();
    EXPECT_GT(Visitor().EulerAngles().y, yaw + 20);
    EXPECT_GT(VRComponentInfo::instance->player->camera->Forward().y, 0.1f);
    EXPECT_EQ(Visitor().Position(), rest);

    Use("ToStart");
    EXPECT_EQ(Visitor().Position(), start);
    GameObject& head = *VRComponentInfo::instance->player->camera;
    const Vector3 firstLook = head.Forward();
    EXPECT_NEAR(firstLook.y, -0.14f, 0.02f) << "a little down, or an upright phone shows the ceiling";
    head.SetLocalEulerAngles({170, 0, 0});
    Use("Walk/Leave");
    EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    EXPECT_EQ(Aside(), "23");
    EXPECT_TRUE(Touch().IsEnabled());
    EXPECT_THAT(events, ElementsAre("GoVirtualReality", "BackRoom"));
    Use("Views/Walk");
    EXPECT_EQ(head.Forward().y, firstLook.y);
    EXPECT_GT(head.Up().y, 0.9f);
}

TEST_F(Views, AWalkFromAWallViewShowsAllFurnitureAndComesBackToThatView) {
    Enter();
    const Product stool = Put("STOOL", {});
    ShowWall(2);
    ASSERT_TRUE(stool->isTransparent);
    Use("Views/Walk");
    EXPECT_FALSE(stool->isTransparent);
    input.PressKey(engine::Key::Escape), Step();
    input.ReleaseKey(engine::Key::Escape), Pass(1);
    EXPECT_TRUE(stool->isTransparent);
    EXPECT_THAT(Viewing(), ElementsAre("w2"));
}

TEST_F(Views, EachSmallPictureOfThePreviewIsThatOfItsPage) {
    Enter();
    Place("SOFA");
    ASSERT_EQ(Cameras().PictureKeys().front(), "p2") << "so the cameras' order would not do";
    int width = 0;
    for (const auto& picture : {Cameras().rT1, Cameras().rT2, Cameras().rT3, Cameras().rT4}) picture->width = ++width;
    Use("ToPreview"), Pass(1);
    const PreviewController& preview = *PreviewController::instance;
    int page = 0;
    for (const auto& small : {preview.imgTL, preview.imgTR, preview.imgBL, preview.imgBR}) {
        const auto large = preview.dynamicSnapController->View().Pages()[page++]->Find<PreviewImageInfo>();
        EXPECT_EQ(small->GetTexture()->Width(), large->preview_image->GetTexture()->Width()) << page;
    }
}

TEST_F(Views, ARoomThatWasPutAwayDuringItsPreviewOpensInAView) {
    Enter();
    ShowPlan();
    hub->ExportCamera();
    ASSERT_TRUE(StepUntil([this] { return std::ranges::count(events, "GoPreview") > 0; }));
    hub->main_camera->SetActive(false);  // as in a room that was entered by its door
    Zimbrel_Zaduv::UserManagement::userChanged();
    Room().SetActiveScene(true);
    Room().CheckRoom("default");
    Step(2);
    EXPECT_THAT(Viewing(), ElementsAre("top"));
    EXPECT_EQ(Touch().currentCamera->Owner().name, "top");
}

TEST_F(Views, OneThumbWalksWhileTheOtherLooksRound) {
    Enter();
    Use("Views/Walk");
    const Vector3 start = Visitor().Position();
    const float yaw = Visitor().EulerAngles().y;
    input.PressFinger(1, {270, 500}), input.PressFinger(2, {800, 500}), Step();
    input.MoveFinger(1, {270, 800}), input.MoveFinger(2, {1000, 500}), Pass(0.2);
    EXPECT_GT(Distance(Visitor().Position(), start), 0.2f);
    EXPECT_GT(Visitor().EulerAngles().y, yaw + 10);

    // The first one lifts, and lands again while the second still looks.
    input.ReleaseFinger(1), Step(2);
    const Vector3 rest = Visitor().Position();
    Pass(0.1);
    EXPECT_EQ(Visitor().Position(), rest);
    input.PressFinger(1, {270, 500}), input.MoveFinger(1, {270, 200}), Pass(0.2);
    EXPECT_GT(Distance(Visitor().Position(), rest), 0.1f);
    input.ReleaseFinger(1), input.ReleaseFinger(2), Step(2);

    // The wheel's made-up fingers steer nothing.
    const auto moves = Visitor().LastMove();
    input.Move({540, 500}), input.TurnWheel(3), Pass(0.5);
    EXPECT_EQ(Visitor().LastMove(), moves);
}

TEST_F(Views, TheGyroscopePointsTheView) {
    Enter();
    // The device stands upright, and is turned a quarter to the left.
    input.SetAttitude(engine::FromEuler({0, 0, 90}) * engine::FromEuler({90, 0, 0}));
    Use("Views/Walk"), Use("Gyroscope");
    const GameObject& eyes = *VRComponentInfo::instance->player->camera;
    EXPECT_NEAR(eyes.Forward().y, 0, 1e-4);
    EXPECT_NEAR(eyes.Up().y, 1, 1e-4);
    const Vector3 before = eyes.Forward();
    EXPECT_EQ(Visitor().Forward(), before);

    input.SetAttitude(engine::FromEuler({0, 0, 120}) * engine::FromEuler({90, 0, 0}));
    Step();
    EXPECT_NEAR(Angle(eyes.Forward(), before), 30, 0.01);
    EXPECT_LT(Cross(before, eyes.Forward()).y, 0);  // further to the left
    input = {};
}

TEST_F(Views, TheHeadsetLeavesTheRoomAsItFoundIt) {
    Enter();
    VRComponentInfo::instance->OpenVRMode();
    VRComponentInfo::instance->OpenVRMode();
    Step();
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("Initializing XR Failed.")));
    EXPECT_EQ(std::ranges::count(Viewing(), "HeadsetRig"), 1);
    EXPECT_FALSE(Touch().IsEnabled());
    EXPECT_EQ(Aside(), "");

    input.PressKey(engine::Key::Escape), Step();
    input.ReleaseKey(engine::Key::Escape), Step();
    EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    EXPECT_FALSE(Room().canvas->IsActive());
    EXPECT_EQ(Aside(), "23");
    EXPECT_TRUE(Touch().IsEnabled());
    EXPECT_EQ(events.back(), "BackRoom");
}

/// One that starts, and whose close button the test can tap.
struct WornHeadset : engine::Headset {
    bool isReady = false, isRunning = false, isClosed = false;

    bool IsAvailable() const override { return true; }
    Task<bool> Initialize() override {
        co_await NextFrame();
        co_return isReady = true;
    }
    bool IsInitialized() const override { return isReady; }
    void Deinitialize() override { isReady = false; }
    void Start() override { isRunning = true; }
    void Stop() override { isRunning = false; }
    bool IsCloseTapped() const override { return isClosed; }
};

TEST_F(Views, AHeadsetTakesOverFromTheWalkAndItsButtonLeadsBackToTheRoom) {
    auto made = std::make_unique<WornHeadset>();
    WornHeadset& headset = *made;
    engine::Headset::Use(std::move(made));
    const Finally end{[] { engine::Headset::Use(nullptr); }};
    Enter();
    Use("Views/Walk"), Use("Tools/Headset");
    EXPECT_TRUE(headset.isRunning);
    EXPECT_THAT(Viewing(), testing::Contains("HeadsetRig"));
    EXPECT_FALSE(engine::hand::Find("Walk/Leave"));

    headset.isClosed = true;
    Pass(1);
    EXPECT_FALSE(headset.isRunning || headset.isReady);
    EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    EXPECT_TRUE(Touch().IsEnabled());
    Use("Views/Walk");
    EXPECT_TRUE(engine::hand::Find("Walk/Leave"));
}

TEST_F(Views, AScreenshotIsTheLowerLeftOfWhatTheCameraDraws) {
    Enter();
    engine::display.OpenOffScreen(64, 128);
    const Finally end{[] {
        engine::display.Close();
        engine::display.Resize(540, 1080);
    }};
    const auto camera = Cameras().mainCam->Find<engine::Camera>();
    camera->orthographicSize = 6;  // the room is a square in the middle, half as wide as the picture
    camera->backgroundColor = {0, 0, 1};
    Cameras().mainCam->Find<CameraFit>()->SetEnabled(false);
    const auto path = folder / "plan.jpg";
    VRComponentInfo::TakeScreenshot(camera, MakeShared<engine::RenderTexture>(128, 128), {64.9f, 60}, path.string());

    const engine::Picture picture = engine::Picture::Decode(engine::files::Read(path)).value();
    EXPECT_EQ(std::pair(picture.Width(), picture.Height()), std::pair(64, 60));
    const auto isBackground = [&](int x, int y) { return picture.At(x, y).b - picture.At(x, y).r > 0.5f; };
    EXPECT_TRUE(isBackground(4, 4) && isBackground(4, 56) && isBackground(60, 56));
    EXPECT_FALSE(isBackground(60, 4));
    EXPECT_FALSE(camera->targetTexture || camera->Owner().IsActive());
}

/// How much of it is red.
static float RedShareOf(const engine::Picture& picture) {
    int red = 0;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) red += picture.At(x, y).r > picture.At(x, y).g + 0.4f;
    return float(red) / float(picture.Width() * picture.Height());
}

TEST_F(Views, EveryPictureShowsTheRoomPastWhatStandsAtItsCamera) {
    Enter();
    engine::display.OpenOffScreen(64, 64);
    const Finally end{[] {
        engine::display.Close();
        engine::display.Resize(540, 1080);
    }};
    const std::string file = (folder / "picture.jpg").string();
    const auto written = [&] { return engine::Picture::Decode(engine::files::Read(file)).value(); };
    const GameObject &studio = *Cameras().camEX1, &around = VRComponentInfo::instance->camera360->Owner();
    const std::tuple<const char*, const GameObject*, std::function<engine::Picture()>> ways[] = {
        {"preview", &studio,
         [&] {
             hub->ExportCamera(), Pass(1);
             const engine::Picture shown = Cameras().rT1->Pixels();
             Zimbrel_Zaduv::RoomVisit::instance->RestoreView(), Step();
             return shown;
         }},
        {"order", &studio,
         [&] {
             const auto texture = MakeShared<engine::RenderTexture>(64, 36);
             CamerasController::TakeScreenshot(studio.Find<engine::Camera>(), texture, {64, 36}, file,
                                               engine::Effort::Good);
             return written();
         }},
        {"panorama", &around,
         [&] {
             VRComponentInfo::instance->Export360View(file, 128, engine::Effort::Good);
             return written();
         }},
    };
    const auto sofa = Put("SOFA", {});
    const auto mesh = sofa->meshObject->Find<engine::MeshRenderer>();
    mesh->FirstMaterial()->color = {1, 0, 0};
    mesh->FirstMaterial()->shader = engine::shaders::unlit;
    for (const auto& [name, camera, take] : ways)
        for (const auto& [ahead, isShown] : {std::pair{0.f, false}, {0.7f, false}, {2.5f, true}}) {
            SCOPED_TRACE(fmt::format("{}, {} m ahead", name, ahead));
            const Vector3 middle = camera->Position() + camera->Forward() * ahead;
            sofa->Owner().SetPosition(middle - Vector3(0, 0.4f, 0));
            sofa->Owner().SetForward(camera->Forward());
            EXPECT_EQ(RedShareOf(take()) > 0.01f, isShown);
            EXPECT_TRUE(mesh->IsEnabled());
        }
}

TEST_F(Views, AFailedPanoramaLeavesNoOlderFileBehind) {
    Enter();
    const auto path = folder / "360.jpeg";
    engine::files::Write(path, "another customer's room");
    EXPECT_FALSE(VRComponentInfo::instance->Export360View(path.string()));  // there is no display
    EXPECT_FALSE(engine::files::Exists(path));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Not Success")));
    EXPECT_FALSE(VRComponentInfo::instance->player360->IsActive());
}

TEST(PhotoName, StaysInItsFolder) {
    engine::SetClock([] { return engine::DateTime{2024, 2, 3, 14, 5}; });
    EXPECT_THAT(VRController::PhotoName("abc", "../Baan\\A"), testing::EndsWith("-ABC-..-Baan-A-14-05.jpeg"));
    engine::SetClock({});
}

TEST_F(Views, ScenesStartAtTheHubWhatTheVisitDoes) {
    Enter();
    const auto start = [&](const std::string& operation) {
        engine::Action{"Zimbrel_Zaduv::ScreenController." + operation}.Start(hub->Owner());
        Step();
    };
    ShowWall(1);
    start("OpenMainCam");
    EXPECT_THAT(Viewing(), ElementsAre("top"));
    start("Open3DCam");
    EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    for (const char* operation : {"OffTransparentFloor", "OnTransparentFloor", "OnlyExportCamera"}) start(operation);
    Pass(1);
    EXPECT_TRUE(Zimbrel_Zaduv::RoomVisit::instance->exportFinished);
    start("OpenPreviousCam");
    EXPECT_FALSE(Cameras().camBG->IsActive());
    start("HideActiveScene");
    EXPECT_FALSE(Room().room->IsActive());
}

}  // namespace
