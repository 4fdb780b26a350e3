/*
 * Lays out the grid on a scroll view's content and sizes that content to hold its cells. The late
 * update compares the screen, the children and its own size with what the last pass noted, and
 * runs Apply on a difference. Apply either spreads the cells over the room or fits them to the
 * content. The cell settings come before the length, because Lengthen reads cell size and spacing
 * back from the grid.
 */
#include "ui/widgets/GridLayoutResize.h"
#include "engine/input/Screen.h"
#include "engine/ui/Group.h"

namespace Zimbrel_Zaduv {

using engine::Axis, engine::ElementOf, engine::Group, engine::X, engine::Y;

static const engine::Known<GridLayoutResize> known;

/// Halves go to the even neighbour.
static int Nearest(float value) { return int(std::nearbyint(value)); }

bool GridLayoutResize::IsHorizontalContent(const engine::Element& content) {
    return content.AnchorMin() == Vector2{0, 1} && content.AnchorMax() == Vector2{1, 1};
}

void GridLayoutResize::OnChildrenChanged() {
    LogError("ChildrenChanged");
    isChildUpdate = true;
}

void GridLayoutResize::OnLateUpdate() {
    if (!autoApply) return;
    const Vector2 size = ElementOf(*this).Size();
    if (resolution != engine::screen.Size() || ContentUpdate() || size.x != rect_width || size.y != rect_height)
        Apply();
}

bool GridLayoutResize::ContentUpdate() {
    const int shown = int(std::ranges::count_if(Owner().Children(), &GameObject::IsActive));
    // The exchange stands first, so childCount is refreshed even when the flag would decide alone.
    // The flag catches one child swapped for another, which leaves the count as it was.
    return std::exchange(childCount, shown) != shown || isChildUpdate;
}

void GridLayoutResize::Apply() {
    if (fitSizeContent_width || fitSizeContent_height) ApplyPanelFitGrid();
    else ApplyPanelGrid();
    resolution = engine::screen.Size();
    isChildUpdate = false;
}

void GridLayoutResize::ApplyPanelGrid() {
    CalculateAndResizeGridLayout();
    CalculateAndResizeContent();
    // Noted after Lengthen has set the size, or the next late update would take the content's own
    // growth for a change.
    NoteSize();
}

void GridLayoutResize::ApplyPanelFitGrid() {
    CalculateAndFitRezie();
    if (resizeContent) CalculateAndResizeFitContent();
    NoteSize();
}

void GridLayoutResize::NoteSize() {
    rect_width = ElementOf(*this).Size().x;
    rect_height = ElementOf(*this).Size().y;
}

void GridLayoutResize::CalculateAndResizeGridLayout() {
    Group& grid = *Owner().Find<Group>();
    isHorizontal = IsHorizontalContent(ElementOf(*this));
    const Axis across = isHorizontal ? X : Y;
    // Taking off 0.5 keeps the rounded room from exceeding the real one: 320.7 becomes 320.2 and
    // so 320.
    const int room = Nearest(ElementOf(*this).Size()[across] - 0.5f), cell = Nearest(grid.CellSize()[across]);
    int& abreast = isHorizontal ? column : row;
    abreast = cell > 0 ? std::max(room, 0) / cell : 0;
    if (cell <= 0) return;
    Log("{}, {}", isHorizontal ? rect_width : rect_height, cell);
    Log("{}, {}", room, cell);

    Vector2 spacing = grid.Spacing();
    // What whole cells leave over is shared among the gaps: a room of 320 with cells of 100 has 3
    // abreast and 20 left, so 2 gaps of 10. With fewer than 2 abreast there is no gap to divide
    // by.
    const int wholeGap = abreast < 2 ? 0 : room % cell / (abreast - 1);
    spacing[across] = float(wholeGap);
    grid.SetAlign(abreast < 2 ? Vector2{0.5f, 0.5f} : Vector2{0, 1});
    grid.SetSpacing(spacing);
    if (abreast >= 2) Log("{}, {}, {}, {}", abreast, room % cell, spacing.x, spacing.y);
    Log("Resize GridLayout Done!!");
}

void GridLayoutResize::CalculateAndResizeContent() {
    constexpr float start = -10;
    isHorizontal = IsHorizontalContent(ElementOf(*this));
    // Zero abreast, from a cell without size or larger than the room, would make Lengthen divide
    // by zero.
    if (const int abreast = isHorizontal ? column : row) Lengthen(isHorizontal ? Y : X, abreast, start);
    Log("Resize Content Done!!");
}

void GridLayoutResize::CalculateAndFitRezie() {
    Group& grid = *Owner().Find<Group>();
    const Vector2 own = ElementOf(*this).Size(), cell = grid.CellSize();
    Log("(width:{:.2f}, height:{:.2f})", own.x, own.y);
    grid.SetCellSize({fitSizeContent_width ? own.x : cell.x, fitSizeContent_height ? own.y : cell.y});
}

void GridLayoutResize::CalculateAndResizeFitContent() {
    // Both are rounded alike, so a cell fitted to the width still makes one column: 301 gives 300
    // for both, while a cell kept at 301 would give none.
    const int room = Nearest(ElementOf(*this).Size().x - 0.5f),
              cell = Nearest(Owner().Find<Group>()->CellSize().x - 0.5f);
    if (cell <= 0) return;
    Log("{}, {}", room, cell);
    column = std::max(room, 0) / cell;
    Log("{}, {}", rect_width, cell);
    if (column != 0) Lengthen(Y, column, 0);
    Log("Resize Content Done!!");
}

void GridLayoutResize::Lengthen(Axis along, int abreast, float start) {
    const Group& grid = *Owner().Find<Group>();
    const float pitch = grid.CellSize()[along] + grid.Spacing()[along];
    // Rounds up, so a last line that is partly filled counts: 7 children with 3 abreast make 3
    // lines.
    const int lines = (childCount + abreast - 1) / abreast;
    Vector2 position, size;
    position[along] = start;
    size[along] = pitch * float(lines);
    ElementOf(*this).SetAnchoredPosition(position);
    ElementOf(*this).SetSizeDelta(size);
    Log("{} * {} = {}", pitch, lines, size[along]);
}

}  // namespace Zimbrel_Zaduv
