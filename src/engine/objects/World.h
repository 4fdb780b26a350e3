#pragma once
#include "engine/base/Event.h"
#include "engine/objects/GameObject.h"

namespace engine {

/// The tree of all objects. The children of its root are the loaded scenes, and what outlives them.
class World {
public:
    World();
    GameObject& Root() { return *root; }

    // Searches go through the tree in its order, parents first.
    template <class T> Ref<T> Find(Hidden hidden = Hidden::Skip) const { return root->FindInChildren<T>(hidden); }
    template <class T> List<Ref<T>> FindAll(Hidden hidden = Hidden::Skip) const {
        return root->FindAllInChildren<T>(hidden);
    }
    List<Ref<GameObject>> FindByTag(std::string_view tag, Hidden hidden = Hidden::Skip) const;

    // What happens to the application, told to every component that was created.
    void Pause(bool isPaused);
    void WarnOfLowMemory();
    void TellOfQuitting();

    /// Ends every object and every task: for quitting, and after a test.
    void Clear();

private:
    friend class Component;
    friend class GameObject;
    friend class Loop;
    enum Step { PhysicsStep, Update, LateUpdate, Layout };

    void Note(Component& component);  ///< that it has become active, or is no longer
    void Enlist(Component& component);
    void StartNew();  ///< first frames, also of what other first frames create
    void Run(Step step);
    void TellAll(const std::function<void(Component&)>& tell);
    void RemoveDestroyed();
    void RemoveNow(GameObject& object);
    void RemoveNow(Component& component);
    void Remove(std::unique_ptr<GameObject> tree);
    void Dismantle(std::unique_ptr<GameObject> object);
    static void End(Component& component);

    std::unique_ptr<GameObject> root;
    std::vector<Component*> toStart;
    std::array<std::vector<Component*>, 4> lists;  ///< by Step
    std::vector<std::unique_ptr<GameObject>> destroyed;
    std::vector<std::unique_ptr<Component>> destroyedComponents;
    bool someHidden = false;
};
extern World world;

/// At the end of World::Clear: systems that keep state of their own begin afresh.
extern constinit Event<> worldCleared;

}  // namespace engine
