#include "content/tool/rooms/OpenAir.h"

#include "content/tool/rooms/Planting.h"

#include <gmock/gmock.h>
#include <glm/gtc/matrix_transform.hpp>

namespace content {
namespace {

using glm::vec3;

constexpr vec3 red(0.8f, 0.02f, 0.02f), grey(0.1f);

/// A metre square upright board around the origin that faces both ways.
Plant Board(const vec3& colour) {
    Plant board{{{{.colour = colour}}}};
    for (const float x : {-0.5f, 0.5f})
        for (const float y : {-0.5f, 0.5f}) board.parts[0].vertices.push_back({{x, y, 0}, {0, 0, 1}, {0, 0}});
    board.parts[0].triangles = {{0, 1, 2}, {1, 3, 2}};
    return board;
}

TEST(OpenAir, APanoramaShowsEachThingInItsDirection) {
    constexpr vec3 eye(1, 2, 3);
    constexpr int width = 360;
    struct Case {
        vec3 towards;
        int column, row;  // the middle looks along +z, the right quarter along +x
    };
    for (const Case& each : {Case{{0, 0, 1}, 180, 29},
                             {{1, 0, 0}, 270, 29},
                             {{-1, 0, 0}, 90, 29},
                             {{0, 0.5f, 0.866f}, 180, 0},
                             {{0, 0, -1}, 359, 29}}) {
        OpenAir scene({0, 1, 0.1f});
        const glm::mat4 facing = glm::inverse(glm::lookAt(eye + each.towards * 3.0f, eye, vec3(0, 1, 0)));
        scene.Place(scene.Add(Board(red)), facing, 1);
        const engine::Picture seen =
            scene.Photograph({.eye = eye, .width = width, .low = 0, .high = 0.5f, .samples = 4});
        ASSERT_EQ(seen.Height(), 29);
        const auto isRed = [&](int column, int row) {
            const engine::Color colour = seen.At(column, std::min(row, 28));
            return colour.r > 2 * colour.g;
        };
        EXPECT_TRUE(isRed(each.column, each.row)) << each.column;
        EXPECT_FALSE(isRed((each.column + 30) % width, each.row)) << each.column;
    }
}

TEST(OpenAir, ThingsShadeWhatLiesBehindThem) {
    const auto brightness = [](bool hasShade) {
        OpenAir scene({0, 0.3f, -1});  // the sun stands behind the camera
        scene.Place(scene.Add(Board(grey)), glm::translate(glm::mat4(1), vec3(0, 0, 3)), 1);
        if (hasShade) scene.Place(scene.Add(Board(grey)), glm::translate(glm::mat4(1), vec3(0, 1.5f, -2)), 1);
        const engine::Picture seen =
            scene.Photograph({.eye = vec3(0), .width = 90, .low = -0.1f, .high = 0.1f, .samples = 16});
        return seen.At(45, 1).g;
    };
    EXPECT_LT(brightness(true), brightness(false) - 0.05f);
}

TEST(OpenAir, ACameraIsLevelAndPanesMirrorWhatStandsBehindIt) {
    OpenAir scene({0, 0.3f, -1});
    Plant pane = Board(vec3(0));
    pane.parts[0].stuff.mirror = 0.5f;
    scene.Place(scene.Add(pane), glm::translate(glm::mat4(1), vec3(0, 0, 3)), 1);
    scene.Place(scene.Add(Board(red)), glm::translate(glm::mat4(1), vec3(0, 0, -1)), 1);
    scene.Place(scene.Add(Board(red)), glm::translate(glm::mat4(1), vec3(1.5f, 1, 3)), 1);
    const engine::Picture seen = scene.Photograph(
        {.eye = vec3(0), .to = {0, 5, 3}, .fieldOfView = 90, .shift = 0.25f, .width = 60, .height = 60, .samples = 8});
    const auto isRed = [&](int column, int row) {
        const engine::Color colour = seen.At(column, row);
        return colour.r > 2 * colour.g;
    };
    EXPECT_TRUE(isRed(30, 45)) << "in the pane, on the horizon";
    EXPECT_TRUE(isRed(45, 35)) << "to the right of it and higher";
    EXPECT_FALSE(isRed(15, 35));
}

TEST(Planting, AMistakeIsToldWithItsLine) {
    const auto layOut = [](const std::string& plants) {
        OpenAir scene({0, 1, 0});
        LayOut(scene, Entry::Parse("", "garden.yaml", "terrace: [0, 0]\nlawn: [0, 0]\nbeds: [0, 0]\n" + plants));
    };
    EXPECT_NO_THROW(layOut("plants: [[lily, 1, 2, 0.5]]"));
    for (const char* plants : {"plants: [[oak, 1, 2, 3]]", "plants: [[lily, 1, 2]]",
                               "groves: [{of: [oak], count: 1, ring: [1, 2], height: [1, 2]}]"})
        EXPECT_THAT([&] { layOut(plants); }, testing::ThrowsMessage<Mistake>(testing::StartsWith("garden.yaml:4")))
            << plants;
}

}  // namespace
}  // namespace content
