/*
 * Turns catalogue keys into store paths and gets packs and pictures by them.
 */
#include "earlier/screens/Packs.h"
#include "earlier/core/DataManagement.h"
#include "earlier/delivery/AssetManagement.h"

namespace earlier {

const JsonControlProject& Projects() { return DataManagement::instance->Projects(); }

Task<Shared<engine::Pack>> OpenPack(std::string key) {
    const Ref<AssetStore> store = AssetManagement::instance;
    // The store answers with null for a pack it cannot give; throwing here means that LoadRecord
    // need not check for it.
    if (Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf(key))) co_return pack;
    throw std::runtime_error("there is no pack " + key);
}

void LoadPicture(Ref<engine::Image> image, const std::string& key) {
    AssetManagement::instance->LoadAssetImage(image, AssetManagement::instance->PathOf(key), key);
}

}  // namespace earlier
