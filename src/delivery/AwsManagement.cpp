#include "delivery/AwsManagement.h"

#include "delivery/ProgressBarManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/net/AsUser.h"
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
    List<std::string> keys = engine::files::ListBelow(pathDirectory);
    std::ranges::stable_sort(keys, {}, [](const std::string& key) { return engine::Path(key).parent_path(); });
    for (const std::string& key : keys) {
        const std::string path = engine::Path(pathDirectory) / key;
        const bool isManifest = engine::Contains(key, ".manifest");
        if (!isManifest) Log("{}", path);
        if (!isManifest || engine::Contains(key, SaveFolder::manifestKey)) filePaths.push_back(path);
    }
    return filePaths;
}

void AwsManagement::BeginOperation() {
    if (!networkActive) failedKeys = {};
}

void AwsManagement::UploadListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& key,
                                 const std::string& file, const std::string& awsPath) {
    Log("{}", key);
    if (const JsonAssetManifest* entry = manifest.Find(key))
        Start(UploadAsync({key, entry->s3Bucket_name.value_or(""), awsPath, file}));
}

void AwsManagement::DeleteListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& awsPath) {
    BeginOperation();
    Log("Total Files : {}", manifest.Count());
    for (const auto [key, entry] : manifest) {
        // The keys come from the database, and ".." in an address would reach the packs. Nothing was ever stored so.
        if (!SaveFolder::Accepts(key)) continue;
        Log("{}", key);
        Start(DeleteAsync({key, entry.s3Bucket_name.value_or(""), awsPath}));
    }
}

Task<> AwsManagement::UploadAsync(StoredObject object) {
    try {
        co_await Queue(object, false);
    } catch (const std::exception& error) {
        LogError("{} not Success!! {}", object.assetKey, error.what());
    }
}

Task<> AwsManagement::DeleteAsync(StoredObject object) {
    try {
        co_await Queue(object, true);
    } catch (const std::exception& error) {
        LogError("Delete : {} not Success!! {}", object.assetKey, error.what());
    }
}

Task<> AwsManagement::Queue(StoredObject object, bool isDelete) {
    object.user = engine::UserToken();
    if (!slotsOf.ContainsKey(object.Name())) slotsOf.Add(object.Name());
    slotsOf[object.Name()].push_back(index);
    co_await SendRequestToQueue({
        .address = engine::Services().storage,
        .attempts = attemptsPerObject,
        .attempt = [&](int slot, std::stop_token) { return Send(object, slot, isDelete); },
        .givenUp = [&] { failedKeys.push_back(object.assetKey); },
    });
}

Task<> AwsManagement::Send(StoredObject object, int slot, bool isDelete) {
    // Of two requests for one object the later one must also arrive later.
    const auto isNext = [&] {
        const auto isAhead = [&](int other) { return other < slot && activeAsync[other]; };
        return std::ranges::none_of(slotsOf[object.Name()], isAhead);
    };
    if (!isNext()) co_await Until(isNext);

    if (object.bucket != MainBucket() && object.bucket != PanoramaBucket())
        throw std::invalid_argument("'" + object.bucket + "' is none of our buckets");
    UpdateProgress(0, slot);
    Log("Retrieving the file");
    try {
        co_await engine::AsUser(
            object.user, [&] { return isDelete ? DeleteObjectNonVersionedBucketAsync(object) : UploadObject(object); });
    } catch (const engine::HttpError& error) {
        Log("receieved error {}", error.IsRefusal() ? std::to_string(error.status) : "without a response");
        throw;
    }
    Log("\nobject {} posted to bucket {}", object.Key(), object.bucket);
    ++countUpload;
}

Task<> AwsManagement::UploadObject(StoredObject object) {
    Log("Creating request object");
    Log("Making HTTP post call");
    return Client().Put(object.bucket, object.Key(), object.file);
}

Task<> AwsManagement::DeleteObjectNonVersionedBucketAsync(StoredObject object) {
    Log("Deleting an object");
    return Client().Delete(object.bucket, object.Key());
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
    if (!s3Client || !s3Client->IsOfPresentUser())
        s3Client =
            MakeShared<engine::Storage>(engine::StorageSettings{identityPoolId, _cognitoIdentityRegion, _s3Region});
    return *s3Client;
}

}  // namespace Zimbrel_Zaduv
