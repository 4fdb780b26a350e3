#include "content/tool/rooms/BoxFit.h"
#include "engine/pictures/Mesh.h"
#include "tests/support/LoopTest.h"

namespace {

using engine::Bounds, engine::Vector3;

bool Holds(const std::vector<Bounds>& boxes, Vector3 point) {
    return std::ranges::any_of(boxes, [&](Bounds box) {
        const Vector3 size = box.Size();
        box.Include(point);
        return Distance(box.Size(), size) < 1e-4f;
    });
}

TEST(BoxFit, HoldsTheWholeMeshInFewBoxesAndLeavesItsHollowsFree) {
    const struct {
        const char* name;
        std::vector<Bounds> parts;
        Vector3 free;
        std::size_t mostBoxes;
    } cases[] = {
        {"cupboard", {{{0, 0, 0}, {1, 2, 0.6f}}}, {1.1f, 1, 0.3f}, 1},
        {"chest", {{{0, 0, 0}, {1.4f, 0.8f, 0.8f}}}, {1.5f, 0.4f, 0.3f}, 1},
        {"corner sofa", {{{0, 0, 0}, {2.6f, 0.8f, 0.9f}}, {{0, 0, 0}, {0.9f, 0.8f, 2}}}, {1.3f, 0.3f, 1.2f}, 3},
        {"desk",
         {{{0, 0.7f, 0}, {1.4f, 0.75f, 0.7f}}, {{0, 0, 0}, {0.04f, 0.7f, 0.7f}}, {{1, 0, 0}, {1.4f, 0.7f, 0.7f}}},
         {0.5f, 0.6f, 0.35f},
         3},
        {"table with crossed feet",
         {{{0, 0.7f, 0}, {1.2f, 0.75f, 1.2f}},
          {{0.52f, 0, 0.52f}, {0.68f, 0.7f, 0.68f}},
          {{0.3f, 0, 0.56f}, {0.9f, 0.05f, 0.64f}},
          {{0.56f, 0, 0.3f}, {0.64f, 0.05f, 0.9f}}},
         {0.25f, 0.45f, 0.6f},
         4},
    };
    for (const auto& [name, parts, free, mostBoxes] : cases) {
        engine::MeshData mesh;
        for (const Bounds& part : parts) mesh.AddBox(part);
        std::vector<Vector3> corners;
        for (const std::uint32_t index : mesh.submeshes.front()) corners.push_back(mesh.positions[index]);

        const auto boxes = content::FitBoxes(corners);
        EXPECT_LE(boxes.size(), mostBoxes) << name;
        EXPECT_FALSE(Holds(boxes, free)) << name;
        for (const Vector3& corner : corners) EXPECT_TRUE(Holds(boxes, corner)) << name;
        for (const Bounds& part : parts) EXPECT_TRUE(Holds(boxes, part.Center())) << name;
    }
}

}  // namespace
