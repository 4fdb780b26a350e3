#include "core/helpers/HelpTool.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "room/editing/furniture/FloorFurnitureGameObject.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"
#include "tests/support/Sanitized.h"

#include <random>
#include <ranges>

namespace {

class Undo : public test::RoomTest {
protected:
    void SetUp() override { Enter(); }

    void Move(Product product, Vector3 to) {
        if (!product->isSelect) Select(product);
        Drag(product, {to});
        Release();
    }
};

TEST_F(Undo, TheButtonsTakeTapsOnlyWhereThereIsAWay) {
    const auto takesTaps = [](Ref<GameObject> button) { return button->Find<engine::Image>()->takesTaps; };
    EXPECT_FALSE(takesTaps(History().undoButton));
    Move(Put("STOOL", {}), {1, 0, 0});
    EXPECT_FALSE(takesTaps(History().redoButton));

    engine::hand::Tap(History().undoButton->name);
    EXPECT_FALSE(takesTaps(History().undoButton));
    EXPECT_TRUE(takesTaps(History().redoButton));
}

TEST_F(Undo, AHiddenProductGoesWithTheLastRecordThatCouldBringItBack) {
    const Product kept = Put("STOOL", {-2, 0, 0}), undone = Place("STOOL");
    Pass(0.3);
    Move(undone, {1, 0, 0});
    HitKey('N');
    HitKey('N');
    EXPECT_TRUE(undone);
    Move(kept, {-2, 0, 1});
    EXPECT_FALSE(undone);
    EXPECT_EQ(History().redoRunner(), 0);
}

TEST_F(Undo, AFullHistoryKeepsTheProductThatItsNewestRecordNeeds) {
    History().max = 3;
    const Product stool = Place("STOOL");
    Pass(0.3);
    Move(stool, {1, 0, 0});
    HitKey('X');  // pushes its creation out
    EXPECT_EQ(History().undoRunner(), 2);
    HitKey('N');
    EXPECT_TRUE(stool->IsActive());
}

TEST_F(Undo, AProductComesBackSolidOrSeeThroughAsThePresentViewHasIt) {
    const Product stool = Place("STOOL");
    Pass(0.3);
    ShowWall(1);
    HitKey('N');
    Show3D();
    HitKey('M');
    EXPECT_FALSE(stool->isTransparent);

    Select(stool);
    HitKey('X');
    ShowWall(1);
    HitKey('N');
    EXPECT_TRUE(stool->isTransparent);
}

TEST_F(Undo, InTheMiddleOfADragItTakesThatDragBack) {
    const Product sofa = Put("SOFA", {0, 0, 1}, 45);
    Move(sofa, {0, 0, 0});
    const std::string before = Design();
    Drag(sofa, {{0.5f, 0, 0}, {5, 0, 0}});
    HitKey('N');
    MoveTo({1, 0, 1});
    Release();
    EXPECT_EQ(Design(), before);
    EXPECT_EQ(StoredDesign(), before);
}

TEST_F(Undo, RecordsOfDestroyedProductsArePassedOver) {
    const Product first = Put("STOOL", {-1, 0, 0}), second = Put("STOOL", {1, 0, 0});
    Move(first, {-1, 0, 1});
    Move(second, {1, 0, 1});
    second->Owner().DestroyNow();
    History().Undo();
    EXPECT_EQ(first->Owner().Position(), Vector3(-1, 0, 0));
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(Undo, StepsWhosePieceAnotherDeviceHasChangedAreDropped) {
    const auto designs = Zimbrel_Zaduv::FirebaseRoomDataManagement::instance;
    Finish(designs->GetFirebaseRoomJsonValue(data->appDataKey));  // it hears of the other device from here on
    const Product stool = Place("STOOL");
    Pass(0.3);
    Move(stool, {-1, 0, 0});
    const Product table = Place("TABLE");
    Pass(0.3);
    Move(table, {1, 0, 1});
    ChooseMaterial("mat-w-1");
    Tap({0, 1.5f, 2.7f});
    ChooseMaterial("mat-c-1");
    Press({0, 1.5f, 2.7f}), Pass(2.1), Release();
    Touch().ResetCurrentITouchable(false);
    ASSERT_EQ(History().undoRunner(), 6);

    JsonDefaultValue theirs = Stored();
    std::ranges::find(theirs.products, "TABLE", &JsonProductValue::original_sku)->position = {2, 0, 1};
    std::ranges::find(theirs.materials, "mat-w-1", &JsonMaterialValue::material_key)->material_key = "mat-w-2";
    services.Write(HelpTool::GetRecontinueKey(data->appDataKey, settings->appInfo->applicationType),
                   engine::Write(theirs));
    Pass(5);
    EXPECT_EQ(History().undoRunner(), 3);
    while (History().undoRunner() > 0) HitKey('N');
    ASSERT_THAT(Products(), testing::SizeIs(1));
    EXPECT_EQ(Products()[0]->Owner().Position(), Vector3(2, 0, 1));
    EXPECT_THAT(Design(), testing::HasSubstr("mat-w-2"));
    EXPECT_THAT(Design(), testing::Not(testing::HasSubstr("mat-c-1")));
    EXPECT_EQ(StoredDesign(), Design());
}

TEST_F(Undo, KeysDoNothingToARoomThatWasLeftOrLiesUnderSomething) {
    const Product stool = Put("STOOL", {});
    Move(stool, {1, 0, 0});
    const std::string left = StoredDesign();
    for (const char* open : {"ProductTools/Info", "History/More"}) {
        engine::hand::Tap(open);
        Pass(0.6);
        HitKey('X');
        HitKey('N');
        EXPECT_EQ(StoredDesign(), left) << open;
        engine::input.PressKey(engine::Key::Escape);
        Pass(0.6);
        engine::input.ReleaseKey(engine::Key::Escape);
    }
    RoomController::instance->SetActiveScene(false);
    HitKey('X');
    HitKey('N');
    EXPECT_EQ(StoredDesign(), left);
}

/// Somebody who does anything that a room allows, by taps and keys, in every view.
class RandomWalk : public test::RoomTest {
protected:
    void Act() {
        const int choice = Below(100);
        if (choice < 16) PlaceSomething();
        else if (choice < 46) DragSomething();
        else if (choice < 60) TurnSomething();
        else if (choice < 72) DeleteSomething();
        else if (choice < 90) Paint();
        else if (choice < 96) HangInASlot();
        else ChangeView();
        Touch().ResetCurrentITouchable(false);
    }

    /// Goes back to the design before the last action, and forth again.
    void ExpectUndoable(const UndoState* newestBefore, const std::string& before) {
        const std::string after = Design();
        int steps = 0;
        for (; Newest() != newestBefore && Newest(); ++steps) History().Undo();
        ASSERT_EQ(Design(), before);
        for (; steps > 0; --steps) History().Redo();
        ASSERT_EQ(Design(), after);
    }

    static void ExpectOrder() {
        for (const auto& product : engine::world.FindAll<FloorFurnitureGameObject>()) {
            for (const auto& box : product->Owner().FindAll<engine::BoxCollider>())
                ASSERT_THAT(engine::OverlapBox(*box, LayerMask::Of({"Floor", "Solid"})), testing::IsEmpty());
        }
        for (const auto& object : RoomController::instance->furniture->ChildList()) {
            const auto isOfIt = [&](const auto& state) { return state->target == object; };
            ASSERT_TRUE(object->IsActive() || object == Walls().waitingFurniture_gob ||
                        std::ranges::any_of(History().undoList, isOfIt) ||
                        std::ranges::any_of(History().redoList, isOfIt))
                << object->name << " is left over";
        }
    }

    /// Says what led to a failure.
    void TearDown() override {
        if (const auto lines = Lines(); HasFailure())
            for (const std::string& line : lines | std::views::drop(std::max<int>(0, int(lines.size()) - 50)))
                fmt::print("{}\n", line);
        RoomTest::TearDown();
    }

    /// A stray tap must not lead out of the room, or empty it.
    void SetUp() override {
        for (const char* path : {"Room/Name", "Room/Views", "History/More"})
            engine::world.Root().FindBelow(path)->SetActive(false);
        engine::world.Root().FindBelow("Onward/ToPreview")->DestroyNow();  // hidden, it would be shown again
    }

    void ChangeView() {
        const int view = Below(5);
        if (!ModeController::instance && view < 4) {
            ShowPlan();
            RoomController::instance->OffTranparentFloor(Below(2));
        } else if (view < 2) Show3D();
        else if (view < 4) ShowPlan();
        else ShowWall(1 + Below(4));
        // Swipes that missed their product have moved the camera.
        GameObject& camera = Touch().currentCamera->Owner();
        if (const auto framing = camera.Find<CameraInfo>()) camera.SetPosition(framing->defaultPosition);
    }

    static const UndoState* Newest() { return History().undoList.empty() ? nullptr : History().undoList.back().get(); }
    int Below(int limit) { return std::uniform_int_distribution(0, limit - 1)(random); }

private:
    float Within(float reach) { return std::uniform_real_distribution(-reach, reach)(random); }
    Vector3 Anywhere() { return {Within(3.2f), 1.4f + Within(1.4f), Within(3.2f)}; }
    bool IsView(const char* mode) const { return hub->catalog_mode == mode; }

    /// Whatever the tap meets.
    Product SelectSomething() {
        const auto all = Products();
        if (!all.empty()) Select(all[Below(int(all.size()))]);
        return Touch().current.As<FurnitureGameObject>();
    }

    void Wander(Product product) {
        const Vector3 grip = Grip(product);
        Press(grip);
        for (int steps = Below(4); steps > 0; --steps)
            MoveTo(Below(5) ? Anywhere() : grip + Vector3(Within(0.01f), 0, 0));
        Release();
    }

    void PlaceSomething() {
        if (Products().size() >= 14) return DeleteSomething();
        const char* range[] = {"SOFA", "TABLE", "STOOL", "RUG", "PICTURE", "LAMP"};
        const Product product = Place(IsView("Wall") ? "PICTURE" : range[Below(IsView("3D") ? 6 : 4)]);
        if (Below(2)) Pass(0.3);
        if (product && Below(4)) Wander(product);
    }

    void DragSomething() {
        if (const Product product = SelectSomething()) Wander(product);
    }

    void TurnSomething() {
        const Product product = SelectSomething();
        if (!product) return;
        for (int turns = 1 + Below(3); turns > 0; --turns) {
            const Vector3 handle = ToolController::instance->rotateButton->Position();
            engine::input.Press({handle.x, handle.y});
            Step();
            if (Below(2)) MoveTo(Anywhere());
            Release();
        }
        if (Below(2)) Wander(product);
    }

    void DeleteSomething() {
        SelectSomething();
        HitKey('X');
    }

    void Paint() {
        ChooseMaterial(fmt::format("mat-{}-{}", Below(2) ? 'w' : 'c', 1 + Below(3)));
        Press(Anywhere());
        for (int frames = Below(4) ? 0 : 8; frames > 0; --frames) engine::loop.Step(0.3);
        Release();
        Zimbrel_Zaduv::RoomUIController::instance->ActiveFeacture();
    }

    void HangInASlot() {
        if (!IsView("Floor")) return ChangeView();
        if (Below(2)) Place("LAMP");
        else SelectSomething();
        for (int taps = Below(3); taps > 0; --taps)
            Tap(Walls().dicCeilings_pendant[Below(2) ? "pendant-1" : "pendant-2"]->Position());
        if (Below(4) == 0) HitKey('X');
        Zimbrel_Zaduv::RoomUIController::instance->ActiveFeacture();
    }

    std::mt19937 random{unsigned(GTEST_FLAG_GET(random_seed))};  ///< --gtest_random_seed=N walks another way
};

TEST_F(RandomWalk, TenThousandEditsUndoToTheByteAndLoadBack) {
    constexpr int length = test::isSanitized ? 500 : 10'000;  // edits
    Enter("livingroom", "R");
    for (int edits = 0, actions = 0; edits < length; ++actions) {
        SCOPED_TRACE(actions);
        ASSERT_LT(actions, 4 * length);
        const UndoState* newest = Newest();
        const std::string before = Design();
        Act();
        if (Design() != before) ++edits;
        ASSERT_NO_FATAL_FAILURE(ExpectUndoable(newest, before));

        if (Below(10) == 0) {
            for (int steps = Below(8); steps > 0; --steps) History().Undo();
            for (int steps = Below(8); steps > 0; --steps) History().Redo();
        }
        if (actions % 50 != 49) continue;
        ASSERT_NO_FATAL_FAILURE(ExpectOrder());
        ASSERT_EQ(StoredDesign(), Design());
    }

    const std::string design = Design();
    Enter("livingroom", "R", Stored());
    EXPECT_EQ(Design(), design);
}

class WholeHistory : public RandomWalk, public testing::WithParamInterface<const char*> {
protected:
    /// What is drawn, what can be tapped and what is stored.
    void ExpectAgreement() {
        ASSERT_TRUE(History().undoList.empty() || StoredDesign() == Design());
        const LayerMask pickable = Touch().currentCamera->Owner().Find<CameraInfo>()
                                       ? Touch().currentCamera->Owner().Find<CameraInfo>()->wallGameEvent->rayCastLayer
                                       : Touch().perspectiveModeLayerMask;
        const auto all = Products();
        for (const Product& product : all) {
            const auto& look = product->meshObject->Find<engine::MeshRenderer>()->sharedMaterials.front();
            ASSERT_EQ(product->isTransparent, look == Touch().material_tranparent) << product->product_sku;
        }
        if (all.empty()) return;
        const GameObject& camera = Touch().currentCamera->Owner();
        for (Vector3 before; before != camera.Position(); Step()) before = camera.Position();  // a swipe runs out
        const Vector2 at = OnScreen(Grip(all[Below(int(all.size()))]));
        if (engine::ElementAt(at)) return;
        Product shown;
        for (const auto& hit : engine::RaycastAll(Touch().currentCamera->ScreenPointToRay(at), 100, pickable))
            if (const Product product = hit.object->Find<FurnitureGameObject>(); !shown && !product->isTransparent)
                shown = product;
        const std::string before = Design();
        engine::input.Press(at), Step(), Release();
        ASSERT_EQ((Touch().current ? Touch().current : Touch().current_ceiling).As<FurnitureGameObject>(), shown);
        Touch().LetGo();
        ASSERT_EQ(Design(), before);
    }
};
INSTANTIATE_TEST_SUITE_P(, WholeHistory, testing::Values("livingroom", "foyer"),
                         [](const auto& each) { return each.param; });

TEST_P(WholeHistory, LeadsBackToTheFirstDesignAndForthToTheLastFromAnyView) {
    constexpr int rounds = test::isSanitized ? 2 : 12;
    Enter(GetParam());
    for (int round = 0; round < rounds; ++round) {
        SCOPED_TRACE(round);
        History().ClearUndoRedo();
        const std::string first = Design();
        while (History().undoRunner() + 6 < History().max) {
            Act();
            ASSERT_NO_FATAL_FAILURE(ExpectAgreement());
        }
        const std::string last = Design();
        for (const bool isBack : {true, false, true}) {
            while (isBack ? History().undoRunner() > 0 : History().redoRunner() > 0) {
                HitKey(isBack ? 'N' : 'M');
                ASSERT_NO_FATAL_FAILURE(ExpectAgreement());
                if (Below(8) == 0) ChangeView();
            }
            ASSERT_EQ(Design(), isBack ? first : last);
        }
        while (History().redoRunner() > 0) HitKey('M');
    }
}

}  // namespace
