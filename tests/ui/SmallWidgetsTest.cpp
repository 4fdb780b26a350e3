/*
 * Drives a grid, a scroll handle, a zoomable picture, a folding text, a screen cover and a side
 * menu through their visible effects. Each test shows a page, changes its size, its input or a
 * component, and lets time run with Step or Pass before it reads the result. Time limits are
 * pinned from both sides, with one look shortly before the limit and one shortly after. The input
 * and screen objects are global, so fingers and screen sizes are set there and not on the page.
 */
#include "earlier/core/DataManagement.h"
#include "earlier/ui/MenuController.h"
#include "engine/input/Screen.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "tests/ui/WidgetTest.h"
#include "ui/widgets/GridLayoutResize.h"
#include "ui/widgets/RotateOverlay.h"
#include "ui/widgets/ScrollEffect.h"
#include "ui/widgets/TextExpandInfo.h"
#include "ui/widgets/UIZoomImage.h"

namespace {

namespace hand = engine::hand;
using engine::input;
using SmallWidgets = WidgetTest;

TEST_F(SmallWidgets, AGridSpreadsItsCellsAndIsAsLongAsTheyNeed) {
    const auto resizer = Show<Zimbrel_Zaduv::GridLayoutResize>(R"(
Trial:
  is: box
  Cells: { is: box, place: top, Group: { kind: grid, cellSize: [300, 200], spacing: [0, 20] }, GridLayoutResize: {} }
)");
    engine::Element& cells = (*this)["Cells"];
    const auto grid = cells.Find<engine::Group>();
    for (int count = 0; count < 7; ++count) cells.AddChild("Cell");
    const auto at = [&](float width) {
        engine::ElementOf(*page).SetSizeDelta({width, 1000});
        Step(2);
        return fmt::format("{} columns, gap {:.0f}, {:.0f} high", resizer->GetColumn(), grid->Spacing().x,
                           cells.Size().y);
    };
    // Three cells of 300 leave 101, shared by two gaps and rounded down to 50. Seven cells need 3
    // rows, and each row counts 200 plus its spacing of 20, the last one too, hence 660.
    EXPECT_EQ(at(1001), "3 columns, gap 50, 660 high");
    EXPECT_EQ(at(999), "3 columns, gap 49, 660 high");
    EXPECT_EQ(at(599), "1 columns, gap 0, 1540 high");
    // No cell fits into 200, so the column count is 0, yet the height is reckoned as for one
    // column: 7*220=1540.
    EXPECT_EQ(at(200), "0 columns, gap 0, 1540 high");
    // A hidden cell takes no place: six cells make two rows, 440 high.
    cells.Child(0)->SetActive(false);
    EXPECT_EQ(at(1000), "3 columns, gap 50, 440 high");

    resizer->fitSizeContent_width = resizer->resizeContent = true;
    // The cell now takes the full width of 800, so there is one column and 6*220=1320. The gap
    // keeps the 50 of the layout before.
    EXPECT_EQ(at(800), "1 columns, gap 50, 1320 high");
    EXPECT_EQ(grid->CellSize(), (Vector2{800, 200}));
    // Each also accepts an empty list, so this bars other messages but does not demand this one.
    EXPECT_THAT(TakeErrors(), testing::Each("ChildrenChanged"));
}

TEST_F(SmallWidgets, TheScrollHandleFadesWhenTheListRests) {
    const auto effect = Show<ScrollEffect>(
        "Trial: { is: [canvas, scroll], ScrollEffect: { handle_color: navy }, Content: { Long: { is: box, height: 9000 "
        "} } }");
    const auto handle = effect->handle->Find<engine::Image>();
    Pass(2.1);
    EXPECT_FALSE(handle->IsEnabled());
    // Moving the list brings the handle back and starts the wait anew; it ends between 1.9 and 2.1
    // seconds.
    effect->scrollRect->SetOffset(engine::Y, 500);
    Pass(1.9);
    EXPECT_TRUE(handle->IsEnabled());
    Pass(0.2);
    EXPECT_FALSE(handle->IsEnabled());
}

TEST_F(SmallWidgets, TwoFingersZoomAPictureWithinItsLimits) {
    const auto zoom = Show<UIZoomImage>(
        "Trial: { is: [canvas, scroll], Content: { Photo: { is: picture, scale: 0.5, UIZoomImage: { scrollRect: Trial "
        "} } } }");
    input.SetMultiTouch(true);
    input.PressFinger(1, {0, 100});
    input.PressFinger(2, {0, 300});
    Step(3);
    EXPECT_FALSE(zoom->scrollRect->IsEnabled());
    // The scale changes by 0.01 for each unit of distance between the fingers. From 200 to 300
    // apart gives 0.5+1=1.5; 1600 more is held at 5. The next step counts from that limit, 5-2=3,
    // and the last is held at 0.5.
    for (const auto [y, scale] : {std::pair{400.f, 1.5f}, {2000, 5}, {1800, 3}, {200, 0.5f}}) {
        input.MoveFinger(2, {0, y});
        Step();
        EXPECT_NEAR(zoom->Owner().LocalScale().x, scale, 1e-4) << y;
    }
    input.ReleaseFinger(2);
    Step(2);
    EXPECT_TRUE(zoom->scrollRect->IsEnabled());
}

TEST_F(SmallWidgets, AnEntryUnfoldsItsText) {
    const auto entry = Show<Zimbrel_Zaduv::TextExpandInfo>(R"(
Trial:
  is: canvas
  TextExpandInfo: { content_text: Answer, content_panel: Answer, bottomContent_padding: Space, arrow_icon: Arrow, activeColor_text: navy }
  Answer: { is: label, hidden: true }
  Space: { is: box, hidden: true }
  Arrow: { is: icon }
)");
    entry->ToggleExpandText();
    Step();
    EXPECT_TRUE(hand::Find("Answer") && hand::Find("Space"));
    EXPECT_EQ(entry->content_text->GetColor(), entry->activeColor_text);
    entry->ToggleExpandText();
    EXPECT_FALSE(hand::Find("Answer"));
    // Folding hides the text but leaves its active colour.
    EXPECT_EQ(entry->content_text->GetColor(), entry->activeColor_text);
}

TEST_F(SmallWidgets, TurningTheScreenCoversItForTwoSeconds) {
    Show<Component>("Trial: { is: canvas, RotateOverlay: { panel: Cover }, Cover: { is: overlay, hidden: true } }");
    // The screen is still upright at this size, so a mere resize must not bring the cover.
    engine::screen.Resize(600, 1080);
    Pass(0.2);
    EXPECT_FALSE(hand::Find("Cover"));
    engine::screen.Resize(1080, 540);
    Pass(1.9);
    EXPECT_TRUE(hand::Find("Cover"));
    Pass(0.2);
    EXPECT_FALSE(hand::Find("Cover"));

    engine::screen.Hold(true);  // somebody looks at a chosen layout
    engine::screen.Resize(540, 1080);
    Pass(0.2);
    EXPECT_FALSE(hand::Find("Cover"));
}

TEST_F(SmallWidgets, SigningOutSwitchesTheEarlierSideMenuOff) {
    const auto state = Spawn<::DataManagement>();
    const auto toggle = Show<engine::Toggle>(R"(
Trial:
  is: canvas
  MenuController: { listToggle: [Entry] }
  Entry:
    is: check
    ToggleInfo: { toggle: ., text: Label, bgCheck: Lit, iconCheck: Lit, bgUncheck: Dim, iconUncheck: Dim }
    Lit: { is: fill }
    Dim: { is: fill }
)");
    toggle->SetOn(true);
    EXPECT_FALSE((*this)["Dim"].Find<engine::Image>()->IsEnabled());
    state->state_app = STATE_APP::room_menu;
    // Logout is called on the spawned state alone; the menu has to react without the test touching
    // it.
    state->Logout();
    EXPECT_FALSE(toggle->IsOn() || (*this)["Lit"].Find<engine::Image>()->IsEnabled());
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("ResetToggleGroup - Menu"));
    EXPECT_TRUE(events.empty());
}

}  // namespace
