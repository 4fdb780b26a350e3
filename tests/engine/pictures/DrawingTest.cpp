#include "engine/input/Input.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/FirstPicture.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/Studio.h"
#include "engine/pictures/gpu/Gpu.h"
#include "engine/pictures/light/Tracer.h"
#include "tests/engine/pictures/TrialRoom.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Sanitized.h"

#include <sched.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>
#include <thread>

namespace engine {
namespace {

using test::AddBox, test::Paint, testing::Not;

constexpr int side = 160;
constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, grey{0.7f, 0.7f, 0.7f};

float Brightness(const Color& color) { return (color.r + color.g + color.b) / 3; }
float Difference(const Color& a, const Color& b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
}

MATCHER_P(Is, color, "") {
    *result_listener << fmt::format("{:.2f} {:.2f} {:.2f}", arg.r, arg.g, arg.b);
    return Difference(arg, color) < 0.02f;
}

class Drawing : public test::LoopTest {
protected:
    Drawing() {
        display.OpenOffScreen(side, side);
        room.LookDown();
    }
    ~Drawing() override {
        display.Close();
        display.Resize(540, 1080);
    }

    /// The screen, when it has come to rest.
    static Picture Screen() {
        Gpu::Get()->ComeToRest();
        return Gpu::Get()->Screen()->Pixels();
    }
    /// What a picture from above shows at a place of the floor.
    static Color At(const Picture& picture, float x, float z) {
        return picture.At(int((x + 2) / 4 * float(picture.Width())), int((2 - z) / 4 * float(picture.Height())));
    }
    Ref<MeshRenderer> Marker(Vector3 at, Color color) {
        return AddBox(*room.root, at, {0.4f, 0.1f, 0.4f}, Paint(color, shaders::unlit));
    }

