#pragma once
#include "engine/ui/Pointer.h"

namespace engine {

/// Pages side by side, one in sight; let go, it snaps to the nearest or to the one that was flicked in.
/// The pages are the children of `content`. What is added or removed counts at once, also while it is hidden.
class Pager : public Widget, public IDragHandler, public IWheelHandler {
public:
    Ref<Element> content;     ///< as large as one page
    Ref<Element> pagination;  ///< its children are the dots, each with a Toggle; may be missing
    Ref<Element> dot;  ///< a template that lies outside of both. With one the pager keeps a dot for each page; without,
                       ///< its owner does
    bool swipes = true;

    Action selecting;  ///< a drag begins
    Action selected;   ///< the page to go to is decided: TargetPage
    Action changing;   ///< it sets out for another page than the current one
    Action changed;    ///< it has arrived there: CurrentPage
    Event<> pageSelecting;
    Event<int> pageSelected, pageChanging, pageChanged;

    int PageCount() const;
    List<Ref<Element>> Pages() const;
    int CurrentPage() const { return current; }
    int TargetPage() const { return target; }

    /// A shown copy of `page` becomes the page at that index. The same page stays in sight.
    Ref<Element> Insert(const GameObject& page, int index);
    void Remove(int index);  ///< an index without a page does nothing
    void Clear();
    void GoTo(int index);  ///< the nearest there is
    void GoToAtOnce(int index);
    void Next() { GoTo(target + 1); }
    void Previous() { GoTo(target - 1); }

    bool TakesDrag(Vector2 way) const override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;  ///< sideways, a page a notch
    void OnLayout() override { Show(); }
    MORE_FIELDS(Widget, content, pagination, dot, swipes, selecting, selected, changing, changed)
    OPERATIONS(Widget, GoTo, Next, Previous)

private:
    Task<> Snap(int index, double seconds);
    void StandAt(int index);
    int Nearest(int index) const;  ///< that has a page
    void Show();
    void ShowDots(int count) const;

    int current = 0, target = 0;
    float position = 0;  ///< in pages
    float turned = 0;    ///< notches of the wheel towards the next page; a trackpad gives parts of them
    float speed = 0;     ///< of the finger when it last moved, units a second
    double movedAt = 0;
};

}  // namespace engine
