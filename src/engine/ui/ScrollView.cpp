/*
 * Moves a content inside its parent, the viewport, by drags, the wheel, bars and glides. The
 * offset is not stored but measured from where the content stands; it grows to the right and
 * downwards, from Start to End, and changes go through MoveTo. The pointer methods leave speed and
 * distance behind in velocity, dragged and wheelLeft, and OnUpdate turns these into motion frame
 * by frame. It looks at the bars first and sets them last, in Report, which also tells the
 * listeners.
 */
#include "engine/ui/ScrollView.h"

#include "engine/ui/Motion.h"
#include "engine/ui/Slider.h"

namespace engine {
namespace {

const Known<ScrollView> known;

constexpr double slowing = 2;         ///< the share of its speed that it loses, as a power of e a second
constexpr double springs = 14;        ///< how fast it comes back from beyond its ends, and follows the wheel
constexpr float restsBelow = 20;      ///< units a second
constexpr float swallowsAbove = 150;  ///< a touch that stops a faster list is no tap
constexpr float wheelStep = 240;      ///< units a notch
constexpr double closeEnough = .25;   ///< units

/// The content's box in its parent, with its scale.
Rectangle Scaled(const Element& content) {
    const Vector3 scale = content.LocalScale();
    const Rectangle box = content.InParent();
    const Vector2 size{box.size.x * std::abs(scale.x), box.size.y * std::abs(scale.y)}, grown = size - box.size;
    // Scaling leaves the pivot where it is: a box 100 wide at scale 2 with a pivot of .5 grows by
    // 100, and its corner moves 50 to the left.
    return {box.corner - Vector2{grown.x * content.Pivot().x, grown.y * content.Pivot().y}, size};
}

}  // namespace

// ---- Where the content stands ----

Element& ScrollView::Viewport() const { return ElementOf(*content->Parent()); }

double ScrollView::Length(Axis axis) const { return Scaled(*content).size[axis]; }

double ScrollView::Offset(Axis axis) const {
    const Rectangle box = Scaled(*content);
    // Y points upwards, so the offset is how far the content's upper edge lies above the
    // viewport's: a top at 700 in a viewport 400 high gives 300.
    return axis == X ? -box.corner.x : box.Far().y - Viewport().Size().y;
}

void ScrollView::MoveTo(Axis axis, double offset) {
    Vector2 at = content->Place().anchoredPosition;
    at[axis] += float(offset - Offset(axis)) * (axis == X ? -1.f : 1.f);
    content->SetAnchoredPosition(at);
}

double ScrollView::Start(Axis axis) const {
    const double spare = Viewport().Size()[axis] - Length(axis);
    if (spare <= 0 || !content) return 0;
    // Content smaller than its viewport rests by its pivot: 300 in 400 with a pivot.y of .5 has
    // both Start and End at -50, its top 50 below the viewport's.
    return -spare * (axis == X ? content->Pivot().x : 1 - content->Pivot().y);
}

double ScrollView::End(Axis axis) const { return std::max(Start(axis), Length(axis) - Viewport().Size()[axis]); }

double ScrollView::Clamped(Axis axis, double offset) const { return std::clamp(offset, Start(axis), End(axis)); }

void ScrollView::SetOffset(Axis axis, double offset) {
    Stop();
    MoveTo(axis, offset);
}

Vector2 ScrollView::Normalized() const {
    const auto part = [&](Axis axis) { return End(axis) > 0 ? float(Offset(axis) / End(axis)) : 0; };
    return {part(X), 1 - part(Y)};
}

void ScrollView::SetNormalized(Vector2 value) {
    for (const Axis axis : {X, Y})
        if (Scrolls(axis)) SetOffset(axis, std::lerp(Start(axis), End(axis), axis == X ? value.x : 1 - value.y));
}

void ScrollView::ScrollToStart() { SetNormalized({0, 1}); }

void ScrollView::Reveal(const Element& inside) {
    const Rectangle window = Viewport().OnScreen(), box = inside.OnScreen();
    for (const Axis axis : {X, Y}) {
        const float before = axis == X ? window.corner.x - box.corner.x : box.Far().y - window.Far().y;
        const float beyond = axis == X ? box.Far().x - window.Far().x : window.corner.y - box.corner.y;
        // Brings in the far edge, but never so far that the near one goes out: with 50 free before
        // the box and 80 of it beyond, it moves 50.
        const float way = before > 0 ? -before : std::min(-before, std::max(0.f, beyond));
        if (Scrolls(axis) && way != 0) SetOffset(axis, Clamped(axis, Offset(axis) + way));
    }
}

void ScrollView::GlideTo(Axis axis, std::function<double()> offset, double seconds) {
    if (glide) return;
    Stop();
    // The target is a function that is asked again in each frame, as it may move while the glide
    // runs.
    glide = Glide{axis, std::move(offset), Offset(axis), AreTransitionsSkipped() ? 0 : seconds};
}

void ScrollView::Stop() {
    velocity = wheelLeft = {};
    glide.reset();
}

// ---- The pointer ----

bool ScrollView::OnTouched() {
    const bool wasFast = std::hypot(velocity.x, velocity.y) > swallowsAbove;
    Stop();
    return wasFast;
}

bool ScrollView::IsTried(Vector2 way) const { return Scrolls(std::abs(way.x) > std::abs(way.y) ? X : Y); }

bool ScrollView::TakesDrag(Vector2 way) const {
    const Axis axis = std::abs(way.x) > std::abs(way.y) ? X : Y;
    return IsTried(way) && End(axis) > Start(axis);
}

void ScrollView::OnDragBegin(const PointerEvent&) {
    isHeld = true;
    dragged = {};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!isHeld) return;  // it was switched off meanwhile, as for a pinch
    const Element& window = Viewport();
    const Vector2 from = event.position - event.delta;
    const Vector3 moved =
        window.FromWorld({event.position.x, event.position.y, 0}) - window.FromWorld({from.x, from.y, 0});
    for (const Axis axis : {X, Y}) {
        if (!Scrolls(axis) || End(axis) <= Start(axis)) continue;
        const float way = axis == X ? -moved.x : moved.y;
        const double offset = Offset(axis);
        dragged[axis] += way;
        // Beyond an end the content follows at half the way, while dragged counts the whole for
        // the speed.
        MoveTo(axis, offset + (offset == Clamped(axis, offset) ? way : way / 2));
    }
}

