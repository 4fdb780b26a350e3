// One edit, from the first touch to its end, and what is stored of it.
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Hand.h"
#include "engine/ui/PointerRouter.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"
#include "ui/lessons/Tutorial3DPages.h"

namespace {

using engine::input, testing::HasSubstr, testing::SizeIs;

class Edits : public test::SceneTest {
protected:
    void SetUp() override { Enter(); }

    static float Yaw(Product product) { return product->Owner().EulerAngles().y; }
    static Vector3 Slot(int number) {
        return Walls().dicCeilings_pendant[fmt::format("pendant-{}", number)]->Position();
    }
    Product Hang(int slot) {
        const Product lamp = Place("LAMP");
        Tap(Slot(slot));
        Touch().LetGo();
        return lamp;
    }
};

TEST_F(Edits, UndoTakesANewProductAwayThatHasNoRoomAndNothingElse) {
    Place("SOFA"), Pass(0.3);
    const std::string before = Design();
    Place("POOL"), Pass(0.3);
    Use("History/Undo");
    EXPECT_EQ(Design(), before);
    EXPECT_EQ(History().undoRunner(), 1);

    ShowPlan();
    Place("LAMP");  // it still waits for its slot
    Use("History/Undo");
    EXPECT_EQ(Design(), before);
    EXPECT_FALSE(Walls().IsOfferingSlots());
}

TEST_F(Edits, AVanishedProductIsExplained) {
    Put("POOL", {});
    Place("SOFA"), Pass(0.3);
    Tap({2.7f, 0, -2.7f});
    EXPECT_THAT(Products(), SizeIs(1));
    EXPECT_EQ(engine::hand::Read("RoomHint"), "Taken out again: there was no room.");
    Pass(5);
    EXPECT_EQ(engine::hand::Read("RoomHint"), "");
}

TEST_F(Edits, RemovingALampThatIsOnlyTriedBringsBackTheOneThatMadeWay) {
    ShowPlan();
    const Product old = Hang(1);
    const std::string before = Design();
    Place("LAMP");
    Tap(Slot(1));
    ASSERT_FALSE(old->Owner().IsActive());
    Use("Remove");
    EXPECT_EQ(Design(), before);
    EXPECT_EQ(History().undoRunner(), 1);

    const Product other = Hang(2);
    Select(other);
    Tap(Slot(1));
    Use("Remove");
    EXPECT_EQ(Design(), before);
    Use("History/Undo");
    EXPECT_EQ(other->Owner().Position(), Slot(2));
}

TEST_F(Edits, TheTurnsOfALampInThePlanAreOneEdit) {
    ShowPlan();
    const Product lamp = Hang(1);
    const float yaw = Yaw(lamp);
    Select(lamp);
    for (int taps = 0; taps < 3; ++taps) Use("RotateHandle");
    EXPECT_NEAR(Yaw(lamp), yaw + 67.5f, 0.01f);
    Touch().LetGo();
    EXPECT_EQ(History().undoRunner(), 2);
    Use("History/Undo");
    EXPECT_EQ(Yaw(lamp), yaw);
}

TEST_F(Edits, OnlyWhatMakesADifferenceIsRecorded) {
    ShowPlan();
    const Product stool = Put("STOOL", {});
    Select(stool);
    Use("RotateHandle");
    EXPECT_EQ(History().undoRunner(), 1);
    input.Press(engine::hand::Reach("RotateHandle"));  // and away again without a tap
    Step();
    Release();
    EXPECT_EQ(History().undoRunner(), 2);

    Show3D();
    ChooseMaterial("mat-w-2");
    for (int presses = 0; presses < 2; ++presses) Press({0, 1.5f, 2.7f}), Pass(2.1), Release();
    EXPECT_EQ(History().undoRunner(), 3);
    ChooseMaterial("mat-c-2");
    for (int presses = 0; presses < 2; ++presses) Press({0, 1.5f, 2.7f}), Pass(2.1), Release();
    EXPECT_EQ(History().undoRunner(), 4);
}

TEST_F(Edits, QuittingAndSigningOutStoreWhatIsUnderWay) {
    ShowPlan();
    const Product lamp = Place("LAMP");
    Tap(Slot(1));
    engine::world.TellOfQuitting();
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-1");

    Select(lamp);
    Tap(Slot(2));
    hub->main_camera->SetActive(false);  // as in a room that was entered by its door
    Zimbrel_Zaduv::UserManagement::userChanged();
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-2");
}

TEST_F(Edits, StartingOverKeepsTheHistoryUntilTheRoomIsReallyAnotherOne) {
    const Product sofa = Put("SOFA", {});
    Select(sofa);
    Use("Remove");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "house_sku"); };
    Use("More"), Use("Commands/StartOver"), Use("StartOverQuestion/Confirm"), Pass(6);
    Use("History/Undo");
    EXPECT_TRUE(sofa && sofa->Owner().IsActive());

    services.hold = {};
    Use("More"), Use("Commands/StartOver"), Use("StartOverQuestion/Confirm"), Pass(6);
    EXPECT_EQ(History().undoRunner() + History().redoRunner(), 0);
    EXPECT_FALSE(sofa);
}

