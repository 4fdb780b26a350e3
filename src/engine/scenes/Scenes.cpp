/*
 * Keeps the list of loaded scenes and puts new ones below the world's root. Loading has two steps:
 * Build makes the tree outside the world and turns an exception into a log entry and null, then
 * PutInPlace lists and adopts it. Destroyed scenes stay in the list until the next PutInPlace, so
 * readers filter it with IsThere.
 */
#include "engine/scenes/Scenes.h"

#include "engine/device/Device.h"
#include "engine/objects/World.h"

namespace engine::scenes {
namespace {

[[clang::no_destroy]] List<Ref<GameObject>> loaded;
Ref<GameObject> active;

// A destroyed scene can still be reachable through its reference for a while, so both conditions
// are needed.
bool IsThere(Ref<GameObject> scene) { return scene && !scene->IsDestroyed(); }

std::unique_ptr<GameObject> Build(const SceneAsset* scene, std::string_view name) {
    try {
        if (!scene) throw std::runtime_error("no pack has it");
        auto root = scene->Build();
        root->name = name;
        return root;
    } catch (const std::exception& error) {
        LogError("The scene {} cannot be loaded: {}", name, error.what());
        return nullptr;
    }
}

std::unique_ptr<GameObject> BuildOwn(std::string_view name) {
    const auto pack = BuiltIn();
    // The temporary Shared holds the asset until Build has returned.
    return Build(pack ? pack->Load<SceneAsset>(name).get() : nullptr, name);
}

Ref<GameObject> PutInPlace(std::unique_ptr<GameObject> scene) {
    if (!scene) return nullptr;
    loaded = All();
    // Listed before Adopt, which creates the objects: code that runs then already finds its scene
    // through All, Find and Active.
    loaded.push_back(scene.get());
    return world.Root().Adopt(std::move(scene));
}

}  // namespace

Shared<Pack> BuiltIn() {
    [[clang::no_destroy]] static Shared<Pack> pack;
    // A failed opening is not remembered, so the next call tries again.
    if (!pack) pack = Pack::Open(device::ShareFolder() / "builtin.pack");
    return pack;
}

Ref<GameObject> Load(const SceneAsset& scene) { return PutInPlace(Build(&scene, scene.name)); }
Ref<GameObject> Load(std::string_view name) { return PutInPlace(BuildOwn(name)); }

Task<Ref<GameObject>> LoadAsync(Shared<Pack> pack, std::string path) {
    Shared<SceneAsset> scene;
    if (pack) scene = co_await pack->LoadAsync<SceneAsset>(path);
    co_return PutInPlace(Build(scene.get(), path));
}

Task<Ref<GameObject>> LoadAsync(std::string name) { return LoadAsync(BuiltIn(), std::move(name)); }

Ref<GameObject> Replace(std::string_view name) {
    auto scene = BuildOwn(name);
    if (!scene) return nullptr;
    // The new scene is already built here, so a failure has left the old ones untouched. All
    // returns a copy, which stays valid whatever the destruction does to the list.
    for (const auto& other : All()) other->DestroyNow();
    return PutInPlace(std::move(scene));
}

Task<> Unload(Ref<GameObject> scene) {
    if (scene) scene->Destroy();
    while (scene) co_await NextFrame();
}

Ref<GameObject> Find(std::string_view name) {
    for (const auto& scene : All())
        if (scene->name == name) return scene;
    return nullptr;
}

List<Ref<GameObject>> All() {
    List<Ref<GameObject>> there;
    std::ranges::copy_if(loaded, std::back_inserter(there), IsThere);
    return there;
}

// With A and B loaded and B active, destroying B makes A the active one without another SetActive.
GameObject& Active() {
    if (IsThere(active)) return *active;
    const auto first = std::ranges::find_if(loaded, IsThere);
    return first == loaded.end() ? world.Root() : **first;
}

void SetActive(Ref<GameObject> scene) {
    if (!All().Contains(scene)) throw std::invalid_argument("only a loaded scene can be the active one");
    active = scene;
}

void KeepAcrossScenes(GameObject& object) { object.SetParent(world.Root()); }

}  // namespace engine::scenes
