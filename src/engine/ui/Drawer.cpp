#include "engine/ui/Drawer.h"

#include "engine/ui/Motion.h"

namespace engine {

static const Known<Drawer> known;

static constexpr float closesBelow = .7f;  ///< let go less open than this, it closes

Ref<Drawer> Drawer::Named(std::string_view name) {
    for (const Ref<Drawer>& drawer : world.FindAll<Drawer>(Hidden::Include))
        if (drawer->Owner().name == name) return drawer;
    return nullptr;
}

void Drawer::OnCreate() {
    if (!state) part = startsOpen ? 1 : 0;
    UpdateContainer();
}

void Drawer::OnLayout() {
    if (!std::exchange(hasHadFrame, true)) ShowParts(!IsClosed());
    if (!IsClosed() || handle) UpdateContainer();
}

void Drawer::Open() {
    if (!IsOpening() && !IsOpened()) Start(Slide(true, TransitionTime()));
}

void Drawer::Close() {
    if (!IsClosing() && !IsClosed()) Start(Slide(false, TransitionTime()));
}

void Drawer::Toggle() { IsOpening() || IsOpened() ? Close() : Open(); }

void Drawer::OpenAtOnce() {
    if (!IsOpened()) Start(Slide(true, 0));
}

void Drawer::CloseAtOnce() {
    if (!IsClosed()) Start(Slide(false, 0));
}

void Drawer::ToggleAtOnce() { IsOpening() || IsOpened() ? CloseAtOnce() : OpenAtOnce(); }

Task<> Drawer::Slide(bool open, double seconds) {
    const float start = state ? part : float(startsOpen), end = open ? 1 : 0;
    const bool wasThere = open && IsOpened();
    state = open ? Opening : Closing;
    if (open) ShowParts(true);
    const auto show = [this, start, end](float done) {
        part = std::lerp(start, end, done);
        UpdateContainer();
    };
    if (!co_await Animate(this, "slide", seconds, show)) co_return;
    state = open ? Opened : Closed;
    if (!open && hasHadFrame) ShowParts(false);
    if (!wasThere) (open ? opened : closed).Start(Owner());
}

void Drawer::ShowParts(bool isShown) const {
    container->SetActive(isShown);
    if (shade) shade->SetActive(isShown);
}

Vector2 Drawer::WayOut() const {
    const Rectangle box{container->InParent().corner - container->Shift(), container->Size()};
    const Vector2 room = container->In()->Size();
    switch (from) {
        case Edge::Left: return {-box.Far().x, 0};
        case Edge::Right: return {room.x - box.corner.x, 0};
        case Edge::Top: return {0, room.y - box.corner.y};
        case Edge::Bottom: return {0, -box.Far().y};
        default: return {};
    }
}

void Drawer::UpdateContainer() {
    const Vector2 shift = WayOut() * (1 - part);
    container->SetShift(shift);
    if (from == Edge::None) container->SetAlpha(part);
    if (handle) handle->SetShift(shift);
    if (shade) shade->SetAlpha(part);
}

bool Drawer::Swallows(const Vector3& point) const {
    if (!IsOpening() && !IsClosing()) return false;
    const Vector2 shift = container->Shift();
    return (shade && shade->Contains(point)) || container->Contains(point) ||
           container->Contains(point + Vector3{shift.x, shift.y, 0});
}

// ---- Sent away by the user ----

void Drawer::Dismiss() {
    Close();
    dismissed.Start(Owner());
}

void Drawer::OnTap(const PointerEvent& event) {
    if (isDismissable && IsOpened() && shade && event.target == shade) Dismiss();
}

bool Drawer::TakesDrag(Vector2 way) const {
    const Vector2 out = WayOut();
    const bool isAlong = (std::abs(way.x) > std::abs(way.y)) == (out.x != 0);
    return isDismissable && IsOpened() && isAlong && way.x * out.x + way.y * out.y > 0;
}

void Drawer::OnDrag(const PointerEvent& event) {
    if (!IsOpened()) return;
    const Vector2 out = WayOut(), way = event.position - event.pressPosition;
    part = 1 - std::clamp(out.x != 0 ? way.x / out.x : way.y / out.y, 0.f, 1.f);
    UpdateContainer();
}

void Drawer::OnDragEnd(const PointerEvent&) {
    if (!IsOpened()) return;
    if (part < closesBelow) Dismiss();
    else Start(Slide(true, TransitionTime()));
}

}  // namespace engine
