/*
 * Lays out text with Pango and returns where glyphs, underlines and carets go. Typeset answers
 * from a cache and calls MakeBlock for what is new, while CaretStops works afresh each time; both
 * lay out through Arranged, so carets follow the same line breaks as the glyphs. The Pango
 * context, the kept font faces and the cache are shared by all calls without a lock, so calls must
 * not overlap.
 */
#include "engine/ui/drawing/Typesetter.h"

#include <pango/pangocairo.h>

#include <unordered_set>

#include "engine/ui/RichText.h"
#include "engine/ui/drawing/Fonts.h"

namespace engine {
namespace {

constexpr const char* textFamilies = "Noto Sans,Noto Sans Thai,Symbola";  ///< the last has the emoji
constexpr const char* iconFamily = "Material Icons";
constexpr float usualLine = 1.4f;                  ///< times the size
constexpr float ascent = 1.069f, descent = .293f;  ///< of Noto Sans; icons fill their square
constexpr size_t mostKept = 2000;                  ///< texts in each of the cache's two generations

template <auto release> struct Releaser {
    void operator()(auto* object) const { release(object); }
};
using PangoText = std::unique_ptr<PangoLayout, Releaser<g_object_unref>>;
using PangoWalk = std::unique_ptr<PangoLayoutIter, Releaser<pango_layout_iter_free>>;

float Units(int pango) { return float(pango) / PANGO_SCALE; }
// Pango counts in 1024ths, so 1.5 becomes 1536. The clamp keeps the product near 1.02e9, which
// still fits an int.
int Pango(float units) { return int(std::lround(std::clamp(units, -1e6f, 1e6f) * PANGO_SCALE)); }

PangoContext* Context() {
    static PangoContext* const context = [] {
        PangoContext* made = pango_font_map_create_context(MakeFontMap());
        cairo_font_options_t* options = cairo_font_options_create();
        // With hinting off and positions unrounded, advances grow evenly with the size instead of
        // snapping to whole pixels.
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        pango_cairo_context_set_font_options(made, options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(made, false);
        pango_context_set_language(made, pango_language_from_string("th"));
        return made;
    }();
    return context;
}

/// Glyphs are kept by their face, so a face that was used once stays.
cairo_font_face_t* Kept(cairo_font_face_t* face) {
    // Only the first insertion takes a reference, so each face holds one extra. Were a face freed,
    // a new one could get its address and be mistaken for it. The set is never deleted, so it
    // outlasts all static objects.
    static auto& faces = *new std::unordered_set<cairo_font_face_t*>;
    if (faces.insert(face).second) cairo_font_face_reference(face);
    return face;
}

PangoAttrList* Attributes(const RichText& text, const TextStyle& style) {
    PangoAttrList* list = pango_attr_list_new();
    const auto add = [&](PangoAttribute* attribute, size_t from, size_t to) {
        attribute->start_index = guint(from);
        attribute->end_index = guint(to);
        pango_attr_list_insert(list, attribute);
    };
    // Spacing is given in hundredths of the font size: 10 at size 50 is 5 units.
    const auto spaced = [&](float hundredths) {
        return pango_attr_letter_spacing_new(Pango(hundredths * style.size / 100));
    };
    const auto word = [](float part) { return guint16(std::clamp(part, 0.f, 1.f) * 0xffff); };
    // Where two spacings overlap, the later one replaces the earlier and does not add to it, so a
    // blank gets the sum: character spacing 10 and word spacing 20 at size 50 put 15 units on it.
    if (style.characterSpacing != 0) add(spaced(style.characterSpacing), 0, text.plain.size());
    for (size_t at = 0; style.wordSpacing != 0 && (at = text.plain.find(' ', at)) != std::string::npos; ++at)
        add(spaced(style.characterSpacing + style.wordSpacing), at, at + 1);
    for (const auto& [kind, from, to, weight, color] : text.spans) {
        if (kind == RichText::Span::Weight) add(pango_attr_weight_new(PangoWeight(weight)), from, to);
        if (kind == RichText::Span::Underline) add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE), from, to);
        // Pango's colour has no alpha, so the span's own is dropped here and AddRun fills in 1.
        if (kind == RichText::Span::Colored)
            add(pango_attr_foreground_new(word(color.r), word(color.g), word(color.b)), from, to);
        if (kind == RichText::Span::Raised) {
            add(pango_attr_font_scale_new(PANGO_FONT_SCALE_SUPERSCRIPT), from, to);
            add(pango_attr_baseline_shift_new(PANGO_BASELINE_SHIFT_SUPERSCRIPT), from, to);
        }
    }
    return list;
}

/// Lets lines end at blanks alone, and not between a number and its unit. Thai has blanks only between phrases.
void KeepPhrases(PangoLayout* layout) {
    // Works on a copy, because BreakWell holds the list from before and may put it back.
    PangoAttrList* attributes = pango_attr_list_copy(pango_layout_get_attributes(layout));
    const std::string_view letters = pango_layout_get_text(layout);
    // Each phrase gets its own attribute, and a line may end only at the seam between two. In "5
    // kg more" the blank after 5 is passed over, which gives bytes 0 to 5 and 5 to 9. The loop
    // runs one step past the last letter to close the final phrase.
    for (size_t from = 0, at = 0; at <= letters.size(); ++at) {
        const bool isUnitNext = at > 0 && at < letters.size() && letters[at] == ' ' && g_ascii_isdigit(letters[at - 1]);
        if (at < letters.size() && (isUnitNext || (letters[at] != ' ' && letters[at] != '\n'))) continue;
        PangoAttribute* whole = pango_attr_allow_breaks_new(false);
        whole->start_index = guint(from);
        whole->end_index = guint(std::min(at + 1, letters.size()));  // the blank belongs to the line that it ends
        pango_attr_list_insert(attributes, whole);
        from = at + 1;
    }
    pango_layout_set_attributes(layout, attributes);
    pango_attr_list_unref(attributes);
}

bool HasThai(std::string_view text) { return text.find("\xE0\xB8") != text.npos; }  // how its consonants begin

/// Lets the lines of a longer text end where a phrase does, if that takes no further line. Those of a centred one
/// become about equally long, so that no word stands alone on the last one.
void BreakWell(PangoLayout* layout, float width, bool isCentred) {
    // This count, from Pango's usual breaks, is the limit for all that follows. A single line has
    // nothing to gain, and one that was cut short has no lines to spare.
    const int lines = pango_layout_get_line_count(layout);
    if (lines == 1 || pango_layout_is_ellipsized(layout)) return;
    // Leaves the layout at the width it tried, so the last call decides what stays. The extent is
    // checked too, since a phrase that may not break can stick out without adding a line.
    const auto fits = [&](float narrower) {
        pango_layout_set_width(layout, Pango(narrower));
        PangoRectangle extent;
        pango_layout_get_extents(layout, nullptr, &extent);
        return pango_layout_get_line_count(layout) == lines && !pango_layout_is_ellipsized(layout) &&
               extent.width <= Pango(narrower);
    };
    PangoAttrList* usual = pango_attr_list_ref(pango_layout_get_attributes(layout));
    KeepPhrases(layout);
    // If whole phrases do not fit, the usual breaks return and a centred text is evened out with
    // those.
    if (!fits(width)) pango_layout_set_attributes(layout, usual);
    pango_attr_list_unref(usual);
    if (!isCentred) return;

    // Halving steps look for the narrowest width with the same number of lines. From 400 the steps
    // are 100, 50, 25, 12.5 and 6.25, so the result never falls below half the width.
    float enough = width;
    for (float step = width / 4; step > width / 100; step /= 2)
        if (fits(enough - step)) enough -= step;
    // The last try may have failed and left its width behind, so the best one is set again.
    fits(enough);
}

PangoText Arranged(const std::string& tagged, const TextStyle& style, float width) {
    // Pango wants valid UTF-8. Bad bytes become a replacement character of three bytes, so the
    // text laid out can be longer than the one passed in.
    const std::unique_ptr<char, Releaser<g_free>> valid(g_utf8_make_valid(tagged.data(), gssize(tagged.size())));
    const RichText text = style.isRich ? RichText::Parse(valid.get()) : RichText{valid.get(), {}};
    PangoText layout(pango_layout_new(Context()));

    PangoFontDescription* font = pango_font_description_new();
    pango_font_description_set_family_static(font, style.isIcon ? iconFamily : textFamilies);
    pango_font_description_set_weight(font, PangoWeight(style.isIcon ? 400 : style.weight));
    // An absolute size is in layout units rather than points, so no screen resolution enters into
    // it.
    pango_font_description_set_absolute_size(font, Pango(std::clamp(style.size, 1.f, 1000.f)));
    pango_layout_set_font_description(layout.get(), font);
    pango_font_description_free(font);

    PangoAttrList* attributes = Attributes(text, style);
    pango_layout_set_attributes(layout.get(), attributes);
    pango_attr_list_unref(attributes);
    pango_layout_set_text(layout.get(), text.plain.data(), int(text.plain.size()));

    if (width > 0 && !style.isIcon) {
        pango_layout_set_width(layout.get(), Pango(width));
        pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
        if (style.lines > 0) {
            // A negative height is a number of lines for each paragraph, not a measure; MakeBlock
            // applies the limit to the whole text.
            pango_layout_set_height(layout.get(), -style.lines);
            pango_layout_set_ellipsize(layout.get(), PANGO_ELLIPSIZE_END);
        }
        const bool isCentred = style.align == .5f;
        // Other texts keep Pango's own breaks, which spares them the repeated layouts of
        // BreakWell.
        if (isCentred || HasThai(text.plain)) BreakWell(layout.get(), width, isCentred);
    }
    return layout;
}

/// Where a line begins in a block of that width.
float Indent(PangoLayoutLine* line, const TextStyle& style, float width) {
    // Align runs from 0 at the left to 1 at the right: a line of 60 in a width of 100 starts at 20
    // when centred.
    PangoRectangle extent;
    pango_layout_line_get_extents(line, nullptr, &extent);
    return (width - Units(extent.width)) * style.align;
}

void AddRun(TextBlock& block, const PangoLayoutRun& run, Vector2 at, const TextStyle& style) {
    cairo_scaled_font_t* font =
        run.item->analysis.font ? pango_cairo_font_get_scaled_font(PANGO_CAIRO_FONT(run.item->analysis.font)) : nullptr;
    if (!font) return;
    // The size is taken from the font itself, because a raised run is set smaller than the style
    // says.
    cairo_matrix_t matrix;
    cairo_scaled_font_get_font_matrix(font, &matrix);
    cairo_font_face_t* face = Kept(cairo_scaled_font_get_font_face(font));

    std::optional<Color> color;
    bool isUnderlined = false;
    for (const GSList* each = run.item->analysis.extra_attrs; each; each = each->next) {
        auto* attribute = static_cast<PangoAttribute*>(each->data);
        isUnderlined |= attribute->klass->type == PANGO_ATTR_UNDERLINE;
        if (attribute->klass->type != PANGO_ATTR_FOREGROUND) continue;
        const PangoColor own = pango_attribute_as_color(attribute)->color;
        color = Color{float(own.red) / 0xffff, float(own.green) / 0xffff, float(own.blue) / 0xffff, 1};
    }

    float x = at.x + Units(run.start_x_offset);
    for (const PangoGlyphInfo& info : std::span(run.glyphs->glyphs, size_t(run.glyphs->num_glyphs))) {
        const Vector2 origin{x + Units(info.geometry.x_offset), at.y + Units(info.geometry.y_offset)};
        const uint32_t index = info.glyph & PANGO_GLYPH_UNKNOWN_FLAG ? 0 : info.glyph;  // 0: the font's empty box
        // An empty glyph draws nothing, but its width below still moves the pen.
        if (info.glyph != PANGO_GLYPH_EMPTY) block.glyphs.push_back({face, float(matrix.yy), index, origin, color});
        x += Units(info.geometry.width);
    }
    // Both measures follow the style's size, not the run's: at 32 the line starts 4 below the
    // baseline and is 2 thick. It spans the advance of the whole run.
    if (isUnderlined) block.underlines.push_back({{at.x, at.y + style.size / 8}, {x - at.x, style.size / 16}, color});
}

/// Lines stand on a grid of our own: Pango's are as tall as the fonts that happen to meet in them.
TextBlock MakeBlock(const std::string& text, const TextStyle& style, float width) {
    const PangoText layout = Arranged(text, style, width);
    PangoRectangle extent;
    pango_layout_get_extents(layout.get(), nullptr, &extent);
    TextBlock block;
    block.size.x =
        std::ceil(Units(extent.width)) + (style.isIcon ? 0 : 1);  // so that it fits in again whatever the rounding

    const float lineHeight = LineHeight(style);
    // Centres ascent and descent in the line. At size 20 with no extra spacing the line is 28 high
    // and the baseline at 21.76, which leaves 0.38 free above and below.
    const float toBaseline = style.isIcon ? style.size : (lineHeight + (ascent - descent) * style.size) / 2;
    const PangoWalk walk(pango_layout_get_iter(layout.get()));
    PangoLayoutLine* line = pango_layout_iter_get_line_readonly(walk.get());
    float top = 0;
    int lines = 1;
    do {
        if (PangoLayoutLine* now = pango_layout_iter_get_line_readonly(walk.get()); now != line) {
            // The count starts at 1, so a limit of 0 never matches. With a limit of 2 the third
            // line ends the walk before top moves on, and the block's height covers just the two
            // lines.
            if (lines++ == style.lines) break;  // Pango counts its limit for each paragraph
            line = now;
            top += lineHeight + (line->is_paragraph_start ? style.paragraphSpacing * style.size / 100 : 0);
        }
        // Each line ends with a null run, and an empty line has nothing else. It is skipped only
        // after the line change above, so empty lines still take up height; continue goes on to
        // the loop's condition and so still advances.
        const PangoLayoutRun* run = pango_layout_iter_get_run_readonly(walk.get());
        if (!run) continue;
        PangoRectangle whole;  // Pango has moved a line that runs from the right
        pango_layout_iter_get_line_extents(walk.get(), nullptr, &whole);
        pango_layout_iter_get_run_extents(walk.get(), nullptr, &extent);
        // Pango's y runs down, so a superscript's baseline has the smaller value and the
        // difference is positive. Taking it away moves the glyphs up.
        const float raised =
            Units(pango_layout_iter_get_baseline(walk.get()) - pango_layout_iter_get_run_baseline(walk.get()));
        // Without a width, lines are aligned within the block's own size.
        const float indent = Indent(line, style, width > 0 ? width : block.size.x);
        AddRun(block, *run, {indent + Units(extent.x - whole.x), top + toBaseline - raised}, style);
    } while (pango_layout_iter_next_run(walk.get()));
    block.size.y = std::round(top + lineHeight);
    return block;
}

/// Keeps what was asked for lately: when the young generation is full, the old one goes.
class BlockCache {
public:
    // A hit in the old generation moves its node to the young one, so texts in steady use survive
    // the change. References stay good while maps are swapped or grow, but a change of generation
    // frees the old blocks, hence the short life of what is returned.
    const TextBlock& Get(const std::string& text, const TextStyle& style, float width) {
        const Asked asked{text, style, width};
        if (const auto found = young.find(asked); found != young.end()) return found->second;
        if (young.size() >= mostKept) old = std::exchange(young, {});
        if (const auto found = old.find(asked); found != old.end())
            return young.insert(old.extract(found)).position->second;
        return young.emplace(Key{text, style, width}, MakeBlock(text, style, width)).first->second;
    }

private:
    // Looking up with a view avoids copying the text; only a new entry makes a string of its own.
    template <class Letters> struct KeyWith {
        Letters text;
        TextStyle style;
        float width;
    };
    using Key = KeyWith<std::string>;
    using Asked = KeyWith<std::string_view>;
    struct Likeness {
        using is_transparent = void;
        // Strings and views of equal text hash alike, which lookup by view relies on. Of the style
        // only the size is mixed in: width 200 at size 16 adds 65736. Other differences are left
        // to the comparison.
        size_t operator()(const auto& key) const {
            return std::hash<std::string_view>()(key.text) ^ std::hash<float>()(key.width + key.style.size * 4096);
        }
        bool operator()(const auto& a, const auto& b) const {
            return a.width == b.width && a.style == b.style && a.text == b.text;
        }
    };
    std::unordered_map<Key, TextBlock, Likeness, Likeness> young, old;
};

}  // namespace

