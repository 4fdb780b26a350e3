/*
 * Turns assets into the bytes of a pack. Add stores an asset after all the parts its fields refer
 * to, collecting index entries and compressed data side by side; Finish puts the mark, the index
 * and its hash in front. Finish changes nothing in the writer.
 */
#include "engine/assets/PackWriter.h"

#include "engine/records/Json.h"

#include <zstd.h>

namespace engine {

static Bytes Compress(const Bytes& bytes) {
    // Room for the worst case, cut down to the real length afterwards.
    Bytes packed(ZSTD_compressBound(bytes.size()));
    const auto length = ZSTD_compress(packed.data(), packed.size(), bytes.data(), bytes.size(), ZSTD_CLEVEL_DEFAULT);
    if (ZSTD_isError(length)) throw std::runtime_error(ZSTD_getErrorName(length));
    packed.resize(length);
    return packed;
}

int PackWriter::Store(const Shared<Asset>& shared) {
    Asset& asset = *shared;
    // Also serves as the mark for circles: -1 stands until the asset is stored, and meeting it
    // again means the asset contains itself. The iterator outlives the nested Store calls, because
    // inserting into a std::map leaves iterators valid.
    const auto [place, isNew] = places.try_emplace(shared, -1);
    if (!isNew && place->second < 0) throw std::invalid_argument("'" + asset.name + "' is a part of itself");
    if (!isNew) return place->second;

    const AssetClass& known = AssetClass::Of(typeid(asset));
    std::string fields;
    // Writing the fields stores each part first. In a new pack, an asset with two new parts gets
    // place 2, and its parts get 0 and 1.
    WriteTo(fields, known.whole(asset), *known.type, Form::Record,
            {.nameAsset = [this](const Shared<Asset>& part) { return std::to_string(Store(part)); }});
    const Bytes payload = asset.SavePayload();
    ByteWriter whole;
    whole.WriteList(ToBytes(fields));
    whole.Append(payload.data(), payload.size());
    if (std::ssize(whole.bytes) > largestAsset) throw std::invalid_argument("'" + asset.name + "' is too large");

    const Bytes packed = Compress(whole.bytes);
    assets.Append(packed.data(), packed.size());
    // Must keep step with the append above, as the reader finds data only by adding up packed
    // lengths.
    index.entries.push_back({asset.name, known.name, ContentHash(packed), std::ssize(packed), std::ssize(whole.bytes)});
    return place->second = index.entries.Count() - 1;
}

Bytes PackWriter::Finish() const {
    const std::string json = Write(index), hash = ContentHash(AsBytes(json));
    ByteWriter file;
    file.Append(packMark.data(), packMark.size());
    file.Write(std::uint64_t(json.size()));
    file.Append(hash.data(), hash.size());
    file.Append(json.data(), json.size());
    file.Append(assets.bytes.data(), assets.bytes.size());
    return std::move(file.bytes);
}

Bytes WritePack(const std::vector<Shared<Asset>>& assets) {
    PackWriter writer;
    for (const auto& asset : assets) writer.Add(asset);
    return writer.Finish();
}

}  // namespace engine
