/*
 * Tests how a grid adapter fills its cells from a source and how its measures travel through
 * layout records. A refill clears the cells at once and shows new ones after a wait of about half
 * a second, so most checks depend on how much time has passed. The fixture shows a page with a
 * small adapter, and ShownAfter joins the texts of its cells.
 */
#include "engine/input/Screen.h"
#include "engine/ui/Text.h"
#include "tests/support/InterfaceTest.h"
#include "tests/ui/WidgetTest.h"
#include "ui/layout/ScreenView.h"
#include "ui/widgets/Adapter.h"

namespace {

class TrialGridAdapter : public GridAdapter<std::string, engine::Text> {
public:
    List<std::string> listHouse;
    Dictionary<std::string, std::string> houses;
    void CreateHouse() { Refill(); }

private:
    List<std::string> FetchItems() override { return LookUp(listHouse, houses); }
    void BindCell(engine::Text& cell, std::string& name, int) override { cell.SetText(name); }
};
const engine::Known<TrialGridAdapter> known;

class Adapters : public WidgetTest {
public:
    Adapters() {
        // The values are upper case, so a shown "A" proves that the key "a" was looked up and not
        // just printed.
        for (const char* key : {"a", "b", "c"}) grid->houses.Add(key, engine::Upper(key));
    }
    void Refill(List<std::string> keys) const {
        grid->listHouse = std::move(keys);
        grid->CreateHouse();
    }
    std::string ShownAfter(double seconds) {
        Pass(seconds);
        std::string shown;
        // The first index without a holder ends the loop, so an empty result means that no cell is
        // filled.
        for (int index = 0; const auto* holder = grid->HolderOf(index); ++index)
            shown += holder->root->Find<engine::Text>()->GetText();
        return shown;
    }

    Ref<TrialGridAdapter> grid = Show<TrialGridAdapter>(R"(
Trial:
  is: [canvas, list-frame]
  TrialGridAdapter: { content: Window, cell: Cell, columns: 2, padding: 8, rowSpacing: 4, cellSpacing: 6 }
  Window: { Cell: { Text: {} } }
)");
};

// Nothing shows after 0.4 s, but the cells are there after 0.6 s. The refill with "c" comes 0.3 s
// after the one with "b" and starts the wait anew, so another 0.3 s later the list is still empty.
// The source changes after that call, yet "CA" appears: the keys are read at the end of the wait.
TEST_F(Adapters, ARefillEmptiesAtOnceAndShowsTheLatestSourceOnce) {
    Refill({"a", "b"});
    EXPECT_EQ(ShownAfter(0.4), "");
    EXPECT_EQ(ShownAfter(0.2), "AB");

    Refill({"b"});
    EXPECT_EQ(ShownAfter(0.3), "");
    Refill({"c"});
    grid->listHouse = {"c", "gone", "a"};
    EXPECT_EQ(ShownAfter(0.3), "");
    EXPECT_EQ(ShownAfter(1), "CA");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("Left out of a list : gone"));
    EXPECT_EQ(grid->On().OffsetMin(), Vector2{});

    // Removing a cell needs no refill, so the rest shows without the wait.
    grid->RemoveItemsAtIndex(0);
    EXPECT_EQ(ShownAfter(0.1), "A");
}

TEST_F(Adapters, ItShowsPlaceholdersMeanwhileAndFillsAlsoWhileHidden) {
    Refill({"a"});
    Pass(0.2);
    const engine::Element& waiting = *grid->On().FindElement("Waiting");
    ASSERT_TRUE(waiting.IsActive());
    const std::string placeholder = test::InterfaceTest::Where(engine::ElementOf(*waiting.Children()[0]));

    // Before and after this the page is visible for only 0.25 s together, too short for the wait,
    // so the cell must have been filled while hidden.
    page->SetActive(false);
    Pass(1);
    page->SetActive(true);
    ASSERT_EQ(ShownAfter(0.05), "A");
    EXPECT_FALSE(waiting.IsActive());
    EXPECT_EQ(test::InterfaceTest::Where(*grid->HolderOf(0)->root), placeholder);
}

TEST_F(Adapters, ItsMeasuresGoIntoALayoutRecordAndBack) {
    JsonOSAParams record = grid->GetJsonOSAParams();
    EXPECT_TRUE(
        JsonGridAdapter::Equals(record.jsonGridAdapter, {ListOrientation::Vertical, {8, 8, 8, 8}, 4, {}, 6, 2}));
    // Each number differs from the one before it, so a field that is not applied would show.
    record.jsonGridAdapter = {ListOrientation::Horizontal, {1, 2, 3, 4}, 5, {6, 7, 8, 9}, 10, 3};
    grid->SetJsonOSAParams(record);
    EXPECT_TRUE(JsonOSAParams::Equals(grid->GetJsonOSAParams(), record));
}

TEST_F(Adapters, AScreenPutsItBackToTheMeasuresOfEachLayout) {
    const auto view = Show<ScreenView>(R"(
Trial:
  is: canvas
  LoadRoomView: { jsonViewVariable: { listPanel: [Items] } }
  Items:
    is: list-frame
    ZimbrelViewOSA: { zimbrelViewPanel: Trial }
    TrialGridAdapter: { content: Window, cell: Cell, columns: 2 }
    on sideways: { TrialGridAdapter: { columns: 4 } }
    Window: { Cell: { Text: {} } }
)");
    for (const auto [width, height, columns] : {std::tuple{540, 1080, 2}, {1080, 540, 4}}) {
        engine::screen.Resize(width, height);
        AdapterView& items = *(*this)["Items"].Find<AdapterView>();
        // Neither layout has 9 columns, so the expected number can only come from ApplyPanel.
        items.columns = 9;
        view->ApplyPanel();
        EXPECT_EQ(items.columns, columns);
    }
}

}  // namespace
