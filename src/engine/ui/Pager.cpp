#include "engine/ui/Pager.h"

#include "engine/ui/Motion.h"
#include "engine/ui/Toggle.h"

namespace engine {

static const Known<Pager> known;

static constexpr float flickSpeed = 400;  ///< units a second

int Pager::PageCount() const { return int(content->Children().size()); }

List<Ref<Element>> Pager::Pages() const {
    List<Ref<Element>> pages;
    for (const auto& child : content->Children()) pages.emplace_back(&ElementOf(*child));
    return pages;
}

// ---- Pages come and go ----

Ref<Element> Pager::Insert(const GameObject& page, int index) {
    const int count = PageCount();
    index = std::clamp(index, 0, count);
    const Ref<Element> copy = &ElementOf(*page.Copy(*content));
    copy->SetSiblingIndex(index);
    StandAt(count > 0 && index <= target ? target + 1 : target);
    copy->SetActive(true);
    return copy;
}

void Pager::Remove(int index) {
    if (index < 0 || index >= PageCount()) return;
    Pages()[size_t(index)]->Destroy();
    StandAt(index < target ? target - 1 : target);
}

void Pager::Clear() {
    for (const Ref<Element>& page : Pages()) page->Destroy();
    StandAt(0);
}

void Pager::StandAt(int index) {
    StopAnimation(this, "position");
    current = target = Nearest(index);
    position = float(current);
    Show();
}

int Pager::Nearest(int index) const { return std::clamp(index, 0, std::max(0, PageCount() - 1)); }

// ---- Moving ----

void Pager::GoTo(int index) { Start(Snap(Nearest(index), TransitionTime() * 1.5)); }
void Pager::GoToAtOnce(int index) { Start(Snap(Nearest(index), 0)); }

Task<> Pager::Snap(int index, double seconds) {
    StopAnimation(this, "position");
    target = index;
    selected.Start(Owner(), index);
    pageSelected(index);
    if (index != current) {
        changing.Start(Owner(), index);
        pageChanging(index);
    }
    if (target != index) co_return;  // a listener has chosen another
    const auto show = [this, from = position, index](float part) {
        position = std::lerp(from, float(index), part);
        Show();
    };
    if (!co_await Animate(this, "position", position == float(index) ? 0 : seconds, show)) co_return;
    if (std::exchange(current, index) == index) co_return;
    changed.Start(Owner(), index);
    pageChanged(index);
}

bool Pager::TakesDrag(Vector2 way) const { return swipes && PageCount() > 1 && std::abs(way.x) > std::abs(way.y); }

void Pager::OnDragBegin(const PointerEvent&) {
    StopAnimation(this, "position");
    selecting.Start(Owner());
    pageSelecting();
}

void Pager::OnDrag(const PointerEvent& event) {
    const float width = content->OnScreen().size.x;
    if (width <= 0) return;
    const bool isBeyond = position < 0 || position > float(PageCount() - 1);
    position -= event.delta.x / width / (isBeyond ? 3.f : 1.f);
    speed = DeltaTime() > 0 ? event.delta.x / DeltaTime() : 0;
    movedAt = GameTime();
    Show();
}

void Pager::OnDragEnd(const PointerEvent&) {
    constexpr double stillAfter = .1;  // seconds
    const bool isFlicked = std::abs(speed) > flickSpeed && GameTime() - movedAt < stillAfter;
    GoTo(int(!isFlicked ? std::round(position) : speed < 0 ? std::ceil(position) : std::floor(position)));
}

bool Pager::OnWheel(Vector2 notches) {
    if (!TakesDrag(notches)) return false;
    const bool isSliding = position != float(target);
    turned = isSliding ? 0 : turned + notches.x;
    if (std::abs(turned) >= 1) GoTo(target + (std::exchange(turned, 0) > 0 ? 1 : -1));
    return true;
}

/// By anchors, so that it stays right when the size changes.
void Pager::Show() {
    const int count = PageCount();
    if (target >= count && target > 0) return StandAt(target);  // pages were destroyed from outside
    float left = -position;
    for (const auto& child : content->Children()) {
        Element& page = ElementOf(*child);
        Placement place = Placement::Filling();
        place.anchorMin.x = left;
        place.anchorMax.x = ++left;
        place.clips = page.Place().clips;
        page.SetPlace(place);
    }
    if (pagination) ShowDots(count);
}

void Pager::ShowDots(int count) const {
    const auto& dots = pagination->Children();
    while (dot && std::ssize(dots) < count) dot->Copy(*pagination)->SetActive(true);
    while (dot && std::ssize(dots) > count) dots.back()->Destroy();
    const int lit = Nearest(int(std::lround(position)));
    for (int i = 0; i < std::ssize(dots); ++i)
        if (const Ref<Toggle> toggle = dots[size_t(i)]->Find<Toggle>()) toggle->SetOnSilently(i == lit);
}

}  // namespace engine
