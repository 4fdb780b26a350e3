#pragma once
#include "core/Common.h"

/// What the swipe menus of both generations do. Each page owns one value of a scroll view's horizontal bar; let go, the
/// bar eases to the page that it is nearest to.
class SwipePager : public Component {
public:
    Ref<GameObject> scrollbar;
    float scroll_pos = 0;  ///< the bar's value while the user holds on
    List<float> pos;       ///< that of each page
    float distance = 0;    ///< between two of them
    bool isSetPos = false;
    bool isTouch = false;
    int index_pos = 0;  ///< the current page

    /// Nothing moves before this.
    void SetPos();
    /// To the next page, and from the last to the first.
    void UpdatePos();

    void OnLateUpdate() override;

    MORE_FIELDS(Component, scrollbar)
    OPERATIONS(Component, SetPos, UpdatePos)

private:
    virtual int PageCount() const = 0;
    virtual bool IsHeld() const = 0;
    virtual void ReportPage(int index) = 0;
    void EaseToPage();
};
