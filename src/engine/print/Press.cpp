/*
 * Lays out nested tables, measured in points, and draws them with Cairo and Pango. Heights come
 * from the inside out: HeightOf adds up rows, RowHeight takes the tallest cell, and ContentHeight
 * goes back to HeightOf for tables inside a cell. Draw walks the same grid from the upper left,
 * painting a cell's frame and then its content. Text goes through Set both when it is measured and
 * when it is drawn, so both see the same line breaks. Measurements are not kept; what the methods
 * share is the fonts and the one Pango context made in the constructor.
 */
#include "engine/print/Press.h"

#include "engine/pictures/Picture.h"

#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>

#include <numeric>

namespace engine::print {
namespace {

constexpr float borderWidth = 0.5f;
constexpr float lineHeight = 1.3f;  // times the size: Thai marks stand above and below the letters
constexpr float pixelsPerPoint = 4;
constexpr int pictureQuality = 90;

// Pango counts in whole units of 1/1024, so 12 points become 12288.
int Pango(float points) { return int(std::lround(points * PANGO_SCALE)); }
void Use(cairo_t* cairo, const Color& color) { cairo_set_source_rgba(cairo, color.r, color.g, color.b, color.a); }

std::shared_ptr<PangoContext> ContextFor(const Fonts& fonts) {
    // This configuration starts empty and takes its settings from the string below, which names a
    // cache folder but no font folders. Fonts of the system therefore stay out, and what is found
    // comes from the folders added here.
    const std::shared_ptr<FcConfig> config(FcConfigCreate(), FcConfigDestroy);
    const char* settings = R"(<fontconfig><cachedir prefix="xdg">fontconfig</cachedir></fontconfig>)";
    FcConfigParseAndLoadFromMemory(config.get(), reinterpret_cast<const FcChar8*>(settings), FcTrue);
    for (const Path& folder : fonts.folders)
        FcConfigAppFontAddDir(config.get(), reinterpret_cast<const FcChar8*>(folder.c_str()));
    const FcFontSet* found = FcConfigGetFonts(config.get(), FcSetApplication);
    if (!found || found->nfont == 0) throw std::runtime_error("no font is installed for " + fonts.families);

    const std::shared_ptr<PangoFontMap> map(pango_cairo_font_map_new(), g_object_unref);
    // Has to happen before a font is loaded, or the map would look in the system's configuration.
    // The context holds a reference to the map and the map one to the configuration, so both
    // outlive this function.
    pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map.get()), config.get());
    const std::shared_ptr<PangoContext> context(pango_font_map_create_context(map.get()), g_object_unref);
    // With rounding or hinting, glyphs would snap to whole units, which are whole points here, and
    // small text would be spaced unevenly.
    pango_context_set_round_glyph_positions(context.get(), false);
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    pango_cairo_context_set_font_options(context.get(), options);
    cairo_font_options_destroy(options);
    return context;
}

Vector2 SizeOfLayout(PangoLayout& layout) {
    int width = 0, height = 0;
    pango_layout_get_size(&layout, &width, &height);
    return {float(width) / PANGO_SCALE, float(height) / PANGO_SCALE};
}

void DrawFrame(cairo_t* cairo, const Cell& cell, Vector2 corner, Vector2 size) {
    if (cell.fill.a > 0) {
        Use(cairo, cell.fill);
        cairo_rectangle(cairo, corner.x, corner.y, size.x, size.y);
        cairo_fill(cairo);
    }
    const Vector2 end = corner + size;
    // The way around starts and ends at the lower left, so side 0 is left, 1 top, 2 right and 3
    // bottom, in step with the bits of Cell::Side. Borders of 5, Left and Right, add sides 0 and 2
    // to the path, and one stroke then draws them together.
    const std::array<Vector2, 5> around{{{corner.x, end.y}, corner, {end.x, corner.y}, end, {corner.x, end.y}}};
    for (std::size_t side = 0; side + 1 < around.size(); ++side) {
        if (!(cell.borders & 1 << side)) continue;
        cairo_move_to(cairo, around[side].x, around[side].y);
        cairo_line_to(cairo, around[side + 1].x, around[side + 1].y);
    }
    Use(cairo, cell.borderColor);
    // The line is centred on the edge of the cell: 0.25 points fall inside and 0.25 outside.
    cairo_set_line_width(cairo, borderWidth);
    cairo_stroke(cairo);
}

