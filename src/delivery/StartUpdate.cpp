#include "delivery/StartUpdate.h"

#include "core/helpers/Browse.h"
#include "core/helpers/HelpTool.h"
#include "core/state/AppState.h"
#include "core/state/RunSettings.h"
#include "delivery/DownloadQueue.h"
#include "delivery/SaveFolder.h"
#include "engine/assets/Pack.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/tasks/Background.h"

namespace files = engine::files;
using engine::Contains;
using Manifest = DictionaryOfStringAndJsonAssetManifest;

/// The device's or the server's.
struct StartUpdate::Catalogue {
    Shared<PatchSO> patch = {};
    std::string hash = {};  ///< of the pack on the device
    Bytes pack = {};        ///< where it was fetched
};

/// The server's manifest as the device keeps it.
struct StartUpdate::Published {
    std::string address, tag, text;
    FIELDS(address, tag, text)
};

namespace {

// Seconds.
constexpr double pauseBeforeChanges = 1;
constexpr double pauseBeforeRepetition = 60;

std::string WithoutV(std::string_view version) { return engine::Replace(version, "v", ""); }

/// Major and minor; what follows them is ignored.
std::pair<int, int> ReadVersion(std::string_view text) {
    const auto parts = engine::Split(text, ".");
    const auto major = engine::ParseInt(parts[0]), minor = parts.size() > 1 ? engine::ParseInt(parts[1]) : std::nullopt;
    if (!major || !minor) throw std::runtime_error(fmt::format("{:?} is no version", text));
    return {*major, *minor};
}

/// What the device keeps of a published entry.
JsonAssetManifest Listed(const JsonAssetManifest& entry) {
    JsonAssetManifest copy = entry;
    copy.s3Bucket_name = {};
    copy.isUpdated = false;
    return copy;
}

bool HasDate(const PatchSO& patch) {
    try {
        HelpTool::ParseToDateFormat(patch.jsonZimbrel.updateDate);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

Task<Shared<PatchSO>> CatalogueIn(Shared<engine::Pack> pack) {
    if (!pack) co_return {};
    co_return co_await pack->FirstAsync<PatchSO>();
}

}  // namespace

void StartUpdate::ListenToVersion() {
    versions = reference.Child(appInfo->applicationType)
                   .Child("version")
                   .Listen({
                       .added = [this](const engine::Snapshot& child) { Start(HandleChildAdded(child)); },
                       .failed =
                           [this](const std::string& message) {
                               LogError("{}", message);
                               if (stage == UpdateStage::Connecting) SetStage(UpdateStage::NoConnection);
                           },
                   });
}

double StartUpdate::Received() const { return queue ? queue->Received() : 0; }

void StartUpdate::TryAgain() {
    if (isRunning || stage == UpdateStage::Done || !versions) return;
    SetStage(UpdateStage::Connecting);
    ListenToVersion();  // a new listener hears of the record as it is now
}

void StartUpdate::SetStage(UpdateStage reached) {
    if (std::exchange(stage, reached) != reached) OnStage(reached);
}

Task<> StartUpdate::HandleChildAdded(engine::Snapshot child) {
    Log("HandleChildAded {}", appInfo->platformApp);
    // One at a time, and none in the middle of a batch: they would share the lists.
    const auto isFree = [this] { return !isRunning && MayUpdate() && !(queue && queue->networkActive); };
    if (!isFree()) co_await Until(isFree);
    isRunning = true;
    std::exchange(repeating, {}).request_stop();
    UpdateStage end = UpdateStage::BadContent;
    try {
        end = co_await Update(child);
    } catch (const std::exception& error) {
        LogError("The update stopped: {}", error.what());
        if (IsSilence(engine::TroubleOf(error))) end = UpdateStage::NoConnection;
    }
    isRunning = false;
    SetStage(end);
    if (end == UpdateStage::Done) {
        isInUse = true;
        EventAfterUpdate();
    } else if (isInUse && end != UpdateStage::Outdated && end != UpdateStage::StationBehind) {
        Start(RepeatLater(child, repeating.get_token()));
    }
}

Task<> StartUpdate::RepeatLater(engine::Snapshot record, std::stop_token cancel) {
    co_await Seconds(pauseBeforeRepetition, cancel);
    co_await HandleChildAdded(record);
}

Task<UpdateStage> StartUpdate::Update(engine::Snapshot record) {
    SetStage(UpdateStage::Checking);
    std::optional<std::string> assetVersion = appInfo->versionAsset;
    if (appInfo->platformApp != "WindowsEditor") {
        versionJson = JsonAllVersion::CreateFromJSON(record.Json());
        const JsonVersion& entry = appInfo->platformApp == "Android"        ? versionJson.android
                                   : appInfo->platformApp == "IPhonePlayer" ? versionJson.ios
                                                                            : versionJson.window;
        Settings().maxAsync = entry.async;
        assetVersion = CheckAppVersion(WithoutV(entry.current));
    }
    queue = SetUpNetwork(Settings().maxAsync);
    if (!assetVersion) co_return UpdateStage::Outdated;
    if (assetVersion->empty()) throw std::runtime_error("no version of the assets is named for this application");
    co_return co_await DownloadAsset(*assetVersion);
}

/// The version of the assets to use; none where the application is too old.
std::optional<std::string> StartUpdate::CheckAppVersion(const std::string& serverVersion) const {
    const auto own = ReadVersion(engine::device::Version()), server = ReadVersion(serverVersion);
    Log("App version is {}.{}, Server version is {}.{}", own.first, own.second, server.first, server.second);
    if (own == server) {
        Log("App version is up to date");
        return WithoutV(versionJson.asset.current);
    }
    if (own > server) {
        Log("App version is newer");
        return WithoutV(versionJson.asset.update);
    }
    Log("App version is older");
    return {};
}

void StartUpdate::UpdateApp() {
    const std::string& platform = appInfo->platformApp;
    Browse(platform == "Android" ? storeUrl_android : platform == "IPhonePlayer" ? storeUrl_ios : storeUrl_other);
}

std::string StartUpdate::FolderOf(const std::string& assetVersion) const {
    return fmt::format("{}/Asset/{}/{}/{}", appInfo->hostUrl, appInfo->applicationType, assetVersion,
                       appInfo->platformApp);
}

void StartUpdate::SetAppInfo(const std::string& appVersion) {
    appInfo->versionAsset = appVersion;
    appInfo->awsUrl = FolderOf(appVersion);
    appInfo->patchUrl = appInfo->awsUrl + "/" + SaveFolder::patchKey;
    Log("{}", appInfo->awsUrl);
}

Task<UpdateStage> StartUpdate::DownloadAsset(std::string assetVersion) {
    jsonControlAssetLocal = MakeShared<JsonControlAsset>();
    jsonControlAssetServer = MakeShared<JsonControlAsset>();
    const Catalogue local = co_await ReadLocalSide();
    const Catalogue server = co_await ReadServerSide(FolderOf(assetVersion), local);

    OPTION_UPDATE option = UpdatePatchBundle(local.patch, server.patch);
    // The dates of two servers' catalogues say nothing of each other: a draft may be later than what customers get.
    if (option == OPTION_UPDATE::NOUPDATE && isFromElsewhere && server.patch != local.patch)
        option = OPTION_UPDATE::UPDATE;
    const bool isAnew = option == OPTION_UPDATE::ERROR, isCurrent = option == OPTION_UPDATE::NOUPDATE;
    const Shared<JsonControlAsset> packs = isAnew ? jsonControlAssetServer : jsonControlAssetLocal;
    CompareHashManifest(isAnew ? Manifest() : jsonControlAssetLocal->dicAssetManifest,
                        jsonControlAssetServer->dicAssetManifest, *packs);
    // The addresses change with the lists: no pack is asked for at one by the other's hash.
    SetAppInfo(assetVersion);
    State().patch = isCurrent ? local.patch : server.patch;
    State().jsonControlAsset = packs;
    Log("{}", isAnew ? "Error!!" : isCurrent ? "No Update!!" : "Update!!");
    for (const auto& [sku, what] : UnmetDemands(State().patch->jsonZimbrel)) Log("The catalogue: {}: {}", sku, what);

    if (appInfo->renderMode && !isCurrent && !StationTakesUpdates()) {
        Log("But This is Render Mode, Stop Loading Asset!!");
        co_return UpdateStage::StationBehind;
    }
    try {
        co_await CleanAndFetch(option, packs);
        co_await Save(isCurrent ? Bytes() : server.pack);
    } catch (const std::exception& error) {
        LogError("The update cannot be saved: {}", error.what());
        co_return UpdateStage::CannotSave;
    }
    co_return UpdateStage::Done;
}

/// The device's catalogue. Without one its manifest does not count.
Task<StartUpdate::Catalogue> StartUpdate::ReadLocalSide() {
    co_await engine::AllOnDisk();  // also the manifest of the last batch
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string patchFile = folder.PathOf(SaveFolder::patchKey),
                      manifestFile = folder.PathOf(SaveFolder::manifestKey);
    if (!files::Exists(patchFile)) co_return {};
    try {
        if (files::Exists(manifestFile))
            jsonControlAssetLocal->dicAssetManifest = SaveFolder::ReadManifest(files::Read(manifestFile));
    } catch (const std::exception& error) {
        LogError("{} counts as absent: {}", manifestFile, error.what());
    }
    const Shared<engine::Pack> pack = co_await engine::Pack::OpenAsync(patchFile);
    if (!pack) co_return {};
    co_return {.patch = co_await CatalogueIn(pack), .hash = pack->Hash()};
}

/// A start waits for a network as long as it takes. Later this would hold up whoever waits for the queue.
std::optional<double> StartUpdate::LongestOffline() const {
    return isInUse ? std::optional(DownloadQueue::patience) : std::nullopt;
}

Task<StartUpdate::Catalogue> StartUpdate::ReadServerSide(std::string folder, Catalogue local) {
    const Bytes manifest = co_await ReadPublished(folder + "/" + SaveFolder::manifestKey);
    const Manifest& published = jsonControlAssetServer->dicAssetManifest = SaveFolder::ReadManifest(manifest);

    // The catalogue is the largest thing that a start needs, so the very one that the device has is not fetched.
    // One without a date is: the store is then made anew, and its pack with it.
    const JsonAssetManifest* entry = published.Find(SaveFolder::patchKey);
    if (local.patch && entry && entry->assetHash == local.hash && HasDate(*local.patch)) co_return local;

    // It may be newer than the manifest, which is published after it. A damaged one cannot be opened.
    const std::string address = folder + "/" + SaveFolder::patchKey;
    Bytes pack = co_await queue->GetBytes(address, {}, LongestOffline());
    Shared<PatchSO> patch = co_await CatalogueIn(co_await engine::Pack::OpenAsync(pack));
    if (!patch) throw std::runtime_error(address + " holds no catalogue");
    co_return {.patch = std::move(patch), .pack = std::move(pack)};
}

/// The list of all packs is long and seldom new, so the device keeps a copy, and asks only whether that still holds.
Task<Bytes> StartUpdate::ReadPublished(std::string address) {
    Published kept;
    const std::string file = SaveFolder::Assets(*appInfo).PathOf(SaveFolder::publishedKey);
    if (files::Exists(file)) engine::Guarded([&] { kept = engine::Read<Published>(files::ReadText(file)); });
    isFromElsewhere = !kept.address.empty() && kept.address != address;
    if (isFromElsewhere) kept = {};
    const std::string_view text = kept.text;
    auto [tag, manifest] =
        co_await queue->Renew(address, {kept.tag, Bytes(text.begin(), text.end())}, LongestOffline());
    published.clear();
    if (!tag.empty() && tag != kept.tag)
        published = engine::Write(Published{address, tag, std::string(engine::AsText(manifest))});
    co_return std::move(manifest);
}

OPTION_UPDATE StartUpdate::UpdatePatchBundle(Shared<PatchSO> patchLocal, Shared<PatchSO> patchServer) {
    if (!patchLocal) {
        Log("The device has no catalogue yet");
        return OPTION_UPDATE::ERROR;
    }
    try {
        const std::string &local = patchLocal->jsonZimbrel.updateDate, &server = patchServer->jsonZimbrel.updateDate;
        const bool isBehind = HelpTool::ParseToDateFormat(local) < HelpTool::ParseToDateFormat(server);
        Log("{} : {}", local, server);
        return isBehind ? OPTION_UPDATE::UPDATE : OPTION_UPDATE::NOUPDATE;
    } catch (const std::exception& error) {
        Log("{}", error.what());
        return OPTION_UPDATE::ERROR;
    }
}

void StartUpdate::CompareHashManifest(const Manifest& localPatch, const Manifest& serverPatch,
                                      JsonControlAsset& packs) const {
    if (localPatch.Count() == 0) {
        Log("localPatch is null");
        for (const auto [key, entry] : serverPatch) packs.dicAssetDownload.Add(key, Listed(entry));
        for (const auto [key, entry] : packs.dicAssetDownload)
            if (!DownloadFirst(key)) packs.dicAssetManifest.Remove(key);
        return;
    }
    Log("Compare Hash between old and new");
    for (const auto [key, entry] : localPatch) {
        // The catalogue comes by its own address, listed or not.
        if (serverPatch.ContainsKey(key) || key == SaveFolder::patchKey) continue;
        Log("This key {} have no long in server patch, Add to delete", key);
        packs.dicAssetDelete.Add(key, Listed(entry));
    }
    for (const auto [key, entry] : serverPatch) {
        const JsonAssetManifest* held = localPatch.Find(key);
        if (!held) Log("This key {} have no long in local patch, Add to download", key);
        else if (held->assetHash != entry.assetHash) Log("This key {} have update, Add to download", key);
        else if (!FileExist(key, *held)) Log("This key {} have something wrong, Add to download", key);
        else continue;
        packs.dicAssetDownload.Add(key, Listed(entry));
    }
}

bool StartUpdate::FileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const {
    return SaveFolder::Assets(*appInfo).Holds(asset_key, manifest);
}

bool StartUpdate::DownloadFirst(std::string_view key) const {
    if (appInfo->renderMode) return !Contains(key, "patch") && !Contains(key, "new");
    return std::ranges::any_of(StartUpFolders(), [&](std::string_view folder) { return Contains(key, folder); });
}

Task<> StartUpdate::CleanAndFetch(OPTION_UPDATE option, Shared<JsonControlAsset> packs) {
    bool needsPacks = false;
    for (const auto [key, entry] : packs->dicAssetDownload) needsPacks = needsPacks || DownloadFirst(key);
    if (needsPacks) co_await Seconds(pauseBeforeChanges);

    // Both lists are handed over as copies: each pack leaves its list when it is done.
    if (option == OPTION_UPDATE::ERROR) DownloadQueue::DeleteAllData(SaveFolder::Assets(*appInfo).Folder());
    else DeleteAllAsset(Manifest(packs->dicAssetDelete));
    if (!needsPacks) co_return;
    SetStage(UpdateStage::Downloading);
    DownloadAllAsset(Manifest(packs->dicAssetDownload));
    co_await Until([this] { return !queue->networkActive; });
}

void StartUpdate::DeleteAllAsset(const Manifest& dicAssetManifest) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    for (const auto [key, entry] : dicAssetManifest) {
        Log("{} : {}", key, entry.assetHash);
        queue->DeleteData(folder.PathOf(key));
    }
}

/// Only the start-up packs. One that cannot be fetched now stays listed, and is tried again when it is first used.
void StartUpdate::DownloadAllAsset(const Manifest& dicAssetManifest) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    for (const auto [key, entry] : dicAssetManifest) {
        Log("{} : {}", key, entry.assetHash);
        if (DownloadFirst(key))
            Start(queue->DownloadData(appInfo->awsUrl + "/" + key, folder.PathOf(key), LongestOffline()));
    }
}

/// The catalogue's pack comes after the manifest, and where both are from last of all: a start that is cut short finds
/// the old ones, or none, and does its work again.
Task<> StartUpdate::Save(Bytes patch) {
    Log("Save AssetManifest.manifest and patch");
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    co_await State().SaveAssetManifest(folder.PathOf(SaveFolder::manifestKey));
    if (!patch.empty()) co_await queue->SaveData(folder.PathOf(SaveFolder::patchKey), std::move(patch));
    if (!published.empty())
        co_await engine::OnDisk([file = folder.PathOf(SaveFolder::publishedKey), text = std::exchange(published, {})] {
            files::Write(file, text);
        });
}
