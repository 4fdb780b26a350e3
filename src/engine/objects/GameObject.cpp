/*
 * Keeps the tree of scene objects, in which each object owns its children and components. A move
 * to another parent goes through Take and Attach, which hand over ownership; Refresh then settles
 * the switches of the whole subtree before any component makes its callbacks. Destroyed objects
 * pass to the world's list until it removes them. Copy builds the new tree first, then fills in
 * the fields and turns their references, and hangs it in last.
 */
#include "engine/objects/GameObject.h"

#include "engine/objects/ComponentClass.h"
#include "engine/objects/World.h"

#include <unordered_map>

namespace engine {

/// Takes an item out of its list; none where it is not in it.
template <class T> static std::unique_ptr<T> TakeOut(std::vector<std::unique_ptr<T>>& list, const T& item) {
    // Searches from the back. A reverse iterator's base lies one behind its item, hence the
    // std::next below: for the last of three items it gives the forward position 2, which is
    // erased.
    const auto place = std::find_if(list.rbegin(), list.rend(), [&](const auto& each) { return each.get() == &item; });
    if (place == list.rend()) return nullptr;
    auto taken = std::move(*place);
    list.erase(std::next(place).base());
    return taken;
}

// ---- Shown and hidden ----

void GameObject::SetActive(bool value) {
    if (std::exchange(shown, value) == value) return;
    if (parent) parent->OnTreeChange();
    Refresh();
}

/// All switches first, then the callbacks: so each of these sees the whole tree as it is now.
void GameObject::Refresh() {
    std::vector<Component*> concerned;  // their memory stays for this frame, whatever the callbacks destroy
    Switch(parent && parent->active, concerned);
    for (Component* component : concerned) component->Refresh();
}

void GameObject::Switch(bool isAboveActive, std::vector<Component*>& concerned) {
    // An object is active when its own switch is on and all above it are active. Where this does
    // not change, nothing below can change either, so the walk ends there.
    const bool now = shown && isAboveActive;
    if (std::exchange(active, now) == now) return;
    for (const auto& component : components) concerned.push_back(component.get());
    for (const auto& child : children) child->Switch(now, concerned);
}

// ---- The tree ----

List<Ref<GameObject>> GameObject::ChildList() const {
    List<Ref<GameObject>> list;
    for (const auto& child : children) list.push_back(child.get());
    return list;
}

int GameObject::SiblingIndex() const {
    if (!parent) return 0;
    return int(std::ranges::find(parent->children, this, &std::unique_ptr<GameObject>::get) - parent->children.begin());
}

void GameObject::SetSiblingIndex(int index) {
    if (!parent) return;
    index = std::clamp(index, 0, parent->ChildCount() - 1);
    if (index == SiblingIndex()) return;
    // The index counts places after the removal: moving A in [A, B, C] to 2 leaves [B, C], and
    // inserting at 2 gives [B, C, A].
    auto self = TakeOut(parent->children, *this);
    parent->children.insert(parent->children.begin() + index, std::move(self));
    parent->OnTreeChange();
    parent->TellOfChildren();
}

bool GameObject::IsIn(const GameObject& ancestor) const {
    return this == &ancestor || (parent && parent->IsIn(ancestor));
}

Ref<GameObject> GameObject::Adopt(std::unique_ptr<GameObject> child) {
    const Ref<GameObject> adopted = child.get();
    Attach(std::move(child), Keep::LocalValues);
    return adopted;
}

void GameObject::SetParent(GameObject& newParent, Keep keep) {
    if (&newParent == parent || IsDestroyed()) return;
    // An object without a parent has no owner here from which it could be taken, and one put below
    // itself would close a ring.
    if (!parent || newParent.IsIn(*this)) throw std::invalid_argument(name + " cannot go below " + newParent.name);
    World();  // as its present parent lays it out
    GameObject& oldParent = *parent;
    newParent.Attach(oldParent.Take(*this), keep);
    oldParent.TellOfChildren();
}

// The child has its parent and its place in the list before Refresh, which reads whether the
// parent is active. The parent's components are told last, when the child's own callbacks are
// through.
void GameObject::Attach(std::unique_ptr<GameObject> child, Keep keep) {
    GameObject& attached = *child;
    attached.HangBelow(this, keep == Keep::WorldPlace);
    attached.parent = this;
    children.push_back(std::move(child));
    if (keep == Keep::WorldPlace) attached.OnMove();
    OnTreeChange();
    attached.Refresh();
    TellOfChildren();
}

std::unique_ptr<GameObject> GameObject::Take(GameObject& child) {
    auto taken = TakeOut(children, child);
    child.parent = nullptr;
    OnTreeChange();
    return taken;
}

void GameObject::TellOfChildren() {
    // Counts by index and asks for the size each time, because a callback may add a component and
    // so move the vector's storage.
    for (std::size_t i = 0; i < components.size(); ++i)
        if (components[i]->active) components[i]->Call(&Component::OnChildrenChanged);
}

void GameObject::Destroy() {
    if (!parent) return;
    GameObject& oldParent = *parent;
    // Take clears the parent, so the Refresh below finds nothing active above and switches the
    // whole subtree off. The world's list already owns the object by then, which keeps it alive
    // during these callbacks.
    leaving = true;
    HangBelow(nullptr, true);  // it stays in its place until it is removed
    world.destroyed.push_back(oldParent.Take(*this));
    Refresh();
    oldParent.TellOfChildren();
}

void GameObject::DestroyNow() {
    Destroy();
    world.RemoveNow(*this);
}

void GameObject::DestroyChildren() {
    // Goes over a list of references, since each Destroy takes a child out of `children`, and a
    // callback may destroy further ones.
    for (const auto& child : ChildList())
        if (child) child->Destroy();
}

bool GameObject::IsDestroyed() const { return leaving || (parent && parent->IsDestroyed()); }

// ---- Components ----

void GameObject::Add(std::unique_ptr<Component> component) {
    Component& added = *components.emplace_back(std::move(component));
    added.owner = this;
    OnAdd(added);
    added.Refresh();
}

std::unique_ptr<Component> GameObject::Take(Component& component) {
    auto taken = TakeOut(components, component);
    if (taken) OnRemove(component);
    return taken;
}

// ---- Finding ----

/// Cuts the first name off a path.
static std::string_view TakeName(std::string_view& path) {
    // "a/b" gives "a" and leaves "b"; then "b" gives "b" and leaves nothing. The minimum matters
    // for the last name, which has no slash behind it to remove.
    const std::string_view name = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    return name;
}

// Follows only the first child of each name: if that one lacks the rest of the path, a later child
// of the same name is not tried.
Ref<GameObject> GameObject::FindChild(std::string_view path) const {
    const std::string_view wanted = TakeName(path);
    for (const auto& child : children)
        if (child->name == wanted) return path.empty() ? child.get() : child->FindChild(path);
    return nullptr;
}

// Goes level by level, so a nearer object is tried before a deeper one. The rest of the path may
// lie at any depth below a match, and the search goes on where it is not found.
Ref<GameObject> GameObject::FindBelow(std::string_view path) const {
    const std::string_view wanted = TakeName(path);
    std::vector<const GameObject*> queue{this};
    for (std::size_t next = 0; next < queue.size(); ++next) {
        for (const auto& child : queue[next]->children) {
            queue.push_back(child.get());
            if (child->name != wanted) continue;
            if (const Ref<GameObject> found = path.empty() ? child.get() : child->FindBelow(path)) return found;
        }
    }
    return nullptr;
}

void GameObject::Visit(Hidden hidden, const std::function<void(GameObject&)>& visit) const {
    // The comma discards what the visit returns and yields false, so the search never stops early.
    Search(hidden, [&](GameObject& each) { return visit(each), false; });
}

// The starting object is tested whatever its own switch says. Below it, unless hidden ones are
// included, an object that is switched off is left out with everything under it.
GameObject* GameObject::Search(Hidden hidden, const std::function<bool(GameObject&)>& isWanted) const {
    auto& self = const_cast<GameObject&>(*this);
    if (isWanted(self)) return &self;
    for (const auto& child : children)
        if (child->shown || hidden == Hidden::Include)
            if (GameObject* found = child->Search(hidden, isWanted)) return found;
    return nullptr;
}

// ---- Copies ----

struct GameObject::Copying {
    std::unordered_map<const Object*, Object*> copyOf;
    std::vector<std::pair<const Component*, Component*>> components;  ///< in the order of the tree

