/*
 * Checks page history, menu placement, scaling, the busy overlay, translated labels and phrase
 * filling. Tests that need a page write it as YAML and pass it to Show, which also takes the first
 * step; they then call the component directly and read the element tree. Named searches the page
 * shown last, so it is of use only after Show. The overlay and the language outlive a single
 * widget, so those tests lean on scoped objects to put the state back.
 */
#include "core/helpers/FontManagementInfo.h"
#include "core/hub/Busy.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "tests/ui/WidgetTest.h"
#include "ui/layout/ResizeController.h"
#include "ui/widgets/OptionPage.h"
#include "ui/widgets/PagePanel.h"

namespace {

using namespace engine;

// The overrides only count, so a test can tell which of the two a back click has reached.
struct TrialPages : PagePanel {
    void UpdateContent() override { ++refreshes; }
    void PagePanelBack() override { ++leavings; }
    int refreshes = 0, leavings = 0;
};
const Known<TrialPages> known;

class SharedWidgets : public WidgetTest {
public:
    Element& Named(const char* name) { return *ElementOf(*page).FindElement(name); }
};

TEST_F(SharedWidgets, BackShowsTheTopPageAndThenDropsItsSteps) {
    const auto pages = Show<TrialPages>(R"(
Trial:
  is: canvas
  TrialPages: {}
  A: { is: box, PanelInfo: { pagePanel: .. } }
  B: { is: box, hidden: true }
  C: { is: box, hidden: true })");
    const auto shownAfterBack = [&] {
        pages->ClickBackButton();
        std::string shown;
        // The names of the active boxes are joined, so "B" also proves that A and C are hidden.
        for (const char* name : {"A", "B", "C"}) shown += Named(name).IsActive() ? name : "";
        return shown;
    };
    pages->SetCurrentContentPage("a", &Named("A"));
    pages->GoToPage("b", &Named("B"));
    pages->GoToPage("c", &Named("C"));
    EXPECT_EQ(shownAfterBack(), "B");
    EXPECT_EQ(pages->refreshes, 0);

    pages->AddBackButton("a", &Named("A"), 0);
    EXPECT_EQ(shownAfterBack(), "A");
    EXPECT_EQ(pages->BackSteps(), 2) << "a step of 0 stays";

    pages->AddBackButton("a", &Named("A"), 5);
    EXPECT_EQ(shownAfterBack(), "A");
    EXPECT_EQ(pages->refreshes, 2);
    EXPECT_EQ(shownAfterBack(), "A");
    EXPECT_EQ(pages->leavings, 1);
}

TEST_F(SharedWidgets, AMenuHangsFromItsPointAndStaysOnTheScreen) {
    Show<Canvas>("Trial: { is: canvas, Menu: { is: box, width: 600, height: 400, pivot: [1, 1] } }");
    // With pivot [1, 1] the point is the menu's upper right corner, and 35 is the drop below it:
    // 900-600=300 and 1000-35-400=565. From x 100 the left edge would be -500, and from y 200 the
    // bottom would be -235; both are held at 24.
    const std::pair<Vector3, Vector2> cases[] = {
        {{900, 1000, 0}, {300, 565}}, {{100, 1000, 0}, {24, 565}}, {{900, 200, 0}, {300, 24}}};
    for (const auto& [from, corner] : cases) {
        HangMenu(Named("Menu"), from, 35);
        EXPECT_EQ(Named("Menu").OnScreen().corner, corner);
    }
}

TEST_F(SharedWidgets, ScalesAreRoundedToHundredthsWithHalvesUp) {
    const auto resizer = Show<ResizeController>(R"(
Trial:
  is: canvas
  Frame: { is: box, width: 450, height: 500, Plan: { is: box, width: 400, height: 300, ResizeController: {} } })");
    Step();
    // 450/400 is 1.125, an exact half that must go up to 1.13. Largest takes the other ratio
    // instead, 500/300, which gives 1.67.
    EXPECT_FLOAT_EQ(Named("Plan").LocalScale().x, 1.13f);
    resizer->m_FitMode = ResizeController::FitMode::Largest;
    resizer->CalculateAndApplyScaling();
    EXPECT_FLOAT_EQ(Named("Plan").LocalScale().x, 1.67f);
}

TEST_F(SharedWidgets, TheOverlayStaysUntilItsLastHolderHasGoneByWhateverWay) {
    std::optional<Busy> outer(std::in_place);
    EXPECT_THROW(
        {
            const Busy busy;
            throw std::runtime_error("failed");
        },
        std::runtime_error);
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive());
    outer.reset();
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
}

TEST_F(SharedWidgets, ARecordFollowsTheLanguageUnlessItsTypeSaysOtherwise) {
    const auto info =
        Show<FontManagementInfo>("Trial: { is: canvas, Words: { is: label, says: fixed, FontManagementInfo: {} } }");
    // Restores English even when the test is left early, since the language is not part of the
    // page.
    const Finally english{[] { SetLanguage(Language::English); }};
    SetLanguage(Language::Thai);
    const auto shownWith = [&](std::optional<std::string> type, DictionaryOfStringAndString texts) {
        info->text->SetText("fixed");
        info->text_json = {.dicTextValue = texts, .dicFontWeight = {{"EN", "600"}, {"TH", "400"}}, .text_type = type};
        info->Show();
        return info->text->GetText();
    };
    EXPECT_EQ(shownWith(std::nullopt, {{"EN", "a"}, {"TH", "ก"}}), "<font-weight=400>ก</font-weight>");
    // "static" takes the EN text and weight although Thai is set, and the written backslash and n
    // become a real line break.
    EXPECT_EQ(shownWith("static", {{"EN", "a\\nb"}}), "<font-weight=600>a\r\nb</font-weight>");
    EXPECT_EQ(shownWith("", {{"EN", "a"}}), "fixed");
    EXPECT_EQ(shownWith("code", {{"EN", "a"}}), "fixed");
}

TEST_F(SharedWidgets, ValuesGoIntoAPhraseOnceAndInEachLanguage) {
    // Arguments are matched by position: {0} becomes the literal "{1}", which is not filled again,
    // and {2} has no value and stays.
    const Phrase filled = Phrase{.en = "{1} of {0} {2}", .th = "{0}/{1}"}.With("{1}", Phrase{.en = "one", .th = "หนึ่ง"});
    EXPECT_EQ(filled.en, "one of {1} {2}");
    EXPECT_EQ(filled.th, "{1}/หนึ่ง");
}

}  // namespace
