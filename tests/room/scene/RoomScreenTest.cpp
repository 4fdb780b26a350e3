#include "content/tool/scenes/SceneReader.h"
#include "core/records/JsonEvent.h"
#include "devtools/TestManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/room/PaintController.h"
#include "earlier/room/WallMenuController.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Material.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pager.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"
#include "ui/lessons/Tutorial3DPages.h"
#include "ui/lessons/TutorialManagement.h"
#include "ui/widgets/DynamicSnapController.h"

using engine::input;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class RoomScreen : public test::SceneTest {
public:
    /// Drags the handle round the product by so many degrees, clockwise on the screen.
    void TurnByHandle(Product product, float degrees) {
        const Vector2 middle = OnScreen(product->Owner().Position()), from = engine::hand::Reach("RotateHandle");
        const Vector3 arm =
            engine::Rotate(engine::FromEuler({0, 0, -degrees}), {from.x - middle.x, from.y - middle.y, 0});
        Slide(from, middle + Vector2{arm.x, arm.y});
        Release();
    }
    static float Yaw(Product product) { return product->Owner().EulerAngles().y; }

    void OfferLessons() {
        const auto lessons = Zimbrel_Zaduv::TutorialManagement::instance;
        lessons->list_tutorial = engine::world.FindAll<TutorialPage>(engine::Hidden::Include);
        lessons->Setup();
    }
    static int StepOf(const std::string& lesson) {
        return FindTutorialPage(lesson)->dynamicSnapController->View().TargetPage();
    }
    static bool Shows(std::string_view path) { return engine::hand::Find(path); }
};

TEST_F(RoomScreen, ATapOnTheHandleTurnsToTheNextStep) {
    Enter();
    for (const auto [from, to] : {std::pair{0.f, 22.5f}, {10, 22.5f}, {22.45f, 45}, {350, 0}, {359.95f, 22.5f}}) {
        Room().ClearUserRoomData();
        const Product stool = Put("STOOL", {0, 0, 0.5f}, from);
        const std::string before = Design();
        Select(stool);
        Use("RotateHandle");
        EXPECT_NEAR(Yaw(stool), to, 1e-3) << from;
        Use("History/Undo");
        EXPECT_EQ(Design(), before);
    }
}

TEST_F(RoomScreen, ADragOnTheHandleTurnsFreelyAndIsStored) {
    Enter();
    ShowPlan();
    const Product sofa = Put("SOFA", {0, 0, 0});
    Select(sofa);
    TurnByHandle(sofa, 70);
    EXPECT_NEAR(Yaw(sofa), 70, 0.1);
    EXPECT_EQ(History().undoRunner(), 1);
    EXPECT_EQ(StoredDesign(), Design());
}

TEST_F(RoomScreen, ATurnIntoANeighbourIsNeverKept) {
    Enter();
    ShowPlan();
    const Product sofa = Put("SOFA", {0, 0, 0});
    Put("SOFA", {0, 0, 1});
    const std::string before = Design();
    Select(sofa);
    TurnByHandle(sofa, 60);
    EXPECT_EQ(Design(), before);
    EXPECT_TRUE(sofa->isAvailiable);
    EXPECT_EQ(History().undoRunner(), 0);

    Use("RotateHandle"), Use("RotateHandle");
    EXPECT_FALSE(sofa->isAvailiable);
    Touch().ResetCurrentITouchable(false);
    EXPECT_EQ(Design(), before);
}

TEST_F(RoomScreen, TapsThroughAnObstacleUndoToTheLastFreeAngle) {
    Enter();
    const Product sofa = Put("SOFA", {0, 0, 0});
    Put("STOOL", {-0.75f, 0, 0.85f});
    const std::string before = Design();
    Select(sofa);
    const Vector2 handle = engine::hand::Reach("RotateHandle");
    Use("RotateHandle");
    EXPECT_EQ(engine::hand::Reach("RotateHandle"), handle) << "it stays under the finger for the next tap";
    ASSERT_FALSE(sofa->isAvailiable);
    for (int taps = 0; taps < 8 && !sofa->isAvailiable; ++taps) Use("RotateHandle");
    ASSERT_TRUE(sofa->isAvailiable);
    Use("History/Undo");
    EXPECT_EQ(Design(), before);
}

TEST_F(RoomScreen, APictureOnAWallHasNoHandleButCanBeRemoved) {
    Enter();
    Select(Put("PICTURE", {0, 1.5f, 2.7f}, 180));
    EXPECT_THROW(engine::hand::Reach("RotateHandle"), std::exception);
    Use("Remove");
    EXPECT_TRUE(Products().empty());
    EXPECT_FALSE(Shows("Remove"));
}

