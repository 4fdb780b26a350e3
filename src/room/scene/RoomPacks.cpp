#include "room/scene/RoomPacks.h"

#include "core/state/DataManagement.h"
#include "delivery/AssetManagement.h"

bool IsPackListed(const std::string& key) {
    const auto& packs = *Zimbrel_Zaduv::DataManagement::instance->jsonControlAsset;
    const std::string name = engine::Lower(key);
    return packs.dicAssetManifest.ContainsKey(name) || packs.dicAssetDownload.ContainsKey(name);
}

Task<Shared<engine::Pack>> OpenListedPack(std::string key) {
    if (!IsPackListed(key)) throw std::runtime_error("No Asset Key : " + key);
    const auto store = Zimbrel_Zaduv::AssetManagement::instance;
    const Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf(key));
    if (!pack) throw std::runtime_error("The pack " + key + " cannot be read");
    co_return pack;
}
