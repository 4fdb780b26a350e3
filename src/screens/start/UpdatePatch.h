#pragma once
#include "delivery/StartUpdate.h"

namespace Zimbrel_Zaduv {

class NetworkManagement;

/// The start-up update. It begins by itself, waits until the remote switch reads "Open", and ends on the station's
/// screen, in the test harness or in the sign-in with the stored token.
class UpdatePatch : public StartUpdate {
public:
    Ref<NetworkManagement> network;
    Ref<GameObject> logo_panel;  ///< hidden while the screen turns upright
    /// A render station leaves the catalogue alone, unless it knows that no other is changing their store just now.
    bool hasStoreToItself = false;

    void OnStart() override;
    MORE_FIELDS(StartUpdate, logo_panel)

private:
    Task<> CheckSystemApp();
    Task<> CheckConnection();

    void OnStage(UpdateStage reached) override;
    void SetAppInfo(const std::string& appVersion) override;
    RunSettings& Settings() const override;
    AppState& State() const override;
    Ref<DownloadQueue> SetUpNetwork(int async) override;
    std::span<const std::string_view> StartUpFolders() const override;
    bool StationTakesUpdates() const override { return hasStoreToItself; }
    void EventAfterUpdate() override;

    std::optional<std::string> panoramaBase;  ///< `awsUrl_360` before the environment was added
};

}  // namespace Zimbrel_Zaduv