/// In the middle of a square. The surface's own pixels are never looked at: a PDF takes the bytes of the JPEG.
void DrawPicture(cairo_t* cairo, ByteView file, Vector2 corner, float side) {
    const std::optional<Picture> whole = Picture::Decode(file);
    if (!whole) throw std::runtime_error("a picture of the document cannot be read");
    // A square of 50 points asks for 200 pixels, so a large photo does not go into the document at
    // full size.
    const Picture picture = whole->Fitted(int(side * pixelsPerPoint));
    const Bytes jpeg = picture.ToJpeg(pictureQuality);
    const std::shared_ptr<cairo_surface_t> surface(
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, picture.Width(), picture.Height()), cairo_surface_destroy);
    // Cairo can need the bytes after this function has returned, so it gets a copy of its own and
    // frees it with g_free once it is done.
    auto* bytes = static_cast<unsigned char*>(g_memdup2(jpeg.data(), jpeg.size()));
    cairo_surface_set_mime_data(surface.get(), CAIRO_MIME_TYPE_JPEG, bytes, jpeg.size(), g_free, bytes);

    // The longer edge fills the square: 200 by 100 pixels in a square of 50 points give a scale of
    // 0.25, hence 50 by 25 points.
    const double scale = side / std::max(picture.Width(), picture.Height());
    cairo_save(cairo);
    cairo_translate(cairo, corner.x + side / 2, corner.y + side / 2);
    cairo_scale(cairo, scale, scale);
    // The origin is now the middle of the square and one unit is one pixel of the picture, so half
    // its size to the left and up centres it.
    cairo_set_source_surface(cairo, surface.get(), picture.Width() / -2.0, picture.Height() / -2.0);
    cairo_paint(cairo);
    cairo_restore(cairo);
}

}  // namespace

float Table::Width() const { return std::accumulate(columns.begin(), columns.end(), 0.0f); }

// The context is built from the member, not from the moved parameter. This relies on `fonts` being
// declared before `context` in the class.
Press::Press(Fonts given) : fonts(std::move(given)), context(ContextFor(fonts)) {}

/// A width of 0 sets one line.
std::shared_ptr<PangoLayout> Press::Set(const std::vector<Run>& text, float width, float align) const {
    const std::shared_ptr<PangoAttrList> attributes(pango_attr_list_new(), pango_attr_list_unref);
    std::string plain;
    for (const auto& [words, type] : text) {
        // Attributes count bytes of the joined text. The end is taken from `plain` after
        // appending, because mending invalid UTF-8 can change the length of a run.
        const std::size_t start = plain.size();
        plain += std::shared_ptr<char>(g_utf8_make_valid(words.data(), gssize(words.size())), g_free).get();
        const auto word = [](float part) { return guint16(std::lround(part * 0xffff)); };
        // The size is absolute because a size in points would be scaled by the font map's
        // resolution: at 96 dpi, 12 would come out as 16. The list takes ownership of each
        // attribute inserted.
        for (PangoAttribute* attribute :
             {pango_attr_family_new(fonts.families.c_str()), pango_attr_weight_new(PangoWeight(type.weight)),
              pango_attr_stretch_new(fonts.isCondensed ? PANGO_STRETCH_CONDENSED : PANGO_STRETCH_NORMAL),
              pango_attr_size_new_absolute(Pango(type.size)),
              pango_attr_line_height_new_absolute(Pango(type.size * lineHeight)), pango_attr_insert_hyphens_new(false),
              pango_attr_foreground_new(word(type.color.r), word(type.color.g), word(type.color.b))}) {
            attribute->start_index = guint(start);
            attribute->end_index = guint(plain.size());
            pango_attr_list_insert(attributes.get(), attribute);
        }
    }
    const std::shared_ptr<PangoLayout> layout(pango_layout_new(context.get()), g_object_unref);
    pango_layout_set_text(layout.get(), plain.data(), int(plain.size()));
    pango_layout_set_attributes(layout.get(), attributes.get());
    // A width of -1 turns wrapping off. Otherwise lines break between words, and inside a word
    // that is too long for a line, without a hyphen being added.
    pango_layout_set_width(layout.get(), width > 0 ? Pango(width) : -1);
    pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
    // Pango takes left for the side where a text begins.
    const float left = pango_find_base_dir(plain.data(), int(plain.size())) == PANGO_DIRECTION_RTL ? 1 : 0;
    // For a text that runs from right to left, `left` is 1 and the two sides swap: align 0 then
    // picks PANGO_ALIGN_RIGHT, which Pango puts on the left of the page. Values other than 0 and 1
    // centre the text.
    pango_layout_set_alignment(layout.get(), align == left       ? PANGO_ALIGN_LEFT
                                             : align == 1 - left ? PANGO_ALIGN_RIGHT
                                                                 : PANGO_ALIGN_CENTER);
    return layout;
}

