/// The behaviours of scene objects.
///
///     class Door : public engine::Component {
///     public:
///         static inline Ref<Door> instance;    // set when the component is created; the last one wins
///         Ref<ITouchable> handle;              // reads as none once that object is gone
///         void OnStart() override;             // before its first frame
///         void OnUpdate() override;            // every frame; classes without it cost nothing there
///     };
///
/// ComponentClass.h adds what scene data sets and starts by name.
#pragma once
#include "engine/tasks/Task.h"

#include <array>

namespace engine {

class GameObject;

/// A part of an object. A hidden object's components get no callbacks, but can be called, and their tasks run on.
/// A callback's error is logged and ends only that call.
class Component : public Object {
public:
    GameObject& Owner() const { return *owner; }  ///< throws once the object is gone
    bool IsEnabled() const { return enabled; }    ///< its own switch
    bool IsActive() const { return active; }      ///< switched on, and its object is shown
    void SetEnabled(bool value);
    void Destroy();     ///< leaves its object now; references to it work until the late updates are over
    void DestroyNow();  ///< references to it read none from here on

    virtual void OnCreate() {}  ///< once, when its object is first shown
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    virtual void OnStart() {}  ///< once, before its first frame and after all creations around it

    // These four come every frame, to the classes that override them. They must be public there.
    virtual void OnPhysicsStep() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnLayout() {}  ///< after the late updates: lists measure and fill themselves

    virtual void OnSet() {}              ///< at once, hidden or not, when scene data or a copy has set listed fields
    virtual void OnSwitch() {}           ///< at once, hidden or not, when its own switch has changed
    virtual void OnChildrenChanged() {}  ///< a child of its object came, went or changed its place among them
    virtual void OnDestroy() {}          ///< if it was created; references to it still work here
    virtual void OnPause(bool /*isPaused*/) {}  ///< the application left the foreground, or is back
    virtual void OnLowMemory() {}
    virtual void OnQuit() {}  ///< if it was created, hidden or not

    void ListFields(auto&) const {}      ///< MORE_FIELDS adds to it
    void ListOperations(auto&) const {}  ///< OPERATIONS adds to it

    /// A new one, in no object yet.
    template <class T> static std::unique_ptr<T> New() {
        auto made = std::make_unique<T>();
        Component& component = *made;
        // An inherited callback has the type of the class that declares it, so the compiler knows what T overrides.
        component.repeats = {
            !std::is_same_v<decltype(&T::OnPhysicsStep), Callback>, !std::is_same_v<decltype(&T::OnUpdate), Callback>,
            !std::is_same_v<decltype(&T::OnLateUpdate), Callback>, !std::is_same_v<decltype(&T::OnLayout), Callback>};
        if constexpr (requires { T::instance = made.get(); })
            component.setInstance = [](Component& created) { T::instance = static_cast<T*>(&created); };
        return made;
    }

private:
    friend class GameObject;
    friend class World;
    friend void StartOn(Component& component, Routine routine);
    using Callback = void (Component::*)();

    void Call(Callback callback);
    bool IsShown() const;
    void Refresh();  ///< makes the calls that its switches now ask for

    Ref<GameObject> owner;
    std::vector<Routine::promise_type*> routines;
    void (*setInstance)(Component&) = nullptr;
    std::array<bool, 4> repeats{}, listed{};  ///< by World::Step
    bool enabled = true, active = false, created = false, waitsForStart = false, started = false;
    bool leaving = false, ended = false;
};

/// Begins a routine that ends, without a word, when the component's object is hidden or destroyed. On a hidden one
/// none begins.
void StartOn(Component& component, Routine routine);

}  // namespace engine
