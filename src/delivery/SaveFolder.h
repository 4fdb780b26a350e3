/// The three stores in the save folder. Keys come from manifests and from the database, so each is checked before it
/// becomes a path.
#pragma once
#include "core/records/Manifest.h"

struct AppInformation;

/// The three kinds of pictures: each has its store.
enum class Shelf { Packs, Results, Designs };

class SaveFolder {
public:
    static SaveFolder Assets(const AppInformation& appInfo);  ///< packs
    static SaveFolder Tasks(const AppInformation& appInfo);   ///< render results
    static SaveFolder Saves(const AppInformation& appInfo);   ///< the pictures of saved designs

    // Two files among the packs, on the server as on the device.
    static constexpr const char* manifestKey = "AssetManifest.manifest";
    static constexpr const char* patchKey = "patch";
    /// On the device: the server's own manifest, with its address and tag, so that a start asks only whether it is new.
    static constexpr const char* publishedKey = "AssetManifest.published";

    /// Removes all that this device keeps of a user whose account is gone, unsent designs too.
    static Task<> Forget(const AppInformation& appInfo, int user);

    /// False, with a logged error, for a key that is absolute or has an empty part or "..".
    static bool Accepts(std::string_view key);

    /// Without the entries whose keys must not become paths.
    static DictionaryOfStringAndJsonAssetManifest ReadManifest(const Bytes& file);

    /// Whether the bytes have the entry's length. Logs both.
    static bool IsComplete(const Bytes& data, std::string_view key, const JsonAssetManifest& entry);

    std::string Folder() const { return prefix.substr(0, prefix.size() - 1); }
    // Both throw for such a key.
    std::string PathOf(std::string_view key) const;
    std::string KeyOf(std::string_view path) const;
    /// Whether the file is there, with the entry's length. Logs why not.
    bool Holds(std::string_view key, const JsonAssetManifest& entry) const;

private:
    explicit SaveFolder(std::string prefix) : prefix(std::move(prefix)) {}

    std::string prefix;  ///< ends with "/"
};
