#pragma once
#include "core/records/Orders.h"
#include "delivery/TransferQueue.h"

namespace engine {
class Storage;
}

namespace Zimbrel_Zaduv {

class ProgressBarManagement;

/// Writes objects to object storage and deletes them, through a bounded queue.
///
/// Each operation ends with its own requests, whatever else is in the queue, and throws unless all of them succeeded.
/// Await it before writing a record that points at the objects, or removing one.
///
/// An object's key is "Upload/" ("images/" in the panoramas' bucket), the environment `awsPath`, "/" and its asset key.
class AwsManagement : public Component, public TransferQueue {
public:
    static inline Ref<AwsManagement> instance;

    std::string identityPoolId;  ///< empty: the one that the services' settings name
    std::string _cognitoIdentityRegion = "ap-southeast-1";
    std::string _s3Region = "ap-southeast-1";
    Ref<ProgressBarManagement> progressBar;

    int countUpload = 0;  ///< requests of this batch that have succeeded

    // For the `s3Bucket_name` of a manifest entry.
    static const std::string& MainBucket();
    static const std::string& PanoramaBucket();
    /// The one of the two in which a file of this name is stored.
    static const std::string& BucketFor(std::string_view fileName);

    // Uploads. The asset key is `assetPath`, "/" and the file's name; one that the manifest lacks is left out.
    Task<> UploadProfileImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                              const std::string& profile_path, const std::string& profile_name,
                              const std::string& awsPath, const std::string& assetPath);
    Task<> UploadSaveAsImage(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                             const std::string& asset_path, const std::string& asset_name, const std::string& awsPath,
                             const std::string& assetPath);
    /// Every file below the folder, named by its path from there.
    Task<> UploadRenderAsset(const DictionaryOfStringAndJsonAssetManifest& dicAssetManifest,
                             const std::string& renderAsset_path, const std::string& awsPath,
                             const std::string& assetPath);

    Task<> DeleteSaveAsAsset(const DictionaryOfStringAndJsonAssetManifest& dicJsonSaveAsAsset,
                             const std::string& awsPath);
    Task<> DeleteRenderAsset(const DictionaryOfStringAndJsonRenderAsset& dicJsonRenderAsset,
                             const std::string& awsPath);
    Task<> DeleteAllRenderAsset(const DictionaryOfStringAndJsonTaskRender& dicJsonTaskRender,
                                const std::string& awsPath);

    /// Adds the files below a folder, its own before those of its subfolders. Of the manifests only the asset
    /// manifest counts.
    static List<std::string>& GetAllFilePathInDirectory(const std::string& pathDirectory, List<std::string>& filePaths);
    /// Logs the buckets: shows whether the credentials work.
    Task<> ListBuckets();

    void OnStart() override;
    MORE_FIELDS(Component, identityPoolId, _cognitoIdentityRegion, _s3Region, maxAsync, progressBar)
    OPERATIONS(Component, ListBuckets)

private:
    /// Each request keeps its own bucket and environment: a later operation must not change those that still wait.
    struct StoredObject {
        std::string assetKey, bucket, awsPath;
        std::string file = {};  ///< what an upload sends
        std::string user = {};  ///< the token of who has asked for it
        std::string Key() const;
        std::string Name() const { return bucket + "/" + Key(); }
    };

    static const std::string& BucketOf(const std::string& key, const JsonAssetManifest& entry);
    static void AddListed(std::vector<StoredObject>& uploads, const DictionaryOfStringAndJsonAssetManifest& manifest,
                          const std::string& key, const std::string& file, const std::string& awsPath);
    Task<> DeleteListed(const DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& awsPath);
    Task<> QueueAll(std::vector<StoredObject> objects, bool isDelete);
    Task<> Queue(StoredObject object, bool isDelete);
    Task<> Send(StoredObject object, int slot, bool isDelete);
    // One attempt each.
    Task<> UploadObject(StoredObject object);
    Task<> DeleteObjectNonVersionedBucketAsync(StoredObject object);
    engine::Storage& Client();
    void OnBatchEnd(bool isComplete) override;

    Shared<engine::Storage> s3Client;
    Dictionary<std::string, List<int>> slotsOf;  ///< the requests of this batch, by the object's name
};

}  // namespace Zimbrel_Zaduv
