#pragma once
#include "delivery/AssetStore.h"
#include "delivery/ILoadable.h"
#include "delivery/NetworkManagement.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace Zimbrel_Zaduv {

class SuggestInfo;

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

    // ---- Files. A missing one that is not listed throws. ----

    Task<Bytes> GetTextureTaskLocal(std::string pathAsset);
    Task<Bytes> GetTaskFileLocal(std::string pathAsset) { return GetTextureTaskLocal(std::move(pathAsset)); }
    Task<Bytes> GetTextureSaveLocal(std::string pathAsset);
    /// What these do for a listed file: fetch it from `pathLoad`, save it as `pathSave`, and read it.
    Task<Bytes> LoadAndSaveThenGetTextureTaskLocal(std::string pathLoad, std::string pathSave);
    Task<Bytes> LoadAndSaveThenGetTaskFileLocal(std::string pathLoad, std::string pathSave) {
        return LoadAndSaveThenGetTextureTaskLocal(std::move(pathLoad), std::move(pathSave));
    }
    Task<Bytes> LoadAndSaveThenGetTextureSaveLocal(std::string pathLoad, std::string pathSave);
    /// Makes sure that a render result is on the device.
    void LoadTaskFile(std::string pathLoad, const std::string& asset_key = {});

    // ---- Pictures. Where one cannot be had, that is logged and the default picture stands in. One that the
    // server lists is asked for again every ten seconds, while its image is in view. ----

    /// Into a pool of the app state, under `asset_key`, unless that is there or on its way. The image is not used.
    void LoadAssetImageToPool(Ref<engine::Image> image, std::string pathLoad, std::string asset_key);
    void LoadTaskImageToPool(Ref<engine::Image> image, std::string pathLoad, std::string asset_key);
    void LoadSaveImageToPool(Ref<engine::Image> image, std::string pathLoad, std::string asset_key);

    /// Into an image, which is off meanwhile, with a spinner if asked. Of several loads into one image the last one
    /// counts. `asset_key` is not used.
    void LoadAssetImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                        bool isLoading_anim);
    void LoadTaskImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                       bool isLoading_anim);
    void LoadSaveImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                       bool isLoading_anim);

    /// The same, and the frame around the image takes the picture's proportions.
    void LoadAssetImageToImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                               bool isLoading_anim);
    void LoadTaskImageToImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                              bool isLoading_anim);
    void LoadSaveImageToImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key,
                              bool isLoading_anim);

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

private:
    enum class Source { Asset, Task, Save };
    struct Look {
        bool hasSpinner, refits;
    };

    Ref<DownloadQueue> Queue() const override { return network; }
    AppState& State() const override;
    std::string KeyOf(const std::string& pathAsset) const override;

    Task<> EnsureTaskFile(std::string pathAsset);
    Task<Shared<engine::Sprite>> ReadSprite(Source source, std::string pathLoad);
    Task<Shared<engine::Sprite>> TryReadSprite(Source source, std::string pathLoad);
    bool IsOnServer(Source source, const std::string& pathLoad) const;
    Task<> FillPool(Source source, std::string pathLoad, std::string key);
    Task<> ExpireStandIn(Source source, std::string key);
    Task<> FillImage(Source source, Ref<engine::Image> image, std::string pathLoad, Look look);
    Task<> SaveToGallery(std::string pathLoad, std::string album, std::string name, Ref<ILoadable> loadable);
    Task<> BuildSlide(Ref<SuggestInfo> info, Ref<GameObject> parent, std::string pathLoad);

    engine::Owned<NetworkManagement> ownQueue;
    Dictionary<const engine::Image*, std::uint64_t> latestLoad;  ///< of the images that are being loaded
    std::uint64_t loads = 0;
};

}  // namespace Zimbrel_Zaduv
