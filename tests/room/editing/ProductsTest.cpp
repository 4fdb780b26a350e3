#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Text.h"
#include "room/editing/furniture/DirectionButton.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"
#include "ui/lessons/TutorialPage.h"

namespace {

MATCHER_P(IsNear, place, fmt::format("is near {}", place)) {
    *result_listener << fmt::format("it is {}", arg);
    return Distance(arg, place) < 0.005f;
}

Vector3 PlaceOf(test::RoomTest::Product product) { return product->Owner().Position(); }
bool IsRed(test::RoomTest::Product product) {
    return product->hl_outline->outlineColor.r > product->hl_outline->outlineColor.g;
}

struct Sight {
    const char* variant;
    bool isPlan;
};

/// What holds in 3D and in the plan, in both variants of a house.
class FloorProducts : public test::RoomTest, public testing::WithParamInterface<Sight> {
    void SetUp() override {
        Enter("livingroom", GetParam().variant);
        if (GetParam().isPlan) ShowPlan();
    }
};
INSTANTIATE_TEST_SUITE_P(, FloorProducts,
                         testing::Values(Sight{"L", false}, Sight{"R", false}, Sight{"L", true}, Sight{"R", true}),
                         [](const auto& each) {
                             return each.param.variant + std::string(each.param.isPlan ? "Plan" : "3D");
                         });

TEST_P(FloorProducts, AreSelectedByATapAndMovedAsOneEdit) {
    const Product sofa = Put("SOFA", {0, 0, 1}, 33.3f);
    const std::string before = Design();
    Select(sofa);
    ASSERT_TRUE(sofa->isSelect);
    EXPECT_TRUE(sofa->hl_outline->highlighted);

    const Vector3 camera = Touch().currentCamera->Owner().Position();
    Drag(sofa, {{0.2f, 0, 0.5f}, {0.5f, 0, -0.5f}});
    EXPECT_FALSE(IsRed(sofa));
    Release();
    EXPECT_THAT(PlaceOf(sofa), IsNear(Vector3(0.5f, 0, -0.5f)));
    EXPECT_THAT(Touch().currentCamera->Owner().Position(), IsNear(camera));
    EXPECT_EQ(History().undoRunner(), 1);
    const std::string after = Design();
    EXPECT_EQ(StoredDesign(), after);

    HitKey('N');
    EXPECT_EQ(StoredDesign(), before);
    EXPECT_FALSE(sofa->isSelect);
    EXPECT_EQ(engine::LayerName(sofa->Owner().layer), "Floor");
    HitKey('M');
    EXPECT_EQ(StoredDesign(), after);
}

TEST_P(FloorProducts, GoBackToTheirLastFreePlace) {
    Put("SOFA", {0, 0, 1.5f});
    const Product stool = Put("STOOL", {0, 0, -1});
    Select(stool);
    const float right = GetParam().variant[0] == 'L' ? 1 : -1;  // towards the wall without curtains
    const auto at = [=](float x, float z) { return Vector3(x * right, 0, z); };
    const std::pair<std::vector<Vector3>, Vector3> drags[]{
        {{at(0, 1.4f)}, at(0, 0.85f)},                                         // into the sofa
        {{at(0, -1), at(2.7f, -1)}, at(2.6f, -1)},                             // into the wall
        {{at(0, -0.8f), at(3.6f, -0.8f), at(3.7f, 0)}, at(2.6f, -0.8f)},       // out of the room, and along it
        {{at(-1.6f, 1.5f), at(-0.5f, 1.5f), at(3.3f, 1.5f)}, at(2.6f, 1.5f)},  // from the sofa into the wall
    };
    for (const auto& [way, end] : drags) {
        Drag(stool, way);
        EXPECT_TRUE(IsRed(stool));
        Release();
        EXPECT_THAT(PlaceOf(stool), IsNear(end));
        EXPECT_FALSE(IsRed(stool));
    }
    EXPECT_EQ(History().undoRunner(), 4);
}

TEST_P(FloorProducts, StandOnRugsAndUnderTablesButRugsNotOnRugs) {
    Put("RUG", {0, 0, 1});
    Put("TABLE", {0, 0, 1});
    const Product stool = Put("STOOL", {1.5f, 0, -0.5f}), rug = Put("RUG", {-0.8f, 0, -1});
    Select(stool);
    Drag(stool, {{0, 0, 0.8f}});
    EXPECT_FALSE(IsRed(stool));
    Release();

    Select(rug);
    Drag(rug, {{0, 0, 0.2f}});
    EXPECT_TRUE(IsRed(rug));
}

TEST_P(FloorProducts, AreNotSelectedByASwipeWhichMovesTheCameraInstead) {
    const Product sofa = Put("SOFA", {0, 0, 1});
    const Vector3 camera = Touch().currentCamera->Owner().Position();
    const Vector2 from = OnScreen(Grip(sofa));
    Press(Grip(sofa));
    for (int step = 1; step <= 10; ++step) {
        engine::input.Move(from + Vector2{10.f * float(step), 0});
        Step();
    }
    Release();
    EXPECT_FALSE(sofa->isSelect);
    EXPECT_GT(Distance(Touch().currentCamera->Owner().Position(), camera), 0.1f);
}

TEST_P(FloorProducts, ShowTheirDistancesWhilePressed) {
    const Product stool = Put("STOOL", {0.5f, 0, 0.5f});
    Put("SOFA", {0.5f, 0, 2.15f});
    Select(stool);
    EXPECT_FALSE(Touch().lines[0]->IsEnabled());
    Drag(stool, {{0.6f, 0, -1.3f}});
    EXPECT_EQ(Touch().textUp->GetText(), "2.8");  // to the sofa
    EXPECT_EQ(Touch().textRight->GetText(), "2.0");
    EXPECT_EQ(Touch().textLeft->GetText(), "3.2");
    EXPECT_TRUE(Touch().textLeft->IsActive());
    EXPECT_THAT(Touch().lines[3]->positions[1], IsNear(Vector3(2.8f, 0.05f, -1.3f)));
    while (const auto wall = engine::Raycast({{1, 0.05f, -1.3f}, {1, 0, 0}}, 100)) wall->object->SetActive(false);
    Step();
    EXPECT_FALSE(Touch().lines[3]->IsEnabled()) << "there is nothing to measure to";
    Release();
    EXPECT_FALSE(Touch().lines[0]->IsEnabled());
    EXPECT_FALSE(Touch().textLeft->IsActive());
}

TEST_P(FloorProducts, AreMeasuredToWhatStandsOnLegsToo) {
    const Product stool = Put("STOOL", {0, 0, -1.5f}), bench = Put("STOOL", {0, 0, 1.5f});
    bench->Owner().Find<engine::BoxCollider>()->center.y += 0.15f;
    Select(stool);
    Press(Grip(stool));
    EXPECT_EQ(Touch().textUp->GetText(), "2.6");
    Release();

    const Product sofa = Put("SOFA", {-1.6f, 0, -1.5f});
    Put("TABLE", {-1.6f, 0, 0.5f});
    Select(sofa);
    Press(Grip(sofa));
    EXPECT_EQ(Touch().textUp->GetText(), "1.1");
    Release();
}

class Products : public test::RoomTest {
    void SetUp() override { Enter(); }
};

TEST_F(Products, WhoDragsOneWithoutTappingItIsToldUntilHeHasMovedOne) {
    const Product sofa = Put("SOFA", {0, 0, 1});
    const auto swipe = [&] {
        Press(Grip(sofa));
        engine::input.Move(engine::input.PointerPosition() + Vector2{80, 0});
        Step();
        Release();
        const std::string said = engine::hand::Read("RoomHint");
        Pass(4);
        EXPECT_EQ(engine::hand::Read("RoomHint"), "");
        return said;
    };
    EXPECT_THAT(swipe(), testing::HasSubstr("tap it first"));
    Select(sofa);
    Drag(sofa, {{0, 0, 0.5f}});
    Release();
    Touch().ResetCurrentITouchable(false);
    EXPECT_EQ(swipe(), "");
}

TEST_F(Products, ATrembleLeavesNoTrace) {
    const Product stool = Put("STOOL", {0.123f, 0, 0.456f}, 17);
    const std::string before = Design();
    Select(stool);
    for (const float aside : {0.f, 0.01f, 0.02f, 0.03f}) {
        Press(Grip(stool) + Vector3{aside, 0, aside / 2});
        EXPECT_EQ(Design(), before) << "a press alone does not move it";
        Release();
    }
    Drag(stool, {{0.128f, 0, 0.459f}});
    Release();
    EXPECT_EQ(Design(), before);
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(Products, TheSelectedOneIsDraggedEvenFromBehindAnother) {
    const Product stool = Put("STOOL", {0, 0, 1});
    Select(stool);
    const Vector3 towardsCamera = Normalized(Touch().currentCamera->Owner().Position() - Grip(stool));
    const Vector3 inFront = Grip(stool) + towardsCamera * 1.1f;
    Put("SOFA", {inFront.x, 0, inFront.z});
    ASSERT_EQ(engine::RaycastAll(Touch().currentCamera->ScreenPointToRay(OnScreen(Grip(stool))), 100,
                                 Touch().perspectiveModeLayerMask)
                  .size(),
              2u);
    Press(Grip(stool));
    EXPECT_TRUE(stool->isClick);
}

TEST_F(Products, ANewOneInAFreePlaceIsRecordedAMomentLater) {
    EXPECT_TRUE(Place("STOOL")->isSelect);
    Pass(0.2);
    EXPECT_EQ(History().undoRunner(), 0);
    Pass(0.1);
    EXPECT_EQ(History().undoRunner(), 1);
    EXPECT_EQ(Stored().products.size(), 1u);
    EXPECT_FALSE(Touch().isFurnitureMoving);
}

TEST_F(Products, ANewOneStartsInTheFreePlaceThatIsNearestToTheMiddle) {
    const struct {
        const char* sku;
        float size;
        bool isPlan = false;
    } cases[]{{"STOOL", 0.4f}, {"SOFA", 2}, {"PICTURE", 0.8f}, {"LAMP", 0.4f}, {"STOOL", 0.4f, true}};
    for (const auto& [sku, size, isPlan] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", sku, isPlan ? "in the plan" : "in 3D"));
        if (isPlan) ShowPlan();
        const Vector3 middle = PlaceOf(Place(sku));
        Pass(0.3);
        const Product second = Place(sku);
        Pass(0.3);
        EXPECT_FALSE(IsRed(second));
        EXPECT_LT(Distance(PlaceOf(second), middle), size * 1.5f);
        while (History().undoRunner() > 0) History().Undo();
    }
}

TEST_F(Products, ANewOneThatFindsNoFreePlaceCountsOnlyOnceItStandsFree) {
    const Product pool = Put("POOL", {});
    Product stool = Place("STOOL");
    Pass(0.3);
    EXPECT_TRUE(IsRed(stool));
    EXPECT_EQ(engine::hand::Read("RoomHint"), "It does not fit here. Drag it to a free place.");
    const Vector3 landing = PlaceOf(stool);
    Select(stool);
    EXPECT_THAT(PlaceOf(stool), IsNear(landing));
    Tap({2, 0, 2});
    EXPECT_FALSE(stool);

    stool = Place("STOOL");
    HitKey('X');
    Pass(0.3);
    EXPECT_FALSE(stool);
    EXPECT_EQ(History().undoRunner(), 0);

    stool = Place("STOOL");
    Pass(0.3);
    pool->Owner().DestroyNow();
    Drag(stool, {landing + Vector3(1, 0, 0)});
    Release();
    EXPECT_EQ(engine::hand::Read("RoomHint"), "");
    EXPECT_EQ(Stored().products.size(), 1u);
}

TEST_F(Products, OneThatIsClearedAwayAtOnceIsNotRecorded) {
    Place("SOFA");
    FurnitureController::instance->ClearFurniture();
    Pass(0.3);
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(Products, NothingIsMadeWithoutASurfaceOrOfAnUnknownProduct) {
    ShowPlan();
    Touch().currentCamera->Owner().SetPosition({6, 9, 0});
    FurnitureController::instance->CreateFurniture(models["SOFA"], "SOFA");
    EXPECT_THAT(ResultPopups(), testing::ElementsAre(testing::StartsWith("CREATE FURNITURE")));
    EXPECT_THROW(FurnitureController::instance->CreateFurniture(models["SOFA"], "GONE"), std::exception);
    EXPECT_THAT(RoomTest::Products(), testing::IsEmpty());
}

TEST_F(Products, TheDirectionPointerIsForTablesAndBearsAProductThatLeftTheCatalogue) {
    const auto pointer = ToolController::instance->directionButton->Find<DirectionButton>()->directionPoint;
    const Product table = Put("TABLE", {-1, 0, 1}), stool = Put("STOOL", {1, 0, 1});
    table->Owner().SetEulerAngles({0, 90, 0});
    Select(table);
    EXPECT_TRUE(pointer->IsActive());
    EXPECT_NEAR(pointer->EulerAngles().z, 270, 0.01) << "to the right, as the table faces";
    Select(stool);
    EXPECT_FALSE(pointer->IsActive());
    Catalogue().jsonControlProduct.dicProduct.Remove("TABLE");
    Select(table);
    EXPECT_TRUE(table->isSelect);
    EXPECT_FALSE(pointer->IsActive());
}

TEST_F(Products, OneTurnedIntoItsNeighbourTurnsBackWhenLetGo) {
    const Product sofa = Put("SOFA", {0, 0, 2.24f}, 180);
    const std::string before = Design();
    Select(sofa);
    ToolController::instance->rotateButton->name = "Handle";
    engine::hand::Tap("Handle");
    Step();
    EXPECT_TRUE(IsRed(sofa));
    Touch().ResetCurrentITouchable(false);
    EXPECT_EQ(Design(), before);
}

TEST_F(Products, OverlapsAreForeseenWhereTheirTurnedBoxesReallyAre) {
    const Product arm = Put("STOOL", {}, 90);
    arm->Owner().Find<engine::BoxCollider>()->center.z = 1;  // turned, that is at x = 1
    Put("STOOL", {0, 0, 1});
    EXPECT_FALSE(FurnitureController::instance->PredictCollisions(*arm));
    Put("STOOL", {1, 0, 0});
    EXPECT_TRUE(FurnitureController::instance->PredictCollisions(*arm));
}

TEST_F(Products, APictureGoesRoundTheCornerAndUndoBringsItBackFacingTheRoom) {
    const Product picture = Put("PICTURE", {0, 1.5f, 2.7f}, 180);
    const std::string before = Design();
    Select(picture);
    Press(Grip(picture));
    MoveTo({-2.8f, 1.5f, -1.8f});
    EXPECT_FALSE(IsRed(picture));
    MoveTo({-2.8f, 1.5f, 0.6f});  // the window
    EXPECT_TRUE(IsRed(picture));
    MoveTo({-2.7f, 1.5f, 2.7f});  // half in the corner
    EXPECT_TRUE(IsRed(picture));
    Release();
    EXPECT_THAT(PlaceOf(picture), IsNear(Vector3(-2.8f, 1.5f, 2.4f))) << "the last free place on its way";
    EXPECT_THAT(picture->Owner().Forward(), IsNear(Vector3(1, 0, 0)));
    History().Undo();
    EXPECT_EQ(StoredDesign(), before);
}

TEST_F(Products, APictureHungInAWallViewBelongsToThatWall) {
    ShowWall(2);
    const Product picture = Place("PICTURE");
    Pass(0.3);
    Drag(picture, {{2.8f, 1.6f, 1}});
    EXPECT_EQ(Touch().textRight->GetText() + " " + Touch().textLeft->GetText(), "1.4 3.4");
    EXPECT_EQ(Touch().textUp->GetText() + " " + Touch().textDown->GetText(), "0.8 1.2");
    Release();
    const JsonProductValue stored = Stored().products.front();
    EXPECT_THAT(stored.position, IsNear(Vector3(2.8f, 1.6f, 1)));
    EXPECT_EQ(stored.eulerAngles, Vector3(0, 270, 0));
    EXPECT_EQ(stored.defaultLayer, "Wall2");
}

TEST_F(Products, APictureSeenFromBehindIsSeeThroughButNotForAVisitor) {
    const Product near = Put("PICTURE", {1.5f, 1.5f, -2.7f}), far = Put("PICTURE", {0, 1.5f, 2.7f}, 180);
    const auto& slots = near->meshObject->Find<engine::MeshRenderer>()->sharedMaterials;
    Step(2);
    EXPECT_FALSE(far->isTransparent);
    EXPECT_EQ(slots.front(), Touch().material_tranparent);

    DirectionComparison::instance->isOn = false;  // as on a walk
    Step(2);
    EXPECT_EQ(slots.front()->name, "PICTURE");
}

TEST_F(Products, OnceAWallIsPaintedItsPicturesCanBeChosenAgain) {
    ShowWall(1);
    const Product picture = Put("PICTURE", {0, 1.5f, 2.7f}, 180);
    ChooseMaterial("mat-w-1");
    Select(picture);
    EXPECT_FALSE(picture->isSelect);
    EXPECT_EQ(History().undoRunner(), 1);
    Zimbrel_Zaduv::RoomUIController::instance->OpenFeature(false);
    Select(picture);
    EXPECT_TRUE(picture->isSelect);
}

TEST_F(Products, BesideAChosenOneThePlansLampsAreInNobodysWay) {
    ShowPlan();
    const Product stool = Put("STOOL", {1, 0, 1}), sofa = Put("SOFA", {-1, 0, -1});
    Put("LAMP", {1, 2.8f, 1});
    Select(sofa);
    Select(stool);
    EXPECT_TRUE(stool->isSelect);
}

TEST_F(Products, NewOnesLandFreeAndInSightOnEveryScreen) {
    for (const auto& lesson : engine::world.FindAll<TutorialPage>()) lesson->Owner().SetActive(false);
    for (const Vector2 size : {Vector2{1080, 2160}, Vector2{2160, 1080}, Vector2{1536, 2048}, Vector2{2048, 1536}}) {
        engine::screen.Resize(int(size.x), int(size.y));
        Step(2);
        for (const char* sku : {"SOFA", "PICTURE", "LAMP"}) {
            const Product product = Place(sku);
            Pass(1);
            EXPECT_TRUE(product->isAvailiable);
            std::vector<Vector3> places{Grip(product)};
            for (const auto& corner : product->bounds) places.push_back(corner->Position());
            for (const Vector3& place : places) {
                const Vector2 at = OnScreen(place);
                SCOPED_TRACE(fmt::format("{} at {}, with {} at {} of {}", sku, PlaceOf(product), place, at, size));
                EXPECT_TRUE(at.x > 0 && at.x < size.x && at.y > 0 && at.y < size.y);
                EXPECT_FALSE(Touch().IsPointerOverUIObject(at));
            }
            HitKey('X');
            CameraControllerPerspective::instance->ResetCamera();
        }
    }
}

TEST_F(Products, ANewOneHidesNoDesignsFirstPicture) {
    for (const char* room : {"livingroom", "kitchenroom", "bedroom1", "bedroom2", "town/livingroom", "town/bedroom1"}) {
        Enter(room);
        const CamerasController& cameras = *CamerasController::instance;
        EXPECT_EQ(cameras.PictureKeys().front(), "p1");
        Place("SOFA");
        const engine::Camera& first =
            *(*cameras.dicRenderCamera.Find(cameras.PictureKeys().front()))->Find<engine::Camera>();
        const LayerMask products = FurnitureController::instance->predictLayer;
        constexpr int steps = 20;
        int hidden = 0;
        for (int x = 0; x <= steps; ++x)
            for (int y = 0; y <= steps; ++y) {
                const Vector2 share{float(x) / steps, float(y) / steps};
                const engine::Ray look =
                    first.ScreenPointToRay({first.ViewSize().x * share.x, first.ViewSize().y * share.y});
                hidden += engine::Raycast(look, 10, products).has_value();
            }
        EXPECT_LT(hidden, steps * steps / 10) << room;
    }
}

TEST_F(Products, ALampSlidesUnderTheCeilingIn3D) {
    const Product lamp = Place("LAMP");
    Pass(0.3);
    Drag(lamp, {{-1, 2.8f, 1}, {-3.5f, 2.8f, 1}});
    EXPECT_TRUE(IsRed(lamp));
    Release();
    EXPECT_THAT(Stored().products.front().position, IsNear(Vector3(-2.595f, 2.8f, 1))) << "at the window's frame";
}

TEST_F(Products, APictureHangsAboveTheStairsButNotInThem) {
    Enter("foyer");
    ShowWall(2);
    const Product picture = Place("PICTURE");
    Drag(picture, {{2.2f, 1.9f, -1.5f}});
    EXPECT_FALSE(IsRed(picture));
    MoveTo({2.2f, 1.5f, 0});
    EXPECT_TRUE(IsRed(picture));
}

TEST_F(Products, ANewOneLandsOnTheFloorLevelThatThePlanShows) {
    Enter("foyer");
    RoomController::instance->OffTranparentFloor(1);
    const Product stool = Place("STOOL");
    Pass(0.3);
    Drag(stool, {{-1, 2.7f, 2}, {-1, 2.7f, 0}});  // and over the railing
    Release();
    const JsonProductValue stored = Stored().products.front();
    EXPECT_EQ(stored.floorIndex, 1);
    EXPECT_THAT(stored.position, IsNear(Vector3(-1, 2.7f, 1.25f)));
}

}  // namespace