TEST_F(RoomScreen, LeavingAChangedRoomAsksFirstAndItOpensAsItWasLeft) {
    Enter();
    EXPECT_FALSE(user->roomChanged());
    Select(Put("STOOL", {}));
    Use("RotateHandle");
    Use("Name/Title"), Use("SaveReminder/Stay");  // the name goes back like the arrow before it
    EXPECT_FALSE(Viewing().empty());

    const std::string left = Design();
    Use("Name/Back"), Use("SaveReminder/Leave");
    EXPECT_EQ(events.back(), "BackSelectRoom");
    EXPECT_TRUE(Viewing().empty());
    EXPECT_EQ(StoredDesign(), left);
}

TEST_F(RoomScreen, AQuestionThatEndedWithItsSignInIsAskedAgainInTheNextRoom) {
    for (int visit = 0; visit < 2; ++visit) {
        Enter();
        Put("STOOL", {});
        Use("Name/Back");
        EXPECT_TRUE(Shows("SaveReminder/Stay")) << visit;
        hub->main_camera->SetActive(false);  // as in a room that was entered by its door
        Zimbrel_Zaduv::UserManagement::userChanged();
    }
}

TEST_F(RoomScreen, NobodyIsAskedToSaveWhatWasTakenBack) {
    Enter();
    Place("STOOL");
    Touch().ResetCurrentITouchable(false);
    EXPECT_TRUE(user->roomChanged());
    Use("History/Undo"), Use("Name/Back");
    EXPECT_EQ(events.back(), "BackSelectRoom");
}

TEST_F(RoomScreen, TheTestHarnessStaysInItsRoom) {
    Enter();
    Zimbrel_Zaduv::TestManagement& harness = *hub->Owner().Add<Zimbrel_Zaduv::TestManagement>();
    harness.isTest = true;
    harness.option_test = Zimbrel_Zaduv::TestManagement::OPTION_TEST::Room;
    Select(Put("STOOL", {}));
    Use("Name/Back");
    EXPECT_FALSE(Viewing().empty());
    EXPECT_FALSE(Touch().current) << "Back lets go of it there, too";
}

TEST_F(RoomScreen, TheLessonFollowsTheGesturesAndIsPassedForGood) {
    OfferLessons();
    Enter();
    const auto zoom = [&] { input.Move({540, 1000}), input.TurnWheel(1), Pass(2); };
    const auto page = FindTutorialPage<Mode3DTutorialPage>("mode3d");
    ShowPlan(), ShowWall(1), Show3D(), Pass(0.5);
    EXPECT_EQ(services.Read("Production/user"), "null") << "a change of view stores nothing";
    Room().CheckRoom("default");
    Pass(0.5);
    zoom();  // not yet asked for
    EXPECT_NO_THROW(engine::hand::Reach("ViewLesson/Turn/Mark"));

    Slide({300, 1000}, {500, 1000}), Release(), Pass(2);
    EXPECT_EQ(StepOf("mode3d"), 1);

    // Choosing a product interrupts it, and it goes on where it was.
    Select(Put("STOOL", {}));
    EXPECT_FALSE(Shows("ViewLesson"));
    Use("ProductLesson/Exit");
    Touch().ResetCurrentITouchable(true);
    zoom();
    page->DoMoveTutorial(true);
    Pass(2);
    EXPECT_FALSE(Shows("ViewLesson"));
    const auto passed = services.ReadAs<JsonUserTutorial>("Production/user/7/user_information/jsonUserTutorial");
    EXPECT_TRUE(passed.mode3dTutorial_pass && passed.furniture3dTutorial_pass);
    EXPECT_FALSE(passed.wallpaper3dTutorial_pass);

    Room().CheckRoom("default");
    EXPECT_FALSE(Shows("ViewLesson"));
    Use("More"), Use("RoomMenu/Tips"), Use("TipsQuestion/Confirm");
    EXPECT_NO_THROW(engine::hand::Reach("ViewLesson/Turn/Mark"));

    // It belongs to the 3D view: a room that is entered again in its plan goes without it.
    ShowPlan();
    Room().CheckRoom("default");
    EXPECT_FALSE(Shows("ViewLesson"));
}

