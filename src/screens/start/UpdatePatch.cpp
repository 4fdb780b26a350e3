/*
 * Runs the start of the app up to the sign-in. OnStart fills in the shared settings and begins two
 * independent tasks: one only logs whether the database answers, the other sets the screen's
 * orientation, waits for the remote switch and then listens for the version. The overrides supply
 * the update with its settings, state, download queue and folders, and EventAfterUpdate chooses
 * where to go next.
 */
#include "screens/start/UpdatePatch.h"

#include "core/hub/ScreenController.h"
#include "core/hub/ZimbrelInfo.h"
#include "core/state/DataManagement.h"
#include "core/state/LoadTest.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/device/Device.h"
#include "engine/input/Screen.h"
#include "screens/account/SystemApp.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

static const engine::Known<UpdatePatch> known;

void UpdatePatch::OnStart() {
    // The reference and appInfo must both be set before the tasks start, since CheckConnection
    // reads them.
    reference = engine::DatabaseRoot();
    ZimbrelInfo::instance->SetZaduvManagement();
    appInfo = SettingApp::instance->appInfo;
    appInfo->saveUrl = engine::device::DataFolder();
    Log("{}", appInfo->applicationType);
    Start(CheckConnection());
    Start(CheckSystemApp());
}

/// Only for the log.
Task<> UpdatePatch::CheckConnection() {
    try {
        const engine::Snapshot versions = co_await reference.Child(appInfo->applicationType).Child("version").Get();
        Log("Firebase Connection Success");
        Log("Data: {}", versions.Json());
    } catch (const engine::DatabaseError& error) {
        LogError("Firebase Connection Error: {}", error.what());
    }
}

Task<> UpdatePatch::CheckSystemApp() {
    constexpr double aroundTurn = 0.5;  // seconds
    if (engine::screen.IsSideways()) {
        Log("Device Landscape");
        // The logo stays hidden for half a second before the turn and half a second after it, so
        // it is not seen while the layout changes.
        logo_panel->SetActive(false);
        co_await Seconds(aroundTurn);
        ScreenController::instance->SetScreenOrientationUI();
        co_await Seconds(aroundTurn);
        logo_panel->SetActive(true);
    } else {
        ScreenController::instance->SetScreenOrientationUI();
    }
    // Also covers the time before SystemApp exists. There is no time limit: with any other status
    // the start-up stays here.
    co_await Until([] { return SystemApp::instance && SystemApp::instance->jsonSystemApp.status == "Open"; });
    ListenToVersion();
}

void UpdatePatch::OnStage(UpdateStage reached) {
    // The bars still show the end of the manifest's download.
    if (reached == UpdateStage::Downloading) ProgressBarManagement::instance->SetProgressValue(0);
    if (reached == UpdateStage::Outdated) UpdateApp();
}

void UpdatePatch::SetAppInfo(const std::string& appVersion) {
    StartUpdate::SetAppInfo(appVersion);
    appInfo->awsUrl_upload = appInfo->hostUrl + "/Upload/" + appInfo->applicationType;
    // The address is extended in place, so its first value is kept. With base "B" and type "T", a
    // second call gives "B/T" again and not "B/T/T".
    if (!panoramaBase) panoramaBase = appInfo->awsUrl_360;
    appInfo->awsUrl_360 = *panoramaBase + "/" + appInfo->applicationType;
}

RunSettings& UpdatePatch::Settings() const { return *SettingApp::instance; }
AppState& UpdatePatch::State() const { return *DataManagement::instance; }

Ref<DownloadQueue> UpdatePatch::SetUpNetwork(int async) {
    AssetManagement::instance->SetNetwork(engine::Make<NetworkManagement>(async, ProgressBarManagement::instance));
    // Takes the queue back from AssetManagement, so both work with the same one.
    return network = AssetManagement::instance->network;
}

// The list is static because the span returned only points to it.
std::span<const std::string_view> UpdatePatch::StartUpFolders() const {
    // The views from the windows are large: a room fetches that of its floor.
    static constexpr std::string_view folders[] = {"onboarding/", "animation/", "text/", "map/"};
    return folders;
}

void UpdatePatch::EventAfterUpdate() {
    // A render station goes straight to its own screen, and the load test is not asked there.
    // Elsewhere the sign-in starts only if the test does not take over.
    if (appInfo->renderMode) ScreenController::instance->CallEvent("GoServer");
    else if (!load_test::Takes(load_test::Moment::Updated)) Start(ZimbrelLogin::instance->LoginToken());
}

}  // namespace Zimbrel_Zaduv
