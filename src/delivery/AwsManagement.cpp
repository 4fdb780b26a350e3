#include "delivery/AwsManagement.h"

#include "delivery/ProgressBarManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/net/Services.h"
#include "engine/net/Storage.h"

namespace Zimbrel_Zaduv {

static const engine::Known<AwsManagement> known;

namespace {

constexpr int attemptsPerObject = 9;  ///< over three quarters of a minute: a render's results are dear

void Gather(const DictionaryOfStringAndJsonRenderAsset& groups, DictionaryOfStringAndJsonAssetManifest& all) {
    for (const auto [kind, group] : groups)
        for (const auto [key, entry] : group.dicAssetManifest) all.Set(key, entry);
}

}  // namespace

const std::string& AwsManagement::MainBucket() { return engine::Services().bucket; }
const std::string& AwsManagement::PanoramaBucket() { return engine::Services().panorama_bucket; }

std::string AwsManagement::StoredObject::Key() const {
    return fmt::format("{}/{}/{}", bucket == PanoramaBucket() ? "images" : "Upload", awsPath, assetKey);
}

void AwsManagement::OnStart() {
    if (progressBar) progressBar->Follow(this);
}

void AwsManagement::UploadProfileImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                       const std::string& profile_path, const std::string& profile_name,
                                       const std::string& awsPath, const std::string& assetPath) {
    UploadSaveAsImage(dicAssetManifest, profile_path, profile_name, awsPath, assetPath);
}

void AwsManagement::UploadSaveAsImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                      const std::string& asset_path, const std::string& asset_name,
                                      const std::string& awsPath, const std::string& assetPath) {
    BeginOperation();
    UploadListed(dicAssetManifest, assetPath + "/" + asset_name, asset_path, awsPath);
}

void AwsManagement::UploadRenderAsset(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                      const std::string& renderAsset_path, const std::string& awsPath,
                                      const std::string& assetPath) {
    BeginOperation();
    List<std::string> filePaths;
    GetAllFilePathInDirectory(renderAsset_path, filePaths);
    Log("Total Files : {}", filePaths.size());
    for (const std::string& path : filePaths) {
        Log("{},{}", path, renderAsset_path);
        const auto below = std::filesystem::path(path).lexically_relative(renderAsset_path);
        UploadListed(dicAssetManifest, assetPath + "/" + below.generic_string(), path, awsPath);
    }
}

void AwsManagement::DeleteSaveAsAsset(const DictionaryOfStringAndJsonAssetManifest& dicJsonSaveAsAsset,
                                      const std::string& awsPath) {
    DeleteListed(dicJsonSaveAsAsset, awsPath);
}

void AwsManagement::DeleteRenderAsset(const DictionaryOfStringAndJsonRenderAsset& dicJsonRenderAsset,
                                      const std::string& awsPath) {
    DictionaryOfStringAndJsonAssetManifest all;
    Gather(dicJsonRenderAsset, all);
    DeleteListed(all, awsPath);
}

void AwsManagement::DeleteAllRenderAsset(const DictionaryOfStringAndJsonTaskRender& dicJsonTaskRender,
                                         const std::string& awsPath) {
    DictionaryOfStringAndJsonAssetManifest all;
    for (const auto [key, order] : dicJsonTaskRender) Gather(order->jsonRender.dicRenderAsset, all);
    DeleteListed(all, awsPath);
}

List<std::string>& AwsManagement::GetAllFilePathInDirectory(const std::string& pathDirectory,
                                                            List<std::string>& filePaths) {
    if (!engine::files::FolderExists(pathDirectory)) {
        Log("Path : {} is not Exist, Can't get paths", pathDirectory);
        return filePaths;
    }
    for (const std::string& key : engine::files::ListBelow(pathDirectory))
        if (!engine::Contains(key, ".manifest") || engine::Contains(key, SaveFolder::manifestKey))
            filePaths.push_back(engine::Path(pathDirectory) / key);
    return filePaths;
}

void AwsManagement::BeginOperation() {
    if (!networkActive) failedKeys = {};
}

