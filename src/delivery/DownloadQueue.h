#pragma once
#include "core/records/Manifest.h"
#include "delivery/TransferQueue.h"
#include "engine/net/Http.h"

struct AppInformation;
class AppState;

/// The download queue of either generation, with the bookkeeping of the asset packs.
///
/// A file counts only when it has the length and the hash that its manifest entry gives. Files for the save folder go
/// straight to the disk, whatever their size, and take their place whole or not at all. One that was cut goes on where
/// it has ended.
class DownloadQueue : public engine::Object, public TransferQueue {
public:
    Shared<AppInformation> appInfo;
    int countDownload = 0;  ///< files accepted in this batch

    static constexpr double patience = 8;  ///< seconds for which somebody at a screen waits for a network

    /// The whole body. It is checked against the download list that names its address; only the manifest and the
    /// catalogue patch are taken as they come.
    Task<Bytes> GetBytesAsync(std::string pathLoad);
    /// The whole body of an address that no list need know. It is checked where an entry is given.
    Task<Bytes> GetBytes(std::string address, std::optional<JsonAssetManifest> expected,
                         std::optional<double> longestOffline);
    /// What a server gave, and the tag by which it knows that again.
    struct Tagged {
        std::string tag;
        Bytes bytes;
    };
    /// The body as it is now. Where that is `known`, only a word of it travels.
    Task<Tagged> Renew(std::string address, Tagged known, std::optional<double> longestOffline,
                       std::optional<JsonAssetManifest> expected = {});
    /// Fetches a pack into "/Asset/" and moves its key from the download list into the manifest. A pack of the manifest
    /// is listed again first. The queue is busy before the call returns; a second call for the same file joins the
    /// first. Without a network it fails after that many seconds; none waits for one as long as it takes.
    Task<> DownloadData(std::string pathLoad, std::string pathSave, std::optional<double> longestOffline = patience);
    /// Puts a pack that is at hand into "/Asset/" and the manifest.
    Task<> SaveData(std::string pathSave, Bytes data);
    /// Takes a pack off the device, the delete list and the manifest.
    void DeleteData(const std::string& pathDelete);

    static void CreateDirectory(const std::string& path);
    static void DeleteAllData(const std::string& pathDirectory);  ///< the folder itself stays

protected:
    using Saved = std::function<void(const JsonAssetManifest& entry)>;

    DownloadQueue(int width, Shared<AppInformation> appInfo, Ref<AppState> state);

    /// The entry of an address that is no pack's, if a download list has it.
    virtual const JsonAssetManifest* FindUpload(const std::string& /*pathLoad*/) const { return nullptr; }

    /// `saved` gets the entry that the file was checked by. It runs once the file is in its place, before the queue can
    /// become idle.
    Task<> DownloadFile(std::string pathLoad, std::string pathSave, JsonAssetManifest expected, Saved saved,
                        std::optional<double> longestOffline = patience);
    static bool WriteData(const std::string& pathSave, const Bytes& data);  ///< false where there is no data
    void OnBatchEnd(bool isComplete) override;

private:
    using Sink = std::function<void(std::string_view piece)>;
    class BodyCheck;
    struct Partial;
    Task<engine::HttpReply> Receive(std::string pathLoad, Shared<BodyCheck> check, Sink sink, int slot,
                                    std::stop_token cancel, engine::HttpHeaders headers = {});
    Task<> ReceiveFile(std::string pathLoad, std::string pathSave, Shared<Partial> partial, Saved saved, int slot,
                       std::stop_token cancel);
    Task<> ReadPublished(std::string pathLoad, Shared<Partial> partial);
    Task<> ReceiveBytes(std::string address, std::optional<JsonAssetManifest> expected, Shared<Tagged> copy, int slot,
                        std::stop_token cancel);
    void TakeIntoManifest(const std::string& key, const JsonAssetManifest& entry);
    Task<> WriteManifest();

    Ref<AppState> state;                                         ///< holds the manifest and its lists
    Dictionary<std::string, List<engine::Answer<bool>>> joined;  ///< by local path: who else waits for that file
    bool isManifestChanged = false;
};
