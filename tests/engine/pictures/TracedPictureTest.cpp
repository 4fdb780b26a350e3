#include "engine/pictures/Display.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/traced/Skin.h"
#include "tests/engine/pictures/TrialRoom.h"
#include "tests/support/LoopTest.h"

namespace engine {
namespace {

using test::AddBox, test::Paint;

constexpr int side = 200;
constexpr Color grey{0.7f, 0.7f, 0.7f};

float Brightness(const Color& color) { return (color.r + color.g + color.b) / 3; }

/// The light at the vertices is far too coarse here to show any of what is looked for.
class TracedPictures : public test::LoopTest {
protected:
    TracedPictures() { display.OpenOffScreen(side, side); }
    ~TracedPictures() override {
        display.Close();
        display.Resize(540, 1080);
    }

    Picture Take(Vector3 from, Vector3 to, float fieldOfView = 40) {
        camera.Owner().SetPosition(from);
        camera.Owner().LookAt(to);
        camera.fieldOfView = fieldOfView;
        return camera.Photograph(side, side);
    }
    Color At(const Picture& picture, Vector3 point) const {
        const Vector3 seen = camera.WorldToScreenPoint(point);
        const float scale = side / 2 / camera.WorldToScreenPoint(camera.Owner().ToWorld({0, 0, 1})).x;
        return picture.At(int(seen.x * scale), side - 1 - int(seen.y * scale));
    }

