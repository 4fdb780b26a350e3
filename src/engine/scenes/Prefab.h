/// Object trees and scenes as assets. Scene files become these; so does a tree that a program has built.
#pragma once
#include "engine/assets/Asset.h"
#include "engine/objects/GameObject.h"
#include "engine/scenes/ObjectRecord.h"

namespace engine {

/// Objects that can be made any number of times.
class ObjectTree : public Asset {
public:
    ObjectRecord root;
    List<Shared<Asset>> assets;  ///< that its fields refer to; all who are made of it share them
    MORE_FIELDS(Asset, root, assets)

    /// Takes the object and all below it as they are now, and its name. References that lead out of it throw.
    void Capture(const GameObject& object);
    /// The objects with all their fields set, outside the world: none of them is created yet. An error names the
    /// file and line that its value came from.
    std::unique_ptr<GameObject> Build(Layout layout = CurrentLayout()) const;
};

/// A template in a pack: a product, a slide, the view from the windows.
class Prefab : public ObjectTree {
public:
    static Shared<Prefab> Of(const GameObject& object);
    Ref<GameObject> Instantiate(GameObject& parent) const { return parent.Adopt(Build()); }
    Ref<GameObject> Instantiate() const;  ///< in the active scene
};

/// A scene in a pack. Its root stands for the scene itself; its objects are the root's children.
class SceneAsset : public ObjectTree {
public:
    static Shared<SceneAsset> Of(const GameObject& scene);
};

/// The object that scene data means by a name or a path: below `from`, else below the nearest one around it.
/// "." is `from` itself, ".." its parent. Throws std::invalid_argument where there is none.
GameObject& FindNear(GameObject& from, std::string_view path);

/// A class derived from GameObject, as scenes know it.
struct ObjectKind {
    std::string name;
    const std::type_info* type;
    std::unique_ptr<GameObject> (*create)(std::string name);

    static void Register(ObjectKind kind);
};

/// One line in its source file makes it known: `static const KnownKind<Element> known("element");`
template <class T> struct KnownKind {
    explicit KnownKind(std::string name) { ObjectKind::Register({std::move(name), &typeid(T), Create}); }

private:
    static std::unique_ptr<GameObject> Create(std::string name) { return std::make_unique<T>(std::move(name)); }
};

}  // namespace engine
