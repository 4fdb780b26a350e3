#pragma once
#include "delivery/StartUpdate.h"

namespace Zimbrel_Zaduv {

class NetworkManagement;

/// The start-up update. It begins by itself, waits until the remote switch reads "Open", and ends on the station's screen,
/// in the test harness or in the sign-in with the stored token.
class UpdatePatch : public StartUpdate {
public:
    Ref<NetworkManagement> network;
    Ref<GameObject> logo_panel;  ///< hidden while the screen turns upright

    void OnStart() override;
    MORE_FIELDS(StartUpdate, logo_panel)

private:
    Task<> CheckSystemApp();
    Task<> CheckConnection();

    void SetAppInfo(const std::string& appVersion) override;
    AssetStore& Store() const override;
    DownloadQueue& SetUpNetwork(std::optional<int> async) override;
    void Use(Shared<PatchSO> patch, Shared<JsonControlAsset> packs) override;
    void SaveAssetManifest(const std::string& path) override;
    std::span<const std::string_view> StartUpFolders() const override;
    bool StationTakesUpdates() const override { return false; }
    void EventAfterUpdate() override;

    std::optional<std::string> panoramaBase;  ///< `awsUrl_360` before the environment was added
};

}  // namespace Zimbrel_Zaduv
