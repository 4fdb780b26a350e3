/*
 * Opens packs and makes their assets on demand. Opening checks the whole file against its hashes
 * once and keeps views of the compressed assets. Each later request walks the listed entries under
 * the lock of the contents and unpacks what is not loaded yet, parts included. Loaded assets stay
 * with the contents, which copies of a Pack share; immutable ones without parts are also shared
 * between packs. Exceptions end here as a log line and a null or empty result.
 */
#include "engine/assets/Pack.h"

#include "engine/assets/PackFormat.h"
#include "engine/base/Strings.h"
#include "engine/records/Json.h"
#include "engine/scenes/Prefab.h"

#include <zstd.h>

#include <mutex>
#include <unordered_map>

namespace engine {
namespace {

constexpr int deepestParts = 32;  ///< assets in assets

/// The immutable assets that are in memory, by their hash: a texture that sixty products bring along is there once.
class CommonAssets {
public:
    // Null both for a key never added and for an asset that nobody holds any more.
    Shared<Asset> Find(const std::string& key) {
        const std::scoped_lock held(lock);
        const auto found = assets.find(key);
        return found == assets.end() ? nullptr : found->second.lock();
    }
    void Add(const std::string& key, const Shared<Asset>& asset) {
        const std::scoped_lock held(lock);
        // Dropping the dead entries first also frees this key if its asset is gone; try_emplace
        // would otherwise keep the dead one.
        std::erase_if(assets, [](const auto& entry) { return entry.second.expired(); });
        assets.try_emplace(key, asset);
    }

private:
    std::mutex lock;
    std::unordered_map<std::string, std::weak_ptr<Asset>> assets;
};
[[clang::no_destroy]] CommonAssets commonAssets;

Bytes Unpack(const PackEntry& entry, ByteView packed) {
    // Checked before the memory is allocated. zstd reports an unknown or unreadable size as a
    // value near 2^64, which equals no length that passed the constructor's check.
    if (entry.length > largestAsset ||
        ZSTD_getFrameContentSize(packed.data(), packed.size()) != std::uint64_t(entry.length))
        throw std::runtime_error("its length is wrong");
    Bytes bytes(entry.length);
    // An error code of zstd is a huge number, so this one comparison catches failure and a short
    // result alike.
    if (ZSTD_decompress(bytes.data(), bytes.size(), packed.data(), packed.size()) != bytes.size())
        throw std::runtime_error("it cannot be unpacked");
    return bytes;
}

}  // namespace

// What all copies of a Pack hold together. `packed` points into `bytes`, so the bytes must neither
// change nor move as long as this lives.
class Pack::Contents {
public:
    const std::string name;
    const Bytes bytes;
    PackIndex index;
    std::mutex lock;  ///< held around Load

    /// Throws unless every byte is as it was written.
    Contents(Bytes file, std::string name) : name(std::move(name)), bytes(std::move(file)) {
        ByteReader reader(bytes);
        if (AsText(reader.Take(packMark.size())) != packMark) throw std::runtime_error("it is no pack");
        const auto indexLength = reader.Read<std::uint64_t>();
        // The hash of nothing is taken only for its length, which is the same for all hashes.
        const std::string_view indexHash = AsText(reader.Take(ContentHash({}).size()));
        const ByteView indexBytes = reader.Take(indexLength);
        if (ContentHash(indexBytes) != indexHash) throw std::runtime_error("its index is damaged");
        index = Read<PackIndex>(AsText(indexBytes));
        for (const PackEntry& entry : index.entries) {
            // The index stores no offsets: each asset starts where the one before it ends, so
            // entries must be taken in their order.
            packed.push_back(reader.Take(entry.packedLength));
            if (entry.length < 0 || ContentHash(packed.back()) != entry.hash)
                throw std::runtime_error("'" + entry.name + "' is damaged");
        }
        if (!reader.Rest().empty()) throw std::runtime_error("it goes on after its end");
        for (const int place : index.listed)
            if (place < 0 || place >= index.entries.Count()) throw std::runtime_error("its index is damaged");
        loaded.resize(packed.size());
    }

