/*
 * Feeds raw events of mouse, fingers, wheel and keys into the input, steps the frames and checks
 * what a game would see in each of them. Events wait in a queue and are spread over frames, so
 * that a press, its moves and its release are not lost within one; most tests read this off the
 * words that Watch makes. A storm of random events looks for states that never settle. The last
 * tests turn the screen, resize the window and open addresses.
 */
#include "engine/input/Desktop.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"
#include "engine/ui/Button.h"
#include "tests/support/InterfaceTest.h"

#include <random>

namespace engine {
namespace {

// What the tests share: Watch writes down the phases frame by frame, and Spread measures a pinch
// of the wheel.
class InputTest : public test::InterfaceTest {
public:
    /// A word for each frame: a letter for the phase of each touch, and a mark while the pointer goes down (v), is held
    /// (_) or goes up (^).
    std::string Watch(int frames) {
        List<std::string> words;
        for (int i = 0; i < frames; ++i) {
            Step();
            std::string& word = words.emplace_back();
            // The letters stand in the order of the enum's values and must follow it if that order
            // changes.
            for (const Touch& touch : input.Touches()) word += "BMSE"[int(touch.phase)];
            // Going down comes before going up, and both before held, so a frame bears one mark at
            // most.
            word += input.PointerWentDown() ? "v" : input.PointerWentUp() ? "^" : input.IsPointerHeld() ? "_" : "";
        }
        return Trim(Join(words, " "));
    }
    /// By how much two touches move apart until they have ended.
    float Spread() {
        float spread = 0;
        const auto isOver = [&] {
            // The condition does the adding too, so the sum counts on StepUntil asking once for
            // each frame.
            if (const auto& touches = input.Touches(); touches.size() == 2)
                spread += touches[1].delta.x - touches[0].delta.x;
            return input.IsSettled();
        };
        EXPECT_TRUE(StepUntil(isOver, 2));
        return spread;
    }
};

TEST_F(InputTest, EachStepOfAQuickDragIsSeenInAFrameOfItsOwn) {
    input.Press({100, 100});
    input.Move({110, 100});
    input.Move({130, 90});
    input.Release();
    input.Press({500, 500});
    EXPECT_EQ(Watch(2), "Bv M_");
    // Both moves fall into one frame and are added up: from (100, 100) by way of (110, 100) to
    // (130, 90) makes (30, -10). The release and the next press get frames of their own.
    EXPECT_EQ(input.Touches()[0].delta, (Vector2{30, -10}));
    EXPECT_EQ(Watch(3), "E^ Bv S_");
}

TEST_F(InputTest, ASecondFingerCountsOnlyWithMultiTouchAndIsNeverThePointer) {
    for (const bool isMultiTouch : {true, false}) {
        input.SetMultiTouch(isMultiTouch);
        input.PressFinger(1, {100, 100});
        input.PressFinger(2, {300, 100});
        input.MoveFinger(2, {400, 100});
        input.ReleaseFinger(2);
        input.ReleaseFinger(1);
        // With multi-touch the first finger rests while the second moves, hence SM. Without it the
        // second leaves no trace, not even a frame in which nothing moves. Frames without touches
        // at the end are trimmed away.
        EXPECT_EQ(Watch(4), isMultiTouch ? "BBv SM_ EE^" : "Bv E^");
        EXPECT_EQ(input.PointerPosition(), (Vector2{100, 100}));
    }
}

TEST_F(InputTest, TheSecondButtonMakesTwoTouchesThatPressNothing) {
    // The button covers the whole screen, so a press by either touch would be noticed.
    AddBox(root, "button", {{0, 0}, {1080, 2160}}).Add<Button>()->tapped.Add([] { ADD_FAILURE(); });
    input.SetMultiTouch(false);
    input.PressSecondButton({500, 500});
    input.Move({520, 530});
    input.ReleaseSecondButton();
    // Both touches come although multi-touch is off, and no mark follows the letters because the
    // pointer stays up.
    EXPECT_EQ(Watch(2), "BB MM");
    for (const Touch& touch : input.Touches()) EXPECT_EQ(touch.delta, (Vector2{20, 30}));
    EXPECT_EQ(Watch(2), "EE");
}

TEST_F(InputTest, WhatFollowsATouchBeginsAfterItsEnd) {
    input.PressFinger(1, {100, 100});
    input.PressFinger(2, {300, 100});
    input.ReleaseFinger(1);
    // When the first finger lifts, the second goes on as a touch but does not become the pointer:
    // the last S has no mark.
    EXPECT_EQ(Watch(3), "BBv ES^ S");
    input.ReleaseFinger(2);
    input.PressFinger(3, {100, 100});
    input.ReleaseFinger(3);
    input.PressSecondButton({500, 500});
    // The second finger ends without a mark. The third is the pointer again, and the second button
    // waits until that touch has ended, although all were sent before the first of these frames.
    EXPECT_EQ(Watch(5), "E Bv E^ BB SS");
    input.ReleaseSecondButton();
}

TEST_F(InputTest, TheWheelPinchesOverSeveralFrames) {
    input.TurnWheel(1);
    EXPECT_EQ(Watch(1), "BB");
    EXPECT_FLOAT_EQ(input.Wheel(), .1f);
    // The pinch takes one frame to begin, six to move and one to end. The two frames left over are
    // empty, which shows that nothing follows.
    EXPECT_EQ(Watch(9), "MM MM MM MM MM MM EE");

    input.TurnWheel(1);
    // The spread of one notch is the measure for the larger turns below: 20 notches must close the
    // touches 20 times as far, even if that takes several pinches.
    const float notch = Spread();
    EXPECT_GT(notch, 0);
    for (const float notches : {-20, -100}) {  // farther than two fingers can close in one go
        input.TurnWheel(notches);
        EXPECT_NEAR(Spread(), notches * notch, 1);
    }
}

TEST_F(InputTest, TheSecondButtonNeedNotWaitForTheWheel) {
    // Turns the wheel in each of 30 frames, so that it is still at work when the button goes down.
    // The button's touches are expected in the very next frame all the same.
    for (int frame = 0; frame < 30; ++frame) input.TurnWheel(-2), Step();
    input.PressSecondButton({500, 500});
    input.Move({520, 530});
    EXPECT_EQ(Watch(2), "BB MM");
    input.ReleaseSecondButton();
    EXPECT_EQ(Watch(2), "EE");
}

/// --gtest_random_seed=N makes other ones.
class InputStorm : public InputTest, public testing::WithParamInterface<int> {
public:
    /// Anything that a hand, a wheel or a touchpad can send, also without the beginning or the end that belongs to it.
    void SendSomething() {
        const Vector2 place{float(dice() % 1080), float(dice() % 2160)};
        const int finger = 1 + int(dice() % 4);
        const Key key = keys[dice() % std::size(keys)];
        // Whole notches from -100 to 99, halved up to seven times, so that a touchpad's fractions
        // come up too: 50 halved three times is 6.25.
        const float notches = float(std::ldexp(double(dice() % 200) - 100, -int(dice() % 8)));
        switch (dice() % 16) {
            case 0: return input.Press(place);
            case 1: return input.Release();
            case 2: return input.PressSecondButton(place);
            case 3: return input.ReleaseSecondButton();
            case 4: return input.PressFinger(finger, place);
            case 5: return input.ReleaseFinger(finger);
            case 6: return input.MoveFinger(finger, place);
            case 7: return input.PressKey(key);
            case 8: return input.ReleaseKey(key);
            case 9: return input.TypeText("ก");
            case 10: return input.PressBeside();
            case 11: return input.SetMultiTouch(dice() % 4 > 0);
            case 12:
            case 13: return input.Move(place);
            // Two of the sixteen numbers land here, and a quarter of these turns have a second
            // direction as well.
            default: return input.TurnWheel(notches, dice() % 4 == 0 ? notches : 0);
        }
    }
    // Lets go of everything that SendSomething can press, whether it is down or not, and allows
    // multi-touch again, which the storm may have left forbidden.
    void LetGoOfAll() {
        input.Release();
        input.ReleaseSecondButton();
        for (int finger = 1; finger <= 4; ++finger) input.ReleaseFinger(finger);
        for (const Key key : keys) input.ReleaseKey(key);
        input.SetMultiTouch(true);
    }

