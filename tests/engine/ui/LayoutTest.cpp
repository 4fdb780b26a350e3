/*
 * Checks where elements end up once their anchors, groups, ratios and offsets are worked out, by
 * comparing the text that Where gives: left, bottom, width and height, with y running upwards. No
 * test steps a frame between a change and the read after it, so a layout put off to the next frame
 * would fail here. The last test compares a tree that has been changed and read many times with a
 * new copy of it, which finds stale results that the fixed cases would miss.
 */
#include "engine/input/Screen.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "tests/support/InterfaceTest.h"

#include <random>

namespace engine {
namespace {

using LayoutTest = test::InterfaceTest;

// Across the direction in which a group stretches its children the size given here has no effect,
// which is why many cases pass 1 for it.
Placement Sized(float width, float height, float grow = 0) { return {.sizeDelta = {width, height}, .grow = grow}; }

// The stretched child is 300 - 30 = 270 wide and hangs 5 below the top, so its bottom is at 200 -
// 5 - 40 = 155. Negative padding makes the room larger than the box: 320 wide, with its top at
// 210. Of the 240 left beside a child of 60, grow 1 and grow 2 get 80 and 160. When 500 must fit
// into 300, the child that grows gives up the whole 200.
TEST_F(LayoutTest, ChildrenOfABoxLieWhereTheRulesSay) {
    using enum Group::Kind;
    // Two grid cells and a gap take 290 of 300, so the third starts a row at 200 - 40 - 10 - 40 =
    // 110. Three fixed columns count even with two children: (300 - 2 * 30) / 3 = 80. The flow
    // fills 150 + 10 + 140 = 300 exactly before it wraps, and its next line starts below the
    // tallest child. A ratio is width over height: 300 / 3 = 100 high, or 200 * .5 = 100 wide. The
    // floating child lies by its own anchors and takes no room in the row.
    const struct {
        const char* what;
        std::function<void(Group&)> group;
        std::vector<Placement> children;
        std::vector<std::string> expected;  // in a box of 300 x 200
    } cases[]{
        {"stretched along the top",
         nullptr,
         {{.anchorMin = {0, 1},
           .anchorMax = {1, 1},
           .pivot = {0, 1},
           .anchoredPosition = {10, -5},
           .sizeDelta = {-30, 40}}},
         {"10 155 270 40"}},
        {"a row with spacing",
         [](Group& g) { g.SetKind(Row), g.SetSpacing(10); },
         {Sized(50, 1), Sized(70, 1)},
         {"0 0 50 200", "60 0 70 200"}},
        {"negative padding",
         [](Group& g) { g.SetPadding({.left = -20, .top = -10}); },
         {Sized(1, 30)},
         {"-20 180 320 30"}},
        {"shares of the rest",
         [](Group& g) { g.SetKind(Row); },
         {Sized(60, 1, 1), Sized(0, 1, 2)},
         {"0 0 140 200", "140 0 160 200"}},
        {"who grows also gives way",
         [](Group& g) { g.SetKind(Row); },
         {Sized(400, 1, 1), Sized(100, 1)},
         {"0 0 200 200", "200 0 100 200"}},
        {"in the middle",
         [](Group& g) { g.SetAlign({.5f, .5f}), g.SetStretches(false); },
         {Sized(50, 40)},
         {"125 80 50 40"}},
        {"a grid",
         [](Group& g) { g.SetKind(Grid), g.SetSpacing(10), g.SetCellSize({140, 40}); },
         {{}, {}, {}},
         {"0 160 140 40", "150 160 140 40", "0 110 140 40"}},
        {"fixed columns share the width",
         [](Group& g) { g.SetKind(Grid), g.SetSpacing(30), g.SetFixedColumns(3); },
         {{}, {}},
         {"0 100 80 100", "110 100 80 100"}},
        {"a flow wraps",
         [](Group& g) { g.SetKind(Flow), g.SetSpacing(10); },
         {Sized(150, 40), Sized(140, 20), Sized(10, 30)},
         {"0 160 150 40", "160 180 140 20", "0 120 10 30"}},
        {"height from width",
         [](Group&) {},
         {{.height = Sizing::Ratio, .ratio = 3}, Sized(1, 20)},
         {"0 100 300 100", "0 80 300 20"}},
        {"width from height",
         [](Group& g) { g.SetKind(Row); },
         {{.width = Sizing::Ratio, .ratio = .5f}, Sized(30, 1)},
         {"0 0 100 200", "100 0 30 200"}},
        {"one floats",
         [](Group& g) { g.SetKind(Row); },
         {{.floats = true}, Sized(60, 1)},
         {"100 50 100 100", "0 0 60 200"}},
    };
    for (const auto& [what, group, children, expected] : cases) {
        Element& box = AddEmpty(root, "box", {{}, {300, 200}});
        // The first case has no function, so its box gets no Group and the child lies by its
        // anchors alone. Calling an empty std::function would throw.
        if (group) group(*box.Add<Group>());
        for (const Placement& place : children) box.AddElement("child")->SetPlace(place);
        std::vector<std::string> found;
        for (const auto& child : box.Children()) found.push_back(Where(ElementOf(*child)));
        EXPECT_EQ(found, expected) << what;
    }
}

// The picture is 100 x 100 in the middle of 300 x 200. At 2 to 1 it becomes 100 x 50 or 200 x 100
// when one side leads, 300 x 150 when it must fit inside, and 400 x 200 when it must cover the
// box, which then sticks out by 50 at either side.
TEST_F(LayoutTest, AnAspectFitterKeepsItsRatioInEachMode) {
    const std::pair<AspectFitter::Mode, const char*> cases[]{{AspectFitter::None, "100 50 100 100"},
                                                             {AspectFitter::WidthControlsHeight, "100 75 100 50"},
                                                             {AspectFitter::HeightControlsWidth, "50 50 200 100"},
                                                             {AspectFitter::FitInParent, "0 25 300 150"},
                                                             {AspectFitter::EnvelopeParent, "-50 0 400 200"}};
    const Ref<Element> picture = AddEmpty(root, "box", {{}, {300, 200}}).AddElement("picture");
    const Ref<AspectFitter> fitter = picture->Add<AspectFitter>();
    fitter->SetRatio(2);
    // This is NaN in floating point. The cases below still expect 2 to 1, so the call has to leave
    // the ratio set before it in place.
    fitter->SetRatio(0.f / 0);  // of a picture without a size
    for (const auto& [mode, expected] : cases) {
        // The modes follow each other on one fitter, so a mode must start from the picture's own
        // 100 x 100 and not from what the mode before made of it. After WidthControlsHeight has
        // given a height of 50, HeightControlsWidth still works from 100.
        fitter->SetMode(mode);
        EXPECT_EQ(Where(*picture), expected) << mode;
    }
}

// The menu hangs from its top edge at 1000 and is as high as its children, so a change to one
// child moves the bottom edge and the siblings below it.
TEST_F(LayoutTest, IsRightBetweenTwoChangesInOneCall) {
    Element& menu = AddEmpty(root, "menu", {});
    menu.SetPlace(
        {.anchorMin = {}, .anchorMax = {}, .pivot = {0, 1}, .anchoredPosition = {0, 1000}, .height = Sizing::Content});
    menu.Add<Group>();
    const Ref<Element> first = menu.AddElement("first"), second = menu.AddElement("second");
    EXPECT_EQ(Where(menu), "0 800 100 200");
    // The children are now 40 + 100 high, which puts the bottom of the second at 1000 - 140 = 860.
    // Once the first is hidden it takes no room and the second moves up to 900.
    first->SetSizeDelta({100, 40});
    EXPECT_EQ(Where(*second), "0 860 100 100");
    first->SetActive(false);
    EXPECT_EQ(Where(*second), "0 900 100 100");
    second->Destroy();
    // Destroy has to take the child out of the layout at once. With the other child hidden,
    // nothing is left to give the menu a height.
    EXPECT_EQ(menu.Size().y, 0);
    first->SetActive(true);
    // The position is that of the pivot, here the top left corner, so the height that has just
    // come back does not shift it. The first child then lies at 700 - 40 = 660.
    menu.SetPosition({200, 700, 0});
    EXPECT_EQ(Where(*first), "200 660 100 40");
    EXPECT_EQ(menu.AnchoredPosition(), (Vector2{200, 700}));
}

// The offsets are the distances from the anchors to the lower left and upper right corners. Root
// is 1080 x 2160 here, so the list is 1080 - 48 - 32 = 1000 wide and 2160 - 168 - 200 = 1792 high.
// The uneven pivot matters: setting one corner has to correct both size and position, or the
// opposite corner would drift.
TEST_F(LayoutTest, OffsetsMoveOneEdgeAndComeBackAsTheyWereSet) {
    const Ref<Element> list = root.AddElement("list");
    list->SetPivot({.25f, 1});
    list->SetAnchorMin({0, 0});
    list->SetAnchorMax({1, 1});
    list->SetOffsetMin({48, 168});
    list->SetOffsetMax({-32, -200});
    EXPECT_EQ(Where(*list), "48 168 1000 1792");
    list->SetOffsetMin(list->OffsetMin() - Vector2{0, 1});
    EXPECT_EQ(list->OffsetMin(), (Vector2{48, 167}));
    EXPECT_EQ(list->OffsetMax(), (Vector2{-32, -200}));
}

// The screen's pixels are scaled to a fixed short or long side that depends on its shape: 1000 x
// 500 grows by 2.16, 600 x 800 by 2.56. The order of the cases counts, since a screen of 0 x 0 is
// expected to keep the size and layout of the case before it.
TEST_F(LayoutTest, ACanvasFollowsTheScreenInLayoutUnits) {
    const std::tuple<int, int, const char*, Layout> cases[]{{1000, 500, "0 0 2160 1080", Layout::PhoneSideways},
                                                            {600, 800, "0 0 1536 2048", Layout::TabletUpright},
                                                            {0, 0, "0 0 1536 2048", Layout::TabletUpright},
                                                            {1080, 1920, "0 0 1080 1920", Layout::PhoneUpright}};
    for (const auto& [width, height, expected, layout] : cases) {
        screen.Resize(width, height);
        EXPECT_EQ(Where(root), expected);
        EXPECT_EQ(CurrentLayout(), layout);
    }
}

// Looks is a counter that must stand still when nothing visible changes. The first call makes the
// real changes, so the second one sets values that are already there, and a setter without a check
// for equality would move the counter.
TEST_F(LayoutTest, AnEqualValueChangesNothing) {
    const Ref<Element> label = root.AddElement("label");
    const Ref<Text> text = label->Add<Text>();
    const auto setAll = [&] {
        text->SetText("12,900 ฿");
        text->SetColor(Color::Hex(0x003768));
        text->SetFontSize(40);
        label->SetOffsetMin({3, 4});
        label->SetLocalEulerAngles({0, 0, -180});
        label->SetActive(true);
    };
    setAll();
    const uint32_t looks = Element::Looks();
    setAll();
    EXPECT_EQ(Element::Looks(), looks);
}

// Width is to follow from height and height from width, so neither has a start. Reading the size
// must come back with an error that names the element instead of recursing without end.
TEST_F(LayoutTest, SizesThatRestOnEachOtherAreNamed) {
    const Ref<Element> knot = root.AddElement("knot");
    knot->SetPlace({.width = Sizing::Ratio, .height = Sizing::Ratio});
    knot->Size();
    EXPECT_THAT(TakeErrors(), testing::Contains("the size of knot rests on itself"));
}

/// Whatever was changed and read before, and in whatever order.
TEST_F(LayoutTest, AfterRandomChangesItEqualsAFreshCopy) {
    // The fixed seed makes a failing round come up again. An added or removed draw changes
    // everything that follows it.
    std::mt19937 random(5);
    const auto pick = [&](size_t count) { return int(random() % count); };
    std::vector<Element*> all{root.AddElement("top").Get()};
    all[0]->SetSizeDelta({1000, 1000});
    // Changes an element in several ways at once, each with its own chance. The place is read,
    // altered and set as a whole, so properties that are not drawn keep their values.
    const auto change = [&](Element& element) {
        Placement place = element.Place();
        // Draws 0 to 7 give the enum's value 0, while 8 and 9 give 1 and 2, so eight of ten
        // elements get the plainest sizing and knots stay rare.
        const auto sizing = [&] { return Sizing(std::max(0, pick(10) - 7)); };
        if (pick(3) == 0) place.sizeDelta = {float(pick(200)), float(pick(200))};
        // A ratio for the width excludes one for the height, as both together would make the
        // element rest on itself straight away.
        if (pick(3) == 0)
            place.width = sizing(), place.height = place.width == Sizing::Ratio ? Sizing::Anchors : sizing();
        // The fixed 0 and 1 keep the lower anchor from passing the upper one, whatever the other
        // two draws give.
        if (pick(3) == 0) place.anchorMax = {float(pick(3)) / 2, 1}, place.anchorMin = {0, float(pick(3)) / 2};
        if (pick(4) == 0) place.grow = float(pick(3)), place.floats = pick(8) == 0;
        element.SetPlace(place);
        if (pick(4) == 0) element.SetActive(!element.IsActive());
        if (pick(8) == 0) element.SetSiblingIndex(pick(3));
        // An element must not be hung below one of its own descendants, which would make a loop of
        // parents.
        if (Element* other = all[pick(all.size())]; pick(8) == 0 && !other->IsIn(element)) element.SetParent(*other);
        if (const Ref<Group> group = element.Find<Group>(); group && pick(4) == 0) group->SetKind(Group::Kind(pick(4)));
    };
    // Parents are drawn from the elements made so far, so the tree gets both deep and wide
    // branches.
    while (all.size() < 40) {
        all.push_back(all[pick(all.size())]->AddElement(std::to_string(all.size())).Get());
        if (pick(2)) {
            const Ref<Group> group = all.back()->Add<Group>();
            group->SetKind(Group::Kind(pick(4)));
            group->SetStretches(pick(2));
            group->SetSpacing({5, 7});
            group->SetPadding({3, -4, 5, 6});
        }
        change(*all.back());
    }
    // Hidden elements are listed too, so a stale place shows up even where nothing is drawn.
    const auto describe = [](const GameObject& top) {
        std::string places;
        top.Visit(Hidden::Include,
                  [&](GameObject& each) { places += each.name + ": " + Where(ElementOf(each)) + "\n"; });
        return places;
    };

    int compared = 0;
    for (int round = 0; round < 1500; ++round) {
        // Up to three reads at random spots bring some results up to date and leave others
        // pending, so the next change meets a mixed state.
        for (int reads = pick(4); reads > 0; --reads) all[pick(all.size())]->OnScreen();
        // The index starts at 1: the top is never moved or changed, and the others stay below it,
        // so copying it takes in the whole tree.
        change(*all[1 + pick(all.size() - 1)]);
        const Ref<GameObject> copy = all[0]->Copy(root);
        const std::string kept = describe(*all[0]), fresh = describe(*copy);
        // The copy goes before errors are looked at, so a skipped round does not leave one behind
        // under root.
        copy->DestroyNow();
        if (!TakeErrors().empty()) {  // sizes that rest on each other have no right answer
            root.ChangedBelow();
            continue;
        }
        // Stops at the first difference, since later rounds build on the same tree and would
        // repeat it.
        ASSERT_EQ(kept, fresh) << "round " << round;
        ++compared;
    }
    // Guards against a test that passes because nearly every round was skipped: more than half of
    // the 1500 must have been compared.
    EXPECT_GT(compared, 750);
}

}  // namespace
}  // namespace engine
