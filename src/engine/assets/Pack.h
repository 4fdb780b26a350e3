/// Asset packs: one file with a list of named assets in a stable order.
///
///     const auto pack = co_await Pack::OpenAsync(path);
///     if (pack) picture = co_await pack->FirstAsync<Sprite>();
///
/// Whatever the bytes, a pack or an asset that cannot be read is none, with the reason in the log.
#pragma once
#include "engine/assets/Asset.h"
#include "engine/base/Files.h"
#include "engine/tasks/Background.h"

namespace engine {

/// An open pack. It is in memory: its file may change or go, and may be opened again meanwhile. Dropping it is all the
/// unloading there is; what was taken from it lives on. Asking twice gives the same assets.
class Pack {
public:
    static Shared<Pack> Open(const Path& file);
    /// `name` is for the log.
    static Shared<Pack> Open(Bytes bytes, std::string name = "in memory");
    static Task<Shared<Pack>> OpenAsync(Path file);
    static Task<Shared<Pack>> OpenAsync(Bytes bytes);

    std::string Hash() const;  ///< ContentHash of the file
    std::int64_t Length() const;

    /// The names of the listed assets of just that class.
    template <class T> List<std::string> Names() const { return NamesOf(typeid(T)); }
    List<std::string> ScenePaths() const;

    // T is a class or a base class. Assets that are only part of others are not found.
    template <class T> List<Shared<T>> LoadAll() const {
        List<Shared<T>> all;
        for (const auto& asset : LoadEach(IsOne<T>, {}, false)) all.push_back(asset.template As<T>());
        return all;
    }
    template <class T> Shared<T> First() const { return Load<T>({}); }
    template <class T> Shared<T> Load(std::string_view name) const {
        const auto found = LoadEach(IsOne<T>, name, true);
        return found.empty() ? nullptr : found.front().template As<T>();
    }

    // These load on another thread. The pack may be dropped meanwhile.
    template <class T> Task<List<Shared<T>>> LoadAllAsync() const {
        return InBackground([pack = *this] { return pack.LoadAll<T>(); });
    }
    template <class T> Task<Shared<T>> FirstAsync() const { return LoadAsync<T>({}); }
    template <class T> Task<Shared<T>> LoadAsync(std::string name) const {
        return InBackground([pack = *this, name] { return pack.Load<T>(name); });
    }

private:
    class Contents;
    template <class T> static bool IsOne(const Asset& asset) { return dynamic_cast<const T*>(&asset); }
    /// No name means any.
    List<Shared<Asset>> LoadEach(bool (*isWanted)(const Asset&), std::string_view name, bool onlyFirst) const;
    List<std::string> NamesOf(const std::type_info& type) const;

    std::shared_ptr<Contents> contents;
};

}  // namespace engine
