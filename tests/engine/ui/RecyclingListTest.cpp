/*
 * Scrolls, fills and changes a list that keeps cells just for the items in sight and uses them
 * again for others. Items go into the store, the list answers in the next step by binding cells,
 * and Numbers names each cell after its item so that a test can see which one it shows. Binds and
 * recycles are counted to show that nothing is done twice. The later tests watch that what the
 * user sees stays in place while sizes, columns and items change.
 */
#include "engine/ui/Group.h"
#include "engine/ui/widgets/RecyclingList.h"
#include "tests/support/InterfaceTest.h"

#include <random>

namespace engine {
namespace {

/// Names each cell after its item. Where cells fit their content, an item's number decides the height.
class Numbers : public RecyclingList {
public:
    // The store is given the list it belongs to, so its changes reach the list without a further
    // call.
    ItemStore<int> store{*this};
    int binds = 0, recycles = 0;

protected:
    void Bind(CellHolder& holder) override {
        ++binds;
        const int item = store[holder.itemIndex];
        // The name is set before the throw below, so a cell whose item fails can still be found by
        // it.
        holder.root->name = std::to_string(item);
        // Gives heights of 60, 130, 200, 270 and 340 in turn, so five items in a row add up to
        // 1000. Item 7, for example, gives 60 + 2 * 70 = 200.
        ElementOf(*holder.root->Child(0)).SetSizeDelta({100, float(60 + item % 5 * 70)});
        if (item < 0) throw std::runtime_error("a bad item");
    }
    void Recycle(CellHolder&) override { ++recycles; }
};

/// A window of 1000 x 1000 with cells that are 200 long.
class RecyclingListTest : public test::InterfaceTest {
public:
    RecyclingListTest() {
        // The template stays inactive and is set up before the first Fill, when cells are first
        // needed. The member initialisers below have run by then, so list already exists.
        list->cell = root.AddElement("cell");
        list->cell->SetActive(false);
        list->cell->SetSizeDelta({200, 200});
        list->cell->Add<Group>();
        list->cell->AddElement("inside");
    }
    void Fill(int count) {
        List<int> items(count);
        std::iota(items.begin(), items.end(), 0);
        list->store.Reset(items);
        Step();
    }
    void LetCellsFit() { list->cell->SetPlace({.height = Sizing::Content}); }
    Element& Cell(int index) const { return *list->HolderOf(index)->root; }
    // Goes by the order of the children, so a comparison also checks that cells lie in the order
    // of their items. Inactive cells are left out.
    std::string Shown() const {
        List<std::string> names;
        for (const auto& child : window.Children())
            if (child->IsActive()) names.push_back(child->name);
        return Join(names, " ");
    }

