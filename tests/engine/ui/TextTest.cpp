#include "engine/ui/Icons.h"
#include "engine/ui/Text.h"
#include "engine/ui/drawing/Painter.h"
#include "tests/support/InterfaceTest.h"

namespace engine {
namespace {

using TextTest = test::InterfaceTest;

TEST(RichText, KnownTagsGoAndAllElseStays) {
    const std::pair<const char*, const char*> cases[]{
        {"<font-weight=600>a<font-weight=400>b</font-weight>c</font-weight>", "abc"},
        {"Current View: <color=#0F52FB> Top", "Current View:  Top"},
        {"m<sup>2</sup></b>", "m2"},
        {"1 < 2 <3 <script> <color=nothing> <> <", "1 < 2 <3 <script> <color=nothing> <> <"},
        {"<<b>>", "<>"},
    };
    for (const auto& [tagged, seen] : cases) EXPECT_EQ(WithoutTags(tagged), seen);
}

TEST(RichText, TypedTextIsShownAsItWasTyped) {
    for (const std::string typed : {"</b>big<color=#FF0000>", "<lt>", "<br>", "<", "บ้าน <b>"}) {
        const RichText text = RichText::Parse("<b>" + Literal(typed) + "</b>!");
        EXPECT_EQ(text.plain, typed + "!");
        ASSERT_EQ(text.spans.size(), 1u) << typed;
        EXPECT_EQ(text.spans[0].to, typed.size());
    }
}

TEST_F(TextTest, WrapsOnALineGridThatIsAlikeForBothScripts) {
    const struct {
        const char* text;
        TextStyle style;
        float width, height;
    } cases[]{
        {"Sofa", {.size = 40}, 0, 56},
        {"Sofa โซฟาที่นั่ง", {.size = 40}, 0, 56},
        {"", {.size = 40}, 0, 56},
        {"one\r\ntwo\nthree", {.size = 40}, 0, 168},
        {"one\ntwo\nthree", {.size = 40, .lines = 2}, 300, 112},
        {"one\ntwo", {.size = 40, .lineSpacing = 10, .paragraphSpacing = 50}, 0, 140},
        {"เฟอร์นิเจอร์ห้องนั่งเล่น", {.size = 40}, 250, 112},  // Thai has no blanks between its words
        {"a long name that goes on and on", {.size = 40, .lines = 1}, 200, 56},
        {"broken \xff\xc3 bytes", {.size = 40}, 0, 56},
    };
    for (const auto& [text, style, width, height] : cases) {
        const Vector2 size = Typeset(text, style, width).size;
        EXPECT_EQ(size.y, height) << text;
        if (width > 0) EXPECT_LE(size.x, width + 2) << text;
    }
}

TEST_F(TextTest, CentredLinesAreAboutEquallyLong) {
    for (const std::string text : {"Tap the bookmark on any picture you like", "เพียงแตะบุ๊กมาร์กบนภาพที่คุณชอบ"}) {
        const float whole = Typeset(text, {}, 0).size.x, width = whole - 20;
        EXPECT_GT(Typeset(text, {}, width).size.x, whole * .8f) << text;
        const Vector2 centred = Typeset(text, {.align = .5f}, width).size;
        EXPECT_LT(centred.x, whole * .65f) << text;
        EXPECT_EQ(centred.y, Typeset(text, {}, width).size.y) << text;
    }
}

TEST_F(TextTest, ACentredThaiTextBreaksBetweenPhrasesAndKeepsNumbersWithTheirUnits) {
    const std::pair<std::string, std::string> cases[]{
        {"โซฟาผ้า ", "3 ที่นั่ง รุ่นมะลิ"},
        {"เชื่อมต่อแคตตาล็อกไม่ได้ ", "โปรดตรวจสอบอินเทอร์เน็ตแล้วลองอีกครั้ง"},
    };
    for (const auto& [first, longest] : cases) {
        const float width = Typeset(longest, {}, 0).size.x;
        EXPECT_NEAR(Typeset(first + longest, {.align = .5f}, width * 1.2f).size.x, width, 2) << longest;
    }
}

TEST_F(TextTest, AThaiTitleBreaksBetweenPhrasesAndAnEnglishOneWhereItCan) {
    const std::tuple<std::string, std::string, std::string> cases[]{
        {"โซฟาหนังดึงกระดุม 3 ที่นั่ง", " รุ่น", "กาสะลอง"},
        {"Pimlada Town Rama 2-", "", "Dara"},
    };
    for (const auto& [first, fitting, rest] : cases) {
        const float width = Typeset(first + fitting, {}, 0).size.x + 5;
        EXPECT_NEAR(Typeset(first + fitting + rest, {}, width).size.x, Typeset(first, {}, 0).size.x, 2) << first;
    }
}

TEST_F(TextTest, WhatCustomersCallThemselvesHasGlyphsOfItsOwn) {
    const auto glyph = [](const char* text) { return Typeset(text, {}, 0).glyphs.at(0).index; };
    const std::pair<const char*, const char*> letters[]{{"🛋", "😀"},  {"王", "明"}, {"さ", "ク"},
                                                        {"김", "민"}, {"م", "ح"},   {"प", "श"},
                                                        {"ລ", "ກ"},   {"ក", "ខ"},   {"မ", "က"}};
    for (const auto& [one, other] : letters) EXPECT_NE(glyph(one), glyph(other)) << one;
}

TEST_F(TextTest, ArabicRunsFromTheRightAndStandsWhereOtherTextsDo) {
    for (const float align : {0.f, .5f, 1.f}) {
        const auto& glyphs = Typeset("محمد", {.align = align}, 400).glyphs;
        const float left = std::ranges::min(glyphs, {}, [](const auto& glyph) { return glyph.at.x; }).at.x;
        const float width = Typeset("محمد", {}, 0).size.x;
        EXPECT_NEAR(left, (400 - width) * align, 2);
    }
    const std::vector<CaretStop> stops = CaretStops("محمد", {}, 400);
    EXPECT_GT(stops.front().x, stops.back().x);
}

TEST_F(TextTest, EachWeightHasItsOwnFontAndTheInnerTagDecides) {
    const auto faceOf = [](const char* text, int weight) {
        return Typeset(text, {.weight = weight}, 0).glyphs.at(0).face;
    };
    for (const char* letter : {"a", "ก"})
        EXPECT_EQ((std::set{faceOf(letter, 400), faceOf(letter, 500), faceOf(letter, 600)}).size(), 3u);
    EXPECT_EQ(faceOf("<font-weight=600><font-weight=500>a</font-weight></font-weight>", 400), faceOf("a", 500));
    EXPECT_TRUE(IsIconName("arrow_back"));
    EXPECT_FALSE(IsIconName("arrow_bakc"));
}

TEST_F(TextTest, AFittedTextFollowsTheLanguageUntilCodeSetsIt) {
    const Ref<Element> label = root.AddElement("label");
    label->SetPlace({.width = Sizing::Content, .height = Sizing::Content});
    const Ref<Text> text = label->Add<Text>();
    text->SetPhrase({"key", "OK", "ตกลงและดำเนินการต่อ"});
    const Vector2 english = label->Size();
    SetLanguage(Language::Thai);
    EXPECT_GT(label->Size().x, 3 * english.x);
    EXPECT_EQ(label->Size().y, english.y) << "it fits into the width that it asked for";
    text->SetText("OK");
    EXPECT_EQ(label->Size(), english);
}

TEST_F(TextTest, AFullAtlasBeginsAnew) {
    GlyphAtlas atlas;
    const TextBlock::Glyph glyph = Typeset("W", {}, 0).glyphs.at(0);
    const int generation = atlas.Generation();
    for (float size = 400; size < 500; ++size) {
        const GlyphAtlas::Cell cell = atlas.CellOf(glyph, size, 0);
        ASSERT_GT(cell.width, 300);
        ASSERT_LE(std::max(cell.x + cell.width, cell.y + cell.height), GlyphAtlas::side);
    }
    EXPECT_GT(atlas.Generation(), generation);
}

}  // namespace
}  // namespace engine
