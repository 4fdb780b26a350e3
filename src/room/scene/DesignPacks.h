#pragma once
#include "core/records/Designs.h"
#include "engine/pictures/Material.h"
#include "engine/scenes/Prefab.h"
#include "room/scene/RoomPacks.h"

/// Loads each pack once for one design, however often the design names it. None for one that cannot be had.
template <class T> class DesignPacks {
public:
    /// Those that are begun load side by side.
    void Begin(const std::string& key) {
        if (!loaded.ContainsKey(key) && !loading.contains(key)) loading.emplace(key, Fetch(key));
    }
    Task<Shared<T>> Load(std::string key) {
        if (const auto* known = loaded.Find(key)) co_return *known;
        Begin(key);
        co_return loaded.Add(key, co_await std::move(loading.at(key)));
    }

private:
    static Task<Shared<T>> Fetch(std::string key) {
        try {
            co_return co_await LoadFirstOfPack<T>(key);
        } catch (const std::exception& error) {
            LogError("Left out of the room : {}", error.what());
        }
        co_return nullptr;
    }

    std::map<std::string, Task<Shared<T>>> loading;
    Dictionary<std::string, Shared<T>> loaded;
};

/// What one design is made of.
struct DesignSupplies {
    DesignPacks<engine::Material> materials;
    DesignPacks<engine::Prefab> models;

    /// Otherwise the surface wears what its scene gave it.
    static bool IsNeeded(const JsonMaterialValue& value) {
        return !value.material_key.empty() && value.material_key != "default";
    }
};
