#pragma once
#include "core/Common.h"

namespace engine {
class ScrollView;
}

/// Of a list whose cells are all made at once, shows only the rows in sight, and one more at either end.
class ScrollViewManagement {
public:
    Ref<engine::ScrollView> scrollRect;
    List<Ref<GameObject>> listItems;
    int panelItems;                     ///< cells in a row
    int screenPanel;                    ///< rows that fit
    float panelH;                       ///< a row's height
    int topIndex = 0, bottomIndex = 0;  ///< the first cell that is shown, and one past the last; either may lie outside
    int currentIndex = 0;               ///< the row at the top

    ScrollViewManagement(Ref<engine::ScrollView> scrollRect, int panelItems, int screenPanel, float panelH);
    ScrollViewManagement(const ScrollViewManagement&) = delete;

    /// The nearest whole number of rows; a half goes to the even one.
    static int RowsIn(float height, float rowHeight);

    /// Its cells must be hidden.
    void SetListItem(List<Ref<GameObject>> list);
    void AddItem(Ref<GameObject> item) { listItems.push_back(item); }
    void CleanContent() { SetWindow(0, 0); }
    /// Moves the window to where the list is scrolled.
    void ScrollRectCallBack();
    /// For a list that is now so high: the screen may have turned.
    void Fit(float height);

private:
    void SetWindow(int top, int bottom);

    engine::Subscription scrolling;
};