    static constexpr Key keys[]{Key::Control, Key::Shift, Key::Escape, Key('Z')};
    // The factor keeps the runs of different seeds apart: seed 2 gives 2001 to 2003 for the
    // parameters 1 to 3.
    std::mt19937 dice{unsigned(GetParam() + 1000 * GTEST_FLAG_GET(random_seed))};
};

TEST_P(InputStorm, SettlesAndTheNextTapAndKeyAreHeard) {
    int taps = 0;
    AddBox(root, "button", {{0, 0}, {1080, 2160}}).Add<Button>()->tapped.Add([&] { ++taps; });
    for (int storm = 0; storm < 20; ++storm) {
        // Even storms pile up all 100 events before the first frame; odd ones let up to two frames
        // pass after each event.
        const bool isAllInOneFrame = storm % 2 == 0;
        for (int event = 0; event < 100; ++event) {
            SendSomething();
            if (!isAllInOneFrame) Step(int(dice() % 3));
        }
        LetGoOfAll();
        ASSERT_TRUE(StepUntil([] { return input.IsSettled(); }, 20)) << "storm " << storm;
        // The storm may have tapped the button itself, so counting begins only once the input is
        // settled.
        taps = 0;
        Step();
        TapAt({500, 500});
        EXPECT_EQ(taps, 1) << "storm " << storm;
        input.PressKey(Key('C')), Step();
        // A Control key left hanging by the storm would turn this plain C into a shortcut.
        EXPECT_TRUE(input.KeyWentDown(Key('C')) && !input.IsKeyHeld(Key::Control)) << "storm " << storm;
        input.ReleaseKey(Key('C')), Step();
    }
}
// The end of the range is left out: the parameters are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(, InputStorm, testing::Range(1, 4));

TEST_F(InputTest, ARepeatingKeyGoesDownOnce) {
    for (const bool isFirst : {true, false}) {
        // There is no release between the two presses, as when a held key repeats; the second must
        // not count as going down.
        input.PressKey(Key::Escape);
        Step();
        EXPECT_EQ(input.KeyWentDown(Key::Escape), isFirst);
        EXPECT_TRUE(input.IsKeyHeld(Key::Escape));
    }
}

TEST_F(InputTest, AShortcutWithinOneFrameIsSeenWithItsControlKey) {
    input.PressKey(Key::Control), input.PressKey(Key('Z'));
    input.ReleaseKey(Key('Z')), input.ReleaseKey(Key::Control);
    Step();
    // All four events came before one step. The releases must wait a frame, or the shortcut would
    // be seen without its Control key.
    EXPECT_TRUE(input.KeyWentDown(Key('Z')) && input.IsKeyHeld(Key::Control));
    Step();
    EXPECT_FALSE(input.IsKeyHeld(Key::Control));
}

TEST_F(InputTest, TheScreenTurnsOnlyAsFarAsItIsAllowed) {
    using enum Orientation;
    EXPECT_TRUE(screen.Turn());
    EXPECT_EQ(screen.Size(), (Vector2{2160, 1080}));
    screen.SetOrientation(Portrait);
    EXPECT_EQ(CurrentLayout(), Layout::PhoneUpright);
    EXPECT_TRUE(screen.Turn()) << "the window may follow";
    EXPECT_FALSE(screen.Turn()) << "it is held upright";
    screen.SetOrientation(AutoRotation);
    // With both sideways ways forbidden, automatic rotation has nowhere to turn to and stays
    // upright.
    for (const Orientation way : {LandscapeLeft, LandscapeRight}) screen.AllowRotation(way, false);
    EXPECT_FALSE(screen.Turn());
    EXPECT_EQ(screen.GetOrientation(), Portrait);
}

TEST_F(InputTest, AnUprightScreenStandsInASidewaysWindowAndFillsItAgainWhenItMay) {
    // Each row has a window, its upright layout and the width of the picture at full height: 506
    // by 900 is about 9:16, 576 by 768 is 3:4 and 270 by 540 is 1:2.
    const std::tuple<int, int, Layout, int> windows[]{{1600, 900, Layout::PhoneUpright, 506},
                                                      {1024, 768, Layout::TabletUpright, 576},
                                                      {1769, 1000, Layout::TabletUpright, 750},
                                                      {800, 800, Layout::TabletUpright, 799},
                                                      {1920, 540, Layout::PhoneUpright, 270}};
    for (const auto& [width, height, upright, pixels] : windows) {
        screen.Resize(width, height);
        // Forbidden first and allowed afterwards without another Resize, so the second pass shows
        // that the permission alone fills the window again.
        for (const bool mayLie : {false, true}) {
            for (const auto way : {Orientation::LandscapeLeft, Orientation::LandscapeRight})
                screen.AllowRotation(way, mayLie);
            Step();
            EXPECT_EQ(CurrentLayout() == upright, !mayLie) << width;
            EXPECT_EQ(std::pair(display.PixelWidth(), display.PixelHeight()),
                      std::pair(mayLie ? width : pixels, height));
            EXPECT_EQ(std::pair(display.WindowWidth(), display.WindowHeight()), std::pair(width, height));
        }
    }
}

/// Half of a desktop is nearly a square, and no page that must lie sideways is laid out for one.
TEST_F(InputTest, ASidewaysScreenInAnUprightWindowIsAsWideAsATablets) {
    // Here the width is kept and the height shrinks: 540 * 9 / 16 is 303 and a fraction, and 768 *
    // 3 / 4 is 576.
    for (const auto& [width, height, pixels] :
         {std::tuple(540, 960, 303), std::tuple(768, 1024, 576), std::tuple(960, 1010, 720)}) {
        screen.Resize(width, height);
        for (const auto way : {Orientation::Portrait, Orientation::PortraitUpsideDown})
            screen.AllowRotation(way, false);
        Step();
        EXPECT_EQ(std::pair(display.PixelWidth(), display.PixelHeight()), std::pair(width, pixels));
    }
}

TEST_F(InputTest, OnlyWebMailAndTelephoneAddressesAreOpened) {
    std::vector<std::string> opened;
    // Takes the place of what would open the address, so the test starts no program and sees the
    // exact text handed over.
    addressOpener = [&](const std::string& address) { return opened.push_back(address), true; };
    for (const char* address :
         {"file:///etc/passwd", "/usr/bin/xterm", "--help", "javascript:1", "https://a.example/\n-x", ""})
        EXPECT_FALSE(OpenAddress(address)) << address;
    EXPECT_EQ(TakeErrors().size(), 6u);
    // The scheme counts in capitals too, and the rest of the address must arrive unchanged.
    EXPECT_TRUE(OpenAddress("HTTPS://a.example/?q=$(id)"));
    EXPECT_THAT(opened, testing::ElementsAre("HTTPS://a.example/?q=$(id)"));
}

}  // namespace
}  // namespace engine
