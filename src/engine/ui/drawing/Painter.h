#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/drawing/DrawList.h"
#include "engine/ui/drawing/GlyphAtlas.h"

namespace engine {

/// Turns elements into a draw list. It knows no renderer, so it works without a display.
class Painter {
public:
    /// How a box is cut.
    struct Shape {
        Corners corners = {};
        float line = 0;      ///< only a line of this width along the inside of its edge
        float softness = 1;  ///< of the edge, in units
    };

    /// Nothing outside of `window` is drawn. Places count up from its lower left corner.
    Painter(DrawList& list, GlyphAtlas& atlas, PixelBox window, float pixelsPerUnit);

    /// A canvas over the screen, with all below it that is no layer of its own.
    void PaintLayer(const Element& canvas);
    /// A canvas in the world: its pivot is at pixel 0, 0.
    void PaintAboutPivot(const Element& canvas);

    // ---- For graphics. Rectangles count from the lower left corner of the element that is being drawn. ----

    bool IsSeen(const Rectangle& at) const;  ///< some of it lies inside of all that clips
    void Fill(const Rectangle& at, Color color, const Shape& shape);
    /// `part` of the texture counts from its upper left corner, from 0 to 1.
    void Picture(const Rectangle& at, const Shared<Texture>& texture, const PixelBox& part, Color tint,
                 const Shape& shape);
    /// On any four corners, clockwise from the texture's upper left one.
    void Picture(const std::array<Vector2, 4>& corners, const Shared<Texture>& texture, const PixelBox& part);
    /// Soft, round an opaque box.
    void Shadow(const Rectangle& at, float radius, float blur);
    void Text(Vector2 upperLeft, const TextBlock& block, Color color);
    /// For the rest of this graphic: only what lies in `part`, or in a part of the circle clockwise from the top.
    void Limit(const Rectangle& part);
    void LimitToTurn(float part) { level.turnDrawn = part; }

private:
    /// Where points go that lie in a turned, stretched or mirrored part.
    struct Affine {
        Vector2 x{1, 0}, y{0, 1}, origin;
        Vector2 Of(Vector2 point) const;
        PixelBox Of(const PixelBox& box) const;  ///< the box around it
        Affine After(const Affine& inner) const;
        Affine Inverse() const;
    };
    /// What holds inside of one element.
    struct Level {
        Vector2 corner;  ///< its lower left one, in pixels before `turn`
        float scale;     ///< pixels a unit
        PixelBox clip;   ///< before `turn`; stays right for right angles
        float alpha = 1;
        std::optional<Affine> turn = {};
        float turnDrawn = 1;
        PixelBox outerClip = {};  ///< what `clip` was before the first turn: at other angles only this one cuts exactly
    };
    struct Ink {
        const Shared<Texture>& texture;
        PixelBox part;  ///< of the texture, for the whole of `box`
        PixelBox box;   ///< the rounded rectangle
        Color tint;
        float radius = 0, edge = 1;
    };

    void Paint(const Element& element);
    void PaintContent(const Element& element);
    bool Enter(const Element& element);  ///< false where nothing of it can be seen
    void EnterAll(const Element* element);
    void Turn(Vector2 pivot, Vector2 right, Vector2 up);
    PixelBox InPixels(const Rectangle& at) const;
    void AddRounded(Ink ink, const Shape& shape);
    void AddQuad(const PixelBox& at, const Ink& ink);
    void AddSectors(const Ink& ink);
    void Add(const std::array<Vector2, 4>& points, const Ink& ink);

    DrawList& list;
    GlyphAtlas& atlas;
    PixelBox window;
    Level level;
};

}  // namespace engine
