/*
 * Tests the cameras of the plan and the wall views: how they frame a room on different screens,
 * and how far they pan and zoom. The tests drive the shared input and screen objects, let frames
 * pass, and then read the camera in use or the CameraInfo beside it. A frame must pass after a
 * change of input or size before its effect can be read.
 */
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraInfo.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"

namespace {

using engine::input, engine::screen;

class FlatViews : public test::RoomTest {
protected:
    static engine::Camera& Camera() { return *Touch().currentCamera; }

    // Drags from the middle of the screen. The step after the press lets it be seen in a frame of
    // its own, so that the move that follows counts as a drag.
    void Swipe(Vector2 by) {
        input.Press(screen.Size() * 0.5f);
        Step();
        input.Move(screen.Size() * 0.5f + by);
        Step();
        Release();
    }
};

TEST_F(FlatViews, ThePlanIsFramedForTheDeviceAndAgainWhenThatIsTurned) {
    Enter();
    ShowPlan();
    const Vector3 home = Camera().Owner().Position();
    // The tall 1080 by 1920 screen needs twice the size, but 1536 by 2048, though upright too, is
    // wide enough for 6.
    const struct {
        int width, height;
        float size;
    } devices[] = {{1920, 1080, 6}, {1080, 1920, 12}, {1536, 2048, 6}};
    for (const auto& [width, height, size] : devices) {
        // Pans away first, so that the check of the position shows that a resize brings the camera
        // home.
        Swipe({100, 0});
        screen.Resize(width, height);
        Step();
        EXPECT_EQ(Camera().Owner().Find<CameraInfo>()->orthographic_size, size);
        const Vector2 corner = OnScreen({2.8f, 0, 2.7f});  // the sample rooms fill the screen instead
        EXPECT_NEAR(std::max(corner.x / screen.Size().x, corner.y / screen.Size().y), 0.87f, 0.08f);
        EXPECT_EQ(Camera().Owner().Position(), home);
    }
}

TEST_F(FlatViews, APanDoesNotMoveThePlansHomeForTheNextVisit) {
    Enter();
    ShowPlan();
    const auto view = Camera().Owner().Find<CameraInfo>();
    const Vector3 home = view->Owner().Position();
    Swipe({300, 0});
    // Without a pan that really moved the camera, the last check would hold for nothing.
    ASSERT_NE(view->Owner().Position(), home);
    RoomController::instance->CheckRoom("another");
    Pass(1);
    ShowPlan();
    EXPECT_EQ(view->Owner().Position(), home);
}

TEST_F(FlatViews, PanAndZoomStopAtTheirBounds) {
    Enter("livingroom", "R");
    ShowWall(1);
    // Far more than the room allows: dragging to the left and down moves the camera to the right
    // and up, where it must stop at 2.3 on both axes.
    Swipe({-5000, -5000});
    EXPECT_NEAR(Camera().Owner().Position().x, 2.3f, 1e-4);
    EXPECT_NEAR(Camera().Owner().Position().y, 2.3f, 1e-4);

    ShowPlan();
    input.Move(screen.Size() * 0.5f);
    // Turning the wheel forward zooms in down to size 2, and backward out to 20; thirty turns are
    // more than enough to run into either bound.
    for (const auto& [notches, size] : {std::pair(3.f, 2.f), std::pair(-3.f, 20.f)}) {
        for (int turn = 0; turn < 30; ++turn) {
            input.TurnWheel(notches);
            // Each turn is waited out before the next is given, so none is lost or merged with
            // another.
            ASSERT_TRUE(StepUntil([] { return input.IsSettled(); }));
            Step(2);
        }
        EXPECT_EQ(Camera().orthographicSize, size);
    }
}

TEST_F(FlatViews, ANarrowBathroomIsSeenFromWithinAndTakesProducts) {
    const float width = 1.5f, depth = 2.4f;
    // Makes the room get read from the test's own folder, where the file is written next.
    content = folder;
    engine::files::Write(
        folder / "rooms/bathroom.yaml",
        fmt::format("size: [{}, 2.5, {}]\ncameras: [{{}}, {{}}, {{}}, {{}}]\ndesigns: {{ Plain: {{}} }}\n"
                    "visitor: {{ at: [0.3, 1.4, -0.6], to: [0, 1.4, 1] }}\n",
                    width, depth));
    Enter("bathroom");
    // The origin is the middle of the room, so 1.5 by 2.4 allows x from -0.75 to 0.75 and z from
    // -1.2 to 1.2.
    const auto isWithin = [&](Vector3 place) {
        return std::abs(place.x) <= width / 2 && std::abs(place.z) <= depth / 2;
    };
    const auto placed = [&](const char* sku) {
        const Product product = Place(sku);
        return product && isWithin(product->Owner().Position());
    };
    EXPECT_TRUE(placed("STOOL"));
    for (int wall = 1; wall <= 4; ++wall) {
        ShowWall(wall);
        EXPECT_TRUE(isWithin(Camera().Owner().Position())) << "wall " << wall;
        EXPECT_TRUE(placed("PICTURE")) << "wall " << wall;
    }
    ShowPlan();
    EXPECT_TRUE(placed("STOOL"));
}

TEST_F(FlatViews, AProductHeldAtTheScreensEdgeDrawsTheViewAfterIt) {
    Enter();
    ShowPlan();
    const Product stool = Put("STOOL", {});
    Select(stool);
    Press(Grip(stool));
    // The pointer rests at 95% of the width, so the view moves on with each frame although the
    // pointer does not.
    input.Move({screen.Size().x * 0.95f, screen.Size().y / 2});
    Step(10);
    EXPECT_NEAR(Camera().Owner().Position().x, 0.2f, 1e-4);
}

TEST_F(FlatViews, AWallsBoundsAreMirroredOnceHoweverOftenItIsFramed) {
    data->appDataKey.house_mode_key = "R";
    // Mirroring swaps the bounds and turns their signs: -1 to 4 becomes -4 to 1. It applies to
    // walls seen along z, at yaw 0 and 180, but not at 90, where the bounds stay as they are.
    const struct {
        float yaw, left, right;
    } cameras[] = {{0.4f, -4, 1}, {180, -4, 1}, {89.5f, -1, 4}};
    for (const auto& [yaw, left, right] : cameras) {
        const auto view = Spawn<CameraInfo>("w1");
        view->Owner().SetEulerAngles({5, yaw, 0});
        view->left.x = -1;
        view->right.x = 4;
        Step();
        // A second framing on top of the one in Step; were the bounds mirrored again, they would
        // be back at -1 to 4.
        view->Reframe();
        // The yaw is rounded to whole degrees, 89.5 to 90, and the tilt of 5 is dropped.
        EXPECT_EQ(view->Owner().EulerAngles(), Vector3(0, std::round(yaw), 0));
        EXPECT_EQ(view->left.x, left);
        EXPECT_EQ(view->right.x, right);
    }
}

}  // namespace
