#include "engine/ui/Navigation.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/View.h"

namespace engine {

static const Known<Navigation> known;

static constexpr size_t longestTrail = 32;

template <class T> static void ForEach(const List<std::string>& names, void (T::*operation)()) {
    for (const std::string& name : names)
        if (const Ref<T> found = T::Named(name)) ((*found).*operation)();
}

void Navigation::OnCreate() {
    screenEvents.Add(this, [this](const std::string& event) { Answer(event); });
}

void Navigation::Answer(const std::string& event) {
    const Route* found = routes.Find(event);
    if (!found) return;
    const Route route = *found;
    ForEach(route.close, &Drawer::Close);
    ForEach(route.hide, &View::Hide);
    if (!route.go.empty()) GoTo(route.go);
    if (route.back && trail.size() > 1) {
        trail.pop_back();
        ShowPages(List<std::string>(trail.back()));
    }
    ForEach(route.show, &View::Show);
    ForEach(route.open, &Drawer::Open);
    route.start.Start(Owner());
}

void Navigation::GoTo(const List<std::string>& pages) {
    // Coming to a page again forgets the way that was gone since.
    trail.erase(std::ranges::find(trail, pages), trail.end());
    trail.push_back(pages);
    if (trail.size() > longestTrail) trail.RemoveAt(0);
    ShowPages(pages);
}

/// What leaves goes at once, so that two pages never show through each other.
void Navigation::ShowPages(const List<std::string>& pages) {
    for (const Ref<View>& view : world.FindAll<View>(Hidden::Include))
        if (view && view->isPage && std::ranges::find(pages, view->Owner().name) == pages.end()) view->HideAtOnce();
    ForEach(pages, &View::Show);
}

}  // namespace engine
