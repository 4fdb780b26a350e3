/*
 * Checks the conversions between world points, screen points and rays, the choice of the main
 * camera, and rendering without a display. The display is shared between tests, so the fixture
 * sets it to 540 by 1080 before and after each one. Screen points are expected in layout units,
 * which differ from the display's pixels.
 */
#include "engine/pictures/Camera.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/RenderTexture.h"
#include "tests/support/LoopTest.h"

namespace engine {
namespace {

class Cameras : public test::LoopTest {
protected:
    Cameras() { display.Resize(540, 1080); }
    ~Cameras() override { display.Resize(540, 1080); }

    Ref<Camera> camera = Spawn<Camera>();
};

TEST_F(Cameras, ScreenPointsAreLayoutUnitsFromTheBottomLeft) {
    camera->fieldOfView = 90;
    // At 90 degrees and depth 2 the view reaches 2 up and, at half the width, 1 to the side. The
    // point is thus the top right corner, at 1080 by 2160 units.
    EXPECT_LT(Distance(camera->WorldToScreenPoint({1, 2, 2}), {1080, 2160, 2}), 0.01f);
    camera->orthographic = true;
    camera->orthographicSize = 3;
    display.Resize(800, 600);  // a tablet
    // 800 by 600 with a half height of 3 gives a half width of 4, so x = -4 is the left edge and y
    // = 0 the middle.
    EXPECT_LT(Distance(camera->WorldToScreenPoint({-4, 0, 7}), {0, 768, 7}), 0.01f);
    // An empty display has no aspect ratio, yet the result must stay finite.
    display.Resize(0, 0);
    EXPECT_TRUE(std::isfinite(camera->WorldToScreenPoint({1, 1, 1}).x));
}

TEST_F(Cameras, PointsAndRaysLeadBackToWhereTheyCameFrom) {
    const auto room = world.Root().AddChild("room");
    camera->Owner().SetParent(*room);
    camera->Owner().SetLocalPosition({1, 2, -3});
    camera->Owner().SetLocalEulerAngles({25, 40, 0});
    camera->lensShift = {0.05f, -0.1f};
    for (const float mirror : {1.0f, -1.0f})
        for (const bool isOrthographic : {false, true}) {
            room->SetLocalScale({mirror, 1, 1});
            camera->orthographic = isOrthographic;
            // One unit to the right of the view's axis, so it must appear right of 540, the middle
            // of 1080, even in the mirrored room.
            const Vector3 point = camera->Owner().Position() + camera->Owner().Forward() * 4 + camera->Owner().Right();
            const Vector3 onScreen = camera->WorldToScreenPoint(point);
            EXPECT_GT(onScreen.x, 540) << "pictures are never mirrored";
            EXPECT_LT(Distance(camera->ScreenToWorldPoint(onScreen), point), 1e-4f);
            const Ray ray = camera->ScreenPointToRay({onScreen.x, onScreen.y});
            EXPECT_LT(Distance(ray.origin + ray.direction * Distance(ray.origin, point), point), 1e-4f);
            EXPECT_NEAR(camera->WorldToScreenPoint(ray.origin).z, camera->nearClipPlane, 1e-4f);
        }
}

TEST_F(Cameras, TheMainOneIsTaggedAndActive) {
    EXPECT_FALSE(Camera::Main());
    camera->Owner().tag = "MainCamera";
    EXPECT_EQ(Camera::Main(), camera);
    camera->Owner().SetActive(false);
    EXPECT_FALSE(Camera::Main());
}

TEST_F(Cameras, WithoutADisplayATargetStaysBlackAndAPhotographSaysWhy) {
    display.Close();
    camera->targetTexture = std::make_shared<RenderTexture>(8, 4);
    camera->Render();
    EXPECT_EQ(camera->targetTexture->Pixels().At(7, 3), (Color{0, 0, 0, 1}));
    EXPECT_THROW(camera->Photograph(8, 4), NoDisplay);
    // Tried only where there is no screen, as a real window could open otherwise.
    if (!Display::HasScreen()) EXPECT_THROW(display.OpenWindow("", 100, 100), NoDisplay);
}

}  // namespace
}  // namespace engine
