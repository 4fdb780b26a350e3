#include "engine/ui/View.h"

#include "engine/ui/Motion.h"

namespace engine {

static const Known<View> known;

Ref<View> View::Named(std::string_view name) {
    for (const Ref<View>& view : world.FindAll<View>(Hidden::Include))
        if (view->Owner().name == name) return view;
    return nullptr;
}

void View::OnStart() {
    if (!IsShown()) return Owner().SetActive(false);
    if (isShown) return;
    isShown = true;
    shown.Start(Owner());
}

void View::Show() { Start(Turn(true, TransitionTime())); }
void View::Hide() { Start(Turn(false, TransitionTime())); }
void View::ShowAtOnce() { Start(Turn(true, 0)); }
void View::HideAtOnce() { Start(Turn(false, 0)); }

Task<> View::Turn(bool show, double seconds) {
    const bool wasShown = IsShown(), wasSeen = wasShown || (isShown && Owner().IsActive());
    const bool isNews = show ? isShown != true : wasShown;
    isShown = show;
    if (show) Owner().SetActive(true);
    if (!isNews && seconds > 0 && (show || wasSeen)) co_return;  // it is there, or on its way

    const float from = wasSeen ? On().Alpha() : 0, to = show ? 1 : 0;
    Task<bool> fading = Animate(this, "fade", from == to ? 0 : seconds,
                                [this, from, to](float part) { On().SetAlpha(std::lerp(from, to, part)); });
    if (isNews && show) shown.Start(Owner());
    if (!co_await std::move(fading) || IsShown()) co_return;
    Owner().SetActive(false);
    On().SetAlpha(1);
    if (wasSeen) hidden.Start(Owner());
}

}  // namespace engine
