#include "delivery/NetworkManagement.h"

#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/pictures/Picture.h"
#include "engine/tasks/Background.h"

namespace Zimbrel_Zaduv {

NetworkManagement::NetworkManagement(int maxAsync, Ref<ProgressBarManagement> progressBar)
    : DownloadQueue(maxAsync, SettingApp::instance->appInfo, DataManagement::instance) {
    SetProgressBar(progressBar);
}

void NetworkManagement::SetProgressBar(Ref<ProgressBarManagement> bar) {
    progressBar = bar;
    if (!bar) return;
    bar->Follow(this);
    bar->StartProgressBar();
}

Task<> NetworkManagement::Download(Shelf shelf, std::string pathLoad, std::string pathSave) {
    const Place place = PlaceOf(shelf);
    const std::string key = place.folder.KeyOf(pathSave);
    const JsonAssetManifest listed = place.sync->dicFirebaseDownload[key];
    if (shelf != Shelf::Designs)
        co_return co_await DownloadFile(pathLoad, place.folder.PathOf(key), listed,
                                        [&](const auto&) { place.sync->UpdateAssetManifest(key); });

    // This picture may be newer than the record that tells its length: another save has been cut off between the two,
    // or was made at the same time. So any is taken that is one.
    const Bytes picture = co_await GetBytes(std::move(pathLoad), std::nullopt, patience);
    if (!SaveFolder::IsComplete(picture, key, listed) && !engine::Picture::Decode(picture))
        throw std::runtime_error(key + " is no picture");
    const auto write = [file = place.folder.PathOf(key), picture] { return WriteData(file, picture); };
    if (co_await engine::OnDisk(write)) place.sync->UpdateAssetManifest(key);
}

void NetworkManagement::Save(Shelf shelf, const std::string& pathSave, const Bytes& data) {
    const Place place = PlaceOf(shelf);
    const std::string key = place.folder.KeyOf(pathSave);
    if (!place.sync->dicFirebaseDownload.ContainsKey(key)) throw std::out_of_range(key + " is on no download list");
    if (!data.empty() && !place.sync->CompleteFile(key, data)) throw std::runtime_error(key + " has another length");
    if (WriteData(place.folder.PathOf(key), data)) place.sync->UpdateAssetManifest(key);
}

const JsonAssetManifest* NetworkManagement::FindUpload(const std::string& pathLoad) const {
    const std::string key = engine::Replace(pathLoad, appInfo->awsUrl_upload + "/", "");
    if (const auto* result = FirebaseProgressManagement::instance->dicFirebaseDownload.Find(key)) return result;
    return FirebaseSaveAsManagement::instance->dicFirebaseDownload.Find(key);
}

void NetworkManagement::OnBatchEnd(bool isComplete) {
    if (progressBar) progressBar->EndBatch(isComplete);
    DownloadQueue::OnBatchEnd(isComplete);
}

}  // namespace Zimbrel_Zaduv
