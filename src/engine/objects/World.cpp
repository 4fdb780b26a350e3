/*
 * Calls components at the steps of a frame and takes destroyed objects apart. A component that
 * becomes active waits in toStart until StartNew calls its OnStart; from then on it stands in the
 * list of each step it repeats, which Run walks. Destroyed trees stay in a queue until
 * RemoveDestroyed, which ends all their components before it releases any part.
 */
#include "engine/objects/World.h"

#include "engine/tasks/Background.h"

namespace engine {

[[clang::no_destroy]] World world;
[[clang::no_destroy]] constinit Event<> worldCleared;

World::World() : root(std::make_unique<GameObject>("")) { root->active = true; }

List<Ref<GameObject>> World::FindByTag(std::string_view tag, Hidden hidden) const {
    List<Ref<GameObject>> found;
    root->Visit(hidden, [&](GameObject& each) {
        if (each.tag == tag) found.push_back(&each);
    });
    return found;
}

void World::Pause(bool isPaused) {
    TellAll([&](Component& component) { component.OnPause(isPaused); });
}
void World::WarnOfLowMemory() { TellAll(&Component::OnLowMemory); }
void World::TellOfQuitting() { TellAll(&Component::OnQuit); }

void World::TellAll(const std::function<void(Component&)>& tell) {
    // The list is gathered beforehand, and each reference is tested again because an earlier call
    // may have destroyed its component.
    for (const auto& component : FindAll<Component>(Hidden::Include))
        if (component && component->created) Guarded([&] { tell(*component); });
}

void World::Clear() {
    // Tasks end first, while what their last lines touch is still there; then those that the objects' ends began.
    mainWaits.CancelAll();
    // Ending objects, cancelled tasks and delivered posts can all put new objects below the root,
    // hence the repetition.
    do {
        while (!root->children.empty()) root->children.back()->Destroy();
        RemoveDestroyed();
        mainWaits.CancelAll();
        FinishBackgroundWork();
        DeliverPosts();
    } while (!root->children.empty());
    RemoveDestroyed();
    worldCleared();
}

// ---- The steps of a frame ----

void World::Note(Component& component) {
    // A hidden component keeps its entries for now, since a list may be in the middle of a run;
    // the flag asks RemoveDestroyed to sweep them. One that has started before returns to its
    // lists without a second OnStart.
    if (!component.active) someHidden = true;
    else if (component.started) Enlist(component);
    else if (!std::exchange(component.waitsForStart, true)) toStart.push_back(&component);
}

void World::Enlist(Component& component) {
    for (std::size_t step = 0; step < lists.size(); ++step)
        if (component.repeats[step] && !std::exchange(component.listed[step], true)) lists[step].push_back(&component);
}

void World::StartNew() {
    // Goes by index because an OnStart may append to toStart, which can move its storage; what is
    // appended gets its turn in this same loop.
    for (std::size_t i = 0; i < toStart.size(); ++i) {
        Component& component = *toStart[i];
        // Cleared even for a hidden component, so that Note can queue it again once it is shown.
        component.waitsForStart = false;
        if (!component.active) continue;
        component.started = true;
        Enlist(component);
        component.Call(&Component::OnStart);
    }
    toStart.clear();
}

void World::Run(Step step) {
    // The order must match the enum Step, which is the index.
    static constexpr Component::Callback callbacks[]{&Component::OnPhysicsStep, &Component::OnUpdate,
                                                     &Component::OnLateUpdate, &Component::OnLayout};
    auto& list = lists[step];
    // The count is fixed at the start: if the second of three components enlists a fourth, that
    // one is first called in the next run of this step.
    for (std::size_t i = 0, count = list.size(); i < count; ++i)
        if (list[i]->active) list[i]->Call(callbacks[step]);
    StartNew();
}

// ---- The end of objects ----

void World::RemoveDestroyed() {
    while (!destroyed.empty() || !destroyedComponents.empty()) {  // the end of one may destroy more
        for (auto& component : std::exchange(destroyedComponents, {})) Release()(component.release());
        for (auto& tree : std::exchange(destroyed, {})) Remove(std::move(tree));
    }
    mainWaits.FreeStopped();
    // Hidden components leave the lists here, before their memory may go.
    if (std::exchange(someHidden, false)) {
        // The flag is set along with the sweep, so a component dropped here can be queued again
        // later.
        std::erase_if(toStart, [](Component* component) { return !(component->waitsForStart = component->active); });
        for (std::size_t step = 0; step < lists.size(); ++step)
            std::erase_if(lists[step],
                          [&](Component* component) { return !(component->listed[step] = component->active); });
    }
    FreeReleased();
}

void World::RemoveNow(GameObject& object) {
    const auto place = std::ranges::find(destroyed, &object, &std::unique_ptr<GameObject>::get);
    if (place == destroyed.end()) return;
    auto tree = std::move(*place);
    // Leaves the queue before it is ended, because an OnDestroy may add to the queue and make the
    // iterator invalid.
    destroyed.erase(place);
    Remove(std::move(tree));
}

void World::RemoveNow(Component& component) {
    End(component);
    component.LeaveRefs();
}

void World::Remove(std::unique_ptr<GameObject> tree) {
    // Every OnDestroy runs while the tree still hangs together; an earlier one may remove a later
    // component, hence the test.
    for (const auto& component : tree->FindAllInChildren<Component>(Hidden::Include))
        if (component) End(*component);
    Dismantle(std::move(tree));
}

/// Each part goes by itself, since each may have coroutines that keep its memory.
void World::Dismantle(std::unique_ptr<GameObject> object) {
    for (auto& child : std::exchange(object->children, {})) Dismantle(std::move(child));
    for (auto& component : std::exchange(object->components, {})) {
        object->OnRemove(*component);
        Release()(component.release());
    }
    object->parent = nullptr;
    object->leaving = true;
    object->HangBelow(nullptr, false);
    Release()(object.release());
}

void World::End(Component& component) {
    // Set before the call, so OnDestroy runs at most once, even if it leads back here.
    if (std::exchange(component.ended, true)) return;
    component.Refresh();  // its object may have gone in the middle of being hidden
    if (component.created) component.Call(&Component::OnDestroy);
}

}  // namespace engine