// Line spacing is in hundredths of the size: 10 at size 20 gives 1.5 times 20, so 30. For icons it
// has no effect.
float LineHeight(const TextStyle& style) {
    return style.size * (style.isIcon ? 1 : usualLine + style.lineSpacing / 100);
}

// Negative widths and NaN become 0 and share one entry; a NaN in a key would never equal itself
// and never be found again.
const TextBlock& Typeset(const std::string& text, const TextStyle& style, float width) {
    static BlockCache cache;
    return cache.Get(text, style, width > 0 ? width : 0);
}

// A text without any letter that has a direction counts as running from the left.
bool RunsFromRight(const std::string& text) {
    return pango_find_base_dir(text.data(), int(text.size())) == PANGO_DIRECTION_RTL;
}

std::vector<CaretStop> CaretStops(const std::string& text, const TextStyle& style, float width) {
    const PangoText layout = Arranged(text, style, width);
    const char* letters = pango_layout_get_text(layout.get());
    int count = 0;
    const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout.get(), &count);
    std::vector<CaretStop> stops;
    const char* at = letters;
    // Pango gives one attribute more than there are characters, so "ab" has stops at 0, 1 and 2,
    // and an empty text has one.
    for (int i = 0; i < count; ++i) {
        // The pointer moves before the test below, or it would fall behind the index at places
        // where no caret may stand.
        if (i > 0) at = g_utf8_next_char(at);
        if (!attributes[i].is_cursor_position && i > 0) continue;
        int line = 0, x = 0;
        pango_layout_index_to_line_x(layout.get(), int(at - letters), false, &line, &x);
        PangoLayoutLine* around = pango_layout_get_line_readonly(layout.get(), line);
        // The end of a line that runs from the right lies at its left edge, so x is 0 there.
        if (around->resolved_dir == PANGO_DIRECTION_RTL && at - letters >= around->start_index + around->length) x = 0;
        const float indent = width > 0 ? Indent(around, style, width) : 0;
        // Replaced bytes can make the laid out text longer than the caller's, so offsets stop at
        // the caller's size.
        stops.push_back({std::min(size_t(at - letters), text.size()), line, indent + Units(x)});
    }
    return stops;
}

}  // namespace engine
