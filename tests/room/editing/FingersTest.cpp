// A touch screen, where a second finger may come at any time.
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Hand.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"

namespace {

using engine::input;

class Fingers : public test::SceneTest {
protected:
    void SetUp() override { Enter(); }

    /// The first finger lands and goes `by` that; the second comes, goes 250 units away from it and lifts.
    void Pinch(Vector2 first, Vector2 by = {}) {
        input.PressFinger(1, first), Step(2);
        input.MoveFinger(1, first += by), Step(2);
        input.PressFinger(2, first + Vector2{0, 150}), Step(2);
        for (int step = 1; step <= 10; ++step) {
            input.MoveFinger(1, first - Vector2{0, 10.f * float(step)});
            input.MoveFinger(2, first + Vector2{0, 150 + 25.f * float(step)});
            Step();
        }
        input.ReleaseFinger(2), Step(3);
    }
    static Vector3 Camera() { return Touch().currentCamera->Owner().Position(); }
};

TEST_F(Fingers, ThePlanStaysWhereItIsWhenOneOfTwoLifts) {
    ShowPlan();
    const Vector3 before = Camera();
    const float size = Touch().currentCamera->orthographicSize;
    const Vector2 first = engine::screen.Size() * 0.5f;
    Pinch(first);
    EXPECT_LT(Touch().currentCamera->orthographicSize, size);
    EXPECT_EQ(Camera(), before);
    input.MoveFinger(1, first + Vector2{100, -100}), Step(2);
    EXPECT_NEAR(Camera().x, before.x - 0.6f, 0.01f) << "and goes on with the other from there";
    input.ReleaseFinger(1), Step(2);
}

TEST_F(Fingers, APinchThatBeginsOnTheChosenProductZoomsAndLeavesThatAlone) {
    const Product sofa = Put("SOFA", {0, 0, 1}, 20);
    const std::string before = Design();
    for (const bool isPlan : {false, true}) {
        if (isPlan) ShowPlan();
        Select(sofa);
        const Vector3 camera = Camera();
        const float size = Touch().currentCamera->orthographicSize;
        Pinch(OnScreen(Grip(sofa)), {60, 0});
        input.ReleaseFinger(1), Pass(0.5);
        EXPECT_EQ(Design(), before);
        EXPECT_TRUE(isPlan ? Touch().currentCamera->orthographicSize < size : Distance(Camera(), camera) > 0.1f);
    }
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(Fingers, OnlyATapPaintsAndNoTurnOfTheViewAndNoPinch) {
    const std::string before = Design();
    const Vector3 wall{0, 1.5f, 2.7f}, curtain{-2.71f, 1.3f, 2};
    for (const auto& [finish, surface] : {std::pair("mat-w-2", wall), std::pair("mat-c-2", curtain)}) {
        ChooseMaterial(finish);
        Slide(OnScreen(surface), OnScreen(surface) + Vector2{300, 0}), Release(), Pass(1);
        Pinch(OnScreen(surface));
        input.ReleaseFinger(1), Pass(1);
        EXPECT_EQ(Design(), before) << finish;
    }
    ChooseMaterial("mat-w-2");
    Press(wall);
    EXPECT_EQ(Design(), before);
    Release();
    EXPECT_NE(Design(), before);
}

TEST_F(Fingers, TheWheelOverAControlOrAMenuLeavesThePlanAlone) {
    ShowPlan();
    const float size = Touch().currentCamera->orthographicSize;
    input.Move(engine::hand::Reach("History/More")), input.TurnWheel(2), Pass(1);
    EXPECT_EQ(Touch().currentCamera->orthographicSize, size);
    Use("More");
    input.Move(engine::hand::Reach("Commands/Inspired")), input.TurnWheel(2), Pass(1);
    EXPECT_EQ(Touch().currentCamera->orthographicSize, size);
}

}  // namespace
