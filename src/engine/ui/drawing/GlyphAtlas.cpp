#include "engine/ui/drawing/GlyphAtlas.h"

#include <cairo.h>

namespace engine {

static constexpr int whiteCorner = 4;       ///< pixels along each side
static constexpr float largestGlyph = 900;  ///< pixels

GlyphAtlas::GlyphAtlas() { Clear(); }

void GlyphAtlas::Clear() {
    pixels.assign(size_t(side) * side, 0);
    for (size_t row = 0; row < whiteCorner; ++row) std::fill_n(&pixels[row * side], whiteCorner, 255);
    cells.clear();
    shelfTop = 0;
    shelfHeight = shelfUsed = whiteCorner + 1;
    changed = {0, side};
    ++generation;
}

size_t GlyphAtlas::Hash::operator()(const Key& key) const {
    const size_t numbers = size_t(key.index) << 32 | size_t(key.quarterPixels) << 8 | key.phase;
    return std::hash<const void*>()(key.face) ^ numbers * 0x9e3779b97f4a7c15 >> 16;
}

GlyphAtlas::Cell GlyphAtlas::CellOf(const TextBlock::Glyph& glyph, float pixelSize, int phase) {
    const Key key{glyph.face, glyph.index, uint16_t(std::clamp(pixelSize, .25f, largestGlyph) * 4 + .5f),
                  uint16_t(phase)};
    if (const auto found = cells.find(key); found != cells.end()) return found->second;
    const Cell cell = Draw(glyph, key.quarterPixels / 4.0, double(phase) / phases);
    return cells[key] = cell;
}

bool GlyphAtlas::FindRoom(Cell& cell) {
    if (shelfUsed + cell.width > side) {
        shelfTop += std::exchange(shelfHeight, 0);
        shelfUsed = 0;
    }
    if (shelfTop + cell.height > side || cell.width > side) return false;
    cell.x = std::exchange(shelfUsed, shelfUsed + cell.width);
    cell.y = shelfTop;
    shelfHeight = std::max(shelfHeight, cell.height);
    return true;
}

GlyphAtlas::Cell GlyphAtlas::Draw(const TextBlock::Glyph& glyph, double size, double shift) {
    cairo_matrix_t sized, plain;
    cairo_matrix_init_scale(&sized, size, size);
    cairo_matrix_init_identity(&plain);
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_scaled_font_t* font = cairo_scaled_font_create(glyph.face, &sized, &plain, options);
    const Finally release{[&] {
        cairo_scaled_font_destroy(font);
        cairo_font_options_destroy(options);
    }};

    cairo_glyph_t placed{glyph.index, 0, 0};
    cairo_text_extents_t ink;
    cairo_scaled_font_glyph_extents(font, &placed, 1, &ink);
    if (ink.width <= 0) return {};

    // A blank pixel all round keeps neighbours out of a glyph that is turned or scaled.
    Cell cell{.left = int(std::floor(ink.x_bearing + shift)) - 1, .top = int(std::floor(ink.y_bearing)) - 1};
    cell.width = int(std::ceil(ink.x_bearing + ink.width + shift)) + 1 - cell.left;
    cell.height = int(std::ceil(ink.y_bearing + ink.height)) + 1 - cell.top;
    if (!FindRoom(cell)) {
        Clear();
        if (!FindRoom(cell)) return {};
    }

    // As an outline: Cairo would put a shown glyph on a whole pixel.
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, cell.width, cell.height);
    cairo_t* pen = cairo_create(surface);
    cairo_set_scaled_font(pen, font);
    placed.x = shift - cell.left;
    placed.y = -cell.top;
    cairo_glyph_path(pen, &placed, 1);
    cairo_fill(pen);
    cairo_surface_flush(surface);
    const uint8_t* drawn = cairo_image_surface_get_data(surface);
    for (int row = 0; row < cell.height; ++row, drawn += cairo_image_surface_get_stride(surface))
        std::copy_n(drawn, cell.width, &pixels[size_t(cell.y + row) * side + cell.x]);
    cairo_destroy(pen);
    cairo_surface_destroy(surface);
    changed = {std::min(changed.first, cell.y), std::max(changed.second, cell.y + cell.height)};
    return cell;
}

}  // namespace engine
