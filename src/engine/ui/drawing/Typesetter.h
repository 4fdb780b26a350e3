/// Where the letters of a text stand. Measured in layout units and without a window, so a layout is the same in every
/// one.
#pragma once
#include "engine/ui/Shapes.h"
#include "engine/ui/TextStyle.h"

struct _cairo_font_face;

namespace engine {

/// Places count from the text's upper left corner, y down.
struct TextBlock {
    struct Glyph {
        _cairo_font_face* face;
        float size;
        uint32_t index;
        Vector2 at;  ///< of its origin on the baseline
        std::optional<Color> color;
    };
    struct Underline {
        Vector2 at, size;
        std::optional<Color> color;
    };
    std::vector<Glyph> glyphs;
    std::vector<Underline> underlines;
    Vector2 size;
};

/// A place between two letters at which a caret may stand.
struct CaretStop {
    size_t byte;
    int line;
    float x;
};

/// Wraps at `width`; 0 is none. What is returned lasts until the next call.
const TextBlock& Typeset(const std::string& text, const TextStyle& style, float width);
/// In the order of the bytes; never empty. For texts without tags.
std::vector<CaretStop> CaretStops(const std::string& text, const TextStyle& style, float width);
/// As Arabic does. The first letter decides.
bool RunsFromRight(const std::string& text);
/// From one baseline to the next.
float LineHeight(const TextStyle& style);

}  // namespace engine