    test::TrialRoom room;
    Camera& camera = *room.camera;
};

TEST_F(Drawing, NobodyElseGetsOntoAHiddenScreen) {
    if (Display::HasScreen()) GTEST_SKIP() << "there is a real one";
    sockaddr_un address{.sun_family = AF_UNIX};
    const std::string place = std::string("/tmp/.X11-unix/X") + (std::getenv("DISPLAY") + 1);
    std::ranges::copy(place, address.sun_path);
    const int connection = socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    const std::array<char, 12> greeting{'l', 0, 11};  // X11, without a cookie
    ASSERT_EQ(write(connection, greeting.data(), greeting.size()), std::ssize(greeting));
    char isWelcome = 2;
    EXPECT_EQ(read(connection, &isWelcome, 1), 1);
    EXPECT_EQ(isWelcome, 0);
    close(connection);
}

TEST_F(Drawing, IsTiedToNoCoreThatMayBeBusy) {
    Screen();
    const auto coresOf = [](pid_t thread) {
        cpu_set_t cores;
        CPU_ZERO(&cores);
        sched_getaffinity(thread, sizeof cores, &cores);
        return CPU_COUNT(&cores);
    };
    int drawing = 0;  // the driver's threads inherit the name
    for (const auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
        if (Trim(files::ReadText(task.path() / "comm")) != "FEngine::loop") continue;
        ++drawing;
        EXPECT_EQ(coresOf(std::stoi(task.path().filename())), coresOf(getpid()));
    }
    EXPECT_GT(drawing, 0);
}

TEST_F(Drawing, ADriverThatRefusesFirstAndDrawsLateShowsTheSameRoom) {
    if (test::isSanitized) GTEST_SKIP() << "this driver leaks";
    room.ceiling->Owner().SetActive(false);
    for (const float x : {-1.5f, -0.5f, 0.5f, 1.5f})
        for (const float z : {-1, 1}) AddBox(*room.root, {x, 0, z}, {0.5f, 0.5f, 0.5f}, Paint({x, z, 0.5f}));
    const Picture software = Screen();
    if (!Display::HasScreen()) EXPECT_TRUE(Gpu::KeepsPicture()) << "each frame would draw the whole window";

    display.Close();
    // It draws through Vulkan, as late as a graphics card. Without one it refuses, until it is asked for software.
    unsetenv("LIBGL_ALWAYS_SOFTWARE");
    setenv("MESA_LOADER_DRIVER_OVERRIDE", "zink", true);
    display.OpenOffScreen(side, side);
    unsetenv("MESA_LOADER_DRIVER_OVERRIDE");
    EXPECT_FALSE(std::getenv("LIBGL_ALWAYS_SOFTWARE")) << "what the program starts would inherit it";
    EXPECT_FALSE(Gpu::KeepsPicture()) << "another driver took its place";
    const Picture late = Screen();
    int different = 0;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) different += Difference(software.At(x, y), late.At(x, y)) > 0.05f;
    EXPECT_LT(different, 20);
}

TEST_F(Drawing, SunAndSkyComeInOnlyByTheOpeningAlsoInAMirroredRoom) {
    room.ceiling->Owner().layer = 9;
    camera.cullingMask = ~LayerMask::Only(9);
    room.walls->SetFirstMaterial(Paint({}, shaders::shadowOnly));
    for (const float mirror : {1.0f, -1.0f}) {
        room.root->SetLocalScale({mirror, 1, 1});
        const Picture picture = Screen();
        const auto floor = [&](float x, float z) { return Brightness(At(picture, x * mirror, z)); };
        EXPECT_GT(floor(-0.15f, 0), floor(0.15f, 0) + 0.08f) << "the lintel's shadow";
        EXPECT_GT(floor(-1, 0.85f), floor(-1, 1.15f) + 0.08f) << "the jamb's shadow";
        EXPECT_GT(floor(0.3f, 0), floor(1.8f, 1.8f) + 0.05f) << "it gets darker away from the opening";
        EXPECT_GT(floor(1.8f, 1.8f), 0.25f);
        // The last centimetre lies in the soft edge of the shadow, as these walls have no thickness.
        EXPECT_LT(floor(1.96f, 1.96f), floor(1.8f, 1.8f) + 0.005f) << "nothing leaks in at a corner";
    }
}

TEST_F(Drawing, ShadeFollowsAPieceAndWallsColourTheFloor) {
    const Picture empty = Screen();
    const auto cupboard = AddBox(*room.root, {1, 0, 1}, {0.5f, 1.2f, 0.8f}, Paint(grey));
    const auto shade = [&](const Picture& picture, float z) {
        return Brightness(At(empty, 1.35f, z)) - Brightness(At(picture, 1.35f, z));
    };
    EXPECT_GT(shade(Screen(), 1), 0.12f);

    cupboard->Owner().SetPosition({1, 0, -1});
    const Picture mended = camera.Photograph(side, side, Effort::Good);
    EXPECT_GT(shade(mended, -1), 0.09f);
    EXPECT_LT(shade(mended, 1), 0.07f);

    cupboard->Owner().Destroy();
    room.walls->FirstMaterial()->color = {0.9f, 0.1f, 0.1f};
    const Color floor = At(Screen(), 1.7f, 0);
    EXPECT_GT(floor.r, floor.g + 0.05f);
}

TEST_F(Drawing, ACarriedPieceLeavesNoShadeOnItsWay) {
    constexpr RayCount rays{24, 64};
    const auto bed = AddBox(*room.root, {1, 0.15f, 1.2f}, {1.2f, 0.4f, 1.2f}, Paint(grey));
    Tracer tracer;
    const auto place = [&] {
        std::vector<Body> bodies;
        for (const auto& renderer : {room.floor, room.ceiling, room.walls, bed})
            bodies.push_back(BodyOf(*renderer, 0.15f)), bodies.back().id = bodies.size();
        return tracer.Set(bodies, Daylight::Of(*room.light));
    };
    const Body floor = BodyOf(*room.floor, 0.15f);
    const auto lightAt = [&](float z) {
        const auto fromThere = [&](const glm::vec3& point) {
            return glm::distance(glm::vec3(floor.toWorld * glm::vec4(point, 1)), glm::vec3(1, 0, z));
        };
        const auto& corners = floor.shape->positions;
        return engine::Brightness(
            tracer.LightOf(1)[std::size_t(std::ranges::min_element(corners, {}, fromThere) - corners.begin())]
                .arriving);
    };
    place();
    tracer.Gather(rays);
    const float shade = lightAt(1.2f), open = lightAt(-1.2f);
    ASSERT_LT(shade, open * 0.4f);

    bed->Owner().SetPosition({1, 0.15f, -1.2f});
    const Tracer::Change change = place();
    tracer.Lighten(change);
    EXPECT_GT(lightAt(1.2f), shade * 1.1f) << "at once, where it stood";
    tracer.Mend(change, rays);
    EXPECT_NEAR(lightAt(1.2f), open, open * 0.2f);
    EXPECT_NEAR(lightAt(-1.2f), open, open * 0.2f) << "where it passes";
    tracer.Mend(tracer.PutDown(), rays);
    EXPECT_LT(lightAt(-1.2f), open * 0.75f) << "where it is put down";
}

TEST_F(Drawing, ACupboardsBackIsEvenlyLitHoweverCloseToTheWallItStands) {
    for (const float gap : {0.f, 0.005f, 0.015f}) {
        const auto cupboard =
            AddBox(*room.root, {1.8f - gap, 0, 0.5f}, {0.4f, 1.8f, 1.6f}, Paint({0.95f, 0.95f, 0.95f}));
        std::vector<Body> bodies;
        for (const auto& renderer : {room.floor, room.ceiling, room.walls, cupboard})
            bodies.push_back(BodyOf(*renderer, 0.1f)), bodies.back().id = bodies.size();
        Tracer tracer;
        tracer.Set(bodies, Daylight::Of(*room.light));
        for (int bounce = 0; bounce < 3; ++bounce) tracer.Bounce({8, 24});
        tracer.Gather({40, 112});
        const Shape& shape = *bodies.back().shape;
        const std::vector<PointLight> light = tracer.LightOf(4);
        std::vector<float> onBack;
        for (std::size_t i = 0; i < light.size(); ++i)
            if (shape.normals[i].x > 0.9f) onBack.push_back(engine::Brightness(light[i].arriving));
        EXPECT_GT(std::ranges::min(onBack), 0.6f * std::ranges::max(onBack)) << gap;
        cupboard->Owner().DestroyNow();
    }
}

TEST_F(Drawing, TheFirstPictureHasTheShadeOfItsFurnitureAndIsNoDraft) {
    AddBox(*room.root, {1, 0, 1}, {0.5f, 1.2f, 0.8f}, Paint(grey));
    while (!PrepareFirstPicture()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    const Picture first = Gpu::Get()->Screen()->Pixels();
    EXPECT_EQ(first.Width(), side);
    EXPECT_LT(Brightness(At(first, 1.35f, 1)), Brightness(At(first, 1.35f, -1)) - 0.08f);
    EXPECT_FALSE(Gpu::Get()->IsAtRest()) << "a better one follows";
}

TEST_F(Drawing, ASheerCurtainThatStepsAsideBeforeTheFirstPictureStillLetsLightIn) {
    const Color open = At(Screen(), -1, 0);
    const auto sheer = Paint(grey.WithAlpha(0.5f));
    sheer->renderMode = RenderMode::Transparent;
    GameObject curtain("curtain");
    AddBox(curtain, {-1.9f, 0, 0}, {0.02f, 2.2f, 2.4f}, sheer);
    curtain.Copy(*room.root)->FindInChildren<MeshRenderer>()->SetFirstMaterial(Paint({}, shaders::shadowOnly));
    EXPECT_THAT(At(Screen(), -1, 0), Is(open));
}

TEST_F(Drawing, AModelThatIsInsideOutIsLitLikeASoundOne) {
    const auto box = AddBox(*room.root, {1, 0, 0}, {1, 0.5f, 1}, Paint(grey));
    const Color sound = At(Screen(), 1, 0);
    MeshData data;
    data.AddBox(box->mesh->LocalBounds());
    for (Vector3& normal : data.normals) normal = -normal;
    box->mesh = std::make_shared<Mesh>(data);
    EXPECT_THAT(At(Screen(), 1, 0), Is(sound));
    box->Owner().SetPosition({1, 0, 0.1f});
    EXPECT_NEAR(Brightness(At(Gpu::Get()->Screen()->Pixels(), 1, 0)), Brightness(sound), 0.1f) << "and in motion";
}

TEST_F(Drawing, MaterialsShowAsTheirKindSays) {
    Picture halves(8, 8, red);
    halves.Paste(Picture(8, 4, blue), 0, 4);
    for (int y = 0; y < 8; ++y) halves.Set(0, y, {0, 0, 0, 0}), halves.Set(1, y, {0, 0, 0, 0});
    MeshData sheet;
    sheet.AddQuad({-2, 1, -2}, {4, 0, 0}, {0, 0, 4});
    const auto material = Paint({1, 1, 1}, shaders::unlit);
    material->mainTexture = Sprite::FromPixels(halves);
    material->renderMode = RenderMode::Cutout;
    test::AddMesh(*room.root, sheet, material);
    room.floor->SetFirstMaterial(Paint(green, shaders::unlit));

    Picture picture = Screen();
    EXPECT_THAT(At(picture, 1, 1), Is(red));
    EXPECT_THAT(At(picture, 1, -1), Is(blue));
    EXPECT_THAT(At(picture, -1.5f, 1), Is(green));

    material->renderMode = RenderMode::Transparent;
    material->color.a = 0.25f;
    material->mainTextureScale = {1, 2};
    picture = Screen();
    EXPECT_THAT(At(picture, 1, 0.5f), Is(Color{0, 0.75f, 0.25f}));
}

TEST_F(Drawing, ScreenCamerasDrawInTheirOrderAndSeeOnlyTheirLayers) {
    Marker({1, 0, 0}, red)->Owner().layer = 31;
    Marker({-1, 0, 0}, green)->Owner().layer = 30;
    camera.cullingMask = LayerMask::Only(31);
    camera.clearFlags = ClearFlags::Depth;
    const auto background = Spawn<Camera>();
    background->clearFlags = ClearFlags::SolidColor;
    background->backgroundColor = Color::Hex(0x003768);
    background->cullingMask = {};
    background->depth = -1;

    const Picture picture = Screen();
    EXPECT_THAT(At(picture, 1, 0), Is(red));
    EXPECT_EQ(At(picture, -1, 0), Color::Hex(0x003768));
    background->depth = 1;
    EXPECT_EQ(At(Screen(), 1, 0), Color::Hex(0x003768));

    background->SetEnabled(false);
    camera.SetEnabled(false);
    EXPECT_FALSE(Gpu::Get()->Screen());
}

TEST_F(Drawing, TheScreenComesToRestByItselfAndThenDrawsNothing) {
    const auto marker = Marker({1, 0, 0}, red);
    Gpu& gpu = *Gpu::Get();
    const auto isAtRest = [&] { return gpu.Screen() && gpu.IsAtRest(); };
    ASSERT_TRUE(WaitUntil(isAtRest, 300));
    const std::uint64_t resting = gpu.Screen()->Version();
    marker->SetMaterials(marker->Materials());  // as hiding walls does in every frame
    marker->Owner().SetPosition({1, 0, 0});
    EXPECT_TRUE(isAtRest());
    EXPECT_EQ(gpu.Screen()->Version(), resting);

    marker->Owner().SetPosition({1, 0, 1});
    EXPECT_THAT(At(gpu.Screen()->Pixels(), 1, 1), Is(red)) << "a move shows in the same frame";
    marker->FirstMaterial()->color = blue;
    ASSERT_TRUE(WaitUntil(isAtRest, 300));
    EXPECT_THAT(At(gpu.Screen()->Pixels(), 1, 1), Is(blue));
}

TEST_F(Drawing, ADraggedPieceTakesItsShadowAndOutlineAlongAndLeavesNoTrail) {
    const auto post = AddBox(*room.root, {-1.6f, 0, -0.7f}, {0.3f, 1, 0.3f}, Paint(red, shaders::unlit));
    post->lightRole = LightRole::Outdoors;  // so no new light comes, which would have all drawn anew
    const auto outline = post->Owner().Add<MeshOutline>();
    outline->color = green;
    outline->width = 40;
    const float sunny = Brightness(At(Screen(), -0.8f, 0));

    Gpu& gpu = *Gpu::Get();
    for (const bool isPressedFirst : {false, true}) {
        SCOPED_TRACE(isPressedFirst ? "under a finger" : "by itself");
        post->Owner().SetPosition({-1.6f, 0, -0.7f});
        Screen();
        if (isPressedFirst) {
            const Vector3 finger = camera.WorldToScreenPoint({-1.6f, 0, -0.7f});
            const std::uint64_t resting = gpu.Screen()->Version();
            input.PressFinger(1, {finger.x, finger.y});
            Step();
            EXPECT_EQ(gpu.Screen()->Version(), resting) << "a press alone changes nothing";
        }
        int patches = 0;
        std::uint64_t shown = 0;
        for (int step = 1; step <= 28; ++step) {
            post->Owner().SetPosition({-1.6f, 0, -0.7f + 0.05f * float(step)});
            const auto change = gpu.ScreenChangeSince(std::exchange(shown, gpu.Screen()->Version()));
            patches += change && change->height < side / 2;
        }
        EXPECT_GT(patches, 20);
        const Picture draft = gpu.Screen()->Pixels();
        EXPECT_THAT(At(draft, -1.6f, 0.7f), Is(red));
        EXPECT_LT(Brightness(At(draft, -0.8f, 0.7f)), sunny - 0.08f) << "its shadow";
        for (float z = -0.8f; z < 0.3f; z += 0.05f) {
            EXPECT_GT(Brightness(At(draft, -0.8f, z)), sunny - 0.04f) << "a shadow is left at " << z;
            EXPECT_NEAR(At(draft, -1.6f, z).r, At(draft, -1.6f, z).g, 0.1f) << "it or its outline is left at " << z;
        }
    }
    input.ReleaseFinger(1);
    Step();
}

TEST_F(Drawing, OutlinesAndLinesAreOnTheScreenAndNotInPhotographs) {
    const auto highlight = Marker({1, 0, 0}, red)->Owner().Add<HighlightEffect>();
    highlight->highlighted = true;
    highlight->outlineColor = green;
    highlight->outlineWidth = 40;
    const auto line = Spawn<LineRenderer>();
    line->positions = {Vector3(-1, -1, 1), Vector3(1, -1, 1)};  // below the floor
    line->color = blue;
    line->width = 40;

    const Picture screen = Screen(), photograph = camera.Photograph(side, side, Effort::Good);
    EXPECT_THAT(At(screen, 1, 0), Is(red));
    EXPECT_THAT(At(screen, 1.24f, 0), Is(green));
    EXPECT_THAT(At(screen, 0.5f, 1), Is(blue));
    EXPECT_THAT(At(screen, 1.4f, 0), Is(At(photograph, 1.4f, 0)));
    EXPECT_THAT(At(photograph, 1.24f, 0), Not(Is(green)));
    EXPECT_THAT(At(photograph, 0.5f, 1), Not(Is(blue)));

    highlight->outlineColor = blue;
    EXPECT_THAT(At(Gpu::Get()->Screen()->Pixels(), 1.24f, 0), Is(blue));
}

TEST_F(Drawing, ATargetIsDrawnWhenReadAndOnceAsItsCameraGoesOff) {
    const auto marker = Marker({1, 0, 1}, red);
    const auto target = camera.targetTexture = std::make_shared<RenderTexture>(64, 64);
    Step(3);
    EXPECT_EQ(target->Version(), 0);
    EXPECT_THAT(At(target->Pixels(), 1, 1), Is(red));

    marker->FirstMaterial()->color = green;
    camera.Owner().SetActive(false);
    marker->FirstMaterial()->color = blue;
    EXPECT_THAT(At(target->Pixels(), 1, 1), Is(green));
    camera.Render();
    EXPECT_THAT(At(target->Pixels(), 1, 1), Is(blue));
}

TEST_F(Drawing, APictureOfManyTilesIsWhole) {
    room.floor->SetFirstMaterial(Paint(grey, shaders::unlit));
    const auto effects = camera.Owner().Add<PostProcessing>();
    effects->profile = std::make_shared<PostProcessingProfile>();
    effects->profile->vignette = true;
    camera.orthographicSize = 0.02f;
    Marker({1, 0, 0}, red);

    const Picture wide = camera.Photograph(4001, 50, Effort::Good);  // 3.2 metres across
    EXPECT_LT(wide.At(0, 25).r, wide.At(2000, 25).r - 0.01f);
    std::vector<int> edges;
    for (int x = 1; x < wide.Width(); ++x)
        if (Difference(wide.At(x, 25), wide.At(x - 1, 25)) > 0.01f && (edges.empty() || x > edges.back() + 1))
            edges.push_back(x);
    EXPECT_THAT(edges, testing::ElementsAre(3000, 3500));
}

TEST_F(Drawing, APanoramaFacesTheCamerasWayAndHasNoSeams) {
    camera.Owner().SetPosition({0.5f, 1.2f, 0});
    camera.Owner().SetEulerAngles({30, 90, 0});
    Marker({1.7f, 1.15f, 0}, red);
    Marker({0.5f, 1.15f, -1.5f}, blue);
    const Picture around = camera.Panorama(512, Effort::Good);
    ASSERT_EQ(around.Height(), 256);
    EXPECT_THAT(around.At(256, 128), Is(red));
    EXPECT_THAT(around.At(384, 128), Is(blue));

    // Across the edges between the sides, between a side and the top, and where the picture's ends meet.
    for (const auto [x, y] : {std::pair(64, 90), {192, 90}, {320, 90}, {448, 90}, {256, 64}, {128, 64}, {0, 40}})
        for (int step = -1; step <= 1; ++step)
            EXPECT_THAT(around.At((x + 512 + step) % 512, y + step),
                        Is(around.At((x + 511 + step) % 512, y + step - 1)))
                << x << ", " << y;
}

TEST_F(Drawing, TheStudioGivesAThingItsOwnColourOnAClearGround) {
    GameObject thing("thing");
    AddBox(thing, {5, 0, 0}, {1, 0.6f, 0.5f}, Paint({0.2f, 0.4f, 0.7f}));
    AddBox(thing, {5, 0, 1}, {1, 1, 1}, Paint(red))->Owner().SetActive(false);
    const Picture picture = DrawInStudio(thing, {.width = 96, .height = 96});
    EXPECT_LT(Difference(picture.At(40, 50), {0.2f, 0.4f, 0.7f}), 0.1f);
    EXPECT_EQ(picture.At(40, 50).a, 1);
    EXPECT_EQ(picture.At(1, 1).a, 0);

    int y = 50;
    while (picture.At(40, y).a == 1) ++y;
    EXPECT_GT(picture.At(40, y + 1).a, 0.05f) << "its shadow";
}

TEST_F(Drawing, ARoomFullOfThingsIsDrawn) {
    constexpr int inRow = 29;
    constexpr float apart = 2.7f / (inRow - 1);
    for (const int parts : {30, 1}) {
        SCOPED_TRACE(parts);
        MeshData tower;
        for (int part = 0; part < parts; ++part) {
            const float height = 0.01f * float(part);
            tower.AddBox({{-0.04f, height, -0.04f}, {0.04f, height + 0.01f, 0.04f}}, part);
            tower.AddQuad({0, height + 0.005f, 0}, {0, 0, 0.02f}, {0.02f, 0, 0}, {0, 0}, {1, 1}, part);
        }
        std::vector<Ref<MeshRenderer>> things;
        for (int i = 0; IsRoomForMeshes(); ++i) {
            things.push_back(test::AddMesh(*room.root, tower, Paint(red, shaders::unlit)));
            things.back()->sharedMaterials.assign(std::size_t(parts), things.back()->FirstMaterial());
            things.back()->Owner().SetLocalPosition(
                {1.2f - apart * float(i % inRow), 0, 1.2f - apart * float(i / inRow)});
        }
        EXPECT_THAT(At(Screen(), 1.2f, 1.2f), Is(red));
        things.front()->Owner().SetPosition({1.8f, 0, 1.8f});
        Step();
        EXPECT_THAT(At(Gpu::Get()->Screen()->Pixels(), 1.8f, 1.8f), Is(red)) << "as a draft";
        EXPECT_THAT(At(Screen(), 1.2f - apart, 1.2f), Is(red));
        for (const auto& thing : things) thing->Owner().Destroy();
    }
}

TEST_F(Drawing, OddSizesAndPlacesAreDrawnWithoutHarm) {
    Marker({1, 0, 0}, red);
    Marker({}, blue)->Owner().SetLocalScale({0, 0, 0});
    Marker({NAN, 0, 0}, blue);
    Marker({}, blue)->sharedMaterials.clear();
    Spawn<MeshRenderer>();
    display.Resize(0, -5);
    EXPECT_EQ(Screen().Width(), 1);
    EXPECT_THROW(camera.Photograph(0, 10), std::invalid_argument);

    display.Close();
    display.OpenOffScreen(side, side);
    EXPECT_THAT(At(Screen(), 1, 0), Is(red));
}

}  // namespace
}  // namespace engine