    test::TrialRoom room{0.5f};
    Camera& camera = *room.camera;
};

TEST_F(TracedPictures, ASmallThingHasShadeAtItsFootAndTakesItAlong) {
    const auto cup = AddBox(*room.root, {1, 0, 0}, {0.06f, 0.08f, 0.06f}, Paint(grey));
    const auto shade = [&] {
        const Picture picture = Take({1, 0.4f, -0.5f}, {1, 0, 0});
        return Brightness(At(picture, {1, 0, -0.15f})) - Brightness(At(picture, {1, 0, -0.036f}));
    };
    EXPECT_GT(shade(), 0.1f);
    cup->Owner().SetPosition({1, 0, 1.5f});
    EXPECT_NEAR(shade(), 0, 0.02f);
}

TEST_F(TracedPictures, AFreeWallHasNoBlotches) {
    const Picture wall = Take({0, 1.2f, 0}, {2, 1.2f, 0});
    float roughest = 0;
    for (int y = 8; y < side - 8; ++y)
        for (int x = 8; x < side - 8; ++x)
            roughest = std::max(roughest, std::abs(Brightness(wall.At(x - 8, y - 8)) +
                                                   Brightness(wall.At(x + 8, y + 8)) - 2 * Brightness(wall.At(x, y))));
    EXPECT_LT(roughest, 0.02f);
    EXPECT_GT(Brightness(wall.At(side / 2, side / 2)), 0.4f);
}

TEST_F(TracedPictures, AWhiteRoomIsNoFog) {
    for (const auto& surface : {room.floor, room.walls, room.ceiling}) surface->FirstMaterial()->color = {1, 1, 1};
    const Picture picture = Take({1.8f, 1.2f, 0}, {-0.5f, 0, 0}, 60);
    EXPECT_LT(Brightness(At(picture, {0.6f, 0, 0})), 0.85f);
    EXPECT_GT(Brightness(At(picture, {-0.6f, 0, 0})) - Brightness(At(picture, {0.6f, 0, 0})), 0.08f)
        << "of the floor in the sun and beside it";
}

TEST_F(TracedPictures, APolishedFloorKeepsItsColourBeforeAGlassDoor) {
    room.floor->FirstMaterial()->color = {0.6f, 0.4f, 0.25f};
    room.floor->FirstMaterial()->smoothness = 0.8f;
    const Color floor = At(Take({1.8f, 1.2f, 0}, {-1, 0, 0}, 60), {0.3f, 0, 0});
    EXPECT_GT(floor.r - floor.b, 0.07f);
}

TEST_F(TracedPictures, AMirrorShowsWhatStandsBehindTheCameraUnlessThatIsLeftOut) {
    const auto mirror = Paint({1, 1, 1});
    mirror->metallic = mirror->smoothness = 1;
    AddBox(*room.root, {1.9f, 0.5f, 0}, {0.02f, 1.5f, 1.5f}, mirror);
    AddBox(*room.root, {0.5f, 1.15f, 0}, {0.1f, 0.1f, 0.1f}, Paint({1, 0, 0}))->Owner().layer = 9;
    const auto redness = [&](int x) {
        const Color color = Take({1, 1.2f, 0}, {2, 1.2f, 0}).At(x, side / 2);
        return color.r - color.g;
    };
    EXPECT_GT(redness(side / 2), 0.4f);
    EXPECT_LT(redness(side / 2 + 10), 0.1f) << "its edge is sharp";
    camera.cullingMask = ~LayerMask::Only(9);
    EXPECT_LT(redness(side / 2), 0.1f);
}

TEST_F(TracedPictures, ClearGlassShowsWhatItStandsOnAndDarkGlassHidesIt) {
    AddBox(*room.root, {1, 0, 1}, {0.5f, 0.5f, 0.5f}, Paint(grey));
    const auto glass = Paint({0.9f, 0.95f, 0.94f, 0.25f});
    glass->renderMode = RenderMode::Transparent;
    AddBox(*room.root, {1, 0.5001f, 1}, {0.1f, 0.005f, 0.1f}, glass);
    const auto seen = [&] {
        const Picture picture = Take({0.9f, 1.5f, 0.6f}, {1, 0.5f, 1});
        return Brightness(At(picture, {1, 0.505f, 1})) / Brightness(At(picture, {1.12f, 0.5f, 1}));
    };
    EXPECT_NEAR(seen(), 1, 0.15f);
    glass->color = {0.1f, 0.1f, 0.1f, 0.7f};
    EXPECT_LT(seen(), 0.6f);
}

TEST_F(TracedPictures, ALampLightsTheWallAndWhatStandsBetweenShadesIt) {
    const auto lamp = AddBox(*room.root, {1.6f, 1.2f, 1.5f}, {0.06f, 0.06f, 0.06f}, Paint({1, 1, 1}));
    AddBox(*room.root, {1.8f, 1.25f, 1.5f}, {0.01f, 0.5f, 0.6f}, Paint({}, shaders::shadowOnly));
    const Picture off = Take({0, 1.2f, 1}, {2, 1.2f, 1.5f});
    lamp->FirstMaterial()->emission = 3;
    const Picture on = Take({0, 1.2f, 1}, {2, 1.2f, 1.5f});
    const auto gain = [&](float y) { return Brightness(At(on, {2, y, 1.4f})) - Brightness(At(off, {2, y, 1.4f})); };
    EXPECT_GT(gain(1.05f), 0.08f);
    EXPECT_LT(gain(1.65f), 0.04f);
}

TEST_F(TracedPictures, ALineThinnerThanAPixelIsUnbrokenInTheGrooveOfALargeOne) {
    constexpr int width = 300, height = 2000;
    constexpr float line = 0.7f * 0.00017f;  // metres
    AddBox(*room.root, {1.95f, 1, 0}, {0.1f, 0.2f, 1}, Paint(grey));
    AddBox(*room.root, {1.95f, 1.2f, 0}, {0.1f, line, 1}, Paint({0, 0, 0}, shaders::unlit));
    AddBox(*room.root, {1.9503f, 1.2f + line, 0}, {0.1f, 0.2f, 1}, Paint(grey));
    camera.Owner().SetPosition({0, 1.2f, 0});
    camera.Owner().SetEulerAngles({0, 90, 0.4f});
    camera.fieldOfView = 10;
    const Picture picture = camera.Photograph(width, height);
    for (int x = 0; x < width; ++x) {
        float darkest = 1;
        for (int y = height / 2 - 9; y < height / 2 + 9; ++y) darkest = std::min(darkest, Brightness(picture.At(x, y)));
        EXPECT_LT(darkest, 0.9f * Brightness(picture.At(x, height / 2 + 12))) << x;
    }
}

TEST_F(TracedPictures, ASplinterOfAMeshIsAsBrightAsTheFaceItBelongsTo) {
    AddBox(*room.root, {1, 0.5f, 0.1f}, {1, 1, 0.2f}, Paint(grey));
    const Vector3 normal = Normalized(Vector3{0.4f, 0, -0.9f});  // the splinter itself faces -x
    test::AddMesh(*room.root,
                  {.positions = {{1, 0.9f, -0.001f}, {1, 1.1f, -0.001f}, {1, 1.1f, 0}, {1, 0.9f, 0}},
                   .normals = {normal, normal, normal, normal},
                   .submeshes = {{0, 1, 2, 0, 2, 3}}},
                  Paint(grey));
    const Picture picture = Take({0.82f, 1, -0.58f}, {1, 1, -0.0005f}, 0.5f);
    EXPECT_GT(Brightness(picture.At(side / 2, side / 2)), 0.9f * Brightness(picture.At(side / 2 - 10, side / 2)));
}

TEST_F(TracedPictures, OneThatIsWiderThanATileArrivesWholeAndUpright) {
    AddBox(*room.root, {1.9f, 1.2f, -0.9f}, {0.02f, 0.1f, 0.2f}, Paint({1, 0, 0}, shaders::unlit));
    camera.Owner().SetPosition({0, 1.2f, 0});
    camera.Owner().LookAt({2, 1.2f, 0});
    camera.fieldOfView = 0.5f;
    camera.targetTexture = MakeShared<RenderTexture>(3000, 24);
    camera.Render(Effort::Best);
    const Picture wide = camera.targetTexture->Pixels();
    EXPECT_LT(wide.At(2800, 4).g, 0.02f);
    for (const auto& [x, y] : {std::pair(2800, 20), {200, 4}, {2559, 4}, {2560, 4}})
        EXPECT_GT(wide.At(x, y).g, 0.3f) << x << ", " << y;
}

TEST(Skin, RoundingMakesATubeOfAPrismAndOpensNoCrackAtItsLid) {
    constexpr std::uint32_t sides = 16;
    constexpr float radius = 0.1f;
    Skin skin;
    skin.slots.resize(2);
    for (std::uint32_t i = 0; i < sides; ++i) {
        const float angle = glm::radians(360.0f * float(i) / sides);
        const glm::vec3 out(std::cos(angle), 0, std::sin(angle)), up(0, 1, 0);
        for (const auto& [position, normal] :
             {std::pair(out * radius - up, out), {out * radius, out}, {out * radius, up}})
            skin.vertices.push_back({position, normal, {}, {}, {}});
        const std::uint32_t here = i * 3, next = (i + 1) % sides * 3;
        skin.slots[0].insert(skin.slots[0].end(), {{here, here + 1, next + 1}, {here, next + 1, next}});
        skin.slots[1].push_back({here + 2, sides * 3, next + 2});
    }
    skin.vertices.push_back({{0, 0, 0}, {0, 1, 0}, {}, {}, {}});
    skin.Round();

    float lid = 0;
    for (const auto& [a, b, c] : skin.slots[1]) {
        const glm::vec3 corner = skin.vertices[a].position;
        lid += glm::cross(skin.vertices[b].position - corner, skin.vertices[c].position - corner).y / 2;
    }
    EXPECT_NEAR(lid, sides * radius * radius * std::sin(glm::radians(180.0f / sides)), 2e-5f)
        << "it has twice the sides";
    for (const Skin::Triangle& corners : skin.slots[0])
        for (const std::uint32_t corner : corners)
            EXPECT_NEAR(std::hypot(skin.vertices[corner].position.x, skin.vertices[corner].position.z), radius, 1e-4f);
}

TEST(Skin, ACushionBecomesAsRoundAsItsNormalsSayWhereItBendsUnevenly) {
    constexpr std::uint32_t sides = 16;
    constexpr glm::vec2 half(0.2f, 0.08f);
    Skin skin;
    skin.forms = {Skin::Form::Cloth};
    skin.slots.resize(1);
    for (std::uint32_t i = 0; i < sides; ++i) {
        const float angle = glm::radians(360.0f * float(i) / sides);
        const glm::vec3 at(half.x * std::cos(angle), half.y * std::sin(angle), 0),
            normal = glm::normalize(glm::vec3(at.x / half.x / half.x, at.y / half.y / half.y, 0));
        for (const float z : {0.0f, 1.0f}) skin.vertices.push_back({at + glm::vec3(0, 0, z), normal, {}, {}, {}});
        skin.slots[0].push_back({i * 2, i * 2 + 1, (i + 1) % sides * 2});
    }
    for (int round = 0; round < 3; ++round) skin.Round();

    for (const Skin::Vertex& vertex : skin.vertices)
        EXPECT_NEAR(glm::length(glm::vec2(vertex.position) / half), 1, 0.005f);
}

TEST(Skin, RoundsTheCutCornerOfACushionAndNotOfABoard) {
    for (const bool isSoft : {false, true}) {
        Skin skin;
        skin.forms = {isSoft ? Skin::Form::Cloth : Skin::Form::Board};
        skin.vertices = {{{0, 0, 0}, {0, 1, 0}, {}, {}, {}},
                         {{0.05f, -0.05f, 0}, {1, 0, 0}, {}, {}, {}},
                         {{0, 0, 1}, {0, 1, 0}, {}, {}, {}}};
        skin.slots = {{{0, 1, 2}}};
        skin.Round();
        float farthest = 0;
        for (const Skin::Vertex& vertex : skin.vertices)
            farthest = std::max(farthest, vertex.position.x + vertex.position.y);
        EXPECT_NEAR(farthest, isSoft ? 0.007f : 0, 0.002f);
    }
}

}  // namespace
}  // namespace engine
