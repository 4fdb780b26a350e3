#include "delivery/DownloadQueue.h"

#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/SaveFolder.h"
#include "engine/net/Http.h"

#include <atomic>

namespace files = engine::files;

namespace {

constexpr int attemptsPerFile = 6;  ///< over some eight seconds

/// Compares a body with its manifest entry while it arrives, on the network's thread.
class BodyCheck {
public:
    BodyCheck(std::string address, std::optional<JsonAssetManifest> expected)
        : address(std::move(address)), expected(std::move(expected)) {}

    std::int64_t Received() const { return received; }

    void Add(std::string_view piece) {
        received += std::ssize(piece);
        if (!expected) return;
        if (received > expected->assetByteLength)
            throw TransferFault(address + " is longer than its manifest entry says");
        if (!expected->assetHash.empty()) hash.Add(engine::AsBytes(piece));
    }

    /// Throws unless it was the file that the entry describes.
    void CompleteFile() const {
        if (!expected) return;
        Log("{} : {} == {}", expected->assetName, expected->assetByteLength, Received());
        if (received != expected->assetByteLength)
            throw TransferFault(address + " is shorter than its manifest entry says");
        if (!expected->assetHash.empty() && hash.Text() != expected->assetHash)
            throw TransferFault(address + " does not have the hash of its manifest entry");
    }

private:
    const std::string address;
    const std::optional<JsonAssetManifest> expected;
    std::atomic<std::int64_t> received = 0;
    engine::ContentHasher hash;
};

/// Callers join a folder's address and a key as it stands, in which "%", "?" and "#" are plain letters.
std::string Escaped(const std::string& pathLoad, const AppInformation& appInfo) {
    for (const std::string& folder : {appInfo.awsUrl, appInfo.awsUrl_upload})
        if (!folder.empty() && pathLoad.starts_with(folder + "/"))
            return folder + engine::http::EscapePath(pathLoad.substr(folder.size()));
    return pathLoad;
}

}  // namespace

DownloadQueue::DownloadQueue(int width, Shared<AppInformation> appInfo, Ref<AppState> state)
    : appInfo(std::move(appInfo)), state(state) {
    maxAsync = width;
    Log("Max Async : {}", width);
}

Task<Bytes> DownloadQueue::GetBytesAsync(std::string pathLoad) {
    const std::string key = engine::Replace(pathLoad, appInfo->awsUrl + "/", "");
    std::optional<JsonAssetManifest> expected;
    if (key != SaveFolder::manifestKey && key != SaveFolder::patchKey) {
        const JsonAssetManifest* entry = state->jsonControlAsset->dicAssetDownload.Find(key);
        if (!entry) entry = FindUpload(pathLoad);
        if (!entry) throw std::out_of_range(pathLoad + " is on no download list");
        expected = *entry;
    }
    const Shared<Bytes> body = MakeShared<Bytes>();
    co_await SendRequestToQueue({
        .address = pathLoad,
        .bytes = expected ? expected->assetByteLength : 0,
        .attempts = attemptsPerFile,
        .attempt = [&](int slot,
                       std::stop_token cancel) { return ReceiveBytes(pathLoad, expected, body, slot, cancel); },
    });
    co_return std::move(*body);
}

Task<> DownloadQueue::DownloadData(std::string pathLoad, std::string pathSave) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    JsonControlAsset& packs = *state->jsonControlAsset;
    if (!packs.dicAssetDownload.ContainsKey(key)) {
        const JsonAssetManifest* known = packs.dicAssetManifest.Find(key);
        if (!known) throw std::out_of_range("there is no pack '" + key + "'");
        packs.dicAssetDownload.Add(key, *known);
    }
    const JsonAssetManifest entry = packs.dicAssetDownload[key];
    co_await DownloadFile(pathLoad, folder.PathOf(key), entry, [&] { TakeIntoManifest(key, entry); });
}

Task<> DownloadQueue::DownloadFile(std::string pathLoad, std::string pathSave, JsonAssetManifest expected,
                                   std::function<void()> saved) {
    if (auto* others = joined.Find(pathSave)) {
        const engine::Answer<bool> outcome = others->emplace_back();
        co_await outcome;
        co_return;
    }
    joined.Add(pathSave);
    std::exception_ptr error;
    try {
        co_await SendRequestToQueue({
            .address = pathLoad,
            .bytes = expected.assetByteLength,
            .attempts = attemptsPerFile,
            .attempt =
                [&](int slot, std::stop_token cancel) {
                    return ReceiveFile(pathLoad, pathSave, expected, saved, slot, cancel);
                },
        });
    } catch (...) {  // a cancellation too: those who have joined end the same way, and it is thrown on below
        error = std::current_exception();
    }

    const auto others = std::move(joined[pathSave]);
    joined.Remove(pathSave);
    for (const auto& other : others) {
        if (error) other.Fail(error);
        else other.Give(true);
    }
    if (error) std::rethrow_exception(error);
}

