#include "delivery/DownloadQueue.h"

#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/SaveFolder.h"
#include "engine/net/Http.h"
#include "engine/tasks/Background.h"

#include <atomic>

namespace files = engine::files;

namespace {

constexpr int attemptsPerFile = 6;  ///< over some eight seconds

/// Callers join a folder's address and a key as it stands, in which "%", "?" and "#" are plain letters.
std::string Escaped(const std::string& pathLoad, const AppInformation& appInfo) {
    for (const std::string& folder : {appInfo.awsUrl, appInfo.awsUrl_upload})
        if (!folder.empty() && pathLoad.starts_with(folder + "/"))
            return folder + engine::http::EscapePath(pathLoad.substr(folder.size()));
    return pathLoad;
}

}  // namespace

/// Compares a body with its manifest entry while it arrives, on the network's thread.
class DownloadQueue::BodyCheck {
public:
    BodyCheck(std::string address, std::optional<JsonAssetManifest> expected)
        : address(std::move(address)), expected(std::move(expected)) {}

    std::int64_t Received() const { return received; }
    /// The share that has arrived, where the length is known; else that of this answer.
    float Share(float ofAnswer) const {
        const double length = expected ? double(expected->assetByteLength) : 0;
        return length > 0 ? float(double(received) / length) : ofAnswer;
    }
    /// It is good so far. Should the rest belong to another file, a pack's hash will tell, and a picture's length.
    bool CanGoOn() const { return expected && !isSpoilt && received > 0 && received < expected->assetByteLength; }

    void Add(std::string_view piece) {
        received += std::ssize(piece);
        if (!expected) return;
        if (received > expected->assetByteLength) Fail("is longer than its manifest entry says");
        if (!expected->assetHash.empty()) hash.Add(engine::AsBytes(piece));
    }

    /// Throws unless it was the file that the entry describes.
    void CompleteFile() {
        if (!expected) return;
        Log("{} : {} == {}", expected->assetName, expected->assetByteLength, Received());
        if (received != expected->assetByteLength) Fail("is shorter than its manifest entry says");
        if (!expected->assetHash.empty() && hash.Text() != expected->assetHash)
            Fail("does not have the hash of its manifest entry");
    }

    [[noreturn]] void Fail(std::string_view how) {
        isSpoilt = true;
        throw TransferFault(fmt::format("{} {}", address, how));
    }

private:
    const std::string address;
    const std::optional<JsonAssetManifest> expected;
    std::atomic<std::int64_t> received = 0;
    std::atomic<bool> isSpoilt = false;
    engine::ContentHasher hash;
};

/// A file on its way. What has come of it stays when the connection is cut, and only the rest is asked for then.
struct DownloadQueue::Partial {
    JsonAssetManifest expected;
    Shared<BodyCheck> check = {};
    std::unique_ptr<files::Writer> file = {};
};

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
    co_return co_await GetBytes(std::move(pathLoad), std::move(expected), std::nullopt);
}

Task<Bytes> DownloadQueue::GetBytes(std::string address, std::optional<JsonAssetManifest> expected,
                                    std::optional<double> longestOffline) {
    co_return (co_await Renew(std::move(address), {}, longestOffline, std::move(expected))).bytes;
}

Task<DownloadQueue::Tagged> DownloadQueue::Renew(std::string address, Tagged known,
                                                 std::optional<double> longestOffline,
                                                 std::optional<JsonAssetManifest> expected) {
    const Shared<Tagged> copy = MakeShared<Tagged>(std::move(known));
    co_await SendRequestToQueue({
        .address = address,
        .bytes = expected ? expected->assetByteLength : 0,
        .attempts = attemptsPerFile,
        .longestOffline = longestOffline,
        .attempt = [&](int slot,
                       std::stop_token cancel) { return ReceiveBytes(address, expected, copy, slot, cancel); },
    });
    co_return std::move(*copy);
}

Task<> DownloadQueue::DownloadData(std::string pathLoad, std::string pathSave, std::optional<double> longestOffline) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    JsonControlAsset& packs = *state->jsonControlAsset;
    if (!packs.dicAssetDownload.ContainsKey(key)) {
        const JsonAssetManifest* known = packs.dicAssetManifest.Find(key);
        if (!known) throw std::out_of_range("there is no pack '" + key + "'");
        packs.dicAssetDownload.Add(key, *known);
    }
    const JsonAssetManifest entry = packs.dicAssetDownload[key];
    co_await DownloadFile(
        pathLoad, folder.PathOf(key), entry, [&](const JsonAssetManifest& checked) { TakeIntoManifest(key, checked); },
        longestOffline);
}

