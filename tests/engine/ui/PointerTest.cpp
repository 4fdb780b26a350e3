/*
 * Sends presses, drags and taps through the interface and checks who hears of them. A point is
 * first matched to the topmost element that takes taps, through clipping, scaling, sorting and
 * cameras; the press then goes up from that element to the nearest one with a handler, and
 * movement decides whether it ends as a tap, a drag or a scroll. Listener and Handle record what
 * reaches them, and Button counts through its callbacks. Time matters as much as place, so the
 * tests step frames or let seconds pass between events.
 */
#include "engine/pictures/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Hand.h"
#include "engine/ui/PointerRouter.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tests/support/InterfaceTest.h"

namespace engine {
namespace {

/// Writes down what it is told.
class Listener : public Component, public IPressHandler, public ITapHandler {
public:
    // Each call adds a word and a space, so one comparison checks both which calls came and their
    // order. Tests that use a listener twice must empty it in between.
    std::string heard;
    void OnPointerDown(const PointerEvent&) override { heard += "down "; }
    void OnPointerUp(const PointerEvent&) override { heard += "up "; }
    void OnPointerLeave(const PointerEvent&) override { heard += "leave "; }
    void OnTap(const PointerEvent&) override { heard += "tap "; }
};

class Handle : public Component, public IDragHandler {
public:
    // The sum of the steps, which should equal the finger's whole way if no movement gets lost
    // when the drag begins.
    Vector2 moved;
    bool isHeld = false;
    void OnDragBegin(const PointerEvent&) override { isHeld = true; }
    void OnDrag(const PointerEvent& event) override { moved += event.delta; }
    void OnDragEnd(const PointerEvent&) override { isHeld = false; }
};

class PointerTest : public test::InterfaceTest {
public:
    static std::string NameAt(Vector2 point) { return ElementAt(point) ? ElementAt(point)->name : "nothing"; }
};

// The child reaches from 250 to 450 across and so sticks out of its parent, which ends at 300. The
// point 280, 120 lies in all three boxes, while 400, 120 lies in the child and the lowest box.
TEST_F(PointerTest, TheTopmostElementThatTakesTapsIsFound) {
    AddBox(root, "below", {{0, 0}, {500, 500}});
    Element& above = AddBox(root, "above", {{100, 100}, {200, 200}});
    AddBox(above, "sticking out", {{150, 0}, {200, 50}});
    EXPECT_EQ(NameAt({150, 150}), "above");
    EXPECT_EQ(NameAt({400, 120}), "sticking out");
    EXPECT_EQ(NameAt({600, 600}), "nothing");
    EXPECT_EQ(ElementsAt({280, 120}).size(), 3u);

    // Clipping cuts the child's taps at the parent's edge as it cuts the picture, so 400, 120 now
    // falls through to the box below.
    Clip(above);
    EXPECT_EQ(NameAt({400, 120}), "below");
    above.Find<Image>()->SetEnabled(false);
    EXPECT_EQ(NameAt({150, 150}), "below");
    EXPECT_EQ(NameAt({280, 120}), "sticking out") << "the children of a disabled image stay";
    // The group lets taps through for the element and its children alike, so the child no longer
    // counts either.
    above.Add<CanvasGroup>()->blocksTaps = false;
    EXPECT_EQ(NameAt({280, 120}), "below");
}

// The plan turns and scales about its middle at 500, 400. Mirrored and doubled in height, the room
// that was at 300 to 400 across lies at 600 to 700 across and 200 to 600 up. A quarter turn then
// takes it to 300 to 700 across and 500 to 600 up, where 320, 550 hits it.
TEST_F(PointerTest, TapsFollowScalingMirroringAndTurning) {
    Element& plan = AddEmpty(root, "plan", {{300, 300}, {400, 200}});
    AddBox(plan, "left room", {{0, 0}, {100, 200}});
    plan.SetLocalScale({-1, 2, 1});
    EXPECT_EQ(NameAt({650, 580}), "left room");
    EXPECT_EQ(NameAt({350, 400}), "nothing");
    plan.SetLocalEulerAngles({0, 0, 90});
    EXPECT_EQ(NameAt({320, 550}), "left room");
    // A scale of zero cannot be inverted to bring the point into the plan's own space. The search
    // has to find nothing there instead of working with infinite numbers.
    plan.SetLocalScale({0, 0, 1});
    EXPECT_EQ(NameAt({500, 400}), "nothing");
}

// The overlay has no handler, yet it stops the press because it lies on top. A Canvas on the
// control with a higher sorting order lifts it above the other canvas, and destroying that Canvas
// puts it back below. The listener therefore hears one tap out of two.
TEST_F(PointerTest, ALiftedControlIsTappedThroughAnOverlay) {
    Element& control = AddBox(root, "control", {{0, 0}, {200, 200}});
    const Ref<Listener> listener = control.Add<Listener>();
    AddBox(AddCanvas("Tour"), "overlay", {{0, 0}, {1080, 2160}});
    EXPECT_THAT([] { hand::Tap("control"); },
                testing::ThrowsMessage<std::runtime_error>("control is covered by Tour/overlay"));

    const Ref<Canvas> lift = control.Add<Canvas>();
    lift->SetOverridesSorting(true);
    lift->SetSortingOrder(1);
    TapAt({100, 100});
    lift->Destroy();
    TapAt({100, 100});
    EXPECT_EQ(listener->heard, "down up tap ");
}

// The camera sees 2 * 2.16 = 4.32 metres over a height of 2160. The sign is half a metre right of
// the middle, at 540 + 250 = 790, and 200 * .001 = .2 metres wide, so it covers 740 to 840.
TEST_F(PointerTest, ACanvasInTheWorldIsTappedThroughTheCameraThatSeesIt) {
    const Ref<Camera> camera = Spawn<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = 2.16f;  // 500 units a metre
    const Ref<GameObject> room = world.Root().AddChild("room");
    Element& sign = AddCanvas("sign");
    sign.Find<Canvas>()->SetInWorld(true);
    sign.SetPlace({.sizeDelta = {200, 200}});
    sign.SetParent(*room);
    sign.layer = 9;
    sign.SetLocalPosition({.5f, 0, 3});
    sign.SetLocalScale({.001f, .001f, .001f});
    sign.Add<Image>();
    EXPECT_EQ(NameAt({790, 1080}), "sign");
    EXPECT_EQ(NameAt({850, 1080}), "nothing");

    // Mirroring the room takes the sign to 540 - 250 = 290. The hand has to work out the same
    // point in the other direction, from element to screen.
    room->SetLocalScale({-1, 1, 1});
    EXPECT_EQ(NameAt({290, 1080}), "sign");
    EXPECT_LT(Distance(hand::Reach("sign"), {290, 1080}), 1);
    // An element whose layer the camera leaves out cannot be seen through it, and so cannot be
    // tapped either.
    camera->cullingMask = ~LayerMask::Only(9);
    EXPECT_EQ(NameAt({290, 1080}), "nothing");
}

// The content's top meets the window's, so the card covers 400 to 600 both ways and the press
// lands in its middle. A way of 60 stays on the card, while 300 leaves it. Without a list the
// slide brings a leave before the up; with one, the scroll takes the press over and ends it
// without a tap. An element that drags itself keeps both the drag and the tap.
TEST_F(PointerTest, APressEndsAsItsWayDecides) {
    const struct {
        const char* what;
        bool isInList, dragsItself;
        Vector2 way;
        const char* heard;
    } cases[]{
        {"a shaky tap", true, false, {0, 9}, "down up tap "},
        {"the list takes the drag", true, false, {0, 60}, "down up "},
        {"across the list", true, false, {60, 0}, "down up tap "},
        {"it drags itself", true, true, {0, 60}, "down up tap "},
        {"it slides off", false, false, {0, 300}, "down leave up "},
    };
    for (const auto& [what, isInList, dragsItself, way, heard] : cases) {
        // Clears the elements of the case before, which would otherwise lie under the new ones.
        root.DestroyChildren();
        Element& window = AddEmpty(root, "window", {{0, 0}, {1000, 1000}});
        Element& content = AddEmpty(window, "content", {{0, -2000}, {1000, 3000}});
        if (isInList) window.Add<ScrollView>()->content = &content;
        Element& card = AddEmpty(content, "card", {{400, 2400}, {200, 200}});
        AddBox(card, "picture", {{}, {200, 200}});  // has no handler: the press goes up to the card
        const Ref<Listener> listener = card.Add<Listener>();
        const Ref<Handle> handle = dragsItself ? card.Add<Handle>() : nullptr;
        Pull({500, 500}, way, 3);
        LetGo();
        EXPECT_EQ(listener->heard, heard) << what;
        if (handle) EXPECT_EQ(handle->moved, way);
    }
}

// Finger 0 stands for the mouse here and 1 for a touch. A touch may stray 16 units and still tap,
// where the mouse already scrolls. Content of 500 fits into the window and cannot scroll, yet a
// touch that moves 60 along the list loses its tap, as it was meant as a scroll. Movement across
// the list costs neither of them the tap.
TEST_F(PointerTest, AFingerMayRollAndMeansNoTapWhereItHasTriedToScroll) {
    Element& window = AddEmpty(root, "window", {{0, 0}, {1000, 1000}});
    Element& content = AddBox(window, "content", {});
    window.Add<ScrollView>()->content = &content;
    const Ref<Listener> listener = content.Add<Listener>();
    const struct {
        float length;
        Vector2 way;
        const char *finger, *mouse;
    } cases[]{{3000, {0, 16}, "down up tap ", "down up "},
              {3000, {0, 30}, "down up ", "down up "},
              {500, {0, 60}, "down up ", "down up tap "},
              {500, {60, 0}, "down up tap ", "down up tap "}};
    for (const auto& [length, way, byFinger, byMouse] : cases)
        for (const int finger : {0, 1}) {
            // Besides setting the length, this takes the content back to its top, which the run
            // before may have scrolled away. Hanging from the top, even the short content covers
            // 500 to 1000, so the press at 800 hits it.
            content.SetPlace({.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0, 1}, .sizeDelta = {0, length}});
            input.PressFinger(finger, {500, 800}), Step();
            input.MoveFinger(finger, Vector2{500, 800} + way), Step(2);
            // The second that passes lets a thrown list come to rest before the next run begins.
            input.ReleaseFinger(finger), Pass(1);
            // Reads and empties the record in one step, so the next run starts with nothing heard.
            EXPECT_EQ(std::exchange(listener->heard, ""), finger ? byFinger : byMouse) << length << " " << way.y;
        }
}

// While the first finger has moved a short time ago, a second one gets nothing. Once it has rested
// for longer, its press ends without a tap and the second finger works normally. The limit lies
// between the two waits: .3 seconds are too few, .6 and a few frames are enough.
TEST_F(PointerTest, AFingerThatRestsGivesWayToTheOtherHand) {
    const Ref<Listener> card = AddBox(root, "card", {{0, 0}, {1000, 1000}}).Add<Listener>();
    const Ref<Handle> handle = card->Owner().Add<Handle>();
    int taps = 0;
    AddBox(root, "button", {{0, 1000}, {1000, 500}}).Add<Button>()->tapped.Add([&] { ++taps; });
    for (const bool isRoom : {false, true}) {
        taps = 0;
        input.SetMultiTouch(isRoom);
        // The move starts a drag on the handle, so the test can tell whether the first finger
        // still holds it.
        input.PressFinger(1, {100, 100}), input.MoveFinger(1, {200, 100}), Pass(.3);
        const auto tapAt = [](Vector2 at) { input.PressFinger(2, at), input.ReleaseFinger(2); };
        tapAt({500, 1200}), Step(4);
        EXPECT_TRUE(taps == 0 && handle->isHeld) << "the first is at work";
        Pass(.3);
        tapAt({500, 1200}), Step(4);
        tapAt({500, 1200}), Step(4);
        EXPECT_EQ(taps, 2);
        EXPECT_FALSE(handle->isHeld);
        EXPECT_EQ(std::exchange(card->heard, ""), "down up ");
        tapAt({500, 500}), Step(4);
        // With multi-touch on, a second finger on the card beside the resting one is not a tap,
        // though the button above was tapped in both modes.
        EXPECT_EQ(std::exchange(card->heard, ""), isRoom ? "" : "down up tap ") << "two fingers pinch in a room";
        // This release must bring the card nothing more. In the second round a late call would
        // show up in front of the expected words.
        input.ReleaseFinger(1), Step(2);
    }
}

TEST_F(PointerTest, AButtonIsTappedOrLongPressedButNotBoth) {
    const Ref<Button> button = AddBox(root, "button", {{0, 0}, {200, 200}}).Add<Button>();
    std::string heard;
    button->tapped.Add([&] { heard += "tap "; });
    button->longPressed.Add([&] { heard += "long "; });
    for (const double seconds : {.6, .6, 1.1}) {  // the first press's second is over during the next one
        input.Press({100, 100});
        Pass(seconds);
        LetGo();
    }
    EXPECT_EQ(heard, "tap tap long ");
}

// The button lies on a card with a listener of its own. A disabled button must not pass the tap up
// to that card, or tapping a greyed control would set off what is behind it.
TEST_F(PointerTest, AControlThatIsNotInteractableSwallowsItsTap) {
    Element& card = AddBox(root, "card", {{0, 0}, {400, 400}});
    const Ref<Listener> behind = card.Add<Listener>();
    const Ref<Button> button = AddBox(card, "button", {{0, 0}, {200, 200}}).Add<Button>();
    int taps = 0;
    button->tapped.Add([&] { ++taps; });
    button->SetInteractable(false);
    TapAt({100, 100});
    // With the button itself enabled again, the second tap tests the group on root alone.
    button->SetInteractable(true);
    root.Add<CanvasGroup>()->isInteractable = false;
    TapAt({100, 100});
    EXPECT_EQ(taps, 0);
    EXPECT_EQ(behind->heard, "");
}

// The pull makes the router hold both a press and a drag on the card, and the tap's callback then
// destroys the card while the release is still being handled.
TEST_F(PointerTest, AHandlerMayDestroyWhatIsPressed) {
    Element& card = AddBox(root, "card", {{0, 0}, {400, 400}});
    card.Add<Handle>();
    card.Add<Button>()->tapped.Add([&card] { card.DestroyNow(); });
    Pull({100, 100}, {50, 0});
    LetGo();
    EXPECT_EQ(root.ChildCount(), 0);

    Element& row = AddBox(root, "row", {{0, 0}, {400, 400}});
    row.Add<Handle>();
    row.Add<Button>();
    // Here the element goes between two events. The later move and release still refer to a press
    // whose target is gone, and the test passes if they run through without touching it.
    Pull({100, 100}, {50, 0});
    row.DestroyNow();
    input.Move({300, 100});
    LetGo();
    Step();
}

// The first click hides the arrow, so the second of a double click would land on the button below.
// It is dropped when it comes soon after, near the same spot, and on something that did not take
// the first.
TEST_F(PointerTest, WhatAClickUncoversDoesNotGetTheSecondOfADoubleClick) {
    pointerRouter.mindsDoubleClicks = true;
    int tapsBelow = 0;
    AddBox(root, "below", {{0, 0}, {400, 400}}).Add<Button>()->tapped.Add([&] { ++tapsBelow; });
    Element& arrow = AddBox(root, "arrow", {{0, 0}, {400, 400}});
    arrow.Add<Button>()->tapped.Add([&] { arrow.SetActive(false); });

    TapAt({100, 100}), TapAt({104, 100});
    EXPECT_EQ(tapsBelow, 0);
    // Half a second is long enough for the next tap to count as a new one, so the parts of the
    // test do not affect each other.
    Pass(0.5);
    TapAt({100, 100}), TapAt({100, 100});
    EXPECT_EQ(tapsBelow, 2) << "a control that stays gets both";

    Pass(0.5);
    arrow.SetActive(true);
    // The two taps are 200 apart. The first hides the arrow, and the second reaches the button
    // below and raises the count from 2 to 3.
    TapAt({100, 100}), TapAt({300, 100});
    EXPECT_EQ(tapsBelow, 3) << "a quick tap elsewhere is meant";

    Element& popup = AddBox(root, "popup", {{500, 0}, {100, 100}});
    popup.Add<Button>()->tapped.Add([&popup] { popup.Destroy(); });
    // No box lies under the popup, so the second press hits no element. It must still be known as
    // stray, though the popup that took the first is destroyed.
    TapAt({550, 50}), TapAt({550, 50});
    EXPECT_TRUE(pointerRouter.IsPressStray())
        << "the room gets none either, when nothing is left of what took the first";
}

// A finger is less exact than a mouse, so taps 60 apart still count as one place. That alone drops
// nothing: both keys were there before the first tap and both get theirs. When the first tap takes
// away a cover, the second falls on a key that has just come to light and is dropped.
TEST_F(PointerTest, TheSecondTapOfAFingerMayLieBesideTheFirst) {
    pointerRouter.mindsDoubleClicks = true;
    const auto tapAt = [this](Vector2 at) { input.PressFinger(1, at), Step(2), input.ReleaseFinger(1), Step(2); };
    int taps = 0;
    const auto count = [&] { ++taps; };
    for (const float left : {0.f, 100.f}) AddBox(root, "key", {{left, 0}, {100, 100}}).Add<Button>()->tapped.Add(count);
    tapAt({70, 50}), tapAt({130, 50});
    EXPECT_EQ(taps, 2) << "nothing has come there meanwhile";

    Pass(0.5);
    Element& cover = AddBox(root, "cover", {{0, 0}, {200, 100}});
    cover.Add<Button>()->tapped.Add([&] { cover.SetActive(false); });
    tapAt({70, 50}), tapAt({130, 50});
    EXPECT_EQ(taps, 2);
}

// A path without quotes goes by names, and "Card" also matches "Card-See", which makes that the
// second card; counting starts at 1. Quoted parts go by the text shown, without its tags, and may
// contain a slash. Reach gives the middle of what was found: 300 + 100 = 400 for the second card's
// text.
TEST_F(PointerTest, TheHandFindsElementsByPathNumberAndText) {
    for (const float left : {0.f, 300.f}) {
        Element& card = AddBox(root, left == 0 ? "Card" : "Card-See", {{left, 0}, {200, 200}});
        card.AddElement("Name")->Add<Text>()->SetText(left == 0 ? "<b>Sofa</b>" : "Lamp / shade");
    }
    EXPECT_EQ(hand::Read("Root/Card#2/Name"), "Lamp / shade");
    EXPECT_EQ(hand::Reach("Card/\"Lamp / shade\""), (Vector2{400, 100}));
    EXPECT_EQ(hand::Reach("\"Sofa\""), (Vector2{100, 100}));
    EXPECT_EQ(hand::Find("Card#3"), nullptr);
    root.SetActive(false);
    EXPECT_THROW(hand::Tap("Card"), std::runtime_error);
}

}  // namespace
}  // namespace engine
