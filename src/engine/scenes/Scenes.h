/// The loaded scenes. Each is an object below the world's root, named after the scene, with the scene's objects as its
/// children. All of them are created inside the call that loads it, in their order; their first frames follow.
///
/// A scene that cannot be loaded is none, with the reason in the log, and nothing of it is left.
#pragma once
#include "engine/assets/Pack.h"
#include "engine/scenes/Prefab.h"

namespace engine::scenes {

/// The pack that comes with the program: its own scenes, texts and navigation. None where it cannot be opened.
Shared<Pack> BuiltIn();

/// Beside those that are there. The first one becomes the active one.
Ref<GameObject> Load(const SceneAsset& scene);
/// One of the program's own, by name.
Ref<GameObject> Load(std::string_view name);
/// Reads it on another thread, and puts it in place between two frames.
Task<Ref<GameObject>> LoadAsync(Shared<Pack> pack, std::string path);
Task<Ref<GameObject>> LoadAsync(std::string name);
/// One of the program's own, in the place of all others. They stay where it cannot be read.
Ref<GameObject> Replace(std::string_view name);

/// It leaves at once; the task ends when references to its objects read none.
Task<> Unload(Ref<GameObject> scene);

Ref<GameObject> Find(std::string_view name);
List<Ref<GameObject>> All();

/// Where new objects go that get no other parent; the world's root while no scene is loaded.
GameObject& Active();
void SetActive(Ref<GameObject> scene);

/// Takes an object out of its scene, so that it stays when that is unloaded or replaced.
void KeepAcrossScenes(GameObject& object);

}  // namespace engine::scenes
