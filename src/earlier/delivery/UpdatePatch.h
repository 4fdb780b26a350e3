#pragma once
#include "delivery/StartUpdate.h"

class ProgressBarController;
namespace Network_Zimbrel {
class NetworkManagement;
}

/// The start-up update of the earlier screens. It does not wait for the remote switch, also updates a render station,
/// and leaves it to the user to open the store.
class UpdatePatch : public StartUpdate {
public:
    Ref<Network_Zimbrel::NetworkManagement> network;
    Ref<::ProgressBarController> progressBar;
    Ref<GameObject> waiting_panel;
    Ref<GameObject> update_button;  ///< starts UpdateApp; shown when the application is too old

    void OnStart() override;
    MORE_FIELDS(StartUpdate, progressBar, waiting_panel, update_button)

private:
    void OnStage(UpdateStage reached) override;
    RunSettings& Settings() const override;
    AppState& State() const override;
    Ref<DownloadQueue> SetUpNetwork(int async) override;
    std::span<const std::string_view> StartUpFolders() const override;
    bool StationTakesUpdates() const override { return true; }
    void EventAfterUpdate() override;
    /// A room is furnished to its end with the catalogue that it was built from.
    bool MayUpdate() const override;
};
