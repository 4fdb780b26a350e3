#include "engine/input/Screen.h"
#include "engine/input/WindowEvents.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/UserInterface.h"
#include "tests/support/InterfaceTest.h"

#include <SDL2/SDL_events.h>

namespace engine {
namespace {

constexpr Color navy = Color::Hex(0x003768), red = Color::Hex(0xDC3545), green = Color::Hex(0x5BE256),
                white = Color::Hex(0xFFFFFF), ground = Color::Hex(0xF5F7FA);

MATCHER_P(Is, wanted, fmt::format("is {:.2f} {:.2f} {:.2f}", wanted.r, wanted.g, wanted.b)) {
    *result_listener << fmt::format("{:.2f} {:.2f} {:.2f}", arg.r, arg.g, arg.b);
    return Distance(Vector3{arg.r, arg.g, arg.b}, Vector3{wanted.r, wanted.g, wanted.b}) < .02f;
}

/// With a small window in memory.
class DrawingTest : public test::InterfaceTest {
public:
    Color At(Vector2 point) {
        const Picture picture = window.Capture();
        const float scale = float(picture.Width()) / screen.Size().x;
        return picture.At(int(point.x * scale), picture.Height() - 1 - int(point.y * scale));
    }
    static Ref<Image> AddFill(Element& parent, Rectangle at, Color color) {
        const Ref<Image> image = AddBox(parent, "fill", at).Find<Image>();
        image->SetColor(color);
        return image;
    }
    static Ref<Camera> AddCamera(Color background) {
        const Ref<Camera> camera = world.Root().AddChild("camera")->Add<Camera>();
        camera->clearFlags = ClearFlags::SolidColor;
        camera->backgroundColor = background;
        camera->orthographic = true;
        camera->orthographicSize = 2.16f;  // 500 units a metre
        return camera;
    }

