/*
 * Moves scroll views and a pager by finger, wheel, scrollbar and code, and checks where they come
 * to rest. A drag sets the offset directly, the release may throw the content on, and an offset
 * beyond the ends is brought back over the next frames. The tests therefore let time pass before
 * they compare, mostly with a tolerance. Taps and page events are recorded along the way to show
 * that a movement is not also taken for something else.
 */
#include "engine/input/WindowEvents.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pager.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/support/InterfaceTest.h"

#include <SDL2/SDL_events.h>

namespace engine {
namespace {

using testing::ElementsAre;

/// A window of 1000 x 1000 on a content that is 5000 long and counts its taps.
class ScrollViewTest : public test::InterfaceTest {
public:
    // The content hangs from the window's top, so its offset is 0 there and 5000 - 1000 = 4000 at
    // the end. Its button covers the whole content, which shows whether a touch got through as a
    // tap.
    ScrollViewTest() {
        Clip(window);
        content.SetPlace({.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0, 1}, .sizeDelta = {0, 5000}});
        content.Add<Button>()->tapped.Add([this] { ++taps; });
        view->content = &content;
    }
    Element& window = AddBox(root, "window", {{0, 0}, {1000, 1000}});
    Element& content = AddBox(window, "content", {});
    Ref<ScrollView> view = window.Add<ScrollView>();
    int taps = 0;
};

TEST_F(ScrollViewTest, ThrownItRunsOnAndATouchOnlyStopsIt) {
    Pull({500, 200}, {0, 240});
    EXPECT_NEAR(view->Offset(Y), 240, 1);
    LetGo();
    Step(10);
    // Read just before the touch and compared exactly below: the press has to stop the content
    // before it moves another step. That tap is used up by stopping and does not reach the button.
    const double caught = view->Offset(Y);
    EXPECT_GT(caught, 500);
    TapAt({500, 500});
    Pass(1);
    EXPECT_EQ(view->Offset(Y), caught);
    EXPECT_EQ(taps, 0);
    TapAt({500, 500});
    EXPECT_EQ(taps, 1);
}

// Speed counts at the moment of release. After .3 seconds of rest there is none left, though the
// finger moved fast before.
TEST_F(ScrollViewTest, AFingerThatRestsThrowsNothing) {
    Pull({500, 200}, {0, 240});
    Pass(.3);
    LetGo();
    Pass(1);
    EXPECT_NEAR(view->Offset(Y), 240, 1);
}

// The pull goes against the start of the content, which gives way but returns to 0 after the
// release.
TEST_F(ScrollViewTest, ItComesBackFromBeyondItsEndsAndToRest) {
    Pull({500, 800}, {0, -300});
    EXPECT_LT(view->Offset(Y), -100);
    LetGo();
    Pass(1);
    EXPECT_NEAR(view->Offset(Y), 0, .3);

    view->SetOffset(Y, 4000);
    // The content is now 1500 long and its end is at 500, far below the offset of 4000. It has to
    // come back without having been touched.
    content.SetSizeDelta({0, 1500});
    Pass(1);
    EXPECT_NEAR(view->Offset(Y), 500, .3);
    // A spring that creeps closer by ever smaller steps would keep changing the picture. After a
    // second it must stand still.
    const uint32_t looks = Element::Looks();
    Pass(1);
    EXPECT_EQ(Element::Looks(), looks);
}

// One notch moves 240, so two move 480. The view uses the turn up, so that nothing else reads it
// as well, and no touches are made out of it.
TEST_F(ScrollViewTest, OverItTheWheelScrollsAndMakesNoPinch) {
    input.Move({500, 500});
    input.TurnWheel(-2);
    Step();
    EXPECT_EQ(input.Wheel(), 0);
    EXPECT_TRUE(input.Touches().empty());
    Pass(1);
    EXPECT_NEAR(view->Offset(Y), 480, 1);
}

// The strip lies at the bottom of the window, under the pointer. The larger part of a turn decides
// its direction: 2 against .1 moves the row by 480 and leaves the page alone. An upright turn over
// the strip passes on to the page, which is why that ends at 240. A sideways turn over the page
// itself moves nothing.
TEST_F(ScrollViewTest, ASidewaysTurnOfTheWheelMovesTheStripAndAnUprightOneThePage) {
    Element& strip = AddBox(content, "strip", {{0, 4000}, {1000, 200}});
    const Ref<ScrollView> row = strip.Add<ScrollView>();
    row->content = &AddBox(strip, "cards", {{0, 0}, {3000, 200}});
    row->horizontal = true, row->vertical = false;
    input.Move({500, 100});
    for (const Vector2 notches : {Vector2{2, .1f}, {0, -1}}) {
        SDL_Event turn{SDL_MOUSEWHEEL};
        turn.wheel.preciseX = notches.x, turn.wheel.preciseY = notches.y;
        TakeWindowEvent(turn);
        Pass(1);
    }
    EXPECT_NEAR(row->Offset(X), 480, 1);
    EXPECT_NEAR(view->Offset(Y), 240, 1);
    input.Move({500, 900});
    input.TurnWheel(0, 1), Pass(1);
    EXPECT_NEAR(view->Offset(Y), 240, 1);
    EXPECT_TRUE(input.Touches().empty());
}

// The bar runs the other way from the offset: 1 at the top and 0 at the end, so 1000 of 4000 gives
// .75. Its handle is the share in sight, 1000 / 5000 = .2.
TEST_F(ScrollViewTest, ItsBarAndItsListenersFollowAContentThatCodeMovesAndTheOtherWayRound) {
    const Ref<Scrollbar> bar = view->verticalBar = root.AddElement("bar")->Add<Scrollbar>();
    std::vector<float> heard;
    view->valueChanged.Add([&](Vector2 at) { heard.push_back(at.y); });
    content.SetAnchoredPosition({0, 1000});
    Step(3);
    EXPECT_EQ(bar->Value(), .75f);
    EXPECT_EQ(bar->HandleSize(), .2f);
    bar->SetValue(0);
    Step(3);
    EXPECT_EQ(content.AnchoredPosition().y, 4000);
    // One call for each change, although view and bar set each other: neither may answer the
    // other's update with a further one.
    EXPECT_THAT(heard, ElementsAre(.75f, 0));
}

// The target of 9000 is cut to the end at 4000. The second glide comes while the first is under
// way and is dropped, otherwise the view would end at 0.
TEST_F(ScrollViewTest, AGlideIsNotDisturbedByASecondOne) {
    view->GlideTo(Y, [] { return 9000; }, 1);
    Pass(.5);
    view->GlideTo(Y, [] { return 0; }, 1);
    Pass(2);
    EXPECT_EQ(view->Offset(Y), 4000);
}

// The box lies at the very end of the content, out of sight until the offset is 4000. It has no
// handler, so its tap goes up to the content's button.
TEST_F(ScrollViewTest, TheHandScrollsToWhatItTaps) {
    AddBox(content, "last", {{0, 0}, {1000, 100}});
    hand::Tap("last");
    EXPECT_EQ(view->Offset(Y), 4000);
    EXPECT_EQ(taps, 1);
}

/// Three pages of 1000 x 1000, named by their places at first.
class PagerTest : public test::InterfaceTest {
public:
    PagerTest() {
        pager->content = &AddEmpty(pager->On(), "content", {{0, 0}, {1000, 1000}});
        pager->pagination = root.AddElement("dots");
        pager->dot = root.AddElement("dot");
        pager->dot->Add<Toggle>();
        page->SetActive(false);
        // The same page goes in three times, so Insert has to add a copy. The callbacks are added
        // after this, which keeps the building out of the record.
        for (int i = 0; i < 3; ++i) pager->Insert(*page, i)->name = std::to_string(i);
        pager->pageSelecting.Add([this] { heard += "selecting "; });
        pager->pageSelected.Add([this](int index) { heard += fmt::format("selected {} ", index); });
        pager->pageChanging.Add([this](int) { heard += "changing "; });
        pager->pageChanged.Add([this](int index) { heard += fmt::format("changed {}", index); });
    }
    // Goes by the exact place, so a page that is still moving or stopped slightly off is reported
    // as none.
    std::string InSight() const {
        for (const Ref<Element>& each : pager->Pages())
            if (Where(*each) == "0 0 1000 1000") return each->name;
        return "none";
    }
    std::string Dots() const {
        std::string dots;
        // Hidden toggles are included so that the dots can be read while the pager is inactive.
        for (const auto& toggle : pager->pagination->FindAllInChildren<Toggle>(Hidden::Include))
            dots += toggle->IsOn() ? 'O' : '.';
        return dots;
    }
    Ref<Pager> pager = AddBox(root, "pager", {{0, 0}, {1000, 1000}}).Add<Pager>();
    Ref<Element> page = root.AddElement("page");
    std::string heard;
};

// The cases follow on from each other. After a rest the nearest page wins, so 300 of 1000 goes
// back and 600 goes on. Without a rest 120 is enough to turn the page. On the last page the flick
// has nowhere to go, and then, as with the one that goes back, selected comes without changing and
// changed.
TEST_F(PagerTest, SnapsToTheNearestPageOrTheOneFlickedIn) {
    const struct {
        float way;
        double rests;
        const char *inSight, *heard;
    } cases[]{{-300, .3, "0", "selecting selected 0 "},
              {-600, .3, "1", "selecting selected 1 changing changed 1"},
              {-120, 0, "2", "selecting selected 2 changing changed 2"},
              {-600, 0, "2", "selecting selected 2 "}};
    for (const auto& [way, rests, inSight, expected] : cases) {
        heard.clear();
        Pull({900, 500}, {way, 0});
        Pass(rests);
        LetGo();
        Pass(1);
        EXPECT_EQ(InSight(), inSight) << way;
        EXPECT_EQ(heard, expected);
    }
    EXPECT_EQ(Dots(), "..O");
}

// Five quarters make one notch and turn one page, not two. The quarter left over must not be set
// against the next notch, which has to turn a whole page back.
TEST_F(PagerTest, TheWheelTurnsAPageANotchAlsoInSmallParts) {
    input.Move({500, 500});
    for (int part = 0; part < 5; ++part) input.TurnWheel(0, .25f), Step();
    Pass(1);
    EXPECT_EQ(InSight(), "1");
    input.TurnWheel(0, -1), Pass(1);
    EXPECT_EQ(InSight(), "0");
}

TEST_F(PagerTest, WhatIsAddedOrRemovedCountsAtOnceAlsoWhileHidden) {
    pager->Owner().SetActive(false);
    pager->GoToAtOnce(1);
    // A page put in front of the current one shifts its index from 1 to 2, but the page in sight
    // stays the same.
    pager->Insert(*page, 0);
    EXPECT_EQ(InSight() + Dots(), "1..O.");
    // There is no page 9, so nothing may happen. The next call removes a page before the current
    // one, and the last removes the current one itself, whose place page 2 takes.
    pager->Remove(9);
    pager->Remove(0);
    pager->Remove(1);
    EXPECT_EQ(InSight() + Dots(), "2.O");
    pager->Clear();
    // With no pages left, the request must not move the current index away from 0.
    pager->GoTo(3);
    EXPECT_EQ(pager->PageCount(), 0);
    EXPECT_EQ(pager->CurrentPage(), 0);
    EXPECT_EQ(Dots(), "");
}

}  // namespace
}  // namespace engine
