#include "engine/ui/Hand.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"

namespace {

class CeilingSlots : public test::RoomTest, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override { Enter("foyer", GetParam()); }
    static Vector3 Slot(int number) {
        return Walls().dicCeilings_pendant[fmt::format("pendant-{}", number)]->Position();
    }
    static void Close() { Touch().ResetCurrentITouchable(false); }
    static bool IsShown(Product lamp) { return lamp->Owner().IsActive(); }

    Product Hang(int slot) {
        const Product lamp = Place("LAMP");
        Tap(Slot(slot));
        Close();
        return lamp;
    }
};
INSTANTIATE_TEST_SUITE_P(, CeilingSlots, testing::Values("L", "R"), [](const auto& each) { return each.param; });

TEST_P(CeilingSlots, ANewLampWaitsForAMarkerAndIsRecordedWhenTheChoiceCloses) {
    const Product lamp = Place("LAMP");
    EXPECT_FALSE(IsShown(lamp));
    Step();
    EXPECT_THAT(engine::hand::Read("RoomHint"), testing::HasSubstr("Tap a circle"));
    Tap(Slot(1));
    Tap(Slot(2));
    EXPECT_EQ(lamp->Owner().Position(), Slot(2));
    EXPECT_EQ(History().undoRunner(), 0);

    Tap({0, 0, -2});
    EXPECT_EQ(engine::hand::Read("RoomHint"), "");
    EXPECT_EQ(History().undoRunner(), 1);
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-2");
    Enter("foyer", GetParam(), Stored());
    EXPECT_EQ(Design(), StoredDesign());
}

TEST_P(CeilingSlots, TheOnlySlotIsTakenAtOnce) {
    Catalogue().jsonControlProduct.dicProduct["LAMP"].category.categoryNameEN = "Chandelier";
    FurnitureController::instance->CreateFurniture(models["LAMP"], "LAMP");
    Close();
    EXPECT_EQ(Stored().products.front().ceiling_key, "chandelier-1");
}

TEST_P(CeilingSlots, ALampMakesWayAndComesBack) {
    const Product old = Hang(1), fresh = Place("LAMP");
    Tap(Slot(1));
    EXPECT_FALSE(IsShown(old));
    Tap(Slot(2));
    EXPECT_TRUE(IsShown(old));
    Tap(Slot(1));
    Close();

    History().Undo();
    EXPECT_FALSE(IsShown(old) || IsShown(fresh));
    History().Undo();
    EXPECT_TRUE(IsShown(old));
}

TEST_P(CeilingSlots, AMoveIsAnEditAndLeavesTheOldSlotFree) {
    const Product moved = Hang(1);
    const std::string before = Design();
    Select(moved);
    Close();
    EXPECT_EQ(History().undoRunner(), 1);

    Select(moved);
    Tap(Slot(2));
    Close();
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-2");
    Hang(1);
    EXPECT_TRUE(IsShown(moved));
    History().Undo();
    History().Undo();
    EXPECT_EQ(StoredDesign(), before);
}

TEST_P(CeilingSlots, ADeletedLampStaysAway) {
    const Product deleted = Hang(1), other = Hang(2);
    Select(deleted);
    HitKey('X');
    Select(other);
    Tap(Slot(1));
    Tap(Slot(2));
    Close();
    EXPECT_FALSE(IsShown(deleted));
    EXPECT_EQ(History().undoRunner(), 3);
}

TEST_P(CeilingSlots, ALampThatGotNoSlotGoesWithTheNextChoice) {
    const Product unused = Place("LAMP");
    Close();
    Hang(1);
    EXPECT_FALSE(unused);
}

/// A room that is also seen in 3D, where lamps are dragged freely.
class CeilingSlotsAnd3D : public CeilingSlots {
    void SetUp() override {
        Enter("livingroom", GetParam());
        ShowPlan();
    }
};
INSTANTIATE_TEST_SUITE_P(, CeilingSlotsAnd3D, testing::Values("R"), [](const auto& each) { return each.param; });

TEST_P(CeilingSlotsAnd3D, LeavingThePlanClosesTheChoice) {
    const Product lamp = Place("LAMP");
    Tap(Slot(1));
    Show3D();
    EXPECT_FALSE(lamp->isSelect);
    EXPECT_EQ(History().undoRunner(), 1);
}

TEST_P(CeilingSlotsAnd3D, ALampDraggedOutOfItsSlotStaysThereWhenTheDesignIsLoadedInThePlan) {
    const Product lamp = Hang(1);
    Show3D();
    Select(lamp);
    Drag(lamp, {{0, 2.8f, 1}});
    Release();
    ShowPlan();
    Hang(1);
    ASSERT_TRUE(lamp && IsShown(lamp));

    const JsonProductValue stored = Stored().products.front();
    FurnitureController::instance->CreateFurnitureDefault(models["LAMP"], "LAMP", stored.position, stored.eulerAngles,
                                                          stored.defaultLayer, stored.floorIndex, stored.ceiling_key);
    EXPECT_EQ(Products().back()->Owner().Position(), lamp->Owner().Position());
}

TEST_P(CeilingSlotsAnd3D, ALampThatWasMovedALittleMakesWay) {
    for (const float way : {0.03f, 0.3f}) {
        const Product old = Hang(1);
        Show3D();
        Select(old);
        Drag(old, {Slot(1) + Vector3(way, 0, 0)});
        Release();
        ASSERT_NEAR(old->Owner().Position().x, Slot(1).x + way, 0.005f);

        ShowPlan();
        const Product fresh = Place("LAMP");
        Tap(Slot(1));
        EXPECT_FALSE(IsShown(old)) << way << " m beside it";
        Tap(Slot(2));
        EXPECT_TRUE(IsShown(old));
        Tap(Slot(1));
        Close();
        EXPECT_TRUE(IsShown(fresh));
        EXPECT_THAT(Products(), testing::SizeIs(1));
        History().Undo();
        History().Undo();
        EXPECT_TRUE(IsShown(old));
        Select(old);
        HitKey('X');
    }
}

TEST_P(CeilingSlotsAnd3D, ATapOnALampRemovesNoneThatHangsInIt) {
    const Product lamp = Hang(1), other = Put("LAMP", Slot(1) + Vector3(0.3f, 0, 0));
    Select(lamp);
    Close();
    EXPECT_TRUE(IsShown(other));
    EXPECT_EQ(History().undoRunner(), 1);
}

}  // namespace