    // Has to stand before list, whose initialiser adds the component to it.
    Element& window = AddBox(root, "window", {{0, 0}, {1000, 1000}});
    Ref<Numbers> list = window.Add<Numbers>();
};

// The cases build on each other. With padding the fourth top is at 1000 - 10 - 3 * 230 = 300. Two
// columns are (940 - 40) / 2 = 450 wide, and row padding takes 100 off before the split, which
// leaves 400. With a narrowest cell of 180, four and their gaps fill 840 exactly. Sideways the two
// columns lie on top of each other, and the second row starts at 20 + 330 + 100 = 450.
TEST_F(RecyclingListTest, CellsLieAsItsSettingsSayWheneverTheyChange) {
    const struct {
        const char* what;
        std::function<void()> change;
        const char* fourth;
    } cases[]{
        {"a list", [] {}, "0 200 1000 200"},
        {"padding and spacing", [&] { list->padding = {20, 40, 10, 0}, list->rowSpacing = 30; }, "20 100 940 200"},
        {"a grid", [&] { list->columns = 2, list->cellSpacing = 40; }, "510 560 450 200"},
        {"padding in each row", [&] { list->rowPadding = {100, 0, 5, 5}; }, "560 545 400 200"},
        {"as many as fit", [&] { list->narrowestCell = 180; }, "780 785 180 200"},
        {"height by ratio", [&] { list->cell->SetPlace({.sizeDelta = {200, 0}, .height = Sizing::Ratio, .ratio = 2}); },
         "780 895 180 90"},
        {"sideways", [&] { list->SetHorizontal(true), list->narrowestCell = 0; }, "450 5 200 470"},
    };
    Fill(50);
    for (const auto& [what, change, fourth] : cases) {
        change();
        Step();
        EXPECT_EQ(Where(Cell(3)), fourth) << what;
    }
}

// Near the end the offset is about 33,330 * 232.3, over 7.7 million, where neighbouring float
// values are half a unit apart. Places kept as float from the list's start could not meet the
// tolerance of .01. Eighteen cells are six rows of three, enough for a window that shows part of a
// row at either end.
TEST_F(RecyclingListTest, AHundredThousandItemsNeedOnlyTheCellsInSightAndStayEvenAtTheFarEnd) {
    list->columns = 3, list->rowSpacing = 32.3f;
    Fill(100'000);
    list->ScrollToItem(99'990, .5);
    Pass(1);
    EXPECT_NEAR(Cell(99'990).OnScreen().Middle().y, 500, .01);
    EXPECT_NEAR(Cell(99'987).OnScreen().corner.y - Cell(99'990).OnScreen().Far().y, 32.3, .01);
    EXPECT_LE(list->CellsMade(), 18);
    EXPECT_EQ(list->IndexOf(*Cell(99'991).Child(0)), 99'991);

    // At rest, a second must pass without a cell being bound again or anything visible changing.
    const int binds = list->binds;
    const uint32_t looks = Element::Looks();
    Pass(1);
    EXPECT_EQ(list->binds, binds);
    EXPECT_EQ(Element::Looks(), looks);
}

TEST_F(RecyclingListTest, CellsFollowTheirItemsWhenOthersComeAndGo) {
    Fill(20);
    const CellHolder* third = list->HolderOf(3);
    list->binds = 0;
    // Two of the five cells in sight lose their items and are recycled. The one for item 3 is kept
    // and gets its new index at once, before a step.
    list->store.Remove(1, 2);
    EXPECT_EQ(third->itemIndex, 1);
    EXPECT_EQ(list->recycles, 2);
    Step();
    EXPECT_EQ(Shown(), "0 3 4 5 6");
    list->store.Insert(1, {77});
    Step();
    EXPECT_THAT(Shown(), testing::StartsWith("0 77 3 4 5"));
    // Items 5 and 6 came in at the bottom and 77 in the middle. The cells that merely moved were
    // not bound again.
    EXPECT_EQ(list->binds, 3);

    // With 19 items left, 18 + 2 reaches past the end. A refused call must leave the store as it
    // was.
    EXPECT_THROW(list->store.Remove(18, 2), std::out_of_range);
    EXPECT_THROW(list->store.Insert(-1, {1}), std::out_of_range);
    EXPECT_EQ(list->store.Count(), 19);
    list->store.Reset();
    EXPECT_EQ(Shown(), "") << "at once";
}

// New items must not stop a list that has been thrown. With 6 items the content is 1200 long and
// can scroll by 200 at most, so the far offset is brought back within one step and the last cell
// ends at the bottom.
TEST_F(RecyclingListTest, ItRunsOnWhileItemsArriveAndEndsInsideWhenTheyGo) {
    Fill(100);
    Pull({500, 200}, {0, 300});
    LetGo();
    list->store.Append({1, 2, 3});
    list->store.Recount();
    Pass(.5);
    EXPECT_GT(list->Offset(Y), 1000);
    Fill(6);
    EXPECT_EQ(Where(Cell(5)), "0 0 1000 200");
}

// The requested size belongs to the item, not to the index: once item 0 is removed it goes along
// to index 0. Asking for the same size again, or for an index that does not exist, changes
// nothing.
TEST_F(RecyclingListTest, ARequestedSizeMovesWhatFollowsAndGoesWithItsItem) {
    Fill(20);
    list->RequestSize(1, 350);
    Step();
    EXPECT_EQ(Where(Cell(1)), "0 450 1000 350");
    const uint32_t looks = Element::Looks();
    list->RequestSize(1, 350);
    list->RequestSize(99, 350);
    Step();
    EXPECT_EQ(Element::Looks(), looks);
    list->store.Remove(0);
    Step();
    EXPECT_EQ(Where(Cell(0)), "0 650 1000 350");
    EXPECT_EQ(Where(Cell(1)), "0 450 1000 200");
}

// Row 60 of two columns starts with item 120, which in five columns starts row 24. The offset has
// to change from 60 * 200 to 24 * 200 to keep it at the top.
TEST_F(RecyclingListTest, TheFirstItemInSightStaysWhenTheColumnsChange) {
    list->columns = 2;
    Fill(1000);
    list->SetOffset(Y, 60 * 200);
    list->columns = 5;
    Step();
    EXPECT_EQ(Where(Cell(120)), "0 800 200 200");
}

// Rows are as high as the window is wide, and the offset starts .7 of the way into row 20. That
// share is kept: at a width of 400 the row's top is 280 above the window, and back at 1000 it is
// 700 above.
TEST_F(RecyclingListTest, TheSameItemStaysAtTheStartWhenOnlyTheWidthChanges) {
    list->cell->SetPlace({.sizeDelta = {200, 0}, .height = Sizing::Ratio, .ratio = 1});  // rows as high as wide
    Fill(100);
    list->SetOffset(Y, 20'700);
    for (const float width : {400.f, 1000.f}) {
        window.SetSizeDelta({width, 1000});
        Step();
        EXPECT_NEAR(Cell(20).OnScreen().Far().y, 1000 + .7f * width, 1) << width;
    }
    LetCellsFit();
    Step();
    EXPECT_EQ(list->IndexOf(*window.Child(0)), 20);
}

// Rows above item 500 have not been measured when it is scrolled to. Coming into sight from above
// they turn out higher or lower than assumed, and the difference must go into the offset, not move
// the rows being looked at. A cell already in sight therefore moves by exactly the 40 scrolled.
TEST_F(RecyclingListTest, RowsThatDifferDoNotJumpWhenTheyAreFirstSeenFromBelow) {
    LetCellsFit();
    Fill(1000);
    list->ScrollToItem(500, 0);
    Step(2);
    for (int frame = 0; frame < 60; ++frame) {
        const int watched = list->IndexOf(*window.Child(window.ChildCount() - 3));
        const float before = Cell(watched).OnScreen().corner.y;
        list->SetOffset(Y, list->Offset(Y) - 40);
        Step();
        ASSERT_NEAR(Cell(watched).OnScreen().corner.y, before - 40, .01) << frame;
    }
}

TEST_F(RecyclingListTest, AfterRandomChangesTheWindowIsFilledWithTheRightItemsEdgeToEdge) {
    std::mt19937 random(3);
    const auto pick = [&](int count) { return int(random() % count); };
    LetCellsFit();
    Fill(60);
    auto& store = list->store;
    for (int round = 0; round < 400; ++round) {
        if (pick(3) == 0) store.Insert(pick(store.Count() + 1), {pick(1000), pick(1000)});
        // Draws up to Count - 2, so that two items exist from there on. It relies on the store
        // holding at least two.
        if (pick(3) == 0) store.Remove(pick(store.Count() - 1), 2);
        if (pick(4) == 0) list->RequestSize(pick(store.Count()), float(50 + pick(400)));
        if (pick(20) == 0) store.Recount();
        if (pick(2) == 0) list->SetOffset(Y, pick(int(list->End(Y)) + 1));
        Step();
        // The bottom of the last cell met. The next one has to begin there, so a gap, an overlap
        // or a missing cell in the middle shows up.
        std::optional<float> edge;
        int last = -1;
        for (int index = 0; index < store.Count(); ++index) {
            if (!list->HolderOf(index)) continue;
            const Rectangle box = Cell(index).OnScreen();
            ASSERT_EQ(Cell(index).name, std::to_string(store[index])) << round;
            if (edge) ASSERT_NEAR(box.Far().y, *edge, .01) << round;
            else if (index > 0) ASSERT_GE(box.Far().y, 999.99) << round;
            edge = box.corner.y, last = index;
        }
        // Without a cell there is no edge, which fails as well. Otherwise the cells must reach the
        // window's bottom unless the items have run out.
        ASSERT_TRUE(edge && (*edge <= .01 || last == store.Count() - 1)) << round;
    }
}

// The exception from one Bind must neither keep the later cells from being bound nor come again in
// each of the three steps, hence exactly one error.
TEST_F(RecyclingListTest, AnItemThatCannotBeBoundLeavesTheOthersShown) {
    list->store.Reset({1, -2, 3});
    Step(3);
    EXPECT_EQ(Shown(), "1 -2 3");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

}  // namespace
}  // namespace engine
