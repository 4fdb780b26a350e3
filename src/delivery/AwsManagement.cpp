/*
 * Sends uploads and deletions to object storage, one queued request for each object. The public
 * operations turn files or manifest entries into StoredObject values, QueueAll queues these and
 * waits for them, Queue hands each to the inherited transfer queue, and Send makes the single
 * attempts through the storage client. The manifest decides what is uploaded: a file that it does
 * not list is passed over. The slots noted in slotsOf keep requests for the same object in the
 * order in which they were made, until OnBatchEnd clears them.
 */
#include "delivery/AwsManagement.h"

#include "delivery/ProgressBarManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/net/AsUser.h"
#include "engine/net/Storage.h"

namespace Zimbrel_Zaduv {

static const engine::Known<AwsManagement> known;

namespace {

constexpr int attemptsPerObject = 9;  ///< over three quarters of a minute: a render's results are dear

// Flattens the groups into one manifest. The result is keyed by asset key, so an object that
// several groups list is requested once.
void Gather(const DictionaryOfStringAndJsonRenderAsset& groups, DictionaryOfStringAndJsonAssetManifest& all) {
    for (const auto [kind, group] : groups)
        for (const auto [key, entry] : group.dicAssetManifest) all.Set(key, entry);
}

}  // namespace

const std::string& AwsManagement::MainBucket() { return engine::Services().bucket; }
const std::string& AwsManagement::PanoramaBucket() { return engine::Services().panorama_bucket; }

const std::string& AwsManagement::BucketFor(std::string_view fileName) {
    // The group is read from the file name: "360" selects the panoramas' bucket, any other group
    // the main one.
    return JsonRenderAsset::GroupOf(fileName) == "360" ? PanoramaBucket() : MainBucket();
}

/// An older record may name a bucket that has another name today, and a damaged one any place at all.
const std::string& AwsManagement::BucketOf(const std::string& key, const JsonAssetManifest& entry) {
    // Returns the settings' own string and not the entry's, so the reference does not depend on
    // the manifest's lifetime.
    for (const std::string* ours : {&MainBucket(), &PanoramaBucket()})
        if (entry.s3Bucket_name == *ours) return *ours;
    return BucketFor(engine::Path(key).filename().string());
}

std::string AwsManagement::StoredObject::Key() const {
    // With awsPath "test" and asset key "a/b.png" this gives "images/test/a/b.png" in the
    // panoramas' bucket and "Upload/test/a/b.png" in the main one.
    return fmt::format("{}/{}/{}", bucket == PanoramaBucket() ? "images" : "Upload", awsPath, assetKey);
}

void AwsManagement::OnStart() {
    if (progressBar) progressBar->Follow(this);
}

Task<> AwsManagement::UploadProfileImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                         const std::string& profile_path, const std::string& profile_name,
                                         const std::string& awsPath, const std::string& assetPath) {
    return UploadSaveAsImage(dicAssetManifest, profile_path, profile_name, awsPath, assetPath);
}

Task<> AwsManagement::UploadSaveAsImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                        const std::string& asset_path, const std::string& asset_name,
                                        const std::string& awsPath, const std::string& assetPath) {
    std::vector<StoredObject> uploads;
    // If the manifest lacks the key, the list stays empty and the operation ends without a request
    // or an error.
    AddListed(uploads, dicAssetManifest, assetPath + "/" + asset_name, asset_path, awsPath);
    return QueueAll(std::move(uploads), false);
}

Task<> AwsManagement::UploadRenderAsset(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                                        const std::string& renderAsset_path, const std::string& awsPath,
                                        const std::string& assetPath) {
    std::vector<StoredObject> uploads;
    List<std::string> filePaths;
    GetAllFilePathInDirectory(renderAsset_path, filePaths);
    Log("Total Files : {}", filePaths.size());
    for (const std::string& path : filePaths) {
        Log("{},{}", path, renderAsset_path);
        // For the folder "/out/7", the file "/out/7/360/a.png" and assetPath "t7" the key becomes
        // "t7/360/a.png". generic_string gives forward slashes on every platform, as the lookup by
        // key needs.
        const auto below = std::filesystem::path(path).lexically_relative(renderAsset_path);
        AddListed(uploads, dicAssetManifest, assetPath + "/" + below.generic_string(), path, awsPath);
    }
    return QueueAll(std::move(uploads), false);
}

Task<> AwsManagement::DeleteSaveAsAsset(const DictionaryOfStringAndJsonAssetManifest& dicJsonSaveAsAsset,
                                        const std::string& awsPath) {
    return DeleteListed(dicJsonSaveAsAsset, awsPath);
}

Task<> AwsManagement::DeleteRenderAsset(const DictionaryOfStringAndJsonRenderAsset& dicJsonRenderAsset,
                                        const std::string& awsPath) {
    DictionaryOfStringAndJsonAssetManifest all;
    Gather(dicJsonRenderAsset, all);
    return DeleteListed(all, awsPath);
}

Task<> AwsManagement::DeleteAllRenderAsset(const DictionaryOfStringAndJsonTaskRender& dicJsonTaskRender,
                                           const std::string& awsPath) {
    DictionaryOfStringAndJsonAssetManifest all;
    // The manifests of all orders are merged first, so that one wait and one error cover the whole
    // deletion.
    for (const auto [key, order] : dicJsonTaskRender) Gather(order->jsonRender.dicRenderAsset, all);
    return DeleteListed(all, awsPath);
}