Task<> DownloadQueue::DownloadFile(std::string pathLoad, std::string pathSave, JsonAssetManifest expected, Saved saved,
                                   std::optional<double> longestOffline) {
    if (auto* others = joined.Find(pathSave)) {
        const engine::Answer<bool> outcome = others->emplace_back();
        co_await outcome;
        co_return;
    }
    joined.Add(pathSave);
    const Shared<Partial> partial = MakeShared<Partial>(expected);
    std::exception_ptr error;
    try {
        co_await SendRequestToQueue({
            .address = pathLoad,
            .bytes = expected.assetByteLength,
            .attempts = attemptsPerFile,
            .longestOffline = longestOffline,
            .attempt =
                [&](int slot, std::stop_token cancel) {
                    return ReceiveFile(pathLoad, pathSave, partial, saved, slot, cancel);
                },
            .kept = [&] { return partial->check && partial->check->CanGoOn() ? partial->check->Received() : 0; },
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

Task<> DownloadQueue::ReceiveBytes(std::string address, std::optional<JsonAssetManifest> expected, Shared<Tagged> copy,
                                   int slot, std::stop_token cancel) {
    constexpr int notModified = 304;
    Bytes body;
    const Sink collect = [&](std::string_view piece) { body.insert(body.end(), piece.begin(), piece.end()); };
    engine::HttpHeaders headers;
    if (!copy->tag.empty()) headers = {{"If-None-Match", copy->tag}};
    const engine::HttpReply reply =
        co_await Receive(address, MakeShared<BodyCheck>(address, expected), collect, slot, cancel, headers);
    if (reply.status != notModified) *copy = {HeaderOf(reply.headers, "ETag"), std::move(body)};
    ++countDownload;
}

Task<> DownloadQueue::ReceiveFile(std::string pathLoad, std::string pathSave, Shared<Partial> partial, Saved saved,
                                  int slot, std::stop_token cancel) {
    if (partial->expected.assetByteLength <= 0) throw std::runtime_error("Data is null: " + pathLoad);
    if (!partial->check || !partial->check->CanGoOn()) {
        partial->check = MakeShared<BodyCheck>(pathLoad, partial->expected);
        partial->file = co_await engine::OnDisk([pathSave] { return std::make_unique<files::Writer>(pathSave); });
    }
    const Sink append = [partial](std::string_view piece) { partial->file->Append(engine::AsBytes(piece)); };
    std::exception_ptr fault;
    try {
        co_await Receive(pathLoad, partial->check, append, slot, cancel);
    } catch (const TransferFault&) {
        fault = std::current_exception();
    }
    if (fault) {
        co_await ReadPublished(pathLoad, partial);
        std::rethrow_exception(fault);
    }
    co_await engine::OnDisk([partial] {
        partial->file->Commit();
        partial->file.reset();
    });
    saved(partial->expected);
    ++countDownload;
    Log("Saved Data");
}

/// Another pack than expected may be that of a catalogue which was published since the start. The next attempt then
/// goes by the entry of now, and so do all packs that the device still lacks.
Task<> DownloadQueue::ReadPublished(std::string pathLoad, Shared<Partial> partial) try {
    const std::string folder = appInfo->awsUrl + "/";
    if (!pathLoad.starts_with(folder)) co_return;
    const std::string key = pathLoad.substr(folder.size());
    const Shared<JsonControlAsset> packs = state->jsonControlAsset;
    const auto isNews = [&] {
        const JsonAssetManifest* entry = packs->dicAssetDownload.Find(key);
        return entry && entry->assetHash != partial->expected.assetHash;
    };
    if (!isNews()) {
        const engine::HttpReply reply = co_await engine::http::Send(
            {.url = folder + SaveFolder::manifestKey, .longestSilence = engine::silence::ofPacks});
        for (const auto [each, published] : SaveFolder::ReadManifest(reply.body))
            if (JsonAssetManifest* entry = packs->dicAssetDownload.Find(each)) {
                entry->assetHash = published.assetHash;
                entry->assetByteLength = published.assetByteLength;
            }
    }
    if (isNews()) partial->expected = packs->dicAssetDownload[key];
} catch (const std::exception& error) {
    Log("The published manifest was not read: {}", error.what());
}

Task<engine::HttpReply> DownloadQueue::Receive(std::string pathLoad, Shared<BodyCheck> check, Sink sink, int slot,
                                               std::stop_token cancel, engine::HttpHeaders headers) {
    constexpr int noSuchRange = 416;
    std::int64_t seen = check->Received();
    engine::HttpRequest request{.url = Escaped(pathLoad, *appInfo), .headers = std::move(headers)};
    if (seen) request.headers.push_back({"Range", fmt::format("bytes={}-", seen)});
    request.sink = [&](std::string_view piece) {
        check->Add(piece);
        sink(piece);
    };
    const auto watch = [&](float share) {
        const std::int64_t before = std::exchange(seen, check->Received());
        WatchProgress(check->Share(share), slot, seen != before);
    };
    engine::HttpReply reply;
    try {
        reply = co_await engine::http::Send(std::move(request), {.progress = watch, .cancel = cancel});
    } catch (const engine::HttpError& error) {
        if (error.status == noSuchRange) check->Fail("has become shorter");
        throw;
    }
    check->CompleteFile();
    co_return reply;
}

Task<> DownloadQueue::SaveData(std::string pathSave, Bytes data) {
    const SaveFolder folder = SaveFolder::Assets(*appInfo);
    const std::string key = folder.KeyOf(pathSave);
    if (!co_await engine::OnDisk([path = folder.PathOf(key), data = std::move(data)] { return WriteData(path, data); }))
        co_return;
    if (const auto* entry = state->jsonControlAsset->dicAssetDownload.Find(key))
        TakeIntoManifest(key, JsonAssetManifest(*entry));
    if (!networkActive) co_await WriteManifest();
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

Task<> DownloadQueue::WriteManifest() {
    isManifestChanged = false;
    co_await state->SaveAssetManifest(SaveFolder::Assets(*appInfo).PathOf(SaveFolder::manifestKey));
    Log("Save AssetManifest");
}

void DownloadQueue::OnBatchEnd(bool) {
    countDownload = 0;
    if (isManifestChanged && state) Start(WriteManifest());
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
