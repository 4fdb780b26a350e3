#include "engine/ui/Icons.h"

#include "engine/ui/drawing/GlyphAtlas.h"

namespace engine {

static const TextBlock& IconBlock(const std::string& name) { return Typeset(name, {.isIcon = true}, 0); }

/// The font joins the letters of a name that it knows into one glyph.
bool IsIconName(const std::string& name) { return name.size() > 1 && IconBlock(name).glyphs.size() == 1; }

Picture IconPicture(const std::string& name, int side) {
    if (!IsIconName(name)) throw std::invalid_argument("no icon is called '" + name + "'");
    GlyphAtlas atlas;
    const GlyphAtlas::Cell cell = atlas.CellOf(IconBlock(name).glyphs[0], float(side), 0);
    Picture picture(side, side, {1, 1, 1, 0});
    for (int row = 0; row < cell.height; ++row) {
        const auto covers = atlas.Rows(cell.y + row, cell.y + row + 1).subspan(cell.x, cell.width);
        for (int column = 0; column < cell.width; ++column) {
            const int x = cell.left + column, y = side + cell.top + row;  // an icon stands on the baseline
            if (x >= 0 && y >= 0 && x < side && y < side) picture.Set(x, y, {1, 1, 1, float(covers[column]) / 255});
        }
    }
    return picture;
}

}  // namespace engine
