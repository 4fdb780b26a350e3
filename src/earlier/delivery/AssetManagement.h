#pragma once
#include "delivery/AssetStore.h"
#include "earlier/delivery/NetworkManagement.h"

namespace engine {
class Image;
}

/// The asset store of the earlier screens. It takes keys as they stand: callers lower-case them.
class AssetManagement : public AssetStore {
public:
    static inline Ref<AssetManagement> instance;
    Ref<Network_Zimbrel::NetworkManagement> network;  ///< none until the earlier start-up update has made it

    /// Takes the queue over.
    void SetNetwork(engine::Owned<Network_Zimbrel::NetworkManagement> queue);
    /// Shows the pack's first picture. Until then the image stays as it is. What an outage holds back is asked for
    /// again every ten seconds, while the image is in view. Of several loads into one image the last one counts.
    void LoadAssetImage(Ref<engine::Image> image, std::string pathLoad, const std::string& asset_key = {});

    void OnCreate() override;

private:
    Ref<DownloadQueue> Queue() const override { return network; }
    AppState& State() const override;
    Task<> FillImage(Ref<engine::Image> image, std::string pathLoad);

    engine::Owned<Network_Zimbrel::NetworkManagement> ownQueue;
};