void AwsManagement::UploadListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& key,
                                 const std::string& file, const std::string& awsPath) {
    Log("{}", key);
    if (const JsonAssetManifest* entry = manifest.Find(key))
        Start(Queue({.assetKey = key, .bucket = entry->s3Bucket_name.value_or(""), .awsPath = awsPath, .file = file}));
}

void AwsManagement::DeleteListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& awsPath) {
    BeginOperation();
    Log("Total Files : {}", manifest.Count());
    for (const auto [key, entry] : manifest) {
        // The keys come from the database, and ".." in an address would reach the packs. Nothing was ever stored so.
        if (!SaveFolder::Accepts(key)) continue;
        Log("{}", key);
        Start(Queue({.assetKey = key, .bucket = entry.s3Bucket_name.value_or(""), .awsPath = awsPath, .file = {}}));
    }
}

Task<> AwsManagement::Queue(StoredObject object) {
    const std::string name = object.bucket + "/" + object.Key();
    if (!slotsOf.ContainsKey(name)) slotsOf.Add(name);
    slotsOf[name].push_back(index);
    try {
        co_await SendRequestToQueue({
            .address = engine::Services().storage,
            .attempts = attemptsPerObject,
            .attempt = [&](int slot, std::stop_token) { return Send(object, slot); },
            .givenUp = [&] { failedKeys.push_back(object.assetKey); },
        });
    } catch (const std::exception& error) {
        LogError("{}{} not Success!! {}", object.file.empty() ? "Delete : " : "", object.assetKey, error.what());
    }
}

Task<> AwsManagement::Send(StoredObject object, int slot) {
    // Of two requests for one object the later one must also arrive later.
    const std::string key = object.Key();
    const auto isNext = [&] {
        return std::ranges::none_of(slotsOf[object.bucket + "/" + key],
                                    [&](int other) { return other < slot && activeAsync[other]; });
    };
    if (!isNext()) co_await Until(isNext);

    if (!engine::files::IsSafeKey(key)) throw std::invalid_argument("that is no key of an object");
    if (object.bucket != MainBucket() && object.bucket != PanoramaBucket())
        throw std::invalid_argument("'" + object.bucket + "' is none of our buckets");
    UpdateProgress(0, slot);
    try {
        if (object.file.empty()) co_await Client().Delete(object.bucket, key);
        else co_await Client().Put(object.bucket, key, object.file);
    } catch (const engine::HttpError& error) {
        Log("receieved error {}", error.IsRefusal() ? std::to_string(error.status) : "without a response");
        throw;
    }
    Log("object {} posted to bucket {}", key, object.bucket);
    ++countUpload;
}

void AwsManagement::OnBatchEnd(bool isComplete) {
    countUpload = 0;
    slotsOf = {};
    if (progressBar) progressBar->EndBatch(isComplete);
    const List<std::string> failed = failedKeys;  // who goes on first may begin the next batch
    for (const auto& waiter : std::exchange(finishing, {})) waiter.Give(failed);
}

Task<> AwsManagement::Finish() {
    List<std::string> failed = failedKeys;
    if (networkActive) {
        const auto end = finishing.emplace_back();
        failed = co_await end;
    }
    if (!failed.empty())
        throw std::runtime_error(
            fmt::format("object storage did not take {} request(s), the first for {}", failed.size(), failed.front()));
}

Task<> AwsManagement::ListBuckets() {
    Log("Fetching all the Buckets");
    try {
        const std::vector<engine::Bucket> buckets = co_await Client().ListBuckets();
        Log("Got Response -> Printing now");
        for (const engine::Bucket& bucket : buckets) Log("bucket = {}, created date = {}", bucket.name, bucket.created);
    } catch (const engine::HttpError&) {
        Log("Got Exception");
    }
}

engine::Storage& AwsManagement::Client() {
    if (!s3Client)
        s3Client =
            MakeShared<engine::Storage>(engine::StorageSettings{identityPoolId, _cognitoIdentityRegion, _s3Region});
    return *s3Client;
}

}  // namespace Zimbrel_Zaduv
