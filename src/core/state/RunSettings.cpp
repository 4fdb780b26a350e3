#include "core/state/RunSettings.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/net/Services.h"
#include "engine/scenes/Scenes.h"

void RunSettings::OnCreate() {
    if (appInfo->hostUrl.empty()) appInfo->hostUrl = engine::Services().files;
    const engine::ServiceSettings& services = engine::Services();
    if (appInfo->awsUrl_360.empty())  // by way of the page that lets a panorama be turned
        appInfo->awsUrl_360 =
            fmt::format("{}/{}/?url={}", services.storage, services.panorama_bucket, services.panoramas);
    SetFramerate();
    engine::input.SetMultiTouch(false);
    SetAppPlatform();
    engine::scenes::KeepAcrossScenes(Owner());
}

void RunSettings::SetFramerate() {
    if (option_framerate != OPTION_FRAMERATE::Low && option_framerate != OPTION_FRAMERATE::High)
        return LogError("Unrecognized Option");
    const int rate = option_framerate == OPTION_FRAMERATE::High ? 60 : 30;
    Log("{} framerate", rate);
    engine::loop.frameRate = rate;
}

void RunSettings::SetAppPlatform() {
    appInfo->platformApp = engine::device::Platform();
    Log("{}", appInfo->platformApp);
}

void RunSettings::SetAppPlatformEditor() {
    static const List<std::string> names{"WindowsEditor", "Android", "IPhonePlayer", "WindowsPlayer"};
    appInfo->platformApp = names[std::size_t(app_platform)];
    Log("{}", appInfo->platformApp);
}