    UserInterface window{{.width = 270, .height = 540, .isOffScreen = true}};
};

TEST_F(DrawingTest, BoxesAreCutFadedAndTurnedAsTheyAreTapped) {
    AddFill(root, {{0, 0}, {400, 400}}, navy)->SetCorners({.topLeft = 200});
    AddFill(root, {{500, 0}, {400, 400}}, red)->SetBorderWidth(40);
    Element& window = AddEmpty(root, "window", {{0, 500}, {400, 200}});
    Clip(window);
    window.Add<CanvasGroup>()->SetAlpha(.5f);
    AddFill(window, {{0, 0}, {900, 200}}, navy);
    Element& mirrored = AddEmpty(root, "mirrored", {{0, 800}, {1000, 100}});
    AddFill(mirrored, {{0, 0}, {200, 100}}, green);
    mirrored.SetLocalScale({-1, 2, 1});
    AddFill(root, {{0, 1100}, {1000, 100}}, red)->SetFillAmount(.3f);

    const std::pair<Vector2, Color> cases[]{
        {{20, 380}, ground},  {{380, 380}, navy},   {{20, 20}, navy},     {{520, 200}, red},
        {{700, 200}, ground}, {{420, 600}, ground}, {{100, 850}, ground}, {{380, 600}, Lerp(ground, navy, .5f)},
        {{900, 930}, green},  {{280, 1150}, red},   {{320, 1150}, ground}};
    for (const auto& [point, color] : cases) EXPECT_THAT(At(point), Is(color)) << fmt::format("{}", point);
}

TEST_F(DrawingTest, WhatIsTurnedAtAnyAngleIsStillCutAtItsWindow) {
    Element& window = AddEmpty(root, "window", {{0, 0}, {1000, 400}});
    Clip(window);
    AddFill(window, {{400, 300}, {200, 200}}, navy)->Owner().SetLocalEulerAngles({0, 0, 45});
    EXPECT_THAT(At({500, 370}), Is(navy));
    EXPECT_THAT(At({500, 430}), Is(ground));
}

TEST_F(DrawingTest, PicturesStandUprightAndInTheirOrder) {
    Picture halves(64, 64, red);
    halves.Paste(Picture(64, 32, green), 0, 32);
    // More of them than the renderable has parts at first, each between two fills.
    for (int i = 0; i < 20; ++i) {
        AddFill(root, {{0, 0}, {800, 400}}, navy);
        const Ref<Image> image = AddFill(root, {{0, 0}, {800, 400}}, white);
        image->SetSprite(Sprite::FromPixels(halves));
        image->SetFit(Fit::Within);
    }
    AddFill(root, {{500, 0}, {100, 100}}, white);
    EXPECT_THAT(At({400, 350}), Is(red));
    EXPECT_THAT(At({400, 50}), Is(green));
    EXPECT_THAT(At({100, 200}), Is(navy));
    EXPECT_THAT(At({550, 50}), Is(white));
}

TEST_F(DrawingTest, LettersAreDrawnInTheColoursOfTheirTags) {
    const Ref<Text> text = AddEmpty(root, "text", {{0, 0}, {1080, 1000}}).Add<Text>();
    text->SetFontSize(700);
    text->SetWeight(600);
    text->SetColor(navy);
    text->SetText("l<color=#DC3545>l");
    EXPECT_THAT(At({105, 500}), Is(navy));
    EXPECT_THAT(At({205, 500}), Is(ground));
    EXPECT_THAT(At({310, 500}), Is(red));
}

TEST_F(DrawingTest, AnIdleScreenDrawsNothing) {
    const Ref<Image> image = AddFill(root, {{0, 0}, {400, 400}}, navy);
    Element& offScreen = AddBox(root, "off the screen", {{2000, 0}, {100, 100}});
    Step(2);
    const int drawn = window.FramesDrawn();
    offScreen.SetAlpha(.5f);
    Step(30);
    EXPECT_EQ(window.FramesDrawn(), drawn);
    image->SetEnabled(false);
    Step(30);
    EXPECT_EQ(window.FramesDrawn(), drawn + 1);
}

TEST_F(DrawingTest, AfterSmallChangesTheWindowShowsWhatAWholeDrawingWould) {
    AddFill(root, {{100, 100}, {800, 800}}, green.WithAlpha(.5f))->SetRadius(200);
    const Ref<Text> text = AddEmpty(root, "text", {{100, 300}, {800, 400}}).Add<Text>();
    text->SetFontSize(120);
    text->SetColor(navy);
    const Ref<Image> spinner = AddFill(root, {{50, 700}, {200, 200}}, red.WithAlpha(.5f));
    for (int frame = 0; frame < 12; ++frame) {
        if (frame % 3 == 0) text->SetText(std::string(12 - frame, 'x'));
        if (frame % 4 == 1) spinner->SetEnabled(!spinner->IsEnabled());
        spinner->On().SetLocalEulerAngles({0, 0, float(frame) * 20});
        spinner->On().SetShift({float(frame) * -9, float(frame) * 40});
        Step();
    }
    spinner->SetEnabled(true);
    const Picture patched = window.Capture();
    for (const int width : {200, 270}) screen.Resize(width, 2 * width), Step();
    const auto isClose = [](int a, int b) { return std::abs(a - b) <= 2; };
    EXPECT_TRUE(std::ranges::equal(patched.Rgba(), window.Capture().Rgba(), isClose));
}

TEST_F(DrawingTest, AnUprightScreenIsDrawnAndTappedInTheMiddleOfASidewaysWindow) {
    screen.Resize(400, 200);
    screen.SetOrientation(Orientation::Portrait);  // 100 pixels wide, from 150 on
    const Ref<Image> page = AddFill(root, {{0, 0}, {1080, 2160}}, white);
    const Ref<Image> mark = AddFill(root, {{-500, 0}, {1040, 1080}}, navy);
    Step();
    mark->SetColor(red);
    const Picture picture = window.Capture();
    EXPECT_THAT(picture.At(175, 150), Is(red));
    EXPECT_THAT(picture.At(225, 150), Is(white));
    for (const int beside : {140, 260})
        EXPECT_THAT(picture.At(beside, 150), testing::Not(testing::AnyOf(Is(red), Is(white), Is(navy))));

    int dismissals = 0;
    page->On().Add<Button>()->tapped.Add([&] { ++dismissals; });
    for (const int x : {140, 175}) {
        SDL_Event press{SDL_MOUSEBUTTONDOWN};
        press.button.button = SDL_BUTTON_LEFT, press.button.x = x, press.button.y = 150;
        TakeWindowEvent(press);
        Step();
        EXPECT_EQ(input.IsPointerHeld(), x == 175);
    }
    EXPECT_LT(Distance(input.PointerPosition(), Vector2{270, 540}), 1);
    EXPECT_EQ(dismissals, 1) << "by the press beside the screen; the other has not ended";

    AddFill(root, {{0, 0}, {1080, 2160}}, navy.WithAlpha(.5f));
    EXPECT_THAT(window.Capture().At(140, 150), Is(Lerp(picture.At(140, 150), navy, .5f))) << "under the same shade";
}

TEST_F(DrawingTest, TheRoomLiesBelowWithItsOwnCanvasesAndIsLiveInARawImage) {
    AddCamera(white);
    const Ref<GameObject> room = world.Root().AddChild("room");
    Element& sign = AddCanvas("sign");
    sign.Find<Canvas>()->SetInWorld(true);
    sign.SetPlace({.sizeDelta = {400, 400}});
    sign.SetParent(*room);
    sign.SetLocalPosition({.5f, 1, 3});
    sign.SetLocalScale({.001f, .001f, .001f});
    AddFill(sign, {{0, 200}, {400, 200}}, navy);  // its upper half

    const Ref<Camera> second = AddCamera(white);
    second->targetTexture = MakeShared<RenderTexture>(135, 270);
    AddEmpty(root, "preview", {{0, 0}, {540, 1080}}).Add<RawImage>()->SetTexture(second->targetTexture);
    Step(2);
    EXPECT_THAT(At({790, 1630}), Is(navy));
    EXPECT_THAT(At({790, 1530}), testing::Not(Is(navy)));
    EXPECT_THAT(At({395, 815}), Is(navy));

    room->SetLocalScale({-1, 1, 1});
    Step(2);
    EXPECT_THAT(At({290, 1630}), Is(navy));
    EXPECT_THAT(At({145, 815}), Is(navy));
    sign.Destroy();
    Step(2);
    EXPECT_THAT(At({290, 1630}), testing::Not(Is(navy)));
}

}  // namespace
}  // namespace engine
