#pragma once
#include "engine/assets/Asset.h"
#include "engine/assets/PackFormat.h"

#include <map>

namespace engine {

/// Makes a pack. The same assets in the same order give the same bytes.
class PackWriter {
public:
    /// Lists it under its name. The assets that its fields refer to come along.
    void Add(const Shared<Asset>& asset) { index.listed.push_back(Store(asset)); }
    Bytes Finish() const;

private:
    int Store(const Shared<Asset>& asset);

    PackIndex index;
    ByteWriter assets;
    std::map<std::shared_ptr<Asset>, int> places;  ///< in the index; -1 while it is being stored
};

/// A pack of just these.
Bytes WritePack(const std::vector<Shared<Asset>>& assets);

}  // namespace engine
