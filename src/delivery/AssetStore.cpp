/*
 * Turns a pack's key into a path and an address, fetches the pack through the download queue where
 * needed, and opens it from the device. GetAssetLocal chooses between the local copy and a
 * download, and Build and LoadHousePlanAsset rest on it to place a pack's object tree in the
 * scene. LoadAsset and the two LoadAndSave operations use the queue without a check, so it must
 * exist before they are called.
 */
#include "delivery/AssetStore.h"

#include "core/helpers/HelpTool.h"
#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/DownloadQueue.h"
#include "delivery/SaveFolder.h"
#include "engine/net/Http.h"
#include "engine/scenes/Prefab.h"

std::string AssetStore::PathOf(std::string_view key) const { return SaveFolder::Assets(*appInfo).PathOf(key); }

std::string AssetStore::KeyOf(const std::string& pathAsset) const {
    return SaveFolder::Assets(*appInfo).KeyOf(pathAsset);
}

Task<Shared<engine::Pack>> AssetStore::GetAssetLocal(std::string pathAsset) {
    const std::string key = KeyOf(pathAsset), path = PathOf(key), address = appInfo->awsUrl + "/" + key;
    const Shared<JsonControlAsset> packs = State().jsonControlAsset;
    // A key that is listed for download skips this block, even if its file is already on the
    // device.
    if (!packs->dicAssetDownload.ContainsKey(key)) {
        const bool canFetch = Queue() && packs->dicAssetManifest.ContainsKey(key);
        // Without a queue, or for a key that the manifest lacks, the device is the only source.
        if (!canFetch) co_return co_await engine::Pack::OpenAsync(path);
        if (engine::files::Exists(path))
            if (auto pack = co_await engine::Pack::OpenAsync(path)) co_return pack;
        Log("This key {} have something wrong, Add to download", key);
    }
    co_return co_await LoadAndSaveThenGetAssetLocal(address, path);
}

Task<Shared<engine::Pack>> AssetStore::LoadAndSaveThenGetAssetLocal(std::string pathLoad, std::string pathSave) {
    co_await Queue()->DownloadData(pathLoad, pathSave);
    co_return co_await engine::Pack::OpenAsync(pathSave);
}

Task<Bytes> AssetStore::LoadAsset(std::string pathLoad) { return Queue()->GetBytesAsync(std::move(pathLoad)); }

void AssetStore::LoadAndSaveAsset(std::string pathLoad, std::string pathSave) {
    Start(Queue()->DownloadData(std::move(pathLoad), std::move(pathSave)));
}

Task<bool> AssetStore::IsCatalogueCurrent() {
    // Copied before the first wait, so that a catalogue replaced meanwhile does not change the
    // comparison.
    const std::string own = State().patch->jsonZimbrel.updateDate;
    const engine::HttpReply reply =
        co_await engine::http::Send({.url = appInfo->patchUrl, .longestSilence = DownloadQueue::patience});
    const Shared<engine::Pack> pack = co_await engine::Pack::OpenAsync(reply.body);
    const Shared<PatchSO> published = pack ? co_await pack->FirstAsync<PatchSO>() : nullptr;
    if (!published) throw std::runtime_error(appInfo->patchUrl + " holds no catalogue");
    // Equal dates count as current; only a later published date gives false.
    co_return HelpTool::ParseToDateFormat(published->jsonZimbrel.updateDate) <= HelpTool::ParseToDateFormat(own);
}

Task<Ref<GameObject>> AssetStore::Build(std::string pathLoad, Ref<GameObject> parent) {
    const Shared<engine::Pack> pack = co_await GetAssetLocal(pathLoad);
    const Shared<engine::Prefab> prefab = co_await pack->FirstAsync<engine::Prefab>();
    if (!parent) co_return nullptr;  // the page was left meanwhile
    co_return prefab->Instantiate(*parent);
}

Task<> AssetStore::LoadHousePlanAsset(Ref<GameObject> parent, std::string houseSku, std::string pathLoad) {
    const Ref<GameObject> plan = co_await Build(pathLoad, parent);
    if (plan) plan->Find<HousePlan>()->houseSku = houseSku;
}
