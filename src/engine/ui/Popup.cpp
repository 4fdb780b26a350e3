/*
 * Shows messages that are copied from hidden templates. Fetch makes the copy, Show lets it appear
 * at once or puts it in a shared queue whose front is shown, and Hide fades it out and destroys
 * it. Appear and Vanish are tasks that run over several frames. The state of a copy decides what a
 * call may still do, and the end of Vanish lets the next in the queue appear.
 */
#include "engine/ui/Popup.h"

#include "engine/ui/Motion.h"

namespace engine {
namespace {

const Known<Popup> known;

List<Ref<Popup>> queue;  ///< the first one is shown

}  // namespace

Ref<Popup> Popup::Fetch(std::string_view name) {
    for (const Ref<Popup>& popup : world.FindAll<Popup>(Hidden::Include)) {
        if (popup->state != Template || popup->Owner().name != name) continue;
        popup->Owner().SetActive(false);
        const Ref<Popup> copy = popup->Owner().Copy(*popup->Owner().Parent())->Find<Popup>();
        copy->state = Fetched;
        return copy;
    }
    return nullptr;
}

void Popup::ClearQueue() {
    // The queue is emptied first, since Vanish erases from it and would otherwise let the next one
    // appear.
    for (const Ref<Popup>& popup : std::exchange(queue, {}))
        if (popup) popup->Hide();
}

bool Popup::IsAnyUnread() {
    return std::ranges::any_of(world.FindAll<Popup>(), [](const Ref<Popup>& popup) { return popup->hidesAfter <= 0; });
}

void Popup::SetLabels(const List<std::string>& texts) {
    for (size_t i = 0; i < std::min(texts.size(), labels.size()); ++i) labels[i]->SetText(texts[i]);
}

void Popup::Show() {
    if (state != Fetched) return;
    if (!isQueued) return Start(Appear());
    if (std::ranges::any_of(queue, [this](const Ref<Popup>& other) { return other && SaysTheSame(*other); }))
        return Owner().Destroy();
    state = Waiting;
    queue.emplace_back(this);
    ShowNext();
}

// One that is fading out does not count, so the same words can be shown again while it goes.
bool Popup::SaysTheSame(const Popup& other) const {
    const auto says = [](const Ref<Text>& mine, const Ref<Text>& its) { return mine->GetText() == its->GetText(); };
    return other.state != Leaving && other.Owner().name == Owner().name &&
           std::ranges::equal(labels, other.labels, says);
}

void Popup::ShowNext() {
    std::erase_if(queue, [](const Ref<Popup>& popup) { return !popup; });
    if (!queue.empty() && queue.front()->state == Waiting) Start(queue.front()->Appear());
}

void Popup::Hide() {
    if (state != Template && state != Leaving) Start(Vanish());
}

Task<> Popup::Appear() {
    state = Shown;
    Owner().SetActive(true);
    if (!co_await Animate(this, "fade", TransitionTime(), [this](float part) { On().SetAlpha(part); }) ||
        hidesAfter <= 0)
        co_return;
    co_await Seconds(hidesAfter);
    if (!IsGone()) Hide();
}

Task<> Popup::Vanish() {
    // One that never appeared goes without a fade, and without starting hidden.
    const bool wasShown = std::exchange(state, Leaving) == Shown;
    // Starts from the alpha reached so far: a popup caught at .4 stands at .2 when part is .5,
    // without a jump.
    const auto fade = [this, from = On().Alpha()](float part) { On().SetAlpha(from * (1 - part)); };
    if (co_await Animate(this, "fade", wasShown ? TransitionTime() : 0, fade)) {
        if (wasShown) hidden.Start(Owner());
        Owner().Destroy();
    }
    std::erase_if(queue, [this](const Ref<Popup>& popup) { return popup.Get() == this; });
    ShowNext();
}

}  // namespace engine