TEST_F(RoomScreen, EachLessonIsPassedByDoingWhatItSays) {
    OfferLessons();
    Enter();
    const Product stool = Put("STOOL", {0, 0, 0.5f});
    Select(stool);
    Drag(stool, {{0.5f, 0, 0}}), Release(), Pass(2);
    TurnByHandle(stool, 40), Pass(2);
    Use("RotateHandle"), Pass(2);
    EXPECT_FALSE(Shows("ProductLesson"));

    const struct {
        const char *lesson, *finish;
        Vector3 surface;
    } paintings[] = {{"wallpaper3d", "mat-w-2", {0, 2, 2.7f}}, {"curtain3d", "mat-c-2", {-2.71f, 1.3f, 2}}};
    for (const auto& [lesson, finish, surface] : paintings) {
        ChooseMaterial(finish);
        Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial(lesson);
        Pass(0.5);
        Tap(surface), Pass(2);
        Press(surface), Pass(2.1), Release(), Pass(2);
    }
    const auto passed = services.ReadAs<JsonUserTutorial>("Production/user/7/user_information/jsonUserTutorial");
    EXPECT_TRUE(passed.furniture3dTutorial_pass);
    EXPECT_TRUE(passed.wallpaper3dTutorial_pass);
    EXPECT_TRUE(passed.curtain3dTutorial_pass);
}

TEST_F(RoomScreen, ATurnThatHasNoRoomIsExplainedAndNotLearned) {
    OfferLessons();
    Enter();
    const Product sofa = Put("SOFA", {0, 0, 0});
    Put("SOFA", {0, 0, 1});
    Select(sofa);
    Drag(sofa, {{0.1f, 0, 0}}), Release(), Pass(2);
    ASSERT_EQ(StepOf("furniture3d"), 1);  // "Drag the round handle"
    TurnByHandle(sofa, 60);
    EXPECT_THAT(engine::hand::Read("RoomHint"), HasSubstr("does not fit"));
    Pass(5);
    EXPECT_EQ(StepOf("furniture3d"), 1);
    EXPECT_EQ(engine::hand::Read("RoomHint"), "");
}

TEST_F(RoomScreen, TheWallpaperLessonIsPassedInTheWallsViewToo) {
    OfferLessons();
    Enter();
    ShowWall(1);
    ChooseMaterial("mat-w-2");
    Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial("wallpaper3d");
    Pass(0.5);
    Tap({0, 2, 2.7f}), Pass(2);
    Press({0, 2, 2.7f}), Pass(2.1), Release(), Pass(2);
    EXPECT_TRUE(data->jsonUserInformation.jsonUserTutorial.wallpaper3dTutorial_pass);
}

TEST_F(RoomScreen, TheHandleStandsClearOfTheOtherTools) {
    for (const Vector2 size : {Vector2{1080, 2160}, Vector2{2160, 1080}, Vector2{1536, 2048}, Vector2{1646, 1536}}) {
        engine::screen.Resize(int(size.x), int(size.y));
        Enter("bedroom1");
        for (const bool isPlan : {false, true}) {
            if (isPlan) ShowPlan();
            const Product sofa = Put("SOFA", {0, 0, 0});
            for (float x = -1.5f; x < 2; x += 0.5f)
                for (float z = -1.5f; z < 2; z += 0.5f) {
                    sofa->Owner().SetPosition({x, 0, z});
                    Touch().ResetCurrentITouchable(false);
                    sofa->OnSelect();
                    Step(2);
                    EXPECT_NO_THROW(engine::hand::Reach("RotateHandle"))
                        << fmt::format("{} {}, {} on {}", isPlan, x, z, size);
                }
            Use("Remove");
        }
    }
}

TEST_F(RoomScreen, ThePhotoAllRoundIsTakenOutsideAWalkAsWell) {
    Enter();
    engine::Action("VRController.Export360View").Start(engine::world.Root());
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("Export 360 View")));  // there is no display
}

TEST_F(RoomScreen, TheBuildersStatisticsHearOfEachEdit) {
    Enter();
    settings->appInfo->isPostEvent = true;
    user->token_type = "Bearer";
    user->access_token = services.AddUser("nok@example.com").token;
    Place("SOFA"), Pass(0.3), HitKey('X');
    ChooseMaterial("mat-w-2"), Tap({0, 2, 2.7f});
    Use("Views/Walk");
    std::vector<std::string> told;
    for (const engine::HttpRequest& request : services.requests) {
        if (!request.url.ends_with("/events")) continue;
        const auto event = JsonEvent::CreateFromJSON(request.body);
        told.push_back(fmt::format("{} {} {} {}", event.eventName, event.type, event.product_key, event.texture_key));
    }
    EXPECT_THAT(told, ElementsAre("add product SOFA -1", "delete product SOFA -1", "changeTexture wall -1 mat-w-2",
                                  "open 360 -1 -1"));
}