    // Gives the asset at a place, with its parts, and remembers it. The caller holds `lock`; parts
    // recurse into Load directly, since locking the mutex again would not work.
    Shared<Asset> Load(int place, int depth = 0) {
        if (loaded[place]) return loaded[place];
        const PackEntry& entry = index.entries[place];
        const AssetClass& known = AssetClass::Named(entry.type);
        // The hash covers fields and payload but not class or name, so equal bytes under another
        // name must get another key.
        const std::string key = entry.hash + entry.type + entry.name;
        if (known.isImmutable && (loaded[place] = commonAssets.Find(key))) return loaded[place];

        bool hasParts = false;
        const Links links{.findAsset = [&](std::string_view text) {
            const int part = ParseInt(text).value_or(-1);
            hasParts = true;
            // Parts must lie before their owner: the asset at 5 may name 0 to 4. That rules out
            // circles, so the recursion ends, and the depth limit keeps the stack small. Text that
            // is no number becomes -1 and finds nothing.
            return part >= 0 && part < place && depth < deepestParts ? Load(part, depth + 1) : nullptr;
        }};
        const Bytes unpacked = Unpack(entry, packed[place]);
        ByteReader reader(unpacked);
        const Shared<Asset> asset = known.create();
        asset->name = entry.name;
        // Mirrors PackWriter::Store: a 64-bit length, that many bytes of JSON, and the remainder
        // is payload.
        ReadInto(known.whole(*asset), *known.type, AsText(reader.Take(reader.Read<std::uint64_t>())), Form::Record,
                 links);
        asset->LoadPayload(reader.Rest());
        // Fields hold only the places of parts, and the same place in another pack may be a
        // different asset.
        if (known.isImmutable && !hasParts) commonAssets.Add(key, asset);  // the hash says nothing of its parts
        // Remembered only once the payload is in. If anything above throws, the slot stays empty
        // and the next request tries again.
        return loaded[place] = asset;
    }

private:
    List<ByteView> packed;
    List<Shared<Asset>> loaded;
};

Shared<Pack> Pack::Open(const Path& file) {
    try {
        return Open(files::Read(file), file);
    } catch (const std::system_error& error) {
        // Callers try packs that may not have been fetched yet: that is worth a line, but is no error.
        if (files::Exists(file)) LogError("No pack: {}", error.what());
        else Log("No pack: {}", error.what());
        return nullptr;
    }
}

Shared<Pack> Pack::Open(Bytes bytes, std::string name) {
    try {
        auto pack = std::make_shared<Pack>();
        // `name` is copied rather than moved, because the handler below still needs it.
        pack->contents = std::make_shared<Contents>(std::move(bytes), name);
        return pack;
    } catch (const std::exception& error) {
        LogError("The pack {} cannot be opened: {}", name, error.what());
        return nullptr;
    }
}

Task<Shared<Pack>> Pack::OpenAsync(Path file) {
    return InBackground([file] { return Open(file); });
}

Task<Shared<Pack>> Pack::OpenAsync(Bytes bytes) {
    // `mutable` lets the bytes be moved out of the closure instead of copied.
    return InBackground([bytes = std::move(bytes)]() mutable { return Open(std::move(bytes)); });
}

std::string Pack::Hash() const { return ContentHash(contents->bytes); }
std::int64_t Pack::Length() const { return std::ssize(contents->bytes); }
List<std::string> Pack::ScenePaths() const { return Names<SceneAsset>(); }

List<std::string> Pack::NamesOf(const std::type_info& type) const {
    List<std::string> names;
    for (const int place : contents->index.listed)
        if (const PackEntry& entry = contents->index.entries[place]; entry.type == AssetClass::Of(type).name)
            names.push_back(entry.name);
    return names;
}

List<Shared<Asset>> Pack::LoadEach(bool (*isWanted)(const Asset&), std::string_view name, bool onlyFirst) const {
    // Held for the whole walk, since Load fills `loaded` without a lock of its own and packs are
    // also read from background threads.
    const std::scoped_lock held(contents->lock);
    List<Shared<Asset>> assets;
    for (const int place : contents->index.listed) {
        const PackEntry& entry = contents->index.entries[place];
        if (!name.empty() && entry.name != name) continue;
        try {
            // Whether a class derives from the wanted one can only be asked of an object, so an
            // empty one is made for it. This spares unpacking assets that nobody asked for.
            if (!isWanted(*AssetClass::Named(entry.type).create())) continue;
            assets.push_back(contents->Load(place));
        } catch (const std::exception& error) {
            // None at all: in a shorter list, others would take the place of the one that is missing.
            LogError("'{}' in the pack {} cannot be read: {}", entry.name, contents->name, error.what());
            return {};
        }
        if (onlyFirst) break;
    }
    return assets;
}

}  // namespace engine