List<std::string>& AwsManagement::GetAllFilePathInDirectory(const std::string& pathDirectory,
                                                            List<std::string>& filePaths) {
    // A missing folder leaves the list as it was, so UploadRenderAsset then sends nothing and does
    // not fail.
    if (!engine::files::FolderExists(pathDirectory)) {
        Log("Path : {} is not Exist, Can't get paths", pathDirectory);
        return filePaths;
    }
    List<std::string> keys = engine::files::ListBelow(pathDirectory);
    // A file directly in the folder has an empty parent path, which sorts first: "b/x.png",
    // "c.png", "b/a.png" become "c.png", "b/x.png", "b/a.png". The stable sort keeps the listed
    // order within each folder.
    std::ranges::stable_sort(keys, {}, [](const std::string& key) { return engine::Path(key).parent_path(); });
    for (const std::string& key : keys) {
        const std::string path = engine::Path(pathDirectory) / key;
        const bool isManifest = engine::Contains(key, ".manifest");
        if (!isManifest) Log("{}", path);
        // Both tests look for their text anywhere in the key, so the names of subfolders count
        // too.
        if (!isManifest || engine::Contains(key, SaveFolder::manifestKey)) filePaths.push_back(path);
    }
    return filePaths;
}

void AwsManagement::AddListed(std::vector<StoredObject>& uploads,
                              const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& key,
                              const std::string& file, const std::string& awsPath) {
    // Logged before the lookup, so a key that the manifest lacks still shows in the log.
    Log("{}", key);
    if (const JsonAssetManifest* entry = manifest.Find(key))
        uploads.push_back({key, BucketOf(key, *entry), awsPath, file});
}

Task<> AwsManagement::DeleteListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& awsPath) {
    Log("Total Files : {}", manifest.Count());
    std::vector<StoredObject> objects;
    for (const auto [key, entry] : manifest) {
        // The keys come from the database, and ".." in an address would reach the packs. Nothing was ever stored so.
        if (!SaveFolder::Accepts(key)) continue;
        Log("{}", key);
        objects.push_back({key, BucketOf(key, entry), awsPath});
    }
    return QueueAll(std::move(objects), true);
}

// Awaits every request even after one has failed, so none of this operation's requests is still
// under way when it throws.
Task<> AwsManagement::QueueAll(std::vector<StoredObject> objects, bool isDelete) {
    std::vector<Task<>> requests;
    for (const StoredObject& object : objects) requests.push_back(Queue(object, isDelete));
    List<std::string> failed;
    engine::Trouble trouble{};
    for (std::size_t i = 0; i < requests.size(); ++i) {
        try {
            co_await std::move(requests[i]);
        } catch (const std::exception& error) {
            LogError("{}{} not Success!! {}", isDelete ? "Delete : " : "", objects[i].assetKey, error.what());
            failed.push_back(objects[i].assetKey);
            // The last failure sets the kind of trouble that is thrown, while the message names
            // the first object that failed.
            trouble = engine::TroubleOf(error);
        }
    }
    if (!failed.empty())
        throw engine::Failure(trouble, fmt::format("object storage did not take {} request(s), the first for {}",
                                                   failed.size(), failed.front()));
}

Task<> AwsManagement::Queue(StoredObject object, bool isDelete) {
    // The token is taken now, because another user may be signed in by the time a waiting request
    // is sent.
    object.user = engine::UserToken();
    if (!slotsOf.ContainsKey(object.Name())) slotsOf.Add(object.Name());
    // Noted before the request is queued, since Send looks up the slots of an object here to find
    // those ahead of its own.
    slotsOf[object.Name()].push_back(index);
    // The lambda refers to this coroutine's own parameters, which stay alive because the coroutine
    // waits here for the request.
    co_await SendRequestToQueue({
        .address = engine::Services().storage,
        .attempts = attemptsPerObject,
        .attempt = [&](int slot, std::stop_token) { return Send(object, slot, isDelete); },
    });
}

Task<> AwsManagement::Send(StoredObject object, int slot, bool isDelete) {
    // Of two requests for one object the later one must also arrive later.
    const auto isNext = [&] {
        // Only lower slots that are still active hold a request back. With an upload in slot 2 and
        // a deletion in slot 5 of the same object, 5 waits for 2 but 2 never waits for 5, so they
        // cannot block each other.
        const auto isAhead = [&](int other) { return other < slot && activeAsync[other]; };
        return std::ranges::none_of(slotsOf[object.Name()], isAhead);
    };
    if (!isNext()) co_await Until(isNext);

    UpdateProgress(0, slot);
    Log("Retrieving the file");
    try {
        // The storage call runs inside AsUser because Client picks its client by the present user.
        co_await engine::AsUser(
            object.user, [&] { return isDelete ? DeleteObjectNonVersionedBucketAsync(object) : UploadObject(object); });
    } catch (const engine::HttpError& error) {
        Log("receieved error {}", error.status ? std::to_string(error.status) : "without a response");
        // Thrown on so that the queue learns that this attempt failed.
        throw;
    }
    Log("\nobject {} posted to bucket {}", object.Key(), object.bucket);
    // Reached only after success, so an object that needed three attempts counts once.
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
    // The noted slots belong to the batch that has ended and must not hold back requests of the
    // next one.
    slotsOf = {};
    if (progressBar) progressBar->EndBatch(isComplete);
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
    // Made at first use, and again whenever the existing client belongs to a user other than the
    // present one.
    if (!s3Client || !s3Client->IsOfPresentUser())
        s3Client =
            MakeShared<engine::Storage>(engine::StorageSettings{identityPoolId, _cognitoIdentityRegion, _s3Region});
    return *s3Client;
}

}  // namespace Zimbrel_Zaduv