Vector2 Press::SizeOf(const std::vector<Run>& line) const { return SizeOfLayout(*Set(line, 0, 0)); }

void Press::Draw(cairo_t* cairo, const std::vector<Run>& line, Vector2 corner) const {
    cairo_move_to(cairo, corner.x, corner.y);
    pango_cairo_show_layout(cairo, Set(line, 0, 0).get());
}

// The first kind of content present decides: the picture, then the text, then the tables. `width`
// matters for text alone, since it sets where the lines break.
float Press::ContentHeight(const Cell& cell, float width) const {
    if (!cell.picture.empty()) return cell.pictureSide;
    if (!cell.text.empty()) return SizeOfLayout(*Set(cell.text, width, cell.align)).y;
    float height = 0;
    for (const Table& table : cell.tables) height += HeightOf(table);
    return height;
}

float Press::RowHeight(const Table& table, std::size_t firstCell) const {
    float height = 0;
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        // A last row with too few cells throws std::out_of_range here, so the number of cells must
        // be a multiple of the number of columns.
        const Cell& cell = table.cells.at(firstCell + column);
        const float around = 2 * cell.padding;
        // A height set on the cell already includes its padding. Content 20 high with a padding of
        // 2 needs 24, but a cell whose height is 30 counts as 30. A taller neighbour can still
        // stretch the row.
        height = std::max(height,
                          cell.height > 0 ? cell.height : ContentHeight(cell, table.columns[column] - around) + around);
    }
    return height;
}

float Press::HeightOf(const Table& table) const {
    float height = 0;
    for (std::size_t first = 0; first < table.cells.size(); first += table.columns.size())
        height += RowHeight(table, first);
    return height;
}

void Press::DrawContent(cairo_t* cairo, const Cell& cell, Vector2 corner, float width) const {
    if (!cell.picture.empty()) {
        DrawPicture(cairo, cell.picture, {corner.x + (width - cell.pictureSide) * cell.align, corner.y},
                    cell.pictureSide);
    } else if (!cell.text.empty()) {
        cairo_move_to(cairo, corner.x, corner.y);
        pango_cairo_show_layout(cairo, Set(cell.text, width, cell.align).get());
        // Drops the current point that the text has left behind, so that it does not get into the
        // path of the next frame.
        cairo_new_path(cairo);
    }
    for (const Table& table : cell.tables) {
        Draw(cairo, table, {corner.x + (width - table.Width()) * cell.align, corner.y});
        corner.y += HeightOf(table);
    }
}

void Press::Draw(cairo_t* cairo, const Table& table, Vector2 corner) const {
    for (std::size_t first = 0; first < table.cells.size(); first += table.columns.size()) {
        // Also checks that the row is complete, which the unchecked access to the cells below
        // relies on.
        const float height = RowHeight(table, first);
        Vector2 at = corner;
        for (std::size_t column = 0; column < table.columns.size(); at.x += table.columns[column++]) {
            const Cell& cell = table.cells[first + column];
            DrawFrame(cairo, cell, at, {table.columns[column], height});
            const float width = table.columns[column] - 2 * cell.padding;
            // What the row has left over for this cell: a row of 30 with a padding of 2 and
            // content of 10 leaves 16, and an alignDown of 0.5 moves the content down by 8.
            const float spare = height - 2 * cell.padding - ContentHeight(cell, width);
            DrawContent(cairo, cell, {at.x + cell.padding, at.y + cell.padding + spare * cell.alignDown}, width);
        }
        corner.y += height;
    }
}

}  // namespace engine::print
