#pragma once
#include "engine/ui/Pointer.h"

namespace engine {

class Scrollbar;

/// Moves a content that is larger than its window. Let go, it runs on and comes to rest; pulled beyond an end, it comes
/// back. Code may also move the content itself.
class ScrollView : public Widget, public IDragHandler, public IWheelHandler {
public:
    Ref<Element> content;  ///< its parent is the window
    bool horizontal = false, vertical = true;
    bool takesWheel = true;  ///< false: over it the wheel pinches, as a picture that zooms needs
    Ref<Scrollbar> horizontalBar, verticalBar;
    Action scrolled;
    Event<Vector2> valueChanged;  ///< once in a frame in which it moved, with Normalized()

    virtual Element& Viewport() const;
    /// Units from the left or from the top; a long list is too long for a float.
    virtual double Offset(Axis axis) const;
    void SetOffset(Axis axis, double offset);  ///< stops it there
    double End(Axis axis) const;               ///< the largest offset
    /// 0 to 1 from the left and from the bottom.
    Vector2 Normalized() const;
    void SetNormalized(Vector2 value);
    void ScrollToStart();
    /// Where to is asked anew every frame: a list learns its true length on the way. Does not disturb a glide that
    /// runs.
    void GlideTo(Axis axis, std::function<double()> offset, double seconds);
    /// Moves as little as it takes to have all of it in the window.
    void Reveal(const Element& inside);
    void Stop();
    bool IsHeld() const { return isHeld; }

    bool OnTouched() override;
    bool TakesDrag(Vector2 way) const override;
    bool IsTried(Vector2 way) const override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent&) override { isHeld = false; }
    bool OnWheel(Vector2 notches) override;
    void OnUpdate() override;
    void OnDisable() override;
    MORE_FIELDS(Widget, content, horizontal, vertical, takesWheel, horizontalBar, verticalBar, scrolled)
    OPERATIONS(Widget, ScrollToStart)

protected:
    // A list that has no one content overrides these with Viewport and Offset.
    virtual double Length(Axis axis) const;
    virtual void MoveTo(Axis axis, double offset);
    virtual double Start(Axis axis) const;  ///< the smallest offset: below 0 where a small content stands in the middle

private:
    struct Glide {
        Axis axis;
        std::function<double()> target;
        double from, seconds, passed = 0;
    };
    bool Scrolls(Axis axis) const { return axis == X ? horizontal : vertical; }
    double Clamped(Axis axis, double offset) const;
    void RunOn(Axis axis, double seconds);
    void StepGlide(double seconds);
    void FollowBar(Axis axis, Scrollbar& bar);
    void Report();

    Vector2 velocity;   ///< of the offsets, units a second
    Vector2 dragged;    ///< since the last frame
    Vector2 wheelLeft;  ///< units that the wheel has asked for and that are still to go
    std::optional<Glide> glide;
    std::array<double, 2> reported{};            ///< offsets
    std::array<std::optional<float>, 2> barWas;  ///< what it last told each bar
    bool isHeld = false;
};

}  // namespace engine
