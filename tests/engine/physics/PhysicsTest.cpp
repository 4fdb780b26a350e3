/*
 * Checks rays, overlaps, contacts and walking against boxes and meshes. The fixture makes its
 * colliders children of one room object, so a test can move, turn, mirror or hide them together by
 * changing the room. No frame is stepped here: queries follow directly on the changes, so they
 * have to see the present state of the tree by themselves.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Collider.h"
#include "engine/pictures/Mesh.h"
#include "tests/support/LoopTest.h"

#include <random>

namespace engine {
namespace {

constexpr int crates = 30, barriers = 31;
// Crates are paired with barriers only, so two crates that stand in each other do not touch.
const KnownContacts contacts{LayerMask::Only(crates), LayerMask::Only(barriers)};
constexpr LayerMask all = LayerMask::All();

class Physics : public test::LoopTest {
protected:
    // The size is the whole edge length around a centre given in the room's coordinates: Box({0,
    // 0, 3}) reaches from 2.5 to 3.5 along z.
    Ref<BoxCollider> Box(Vector3 at, Vector3 size = {1, 1, 1}, int layer = 0) {
        const auto box = room->AddChild("box")->Add<BoxCollider>();
        box->size = size;
        box->Owner().layer = layer;
        box->Owner().SetLocalPosition(at);
        return box;
    }
    Ref<MeshCollider> Skin(MeshData data) {
        const auto skin = room->AddChild("skin")->Add<MeshCollider>();
        skin->mesh = std::make_shared<Mesh>(std::move(data));
        return skin;
    }
    /// Square tiles at height 0 that face up, from the origin towards +x and +z.
    Ref<MeshCollider> Tiles(int count, float side) {
        MeshData data;
        // The edge along z comes first and the one along x second, which makes the tiles face up.
        // Swapped, they would face down and let rays from above pass.
        for (int x = 0; x < count; ++x)
            for (int z = 0; z < count; ++z)
                data.AddQuad({side * float(x), 0, side * float(z)}, {0, 0, side}, {side, 0, 0});
        return Skin(std::move(data));
    }

    const Ref<GameObject> room = world.Root().AddChild("room");
};

TEST_F(Physics, RaysFindWhatLiesOnTheirLayersWithinTheirLengthNearestFirst) {
    // The crate is the nearest of the three, so the query for layer 0 must pass over it, while the
    // one without a mask finds it first.
    const auto far = Box({0, 0, 6}), near = Box({0, 0, 3}), other = Box({0, 0, 1}, {1, 1, 1}, crates);
    // The direction has length 5, yet distances come out in world units: 3 - 0.5 = 2.5 to the near
    // box and 5.5 to the far one.
    const Ray ray{{0, 0, 0}, {0, 0, 5}};

    const auto hits = RaycastAll(ray, 100, LayerMask::Only(0));
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].collider, near);
    EXPECT_EQ(hits[0].point, Vector3(0, 0, 2.5f));
    EXPECT_EQ(hits[0].normal, Vector3(0, 0, -1));
    EXPECT_FLOAT_EQ(hits[1].distance, 5.5f);
    EXPECT_EQ(hits[1].object.Get(), &far->Owner());
    EXPECT_EQ(Raycast(ray, 100)->collider, other);
    EXPECT_FALSE(Raycast(ray, 2.4f, LayerMask::Only(0)));
    EXPECT_FALSE(Raycast({{0, 0, 0}, {0, 0, 0}}, 100));
}

TEST_F(Physics, RaysLeaveABoxAndPassTheBackOfAMesh) {
    Box({0.5f, 1, 0.5f});
    const auto floor = Tiles(1, 1);
    // Starts at the centre of the box, which is therefore not hit on the way out, and the floor is
    // found instead.
    EXPECT_EQ(Raycast({{0.5f, 1, 0.5f}, {0, -1, 0}}, 100)->collider, floor);
    // Comes from below, through the back of the floor, and ends at height 0.2, short of the box's
    // underside at 0.5.
    EXPECT_FALSE(Raycast({{0.5f, -1, 0.5f}, {0, 1, 0}}, 1.2f));
}

TEST_F(Physics, NoRayFallsThroughTheSeamsOfAFloor) {
    Tiles(20, 0.3f);
    room->SetLocalEulerAngles({0, 90, 0});
    for (int x = 1; x < 40; ++x) {
        for (int z = 1; z < 40; ++z) {
            // 0.15 is half a tile, so an even x or z puts the ray on a seam, and both even put it
            // on a corner where four tiles meet.
            const Vector3 above = room->ToWorld({0.15f * float(x), 1, 0.15f * float(z)});
            ASSERT_TRUE(Raycast({above, {0, -1, 0}}, 2)) << x << " " << z;
        }
    }
}

TEST_F(Physics, EveryChangeCountsForTheNextQuestion) {
    const Ray ray{{0, 0, 0}, {0, 0, 1}};
    const auto box = Box({5, 0, 3});
    EXPECT_FALSE(Raycast(ray, 100));
    // The box at 5 in the room comes to stand at x = 0, in the ray's path. The shifted centre then
    // makes it span 1.5 to 2.5 and miss, and the width of 6 makes it span -1 to 5 and be hit
    // again.
    room->SetPosition({-5, 0, 0});
    EXPECT_TRUE(Raycast(ray, 100));
    box->center.x = 2;
    EXPECT_FALSE(Raycast(ray, 100));
    box->size.x = 6;
    EXPECT_TRUE(Raycast(ray, 100));
    box->SetEnabled(false);
    EXPECT_FALSE(Raycast(ray, 100));
    box->SetEnabled(true);
    room->SetActive(false);
    EXPECT_FALSE(Raycast(ray, 100));
    room->SetActive(true);
    EXPECT_TRUE(Raycast(ray, 100));
    box->Owner().Destroy();
    EXPECT_FALSE(Raycast(ray, 100));

    const auto skin = Tiles(1, 1);
    // The room still stands at x = -5, so the tile covers -5 to -4 and the ray goes through its
    // middle.
    const Ray down{{-4.5f, 1, 0.5f}, {0, -1, 0}};
    EXPECT_TRUE(Raycast(down, 100));
    skin->mesh = {};
    EXPECT_FALSE(Raycast(down, 100));
}

TEST_F(Physics, AMirroredWallStillFacesItsRoom) {
    MeshData wall;
    wall.AddQuad({2, 0, -1}, {0, 0, 2}, {0, 2, 0});  // faces -x
    Skin(std::move(wall));
    // Mirroring reverses the winding of the triangles. Unless the query makes up for that, the
    // wall, now at x = -2, would turn its back to the room and let the ray pass.
    room->SetLocalScale({-1, 1, 1});

    const auto hit = Raycast({{0, 1, 0}, {-1, 0, 0}}, 100);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->point, Vector3(-2, 1, 0));
    EXPECT_EQ(hit->normal, Vector3(1, 0, 0));
    EXPECT_FALSE(Raycast({{-5, 1, 0}, {1, 0, 0}}, 100));
}

TEST_F(Physics, BoxesOverlapByTheirRealShapeFromAMillimetreOn) {
    // Side by side, unit boxes at 0.9995 share half a millimetre, which does not count, and at
    // 0.998 two millimetres, which do. Turned by 45 degrees, a box reaches out 0.707, and 0.5 +
    // 0.707 = 1.207 is just enough to meet at 1.2.
    const struct {
        Vector3 at, angles;
        bool overlaps;
    } cases[] = {
        {{1, 0, 0}, {}, false},           {{0.9995f, 0, 0}, {}, false},         {{0.998f, 0, 0}, {}, true},
        {{1.2f, 0, 0}, {0, 45, 0}, true}, {{0.9f, 0, 0.9f}, {0, 45, 0}, false},  // only the boxes around them meet
    };
    Box({0, 0, 0});
    const auto moved = Box({});
    for (const auto& [at, angles, overlaps] : cases) {
        moved->Owner().SetPosition(at);
        moved->Owner().SetEulerAngles(angles);
        // Asking with the collider leaves that collider out of the answer. Asking with a bare
        // shape in the same place finds it too, hence one more below.
        EXPECT_EQ(OverlapBox(*moved, all).size(), overlaps ? 1u : 0u) << fmt::format("{}", at);
        EXPECT_EQ(OverlapBox(at, {0.5f, 0.5f, 0.5f}, FromEuler(angles), all).size(), overlaps ? 2u : 1u);
    }
}

TEST_F(Physics, OnlyNamedPairsOfLayersTouch) {
    const auto crate = Box({0, 0.5f, 0}, {1, 1, 1}, crates);
    crate->Owner().Add<BoxCollider>();
    Box({0, 0.5f, 0}, {1, 1, 1}, crates);
    const auto floor = Tiles(2, 1);
    floor->Owner().layer = barriers;
    crate->Owner().FindAll<BoxCollider>()[1]->size = {0.2f, 0.2f, 0.2f};
    // The crate fills the same space as another crate and rests exactly on the floor at height 0,
    // and neither counts as touching.
    EXPECT_FALSE(IsTouched(crate->Owner()));

    // Sinks the crate a centimetre into the floor, well beyond the millimetre that is let pass.
    crate->Owner().SetPosition({0, 0.49f, 0});
    EXPECT_TRUE(IsTouched(crate->Owner()));
    floor->SetEnabled(false);
    EXPECT_FALSE(IsTouched(crate->Owner()));
}

TEST_F(Physics, AVisitorSlidesAlongWallsAndStepsOverRugs) {
    // The near face of this wall is at z = 2.005 - 0.005 = 2. The visitor stops at 1.8, keeping
    // 0.2 away, and still covers the whole way along x.
    Box({0, 1, 2.005f}, {20, 2, 0.01f});
    // Lies across the path and is 0.2 high; the visitor gets over it and ends at height 0 again.
    Box({0, 0.1f, 1}, {1, 0.2f, 1});
    const Vector3 reached = Walk({0, 0, 0}, {3, 0, 30}, all);
    EXPECT_NEAR(reached.x, 3, 0.01f);
    EXPECT_NEAR(reached.z, 1.8f, 0.002f);
    EXPECT_EQ(reached.y, 0);
    EXPECT_EQ(Walk({0, 0, 0}, {0, 0, 5}, LayerMask::Only(crates)), Vector3(0, 0, 5));
}

TEST_F(Physics, AVisitorIsNeverPushedIntoAnything) {
    std::mt19937 random(1);
    const auto between = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    for (int i = 0; i < 12; ++i) {
        // Twelve steps of 0.52 go nearly once around the circle of 6.283. Neighbouring centres are
        // at most about 1.1 apart, less than the box width of 1.2, so the ring has no way out.
        const float around = float(i) * 0.52f;
        Box({2 * std::sin(around), 1, 2 * std::cos(around)}, {1.2f, 2, 1.2f})
            ->Owner()
            .SetEulerAngles({0, between(0, 90), 0});
    }
    Vector3 at;
    for (int i = 0; i < 300; ++i) {
        at = Walk(at, {between(-1, 1), 0, between(-1, 1)}, all);
        // The probe is 0.19 to each side, slightly slimmer than the 0.2 that the visitor keeps
        // from walls, so merely standing at a wall does not fail.
        ASSERT_TRUE(OverlapBox(at + Vector3(0, 1, 0), {0.19f, 0.5f, 0.19f}, FromEuler({}), all).empty()) << i;
        ASSERT_LT(Length(at), 2) << i;
    }
}

}  // namespace
}  // namespace engine
