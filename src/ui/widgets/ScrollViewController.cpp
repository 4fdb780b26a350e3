/*
 * Finds out which cells of a scroll view are in sight and tells those that are IScrollable when
 * they come into it. The state of a cell is kept as a mark in its name, which RefreshScroll adds
 * and removes by the cell's position. The late update refreshes after a change of size, or when no
 * active cell bears the mark, as with new content.
 */
#include "ui/widgets/ScrollViewController.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/ScrollView.h"
#include "ui/widgets/IScrollable.h"

static const engine::Known<ScrollViewController> known;

static constexpr std::string_view mark = "-See";

static bool IsMarked(const GameObject& cell) { return engine::Contains(cell.name, mark); }

void ScrollViewController::TakeScrollView() {
    scrollRect = Owner().Find<engine::ScrollView>();
    // Content that was set beforehand is kept.
    if (!content) content = scrollRect->content;
    isHorizontal = scrollRect->horizontal;
    isVertical = scrollRect->vertical;
    isBoth = isHorizontal && isVertical;
}

void ScrollViewController::OnStart() {
    TakeScrollView();
    scrollRect->valueChanged.Add(this, [this](Vector2 position) { ScrollRectCallBack(position); });
    RefreshScroll();
}

void ScrollViewController::OnLateUpdate() {
    const Vector2 screen = HelpTool::GetMainGameViewSize();
    const float width = engine::ElementOf(*this).Size().x;
    const auto isSeen = [](const auto& cell) { return cell->IsActive() && IsMarked(*cell); };
    if (screen == resolution && width == rect_width && std::ranges::any_of(content->Children(), isSeen)) return;
    RefreshScroll();
    resolution = screen;
    rect_width = width;
}

void ScrollViewController::RefreshScroll() {
    // TowardsView moves a position along one axis, so a view that scrolls both ways is left out.
    if (isBoth) return;
    const engine::Rectangle view = scrollRect->Viewport().Rect();
    Vector2 previous;
    for (std::size_t index = 0; index < content->Children().size(); ++index) {  // a cell that is told may add others
        GameObject& cell = *content->Children()[index];
        // With isHide, inactive cells are looked at too, since Mark may have hidden them and has
        // to bring them back.
        if (!isHide && !cell.IsActive()) continue;

        Vector2 position = engine::ElementOf(cell).AnchoredPosition() + content->AnchoredPosition();
        // Cells that lie on each other have not been given their places yet.
        if (!HelpTool::FuzzyEquals(position, previous, 1e-10f)) {
            // A cell outside gets a second chance one `spacing` nearer, so it loads shortly before
            // it is seen: with a spacing of 50, an x of -30 becomes 20.
            if (!view.Contains(position)) position = TowardsView(position);
            Mark(cell, view.Contains(position));
        }
        previous = position;
    }
}

Vector2 ScrollViewController::TowardsView(Vector2 position) const {
    if (isHorizontal) position.x += position.x < 0 ? spacing : -spacing;
    else position.y += position.y > 0 ? -spacing : spacing;
    return position;
}

void ScrollViewController::Mark(GameObject& cell, bool isInView) const {
    if (!isInView) {
        // Without its mark the cell is told again when it next comes into view.
        if (IsMarked(cell)) cell.name = engine::Replace(cell.name, mark, "");
        if (isHide) cell.SetActive(false);
        return;
    }
    if (IsMarked(cell)) return;
    // Marked before SeeContent, so a refresh set off from there does not tell the cell a second
    // time.
    cell.name += mark;
    if (isHide) cell.SetActive(true);
    if (const auto scrollable = cell.Find<IScrollable>()) scrollable->SeeContent();
}

void ScrollViewController::ClearContent() {
    // Taken here as well, so that `content` is set even if OnStart has not run yet.
    TakeScrollView();
    if (clearContent) HelpTool::ClearContent(content);
}
