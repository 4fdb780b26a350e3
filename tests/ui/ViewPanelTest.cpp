/*
 * Checks how a view records the layout of its elements for each kind of screen and puts it back.
 * The fixture shows one page with a view, two templates and some excepted elements, and the tests
 * then resize the screen, disturb elements or call the view's authoring methods. TrialView counts
 * each ApplyPanel and forwards it, so the real work is still done. Applying happens in OnUpdate,
 * so a resize has no effect on the page until the next Step.
 */
#include "core/helpers/HelpTool.h"
#include "engine/input/Screen.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "tests/ui/WidgetTest.h"
#include "ui/layout/ZimbrelViewPanel.h"

namespace {

using engine::screen;

class TrialView : public ZimbrelViewPanel {
public:
    int applied = 0;
    // Left empty so that the base class's start work does not run and applying comes from OnUpdate
    // alone.
    void OnStart() override {}
    void OnUpdate() override { UpdateApply(); }
    void ApplyPanel() override { ++applied, ZimbrelViewPanel::ApplyPanel(); }
};
const engine::Known<TrialView> known;

class ViewPanel : public WidgetTest {
public:
    ViewPanel& self = *this;
    // Shown while the fixture is built, so each test begins with the page in place and one step
    // taken.
    Ref<TrialView> view = Show<TrialView>(R"(
Trial:
  is: canvas
  TrialView: { jsonViewVariable: { root_gob: . }, listPrefab: [First, Second], listExceptionPanel: [Free] }
  Box: { is: box, width: 100, on sideways: { width: 200 }, on tablet: { width: 300 }, on tablet sideways: { width: 400 } }
  Free: { is: box, width: 100 }
  Picker: { is: box, tag: DatePicker, Day: { is: box } }
  Title: { is: title, says: Hello, on tablet: { size: 90 } }
  First: { is: box, width: 50, Name: { is: label, size: 20 } }
  Second: { is: box, width: 60, Name: { is: label, size: 30 } }
)");
};

TEST_F(ViewPanel, EachLayoutHasItsCapturedRecord) {
    // Width, height, then the expected box width and title size. The square screen of 900 gets the
    // sideways tablet record.
    const std::tuple<int, int, float, float> screens[] = {
        {1080, 540, 200, 68}, {768, 1024, 300, 90}, {1024, 768, 400, 90}, {900, 900, 400, 90}, {540, 1080, 100, 68}};
    for (const auto [width, height, box, title] : screens) {
        screen.Resize(width, height);
        // Everything is spoiled with 7 first, so a right value afterwards can only come from a
        // record.
        for (const char* name : {"Box", "Free", "Picker/Day", "First"}) self[name].SetSizeDelta({7, 7});
        self["Title"].Find<engine::Text>()->SetFontSize(7);
        Step();
        EXPECT_EQ(self["Box"].Size().x, box) << width << "x" << height;
        EXPECT_EQ(self["Title"].Find<engine::Text>()->FontSize(), title);
        // The excepted panel, the child of the DatePicker and the template are not restored:
        // 7+7+7=21.
        EXPECT_EQ(self["Free"].Size().x + self["Picker/Day"].Size().x + self["First"].Size().x, 21);
    }
}

TEST_F(ViewPanel, AViewAppliesTwiceAndThenOnlyWhenTheScreenChanges) {
    Step(5);
    EXPECT_EQ(view->applied, 2);
    screen.Resize(1080, 540);
    Step(5);
    EXPECT_EQ(view->applied, 3);
}

TEST_F(ViewPanel, ASaveKeepsWhatItReplacesAndAReviewNamesWhatHasMoved) {
    view->ReviewViewVariable();
    EXPECT_THAT(TakeErrors(), testing::IsEmpty());
    self["Box"].SetSizeDelta({150, 100});
    view->ReviewViewVariable();
    // The review only reports: the record still holds the width of 100 from before the change.
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("Box from dicRectTransform has changed!!"));
    EXPECT_EQ(view->jsonUI_then.dicRectTransform[&self["Box"]].sizeDelta.x, 100);

    view->SaveViewVariable();
    // Saving puts 150 into the record and keeps the replaced 100 as the backup, which is applied
    // first here; ApplyPanel then brings the saved 150 back.
    view->ApplyBackUpViewVariable();
    EXPECT_EQ(self["Box"].Size().x, 100);
    view->ApplyPanel();
    EXPECT_EQ(self["Box"].Size().x, 150);
}

TEST_F(ViewPanel, ACellTakesTheRunOfItsTemplateOnlyWhileLayoutsAreMade) {
    const JsonUI& record = view->jsonPhoneVariable.jsonVerticalUI.jsonUI;
    const JsonViewRunner second = view->jsonViewVariable.dicJsonViewRunner[&self["Second"]];
    const auto cell = self["First"].Copy(*page).As<engine::Element>();
    HelpTool::ApplyCellPrefab(cell, record, view, second.runner_rect, second.runner_text);
    // Without isAuthoring the call changes nothing, so the copy keeps the 50 of First.
    EXPECT_EQ(cell->Size().x, 50);

    view->isAuthoring = true;
    // A wrong start for the rect run is reported, but the text run is still applied and gives size
    // 30.
    HelpTool::ApplyCellPrefab(cell, record, view, 2, second.runner_text);
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("Index runner error : 2<3"));
    EXPECT_EQ(cell->Child(0)->Find<engine::Text>()->FontSize(), 30);
    HelpTool::ApplyCellPrefab(cell, record, view, second.runner_rect, second.runner_text);
    EXPECT_EQ(cell->Size().x, 60);
}

TEST_F(ViewPanel, ALayoutIsCopiedBetweenTreesOfOneShape) {
    view->isAuthoring = true;
    view->zimbrelViewPanel_ref = view;
    // The lists are paired by index. First has the shape of Second and takes its 60 and 30; Box
    // lacks the child Name and stays at 100; the null entry has no partner.
    view->listRef_gob = {&self["Second"], &self["Second"], nullptr};
    view->listCopy_gob = {&self["First"], &self["Box"]};
    view->CopyValue();
    EXPECT_EQ(self["First"].Size().x, 60);
    EXPECT_EQ(self["First/Name"].Find<engine::Text>()->FontSize(), 30);
    EXPECT_EQ(self["Box"].Size().x, 100);
}

}  // namespace
