#pragma once
#include "delivery/DownloadQueue.h"
#include "delivery/SaveFolder.h"

namespace Zimbrel_Zaduv {

class ProgressBarManagement;

/// The one queue through which packs, render results and the pictures of saved designs come down.
/// Reach it as `AssetManagement::instance->network`.
class NetworkManagement : public DownloadQueue {
public:
    NetworkManagement(int maxAsync, Ref<ProgressBarManagement> progressBar);

    Ref<ProgressBarManagement> progressBar;

    void SetProgressBar(Ref<ProgressBarManagement> bar);
    int GetDownloadQueue() const { return index; }

    // For render results and saved designs what DownloadData and SaveData are for packs. They throw for a key that is
    // not listed for download, and for a file of another length than the listed one. Of designs, Download takes any
    // picture.
    Task<> Download(Shelf shelf, std::string pathLoad, std::string pathSave);
    void Save(Shelf shelf, const std::string& pathSave, const Bytes& data);
    void SaveTaskData(const std::string& path, const Bytes& data) { Save(Shelf::Results, path, data); }
    void SaveSaveData(const std::string& path, const Bytes& data) { Save(Shelf::Designs, path, data); }
    /// Writes a file that no list knows.
    static void SaveByteData(const std::string& pathSave, const Bytes& data) { WriteData(pathSave, data); }

private:
    const JsonAssetManifest* FindUpload(const std::string& pathLoad) const override;
    void OnBatchEnd(bool isComplete) override;
};

}  // namespace Zimbrel_Zaduv
