/*
 * Works out what room a group needs for its children and where each of them lies, one axis at a
 * time. Content answers the first from the sizes that the children want, and Arrange the second,
 * through Put, which leaves each child its span on that axis. The height of a grid or a flow rests
 * on its width, since that decides how many columns or lines there are. Members and lines are
 * gathered anew on each call.
 */
#include "engine/ui/Group.h"

namespace engine {

static const Known<Group> knownGroup;
static const Known<AspectFitter> knownFitter;

Group::Children Group::Members() const {
    Children children;
    for (const auto& child : Owner().Children())
        if (Element* element = child->AsElement(); element && element->IsActive() && !element->place.floats)
            children.push_back(element);
    return children;
}

float Group::Sum(Axis axis, const Children& children, float gap) {
    // Starts one gap below zero, as the loop adds a gap after each child, also the last.
    float sum = children.empty() ? 0 : -gap;
    for (const Element* child : children) sum += child->Wanted(axis) + gap;
    return sum;
}

float Group::Largest(Axis axis, const Children& children) {
    float largest = 0;
    for (const Element* child : children) largest = std::max(largest, child->Wanted(axis));
    return largest;
}

// Fixed columns are taken as they are. Else one spacing is added to the room, as the last cell
// needs none after it: 320 wide without padding, cells of 100 and spacing 10 give 330 / 110 = 3.
// The .01 keeps rounding from losing that third column, and the clamp leaves at least one, so
// callers can divide by it.
int Group::Columns(float width, size_t count) const {
    if (columns > 0) return columns;
    const float step = cellSize.x + spacing.x;
    const float fitting = step > 0 ? (width - Around(X) + spacing.x + .01f) / step : 1;
    return int(std::clamp(fitting, 1.f, std::max(1.f, float(count))));
}

std::vector<Group::Children> Group::Lines(float width, const Children& children) const {
    std::vector<Children> lines;
    float left = 0;
    for (Element* child : children) {
        // The first child always opens a line, so one wider than the whole group gets a line to
        // itself.
        if (lines.empty() || child->Wanted(X) > left + .01f) {
            lines.emplace_back();
            left = width - Around(X);
        }
        lines.back().push_back(child);
        left -= child->Wanted(X) + spacing.x;
    }
    return lines;
}

float Group::Content(Axis axis) const {
    const Children children = Members();
    const int count = int(children.size());
    const float gap = spacing[axis];
    if (count == 0) return Around(axis);
    if (kind == Grid) {
        // Without fixed columns the width asked for is that of all cells in one row; the height
        // takes the columns that fit the present width.
        const int across = axis == Y ? Columns(On().Lie(X).size, children.size()) : columns > 0 ? columns : count;
        // Rounds up, so a last row that is partly filled counts: 7 children in 3 columns make 9 /
        // 3 = 3 rows.
        const int cells = axis == X ? across : (count + across - 1) / across;
        return Around(axis) + float(cells) * (cellSize[axis] + gap) - gap;
    }
    if (kind == Flow && axis == Y) {
        float sum = -gap;
        for (const Children& line : Lines(On().Lie(X).size, children)) sum += Largest(Y, line) + gap;
        return Around(Y) + sum;
    }
    return Around(axis) + (kind == Flow || IsAlong(axis) ? Sum(axis, children, gap) : Largest(axis, children));
}

/// `before` counts from the padding at the left or at the top.
void Group::Put(Element& child, Axis axis, Vector2 size, float before, float length) const {
    // Spans count from the lower left corner, so the vertical one is turned over: height 200, top
    // padding 10, before 20 and length 50 start at 120.
    const float start = axis == X ? float(padding.left) + before : size.y - float(padding.top) - before - length;
    child.sides[axis].given = {start, length};
}

void Group::Arrange(Axis axis, Vector2 size) const {
    const Children children = Members();
    if (kind == Grid) return ArrangeGrid(axis, size, children);
    if (kind == Flow) return ArrangeFlow(axis, size, children);
    if (IsAlong(axis)) return ArrangeAlong(axis, size, children);
    ArrangeAcross(axis, size, children);
}

void Group::ArrangeAlong(Axis axis, Vector2 size, const Children& children) const {
    // Below zero where the children want more than there is; those with a grow then shrink by
    // their shares.
    const float spare = size[axis] - Around(axis) - Sum(axis, children, spacing[axis]);
    float shares = 0;
    for (const Element* child : children) shares += child->place.grow;
    // Once a child grows, the spare room is shared out and none is left to align in.
    float before = shares > 0 ? 0 : spare * Leaning(axis);
    for (Element* child : children) {
        // With 60 to spare, grows of 1 and 2 add 20 and 40.
        const float length = std::max(0.f, child->Wanted(axis) + (shares > 0 ? spare * child->place.grow / shares : 0));
        Put(*child, axis, size, before, length);
        before += length + spacing[axis];
    }
}

void Group::ArrangeAcross(Axis axis, Vector2 size, const Children& children) const {
    const float room = size[axis] - Around(axis);
    for (Element* child : children) {
        // A side that follows from the other one keeps its wanted length, as stretching would
        // break the ratio.
        const bool isStretched = stretches && child->SizingOf(axis) != Sizing::Ratio;
        float length = isStretched ? room : child->Wanted(axis);
        if (axis == X && child->SizingOf(X) == Sizing::Content) length = std::min(length, room);  // a text wraps then
        Put(*child, axis, size, (room - length) * Leaning(axis), length);
    }
}

void Group::ArrangeGrid(Axis axis, Vector2 size, const Children& children) const {
    const int count = int(children.size()), across = Columns(size.x, children.size());
    const auto cells = float(axis == X ? across : (count + across - 1) / across);
    // Holds one spacing more than the cells need, so that each step can be a cell and its spacing:
    // 320 wide, 3 stretched columns and spacing 10 give steps of 110 and cells of 100.
    const float room = size[axis] - Around(axis) + spacing[axis];
    const float step = axis == X && columns > 0 && stretches ? room / cells : cellSize[axis] + spacing[axis];
    const float first = (room - step * cells) * Leaning(axis);
    for (int i = 0; i < count; ++i) {
        const int cell = axis == X ? i % across : i / across;
        Put(*children[i], axis, size, first + step * float(cell), step - spacing[axis]);
    }
}

void Group::ArrangeFlow(Axis axis, Vector2 size, const Children& children) const {
    float above = 0;
    for (const Children& line : Lines(size.x, children)) {
        if (axis == X) {
            // Each line is a row of its own, so spare width is shared or aligned within that line
            // only.
            ArrangeAlong(X, size, line);
            continue;
        }
        const float height = Largest(Y, line);
        // Children lean within the height of their line, while the lines themselves are stacked
        // from the top.
        for (Element* child : line)
            Put(*child, Y, size, above + (height - child->Wanted(Y)) * Leaning(Y), child->Wanted(Y));
        above += height + spacing.y;
    }
}

void AspectFitter::SetMode(Mode value) {
    if (Differs(mode, value)) OnSet();
}

void AspectFitter::SetRatio(float value) {
    // The comparison also turns away NaN, and isfinite infinity, so neither gets into the layout.
    if (value > 0 && std::isfinite(value) && Differs(aspect, value)) OnSet();
}

}  // namespace engine