    /// Makes a copied value the copy's own: its references lead into the copied tree, where that has what they mean.
    void Turn(void* value, const Type& type) const {
        if (type.unshare) type.unshare(value);
        if (!type.refer) return;
        if (const auto copy = copyOf.find(type.get(value)); copy != copyOf.end()) type.refer(value, copy->second);
    }
};

// Builds objects and components only, and notes which copy belongs to which original. Field values
// must wait until the whole tree exists, because a reference may lead to an object that comes
// later in it.
std::unique_ptr<GameObject> GameObject::CopyTree(Copying& copying) const {
    auto copy = New(name);
    copy->tag = tag;
    copy->layer = layer;
    copy->shown = shown;
    copy->CopyLocal(*this);
    CopyTo(*copy);
    copying.copyOf.emplace(this, copy.get());
    for (const auto& component : components) {
        auto made = ComponentClass::Of(*component).create();
        made->enabled = component->enabled;
        copying.copyOf.emplace(component.get(), made.get());
        copying.components.emplace_back(component.get(), made.get());
        copy->Add(std::move(made));
    }
    for (const auto& child : children) copy->Adopt(child->CopyTree(copying));
    return copy;
}

Ref<GameObject> GameObject::Copy(GameObject& newParent) const {
    Copying copying;
    auto tree = CopyTree(copying);
    for (const auto& [from, to] : copying.components) {
        for (const Field& field : ComponentClass::Of(*from).fields) {
            field.type->copy(At(to, field.offset), At(from, field.offset));
            Walk(At(to, field.offset), *field.type, [&](void* value, const Type& type) { copying.Turn(value, type); });
        }
    }
    // A loop of its own, so that each OnSet finds the fields of all copied components filled, not
    // just its own.
    for (const auto& [from, to] : copying.components) to->OnSet();
    // Comes last because adopting refreshes the tree: callbacks that this sets off in a shown
    // parent find the copied values in place.
    return newParent.Adopt(std::move(tree));
}

}  // namespace engine