TEST_F(Edits, TheKeysThatPeopleKnowEditTheRoomAndLettersWithControlAreNotTheirs) {
    const Product stool = Put("STOOL", {});
    const auto hit = [&](engine::Key key, bool withControl) {
        if (withControl) input.PressKey(engine::Key::Control);
        HitKey(key);
        input.ReleaseKey(engine::Key::Control);
        Step();
        return stool->Owner().IsActive();
    };
    using engine::Key;
    Select(stool);
    EXPECT_TRUE(hit(Key('X'), true));
    EXPECT_FALSE(hit(Key::Delete, false));
    EXPECT_FALSE(hit(Key('N'), true));
    EXPECT_TRUE(hit(Key('Z'), true));
    EXPECT_TRUE(hit(Key('M'), true));
    EXPECT_FALSE(hit(Key('Y'), true));
    EXPECT_TRUE(hit(Key('N'), false));

    Select(stool);
    ASSERT_TRUE(stool->isSelect);
    hit(Key::Escape, false);
    EXPECT_FALSE(stool->isSelect);
}

TEST_F(Edits, TheSecondOfADoubleClickDoesNothingToWhatTheFirstHasBrought) {
    engine::pointerRouter.mindsDoubleClicks = true;
    const auto doubleClick = [this](Vector2 at) {
        for (int clicks = 0; clicks < 2; ++clicks) input.Press(at), Step(2), input.Release(), Step(2);
        Pass(0.5);
    };
    const Product sofa = Put("SOFA", {});
    Select(sofa);
    const Vector2 remove = engine::hand::Reach("Remove");
    const auto [from, way] = Touch().currentCamera->ScreenPointToRay(remove);
    const Product stool = Put("STOOL", from - way * (from.y / way.y));
    doubleClick(remove);
    EXPECT_FALSE(sofa->Owner().IsActive());
    EXPECT_FALSE(Touch().current);
    doubleClick(remove);
    EXPECT_TRUE(stool->Owner().IsActive()) << "the button to remove it comes under the pointer";
    EXPECT_TRUE(stool->isSelect);

    const engine::Element& undo = *engine::hand::Find("History/Undo");
    const Vector2 edge = engine::MiddleOf(undo) - Vector2{0, undo.In()->Size().y / 2};
    for (const float above : {-12.f, 12.f}) input.Press(edge + Vector2{0, above}), Step(2), input.Release(), Step(2);
    EXPECT_TRUE(sofa->Owner().IsActive()) << "the first click has only missed the button";
    Pass(0.5);

    ChooseMaterial("mat-w-1");
    const std::string before = Design();
    const Vector2 wall{180, 1150};
    Use("More"), Pass(0.5);
    doubleClick(wall);
    EXPECT_EQ(Design(), before);
    input.Press(wall), Step(), Release();
    EXPECT_NE(Design(), before);

    Use("More"), Pass(0.5);
    const float view = Touch().currentCamera->Owner().EulerAngles().y;
    input.Press(wall), Step(2), input.Release(), Step(2);
    Slide(wall, wall + Vector2{300, 0}), Release();
    EXPECT_NE(Touch().currentCamera->Owner().EulerAngles().y, view) << "who goes on with a drag looks round";
}

TEST_F(Edits, KeysWorkWhereverTheHandleOfTheChosenProductStands) {
    ShowPlan();
    const Product stool = Put("STOOL", {0, 0, 0.65f});
    Select(stool);
    Step();
    const Vector2 middle = engine::screen.Size() * 0.5f, handle = engine::hand::Reach("RotateHandle");
    ASSERT_LT(Distance(handle, middle), 60);
    HitKey('X');
    EXPECT_THAT(Products(), SizeIs(0));
}

}  // namespace
