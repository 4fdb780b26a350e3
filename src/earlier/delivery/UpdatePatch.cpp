#include "earlier/delivery/UpdatePatch.h"

#include "core/hub/PopupManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/devtools/TestManagement.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/device/Device.h"
#include "engine/ui/Phrase.h"

static const engine::Known<::UpdatePatch> known;

void UpdatePatch::OnStart() {
    reference = engine::DatabaseRoot();
    progressBar->runBackground = false;
    appInfo = ::SettingApp::instance->appInfo;
    appInfo->saveUrl = engine::device::DataFolder();
    appInfo->applicationType = appInfo->isBeta ? "Beta" : "Production";
    ListenToVersion();
}

void UpdatePatch::OnStage(UpdateStage reached) {
    if (reached == UpdateStage::Checking && progressBar->messageText) progressBar->messageText->SetActive(false);
    if (reached == UpdateStage::Downloading) progressBar->runBackground = false;
    if (reached != UpdateStage::Outdated) return;
    progressBar->Owner().SetActive(false);
    waiting_panel->SetActive(false);
    update_button->SetActive(true);
    PopupManagement::instance->ShowResultPopup(engine::Say("earlier.update"), engine::Say("earlier.update-detail"));
}

RunSettings& UpdatePatch::Settings() const { return *::SettingApp::instance; }
AppState& UpdatePatch::State() const { return *::DataManagement::instance; }

Ref<DownloadQueue> UpdatePatch::SetUpNetwork(int async) {
    ::AssetManagement::instance->SetNetwork(engine::Make<Network_Zimbrel::NetworkManagement>(async, progressBar));
    network = ::AssetManagement::instance->network;
    if (const auto card = Zimbrel_Zaduv::ProgressBarManagement::instance) card->Follow(network);
    return network;
}

std::span<const std::string_view> UpdatePatch::StartUpFolders() const {
    static constexpr std::string_view folders[] = {"bg/", "material/", "promote/", "tutorial/dictionary"};
    return folders;
}

bool UpdatePatch::MayUpdate() const {
    const auto hub = ::ScreenController::instance;
    return appInfo->renderMode || !hub || !hub->mainCam || !(hub->IsInRoom() || hub->IsOpeningRoom());
}

void UpdatePatch::EventAfterUpdate() {
    if (appInfo->renderMode) ::ScreenController::instance->CallEvent("Go Server");
    else if (::TestManagement::instance && ::TestManagement::instance->isTest) ::TestManagement::instance->TestEvent();
    else ::ScreenController::instance->CallEvent("Go Login");
}
