#include "content/tool/Build.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/Furnishing.h"
#include "content/tool/rooms/SceneRig.h"
#include "engine/pictures/Display.h"
#include "room/scene/CamerasController.h"
#include "tests/support/LoopTest.h"

namespace content {
namespace {

using engine::Color;

class RoomPictures : public test::LoopTest {
protected:
    ~RoomPictures() override {
        engine::display.Close();
        engine::display.Resize(540, 1080);
    }

    engine::Picture Take(const RoomPlan& plan, const Design& design, const Viewpoint& from, engine::Vector2 size,
                         engine::Effort effort) {
        const Build build({.content = content, .share = folder / "share", .cache = folder / "cache"});
        Workshop workshop(build.Source("catalogue"));
        return Photograph(plan, design, {from}, workshop, build, size, effort).front();
    }

    const engine::Path content = test::ProjectFolder() / "content";
};

TEST_F(RoomPictures, TheSampleLivingRoomHasItsColours) {
    const RoomPlan plan = RoomPlan::Read(content, "livingroom");
    const engine::Picture draft =
        Take(plan, plan.designs["Sage and Oak"], plan.cameras[0], {320, 200}, engine::Effort::Draft);

    // Percent of the picture: that holds when the furniture is moved a little.
    const auto share = [&](bool (*isWanted)(const Color&)) {
        int count = 0;
        for (int y = 0; y < draft.Height(); ++y)
            for (int x = 0; x < draft.Width(); ++x) count += isWanted(draft.At(x, y));
        return 100.0 * count / (draft.Width() * draft.Height());
    };
    EXPECT_GT(share([](const Color& c) { return c.g > c.r + 0.02f && c.g > c.b + 0.03f; }), 25) << "the green wall";
    EXPECT_GT(share([](const Color& c) { return c.r > 0.7f && c.b < c.r - 0.45f; }), 1) << "the ochre armchair";
    EXPECT_GT(share([](const Color& c) { return c.b > 0.85f; }), 2) << "the sun on the rug";
    EXPECT_LT(share([](const Color& c) { return c.r + c.g + c.b < 0.3f; }), 5) << "nothing is unlit";
    EXPECT_LT(share([](const Color& c) { return c.r + c.g + c.b > 2.95f; }), 5) << "nor washed out";
}

TEST_F(RoomPictures, ATelevisionBesideAGardenDoorIsNoSheetOfLight) {
    const RoomPlan plan = RoomPlan::Read(content, "town/livingroom");
    const Placing television{.sku = "KR188", .wall = Side::Front, .along = 3.4f, .high = 1.15f};
    const Viewpoint from{plan.cameras[2].at, plan.OnWall(Side::Front, 3.4f, 1.5f), 8};
    const engine::Picture seen = Take(plan, {.products = {television}}, from, {60, 60}, engine::Effort::Best);
    const Color screen = seen.At(30, 30);
    EXPECT_LT(screen.r + screen.g + screen.b, 1.2f);
}

TEST_F(RoomPictures, TheCurtainsOfTwoWindowsShareTheWallBetweenThem) {
    RoomPlan plan = RoomPlan::Read(content, "bedroom2");
    const auto window = [](float from) {
        return Opening{.side = Side::Left, .from = from, .to = from + 0.8f, .sill = 0.8f, .curtain = "mat-c-1"};
    };
    plan.openings = {window(0.5f), window(1.4f)};
    const RoomShell shell(plan);
    const auto& curtains = shell.walls[int(Side::Left)].curtains;
    EXPECT_LE(curtains.at(0).boxes.at(1).max.z, curtains.at(1).boxes.at(0).min.z);
}

TEST_F(RoomPictures, OrderedOnesKeepUprightLinesUpright) {
    RoomShell shell(RoomPlan::Read(content, "foyer"));
    RigEditing(shell);
    RigScene(shell);
    const CamerasController& cameras = *shell.root->FindInChildren<CamerasController>(engine::Hidden::Include);
    for (const auto& object : {cameras.camEX1, cameras.camEX2, cameras.camEX3, cameras.camEX4}) {
        const engine::Camera& camera = *object->Find<engine::Camera>();
        const engine::Vector3 foot = object->ToWorld({0.5f, -1, 3});
        EXPECT_NEAR(camera.WorldToScreenPoint(foot).x, camera.WorldToScreenPoint(foot + engine::Vector3{0, 2, 0}).x,
                    0.1f)
            << object->name;
    }
}

}  // namespace
}  // namespace content