TEST_F(RoomScreen, TheEarlierDrawerBuildsEachRowOnceAndRemembersAChoiceForEach) {
    Enter();
    const auto screen = content::SceneReader(test::ProjectFolder() / "content").ReadPrefab("paint", R"(
Paint:
  is: canvas
  "::ScreenController": { paint_panel: Row, paint_box: Swatch }
  PaintController: { icon_floor: Floor, icon_wall: Wall, uiDrawer: Sheet, scrollRect: List }
  Floor: { is: fill }
  Wall: { is: fill }
  Sheet: { is: sheet, Panel: { List: { is: strip, Content: { width: 0 } } } }
  Row: { is: box, hidden: true }
  Swatch: { is: fill, hidden: true, PaintInfo: { bg: ., image: Picture, text: Name }, Picture: { is: fill }, Name: { is: label } }
)");
    screen->Instantiate(engine::world.Root());
    PaintController& paint = *PaintController::instance;
    (paint.floorMaterials = MakeShared<FloorMaterialSO>())->materials.assign(6, MakeShared<Material>());
    (paint.wallMaterials = MakeShared<WallMaterialSO>())->materials.assign(2, MakeShared<Material>());

    paint.SetModePaintFloor();
    paint.OpenMaterialPanel();
    EXPECT_EQ(paint.scrollRect->content->Size().x, 1200);
    EXPECT_EQ(Touch().currentState, TouchController::wallMode);
    paint.list_mat_floor[4]->Find<PaintInfo>()->ClickPaintInfoBox();
    paint.SetModePaintWall();
    paint.OpenMaterialPanel();
    EXPECT_EQ(paint.currentIndex, -1);
    paint.SetModePaintFloor();
    paint.OpenMaterialPanel();
    EXPECT_EQ(paint.currentIndex, 4);
    EXPECT_EQ(paint.scrollRect->content->ChildCount(), 2);
    EXPECT_FALSE(paint.panel_wall->IsActive());
}

TEST_F(RoomScreen, TheEarlierDrawerKeepsTheSetsThatLoadedAndCopiesThemOnceAllAreThere) {
    Enter();
    Spawn<::SettingApp>()->appInfo = settings->appInfo;
    Spawn<::DataManagement>()->jsonControlAsset = data->jsonControlAsset;
    Spawn<::AssetManagement>();
    const auto install = [&](const std::string& key, auto set, int count) {
        set->materials.assign(count, MakeShared<Material>());
        InstallPack(key, engine::WritePack({set}));
    };
    install("material/floor", MakeShared<FloorMaterialSO>(), 2);
    install("material/wall", MakeShared<WallMaterialSO>(), 3);
    const auto paint = Spawn<PaintController>();
    Step();
    EXPECT_THROW(Finish(paint->LoadMaterialAsset()), std::exception);
    TakeErrors();
    EXPECT_TRUE(paint->wallMaterials && !paint->materialLoaded);

    install("material/curtain", MakeShared<CurtainSO>(), 1);
    Finish(paint->LoadMaterialAsset());
    EXPECT_TRUE(paint->materialLoaded);
    const auto& copies = MaterialController::instance->wallMaterials->materials;
    ASSERT_EQ(copies.Count(), 3);
    EXPECT_NE(copies[0], paint->wallMaterials->materials[0]);
}

TEST_F(RoomScreen, TheEarlierWallMenuShowsOneWallAndLeadsBackToThePlan) {
    Enter("foyer");
    const auto screen = content::SceneReader(test::ProjectFolder() / "content").ReadPrefab("walls", R"(
Menu:
  is: canvas
  "::DataManagement": {}
  "::SettingApp": { appInfo: { isPostEvent: false } }
  "::UserManagement": {}
  "::ScreenController": {}
  ToggleGroup: {}
  WallMenuController: { toggleGroup: ., wall1: One, wall2: Two, wall3: Three, wall4: Four }
  One: { is: box, Toggle: { chosen: WallMenuController.ToggleWall1 } }
  Two: { is: box, Toggle: { chosen: WallMenuController.ToggleWall2 } }
  Three: { is: box, Toggle: { chosen: WallMenuController.ToggleWall3 } }
  Four: { is: box, Toggle: { chosen: WallMenuController.ToggleWall4 } }
)");
    WallMenuController& menu = *screen->Instantiate(engine::world.Root())->Find<WallMenuController>();
    Step();
    menu.ToggleWall1();
    menu.wall3->SetOn(true);
    EXPECT_THAT(Viewing(), ElementsAre("w3"));
    EXPECT_FALSE(menu.wall1->IsOn());

    menu.OpenSideMenu();
    EXPECT_THAT(Viewing(), ElementsAre("top"));
    EXPECT_FALSE(menu.toggleGroup->Chosen());
    EXPECT_EQ(events.back(), "OpenSideMenu");
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("ResetToggleGroup")));
}

}  // namespace
