/*
 * Tests the records that carry a layout from elements to JSON structures and back, and the scroll
 * view that tells cells when they are seen. The layout tests capture a record, change the elements
 * or take others, apply the record and compare. Differences between records go to the log, from
 * which the tests read them. All elements hang below one screen element that the fixture adds to
 * the world.
 */
#include "core/helpers/HelpTool.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tests/support/LoopTest.h"
#include "ui/layout/JsonUI.h"
#include "ui/widgets/IScrollable.h"
#include "ui/widgets/ScrollViewController.h"

namespace {

using engine::Element, engine::Group, engine::Image;

class Layouts : public test::LoopTest {
public:
    Ref<Element> screen = engine::world.Root().Adopt(std::make_unique<Element>("Screen")).As<Element>();

    Ref<Element> AddCard(Group::Kind kind, Image::Rounding rounding) {
        const auto card = screen->AddElement("Card");
        card->Add<Group>()->SetKind(kind);
        card->Add<Image>()->SetRounding(rounding);
        return card;
    }
};

TEST_F(Layouts, WhatIsCapturedFromOneElementMakesAnotherLikeIt) {
    // Three pairs cover a row, a column and a grid, each with another kind of rounding.
    for (const auto [kind, rounding] :
         {std::pair{Group::Row, Image::Free}, {Group::Column, Image::OneEdge}, {Group::Grid, Image::Uniform}}) {
        // The second card has the same components as the first but none of the measures set below,
        // so these can only reach it through the record.
        const auto model = AddCard(kind, rounding), other = AddCard(kind, rounding);
        model->SetPlace({.anchorMin = {0, .2f}, .anchorMax = {1, .4f}, .pivot = {0, 1}, .anchoredPosition = {7, -9}});
        model->Find<Group>()->SetPadding({1, 2, 3, 4});
        model->Find<Group>()->SetSpacing({5, 6});
        model->Find<Group>()->SetCellSize({70, 80});
        model->Find<Image>()->SetCorners({8, 9, 10, 11});
        model->Find<Image>()->SetRoundedEdge(engine::Edge::Left);
        model->Find<Image>()->SetBorderWidth(3);
        const JsonRectTransform captured = HelpTool::GetJsonRectTransform(*model);

        JsonRectTransform record = captured;
        record.sizeDelta = {999, 999};  // follows from anchors and offsets
        record.isSetup = false;
        HelpTool::SetJsonRectTransform(*other, record);
        // A record that is not set up must change nothing; the model's border is 3, so a 0 here
        // shows that it was ignored.
        EXPECT_EQ(other->Find<Image>()->BorderWidth(), 0);
        record.isSetup = true;
        HelpTool::SetJsonRectTransform(*other, record);

        // Captured again, the copy must equal the first capture and not the record with its false
        // size of 999. If it fails, the last log line names the outermost record that differs.
        EXPECT_TRUE(JsonRectTransform::Equals(HelpTool::GetJsonRectTransform(*other), captured)) << Lines().back();
        EXPECT_EQ(other->Size(), model->Size());
        EXPECT_EQ(other->Find<Group>()->GetPadding(), (engine::Padding{1, 2, 3, 4}));
        EXPECT_EQ(other->Find<Image>()->Radii(), model->Find<Image>()->Radii());
    }
}

// The comparison stops at the first difference: the radius is logged and the spacing is not,
// although both differ. Each enclosing record then adds a line of its own, from the inside out.
TEST_F(Layouts, AComparisonNamesTheFirstDifference) {
    JsonUIComponent a, b;
    b.jsonProceduralImage.freeModifier_radius.w = 1;
    b.jsonLayoutGroup.spacing_vertical = 1;
    EXPECT_FALSE(JsonUIComponent::Equals(a, b));
    EXPECT_THAT(Lines(),
                testing::ElementsAre("<color=Red>Not Equals : </color>freeModifier_radius, From JsonProceduralImage",
                                     "<color=Red>Not Equals : </color>JsonProceduralImage, From JsonUIComponent"));
}

TEST_F(Layouts, AViewsLayoutSparesTemplatesAndWhatCodePlaces) {
    const auto text = screen->AddElement("Text")->Add<engine::Text>();
    const auto panel = screen->AddElement("Panel"), free = screen->AddElement("Free"),
               cell = screen->AddElement("Cell");
    const auto gone = screen->AddElement("Gone");
    // An element on this layer keeps its own size when a layout is applied.
    free->layer = 23;
    JsonViewVariable view;
    // The list holds an element that is destroyed after the capture, and one element twice;
    // applying has to cope with both.
    view.listPanel = {gone, panel, free, panel};
    view.listText = {text};
    view.listPanel_prefab = {cell};
    const JsonUI layout = JsonUI::SetJsonUI(view);
    // Moves everything away from the captured values, so that a return to 100 or 32 can only come
    // from the layout.
    for (const auto element : {panel, free, cell}) element->SetSizeDelta({5, 5});
    text->SetFontSize(5);
    gone->DestroyNow();

    JsonUI::ApplyJsonUI(view, layout, false);

    EXPECT_EQ(panel->Size().x, 100);
    EXPECT_EQ(text->FontSize(), 32);
    // Both still have the 5 set above. The last argument decides about the prefab list: with true,
    // the cell gets its 100 back as well.
    EXPECT_EQ(free->Size().x + cell->Size().x, 10);
    JsonUI::ApplyJsonUI(view, layout, true);
    EXPECT_EQ(cell->Size().x, 100);
}

struct Cell : Component, IScrollable {
    int seen = 0;
    void SeeContent() override { ++seen; }
};

// The window is 200 high and the spacing of 60 widens it at both ends. Row r reaches from 50 +
// 100r to 90 + 100r. At offset 0 the range ends at 260, so row 2, which starts at 250, counts as
// seen and row 3 does not. At offset 300 it runs from 240 to 560 and takes in rows 2 to 5.
TEST_F(Layouts, CellsAreToldEachTimeTheyComeIntoView) {
    const auto topLeft = [](Vector2 at, Vector2 size) {
        return engine::Placement{
            .anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .anchoredPosition = at, .sizeDelta = size};
    };
    screen->SetPlace(topLeft({}, {100, 200}));
    const auto scroll = screen->Add<engine::ScrollView>();
    scroll->content = screen->AddElement("Content");
    scroll->content->SetPlace(topLeft({}, {100, 600}));
    for (int row = 0; row < 6; ++row) {
        const auto cell = scroll->content->AddElement("Cell");
        cell->SetPlace(topLeft({10, -50 - 100.f * float(row)}, {80, 40}));
        cell->Add<Cell>();
    }
    screen->Add<ScrollViewController>()->spacing = 60;
    const auto afterScrollingTo = [&](double offset) {
        scroll->SetOffset(engine::Y, offset);
        Step(2);
        std::string cells;  // how often each was told, and a dot for one that is hidden
        for (const auto cell : scroll->content->ChildList()) {
            cells += cell->IsActive() ? std::to_string(cell->Find<Cell>()->seen) : ".";
            EXPECT_EQ(cell->name, cell->IsActive() ? "Cell-See" : "Cell");
        }
        return cells;
    };
    EXPECT_EQ(afterScrollingTo(0), "111...");
    EXPECT_EQ(afterScrollingTo(300), "..1111");
    // Rows 0 and 1 come back and are told a second time; row 2 stayed in range throughout, so its
    // count remains 1.
    EXPECT_EQ(afterScrollingTo(0), "221...");
}

}  // namespace
