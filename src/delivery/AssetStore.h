#pragma once
#include "core/Common.h"
#include "engine/assets/Pack.h"

struct AppInformation;
class AppState;
class DownloadQueue;
namespace engine {
class Image;
}

/// On the object that a house's plan pack holds.
class HousePlan : public Component {
public:
    std::string houseSku;  ///< in lower case; the asset store sets it
};

/// The packs under "/Asset/" in the save folder, as the asset stores of both generations read them.
///
/// Paths are full ones, `appInfo->saveUrl + "/Asset/" + key`. One whose key would lead out of that folder is refused.
/// The operations without a result run on by themselves, and their errors go to the log.
class AssetStore : public Component {
public:
    Shared<AppInformation> appInfo;

    /// Opens a pack, after fetching it if it is listed for download or has gone from the device. None where there is no
    /// such pack; a failed download throws. What was taken from a pack stays when the pack is let go.
    Task<Shared<engine::Pack>> GetAssetLocal(std::string pathAsset);
    Task<Shared<engine::Pack>> LoadAndSaveThenGetAssetLocal(std::string pathLoad, std::string pathSave);
    /// The bytes at an address, through the queue.
    Task<Bytes> LoadAsset(std::string pathLoad);
    /// Fetches a pack ahead of its use. The queue is busy from this call until the pack is saved or given up.
    void LoadAndSaveAsset(std::string pathLoad, std::string pathSave);
    /// Whether none has been published since that is newer than the one in use: what that one lacks is then gone for
    /// all.
    Task<bool> IsCatalogueCurrent();
    /// Builds the pack's house plan under `parent`.
    Task<> LoadHousePlanAsset(Ref<GameObject> parent, std::string houseSku, std::string pathLoad);

    /// `saveUrl + "/Asset/" + key`
    std::string PathOf(std::string_view key) const;

protected:
    virtual Ref<DownloadQueue> Queue() const = 0;
    virtual AppState& State() const = 0;
    virtual std::string KeyOf(const std::string& pathAsset) const;
    /// A copy of the pack's first object tree under `parent`.
    Task<Ref<GameObject>> Build(std::string pathLoad, Ref<GameObject> parent);

    /// For as long as a picture is on its way into an image. One that is used again asks for its next picture before
    /// the first has come, and the slower load must not win.
    class ImageLoad {
    public:
        ImageLoad(AssetStore& store, Ref<engine::Image> image)
            : store(store), image(image), target(image.Get()), number(store.latestLoad.Set(target, ++store.loads)) {}
        ImageLoad(const ImageLoad&) = delete;
        ~ImageLoad() {
            if (IsLatest()) store.latestLoad.Remove(target);
        }
        /// The image is still there, and no later load has begun.
        bool IsWanted() const { return image && IsLatest(); }

    private:
        bool IsLatest() const {
            const std::uint64_t* latest = store.latestLoad.Find(target);
            return latest && *latest == number;
        }
        AssetStore& store;
        Ref<engine::Image> image;
        const engine::Image* target;
        std::uint64_t number;
    };
    bool IsLoading(const engine::Image& image) const { return latestLoad.ContainsKey(&image); }

private:
    Dictionary<const engine::Image*, std::uint64_t> latestLoad;  ///< of the images that are being loaded
    std::uint64_t loads = 0;
};
