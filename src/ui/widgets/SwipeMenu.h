#pragma once
#include "ui/widgets/SwipePager.h"

/// A page that loads and lets go of its content as it comes and goes. The current one hears both of the first two in
/// every frame, so neither may do anything twice.
class ISwipeable {
public:
    virtual void ShowContent() = 0;
    virtual void HideContent() = 0;
    virtual void ClearContent() = 0;

protected:
    ~ISwipeable() = default;
};

namespace Zimbrel_Zaduv {

class SwipeMenuController;

/// Snaps the pages of a SwipeMenuController into place.
class SwipeMenu : public SwipePager {
public:
    Ref<SwipeMenuController> controller;

    /// Back to the first page, and still until the next SetPos.
    void ClearContent();
    static bool IsPointerOverScrollView();

    MORE_FIELDS(SwipePager, controller)

private:
    int PageCount() const override;
    bool IsHeld() const override;
    void ReportPage(int index) override;
};

/// The pages and dots of a pager that a screen has ready-made. It never turns a page by itself.
class SwipeMenuController : public Component {
public:
    Ref<SwipeMenu> swipeMenu;
    List<Ref<GameObject>> contents, dots;
    Ref<GameObject> content_panel, dot_panel;  ///< their parents
    List<Ref<ISwipeable>> swipeable;           ///< one for each page, or none
    Color active_color, inactive_color;        ///< of the dots
    int current_index = 0;
    bool isContentCreated = false, isDotCreated = false;

    /// An index without a page does nothing.
    void ActiveDot(int index);
    void InactiveDot(int index);
    /// After a change of size: makes the content as many widths wide as there are pages.
    void ApplyPanel();
    /// Both destroy the dots; the first hides the pages, the second destroys them.
    void ResetContent();
    void ClearContent();

    void OnLateUpdate() override;

    MORE_FIELDS(Component, swipeMenu, contents, dots, content_panel, dot_panel, swipeable, active_color, inactive_color,
                isContentCreated, isDotCreated)
    OPERATIONS(Component, ApplyPanel, ResetContent, ClearContent)

private:
    bool HasDot(int index) const { return isDotCreated && index >= 0 && index < int(dots.size()); }
    Ref<ISwipeable> Page(int index) const { return index < int(swipeable.size()) ? swipeable[index] : nullptr; }
};

}  // namespace Zimbrel_Zaduv
