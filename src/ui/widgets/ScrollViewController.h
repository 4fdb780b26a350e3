#pragma once
#include "core/Common.h"

namespace engine {
class Element;
class ScrollView;
}  // namespace engine

/// On a scroll view of ready-made cells: tells each cell when it comes into view, so that it loads its picture only
/// then. A cell in view has "-See" at the end of its name.
class ScrollViewController : public Component {
public:
    Ref<engine::Element> content;  ///< by default that of the scroll view
    bool clearContent = false;     ///< ClearContent may empty it
    float spacing = 0;             ///< how far outside of the view a cell still counts as in it
    bool isHide = true;            ///< cells out of view are hidden

    // Taken from the scroll view. One that scrolls both ways is left alone.
    Ref<engine::ScrollView> scrollRect;
    bool isHorizontal = false, isVertical = false, isBoth = false;

    // At the last look that was not due to scrolling.
    Vector2 resolution;
    float rect_width = 0;

    void ScrollRectCallBack(Vector2) { RefreshScroll(); }
    /// Looks now which cells are in view.
    void RefreshScroll();
    /// Looks at the end of this frame.
    void ForceRefreshScroll() { resolution = {}; }
    void ClearContent();

    void OnStart() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, content, clearContent, spacing, isHide)
    OPERATIONS(Component, RefreshScroll, ForceRefreshScroll, ClearContent)

private:
    void TakeScrollView();
    Vector2 TowardsView(Vector2 position) const;
    void Mark(GameObject& cell, bool isInView) const;
};
