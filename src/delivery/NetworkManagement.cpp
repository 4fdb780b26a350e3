#include "delivery/NetworkManagement.h"

#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "delivery/SaveFolder.h"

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

Task<> NetworkManagement::DownloadTaskData(std::string pathLoad, std::string pathSave) {
    const SaveFolder folder = SaveFolder::Tasks(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    const auto orders = FirebaseProgressManagement::instance;
    co_await DownloadFile(pathLoad, folder.PathOf(key), orders->dicFirebaseDownload[key],
                          [&](const auto&) { orders->UpdateAssetManifest(key); });
}

Task<> NetworkManagement::DownloadSaveData(std::string pathLoad, std::string pathSave) {
    const SaveFolder folder = SaveFolder::Saves(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    const auto designs = FirebaseSaveAsManagement::instance;
    co_await DownloadFile(pathLoad, folder.PathOf(key), designs->dicFirebaseDownload[key],
                          [&](const auto&) { designs->UpdateAssetManifest(key); });
}

void NetworkManagement::SaveTaskData(const std::string& pathSave, const Bytes& data) {
    const SaveFolder folder = SaveFolder::Tasks(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    FirebaseProgressManagement& orders = *FirebaseProgressManagement::instance;
    if (!orders.dicFirebaseDownload.ContainsKey(key)) throw std::out_of_range(key + " is on no download list");
    if (!data.empty() && !orders.CompleteFile(key, data)) throw std::runtime_error(key + " has another length");
    if (WriteData(folder.PathOf(key), data)) orders.UpdateAssetManifest(key);
}

void NetworkManagement::SaveSaveData(const std::string& pathSave, const Bytes& data) {
    const SaveFolder folder = SaveFolder::Saves(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    FirebaseSaveAsManagement& designs = *FirebaseSaveAsManagement::instance;
    if (!designs.dicFirebaseDownload.ContainsKey(key)) throw std::out_of_range(key + " is on no download list");
    if (!data.empty() && !designs.CompleteFile(key, data)) throw std::runtime_error(key + " has another length");
    if (WriteData(folder.PathOf(key), data)) designs.UpdateAssetManifest(key);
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
