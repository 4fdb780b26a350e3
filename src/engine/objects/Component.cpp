/*
 * Turns the switches of a component and its object into callbacks. Refresh compares what they ask
 * for with what was last told and makes only the calls that differ: OnCreate once, then OnEnable
 * or OnDisable. A destroyed component passes from its object to the world's list.
 */
#include "engine/objects/Component.h"

#include "engine/objects/World.h"
#include "engine/tasks/Wait.h"

namespace engine {

void Component::SetEnabled(bool value) {
    if (std::exchange(enabled, value) == value) return;
    if (!owner) return;
    Call(&Component::OnSwitch);
    Refresh();
}

void Component::Destroy() {
    if (!owner || std::exchange(leaving, true)) return;
    if (auto self = owner->Take(*this)) world.destroyedComponents.push_back(std::move(self));
    World::End(*this);  // now, while its object is sure to be there
}

void Component::DestroyNow() {
    Destroy();
    world.RemoveNow(*this);
}

void Component::Call(Callback callback) {
    Guarded([&] { (this->*callback)(); });
}

bool Component::IsShown() const { return !leaving && owner && owner->IsActiveInTree(); }

void Component::Refresh() {
    if (IsShown() && !std::exchange(created, true)) {
        if (setInstance) setInstance(*this);
        Call(&Component::OnCreate);
    }
    if (!IsShown())  // asked anew: OnCreate may have hidden it
        for (auto* routine : std::exchange(routines, {})) mainWaits.Stop(*routine);
    const bool now = enabled && IsShown();
    if (std::exchange(active, now) == now) return;
    world.Note(*this);
    Call(now ? &Component::OnEnable : &Component::OnDisable);
}

void StartOn(Component& component, Routine routine) {
    if (!component.IsShown()) return;
    Routine::promise_type& begun = routine.Release();
    begun.alone = true;
    begun.list = &component.routines;
    // Listed before its first step, so that if this step hides the object, Refresh finds the
    // routine and stops it.
    component.routines.push_back(&begun);
    begun.self.resume();
}

}  // namespace engine