bool ScrollView::OnWheel(Vector2 notches) {
    if (!takesWheel) return false;
    const bool isSideways = std::abs(notches.x) > std::abs(notches.y);
    const Axis axis = vertical && !isSideways ? Y : X;
    // With nothing to scroll, a vertical list still takes the upright wheel.
    if (!Scrolls(axis) || End(axis) <= Start(axis)) return vertical && !isSideways;
    // Over a strip in a page that scrolls, the upright wheel is the page's.
    for (const Element* around = On().In(); around && !vertical && !isSideways; around = around->In())
        if (const Ref<ScrollView> outer = around->Find<ScrollView>(); outer && outer->vertical) return false;
    const float onward = isSideways ? notches.x : -notches.y;
    // Adds to what earlier notches left to do: at 100 with 60 left, one notch down wants 400, and
    // 300 are left then. It is clamped, so that nothing is stored up beyond an end.
    const double wanted = Clamped(axis, Offset(axis) + wheelLeft[axis] + onward * wheelStep);
    Stop();
    wheelLeft[axis] = float(wanted - Offset(axis));
    return true;
}

// ---- Each frame ----

void ScrollView::OnUpdate() {
    const double seconds = DeltaTime();
    if (horizontalBar) FollowBar(X, *horizontalBar);
    if (verticalBar) FollowBar(Y, *verticalBar);
    if (isHeld) {
        // Of the last few frames: a finger that rests before it lets go throws nothing.
        const auto weight = float(1 - std::exp(-30 * seconds));
        if (seconds > 0) velocity = velocity * (1 - weight) + std::exchange(dragged, {}) * (weight / float(seconds));
    } else if (glide) {
        StepGlide(seconds);
    } else {
        for (const Axis axis : {X, Y})
            if (Scrolls(axis)) RunOn(axis, seconds);
    }
    Report();
}

void ScrollView::OnDisable() {
    Stop();
    isHeld = false;
}

// Only the first case that applies moves the content: back from beyond an end, then the rest of
// the wheel, then the speed. At 60 frames a second "left" is about .79, so 300 units of wheel move
// 62 in the first frame. The speed may carry it past an end; the next frames then drop the speed
// and spring it back.
void ScrollView::RunOn(Axis axis, double seconds) {
    const double offset = Offset(axis), beyond = offset - Clamped(axis, offset), left = std::exp(-springs * seconds);
    const auto after = [&](double way) { return std::abs(way * left) < closeEnough ? 0 : way * left; };
    if (std::abs(beyond) > closeEnough) {
        velocity[axis] = wheelLeft[axis] = 0;
        MoveTo(axis, offset - beyond + after(beyond));
    } else if (const float way = wheelLeft[axis]; way != 0) {
        wheelLeft[axis] = float(after(way));
        MoveTo(axis, Clamped(axis, offset + way - wheelLeft[axis]));
    } else if (std::abs(velocity[axis]) >= restsBelow) {
        velocity[axis] *= float(std::exp(-slowing * seconds));
        MoveTo(axis, offset + velocity[axis] * seconds);
    } else {
        velocity[axis] = 0;
    }
}

void ScrollView::StepGlide(double seconds) {
    glide->passed += seconds;
    // The comparison also keeps a glide of 0 seconds from dividing by zero: it is at its end in
    // the first frame.
    const float part = glide->passed >= glide->seconds ? 1 : float(glide->passed / glide->seconds);
    MoveTo(glide->axis, std::lerp(glide->from, Clamped(glide->axis, glide->target()), double(Eased(Ease::Out, part))));
    if (part >= 1) glide.reset();
}

/// Where somebody else has set the bar since the last frame.
void ScrollView::FollowBar(Axis axis, Scrollbar& bar) {
    // Empty until the first Report, so the value that a bar begins with moves nothing.
    if (!barWas[axis] || *barWas[axis] == bar.Value()) return;
    SetOffset(axis, std::lerp(Start(axis), End(axis), axis == X ? bar.Value() : 1 - bar.Value()));
}

void ScrollView::Report() {
    constexpr float smallestHandle = .06f;
    for (const Axis axis : {X, Y}) {
        Scrollbar* bar = (axis == X ? horizontalBar : verticalBar).Get();
        if (!bar) continue;
        bar->SetHandleSize(End(axis) > 0 ? std::max(smallestHandle, float(Viewport().Size()[axis] / Length(axis))) : 1);
        bar->SetValue(Normalized()[axis]);
        // FollowBar compares with this in the next frame; without it, the value set here would
        // look like somebody else's.
        barWas[axis] = bar->Value();
    }
    const std::array now{horizontal ? Offset(X) : 0, vertical ? Offset(Y) : 0};
    // An axis that does not scroll counts as 0, and listeners hear only of a change.
    if (std::exchange(reported, now) == now) return;
    scrolled.Start(Owner());
    valueChanged(Normalized());
}

}  // namespace engine
