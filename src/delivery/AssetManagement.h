#pragma once
#include "core/records/Dictionaries.h"
#include "delivery/AssetStore.h"
#include "delivery/ILoadable.h"
#include "delivery/NetworkManagement.h"

class FileSync;

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace Zimbrel_Zaduv {

class SuggestInfo;

/// Where the pictures of a kind are.
struct Place {
    SaveFolder folder;                  ///< on the device
    DictionaryOfStringAndSprite& pool;  ///< in memory
    Ref<FileSync> sync;                 ///< knows what is still to be fetched; none for packs
};
Place PlaceOf(Shelf shelf);

/// The local store: packs under "/Asset/", render results under "/Task/", the pictures of saved designs under "/Save/".
/// A file that is listed for download is fetched before it is read. The keys of packs are lower-cased, the others are
/// not.
///
///     Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf("material/floor"));
class AssetManagement : public AssetStore {
public:
    static inline Ref<AssetManagement> instance;
    Ref<NetworkManagement> network;  ///< none until the start-up update has made it
    bool isNetworkActive = false;    ///< the queue's flag, as of this frame

    /// Takes the queue over.
    void SetNetwork(engine::Owned<NetworkManagement> queue);

    /// Reads a render result, or the picture of a saved design. A missing one that is not listed throws.
    Task<Bytes> GetFile(Shelf shelf, std::string path);
    /// Fetches such a file from `pathLoad`, saves it as `pathSave`, and reads it.
    Task<Bytes> FetchFile(Shelf shelf, std::string pathLoad, std::string pathSave);
    /// Makes sure that a render result is on the device. A failure is logged.
    Task<> EnsureTaskFile(std::string path);
    void LoadTaskFile(std::string path, const std::string& = {}) { Start(EnsureTaskFile(std::move(path))); }

    // ---- Pictures. Where one cannot be had, that is logged and the default picture stands in. One that the
    // server lists is asked for again every ten seconds, while its image is in view. ----

    /// Into the pool of that kind, under `key`, unless that is there or on its way.
    Task<> FillPool(Shelf shelf, std::string path, std::string key);
    struct Look {
        bool hasSpinner;      ///< until the picture is there
        bool refits = false;  ///< the frame around the image takes the picture's proportions
    };
    /// Into an image, which is off meanwhile. Of several loads into one image the last one counts.
    Task<> FillImage(Shelf shelf, Ref<engine::Image> image, std::string path, Look look);
    /// Switches the image off and, if asked, shows a spinner on it until it is switched on again.
    void LoadingAnimation(Ref<engine::Image> image, bool isLoading_anim);
    /// Saves a render result to the device's gallery. The cell hears Loading, then Done, whatever happens.
    void DownloadTaskImageToDevice(std::string pathLoad, std::string albumname, std::string filename,
                                   Ref<ILoadable> loadable);
    static void ShowProgressDownload(bool isSuccess, const std::string& pathLoad, Ref<ILoadable> loadable);

    /// Builds the picture of an onboarding slide under `parent`.
    void LoadSuggestAsset(Ref<SuggestInfo> info, Ref<GameObject> parent, std::string pathLoad,
                          const std::string& asset_key = {});

    void OnCreate() override;
    void OnUpdate() override;

    // ---- The same by name, for each kind. What has no name here is not used. ----

    Task<Bytes> GetTextureTaskLocal(std::string path) { return GetFile(Shelf::Results, path); }
    Task<Bytes> GetTaskFileLocal(std::string path) { return GetFile(Shelf::Results, path); }
    Task<Bytes> GetTextureSaveLocal(std::string path) { return GetFile(Shelf::Designs, path); }
    Task<Bytes> LoadAndSaveThenGetTextureTaskLocal(std::string from, std::string to) {
        return FetchFile(Shelf::Results, from, to);
    }
    Task<Bytes> LoadAndSaveThenGetTaskFileLocal(std::string from, std::string to) {
        return FetchFile(Shelf::Results, from, to);
    }
    Task<Bytes> LoadAndSaveThenGetTextureSaveLocal(std::string from, std::string to) {
        return FetchFile(Shelf::Designs, from, to);
    }
    void LoadAssetImageToPool(Ref<engine::Image>, std::string path, std::string key) {
        Start(FillPool(Shelf::Packs, path, key));
    }
    void LoadTaskImageToPool(Ref<engine::Image>, std::string path, std::string key) {
        Start(FillPool(Shelf::Results, path, key));
    }
    void LoadSaveImageToPool(Ref<engine::Image>, std::string path, std::string key) {
        Start(FillPool(Shelf::Designs, path, key));
    }
    void LoadAssetImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Packs, image, path, {hasSpinner}));
    }
    void LoadTaskImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Results, image, path, {hasSpinner}));
    }
    void LoadSaveImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Designs, image, path, {hasSpinner}));
    }
    void LoadAssetImageToImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Packs, image, path, {.hasSpinner = hasSpinner, .refits = true}));
    }
    void LoadTaskImageToImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Results, image, path, {.hasSpinner = hasSpinner, .refits = true}));
    }
    void LoadSaveImageToImage(Ref<engine::Image> image, std::string path, const std::string&, bool hasSpinner) {
        Start(FillImage(Shelf::Designs, image, path, {.hasSpinner = hasSpinner, .refits = true}));
    }

private:
    Ref<DownloadQueue> Queue() const override { return network; }
    AppState& State() const override;
    std::string KeyOf(const std::string& pathAsset) const override;

    Task<Shared<engine::Sprite>> ReadSprite(Shelf shelf, std::string path);
    Task<Shared<engine::Sprite>> TryReadSprite(Shelf shelf, std::string path);
    bool IsToFetch(Shelf shelf, const std::string& path) const;
    Task<> ExpireStandIn(Shelf shelf, std::string key);
    Task<> SaveToGallery(std::string pathLoad, std::string album, std::string name, Ref<ILoadable> loadable);
    Task<> BuildSlide(Ref<SuggestInfo> info, Ref<GameObject> parent, std::string pathLoad);

    engine::Owned<NetworkManagement> ownQueue;
};

}  // namespace Zimbrel_Zaduv