Task<> DownloadQueue::ReceiveBytes(std::string pathLoad, std::optional<JsonAssetManifest> expected, Shared<Bytes> body,
                                   int slot, std::stop_token cancel) {
    body->clear();
    const Sink collect = [body](std::string_view piece) { body->insert(body->end(), piece.begin(), piece.end()); };
    co_await Receive(pathLoad, expected, collect, slot, cancel);
    ++countDownload;
}

Task<> DownloadQueue::ReceiveFile(std::string pathLoad, std::string pathSave, JsonAssetManifest expected,
                                  std::function<void()> saved, int slot, std::stop_token cancel) {
    if (expected.assetByteLength <= 0) throw std::runtime_error("Data is null: " + pathLoad);
    files::Writer file(pathSave);
    co_await Receive(
        pathLoad, expected, [&file](std::string_view piece) { file.Append(engine::AsBytes(piece)); }, slot, cancel);
    file.Commit();
    saved();
    ++countDownload;
    Log("Saved Data");
}

Task<> DownloadQueue::Receive(std::string pathLoad, std::optional<JsonAssetManifest> expected, Sink sink, int slot,
                              std::stop_token cancel) {
    BodyCheck check(pathLoad, expected);
    engine::HttpRequest request{.url = Escaped(pathLoad, *appInfo)};
    request.sink = [&](std::string_view piece) {
        check.Add(piece);
        sink(piece);
    };
    std::int64_t seen = 0;
    const auto watch = [&](float share) {
        const std::int64_t before = std::exchange(seen, check.Received());
        WatchProgress(share, slot, seen != before);
    };
    co_await engine::http::Send(std::move(request), {.progress = watch, .cancel = cancel});
    check.CompleteFile();
}

void DownloadQueue::SaveData(const std::string& pathSave, const Bytes& data) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    if (!WriteData(folder.PathOf(key), data)) return;
    if (const auto* entry = state->jsonControlAsset->dicAssetDownload.Find(key))
        TakeIntoManifest(key, JsonAssetManifest(*entry));
    if (!networkActive) WriteManifest();
}

bool DownloadQueue::WriteData(const std::string& pathSave, const Bytes& data) {
    if (data.empty()) {
        LogError("Data is null");
        return false;
    }
    files::Write(pathSave, data);
    Log("Saved Data");
    return true;
}

void DownloadQueue::TakeIntoManifest(const std::string& key, const JsonAssetManifest& entry) {
    state->UpdateAssetManifest(key, entry);
    isManifestChanged = true;
}

void DownloadQueue::WriteManifest() {
    state->SaveAssetManifest(SaveFolder::Assets(*appInfo).PathOf(SaveFolder::manifestKey));
    isManifestChanged = false;
    Log("Save AssetManifest");
}

void DownloadQueue::OnBatchEnd(bool) {
    countDownload = 0;
    if (isManifestChanged && state) WriteManifest();
}

void DownloadQueue::CreateDirectory(const std::string& path) {
    if (files::FolderExists(path)) return Log("Path : {} is Exist", path);
    Log("Path : {} is not Exist", path);
    files::MakeFolder(path);
}

void DownloadQueue::DeleteData(const std::string& pathDelete) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string key = folder.KeyOf(pathDelete), path = folder.PathOf(key);
    if (!files::Exists(path)) return Log("Path : {} is not Exist, Can't delete", path);
    Log("Path : {} is Exist, Can delete", path);
    files::Remove(path);
    state->jsonControlAsset->dicAssetDelete.Remove(key);
    state->jsonControlAsset->dicAssetManifest.Remove(key);
}

void DownloadQueue::DeleteAllData(const std::string& pathDirectory) {
    if (!files::FolderExists(pathDirectory)) return Log("Path : {} is not Exist, Can't delete", pathDirectory);
    Log("Path : {} is Exist, Can delete", pathDirectory);
    files::RemoveFolder(pathDirectory);
    files::MakeFolder(pathDirectory);
}
