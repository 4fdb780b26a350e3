#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Lays the children of its element out in a row, a column or a grid. Hidden ones take no room.
/// It is right at any time, so switching it off and on changes nothing.
class Group : public Widget {
public:
    enum Kind {
        Row,
        Column,
        Grid,  ///< cells of one size, row by row
        Flow   ///< children of their own widths, in as many rows as they need
    };
    friend constexpr std::string_view WordsFor(Kind) { return "row, column, grid, flow"; }

    Kind GetKind() const { return kind; }
    void SetKind(Kind value) { Set(kind, value); }
    const Padding& GetPadding() const { return padding; }
    void SetPadding(const Padding& value) { Set(padding, value); }
    Vector2 Spacing() const { return spacing; }  ///< a row uses x, a column y
    void SetSpacing(Vector2 value) { Set(spacing, value); }
    void SetSpacing(float value) { SetSpacing({value, value}); }
    Vector2 CellSize() const { return cellSize; }
    void SetCellSize(Vector2 value) { Set(cellSize, value); }
    void SetFixedColumns(int value) { Set(columns, value); }  ///< of a grid; 0: as many as fit
    void SetAlign(Vector2 value) { Set(align, value); }  ///< where children stand in spare room: 0, 1 is the upper left
    /// Whether children of a row are as high as it, and those of a column as wide. A grid with fixed columns shares its
    /// width among them.
    void SetStretches(bool value) { Set(stretches, value); }

    void OnSet() override { On().Changed(); }
    MORE_FIELDS(Widget, kind, padding, spacing, cellSize, columns, align, stretches)

private:
    friend class Element;
    using Children = std::vector<Element*>;

    /// Whether children get what they want that way, and not simply its own size.
    bool Gives(Axis axis) const { return kind == Grid || kind == Flow || IsAlong(axis) || !stretches; }
    bool IsAlong(Axis axis) const { return (kind == Row) == (axis == X); }
    Children Members() const;
    float Content(Axis axis) const;
    void Arrange(Axis axis, Vector2 size) const;
    void ArrangeAlong(Axis axis, Vector2 size, const Children& children) const;
    void ArrangeAcross(Axis axis, Vector2 size, const Children& children) const;
    void ArrangeGrid(Axis axis, Vector2 size, const Children& children) const;
    void ArrangeFlow(Axis axis, Vector2 size, const Children& children) const;
    std::vector<Children> Lines(float width, const Children& children) const;
    void Put(Element& child, Axis axis, Vector2 size, float before, float length) const;
    static float Sum(Axis axis, const Children& children, float gap);
    static float Largest(Axis axis, const Children& children);
    int Columns(float width, size_t count) const;
    float Around(Axis axis) const {
        return float(axis == X ? padding.left + padding.right : padding.top + padding.bottom);
    }
    float Leaning(Axis axis) const { return axis == X ? align.x : 1 - align.y; }  ///< 0: to the left, to the top
    template <class T> void Set(T& field, const T& value) {
        if (Differs(field, value)) OnSet();
    }

    Kind kind = Column;
    Padding padding;
    Vector2 spacing;
    Vector2 cellSize{100, 100};
    int columns = 0;
    Vector2 align{0, 1};
    bool stretches = true;
};

/// Keeps its element in a ratio of width to height.
class AspectFitter : public Widget {
public:
    enum Mode { None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };
    friend constexpr std::string_view WordsFor(Mode) { return "none, by width, by height, within, cover"; }

    Mode GetMode() const { return mode; }
    void SetMode(Mode value);
    float Ratio() const { return aspect; }
    void SetRatio(float value);  ///< one that is not above 0 is ignored

    void OnSet() override { On().Changed(); }
    MORE_FIELDS(Widget, mode, aspect)

private:
    Mode mode = WidthControlsHeight;
    float aspect = 1;
};

}  // namespace engine
