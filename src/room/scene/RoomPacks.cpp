#include "room/scene/RoomPacks.h"

#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "delivery/AssetStore.h"

bool IsPackListed(const std::string& key) {
    const auto& packs = *RoomSceneHost::Active()->State().jsonControlAsset;
    const std::string name = engine::Lower(key);
    return packs.dicAssetManifest.ContainsKey(name) || packs.dicAssetDownload.ContainsKey(name);
}

Task<Shared<engine::Pack>> OpenListedPack(std::string key) {
    if (!IsPackListed(key)) throw std::runtime_error("No Asset Key : " + key);
    const Ref<AssetStore> store = &RoomSceneHost::Active()->Store();
    const Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf(engine::Lower(key)));
    if (!pack) throw std::runtime_error("The pack " + key + " cannot be read");
    co_return pack;
}
