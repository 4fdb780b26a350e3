#pragma once
#include "core/records/Manifest.h"
#include "engine/net/Database.h"

struct AppInformation;
class AppState;
class DownloadQueue;
class PatchSO;
class RunSettings;

/// What comes of comparing the device's catalogue with the server's.
enum class OPTION_UPDATE {
    UPDATE,    ///< the server's is newer
    NOUPDATE,  ///< it is not
    ERROR      ///< they cannot be compared, as on a first start: the store is made anew
};

/// Where a start-up update stands, for the start screen.
enum class UpdateStage {
    Connecting,
    Checking,
    Downloading,
    Done,
    // Where it stops:
    Outdated,       ///< the application is older than the store's
    NoConnection,   ///< the server is not reached
    BadContent,     ///< what the server holds is missing or cannot be read
    CannotSave,     ///< the device takes no more files
    StationBehind,  ///< a render station does not change its catalogue
};

/// The way from a cold start to the first screen, as both generations go it: check the application's version, compare
/// the device's packs and catalogue with the server's, delete what is stale, fetch what the first screens need, hand
/// over. Every other changed pack stays on the download list until it is first used.
///
/// An application that is in use goes on with the catalogue it has until it can have all of another. An update that
/// stops meanwhile tells nobody, and is tried again by itself.
class StartUpdate : public Component {
public:
    engine::DatabaseReference reference;  ///< the database's root
    Shared<AppInformation> appInfo;
    JsonAllVersion versionJson;
    Shared<JsonControlAsset> jsonControlAssetLocal, jsonControlAssetServer;

    // Where a user gets the newest application.
    std::string storeUrl_android, storeUrl_ios, storeUrl_other;

    UpdateStage Stage() const { return stage; }
    double Received() const;  ///< bytes of the running download

    /// Opens the store's page.
    void UpdateApp();
    /// After a stop: the whole update once more, from the version record on.
    void TryAgain();
    /// Whether a pack is fetched before the first screen.
    bool DownloadFirst(std::string_view key) const;

    MORE_FIELDS(Component, storeUrl_android, storeUrl_ios, storeUrl_other)
    OPERATIONS(Component, UpdateApp, TryAgain)

protected:
    /// Each version record that the database reports from now on starts an update.
    void ListenToVersion();
    virtual void SetAppInfo(const std::string& appVersion);

    // What differs between the generations.
    virtual void OnStage(UpdateStage reached) = 0;
    virtual RunSettings& Settings() const = 0;
    virtual AppState& State() const = 0;
    /// Makes the queue and gives it to the asset store.
    virtual Ref<DownloadQueue> SetUpNetwork(int async) = 0;
    virtual std::span<const std::string_view> StartUpFolders() const = 0;
    virtual bool StationTakesUpdates() const = 0;
    virtual void EventAfterUpdate() = 0;
    /// Not while the user works with what an update would change.
    virtual bool MayUpdate() const { return true; }

private:
    struct Catalogue;
    struct Published;

    void SetStage(UpdateStage reached);
    Task<> HandleChildAdded(engine::Snapshot child);
    Task<UpdateStage> Update(engine::Snapshot record);
    std::optional<std::string> CheckAppVersion(const std::string& serverVersion) const;
    Task<> RepeatLater(engine::Snapshot record, std::stop_token cancel);
    std::optional<double> LongestOffline() const;
    std::string FolderOf(const std::string& assetVersion) const;
    Task<UpdateStage> DownloadAsset(std::string assetVersion);
    Task<Catalogue> ReadLocalSide();
    Task<Catalogue> ReadServerSide(std::string folder, Catalogue local);
    Task<Bytes> ReadPublished(std::string address);
    static OPTION_UPDATE UpdatePatchBundle(Shared<PatchSO> patchLocal, Shared<PatchSO> patchServer);
    void CompareHashManifest(const DictionaryOfStringAndJsonAssetManifest& localPatch,
                             const DictionaryOfStringAndJsonAssetManifest& serverPatch, JsonControlAsset& packs) const;
    bool FileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const;
    Task<> CleanAndFetch(OPTION_UPDATE option, Shared<JsonControlAsset> packs);
    void DeleteAllAsset(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest);
    void DownloadAllAsset(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest);
    Task<> Save(Bytes patch);

    Ref<DownloadQueue> queue;
    std::string published;         ///< a server's manifest that the device is to keep
    bool isFromElsewhere = false;  ///< the device's catalogue came from another server
    engine::Listening versions;
    UpdateStage stage = UpdateStage::Connecting;
    bool isRunning = false;
    bool isInUse = false;        ///< an update has been done
    std::stop_source repeating;  ///< of the one that has stopped since then
};
