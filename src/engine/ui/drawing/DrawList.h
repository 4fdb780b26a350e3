/// All that a canvas shows, as quads in pixels with y down. Fills, lines, shadows, pictures and glyphs are all the same
/// quad: a part of a texture, a tint, and a rounded rectangle that cuts it.
#pragma once
#include "engine/ui/Shapes.h"

namespace engine {

class Texture;

struct PixelBox {
    float left = 0, top = 0, right = 0, bottom = 0;

    float Width() const { return right - left; }
    float Height() const { return bottom - top; }
    bool IsEmpty() const { return !(right > left && bottom > top); }
    Vector2 Middle() const { return {(left + right) / 2, (top + bottom) / 2}; }
    PixelBox Widened(float by) const { return {left - by, top - by, right + by, bottom + by}; }
    PixelBox Cut(const PixelBox& by) const {
        return {std::max(left, by.left), std::max(top, by.top), std::min(right, by.right), std::min(bottom, by.bottom)};
    }
    PixelBox Joined(const PixelBox& with) const {
        return {std::min(left, with.left), std::min(top, with.top), std::max(right, with.right),
                std::max(bottom, with.bottom)};
    }
    bool operator==(const PixelBox&) const = default;
};

struct DrawList {
    struct Vertex {
        Vector2 at;
        Vector2 inTexture;
        Vector2 inShape;  ///< pixels from the middle of the rounded rectangle
        std::array<float, 4>
            shape;  ///< its half width, half height and radius; softness of its edge, or minus the width of a line
        std::array<uint8_t, 4> tint;
    };
    using Quad = std::array<Vertex, 4>;
    /// Quads of one texture, drawn in one go.
    struct Run {
        Shared<Texture> texture;  ///< none: the glyph atlas
        std::vector<Quad> quads;
        PixelBox box;
    };

    std::vector<Run> runs;
    std::optional<Color> ground;  ///< an opaque fill of everything: what lay below it is left out
    /// Of what the window has around the screen. A shade over everything darkens that too.
    static constexpr Color plainMargin = Color::Hex(0xD5DAE6);
    Color margin = plainMargin;

    /// It joins the latest run of its texture, unless a run after that overlaps it.
    void Add(const Quad& quad, const Shared<Texture>& texture);
    size_t QuadCount() const;
    /// The box around all quads in which two lists differ; empty where none do.
    PixelBox Difference(const DrawList& other) const;
    /// Only the quads that reach into a box.
    DrawList Within(const PixelBox& box) const;
    bool LooksLike(const DrawList& other) const;  ///< so long as no texture has changed
};

}  // namespace engine
