#pragma once
#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"

namespace engine {

class Element;

/// Whether a search also finds what is hidden.
enum class Hidden { Skip, Include };

/// What stays as it is when an object gets another parent.
enum class Keep { LocalValues, WorldPlace };

/// A named node of the scene: ordered children, components, and a switch that hides it with all below.
///
/// A tree can also be built outside the world, below a `std::make_unique<GameObject>(name)`. Nothing in it is created
/// before somebody adopts it.
class GameObject : public Object, public Transform {
public:
    std::string name;
    std::string tag;
    int layer = 0;  ///< 0-31, its own and not its children's

    explicit GameObject(std::string name) : name(std::move(name)) {}
    virtual Element* AsElement() { return nullptr; }  ///< quicker than a cast: layout asks it all the time

    // ---- Shown and hidden ----

    bool IsActive() const { return shown; }         ///< its own switch
    bool IsActiveInTree() const { return active; }  ///< its own and all above it
    void SetActive(bool value);

    // ---- The tree ----

    GameObject* Parent() const { return parent; }
    /// Not for a loop that adds, moves or destroys children: that takes ChildList.
    const std::vector<std::unique_ptr<GameObject>>& Children() const { return children; }
    List<Ref<GameObject>> ChildList() const;
    int ChildCount() const { return int(children.size()); }
    Ref<GameObject> Child(int index) const { return children.at(index).get(); }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  ///< one out of range means first or last
    /// Whether it is that object or lies below it.
    bool IsIn(const GameObject& ancestor) const;

    Ref<GameObject> AddChild(std::string called) { return Adopt(New(std::move(called))); }
    Ref<GameObject> Adopt(std::unique_ptr<GameObject> child);  ///< makes it the last child
    /// Makes it the last child there; nothing changes where that is its parent already.
    void SetParent(GameObject& newParent, Keep keep = Keep::LocalValues);
    /// A copy of it and of all below, with the present values of the listed fields. References inside point into the
    /// copy, the others stay.
    Ref<GameObject> Copy(GameObject& newParent) const;

    void Destroy();     ///< leaves the tree now; references to it work until the late updates are over
    void DestroyNow();  ///< references to it read none from here on
    void DestroyChildren();
    bool IsDestroyed() const;  ///< it, or an object above it

    // ---- Components ----

    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    template <class T> Ref<T> Add() {
        auto made = Component::New<T>();
        const Ref<T> component = made.get();
        Add(std::move(made));
        return component;
    }
    void Add(std::unique_ptr<Component> component);
    template <class T> Ref<T> FindOrAdd() {
        const Ref<T> found = Find<T>();
        return found ? found : Add<T>();
    }

    // ---- Finding. T is a class, a base class or an interface. Trees are searched in their order, parents first. ----

    /// On this object only.
    template <class T> Ref<T> Find() const {
        for (const auto& component : components)
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    template <class T> List<Ref<T>> FindAll() const {
        List<Ref<T>> all;
        Collect(all);
        return all;
    }
    /// On this object, else on the nearest above it.
    template <class T> Ref<T> FindInParents() const {
        const Ref<T> found = Find<T>();
        return found || !parent ? found : parent->FindInParents<T>();
    }
    /// On this object, else below it.
    template <class T> Ref<T> FindInChildren(Hidden hidden = Hidden::Skip) const {
        Ref<T> found;
        Search(hidden, [&](GameObject& each) { return bool(found = each.Find<T>()); });
        return found;
    }
    template <class T> List<Ref<T>> FindAllInChildren(Hidden hidden = Hidden::Skip) const {
        List<Ref<T>> all;
        Visit(hidden, [&](GameObject& each) { each.Collect(all); });
        return all;
    }
    /// A direct child, hidden or not; "a/b" is the child b of the child a.
    Ref<GameObject> FindChild(std::string_view path) const;
    /// The nearest of that name at any depth, hidden or not; "a/b" is the nearest b below the nearest a.
    Ref<GameObject> FindBelow(std::string_view path) const;
    /// Calls it for this object and all below. It must leave the tree as it is.
    void Visit(Hidden hidden, const std::function<void(GameObject&)>& visit) const;
    /// The first of this object and all below that is wanted.
    GameObject* Search(Hidden hidden, const std::function<bool(GameObject&)>& isWanted) const;

    // ---- For scene data: what a kind of object has beyond name and transform, as JSON ----

    virtual std::string WritePlace() const { return ""; }
    virtual void ReadPlace(std::string_view /*json*/) {}

protected:
    /// An empty one of its own kind: for its children and its copies.
    virtual std::unique_ptr<GameObject> New(std::string called) const {
        return std::make_unique<GameObject>(std::move(called));
    }
    virtual void CopyTo(GameObject&) const {}  ///< what such a copy needs beside name, components and children
    virtual void OnAdd(Component&) {}          ///< at once, also on a hidden object
    virtual void OnRemove(Component&) {}       ///< at once, when one is destroyed by itself
    virtual void OnTreeChange() {}             ///< a child came, went, changed its place, was shown or hidden

private:
    friend class Component;
    friend class World;
    struct Copying;

    template <class T> void Collect(List<Ref<T>>& all) const {
        for (const auto& component : components)
            if (T* found = dynamic_cast<T*>(component.get())) all.push_back(found);
    }
    std::unique_ptr<GameObject> CopyTree(Copying& copying) const;
    std::unique_ptr<GameObject> Take(GameObject& child);
    std::unique_ptr<Component> Take(Component& component);
    void Attach(std::unique_ptr<GameObject> child, Keep keep);
    void TellOfChildren();
    void Refresh();
    void Switch(bool isAboveActive, std::vector<Component*>& concerned);

    GameObject* parent = nullptr;
    std::vector<std::unique_ptr<GameObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool shown = true, active = false, leaving = false;
};

/// An object seen as another class. Scenes name objects only: where a component is wanted, it is the first such one
/// there.
template <class T> Ref<T> As(Object* object) {
    if (T* same = dynamic_cast<T*>(object)) return same;
    const auto* holder = dynamic_cast<GameObject*>(object);
    return holder ? holder->Find<T>() : nullptr;
}

template <class T> struct Describe<Ref<T>> {
    static bool Refer(void* value, Object* object) {
        static_assert(requires { sizeof(T); }, "include the header of this class where the other one is made Known");
        const bool isThere = bool(*static_cast<Ref<T>*>(value) = As<T>(object));
        if (const auto* holder = dynamic_cast<GameObject*>(object); holder && !isThere)
            throw std::invalid_argument(holder->name + " has no " + NameOf(typeid(T)));
        return isThere;
    }
    static Object* Get(const void* value) { return dynamic_cast<Object*>(static_cast<const Ref<T>*>(value)->Get()); }
    static constexpr Type type = MakeType<Ref<T>>(Type::Reference, {.refer = Refer, .get = Get});
};

}  // namespace engine
