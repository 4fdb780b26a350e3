/*
 * Checks two swipe menus of the same class name, one in a namespace and one global, and the snap
 * controller that makes pages and dots on demand. The first pager is moved by real drags, the
 * promotions by elapsed time, and the snap controller by direct calls to add, remove and clear.
 * Results are read from the position of the pages, the colours of the dots and the number of
 * children.
 */
#include "core/records/PageAssets.h"
#include "earlier/core/ScreenController.h"
#include "earlier/ui/SwipeMenu.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/ui/WidgetTest.h"
#include "ui/widgets/DynamicSnapController.h"
#include "ui/widgets/SwipeMenu.h"

namespace {

// Keeps only the latest call, so "new" means that the pager has not yet touched the page.
struct TrialPage : Component, ISwipeable {
    std::string state = "new";
    void ShowContent() override { state = "shown"; }
    void HideContent() override { state = "hidden"; }
    void ClearContent() override { state = "cleared"; }
};
const engine::Known<TrialPage> known;

using Swiping = WidgetTest;

TEST_F(Swiping, ThePagerSettlesOnTheNearestPage) {
    const auto pager = Show<Zimbrel_Zaduv::SwipeMenuController>(R"(
Trial:
  is: canvas
  Zimbrel_Zaduv::SwipeMenu: { controller: ., scrollbar: Bar }
  Zimbrel_Zaduv::SwipeMenuController:
    { swipeMenu: ., contents: [A, B, C], swipeable: [A, B, C], dots: [X, Y, Z], content_panel: Pages, dot_panel: Dots,
      active_color: navy, inactive_color: pale, isContentCreated: true, isDotCreated: true }
  Window:
    is: touch
    place: fill
    ScrollView: { content: Pages, horizontal: true, vertical: false, horizontalBar: Bar }
    Pages: { is: box, place: fill, A: { is: box, TrialPage: {} }, B: { is: box, TrialPage: {} }, C: { is: box, TrialPage: {} } }
  Bar: { is: box, Scrollbar: { isVertical: false } }
  Dots: { is: box, place: top left, X: { is: fill }, Y: { is: fill }, Z: { is: fill } }
)");
    pager->ApplyPanel();
    const auto states = [&] {
        std::string all;
        for (const auto page : pager->swipeable) all += page.As<TrialPage>()->state + " ";
        return all;
    };
    const auto settledAfter = [&](float by) {
        // A leftward drag starts near the right edge so that its whole length stays on the screen:
        // 1000-700=300.
        Drag({by < 0 ? 1000.f : 80.f, 1000}, {by, 0});
        Pass(3);
        return std::lround((*this)["Pages"].OnScreen().corner.x);
    };
    // A page is 1080 wide. A pull of 400 is less than half and springs back to 0; 700 is more than
    // half and settles one page on, at -1080.
    EXPECT_EQ(settledAfter(-400), 0);
    EXPECT_EQ(settledAfter(-700), -1080);
    // Only A was left and only B was reached, so C has had no call.
    EXPECT_EQ(states(), "hidden shown new ");
    EXPECT_EQ((*this)["Y"].Find<engine::Image>()->GetColor(), pager->active_color);
    EXPECT_EQ((*this)["X"].Find<engine::Image>()->GetColor(), pager->inactive_color);

    const auto looks = engine::Element::Looks();
    Step(5);
    EXPECT_EQ(engine::Element::Looks(), looks) << "at rest nothing is drawn anew";

    pager->ResetContent();
    Step(2);
    EXPECT_EQ(states(), "cleared cleared cleared ");
    EXPECT_EQ(pager->dot_panel->ChildCount(), 0);
}

TEST_F(Swiping, ThePromotionsTurnByThemselvesUnlessTheyAreHeld) {
    // The leading colons choose the global class, here and in the YAML, where the names are quoted
    // because of them.
    const auto promotions = Show<::SwipeMenuController>(R"(
Trial:
  is: canvas
  "::ScreenController": { content_box: Slide, dot_box: Dot }
  "::SwipeMenuController": { enabled: false, swipeMenu: Pages, content_panel: Pages, dot_panel: Dots }
  Pages: { is: box, "::SwipeMenu": { scrollbar: Bar } }
  Bar: { is: box, Scrollbar: {} }
  Dots: { is: box }
  Slide: { is: picture, hidden: true, PromoteInfo: { image: . } }
  Dot: { is: fill, hidden: true }
)");
    // The component starts disabled so that its pictures are in place before it is switched on.
    promotions->promoteSO = MakeShared<PromoteSO>();
    promotions->promoteSO->images = {MakeShared<engine::Sprite>(), MakeShared<engine::Sprite>()};
    promotions->SetEnabled(true);
    const auto litAfter = [&](double seconds) {
        Pass(seconds);
        // With two pictures the second dot is enough to tell which one is current.
        return promotions->dots[1]->Find<engine::Image>()->GetColor().a == 1 ? 1 : 0;
    };
    EXPECT_EQ(litAfter(3.9), 0);
    EXPECT_EQ(litAfter(2), 1);
    engine::input.Press({500, 500});
    // A held finger stops the turning for as long as it stays down.
    EXPECT_EQ(litAfter(10), 1);
    engine::input.Release();
    // The wait starts over at the release: nothing after 3.9 seconds, a turn by 4.2. From the
    // second picture it goes round to the first.
    EXPECT_EQ(litAfter(3.9), 1);
    EXPECT_EQ(litAfter(0.3), 0);
    EXPECT_EQ(promotions->contents[1]->Find<engine::Image>()->GetSprite(), promotions->promoteSO->images[1]);
}

TEST_F(Swiping, TheOwnersDotsGoBeforeThoseOfThePager) {
    const auto snap = Show<DynamicSnapController>(R"(
Trial:
  is: [canvas, pager]
  DynamicSnapController: { dot_panel: Strip, dot_object: Dash }
  Slide: { is: picture, hidden: true }
  Strip: { is: row }
  Dash: { is: label, hidden: true }
)");
    snap->Add(&(*this)["Slide"], "", 0);
    // Dots is the pager's own strip. It must stay empty when the controller names a dot_panel, or
    // the dots would appear twice.
    EXPECT_EQ((*this)["Dots"].ChildCount(), 0);
    ASSERT_EQ((*this)["Strip"].ChildCount(), 1);
    // The Text component shows that the dot was made from Dash.
    EXPECT_TRUE((*this)["Strip"].Children()[0]->Find<engine::Text>());
}

TEST_F(Swiping, PagesThatAreMadeLaterBringTheirDots) {
    const auto snap = Show<DynamicSnapController>(
        "Trial: { is: [canvas, pager], DynamicSnapController: {}, Slide: { is: picture, hidden: true } }");
    // The same Slide serves four times, since each call makes a new page from it.
    for (int index = 0; index < 4; ++index) snap->Add(&(*this)["Slide"], "", index);
    // Removing a page must take its dot along, so both counts fall from four to three.
    snap->Remove(1);
    EXPECT_EQ((*this)["Pages"].ChildCount(), 3);
    EXPECT_EQ((*this)["Dots"].ChildCount(), 3);
    snap->ClearSimpleSnap();
    EXPECT_EQ((*this)["Pages"].ChildCount() + (*this)["Dots"].ChildCount(), 0);
}

}  // namespace
